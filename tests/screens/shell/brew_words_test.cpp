// What the player reads of brews that go wrong.
#include "screens/shell/brew_words.h"

#include <gtest/gtest.h>

#include "rules/wire/content.h"

TEST(BrewWords, LetTheAreaSpeakFirst) {
    Content::load();
    EXPECT_EQ(BrewWords::cauldron_words("NO_ROOM", ""), "No room for the cauldron here");
    EXPECT_EQ(BrewWords::cauldron_words("NO_ROOM", "Not here"), "Not here");
    EXPECT_EQ(BrewWords::cauldron_words("ODD", ""), "That didn't work");
    const struct {
        const char *reason, *message, *line;
    } cases[] = {
        {"TOO_CLOSE", "Too close to the den", "Too close to the den"},
        {"MAKES_NOTHING", "", "The spell came to nothing"},
        {"ON_WATER", "", "That only goes on water"},
        {"FULL_HEALTH", "You're already at full health", "You're already at full health"},
    };
    for (const auto& c : cases) {
        const BrewWords::Fizzle words = BrewWords::fizzle_words(c.reason, c.message, "fireball");
        EXPECT_EQ(words.line, c.line);
        EXPECT_EQ(words.detail, "") << c.reason;
    }
}
