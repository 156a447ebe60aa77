// The first opening of a spell book that holds every spell, and what it costs to turn a page.
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <vector>

#include "client/spells/spell_signs.h"
#include "render/windowless.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"
#include "screens/player_state.h"
#include "screens/spells/spell_panel.h"
#include "ui/screen.h"

namespace {

double processor_ms() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) / 1e6;
}

struct Times {
    double opening = 0, later = 0, page = 0;
};

Times open_book() {
    const auto gl = WindowlessGl::open(844, 390);
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(844, 390);
    Screen screen(scene);
    screen.draw_with(renderer);
    Layer& layer = scene.root().make<Layer>(10);
    const auto timed = [&scene](const auto& what) {
        scene.draws = false;  // what the graphics card does is not the question here
        const double start = processor_ms();
        what();
        scene.frame(1.0 / 60);
        return processor_ms() - start;
    };

    PlayerState state;
    std::vector<std::string> spells;
    for (const SpellRow& spell : Spells::all()) spells.push_back(spell.id);
    state.set_spells(spells);
    SpellBookPlace place;
    SpellPanel* panel = nullptr;
    Times times;
    times.opening = timed(
        [&] { panel = &layer.make<SpellPanel>(state, place, [] { return SpellBookRules::Place{"Tev", {}, {}}; }); });
    for (int i = 0; i < 20; ++i) times.later = std::max(times.later, timed([] {}));
    for (const std::string& spell : spells)
        times.page = std::max(times.page, timed([&] { panel->book.choose(spell); }));
    return times;
}

}  // namespace

int main() {
    constexpr int ROUNDS = 5;
    Content::load();
    for (const SpellRow& spell : Spells::all()) SpellSigns::sign_of(spell.id);  // made ahead, as in the game
    Times best = open_book();
    for (int i = 1; i < ROUNDS; ++i) {
        const Times now = open_book();
        best = {std::min(best.opening, now.opening), std::min(best.later, now.later), std::min(best.page, now.page)};
    }
    std::printf("%zu spells\n", Spells::all().size());
    std::printf("  the first frame takes %.1f ms, those after it at most %.1f ms (goal: 8)\n", best.opening,
                best.later);
    std::printf("  the slowest page takes %.1f ms (goal: 4)\n", best.page);
}
