// The client's black box, and what the screens hear of the area's news.
#include "client/link/diagnostics.h"

#include <gmock/gmock.h>

#include "client/link/connection_health.h"
#include "client/link/test_realm.h"
#include "core/files.h"

namespace {

using testing::EndsWith;

TEST(Diagnostics, KeepsTheNewestLines) {
    const Clock::ByHand clock(12'500);
    Diagnostics::clear();
    Diagnostics::record("first");
    EXPECT_EQ(Diagnostics::lines(), std::vector<std::string>{"  12.50 first"});
    for (int i = 0; i < 250; ++i) Diagnostics::record("line " + std::to_string(i));
    EXPECT_EQ(Diagnostics::lines().size(), 200U);
    EXPECT_THAT(Diagnostics::lines().front(), EndsWith("line 50"));
    Diagnostics::record(std::string(800, 'x'));
    EXPECT_EQ(Text::length(Diagnostics::lines().back()), 400U);
    EXPECT_THAT(Diagnostics::lines().back(), EndsWith("x…"));
}

TEST(Diagnostics, ReportWhatFitsIntoAFrame) {
    Diagnostics::clear();
    for (int i = 0; i < 200; ++i) Diagnostics::record(std::to_string(i) + std::string(395, '"'));
    const Value report = Diagnostics::report_payload("dead", Value::object({{"areaId", "a"}, {"state", "DEAD"}}));
    const std::string frame = Protocol::encode_from("dev", "client_report", "client-1", report);
    EXPECT_LT(frame.size(), Protocol::MAX_FRAME_BYTES);
    EXPECT_GT(frame.size(), Protocol::MAX_FRAME_BYTES - 3000);
    EXPECT_EQ(report["lines"].items().back(), Value(Diagnostics::lines().back()));
    EXPECT_EQ(report["state"], Value("DEAD"));
    EXPECT_EQ(report["build"], Value(Diagnostics::build()));
}

TEST(Diagnostics, NeverTellASecret) {
    Diagnostics::clear();
    TestRealm realm;
    realm.join();
    realm.replies["join_area"] = Reply::error("INTERNAL", "", Value::object({{"sessionToken", "token"}}));
    realm.hang_up_on_client();
    realm.run_ms(20'000);
    for (const auto& lines : {realm.log, Diagnostics::lines()})
        for (const std::string& line : lines) EXPECT_THAT(line, Not(testing::ContainsRegex("token\"|grant-")));
}

TEST(ConnectionHealth, ReportsToTheRealmWhenAsked) {
    TestRealm realm;
    realm.join();
    realm.replies["ping"] = {"pong", Value::object(), 80};
    realm.run_ms(4000);
    const ConnectionStatus status = realm.client->health->connection_status();
    EXPECT_EQ(status.state, "LIVE");
    EXPECT_EQ(status.rtt_ms, 80);
    EXPECT_LE(status.last_frame_age_ms, 100);
    EXPECT_EQ(status.director, "ONLINE");
    EXPECT_TRUE(realm.client->health->send_diagnostics("tap"));
    EXPECT_EQ(realm.last["client_report"]["trigger"], Value("tap"));
    EXPECT_EQ(realm.last["client_report"]["areaId"], Value("village"));
    realm.go_away();
    realm.frame();
    EXPECT_FALSE(realm.client->health->send_diagnostics("tap"));
}

TEST(PerformanceLog, TellsOfFiveSecondsWhenTheDeviceAsks) {
    TestRealm realm;
    PlayerFiles::write("perf_log.txt", "");
    realm.join();
    realm.run_ms(5000);
    EXPECT_THAT(realm.log, testing::Contains(testing::StartsWith("[tev-perf] fps=50.0 avg_ms=20.0 worst_ms=20.0")));
}

TEST(AreaNews, ReachesTheScreensInOrder) {
    TestRealm realm;
    realm.join();
    std::string told;
    AreaEvents& events = realm.client->events;
    events.spell_fills_updated.connect([&](const std::string&, const Value&, const Value&) { told += "fills "; });
    events.brewed_spell_added.connect([&](const std::string&) { told += "brewed "; });
    events.spell_slotted.connect([&](const std::string&, int slot) { told += "slot" + std::to_string(slot) + " "; });
    events.spell_learned.connect([&](const std::string& spell, bool) { told += spell + " "; });
    events.cauldron_keep_refused.connect([&](const std::string& reason, const std::string&) { told += reason; });
    events.house_notice.connect([&](const std::string& words) { told += words; });
    events.mini_game_over.connect([&](const std::string& words) { told += words; });
    events.mini_game_notice.connect([&](const std::string& words, bool) { told += words; });
    const struct {
        const char* type;
        Value payload;
        std::string told;
    } cases[] = {
        {"spell_update", Value::object({{"spellId", "ember"}, {"fills", Value::object()}}), "fills "},
        {"spell_update", Value::object({{"spellId", "ember"}, {"first", true}}), "slot-2 ember "},
        {"spell_update",
         Value::object(
             {{"spellId", "ember"}, {"first", true}, {"slot", 3}, {"source", "cauldron"}, {"fills", Value::object()}}),
         "fills brewed slot3 ember "},
        {"cauldron_keep_result", Value::object({{"ok", true}}), ""},
        {"cauldron_keep_result", Value::object({{"reason", "FULL"}}), "FULL"},
        {"house_refused", Value::object({{"reason", "NO_PASS"}}), "Knock first"},
        {"house_refused", Value::object({{"reason", "ODD"}}), "The door won't open right now"},
        {"mini_game_over", Value::object(), "The golems broke through — this place starts again"},
        {"mini_game_won", Value::object(), "The hollow is safe"},
        {"mini_game_won", Value::object({{"boss", true}, {"name", "Old Ember"}, {"resetInSec", 245}}),
         "Old Ember is dead — it wakes again in 4:05"},
        {"nobody_knows", Value::object(), ""},
    };
    for (const auto& c : cases) {
        realm.tell_client(c.type, c.payload);
        realm.frame();
        EXPECT_EQ(std::exchange(told, ""), c.told) << c.type;
    }
}

}  // namespace
