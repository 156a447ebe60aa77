// The pure rules of a body's ways: stamina, pace, water, wings and mud.
#include <gtest/gtest.h>

#include <cmath>

#include "grids.h"
#include "rules/bodies/flight_rules.h"
#include "rules/bodies/mud_rules.h"
#include "rules/bodies/stamina_rules.h"
#include "rules/bodies/swim_rules.h"
#include "rules/world/movement.h"

// Checks the movement rules as arithmetic on plain numbers and small drawn maps, with no running
// world behind them. Stamina and the pace budget are values passed in and handed back, so each
// test carries the state itself from one call to the next. Swimming, flying and mud are asked cell
// by cell, and a deck laid over deep water changes the answers for swimmers, fliers and carried
// things alike.
TEST(StaminaRules, ARunEmptiesTheBarAndRestFillsIt) {
    double stamina = StaminaRules::STAMINA_MAX;
    // A straight running step costs 0.025, so 39 of them leave 1 - 39 * 0.025 = 0.025.
    for (int i = 0; i < 39; ++i) stamina = StaminaRules::after_step(stamina, true, false);
    EXPECT_NEAR(stamina, 0.025, 1e-9);
    // The bar stops at exactly 0.0 and doesn't go below it.
    EXPECT_EQ(StaminaRules::after_step(stamina, true, true), 0.0);
    // A running jump costs 0.075, as much as three straight running steps; without running it is
    // free.
    EXPECT_NEAR(StaminaRules::after_jump(1.0, true, false), 0.925, 1e-9);
    EXPECT_EQ(StaminaRules::after_jump(0.5, false, true), 0.5);
    // Rest gives back 0.05 a second, so ten seconds fill half the bar, while a runner gets nothing
    // back.
    EXPECT_NEAR(StaminaRules::after_tick(0.0, false, 10), 0.5, 1e-9);
    EXPECT_EQ(StaminaRules::after_tick(0.5, true, 10), 0.5);

    const struct {
        double stamina;
        bool was_running, may;
    } runs[] = {{0, true, false}, {0.01, true, true}, {0.24, false, false}, {0.25, false, true}};
    for (const auto& c : runs) EXPECT_EQ(StaminaRules::can_run(c.stamina, c.was_running), c.may) << c.stamina;

    const struct {
        double elapsed, since_step;
        bool running;
        double rest;
    } rests[] = {{2, 0, false, 2}, {2, 0.1, true, 0}, {2, 2, true, 1.7}, {0.5, 3, true, 0.5}, {-1, 0, false, 0}};
    for (const auto& c : rests)
        EXPECT_NEAR(StaminaRules::rest_seconds(c.elapsed, c.since_step, c.running), c.rest, 1e-9);
    // Just past those 0.3 seconds a run has lapsed; who wasn't running has no run to lapse,
    // however long ago the step was.
    EXPECT_TRUE(StaminaRules::has_lapsed(0.31, true));
    EXPECT_FALSE(StaminaRules::has_lapsed(5, false));
    // Three decimals are sent, and nothing above a full bar.
    EXPECT_EQ(StaminaRules::to_wire(0.12345), 0.123);
    EXPECT_EQ(StaminaRules::to_wire(9), 1.0);
}

TEST(StaminaRules, AnHonestWalkerIsNeverHeldBack) {
    for (const bool running : {false, true})
        for (const bool mirror : {false, true})
            for (const Way way : {Way::NORTH, Way::NORTHEAST}) {
                const double cost = Movement::move_cost(way);
                // Both refills go through one function pointer, which carries no default
                // arguments, so the fourth has to be written out in the call below.
                const auto refill = mirror ? StaminaRules::mirror_after_tick : StaminaRules::pace_after_tick;
                // The time one step takes at an honest speed. A cost above 10 marks a diagonal,
                // which is longer by the root of two.
                const double glide = (running ? 0.125 : 0.2) * (cost > 10 ? std::sqrt(2.0) : 1.0);
                double budget = StaminaRules::pace_cap(running);
                // Many steps are needed to show a slow leak: losing half a point a step would use
                // up a walker's cap of 40 long before the 200th.
                for (int i = 0; i < 200; ++i) {
                    budget = refill(budget, running, glide, 1.0);
                    // Stops at the first step that can't be paid, since the budgets after it would
                    // mean nothing.
                    ASSERT_TRUE(StaminaRules::pace_can_afford(budget, cost)) << running << mirror << way << i;
                    budget = StaminaRules::pace_after_intent(budget, cost);
                }
            }
    // That is 66 points a second. A walker's straight step of 0.2 seconds earns 13.2 and costs no
    // more than 10, which leaves room for uneven timing.
    EXPECT_NEAR(StaminaRules::pace_after_tick(0, false, 0.3), 19.8, 1e-9);
    EXPECT_EQ(StaminaRules::pace_after_tick(64, false, 0), 40.0) << "the cap of a walker holds at once";
    // The budget is held to the cap, so a jump dearer than the cap could never be paid for,
    // however long one waited.
    EXPECT_LE(StaminaRules::jump_pace_cost(14, true), StaminaRules::pace_cap(true));
}

