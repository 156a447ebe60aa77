// Brewers between their cauldron and whatever grows around it.
#include "rules/creatures/brewer_rules.h"

#include <gtest/gtest.h>

#include <set>
#include <vector>

#include "grids.h"
#include "rules/spells/brew_rules.h"

// Checks what a brewer does next, what it plans to brew and where it stands to toss. A decision is
// made from the pouch, the plan, the place and the things lying around, and it carries the plan
// along for the next turn. Plans are read back through the brewing rules, to make sure that they
// only ever end in accidents. The random source has a fixed seed, so every run draws the same.
TEST(BrewerRules, DecideWhatComesNext) {
    using BrewerRules::Decision;
    using Items = std::vector<BrewerRules::Item>;
    const Items nothing, around = {{{14, 12}, 2}, {{12, 11}, 20}, {{20, 20}, 2}};
    const struct {
        const char* story;
        std::vector<int> pouch, plan;
        Cell at;
        bool is_gathering;
        int gather_to, brews_left;
        Items items;
        Decision::What what;
    } cases[] = {
        {"goes on", {20, 2}, {20, 2}, {10, 10}, false, 6, 1, around, Decision::TOSS},
        {"comes back first", {2}, {2}, {14, 10}, false, 6, 1, around, Decision::RETURN},
        {"begins a brew", {20, 20, 2, 2, 23}, {}, {10, 10}, false, 6, 1, nothing, Decision::TOSS},
        {"goes there to begin", {20, 20, 2, 2, 23}, {}, {13, 13}, false, 6, 1, nothing, Decision::RETURN},
        {"has too little", {20, 2}, {}, {10, 10}, false, 6, 1, nothing, Decision::IDLE},
        {"has strayed", {20, 2}, {}, {15, 15}, false, 6, 1, nothing, Decision::RETURN},
        {"looks for more", {20, 2}, {}, {10, 10}, false, 6, 1, around, Decision::GATHER},
        {"has brewed enough", {20, 20, 2, 2, 23}, {}, {10, 10}, false, 6, 0, around, Decision::GATHER},
        {"gathers on", {20, 20, 2, 2, 23}, {}, {10, 10}, true, 7, 0, around, Decision::GATHER},
        {"has gathered enough", {20, 20, 2, 2, 23, 2, 2}, {}, {13, 10}, true, 7, 0, around, Decision::RETURN},
        {"can't hold more", {20, 20, 2, 2, 23, 2, 2, 2}, {}, {10, 10}, true, 9, 0, around, Decision::TOSS},
    };
    Random random(3);
    for (const auto& c : cases) {
        const Decision decision = BrewerRules::decide(
            {c.pouch, c.plan, c.at, {10, 10}, {11, 10}, 2, c.is_gathering, c.gather_to, c.brews_left, c.items}, random);
        EXPECT_EQ(decision.what, c.what) << c.story;
        // From (10, 10) the item at (12, 11) is the nearest of the three.
        if (decision.what == Decision::GATHER) EXPECT_EQ(decision.cell, Cell(12, 11)) << c.story;
        // A new plan has three tosses, the fewest that make an accident. A plan under way comes
        // back at its full length, with the present toss still in it.
        if (decision.what == Decision::TOSS) EXPECT_EQ(decision.plan.size(), c.plan.empty() ? 3 : c.plan.size());
    }
}

TEST(BrewerRules, PlansNothingButAccidents) {
    Random random(5);
    std::set<std::vector<int>> plans;
    for (int i = 0; i < 40; ++i) {
        const auto plan = BrewerRules::plan_brew({20, 2, 23, 48}, random);
        EXPECT_EQ(BrewRules::read(plan).state, BrewRules::State::ACCIDENT);
        plans.insert(plan);
    }
    // Forty draws have to give some variety, or a brewer would repeat itself.
    EXPECT_GT(plans.size(), 5U);
    // Two ingredients can't make an accident, so there is no plan, and it comes back empty.
    EXPECT_TRUE(BrewerRules::plan_brew({20, 2}, random).empty());
}

TEST(BrewerRules, TossFromHomeOrFromTheFirstFreeCellAround) {
    const AreaGrid grid = grid_of({"......", "......", "..T...", "......", ".wwww.", "......"});
    Occupancy taken;
    EXPECT_EQ(BrewerRules::toss_cell(grid, {1, 2}, {2, 2}, taken), Cell(1, 2));
    taken.take({1, 2});
    // Home is taken, so the brewer goes to the cell straight above the cauldron.
    EXPECT_EQ(BrewerRules::toss_cell(grid, {1, 2}, {2, 2}, taken), Cell(2, 1));
    // Four steps lead round the west end of the water: (1, 3), (0, 4), (1, 5), (2, 5). The goal is
    // three cells from home, just within the limit of 3, and out of reach with a limit of 1.
    EXPECT_EQ(BrewerRules::path_to(grid, {2, 3}, {2, 5}, {2, 2}, 3).size(), 4U) << "around the water";
    EXPECT_TRUE(BrewerRules::path_to(grid, {2, 3}, {2, 5}, {2, 2}, 1).empty()) << "too far from home";
}
