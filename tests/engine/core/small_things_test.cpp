// The small things of the core: digests, colours, numbers, arguments, the log.
#include <gtest/gtest.h>

#include "core/arguments.h"
#include "core/colour.h"
#include "core/digest.h"
#include "core/log.h"
#include "core/numbers.h"

// The three digests work on blocks of 64 bytes, and the closing takes one marking byte and eight
// bytes of length. So 55 bytes still fit one block (55 + 1 + 8 = 64), while 56 need a second; 119
// and 120 are the same edge one block later, and 63 and 64 sit at the block's own end.
TEST(Digest, AgreesWithTheRestOfTheWorld) {
    // The lengths around a block's end are where a digest's closing bytes go wrong.
    const struct {
        std::size_t size;
        const char *md5, *sha1, *sha256;
    } cases[] = {
        {0, "d41d8cd98f00b204e9800998ecf8427e", "da39a3ee5e6b4b0d3255bfef95601890afd80709",
         "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"},
        {3, "b2ca678b4c936f905fb82f2733f5297f", "a056c8d05ae9ac6ca180bc991b93b7ffe37563e0",
         "a95bc16631ae2b6fadb455ee018da0adc2703e56d89e3eed074ce56d2f7b1b6a"},
        {55, "c932e1b1a97de537d13e0dddd96da42b", "7b271259bf2d2d3311f75d398745f5309ff76e09",
         "85528b5baff5639cb8e7daca79d085ac29ac0978e873ed7527158616b2b6c379"},
        {56, "266ea7b18061f04ebe140d63ce648567", "cc30d5bc02bd26f3da6c5801880078dad9a63032",
         "f8ce2f8d6990c639668fe404262f35ed72d8bb145ad6bae786af7284447386df"},
        {63, "7b7cb022759a9f373ef24bf92c05204f", "0807f7f930492f9e95070290aeac189e3721bf07",
         "9b49777003a4143d8c3f4d3002eb631c6bda8b030a3ccc87f8a21d5f61c89e87"},
        {64, "40bfc24c764552cb38083a62855664aa", "ce2798652a5cbba06c6f736ddeca9724e479e5b7",
         "ee8e658590c9a5e119400a774415a01db104de1ee6e2c29ec69aa73ef46544d2"},
        {119, "4e20e3261348598d351ffb929cec1624", "c69516277e59324c6533caed0d3f7974cbc86061",
         "c8bc8a6e9626586bb888ad131d44ed2bd37fc608e902904ade3c566c4208e6ca"},
        {120, "c976bc0861b17fcb68af3c74b7e12f7a", "b265d110f022092352c9471f056c857b31ad79d8",
         "77a2d49d72a11e41678c51f8f0cb67f5cb570f30370c3aeffe266a0d1ee43209"},
        {1000000, "d1eb8f494cdb49716f8a7d6296d5f965", "3601a95359240885757f89e103af923e920333f8",
         "6205a6c307514a47ee016bf51316d5d3c5da711001fac489167708fe2042bef9"},
    };
    for (const auto& c : cases) {
        // The input is one letter repeated, so a failing row is told apart by its size alone.
        const std::string bytes(c.size, 'q');
        EXPECT_EQ(Digest::md5(bytes), c.md5) << c.size;
        EXPECT_EQ(Digest::sha1(bytes), c.sha1) << c.size;
        EXPECT_EQ(Digest::sha256(bytes), c.sha256) << c.size;
    }
}

TEST(Colour, ReadsHexDigits) {
    // One leading # may be left out. Short forms double each digit, so F808 becomes ff 88 00 88,
    // and a form without alpha gets ff. "-1+2-3" and "##12345" have six characters where the
    // digits should be, so their length passes and the signs and the second # must be what refuses
    // them.
    const struct {
        const char* text;
        std::optional<std::string> written;
    } cases[] = {
        {"#f80", "ff8800ff"},
        {"F808", "ff880088"},
        {"#12ab9F", "12ab9fff"},
        {"12ab9f40", "12ab9f40"},
        {"", {}},
        {"#", {}},
        {"12345", {}},
        {"#12g", {}},
        {"-1+2-3", {}},
        {"##12345", {}},
        {"1234567", {}},
    };
    for (const auto& c : cases) {
        const auto colour = Colour::from_hex(c.text);
        // A refused text becomes an empty optional here, so good and bad rows share one
        // comparison. The argument true asks for the alpha digits as well.
        EXPECT_EQ(colour ? std::optional(colour->to_hex(true)) : std::nullopt, c.written) << c.text;
    }
}

