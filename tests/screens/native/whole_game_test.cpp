// From the title into the world and back: nothing of it stays behind.
#include "screens/native/whole_game.h"

#include <gtest/gtest.h>

#include "core/log.h"

TEST(WholeGame, LeavesNothingOfTheWorldOnTheTitle) {
    std::string log;
    const Log::Catch quiet([&log](Log::Level, std::string_view line) { log += std::string(line) + "\n"; });
    WholeGame game;
    int after_first = 0;
    for (int round = 0; round < 3; ++round) {
        ASSERT_TRUE(game.press(round == 0 ? "Start Game" : "Continue")) << log;
        ASSERT_TRUE(game.until([&] { return game.area().hud_gate.shows() && game.area().client(); })) << log;
        game.pass(500);
        ASSERT_TRUE(game.press("Signed in as client") && game.press("World Map") && game.press("Signed in as client") &&
                    game.press("Main Menu"))
            << log;
        EXPECT_FALSE(game.area().client());
        game.pass(2000);
        if (round == 0) after_first = game.nodes();
        EXPECT_EQ(game.nodes(), after_first) << "after round " << round;
    }
}
