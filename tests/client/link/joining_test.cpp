// The way into an area, with a realm that lets in, refuses, is slow, falls silent and hangs up: what the player reads,
// word for word.
#include <gmock/gmock.h>

#include <algorithm>

#include "client/link/test_realm.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Strings = std::vector<std::string>;

// The words are spelled out in full here, so a change of wording in the client has to be made in
// this file, too.
const std::string FULL = "The realm is full right now — try again shortly.";
const std::string UNREACHABLE = "Can't reach the realm — try again.";
const std::string CLOSED_WAY = "The way didn't open — try again in a moment.";
const std::string OUTDATED = "This build is out of date — get the new one at quillhaven.example/download";
const std::string NO_WAY_BACK = "Connection lost — couldn't get back into the realm. Try again in a moment.";
const std::string STAYED_AWAY = "Connection lost — the realm didn't come back. Try again in a moment.";

TEST(FirstJoin, LeadsIntoTheArea) {
    TestRealm realm;
    realm.sign_in();
    realm.enter();
    realm.run_ms(200);
    ASSERT_TRUE(realm.client->game.channel.is_live());
    EXPECT_THAT(realm.told, ElementsAre("LIVE"));  // too quick for any other word
    EXPECT_EQ(realm.client->me.id, "p-9001");
    EXPECT_EQ(realm.client->me.cell, Cell(3, 4));
    EXPECT_EQ(realm.client->area.id, "village");
    // The grant comes with the director's answer and has to reach the area unchanged in the hello.
    EXPECT_EQ(realm.last["hello"]["joinGrant"], Value("grant-village"));
    EXPECT_EQ(realm.last["hello"]["placed"], Value(true));
}

TEST(FirstJoin, IsRefusedInWords) {
    // START is the way that ends with the first refusal, ALL the one that goes on to the home area
    // and then a public one. Refusals that concern the whole realm, and a director that doesn't
    // answer, end it at once. Those that may concern a single area let the next be tried.
    const Strings START{"join_start_area"}, ALL{"join_start_area", "join_home_area", "join_public_area"};
    // SERVER_BUSY depends on its reason: with "players" no other area would help, while with
    // "processes", or with none, the others are still asked.
    const Value players = Value::object({{"reason", "players"}}), processes = Value::object({{"reason", "processes"}});
    // A server's message is shown only for some codes, trimmed and with a capital: " no such door
    // " becomes "No such door". With an empty code it stays hidden behind the client's own words,
    // as does "protocol 7" for a build that is too old.
    const struct {
        Reply reply;
        Strings asked;
        std::string read;
    } cases[] = {
        {Reply::error("REALM_FULL"), START, FULL},
        {Reply::error("REALM_FULL", "No seat until noon", players), START, "No seat until noon"},
        {Reply::error("REALM_OFFLINE"), START, "The realm is closed for now — come back a little later."},
        {Reply::error("REALM_CLOSED_TO_NEW"), START,
         "The realm isn't taking new adventurers just now — try again later."},
        {Reply::error("RATE_LIMITED"), START, "Too many tries at once — wait a moment and try again."},
        {Reply::error("OUTDATED_CLIENT", "protocol 7"), START, OUTDATED},
        {Reply::error("UNSUPPORTED_VERSION", "protocol 7"), START, OUTDATED},
        {Reply::error("SERVER_BUSY", "the realm is full right now — try again shortly", players), START,
         "The realm is full right now — try again shortly"},
        {Reply::error("SERVER_BUSY", "", processes), ALL, FULL},
        {Reply::error("SERVER_BUSY"), ALL, FULL},
        {Reply::error("AREA_FULL"), ALL, FULL},
        {Reply::error("NOT_MEMBER"), ALL, CLOSED_WAY},
        {Reply::error("NOT_FOUND"), ALL, CLOSED_WAY},
        {Reply::error("INTERNAL"), ALL, CLOSED_WAY},
        {Reply::error("UNKNOWN_TYPE", " no such door "), ALL, "No such door"},
        {Reply::error("", "developer's words"), ALL, CLOSED_WAY},
        {Reply::silence(), START, UNREACHABLE},
        {Reply::hang_up(), START, UNREACHABLE},
    };
    for (const auto& c : cases) {
        TestRealm realm;
        realm.sign_in();
        // All three requests get the same answer, so the number of them asked shows whether the
        // client went on or stopped.
        for (const std::string& request : ALL) realm.replies[request] = c.reply;
        realm.asked.clear();
        realm.enter();
        realm.run_until([&] { return !realm.client; });
        // Only the order of the join requests matters here, so whoami is taken out wherever it
        // stands.
        std::erase(realm.asked, "whoami");
        ASSERT_FALSE(realm.told.empty()) << c.read;
        EXPECT_EQ(realm.told.back(), "lost: " + c.read);
        // The code is told first, as "refused" and its name, and the words for the player come
        // last.
        EXPECT_THAT(realm.told.at(realm.told.size() - 2), testing::StartsWith("refused ")) << c.read;
        EXPECT_EQ(realm.asked, c.asked) << c.read;
    }
}

