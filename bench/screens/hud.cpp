// What the HUD costs: a frame in which nothing changes, one in a battle, and the first of everything that it can say.
#include <algorithm>
#include <cstdio>

#include "allocations.h"
#include "core/clock.h"
#include "processor_time.h"
#include "render/renderer.h"
#include "rules/wire/content.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "ui/screen.h"

namespace {

// Puts a Hud into a scene whose renderer opens no device, and takes the processor's time around
// scene frames. The measurements build a new Shown for themselves and let frames pass uncounted
// until what was just made has settled, then print their times beside the goal. Content has to be
// loaded before the first Shown. The first appearances are measured ahead of rest and battle,
// while the process has shown the least.
struct Shown {
    Shown() {
        scene.set_drawer(&renderer);
        scene.root().set_size(844, 390);
        screen.draw_with(renderer);
        state.set_spells(SPELLS);
        state.set_spell_bar(SpellBarRules::filled(SPELLS), true);
        for (int kw = 1; kw <= 64; ++kw) state.set_inventory_one(kw, 9);
        hud.stick.set_mode(ControlMode::named("camera"));
        hud.set_jump(JumpPad::Does::JUMP);
    }
    double frame() {
        const double start = processor_ms();
        scene.frame(1.0 / 60);
        return processor_ms() - start;
    }

    inline static const std::vector<std::string> SPELLS = {"fireball", "healing", "shield", "freeze-area",
                                                           "lightning-tower"};
    Renderer renderer{Device::open_nothing()};  // what the graphics card does is not the question here
    Scene scene;
    Screen screen{scene};
    PlayerState state;
    Hud& hud = scene.root().make<Layer>(10).make<Hud>(&state);
};

void measure_rest() {
    Shown shown;
    for (int i = 0; i < 60; ++i) shown.frame();
    constexpr int FRAMES = 600;
    int allocating = 0;
    double all = 0;
    for (int i = 0; i < FRAMES; ++i) {
        const std::size_t before = allocations;
        all += shown.frame();
        // Counts frames and not requests: one that allocates seven times adds 1. The 600 frames
        // are ten seconds of the scene, so the goal of 4 a second would be 40 of them.
        allocating += allocations != before;
    }
    std::printf("at rest    %.4f ms a frame (goal: 0.02); %d of %d frames ask for memory (goal: 4 a second)\n",
                all / FRAMES, allocating, FRAMES);
}

void measure_battle() {
    Shown shown;
    Hud& hud = shown.hud;
    const auto touch = [&shown](InputEvent::Type type, const glm::vec2& at) {
        InputEvent event{.type = type};
        event.at = at;
        shown.scene.put_in(event);
    };
    touch(InputEvent::Type::TOUCH_DOWN, {150, 250});
    constexpr int FRAMES = 600, BEFORE = 120;  // in which it begins
    double all = 0, longest = 0;
    // The 120 frames below zero are played like the rest and left out of the sums. Adding BEFORE
    // keeps the remainders from going negative, as C++ gives -1 % 90 as -1.
    for (int i = -BEFORE; i < FRAMES; ++i) {
        const double start = processor_ms();
        // x runs from 150 to 239 and y from 250 down to 181, both then leaping back; with periods
        // of 90 and 70 the path repeats after 630 frames.
        touch(InputEvent::Type::TOUCH_MOVE, {150 + (i + BEFORE) % 90, 250 - (i + BEFORE) % 70});
        if (i % 6 == 0) {
            Statuses statuses;
            statuses.put({.id = "slowed", .ends_ms = Clock::now_ms() + 9000, .amount = 0.5, .data = {}});
            statuses.put({.id = "shielded", .ends_ms = Clock::now_ms() + 19'000, .amount = 1.0 * i, .data = {}});
            hud.statuses.set_statuses(statuses);
            // hp falls from 600 to 6 over the counted frames, so no update tells the same as the
            // one before.
            const Value boss = Value::object({{"name", "Old Ember"}, {"hp", FRAMES - i}, {"hpMax", FRAMES}});
            hud.round.show(Value::object({{"boss", boss}}));
            shown.state.set_inventory_one(1 + (i + BEFORE) % 64, 5 + (i + BEFORE) % 9);
        }
        shown.scene.frame(1.0 / 60);
        const double took = processor_ms() - start;
        if (i < 0) continue;
        all += took;
        longest = std::max(longest, took);
    }
    std::printf("in battle  %.4f ms a frame (goal: 0.1), at most %.3f (goal: 0.5)\n", all / FRAMES, longest);
}

void measure_first(const char* what, const std::function<void(Hud&)>& say) {
    double least = 1e9;
    for (int round = 0; round < 3; ++round) {
        Shown shown;
        for (int i = 0; i < 30; ++i) shown.frame();
        double longest = 0;
        for (int i = 0; i < 20; ++i) {
            const double start = processor_ms();
            // Called inside the timer, so that making the thing counts with its first frame; the
            // 19 frames after it catch work that is put off.
            if (i == 0) say(shown.hud);
            shown.scene.frame(1.0 / 60);
            longest = std::max(longest, processor_ms() - start);
        }
        // The round that meets everything new stands by itself; the line is ended below, once the
        // smallest of the three rounds is known.
        if (round == 0) std::printf("the first %-6s %.2f ms at most in one frame (goal: 4)", what, longest);
        least = std::min(least, longest);
    }
    std::printf(", later %.2f\n", least);
}

}  // namespace

int main() {
    Content::load();
    measure_first("toast", [](Hud& hud) { hud.toast.show("You don't have the ingredients", 3, "Missing Stone"); });
    measure_first("card", [](Hud& hud) { hud.quest_cards.show_quest_complete("A chest", {"Get one", "Put it down"}); });
    measure_first("haul", [](Hud& hud) {
        for (int kw = 1; kw <= 9; ++kw) hud.flights.show_pickup(kw, 3);
    });
    measure_rest();
    measure_battle();
}
