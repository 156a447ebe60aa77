/*
 * Checks which seeds pass as valid and fixes the exact tint of a few, so a change in how a seed
 * becomes a hue fails here.
 */
#include "rules/things/character_seed.h"

#include <gtest/gtest.h>

TEST(CharacterSeed, GivesEachCharacterItsTint) {
    EXPECT_TRUE(CharacterSeed::is_valid(CharacterSeed::generate()));
    EXPECT_FALSE(CharacterSeed::is_valid("abc"));
    EXPECT_FALSE(CharacterSeed::is_valid("0123456789ABCDEF"));
    const struct {
        const char* seed;
        float hue;
    } cases[] = {{"0000000000000000", 341}, {"ffffffffffffffff", 77}, {"abc", 3}};
    // Even "abc", which is_valid refuses, has a tint.
    for (const auto& c : cases)
        EXPECT_EQ(CharacterSeed::tint_for(c.seed), Colour::from_hsv(c.hue / 360, 0.7F, 0.85F)) << c.seed;
    EXPECT_EQ(CharacterSeed::tint_for(""), (Colour{0.6F, 0.6F, 0.6F}));
}
