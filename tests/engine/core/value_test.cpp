/*
 * Checks a value that may be null, a truth, a number, a text, an array or an object. Reading it as
 * another kind gives the caller's default instead of an error, and an absent place or key reads as
 * null. Equality goes by meaning across whole and real numbers, copies are independent of each
 * other, and objects keep the order in which their keys came.
 */
#include "core/value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(Value, ReadsWhatItHoldsAndElseTheDefault) {
    constexpr double INF = std::numeric_limits<double>::infinity();
    // The defaults asked for below are -1 and true, so these mark a reading that was refused. 1e19
    // is too large for std::int64_t and falls back, while -2^63 is its exact minimum and is read.
    // Only a real truth value counts as one: 7 and null both give the default.
    const struct {
        Value value;
        std::int64_t as_int;
        double as_real;
        const char* as_text;
        bool as_bool;
    } cases[] = {
        {7, 7, 7.0, "", true},
        {-2.9, -2, -2.9, "", true},
        {1e19, -1, 1e19, "", true},
        {-9223372036854775808.0, std::numeric_limits<std::int64_t>::min(), -9223372036854775808.0, "", true},
        {INF, -1, INF, "", true},
        {std::nan(""), -1, -1, "", true},
        {"12", -1, -1.0, "12", true},
        {false, -1, -1.0, "", false},
        {nullptr, -1, -1.0, "", true},
        {Value::array({3}), -1, -1.0, "", true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.value.as_int(-1), c.as_int);
        // NaN is unequal even to itself, so a reading that is NaN can't be compared.
        if (!std::isnan(c.value.as_real(-1))) {
            EXPECT_EQ(c.value.as_real(-1), c.as_real);
        }
        EXPECT_EQ(c.value.as_text(), c.as_text);
        EXPECT_EQ(c.value.as_bool(true), c.as_bool);
    }
}

TEST(Value, HasNothingAtAnAbsentPlace) {
    const Value list = Value::array({7, 8}), object = Value::object({{"x", 7}, {"y", 8}});
    EXPECT_EQ(list[1], Value(8));
    EXPECT_TRUE(list[2].is_null());
    EXPECT_TRUE(object[0].is_null()) << "an object has entries, and no places";
}

TEST(Value, EqualsByMeaning) {
    const Value one_way = Value::object({{"a", 1}, {"b", Value::array({2.0, nullptr})}});
    const Value other_way = Value::object({{"b", Value::array({2, nullptr})}, {"a", 1.0}});
    // 9007199254740993 is 2^53 + 1 and has no exact double. Turned into a real it would become the
    // number beside it, so whole and real must be compared without that rounding.
    const struct {
        Value a, b;
        bool same;
    } cases[] = {
        {one_way, other_way, true},
        {3, 3.0, true},
        {3, 3.5, false},
        {9007199254740993, 9007199254740992.0, false},  // the nearest real, but another number
        {1, true, false},
        {0, nullptr, false},
        {"1", 1, false},
        {Value::array(), Value::object(), false},
        {Value::array({1, 2}), Value::array({2, 1}), false},
        {Value::object({{"a", nullptr}}), Value::object({{"b", nullptr}}), false},  // null is not absent
        {std::nan(""), std::nan(""), false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.a == c.b, c.same);
        // Asked both ways, because the two sides may hold different kinds.
        EXPECT_EQ(c.b == c.a, c.same);
    }
}

TEST(Value, TellsAbsentFromNull) {
    const Value payload = Value::object({{"cell", nullptr}});
    EXPECT_TRUE(payload.has("cell"));
    EXPECT_FALSE(payload.has("layer"));
    // The null from a missing key can be indexed again, so a deep look needs no check at each
    // step.
    EXPECT_TRUE(payload["layer"]["deeper"].is_null());
    EXPECT_FALSE(Value(5).has("cell"));
}

TEST(Value, CopiesAreDeepAndPartsCanReplaceTheWhole) {
    Value row = Value::object({{"at", Value::array({1, 2})}});
    const Value before = row;
    // Changes the array inside row; the copy made before must keep its two entries.
    row.entries().find("at")->push(3);
    EXPECT_EQ(before["at"].size(), 2u);

    // The source lies inside the target. It must be secured before the old content goes, or the
    // assignment would read what it has just destroyed; the move below has the same trap.
    row = row["at"];
    EXPECT_EQ(row, Value::array({1, 2, 3}));
    row = std::move(row.items()[2]);
    EXPECT_EQ(row, 3);

    const Value taken = std::move(row);
    EXPECT_TRUE(row.is_null());  // NOLINT(bugprone-use-after-move)
}

TEST(Value, ObjectsKeepTheirOrderHoweverLarge) {
    for (const int count : {5, 400}) {
        Value object = Value::object();
        // Neither count shares a factor with 7, so each key comes once but out of order: for 5 it
        // is key0, key2, key4, key1, key3.
        for (int i = 0; i < count; ++i) object.set("key" + std::to_string(i * 7 % count), i);
        // key0 came first, and setting it again changes the value but not its place.
        object.set("key0", "new");
        // This key was the second to come in. Its loss shifts those behind it, and the lookup must
        // still find each at its new place.
        EXPECT_TRUE(object.erase("key" + std::to_string(7 % count)));
        EXPECT_FALSE(object.erase("key" + std::to_string(7 % count)));
        EXPECT_EQ(object.size(), static_cast<std::size_t>(count - 1));
        EXPECT_EQ(object.entries().begin()->second, "new");
        int place = 0;
        for (const auto& [key, value] : object.entries()) {
            if (place == 1) ++place;  // the erased one
            EXPECT_EQ(key, "key" + std::to_string(place * 7 % count));
            // Compares addresses, so the lookup must reach the very entry that the loop stands on
            // and not an equal one.
            EXPECT_EQ(&object[key], &value);
            ++place;
        }
    }
}
