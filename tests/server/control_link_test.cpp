// The link to the director: registration, what it must not miss, snapshots, and how an area closes.
#include "server/realm/control_link.h"

#include <gtest/gtest.h>

#include "server/realm/closing.h"
#include "server/realm/game_results.h"
#include "server/test_area.h"

namespace {

// TestArea plays the director: asked() holds what the area has sent it, tell() and tell_as() speak
// for it, and losing and regaining it breaks the link and registers anew. Questions are kept until
// they are answered or given up and go out again on a new link, except those asked once. Snapshots
// carry a seq that the director acknowledges, and a closing area waits until the newest one is.
// The tests check this by breaking links, holding answers back and sending old ones, with time run
// by hand.
Value ack(std::int64_t seq) { return Value::object({{"seq", seq}}); }

std::size_t entities_in(const Value& snapshot) { return snapshot["state"]["entities"].size(); }

}  // namespace

TEST(ControlLink, HearsNothingBeforeItIsRegistered) {
    TestArea area;
    area.lose_director();
    while (!area.is_director_called()) area.tick();
    // The call is taken, but nothing is registered yet; that is the state in which the grant below
    // must go unheard.
    area.answer_call();
    area.asked().clear();
    area.grant("g", "ada");
    // Had the first grant been heard, a join_grant_ack would stand here too.
    EXPECT_EQ(area.asked().types(), std::vector<std::string>{"area_register"});
    EXPECT_EQ(text_of(area.asked()[0].payload, "spawnToken"), "secret");
    // The area is registered once its own token comes back. The same grant, sent again, is then
    // acknowledged.
    area.tell("area_registered", Value::object({{"spawnToken", "secret"}}));
    area.grant("g", "ada");
    EXPECT_EQ(area.asked().last("join_grant_ack"), Value::object({{"grant", "g"}, {"areaId", "glade"}}));
}

TEST(ControlLink, EndsWithTheWrongDirector) {
    const struct {
        bool registered;
        std::string type;
        Value payload;
        std::string reason;  // none: it goes on
    } cases[] = {
        {false, "area_registered", Value::object({{"spawnToken", "another"}}), "token"},
        {false, "error", Value::object({{"code", "UNKNOWN_WORLD"}}), "rejected"},
        {false, "error", Value::object({{"code", "BUSY"}}), ""},
        {true, "error", Value::object({{"code", "UNKNOWN_WORLD"}}), ""},
    };
    for (const auto& c : cases) {
        TestArea area;
        // A TestArea starts out registered, so for the other rows the link is lost and the new
        // call is left without area_registered.
        if (!c.registered) {
            area.lose_director();
            while (!area.is_director_called()) area.tick();
            area.answer_call();
        }
        area.tell(c.type, c.payload);
        // The end doesn't come at once, so time is run before the reason is read. An area that
        // goes on has none.
        area.run_ms(700);
        EXPECT_EQ(area.area.finish_reason(), c.reason);
    }
}

TEST(ControlLink, AsksAgainUntilItIsAnswered) {
    TestArea area;
    ControlLink& link = *area.area.director;
    const Value payload = Value::object({{"accountId", "ada"}});
    const std::string spill = link.ask("inventory_spill", payload);
    // An id means that the question went out. Without a link it comes back empty, and the question
    // isn't kept for later.
    EXPECT_FALSE(link.ask_once("inventory_spend", payload).empty());
    area.lose_director();
    EXPECT_TRUE(link.ask_once("inventory_spend", payload).empty()) << "nobody would hear it";
    link.ask("carry_pick_up", payload);
    link.ask("form_set", payload);
    // Given up before the link is back, this one is never sent, so form_set stands just once in
    // the list below.
    link.give_up(link.ask("form_set", payload));
    area.asked().clear();
    area.regain_director();
    // Registration comes first, then what still waits, here the last asked first. The spend is not
    // among them: ask_once doesn't repeat itself.
    EXPECT_EQ(area.asked().types(),
              (std::vector<std::string>{"area_register", "form_set", "carry_pick_up", "inventory_spill"}));
    // The payload held only an accountId; the link itself has added the token.
    EXPECT_EQ(text_of(area.asked().last("carry_pick_up"), "spawnToken"), "secret");
    EXPECT_EQ(area.asked().back().id, spill) << "by which the director knows it again";
}

