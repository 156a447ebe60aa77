// Who may come in, how much they may say, and when they are hung up on.
#include "server/door/player_channel.h"

#include <gtest/gtest.h>

#include "server/test_area.h"

namespace {

// Version 6 is the one the area accepts here; a 5 makes an otherwise readable frame that is
// refused for its version.
std::string envelope(std::string_view type, int v = 6) { return Protocol::encode_at(v, type, "mine", Value::object()); }

std::string code_of(const Message& message) { return text_of(message.payload, "code"); }

}  // namespace

// The second peer gets a connection and one message, and is hung up on after a delay of more than
// 200 ms and at most 300 ms.
TEST(PlayerChannel, RefusesWhoFindsNoRoom) {
    TestArea area(Value::object(), {"--max-peers=1"});
    const PeerId first = area.connect(), second = area.connect();
    ASSERT_EQ(area.heard(second).size(), 1U);
    EXPECT_EQ(code_of(area.heard(second)[0]), "AREA_FULL");
    // A refused peer is not listened to: this ping gets no answer, so the count of messages is
    // still one at the end.
    area.say(second, "ping");
    area.run_ms(200);
    EXPECT_FALSE(area.is_hung_up_on(second));
    area.run_ms(100);
    EXPECT_TRUE(area.is_hung_up_on(second));
    EXPECT_EQ(area.heard(second).size(), 1U);
    EXPECT_FALSE(area.is_hung_up_on(first));
}

TEST(PlayerChannel, AnswersWhatItCannotRead) {
    const struct {
        std::string frame;
        std::string code;
    } cases[] = {
        {"{not json", "INVALID_JSON"},
        {R"({"v":6,"id":"a"})", "INVALID_ENVELOPE"},
        {envelope("ping", 5), "UNSUPPORTED_VERSION"},
        {envelope("dance"), "UNKNOWN_TYPE"},
        {envelope("debug_ground_edit"), "UNKNOWN_TYPE"},
    };
    for (const auto& c : cases) {
        TestArea area;
        const PeerId peer = area.connect();
        area.say_raw(peer, c.frame);
        area.tick();
        ASSERT_EQ(area.heard(peer).size(), 1U) << c.frame;
        EXPECT_EQ(code_of(area.heard(peer)[0]), c.code);
        // A refused version is answered in the version the sender used, 5 here; the other refusals
        // carry 6.
        EXPECT_EQ(area.heard(peer)[0].v, c.code == "UNSUPPORTED_VERSION" ? 5 : 6);
    }
}

TEST(PlayerChannel, DropsWhoFloodsIt) {
    // Pings within one second, for so many seconds: how many are answered, and whether the peer may stay.
    const struct {
        // Second number quiet_after, counted from 0, has a single ping; -1 matches none. Twenty
        // pings a second are answered, and the third second in a row above that ends the
        // connection, by however much it is exceeded: 61 pings for three seconds still get 3 * 20
        // = 60 answers. With second 1 quiet the answers are 20 + 1 + 20 + 20 = 61, and no more
        // than two seconds in a row are over the limit.
        int pings, seconds, quiet_after;
        std::size_t answered;
        bool stays;
    } cases[] = {
        {20, 5, -1, 100, true}, {21, 1, -1, 20, true}, {21, 2, -1, 40, true},
        {21, 3, -1, 60, false}, {21, 4, 1, 61, true},  // a second within the limit begins the count anew
        {61, 3, -1, 60, false},
    };
    for (const auto& c : cases) {
        TestArea area;
        const PeerId peer = area.connect();
        for (int second = 0; second < c.seconds; ++second) {
            for (int i = 0; i < (second == c.quiet_after ? 1 : c.pings); ++i) area.say_raw(peer, envelope("ping"));
            area.run_ms(1000);
        }
        EXPECT_EQ(area.heard(peer).of("pong").size(), c.answered) << c.pings << " for " << c.seconds;
        EXPECT_EQ(!area.is_hung_up_on(peer), c.stays) << c.pings << " for " << c.seconds;
    }
}

