// What the account has and is: changed when the realm says so, and loaded for whoever asked.
#include "client/session/account_data.h"

#include <gmock/gmock.h>

#include "client/link/test_realm.h"
#include "json.h"

namespace {

// Writes all that the account's data announces into one string, so a test can compare what was
// told, how often and in which order. Replies are set by the name of the question, a request is
// started, and wait_for() runs the realm until its task is done. Tests that care about overlapping
// requests keep the task and run the realm for a set time instead.
struct Data : testing::Test {
    Data() {
        realm.sign_in();
        data.collections_loaded.connect([this](const std::vector<int>& all) { note("elements", all.size()); });
        data.inventory_loaded.connect([this](const std::vector<ElementPile>& piles, bool ever_held) {
            note(ever_held ? "bag, once held" : "bag", piles.size());
        });
        data.spell_fills_loaded.connect([this](const auto& fills) { note("fills", fills.size()); });
        data.spells_loaded.connect([this](const auto& spells) { note("spells", spells.size()); });
        data.brewed_loaded.connect([this](const auto& brewed) { note("brewed", brewed.size()); });
        data.quests_loaded.connect([this](const auto& quests) { note("quests", quests.size()); });
        data.main_quest_loaded.connect([this](const Value& main) { told += "main " + main.as_text() + ". "; });
        // Slot 3 is written before slot 2. For a bar that was never arranged, the spells "gust"
        // and "fireball" therefore read "gust,fireball": the first goes into slot 3 and the second
        // into slot 2.
        data.spell_bar_loaded.connect([this](const SpellBarRules::Bar& bar, bool touched, const std::string& refused) {
            told += "bar " + bar[3] + "," + bar[2] + (touched ? " touched" : "") + refused + ". ";
        });
    }
    void note(const std::string& what, std::size_t count) { told += what + " " + std::to_string(count) + ". "; }
    template <class T>
    T wait_for(Task<T> task) {
        // The realm moves only while it is run, so a task has to be driven to its end before its
        // result is taken.
        realm.run_until([&] { return task.done(); });
        return task.result();
    }