TEST(ControlLink, FindsTheQuestionOfEachAnswer) {
    TestArea area;
    ControlLink& link = *area.area.director;
    std::vector<std::string> answered;
    link.on_answer("gift_result", "gift", [&](const Question* question, const Value&) {
        // There is no question to point to when an answer fits none that waits.
        answered.push_back(question ? text_of(question->payload, "name") : "nobody's");
    });
    const auto ask = [&](const char* name, const char* body) {
        return link.ask("gift", Value::object({{"name", name}, {"entityId", body}}));
    };
    const Value to_ada = Value::object({{"entityId", "p-ada"}}), to_ben = Value::object({{"entityId", "p-ben"}});
    ask("first", "p-ada");
    const std::string second = ask("second", "p-ada");
    ask("third", "p-ada");
    ask("fourth", "p-ben");

    // An id goes before age: the second is found although the first, about the same body, still
    // waits. Hearing it once more calls nobody.
    area.tell_as(second, "gift_result", to_ada);
    area.tell_as(second, "gift_result", to_ada);  // heard twice, and answered twice
    // Without an id the entityId decides, and among several about one body the oldest: p-ben finds
    // the fourth, p-ada the first.
    area.tell("gift_result", to_ben);
    area.tell("gift_result", to_ada);
    // The third still waits for p-ada, but an answer with a "from" is not taken for its own.
    area.tell("gift_result", Value::object({{"entityId", "p-ada"}, {"from", to_ada}}));
    EXPECT_EQ(answered, (std::vector<std::string>{"second", "fourth", "first", "nobody's"}));

    // Whoever waits no longer still learns which question it was.
    const std::string late = ask("late", "p-ben");
    link.give_up(late);
    area.lose_director();
    area.regain_director();
    // A question given up is not found by its body any more, only by its id in the next line. This
    // answer is the fifth, hence index 4 below.
    area.tell("gift_result", to_ben);
    area.tell_as(late, "gift_result", to_ben);
    EXPECT_EQ(answered.back(), "late");
    EXPECT_EQ(answered[4], "nobody's");
}

TEST(ControlLink, GivesUpAfterTwentyTries) {
    TestArea area;
    const PeerId ada = area.join("ada");
    int calls = 0;
    // Losing the director over and over lets the time between tries pass. The bound of 600 rounds,
    // 30 for each try, only keeps a link that never gives up from hanging the test.
    for (int i = 0; i < 20 * 30 && !area.area.is_finished(); ++i) {
        // Adds 1 in a round that finds a call under way, and 0 otherwise.
        calls += area.is_director_called();
        area.lose_director();  // every call fails
    }
    EXPECT_EQ(calls, 20);
    EXPECT_EQ(area.area.finish_reason(), "director_lost");
    EXPECT_EQ(text_of(area.heard(ada).last("area_closing"), "message"),
              "This place lost touch with the realm — you'll be brought back.");
}

