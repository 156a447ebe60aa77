// The way from the title into the world and back, ten times, without drawing: what the title's frames cost while it
// gets the first area ready, how long the player waits for that, and what stays behind.
#include <algorithm>
#include <cstdio>

#include "client/area/world_scene.h"
#include "core/log.h"
#include "processor_time.h"
#include "screens/native/whole_game.h"

namespace {

bool stands(WholeGame& game) {
    ClientMain* const client = game.area().client();
    return client && client->scene->may_stand();
}

}  // namespace

int main() {
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    WholeGame game;
    Renderer renderer{Device::open_nothing()};
    game.app.scene.set_drawer(&renderer);
    game.app.scene.root().set_size(1280, 720);

    game.frame();  // the title comes with it
    std::vector<double> frames;
    const std::int64_t title_until = Clock::now_ms() + 8000;
    while (Clock::now_ms() < title_until) {
        const double begun = processor_ms();
        game.frame();
        frames.push_back(processor_ms() - begun);
    }
    std::sort(frames.begin(), frames.end());
    std::printf("the title's longest frame while it warms up: %5.1f ms, the next %.1f and %.1f (goal: 8)\n",
                frames[frames.size() - 1], frames[frames.size() - 2], frames[frames.size() - 3]);

    for (int round = 1; round <= 10; ++round) {
        game.press(round == 1 ? "Start Game" : "Continue");
        const std::int64_t begun_ms = Clock::now_ms();
        game.until([&] { return stands(game); });
        const std::int64_t waited_ms = Clock::now_ms() - begun_ms;
        game.until([&] { return game.area().hud_gate.shows(); });
        game.pass(500);
        game.press("Signed in as client");
        game.press("Main Menu");
        game.pass(2000);
        std::printf("round %2d: %4.2f s until the world stands (goal: 2.0), and %d nodes on the title after it\n",
                    round, static_cast<double>(waited_ms) / 1000, game.nodes());
    }
    game.app.scene.set_drawer(nullptr);
}