TEST(FirstJoin, SaysNothingOfALapsedSession) {
    TestRealm realm;
    realm.sign_in();
    realm.replies["join_start_area"] = Reply::error("UNAUTHENTICATED", "this session is not valid here");
    bool invalid = false;
    realm.session.session_invalid.connect([&] {
        invalid = true;
        // The client is destroyed while session_invalid is still being delivered, so nothing may
        // use realm.client after this without asking whether it is there.
        realm.client.reset();  // the title is shown in its place
    });
    realm.enter();
    realm.run_ms(1000);
    EXPECT_TRUE(invalid);
    EXPECT_EQ(realm.session.state(), AccountSession::NO_ACCOUNT);
    // The session has to be gone from the records as well, or the next start would take up one
    // that is no longer valid.
    EXPECT_TRUE(realm.session.records().session().is_null());
    EXPECT_THAT(realm.told, IsEmpty());
}

TEST(FirstJoin, TellsThatItTakesLong) {
    TestRealm realm;
    realm.sign_in();
    // The answer takes 4000 ms, long enough for the player to need a word. Nothing is told in the
    // first 1480 ms, and "Opening the way…" appears before the area lets the player in.
    realm.replies["join_start_area"] = {"area_state", Value::object({{"areaId", "slow"}, {"gamePort", 9000}}), 4000};
    realm.enter();
    realm.run_ms(1480);
    EXPECT_THAT(realm.told, IsEmpty());
    realm.run_ms(4000);
    EXPECT_THAT(realm.told, ElementsAre("OPENING: Opening the way…", "LIVE"));
}