TEST(Snapshots, GoOnlyWhenSomethingHasChanged) {
    TestArea area(Value::object(), {"--snapshot-interval-ms=1000"});
    area.area.add(ComplexItem::thing("rock", {5, 5, 0}, "boulder"));
    // Counts the snapshots of this span alone; those sent before it are cleared away.
    const auto sent_within = [&](std::int64_t ms) {
        area.asked().clear();
        area.run_ms(ms);
        return area.asked().of("area_snapshot").size();
    };
    EXPECT_EQ(sent_within(1000), 1U);
    EXPECT_EQ(sent_within(1900), 0U);  // it waits for the answer
    EXPECT_EQ(sent_within(200), 1U);   // and asks again
    // Sent again after 2100 ms without an answer, it keeps its number, so one ack settles both.
    EXPECT_EQ(int_of(area.asked().last("area_snapshot"), "seq"), 1);
    area.tell("area_snapshot_ack", ack(1));
    EXPECT_EQ(sent_within(5000), 0U);

    area.area.find("rock")->grid_position.x = 6;
    EXPECT_EQ(sent_within(1000), 1U);
    EXPECT_EQ(int_of(area.asked().last("area_snapshot"), "seq"), 2);
    // The ack for 1 leaves 2 open, and so 2 is sent once more as soon as the link is back.
    area.tell("area_snapshot_ack", ack(1));  // too old to count
    area.asked().clear();
    area.lose_director();
    area.regain_director();
    EXPECT_EQ(int_of(area.asked().last("area_snapshot"), "seq"), 2);
    area.tell("area_snapshot_ack", ack(2));
    EXPECT_EQ(sent_within(5000), 0U);
    // This time nothing was open and nothing has changed, yet a snapshot with the next number goes
    // out.
    area.lose_director();
    area.regain_director();
    EXPECT_EQ(sent_within(1000), 1U);  // another director may know nothing of it

    area.tell("area_snapshot_ack", ack(3));
    // A request is answered at once and without any change. The snapshot carries the id of the
    // request.
    area.tell_as("realm-7", "request_snapshot");
    EXPECT_EQ(int_of(area.asked().last("area_snapshot"), "seq"), 4);
    EXPECT_EQ(area.asked().of("area_snapshot").back().id, "realm-7") << "it holds all that was told before that";
}

TEST(Shutdown, LosesNothing) {
    TestArea area;
    const PeerId ada = area.join("ada");
    area.tell("area_shutdown", Value::object({{"why", "reshaped"}}));
    EXPECT_EQ(area.heard(ada).last("area_closing"),
              Value::object({{"reason", "shutdown"},
                             {"message",
                              "This place has been reshaped — hold on, you'll be brought back into the new "
                              "one."},
                             {"why", "reshaped"}}));
    const Value final = area.asked().last("area_snapshot");
    EXPECT_TRUE(flag_of(final, "final"));

    // From here on nobody acts, and no later snapshot takes the place of the last one.
    area.asked().clear();
    // She leaves after the last snapshot was taken; any that is sent again must still hold the
    // same state, with her in it.
    area.hang_up(ada);
    area.tell("area_shutdown");
    area.tell("request_snapshot");
    for (const Message& snapshot : area.asked().of("area_snapshot")) {
        EXPECT_EQ(snapshot.payload["state"], final["state"]);
        EXPECT_TRUE(flag_of(snapshot.payload, "final"));
    }
    // But what a late answer brings is kept.
    area.tell("hydrate_entity", Value::object({{"entity", Value::object({{"entityId", "pet"}, {"kind", "frog"}})}}));
    const Value newest = area.asked().last("area_snapshot");
    // Ada, who has hung up, and the pet that came in late.
    EXPECT_EQ(entities_in(newest), 2U);
    EXPECT_TRUE(flag_of(newest, "final"));

    // This acknowledges the snapshot without the pet. The newest is still open, so the area must
    // stay.
    area.tell("area_snapshot_ack", ack(int_of(final, "seq")));
    area.run_ms(2000);
    EXPECT_FALSE(area.area.is_finished());
    // Now all is acknowledged, but the area lingers, which leaves time for the bee to come in and
    // open the question anew.
    area.tell("area_snapshot_ack", ack(int_of(newest, "seq")));
    area.run_ms(500);
    EXPECT_FALSE(area.area.is_finished());

    // Even now somebody may come in, and is kept.
    area.tell("hydrate_entity", Value::object({{"entity", Value::object({{"entityId", "bee"}, {"kind", "frog"}})}}));
    area.run_ms(1000);
    EXPECT_FALSE(area.area.is_finished());
    // The bee's snapshot was all that held the area, so a single tick after its ack ends it.
    area.tell("area_snapshot_ack", ack(int_of(area.asked().last("area_snapshot"), "seq")));
    area.tick();
    EXPECT_EQ(area.area.finish_reason(), "shutdown");
}

