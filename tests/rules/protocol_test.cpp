/*
 * Checks how messages are read from text and written to it, how loosely typed numbers become ints
 * and doubles, and how a sender's rate is held. decode either fills a message or names a code and
 * a text for the error, and the tests compare both word for word, so rewording an error breaks
 * them. The writers are compared as whole strings, which fixes the order of the keys as well. The
 * cases for decode stand alone, but the budget's cases share one window and depend on their order.
 */
#include "rules/wire/protocol.h"

#include <gtest/gtest.h>

#include <limits>

TEST(Protocol, ReadsAnEnvelopeOrSaysWhatIsWrong) {
    constexpr const char* SHAPE = "message did not match the envelope shape {v, id, type, payload}";
    constexpr const char* TYPES = "id/type must be strings and payload must be an object";
    // The checks run in a fixed order: JSON, shape, version, then the types of the rest. So
    // version 3 is reported even when type is a number and payload is null, and the id is handed
    // back if it is a string. A shape error gives no id, even where one was sent. Unknown keys are
    // ignored, 6.5 passes as version 6, and valid JSON that is no object counts as INVALID_JSON.
    const struct {
        const char* text;
        const char* code;
        const char* message;
        const char* id;
    } cases[] = {
        {R"({"v":6,"id":"a","type":"ping","payload":{"x":1},"more":0})", "", "", "a"},
        {R"({"v":6.5,"id":"a","type":"","payload":{}})", "", "", "a"},
        {"{not json", "INVALID_JSON", "message was not valid JSON", ""},
        {"[1,2,3]", "INVALID_JSON", "message was not valid JSON", ""},
        {R"({"v":6,"id":"a","type":"ping"})", "INVALID_ENVELOPE", SHAPE, ""},
        {R"({"v":"six","id":"a","type":"ping","payload":{}})", "INVALID_ENVELOPE", "v must be a number", ""},
        {R"({"v":3,"id":"r1","type":7,"payload":null})", "UNSUPPORTED_VERSION", "unsupported protocol version 3", "r1"},
        {R"({"v":3,"id":7,"type":"ping","payload":{}})", "UNSUPPORTED_VERSION", "unsupported protocol version 3", ""},
        {R"({"v":6,"id":"a","type":"ping","payload":[]})", "INVALID_ENVELOPE", TYPES, ""},
    };
    for (const auto& c : cases) {
        const Protocol::Message message = Protocol::decode(c.text);
        EXPECT_EQ(message.ok, *c.code == '\0') << c.text;
        EXPECT_EQ(message.error.code, c.code) << c.text;
        EXPECT_EQ(message.error.message, c.message) << c.text;
        EXPECT_EQ(message.id, c.id) << c.text;
    }
    // This leans on the first case being the good one with {"x":1} as its payload.
    EXPECT_EQ(Protocol::decode(cases[0].text).payload, Value::object({{"x", 1}}));
}

TEST(Protocol, WritesEnvelopes) {
    const Value payload = Value::object({{"x", 1}});
    // A null payload is written as {}, since decode refuses a payload that is no object.
    EXPECT_EQ(Protocol::encode("hello", "r2", Value()), R"({"v":6,"id":"r2","type":"hello","payload":{}})");
    EXPECT_EQ(Protocol::encode_at(4, "error", "e", payload), R"({"v":4,"id":"e","type":"error","payload":{"x":1}})");
    EXPECT_EQ(Protocol::encode_from("0.2.3", "whoami", "r1", payload),
              R"({"v":6,"cv":"0.2.3","id":"r1","type":"whoami","payload":{"x":1}})");
    std::string written;
    Protocol::encode_into(written, "hello", "r2", [&](JsonWriter& json) { json.value(payload); });
    EXPECT_EQ(written, Protocol::encode("hello", "r2", payload));
    Protocol::MessageIds ids("session");
    // The counter keeps two ids apart that are made in the same millisecond.
    EXPECT_EQ(ids.next(1234), "session-1234-1");
    EXPECT_EQ(ids.next(1234), "session-1234-2");
}

TEST(Protocol, ReadsNumbersThatAreNumbers) {
    constexpr double INFINITE = std::numeric_limits<double>::infinity();
    // whole() cuts toward zero, so -2.9 gives -2, and it gives nothing for text, infinity, a
    // missing key or a number as large as 1e300. 5e9 is above the 2147483647 of a 32-bit int, so
    // int_of returns its fallback 7.
    const Value object =
        Value::object({{"i", 3}, {"f", -2.9}, {"s", "east"}, {"inf", INFINITE}, {"far", 1e300}, {"big", 5e9}});
    EXPECT_EQ(object["i"].whole(), 3);
    EXPECT_EQ(object["f"].whole(), -2);
    EXPECT_EQ(object["f"].real(), -2.9);
    for (const char* key : {"s", "inf", "far", "missing"}) EXPECT_FALSE(object[key].whole()) << key;
    EXPECT_FALSE(object["inf"].real());
    EXPECT_EQ(int_of<int>(object, "big", 7), 7);
}

TEST(Protocol, StrikesOnceForEachSecondOverTheLimit) {
    Protocol::Budget window;
    const struct {
        // Each case starts more than a second after the one before and so opens a new window. Five
        // messages too many or ten cost the same single strike. The strikes are forgiven only
        // after a window that kept the limit: at 4300 the one before was over it, so 3 remain, and
        // at 5400 they fall to 0.
        std::int64_t from;
        int sent, passed, strikes;
    } cases[] = {{1000, 25, 20, 1}, {2100, 30, 20, 2}, {3200, 21, 20, 3}, {4300, 1, 1, 3}, {5400, 1, 1, 0}};
    for (const auto& c : cases) {
        int passed = 0;
        for (int i = 0; i < c.sent; ++i) passed += Protocol::within_budget(window, c.from + i, 20);
        EXPECT_EQ(passed, c.passed) << c.from;
        EXPECT_EQ(window.strikes, c.strikes) << c.from;
    }
}
