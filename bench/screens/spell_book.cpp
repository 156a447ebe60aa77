// The first opening of a spell book that holds every spell, and what it costs to turn a page.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <vector>

#include "client/spells/spell_signs.h"
#include "client/stage/model_still.h"
#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/files.h"
#include "processor_time.h"
#include "render/windowless.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"
#include "screens/player_state.h"
#include "screens/spells/stuff_panel.h"
#include "ui/screen.h"

namespace {

// Opens a StuffPanel with every spell in a new scene, five times over, and takes the processor's
// time frame by frame. open_book() gets the stills and an earlier panel ready first, then fills
// one Times: the opening by frame, the pages in the order of Spells::all(). main merges the rounds
// with keep_fastest() and prints the largest value left of each kind. Content has to be loaded
// before the spells are asked for.
struct Times {
    std::vector<double> opening, pages;  // by frame, and by spell

    // Of each the fastest counts, since a machine has other work as well.
    void keep_fastest(const Times& other) {
        // Goes by this object's lengths, so the other must have as many values: 21 for the opening
        // and one for each spell.
        for (const auto& [own, theirs] : {std::pair{&opening, &other.opening}, {&pages, &other.pages}})
            for (std::size_t i = 0; i < own->size(); ++i) (*own)[i] = std::min((*own)[i], (*theirs)[i]);
    }
};

Times open_book() {
    PlayerState state;
    std::vector<std::string> spells;
    for (const SpellRow& spell : Spells::all()) spells.push_back(spell.id);
    state.set_spells(spells);
    SpellBookPlace place;
    // Locals go in reverse order: the scene, then the renderer, then the context it draws with,
    // and place and state last, since the panel was given them.
    const auto gl = WindowlessGl::open(844, 390);
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(844, 390);
    Screen screen(scene);
    screen.draw_with(renderer);
    Layer& layer = scene.root().make<Layer>(10);
    for (int kw = 1; const Element* const element = ElementDB::by_kw(kw); ++kw)
        ModelStill::request(scene.root(), element->model, hex(element->colour), 96);
    while (ModelStill::awaited(scene.root())) scene.frame(1.0 / 60);
    Panel& hud = layer.make<Panel>(TevUI::box(TevUI::PLUM, TevUI::GOLD, 2, 9, 4));  // which was there before
    hud.make<Label>("Spells", TevUI::label_settings(TevUI::pixel_font(), 14, TevUI::GOLD_LABEL));
    for (int i = 0; i < 3; ++i) scene.frame(1.0 / 60);
    // The action and one frame share a measurement, so work that the action leaves to the frame is
    // counted with it.
    const auto timed = [&scene](const auto& what) {
        const double start = processor_ms();
        what();
        scene.frame(1.0 / 60);
        return processor_ms() - start;
    };

    StuffPanel* panel = nullptr;
    Times times;
    times.opening.push_back(timed([&] {
        panel = &layer.make<StuffPanel>(state, place, [] { return SpellBookRules::Place{"Tev", {}, {}}; });
        panel->open_tab(StuffPanel::SPELLS);
    }));
    for (int i = 0; i < 20; ++i) times.opening.push_back(timed([] {}));
    // The panel stays open from the first measurement, so this counts the change of page and not
    // the building of the book.
    for (const std::string& spell : spells) times.pages.push_back(timed([&] { panel->book.choose(spell); }));
    return times;
}

}  // namespace

int main() {
    constexpr int ROUNDS = 5;
    Content::load();
    PlayerFiles::set_root(std::filesystem::temp_directory_path() / "bench-spell-book");
    for (const SpellRow& spell : Spells::all()) SpellSigns::sign_of(spell.id);  // made ahead, as in the game
    Times best = open_book();
    for (int i = 1; i < ROUNDS; ++i) best.keep_fastest(open_book());
    const auto longest = [](const std::vector<double>& times) { return *std::max_element(times.begin(), times.end()); };
    std::printf("%zu spells\n", Spells::all().size());
    std::printf("  the longest frame of the first opening takes %.1f ms (goal: 8)\n", longest(best.opening));
    std::printf("  the slowest page takes %.1f ms (goal: 4)\n", longest(best.pages));
}