TEST(Shutdown, IsToldToWhoeverComesTooLate) {
    TestArea area;
    // Given before the shutdown, the grant is good, so it is the closing alone that turns her
    // away.
    area.grant("g", "ada");
    area.tell("area_shutdown");
    const PeerId ada = area.connect();
    area.say(ada, "hello", Value::object({{"joinGrant", "g"}}));
    EXPECT_EQ(text_of(area.heard(ada).last("area_closing"), "reason"), "shutdown");
}

TEST(Shutdown, DoesNotWaitForWhatNobodyTakes) {
    TestArea area;
    // The titles alone come to 25,000 times 200, or five million characters, more than can be sent
    // as a snapshot. Waiting for an ack would then never end.
    for (int i = 0; i < 25'000; ++i) {
        ComplexItem sign = ComplexItem::thing(Text::format("sign-%d", i), {5, 5, 0}, "signpost");
        sign.says_title = std::string(200, 'x');
        area.area.add(std::move(sign));
    }
    area.tell("area_shutdown");
    area.run_ms(700);
    EXPECT_EQ(area.area.finish_reason(), "unsaved");
    EXPECT_TRUE(area.logged("can't be saved"));

    TestArea dropped;
    dropped.tell("area_shutdown");
    // This end needs no ack and brings its own reason, which stands in place of "shutdown".
    dropped.area.closing->end_after_grace(0, "dropped");
    dropped.run_ms(700);
    EXPECT_EQ(dropped.area.finish_reason(), "dropped");
}

TEST(Presence, IsToldWhenItChanges) {
    TestArea area;
    area.asked().clear();
    const PeerId ada = area.join("ada");
    const Value here = area.asked().last("area_presence");
    EXPECT_EQ(here["boundAccounts"], Value::array({"ada"}));
    area.asked().clear();
    // Presence is also told without a change, 5000 ms after the last time: 4900 are too few, and
    // 100 more make it due.
    area.run_ms(4900);
    EXPECT_EQ(area.asked().of("area_presence").size(), 0U);
    area.run_ms(100);
    EXPECT_EQ(area.asked().of("area_presence").size(), 1U);
    area.hang_up(ada);
    // The -1 stands for a field that isn't there, so that it can't pass for nobody connected.
    EXPECT_EQ(int_of(area.asked().last("area_presence"), "connectedPeers", -1), 0);
}

TEST(GameResults, NameWhoPlayed) {
    TestArea area;
    area.join("ada");
    GameResults::tell_round(area.area, "won");
    EXPECT_EQ(area.asked().last("mini_game_result")["accountIds"], Value::array({"ada"}));
    // A duel without a winner is given as an empty account and told as an empty Value, not as an
    // empty text. Ben is named though he never joined.
    for (const auto& [winner, told] : {std::pair<AccountId, Value>{"ada", "ada"}, {"", {}}}) {
        GameResults::tell_duel(area.area, "ring", {"ada", "ben"}, winner);
        EXPECT_EQ(area.asked().last("duel_result")["fighters"], Value::array({"ada", "ben"}));
        EXPECT_EQ(area.asked().last("duel_result")["winner"], told);
    }
}

TEST(GameResults, OutlastALostLink) {
    TestArea area;
    area.join("ada");
    // The first result is told into a line already cut, the second when the link is known to be
    // lost. Both must come through, and another loss leaves the count at two.
    area.cut_director();
    GameResults::tell_round(area.area, "lost");
    area.lose_director();
    GameResults::tell_round(area.area, "won");
    for (int i = 0; i < 2; ++i) {
        area.regain_director();
        EXPECT_EQ(area.asked().of("mini_game_result").size(), 2U);
        area.lose_director();
    }
}
