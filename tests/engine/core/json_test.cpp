/*
 * Holds the JSON reader and its writers to exact texts. Most tests send a text through Json::read
 * into a Value and back through a writer, or expect the reader to give nothing. WrittenJson is the
 * stricter reader for files made by hand, which also names the line of a mistake, and JsonWriter
 * appends to a string without building a Value first.
 */
#include "core/json.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "core/written_json.h"

TEST(Json, ReadsAndWritesBack) {
    const struct {
        const char* text;
        const char* written;
    } cases[] = {
        {R"( {"b" : [ 1 , -2.50, 3e2 ], "a":{"x":null,"y":true,"z":false}, "c":[{}, []]} )",
         R"({"b":[1,-2.5,300],"a":{"x":null,"y":true,"z":false},"c":[{},[]]})"},
        {R"({"a":1,"b":2,"a":3})", R"({"a":3,"b":2})"},
        {R"("\u00e9\ud83d\ude00 \"\\\/\b\f\n\r\t\u0001")", "\"é😀 \\\"\\\\/\\u0008\\u000c\\n\\r\\t\\u0001\""},
        {"\"zauber \xc3\xa9\xe2\x80\x94\xf0\x9f\xa7\x99 and a longer run of plain letters\"",
         "\"zauber é—🧙 and a longer run of plain letters\""},
        {R"("half \ud83d\u0041, \ud83d\ud83d\ude00, \ude00")", "\"half \ufffdA, \ufffd😀, \ufffd\""},
        {"-0", "0"},
        {"0.1", "0.1"},
        {"1234.5678", "1234.5678"},
        {"123456789.123456789", "123456789.12345679"},
        {"5e-200", "5e-200"},
        {"1e-400", "0"},
        {"1.7976931348623157e308", "1.7976931348623157e+308"},
        {"9223372036854775807", "9223372036854775807"},
        {"-9223372036854775808", "-9223372036854775808"},
        {"9223372036854775808", "9223372036854775808"},  // too large for a whole number, so a real
        {"0.000001", "0.000001"},
        {"1e21", "1e+21"},
    };
    for (const auto& c : cases) {
        const auto value = Json::read(c.text);
        ASSERT_TRUE(value) << c.text;
        EXPECT_EQ(Json::write(*value), c.written);
        // Reading the written text again must give an equal value, so nothing was lost by the
        // change of notation.
        EXPECT_EQ(Json::read(Json::write(*value)), value);
    }
}

TEST(Json, RefusesWhatIsNone) {
    // Views carry their length, so the zero byte after the 1 in the last case counts as text. The
    // bad UTF-8 includes an overlong form (c0 af), a surrogate (ed a0 80) and a code point above
    // U+10FFFF (f4 90 80 80). 1e400 is refused, whereas 1e-400 above reads as 0.
    const std::string_view cases[] = {
        "",
        " ",
        "{",
        "[1,]",
        R"({"a":1,})",
        R"({"a" 1})",
        "{a:1}",
        "[1 2]",
        "[1]]",
        "nul",
        "tru",
        "truely",
        "01",
        "-",
        "+1",
        "1.",
        ".5",
        "1e",
        "0x10",
        "NaN",
        "Infinity",
        "1e400",
        "'a'",
        "\"open",
        "\"\\",
        "\"\\x41\"",
        "\"\\u12g4\"",
        "\"\\u12",
        "\"\\ud800\\u12\"",
        "\"line\nbreak\"",
        "\"\xff\"",
        "\"\xc3\"",
        "\"\xc0\xaf\"",
        "\"\xed\xa0\x80\"",
        "\"\xf4\x90\x80\x80\"",
        "[1] //",
        std::string_view("1\0", 2),
    };
    for (const std::string_view text : cases) EXPECT_FALSE(Json::read(text)) << text;
}