TEST(PlayerChannel, ReadsOnlySoMuchOfEach) {
    // Pings of that size within one second, for so many seconds.
    const struct {
        // A second has room for 4 * 65536 = 262144 bytes, whatever the number of pings. Of 20000
        // bytes, 13 fit (260000) and a 14th does not, so 19 pings a second get 3 * 13 = 39 answers
        // although they stay below the limit of 20. Three such seconds in a row end the
        // connection, but a single frame above 65536 bytes ends it at once.
        std::size_t bytes;
        int pings, seconds;
        std::size_t answered;
        bool stays;
    } cases[] = {
        {65536, 1, 1, 1, true},  {65537, 1, 1, 0, false},  // the largest frame, and one that is too large
        {65536, 4, 5, 20, true}, {65536, 5, 2, 8, true},  {65536, 5, 3, 12, false}, {20000, 19, 3, 39, false},
    };
    for (const auto& c : cases) {
        TestArea area;
        const PeerId peer = area.connect();
        std::string ping = envelope("ping");
        // Spaces after the JSON leave it readable, so the size alone differs from an ordinary
        // ping.
        ping.resize(c.bytes, ' ');
        for (int second = 0; second < c.seconds; ++second) {
            for (int i = 0; i < c.pings; ++i) area.say_raw(peer, ping);
            area.run_ms(1000);
        }
        EXPECT_EQ(area.heard(peer).of("pong").size(), c.answered) << c.pings << " of " << c.bytes;
        EXPECT_EQ(!area.is_hung_up_on(peer), c.stays) << c.pings << " of " << c.bytes;
    }
}

TEST(PlayerChannel, HearsEverybodyWhileACrowdSaysAllThatItMay) {
    TestArea area;
    std::string large = envelope("ping");
    large.resize(65536, ' ');
    std::size_t read = 0;
    std::vector<PeerId> crowd;
    for (int i = 0; i < 30; ++i) crowd.push_back(area.connect());
    const PeerId ada = area.join("ada");
    for (const PeerId stranger : crowd)
        for (int i = 0; i < 4; ++i) area.say_raw(stranger, large);
    area.say(ada, "ping");
    area.tick();
    for (const PeerId stranger : crowd) read += area.heard(stranger).of("pong").size();
    EXPECT_EQ(read, 4U);  // of 120, which no tick has time for
    // Her ping was sent after all the large ones and is still answered in the same tick.
    EXPECT_EQ(area.heard(ada).of("pong").size(), 1U);
}

// Who has not joined is given about 15 seconds, whereas a joined player may be silent for more
// than 85.
TEST(PlayerChannel, HangsUpOnTheSilent) {
    TestArea area;
    const PeerId ada = area.join("ada"), stranger = area.connect(), babbler = area.connect();
    area.run_ms(14'900);
    EXPECT_FALSE(area.is_hung_up_on(stranger));
    area.run_ms(200);
    EXPECT_TRUE(area.is_hung_up_on(stranger));
    EXPECT_TRUE(area.is_hung_up_on(babbler));
    area.run_ms(70'000);
    EXPECT_FALSE(area.is_hung_up_on(ada));
    // She has been silent for 85.1 seconds here. If this frame counted, she would still be
    // connected 10 seconds later.
    area.say_raw(ada, "what nobody can read is no sign of life");
    area.run_ms(10'000);
    EXPECT_TRUE(area.is_hung_up_on(ada));
    EXPECT_TRUE(area.logged("(body stays)"));
    // The body outlives the connection and merely stops being present.
    EXPECT_FALSE(AreaServer::is_present(area.body("ada")));
}

TEST(PlayerChannel, LogsEachRunOfLostFramesOnce) {
    TestArea area;
    const PeerId ada = area.join("ada");
    const auto losses = [&] {
        return std::ranges::count_if(area.log, [](const auto& line) { return line.ends_with("are being lost"); });
    };
    area.refuse_frames(true);
    area.run_ms(500);
    EXPECT_EQ(losses(), 1);
    // Frames that get through end the run, so the next refusal is logged as a new one.
    area.refuse_frames(false);
    area.run_ms(500);
    area.refuse_frames(true);
    area.run_ms(500);
    EXPECT_EQ(losses(), 2);
    EXPECT_FALSE(area.is_hung_up_on(ada));
}
