// From the title into the world and back: nothing of it stays behind.
#include "screens/native/whole_game.h"

#include <gtest/gtest.h>

#include <tuple>

#include "client/area/local_body.h"
#include "client/control/controls.h"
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

// The realm dies while the player stands in a door: before it has answered, as it does, and after that. It is back in 2
// seconds, or in AWAY_SEC.
TEST(WholeGame, HasThePlayerBeforeADoorOrBehindIt) {
    const std::int64_t away_ms = Text::to_int(environment("AWAY_SEC")).value_or(2) * 1000;
    const struct {
        std::string area;
        Cell cell, behind;
    } village{"village-of-tev", {23, 4}, {17, 45}}, wilds{"ember-wilds", {14, 45}, {23, 5}};
    constexpr int UNSAVED_STEPS = 5;
    std::string log;
    const Log::Catch quiet([&log](Log::Level, std::string_view line) { log += std::string(line) + "\n"; });
    WholeGame game;
    const auto client = [&] { return game.area().client(); };
    const auto plays = [&] { return client() && client()->game.channel.is_live() && client()->body->node(); };
    ASSERT_TRUE(game.press("Start Game") && game.until(plays)) << log;
    for (const std::int64_t dies_after_ms : {50, 620, 900}) {
        const auto& [here, there] =
            client()->area.slug == village.area ? std::tie(village, wilds) : std::tie(wilds, village);
        ASSERT_TRUE(game.until([&] { return client()->controls->tap_walk.go_to(here.cell); })) << log;
        ASSERT_TRUE(game.until([&] { return client()->body->record.grid_position == here.cell; })) << log;
        game.pass(dies_after_ms);
        game.kill_realm();
        game.pass(away_ms);
        game.open_realm();
        ASSERT_TRUE(game.until([&] {
            for (const char* const way : {"The realm is back", "Continue"})
                if (Button* const button = game.button(way)) button->press();
            return plays();
        })) << log;
        const Cell& at = client()->me.cell;
        const bool is_before = client()->area.slug == here.area && chebyshev(at, here.cell) <= UNSAVED_STEPS;
        const bool is_behind = client()->area.slug == there.area && at == here.behind;
        EXPECT_TRUE(is_before || is_behind) << dies_after_ms << ": " << client()->area.slug << ' ' << at << log;
    }
}

TEST(WholeGame, LetsInWhoeverWalksByItself) {
    WholeGame game("south,north");
    EXPECT_TRUE(game.until([&] { return game.area().client() && game.area().client()->game.channel.is_live(); }));
}