// Whatever happens between the grant and the first word of the area, once or for ever.
TEST(FirstJoin, ThatHangsGoesOnUntilItIsLetInOrGivesUp) {
    // harm breaks the way in before the client enters, and heal mends it two seconds later. read
    // is what the player is told when it isn't mended.
    const struct {
        const char* name;
        std::function<void(TestRealm&)> harm, heal;
        std::string read;
    } cases[] = {
        {"the area's door is shut", [](TestRealm& realm) { realm.to_areas = TestRealm::Lines::REFUSED; },
         [](TestRealm& realm) { realm.to_areas = TestRealm::Lines::OPEN; }, NO_WAY_BACK},
        {"nobody opens", [](TestRealm& realm) { realm.to_areas = TestRealm::Lines::SWALLOWED; },
         [](TestRealm& realm) { realm.to_areas = TestRealm::Lines::OPEN; }, NO_WAY_BACK},
        {"the hello isn't answered", [](TestRealm& realm) { realm.replies["hello"] = Reply::silence(); },
         [](TestRealm& realm) { realm.replies.erase("hello"); }, NO_WAY_BACK},
        {"the area hangs up on the hello", [](TestRealm& realm) { realm.replies["hello"] = Reply::hang_up(); },
         [](TestRealm& realm) { realm.replies.erase("hello"); }, NO_WAY_BACK},
        {"the answer names no body", [](TestRealm& realm) { realm.replies["hello"] = {"hello_ack"}; },
         [](TestRealm& realm) { realm.replies.erase("hello"); }, NO_WAY_BACK},
        {"the grant isn't known", [](TestRealm& realm) { realm.replies["hello"] = Reply::error("BAD_GRANT"); },
         [](TestRealm& realm) { realm.replies.erase("hello"); }, NO_WAY_BACK},
        {"the area is full", [](TestRealm& realm) { realm.replies["hello"] = Reply::error("AREA_FULL"); }, nullptr,
         FULL},
    };
    for (const auto& c : cases) {
        for (const bool heals : {false, true}) {
            // A full area has no heal, because its refusal ends the way at once and leaves nothing
            // to mend. An empty function counts as false here.
            if (heals && !c.heal) continue;
            TestRealm realm;
            realm.sign_in();
            c.harm(realm);
            realm.enter();
            // Lets the first try run into the harm before anything is mended, so that a "LIVE" has
            // to come from a later one.
            realm.run_ms(2000);
            if (heals) c.heal(realm);
            const std::int64_t took =
                realm.run_until([&] { return !realm.client || realm.client->game.channel.is_live(); }, 60'000);
            // A negative result means that the 60 seconds ran out with the client still trying.
            EXPECT_GE(took, 0) << c.name << ": neither in nor out";
            EXPECT_EQ(realm.told.back(), heals ? "LIVE" : "lost: " + c.read) << c.name;
        }
    }
}

TEST(Connection, MendsItselfWhenTheRealmComesBackInTime) {
    // Fifteen seconds of trying decide: 3 and 10 seconds away are mended, 60 are not. A closing
    // that was announced makes the client wait longer, so it outlasts the same 60 seconds, with
    // the area's own words in place of "Reconnecting…".
    const struct {
        std::int64_t away_ms;
        bool announced;
        Strings read;
    } cases[] = {
        {3000, false, {"DEAD: Reconnecting…", "CONNECTING: Reconnecting…", "HELLO_SENT: Reconnecting…", "LIVE"}},
        {10'000, false, {"DEAD: Reconnecting…", "CONNECTING: Reconnecting…", "HELLO_SENT: Reconnecting…", "LIVE"}},
        {60'000, false, {"DEAD: Reconnecting…", "LOST: " + NO_WAY_BACK, "lost: " + NO_WAY_BACK}},
        {60'000,
         true,
         {"UPDATING: Back at once!", "DEAD: Back at once!", "CONNECTING: Back at once!", "HELLO_SENT: Back at once!",
          "LIVE"}},
    };
    for (const auto& c : cases) {
        TestRealm realm;
        realm.join();
        if (c.announced)
            realm.tell_client("area_closing", Value::object({{"reason", "shutdown"}, {"message", "Back at once!"}}));
        // Gives the client a frame to hear the announcement before the realm is gone.
        realm.frame();
        realm.go_away();
        realm.run_ms(c.away_ms);
        realm.come_back();
        realm.run_ms(20'000);
        EXPECT_EQ(realm.told, c.read) << c.away_ms;
    }
}

// The words of its closing would last for minutes.
TEST(Connection, IsOverAtOnceForWhoeverIsTooOldForTheRenewedRealm) {
    TestRealm realm;
    realm.join();
    realm.tell_client("area_closing", Value::object({{"reason", "shutdown"}, {"message", "Back at once!"}}));
    realm.frame();
    realm.go_away();
    realm.run_ms(10'000);
    // Both questions refuse, so whichever the client asks first after the realm's return tells it
    // that it is too old.
    for (const char* const question : {"whoami", "join_area"})
        realm.replies[question] = Reply::error("UNSUPPORTED_VERSION", "protocol 7");
    realm.come_back();
    // Three seconds, though the announced closing would have the client go on for much longer:
    // this refusal has to outweigh it.
    EXPECT_GE(realm.run_until([&] { return !realm.client; }, 3000), 0);
    EXPECT_EQ(realm.told.back(), "lost: " + OUTDATED);
}

TEST(Connection, MendsItselfWhenTheWelcomeIsTheLastWord) {
    TestRealm realm;
    realm.sign_in();
    const Value body = Value::object({{"entityId", "p"}, {"x", 1}, {"y", 1}});
    // The area welcomes the player and hangs up in the same breath, so the client is let in and
    // cut off almost together.
    realm.replies["hello"] = {.type = "hello_ack", .payload = body, .hangs_up = true};
    realm.enter();
    // Stops at the first word told, when the broken welcome has been met. Only then does the area
    // answer as usual again.
    realm.run_until([&] { return !realm.told.empty(); });
    realm.replies.erase("hello");
    realm.run_ms(5000);
    EXPECT_TRUE(realm.client->game.channel.is_live());
}

// From the house's wireless to the phone's own, say: neither area nor director hears the device any more.
TEST(Connection, OutlivesANewAddress) {
    // Neither line reports its end here, so the client has to find out by silence, both towards
    // the area and towards the director.
    const struct {
        const char* where;
        void (*gets_there)(TestRealm&);
        const char* area;
    } cases[] = {
        {"on foot", [](TestRealm& realm) { realm.join(); }, "village"},
        {"in a door",
         [](TestRealm& realm) {
             realm.join();
             realm.client->area.grid->set_portal({4, 4}, {});
             // The step onto the door has no answer yet when the address changes. The client must
             // still end in "beyond", not back in the village.
             realm.client->game.stepped({4, 4});
         },
         "beyond"},
        {"on the title", [](TestRealm& realm) { realm.sign_in(); }, "village"},
    };
    for (const auto& c : cases) {
        TestRealm realm;
        c.gets_there(realm);
        realm.change_address();
        realm.run_ms(100);
        const std::int64_t took_ms = realm.run_until(
            [&] {
                if (!realm.client) realm.enter();  // who is told that nobody answers tries again
                // A channel needs two seconds of silence to doubt itself and is still live right
                // after the change. Waiting for a new hello as well keeps the old connection from
                // passing as a mended one.
                return std::count(realm.heard.begin(), realm.heard.end(), "hello") > 0 &&
                       realm.client->game.channel.is_live();
            },
            60'000);
        EXPECT_GE(took_ms, 0) << c.where;
        // Well below the fifteen seconds after which a client gives up, so this has to be a mend
        // in time and not a lucky last try.
        EXPECT_LE(took_ms, 9000) << c.where;
        EXPECT_EQ(realm.client->area.id, c.area) << c.where;
    }
}

TEST(Connection, IsGivenUpFifteenSecondsAfterTheFirstTrouble) {
    TestRealm realm;
    realm.join();
    realm.is_silent = true;
    realm.replies["ping"] = Reply::silence();
    // Silence is noticed after two seconds, and the budget starts here, with the stall. The time
    // until the client is gone is measured from this moment.
    const std::int64_t stalled = realm.run_until([&] { return !realm.told.empty(); });
    EXPECT_THAT(realm.take_told(), ElementsAre("STALLED: Reconnecting…"));
    realm.replies["hello"] = Reply::silence();
    // Slow grants and hellos without an answer make each try cost time. All of them are paid from
    // the one budget, so the end still comes 15'000 ms after the stall.
    realm.replies["join_area"] = {"area_state", Value::object({{"areaId", "village"}, {"gamePort", 9000}}), 3000};
    const std::int64_t given_up = realm.run_until([&] { return !realm.client; });
    EXPECT_LE(stalled, 2100);
    EXPECT_NEAR(static_cast<double>(given_up), 15'000, 200);
    EXPECT_THAT(realm.told, ElementsAre("DEAD: Reconnecting…", "CONNECTING: Reconnecting…", "HELLO_SENT: Reconnecting…",
                                        "LOST: " + STAYED_AWAY, "lost: " + STAYED_AWAY));
}

}  // namespace