TEST(Json, EndsNothingByNesting) {
    const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_TRUE(Json::read(nested(Json::MAX_DEPTH)));
    EXPECT_FALSE(Json::read(nested(Json::MAX_DEPTH + 1)));
    // A reader that called itself for each bracket without a limit would run out of stack here and
    // end the process, not just the test.
    EXPECT_FALSE(Json::read(std::string(5'000'000, '[')));
    std::string objects;
    for (int i = 0; i < 100'000; ++i) objects += R"({"a":)";
    EXPECT_FALSE(Json::read(objects));
}

TEST(Json, TellsWhoWritesItWhereHeSlipped) {
    const struct {
        const char *text, *fault;
    } cases[] = {
        {"{\n\"a\": 1,\n\"b\": {\"a\": 2}\n}", ""},
        {"{\n\"a\": 1\n\"b\": 2\n}", "it is no JSON from line 3 on"},
        {"{\n\"a\": \"\\", "it is no JSON from line 2 on"},
        {"{\n\"a\": {\"b\": 1,\n\"b\": 1},\n\"a\": 2}", "line 3 has the key \"b\" again"},
        {"[]", "it is no JSON object"},
    };
    for (const auto& c : cases) {
        std::string fault;
        EXPECT_EQ(WrittenJson::read(c.text, fault).has_value(), fault.empty());
        EXPECT_EQ(fault, c.fault);
    }
}

TEST(Json, WritesSafelyWhatNoTextCanHold) {
    // JSON has no notation for NaN or infinity, so they become null. In the text, ff can't begin a
    // character, and c3 wants a second byte that z is not; each becomes one U+FFFD and the z
    // survives.
    const Value value = Value::array({std::nan(""), -std::numeric_limits<double>::infinity(), "a\xff\xc3z"});
    EXPECT_EQ(Json::write(value), "[null,null,\"a\uFFFD\uFFFDz\"]");
}

TEST(Json, RealsReadBackTheSame) {
    std::uint64_t bits = 1;
    for (int i = 0; i < 20'000; ++i) {
        bits = bits * 6364136223846793005 + 1442695040888963407;
        // The shift leaves 44 bits, which a double holds exactly. Scaling by 2^-1080 then brings
        // even the largest below 2^-1022, among the subnormal numbers, where fewer digits are
        // significant.
        const double whole = static_cast<double>(bits >> 20);
        for (const double real : {whole / 1000, whole * 1e-30, whole * 1e30, std::ldexp(whole, -1080)})
            ASSERT_EQ(Json::read(Json::write(real))->as_real(), real);
    }
}

TEST(Json, SortsKeysForDigestsAndBreaksLinesForPeople) {
    const Value value =
        Value::object({{"b", Value::array({Value::object({{"z", 1}, {"é", 2}, {"Z", 3}})})}, {"a", 0.5}});
    // Sorting goes by bytes and reaches into nested objects: Z is 5a, z is 7a and é begins with
    // c3. The pretty form keeps the order of insertion.
    EXPECT_EQ(Json::write_sorted(value), R"({"a":0.5,"b":[{"Z":3,"z":1,"é":2}]})");
    EXPECT_EQ(Json::write_pretty(value),
              "{\n  \"b\": [\n    {\n      \"z\": 1,\n      \"é\": 2,\n      \"Z\": 3\n    }\n  ],\n  \"a\": 0.5\n}\n");
}

TEST(Json, WriterSetsItsCommas) {
    std::string out = "frame ";
    JsonWriter writer(out);
    // The writer has to know at every depth whether something already stands there: the empty
    // object within the list takes a comma before and after it, but the first key and the 1 take
    // none.
    writer.begin_object().key("list").begin_array().value(1).begin_object().end_object().value("x").null().end_array();
    writer.key("at").value(std::size_t{7}).key("far").value(false).key("row").raw(R"({"y":2})");
    writer.key("all").value(Value::array({1.5, "é"})).end_object();
    EXPECT_EQ(out, R"(frame {"list":[1,{},"x",null],"at":7,"far":false,"row":{"y":2},"all":[1.5,"é"]})");
}