TEST(Colour, GoesRoundTheHues) {
    // The hue is a fraction of the full turn, so yellow at 60 degrees is 1/6. At 1/12 green stands
    // halfway, 127.5, and is rounded up to 80 in hex. With no saturation the hue does not matter:
    // 0.6 * 255 = 153, which is 99 in hex three times.
    const struct {
        float hue, saturation, value;
        const char* hex;
    } cases[] = {
        {0, 1, 1, "ff0000"},         {1 / 6.0f, 1, 1, "ffff00"},           {1 / 3.0f, 1, 1, "00ff00"},
        {0.5f, 1, 1, "00ffff"},      {2 / 3.0f, 1, 1, "0000ff"},           {5 / 6.0f, 1, 1, "ff00ff"},
        {1 / 12.0f, 1, 1, "ff8000"}, {77 / 360.0f, 0.7f, 0.85f, "aed941"}, {0.4f, 0, 0.6f, "999999"},
    };
    for (const auto& c : cases) EXPECT_EQ(Colour::from_hsv(c.hue, c.saturation, c.value).to_hex(), c.hex) << c.hue;
}

TEST(Numbers, StayDefinedAtTheEdges) {
    // The % of C++ would give -1 here; the result wanted lies from 0 up to, but not including, the
    // divisor.
    EXPECT_EQ(Numbers::positive_modulo(std::int64_t{-1}, std::int64_t{8}), 7);
    EXPECT_EQ(Numbers::positive_modulo(-0.5, 4.0), 3.5);
    EXPECT_EQ(Numbers::round_half_away(-2.5), -3);
    // The bounds come the wrong way round, 3 before 1, which std::clamp does not allow; here there
    // is still a defined answer.
    EXPECT_EQ(Numbers::hold_between(5, 3, 1), 3);
    // Both edges are 1, so a plain (x - from) / (to - from) would divide zero by zero.
    EXPECT_EQ(Numbers::smooth_step(1, 1, 1), 1);

    // The fraction is cut off first and the range is asked after that, so a value may lie up to
    // one beyond the limit and still fit. A bare cast of a real that does not fit is undefined in
    // C++, hence the empty answer.
    EXPECT_EQ(Numbers::to_whole<std::int32_t>(2147483647.9), 2147483647);
    EXPECT_FALSE(Numbers::to_whole<std::int32_t>(2147483648.0));
    EXPECT_EQ(Numbers::to_whole<std::int32_t>(-2147483648.9), std::numeric_limits<std::int32_t>::min());
    EXPECT_FALSE(Numbers::to_whole<std::int32_t>(-2147483649.0));
    EXPECT_EQ(Numbers::to_whole<std::uint8_t>(-0.9), 0);
    EXPECT_FALSE(Numbers::to_whole<std::uint8_t>(-1.0));
    // This is 2^63, one more than the largest std::int64_t. That largest value has no exact double
    // and rounds up to this very number, so a check against it with "not greater" would let this
    // one through.
    EXPECT_FALSE(Numbers::to_whole<std::int64_t>(9223372036854775808.0));
    EXPECT_FALSE(Numbers::to_whole<std::int64_t>(std::nan("")));
}

TEST(Arguments, TakeTheirFormAndNoOther) {
    // The first entry is the program's own name. "--", "x=y" and "-k=v" are dropped, a name
    // without a value gets "true", the value begins after the first = and may hold more of them,
    // and the later area-id wins.
    const char* const given[] = {"quillhaven", "--",   "--area-id=glade", "--map=a=b", "--empty=", "--flag",
                                 "x=y",        "-k=v", "--area-id=moor"};
    const Arguments arguments(std::size(given), given);
    EXPECT_EQ(arguments.all(), (Arguments({"--area-id=moor", "--map=a=b", "--empty=", "--flag=true"}).all()));
    EXPECT_EQ(arguments.get("area-id"), "moor");
    // An argument given as empty counts as given, so the default is not used.
    EXPECT_EQ(arguments.get("empty", "none"), "");
}

TEST(Log, CanBeCaught) {
    std::vector<std::string> heard;
    // The sink logs before it keeps the text. Were that line handed back to the sink, it would
    // call itself without end; it goes to the console instead.
    const auto keep = [&](Log::Level level, std::string_view text) {
        Log::line("a sink may log, and is not told of it");
        heard.push_back(std::string(level == Log::Level::LINE ? "line " : "other ") + std::string(text));
    };
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    {
        // Catches nest: the one made last hears the log until it goes, and then the one before
        // hears it again. The outer one is told of neither "pool" nor "careful".
        const Log::Catch outer([&](Log::Level, std::string_view) { heard.emplace_back("outer"); });
        {
            const Log::Catch inner(keep);
            Log::line("[%s] %d", "pool", 1);
            Log::warning("careful");
        }
        Log::error("for the outer one");
    }
    Log::line("to the console");
    Log::error("to its own channel");
    EXPECT_EQ(heard, (std::vector<std::string>{"line [pool] 1", "other careful", "outer"}));
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "a sink may log, and is not told of it\na sink may log, and is not told of it\nto the console\n");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "to its own channel\n");
}

TEST(Log, TellsTheTerminalWordsAlone) {
    testing::internal::CaptureStdout();
    Log::line("heard: %s", "Zoë\x1b[2J\u009b1m\x7f\r\n[realm] Open\t\x9b");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "heard: Zoë?[2J?1m???[realm] Open?\uFFFD\n");
}
