// What the rules of spells cost on one core: a change of ground, judged with all who walk there, and a brew.
#include <cstdio>

#include "core/clock.h"
#include "rules/spells/brew_rules.h"
#include "rules/world/ground_edit_rules.h"

namespace {

// A tenth of the rounds goes first without being timed: 200 before the 2,000 of a change of
// ground. The result is the mean of the rest.
template <class Work>
void measure(const char* what, int rounds, Work work) {
    for (int i = 0; i < rounds / 10; ++i) work();
    const std::int64_t start = Clock::now_us();
    for (int i = 0; i < rounds; ++i) work();
    std::printf("%-58s %10.3f us\n", what, static_cast<double>(Clock::now_us() - start) / rounds);
}

// The three cases share one context. The labels put into it after the first case stay for the
// second and the third, so the order of the calls decides what is measured.
void measure_ground() {
    AreaGrid grid(64, 64);
    // 22 single cells strewn over rows 20 to 26: (0, 20), (3, 23), (6, 26), (9, 22) and so on.
    for (int i = 0; i < 64; i += 3) grid.set_ground({i, 20 + i % 7}, 52);
    GroundEditRules::Context context(grid);
    context.doors = {{0, 30}, {63, 30}};
    for (const Cell& door : context.doors) grid.set_portal(door, {});
    // Sixty in a line along row 32, through the cell that the change is centred on, so that some
    // stand in its way.
    for (int i = 0; i < 60; ++i) context.bodies.push_back({"b-" + std::to_string(i), {i, 32}, i % 2 == 0});

    // Water is copied before side and ground are set, which is why both are set for each below.
    GroundEditRules::Want mountain{{32, 32}, {}, {}}, water = mountain;
    mountain.ground.side = water.ground.side = 5;
    mountain.ground.to = 52;
    water.ground.to = 7;
    std::size_t moved = 0;
    measure("21 cells of mountain on 64 x 64 (goal: 1000)", 2000,
            [&] { moved += GroundEditRules::plan(context, mountain).moves.size(); });
    // Worked out once and outside of the clock. They describe the grid as it is now and would have
    // to be made again after a change to it.
    context.before_labels = std::make_shared<GroundEditRules::ReachLabels>(
        GroundEditRules::reach_labels(grid, context.layer, context.doors));
    measure("the same, when the reach of before is known", 2000,
            [&] { moved += GroundEditRules::plan(context, mountain).moves.size(); });
    measure("21 cells of water, which one can wade through", 2000,
            [&] { moved += GroundEditRules::plan(context, water).moves.size(); });
    // The sum keeps the plans from being optimized away, and it tells when the figures are those
    // of plans that had nobody to move.
    if (moved == 0) std::puts("nobody was moved");
}

void measure_brew() {
    const BrewRules::Tosses tosses = {21, 30, 30, 30, 2, 48, 48, 48, 15, 20, 20, 8};
    std::size_t read = 0;
    std::printf("%zu spells\n", Spells::all().size());
    // A hundred times the rounds of the ground, since the clock counts whole microseconds and one
    // reading is short.
    measure("a brew of 12 tosses, read after the last", 200'000,
            [&] { read += static_cast<std::size_t>(BrewRules::read(tosses).who); });
    if (read == 0) std::puts("nothing was read");
}

}  // namespace

int main() {
    measure_ground();
    measure_brew();
}
