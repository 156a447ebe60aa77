// The first opening of the panels in which elements are carried, with all kinds of them, and what a change of the bag
// costs while one is open.
#include <malloc.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <functional>

#include "client/models/stand_in.h"
#include "client/stage/model_still.h"
#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/files.h"
#include "render/windowless.h"
#include "rules/things/kinds.h"
#include "rules/wire/content.h"
#include "screens/panels/cauldron_panel.h"
#include "screens/panels/chest_panel.h"
#include "screens/player_state.h"
#include "screens/spells/stuff_panel.h"
#include "ui/screen.h"

namespace {

// Opens three panels in turn and takes the thread's processor time, so neither waiting nor the
// work of other threads counts. For each panel main builds a new Stand five times; its constructor
// gets models, bag and an earlier panel ready, so that time() meets just the opening and the
// changes. One Times goes through the five rounds and keeps the lowest values. The memory settings
// come first, and Content before the first Stand.
double processor_ms() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) / 1e6;
}

// Of each the fastest counts, since a machine has other work as well.
struct Times {
    std::array<double, 20> opening;  // by frame
    double change = 1e9;             // the middle of many, without a frame
    Times() { opening.fill(1e9); }
};

class Stand {
public:
    Stand() {
        scene.set_drawer(&_renderer);
        scene.root().set_size(844, 390);
        _screen.draw_with(_renderer);
        // Ends at the first kw without an element, so the numbers must run from 1 without a gap.
        for (int kw = 1; const Element* const element = ElementDB::by_kw(kw); ++kw) {
            ModelStill::request(scene.root(), element->model, hex(element->colour), 96);
            all.push_back({kw, kw});
        }
        ModelStill::request(scene.root(), Kinds::row("chest").model, StandIn::colour_of("chest"), 96);
        while (ModelStill::awaited(scene.root())) scene.frame(1.0 / 60);
        state.set_inventory(all);
        Panel& hud = layer.make<Panel>(TevUI::box(TevUI::PLUM, TevUI::GOLD, 2, 9, 4));  // which was there before
        hud.make<Label>("Spells", TevUI::label_settings(TevUI::pixel_font(), 14, TevUI::GOLD_LABEL));
        for (int i = 0; i < 3; ++i) scene.frame(1.0 / 60);
    }

    void time(const std::function<Control&()>& open, Times& best) {
        Control* panel = nullptr;
        for (double& frame : best.opening) {
            const double start = processor_ms();
            // Opened inside the first timed frame, so that building the panel counts; later turns
            // find the pointer set and time the frame alone.
            if (!panel) panel = &open();
            scene.frame(1.0 / 60);
            frame = std::min(frame, processor_ms() - start);
        }
        std::vector<double> changes;
        for (int i = 0; i < 101; ++i) {
            const double start = processor_ms();
            // i = 0 puts 100 of kw 1 and i = 64 puts 164 of it: the amount differs each time, so
            // each call is a real change. The frame after it runs outside the timer.
            state.set_inventory_one(i % 64 + 1, 100 + i);
            changes.push_back(processor_ms() - start);
            scene.frame(1.0 / 60);
        }
        // Index 50 of 101 is the median, with fifty values on either side, so a few slow calls
        // don't move it.
        std::nth_element(changes.begin(), changes.begin() + 50, changes.end());
        best.change = std::min(best.change, changes[50]);
        panel->free_now();
    }

private:
    // Order matters here: the GL context is made before the renderer and goes after it, and state,
    // place and all outlive the scene whose panels are given them.
    std::unique_ptr<WindowlessGl> _gl = WindowlessGl::open(844, 390);
    Renderer _renderer{Device::open_gl()};

public:
    PlayerState state;
    SpellBookPlace place;
    std::vector<ElementPile> all;
    Scene scene;

private:
    Screen _screen{scene};

public:
    Layer& layer = scene.root().make<Layer>(10);
};

// A software renderer takes and frees memory in each frame. Handed back to the system every time, it costs more than
// what is measured.
void keep_memory() {
    // Up to 1 GiB may lie free at the top of the heap before glibc hands any back; the padding
    // then has the heap grow by 64 MiB more than is asked for.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);
}

}  // namespace

int main() {
    constexpr int ROUNDS = 5;
    keep_memory();
    Content::load();
    PlayerFiles::set_root(std::filesystem::temp_directory_path() / "bench-panels");
    const struct {
        const char* name;
        std::function<Control&(Stand&)> open;
    } panels[] = {
        {"the bag",
         [](Stand& at) -> Control& {
             StuffPanel& panel = at.layer.make<StuffPanel>(at.state, at.place, nullptr);
             panel.open_tab(StuffPanel::INGREDIENTS);
             return panel;
         }},
        {"a chest", [](Stand& at) -> Control& { return at.layer.make<ChestPanel>(at.state, "carry-1", at.all); }},
        {"the cauldron", [](Stand& at) -> Control& { return at.layer.make<CauldronPanel>(at.state); }},
    };
    std::printf("all kinds of elements, here and there\n");
    for (const auto& panel : panels) {
        Times best;
        for (int i = 0; i < ROUNDS; ++i) {
            Stand stand;
            stand.time([&]() -> Control& { return panel.open(stand); }, best);
        }
        // The largest of twenty smallest values: a frame that took 9, 7 and 8 ms in different
        // rounds goes in as 7.
        std::printf("  %s: its first frames take %.1f ms at most (goal: 8), a change of the bag %.3f ms (goal: 0.2)\n",
                    panel.name, *std::max_element(best.opening.begin(), best.opening.end()), best.change);
    }
}
