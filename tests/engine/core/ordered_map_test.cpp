/*
 * Checks a map that is walked in the order its keys arrived, and that may be changed while a walk
 * is under way. Erased entries are skipped, added ones are met at the end, and entries that stay
 * keep their address.
 */
#include "core/ordered_map.h"

#include <gtest/gtest.h>

#include <string>

namespace {
std::string keys_of(const OrderedMap<std::string, int>& map) {
    std::string keys;
    for (const auto& [key, value] : map) keys += key;
    return keys;
}
}  // namespace

TEST(OrderedMap, KeepsTheOrderOfArrival) {
    OrderedMap<std::string, int> map{{"c", 1}, {"a", 2}, {"b", 3}};
    // Setting a key that is there changes its value in place, whereas c, erased and set again,
    // moves to the end.
    map.set("a", 20);
    map["d"] = 4;
    EXPECT_TRUE(map.erase("c"));
    EXPECT_FALSE(map.erase("c"));
    map.set("c", 5);
    EXPECT_EQ(keys_of(map), "abdc");
    EXPECT_EQ(*map.find("a"), 20);

    const OrderedMap<std::string, int> copy = map;
    map.clear();
    EXPECT_TRUE(map.empty());
    EXPECT_EQ(keys_of(map), "");
    EXPECT_EQ(keys_of(copy), "abdc");
}

TEST(OrderedMap, WalksSurviveChanges) {
    OrderedMap<std::string, int> map{{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}};
    int* const last = map.find("d");
    std::string met;
    for (const auto& [key, value] : map) {
        met += key;
        if (key == "a") {
            map.erase("a");
            map.erase("b");
            // A hundred sets of one key make a single entry, so the walk meets e once, after d. b
            // and c are gone before their turn, c through the inner walk.
            for (int i = 0; i < 100; ++i) map.set("e", i);
        }
        for (const auto& [inner, _] : map)
            if (inner == "c") map.erase("c");
    }
    EXPECT_EQ(met, "ade");
    EXPECT_EQ(map.find("d"), last);

    for (const auto& [key, value] : map) {
        if (value != 4) continue;
        map.clear();
        // If the walk goes on to z, its value 0 passes by the clearing.
        map.set("z", 0);
    }
    EXPECT_EQ(keys_of(map), "z");
}
