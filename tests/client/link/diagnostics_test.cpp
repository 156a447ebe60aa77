// The client's black box.
#include "client/link/diagnostics.h"

#include <gmock/gmock.h>

#include "client/link/connection_health.h"
#include "client/link/test_realm.h"
#include "core/files.h"

namespace {

using testing::EndsWith;

// A line is kept with its time in front: 12'500 ms on the hand-set clock becomes "12.50", padded
// to seven characters.
TEST(Diagnostics, KeepsTheNewestLines) {
    const Clock::ByHand clock(12'500);
    Diagnostics::clear();
    Diagnostics::record("first");
    EXPECT_EQ(Diagnostics::lines(), std::vector<std::string>{"  12.50 first"});
    for (int i = 0; i < 250; ++i) Diagnostics::record("line " + std::to_string(i));
    EXPECT_EQ(Diagnostics::lines().size(), 200U);
    EXPECT_THAT(Diagnostics::lines().front(), EndsWith("line 50"));
    Diagnostics::record(std::string(800, 'x'));
    // The 400 include the time in front and the ellipsis at the end, so fewer than 400 of the 800
    // x's remain.
    EXPECT_EQ(Text::length(Diagnostics::lines().back()), 400U);
    EXPECT_THAT(Diagnostics::lines().back(), EndsWith("x…"));
}

TEST(Diagnostics, ReportWhatFitsIntoAFrame) {
    Diagnostics::clear();
    // Quotes are the costly case: where a frame writes them escaped, each takes two bytes, so a
    // size reckoned from the raw text would come out too small.
    for (int i = 0; i < 200; ++i) Diagnostics::record(std::to_string(i) + std::string(395, '"'));
    const Value report = Diagnostics::report_payload("dead", Value::object({{"areaId", "a"}, {"state", "DEAD"}}));
    const std::string frame = Protocol::encode_from("dev", "client_report", "client-1", report);
    EXPECT_LT(frame.size(), Protocol::MAX_FRAME_BYTES);
    // The lower bound keeps the report from fitting merely by throwing away far more lines than it
    // must.
    EXPECT_GT(frame.size(), Protocol::MAX_FRAME_BYTES - 3000);
    // What is dropped for space has to come from the old end, as the newest line must still be the
    // last one.
    EXPECT_EQ(report["lines"].items().back(), Value(Diagnostics::lines().back()));
    EXPECT_EQ(report["state"], Value("DEAD"));
    EXPECT_EQ(report["build"], Value(Diagnostics::build()));
}

TEST(Diagnostics, NeverTellASecret) {
    Diagnostics::clear();
    TestRealm realm;
    realm.join();
    // The client asks for join_area on its way back after the hang-up, so this answer with a token
    // in it does arrive and could reach the log.
    realm.replies["join_area"] = Reply::error("INTERNAL", "", Value::object({{"sessionToken", "token"}}));
    realm.hang_up_on_client();
    realm.run_ms(20'000);
    for (const auto& lines : {realm.log, Diagnostics::lines()})
        for (const std::string& line : lines) EXPECT_THAT(line, Not(testing::ContainsRegex("token\"|grant-")));
}

TEST(ConnectionHealth, ReportsToTheRealmWhenAsked) {
    TestRealm realm;
    realm.join();
    // The third value is the delay of the answer in milliseconds, which must come back as rtt_ms.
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
    // With the realm gone the report can't be sent, and the caller learns it from the false.
    realm.go_away();
    realm.frame();
    EXPECT_FALSE(realm.client->health->send_diagnostics("tap"));
}

TEST(PerformanceLog, TellsOfFiveSecondsWhenTheDeviceAsks) {
    TestRealm realm;
    // The file is empty, so its being there is what turns the log on. It is written before the
    // client joins.
    PlayerFiles::write("perf_log.txt", "");
    realm.join();
    // 250 frames of 20 ms fill the five seconds, hence 50 frames a second with average and worst
    // alike.
    realm.run_ms(5000);
    EXPECT_THAT(realm.log, testing::Contains(testing::StartsWith("[tev-perf] fps=50.0 avg_ms=20.0 worst_ms=20.0")));
}

}  // namespace