TEST(SwimRules, WhatBecomesOfWhatIsCarriedIn) {
    const AreaGrid pond = grid_of({".......",  //
                                   ".......",  //
                                   "~~~~~~~",  //
                                   ".......",  //
                                   ".......",  //
                                   "..~..w.",  //
                                   "......."});
    // A raft on one cell of the river, to show that a deck takes away the water under it.
    const SwimRules::Decks decks = {{{3, 2}, "raft"}};
    EXPECT_TRUE(SwimRules::swims_at(pond, {3, 2}));
    EXPECT_FALSE(SwimRules::swims_at(pond, {3, 2}, decks));
    // The shallow "w", the bank, and a cell off the map in the same row as the river: none of them
    // is swum in.
    for (const Cell& dry : {Cell{5, 5}, Cell{3, 3}, Cell{-1, 2}}) EXPECT_FALSE(SwimRules::swims_at(pond, dry)) << dry;
    // A swimmer can't jump out of the water. Jumping in is allowed, unless the last argument is
    // true.
    EXPECT_FALSE(SwimRules::may_jump(pond, {3, 2}, {3, 4}, false));
    EXPECT_FALSE(SwimRules::may_jump(pond, {3, 4}, {3, 2}, true));
    EXPECT_TRUE(SwimRules::may_jump(pond, {3, 4}, {3, 2}, false));

    const struct {
        Cell from;
        Way facing;
        const char* kind;
        SwimRules::Fate fate;
        std::vector<Cell> cells;
        Way lies;
    } cases[] = {
        {{3, 4}, Way::NONE, "chest", SwimRules::NONE, {}, Way::NONE},
        {{3, 3}, Way::NORTH, "rug-golden-sun", SwimRules::SINK, {}, Way::NONE},
        {{3, 3}, Way::NORTH, "narwhal", SwimRules::RELEASE, {}, Way::NONE},
        {{3, 3}, Way::NORTH, "", SwimRules::FLOAT, {{3, 2}}, Way::NONE},
        {{3, 3}, Way::NORTH, "chest", SwimRules::FLOAT, {{3, 2}}, Way::SOUTH},
        {{3, 3}, Way::NORTH, "kitchen-table", SwimRules::FLOAT, {{3, 2}, {4, 2}}, Way::NORTH},
        {{3, 3}, Way::NORTH, "bed", SwimRules::FLOAT, {{3, 2}, {4, 2}}, Way::EAST},  // a quarter turn on
        {{2, 6}, Way::NORTH, "kitchen-table", SwimRules::REFUSED, {}, Way::NONE},
        {{2, 6}, Way::NORTH, "chest", SwimRules::FLOAT, {{2, 5}}, Way::SOUTH},
    };
    for (const auto& c : cases) {
        const SwimRules::CarriedFate fate = SwimRules::carried_into(pond, c.from, c.facing, c.kind);
        EXPECT_EQ(fate.fate, c.fate) << c.kind;
        EXPECT_EQ(fate.cells, c.cells) << c.kind;
        EXPECT_EQ(fate.facing, c.lies) << c.kind;
    }
    // On the raft it is as if there were no water at all, and nothing happens to the chest.
    EXPECT_EQ(SwimRules::carried_into(pond, {3, 3}, Way::NORTH, "chest", decks).fate, SwimRules::NONE);
    // Only the first entry spells out the pair; the type of the others follows from it.
    for (const auto& [kind, may] :
         {std::pair{"stone-golem", false}, {"fire-hound", false}, {"little-dragon", true}, {"narwhal", true}})
        EXPECT_EQ(SwimRules::creature_may_enter(kind), may) << kind;
}