    TestRealm realm;
    AccountData& data = *realm.session.data;
    std::string told;
};

TEST_F(Data, ChangesAsTheRealmAnswers) {
    // A reference, so the checks below see each change as it is made.
    const PlayerAccount& account = realm.session.account();
    realm.replies["set_display_name"] = Reply::error("NAME_TAKEN");
    EXPECT_EQ(wait_for(data.set_display_name("Moth")).code(), "NAME_TAKEN");
    EXPECT_EQ(account.display_name, "Ada");
    realm.replies["set_display_name"] = {"ack"};
    wait_for(data.set_display_name(" Moth "));
    // The realm gets the name as it was typed, while the account keeps it without the spaces
    // around it.
    EXPECT_EQ(realm.last["set_display_name"]["displayName"], Value(" Moth "));
    EXPECT_EQ(account.display_name, "Moth");

    realm.replies["reroll_display_name"] = {"display_name_rerolled", json(R"({"displayName": "Wasp"})")};
    wait_for(data.reroll_display_name());
    // The new name must also reach the stored session, not just the account in memory.
    EXPECT_EQ(realm.session.records().session()["displayName"], Value("Wasp"));

    realm.replies["set_plays_tag"] = {"ack"};
    wait_for(data.set_plays_tag(true));
    EXPECT_TRUE(account.plays_tag);

    realm.replies["set_age_band"] = {"ack"};
    wait_for(data.set_age_band(false));
    EXPECT_EQ(account.under_13, false);
    realm.replies["set_age_band"] = Reply::error("AGE_ALREADY_SET");
    // After this refusal the client asks who it is. The answer overrules the false that was just
    // requested, and brings the list of what was seen along.
    realm.replies["whoami"] = {"account_info", json(R"({"accountId": "ada", "under13": true, "seen": ["world-map"]})")};
    EXPECT_EQ(wait_for(data.set_age_band(false)).code(), "AGE_ALREADY_SET");
    EXPECT_EQ(account.under_13, true);  // as the realm knows it
    EXPECT_TRUE(data.has_seen("world-map"));
}

TEST_F(Data, IsLoadedWholeOrNotAtAll) {
    // Piles are counted, not their contents, so three of one element are "once held 1". In the
    // list of quests the bare 3 is no quest and is left out, which makes 1 of 2.
    const struct {
        const char* question;
        Task<bool> (AccountData::*load)();
        Reply answer;
        const char* told;
    } cases[] = {
        {"get_collections",
         &AccountData::get_collections,
         {"collections", json(R"({"elements": [2, 5]})")},
         "elements 2. "},
        {"get_inventory",
         &AccountData::get_inventory,
         {"inventory", json(R"({"items": [{"kw": 2, "quantity": 3}], "everHeld": true})")},
         "bag, once held 1. "},
        {"get_spells",
         &AccountData::get_spells,
         {"spells", json(R"({"ids": ["gust", "fireball"], "fills": {"gust": {"4": {"known": [30], "use": 30}}}})")},
         "fills 1. spells 2. brewed 0. bar gust,fireball. "},
        {"get_spells",
         &AccountData::get_spells,
         {"spells", json(R"({"ids": ["gust"], "bar": [null, "", "gust"], "barTouched": true})")},
         "fills 0. spells 1. brewed 0. bar ,gust touched. "},
        {"get_quests",
         &AccountData::get_quests,
         {"quests", json(R"({"quests": [{"id": "a"}, 3], "main": "a"})")},
         "quests 1. main a. "},
    };
    // A copy, because the session's own account is replaced below. Each round begins by adopting
    // this one again, as the round before ended with somebody else.
    const PlayerAccount ada = realm.session.account();
    for (const auto& c : cases) {
        realm.session.adopt(ada);
        realm.replies[c.question] = c.answer;
        EXPECT_TRUE(wait_for((data.*c.load)()));
        // Taking the text also empties it. Whatever stands there at the end of the round was told
        // by the failed load or by the late one, and both must be silent.
        EXPECT_EQ(std::exchange(told, ""), c.told);

        realm.replies[c.question] = Reply::error("INTERNAL");
        EXPECT_FALSE(wait_for((data.*c.load)()));

        // Somebody else has signed in before the answer comes.
        realm.replies[c.question] = c.answer;
        // The load starts as Ada, the account changes during this second, and the answer arrives
        // within the 2 s that are run afterwards.
        realm.replies[c.question].after_ms = 1000;
        const Task<bool> late = (data.*c.load)();
        PlayerAccount other;
        other.id = "bob";
        other.session_token = "bob's";
        realm.session.adopt(other);
        realm.run_ms(2000);
        EXPECT_FALSE(late.result());
        EXPECT_EQ(told, "") << c.question;
    }
}

// The load and the first arrangement are both answered at 1000 ms, the second is sent at 500 and
// answered at 1500. When the older answers arrive, a newer arrangement is already on its way, and
// neither of them may replace it.
TEST_F(Data, KeepsTheNewestArrangementOfTheBar) {
    // Sends each arrangement back as it came, a second later, so an old one could be taken for
    // news.
    realm.answers["set_spell_bar"] = [&](const Value& payload) {
        return Reply{.type = "spell_bar", .payload = payload, .after_ms = 1000};
    };
    realm.replies["get_spells"] = {"spells", json(R"({"ids": ["gust"]})"), 1000};
    const auto loading = data.get_spells();
    SpellBarRules::Bar bar;
    bar[3] = "first";
    const auto earlier = data.set_spell_bar(bar, true);
    realm.run_ms(500);
    bar[3] = "second";
    const auto later = data.set_spell_bar(bar, true);
    realm.run_ms(2000);
    // The bar is told just once. The loaded spells alone would have put "gust" into slot 3, and
    // the answer with "first" must not show either.
    EXPECT_EQ(told, "fills 0. spells 1. brewed 0. bar second, touched. ");
    // Empty slots are sent as null, and all twelve are sent, whichever of them changed.
    EXPECT_EQ(realm.last["set_spell_bar"]["slots"], json(R"([null, null, null, "second", null, null, null, null, null,
                                                             null, null, null])"));
}

}  // namespace