TEST(FlightRules, AFlierKeepsItsLevel) {
    const AreaGrid strip = grid_of({"..........",  //
                                    "..o~lb+^T#",  //
                                    "......./+."});
    const struct {
        int x;
        Movement::Result low, high;
        const char* what;
    } cases[] = {
        {2, Movement::OK, Movement::OK, "a hole"},
        {3, Movement::OK, Movement::OK, "deep water"},
        {4, Movement::OK, Movement::OK, "lava"},
        {5, Movement::OK, Movement::OK, "a bush"},
        {6, Movement::LEVEL_BLOCKED, Movement::OK, "high ground"},
        {7, Movement::LEVEL_BLOCKED, Movement::LEVEL_BLOCKED, "a mountain"},
        {8, Movement::BLOCKED, Movement::BLOCKED, "a tree"},
        {9, Movement::BLOCKED, Movement::BLOCKED, "a wall"},
    };
    // Every column is entered from the open row above it, once at ground level and once a level
    // up. High ground is the one obstacle that the higher level clears.
    for (const auto& c : cases) {
        EXPECT_EQ(FlightRules::fly_result(strip, {c.x, 0}, {c.x, 1}, 0), c.low) << c.what;
        EXPECT_EQ(FlightRules::fly_result(strip, {c.x, 0}, {c.x, 1}, 1), c.high) << c.what;
    }
    EXPECT_EQ(FlightRules::fly_result(strip, {0, 0}, {0, -1}, 0), Movement::OUT_OF_BOUNDS);
    // A move of two cells isn't a single step in any direction.
    EXPECT_EQ(FlightRules::fly_result(strip, {0, 0}, {2, 0}, 0), Movement::UNKNOWN_DIRECTION);
    EXPECT_EQ(FlightRules::fly_result(strip, {1, 1}, {2, 2}, 0), Movement::OK) << "past a hole";
    const AreaGrid pass = grid_of({".^", "#."});
    // Here both cells beside the diagonal stand in the way, a mountain and a wall; past the hole
    // above, the diagonal was free.
    EXPECT_EQ(FlightRules::fly_result(pass, {0, 0}, {1, 1}, 0), Movement::CORNER_BLOCKED);

    const SwimRules::Decks decks = {{{3, 1}, "raft"}};
    EXPECT_TRUE(FlightRules::can_take_off(strip, {4, 1}));
    // A hole, deep water, the "/" cell and a cell off the map. Deep water serves once a raft lies
    // on it, as the last check shows.
    for (const Cell& cell : {Cell{2, 1}, Cell{3, 1}, Cell{7, 2}, Cell{0, 9}})
        EXPECT_FALSE(FlightRules::can_take_off(strip, cell)) << cell;
    EXPECT_TRUE(FlightRules::can_take_off(strip, {3, 1}, decks));

    Occupancy occupied;
    // Takes one place in the cell and leaves the other, so a flier gets slot 1. With the last
    // argument true a half-taken cell won't do, and -1 means no slot.
    occupied.take({4, 1});
    EXPECT_EQ(FlightRules::land_slot(strip, {4, 1}, occupied), 1);
    EXPECT_EQ(FlightRules::land_slot(strip, {4, 1}, occupied, true), -1);
    EXPECT_FALSE(FlightRules::can_land(strip, {2, 1}));
    EXPECT_FALSE(FlightRules::can_land(strip, {5, 1}));

    for (const auto& [form, flies] : {std::pair{"pigeon", true}, {"wind-dragon", true}, {"cat", false}, {"", false}})
        EXPECT_EQ(FlightRules::form_flies(form), flies) << form;
}

TEST(MudRules, MudWearsOffAndWashesOff) {
    constexpr int GRASS = 2, MUD = 48, SHALLOWS = 7, LAVA = 30;
    // One step into mud covers completely, whatever was left from before; shallows wash it all off
    // in one step.
    double mud = MudRules::after_step(0.4, MUD);
    EXPECT_EQ(mud, 1.0);
    EXPECT_EQ(MudRules::after_step(mud, SHALLOWS), 0.0);
    int steps = 0;
    // The fading has to reach zero itself. If rounding left a crumb, the loop would count one step
    // more than FADE_STEPS.
    for (; mud > 0; ++steps) mud = MudRules::after_step(mud, GRASS);
    EXPECT_EQ(steps, MudRules::FADE_STEPS);
    EXPECT_TRUE(MudRules::leaving_mud(MUD, GRASS) && MudRules::leaving_mud(MUD, SHALLOWS));
    EXPECT_FALSE(MudRules::leaving_mud(MUD, MUD) || MudRules::leaving_mud(GRASS, MUD));
    for (const int kw : {GRASS, LAVA, MUD, 0}) EXPECT_FALSE(MudRules::is_washing(kw)) << kw;
    // Exactly 5000 after the last grant is already enough; 4999 isn't.
    EXPECT_TRUE(MudRules::may_grant_again(10000, 5000));
    EXPECT_FALSE(MudRules::may_grant_again(9999, 5000));
}
