// A body's next move, as the area and the player's own client judge it.
#include "rules/bodies/move_rules.h"

#include <gtest/gtest.h>

#include "grids.h"

namespace {

using namespace MoveRules;

struct Meadow {
    const AreaGrid grid = grid_of({"...~~..",  //
                                   "...~~+.",  //
                                   "......."});
    const SwimRules::Decks decks = {{{4, 0}, "raft"}};
    const Occupancy occupied = {};
    const Around around{grid, decks, occupied};
    const Statuses nothing = {};

    Mover walker(const Cell& at) const { return {.cell = at, .can_run = true, .may_jump = true, .statuses = nothing}; }
};

constexpr double PLENTY = 100;

TEST(MoveRules, PlansAMove) {
    const Meadow meadow;
    constexpr Way EAST = Way::EAST, SOUTHEAST = Way::SOUTHEAST;
    const struct {
        const char* what;
        Cell from;
        Wish wish;
        Cell to;
        double cost;
        bool runs, strokes;
    } cases[] = {
        {"a step", {0, 0}, {EAST}, {1, 0}, 10, false, false},
        {"a run", {0, 0}, {SOUTHEAST, false, true}, {1, 1}, 14, true, false},
        {"into the water", {2, 0}, {EAST, false, true}, {3, 0}, 10 / 0.75, false, true},
        {"onto a raft", {3, 0}, {EAST, false, true}, {4, 0}, 10, true, false},
        {"a leap", {1, 2}, {EAST, true}, {3, 2}, 20, false, false},
        {"a long one", {2, 1}, {EAST, true, true}, {5, 1}, 30, true, false},
    };
    for (const auto& c : cases) {
        const Move move = plan(meadow.walker(c.from), c.wish, meadow.around);
        EXPECT_EQ(move.to, c.to) << c.what;
        EXPECT_DOUBLE_EQ(move.cost, c.cost) << c.what;
        EXPECT_EQ(move.runs, c.runs) << c.what;
        EXPECT_EQ(move.strokes, c.strokes) << c.what;
    }

    Mover mover = meadow.walker({2, 0});
    mover.can_run = false;
    EXPECT_EQ(plan(mover, {EAST, true, true}, meadow.around).to, Cell(4, 0)) << "out of breath";
    mover.flight_level = 0;
    EXPECT_FALSE(plan(mover, {EAST}, meadow.around).strokes) << "on the wing";
}

TEST(MoveRules, TakesTheBreathOfWhoRuns) {
    const Meadow meadow;
    Statuses vigour;
    vigour.put({.id = "vigour", .ends_ms = 0, .amount = 2, .data = {}});
    const Mover strong{.cell = {0, 0}, .can_run = true, .statuses = vigour}, usual = meadow.walker({0, 0});
    const struct {
        const Mover& mover;
        Wish wish;
        double left;
    } cases[] = {
        {usual, {Way::EAST, false, false}, 1},
        {usual, {Way::EAST, false, true}, 0.975},
        {usual, {Way::SOUTHEAST, true, true}, 0.895},
        {strong, {Way::EAST, false, true}, 0.9875},
    };
    for (const auto& c : cases)
        EXPECT_DOUBLE_EQ(stamina_after(1, plan(c.mover, c.wish, meadow.around)), c.left) << c.wish.way;
}

TEST(MoveRules, SaysWhyNot) {
    const Meadow meadow;
    const auto with = [&](const Cell& at, auto change) {
        Mover mover = meadow.walker(at);
        change(mover);
        return mover;
    };
    const Mover walker = meadow.walker({2, 0}), swimmer = meadow.walker({3, 1});
    const Mover flier = with({4, 1}, [](Mover& mover) { mover.flight_level = 0; });
    const Mover stranger = with({0, 0}, [](Mover& mover) { mover.may_jump = false, mover.in_air = true; });
    const Mover leaper = with({3, 0}, [](Mover& mover) { mover.in_air = true; });
    const auto carrier = [&](std::string_view kind) {
        return with({2, 1}, [kind](Mover& mover) { mover.carries = kind; });
    };
    const Wish step{Way::EAST}, leap{Way::EAST, true}, long_leap{Way::EAST, true, true};
    const struct {
        const char* what;
        Mover mover;
        Wish wish;
        Refusal refusal;
        double budget = PLENTY;
        bool is_barred = false;
    } cases[] = {
        {"a step", walker, step, NONE},
        {"a leap onto a raft", walker, leap, NONE},
        {"on the wing", flier, leap, FLYING},
        {"over the water", flier, {Way::WEST}, NONE},
        {"where nobody leaps", stranger, leap, NOT_HERE},
        {"but steps", stranger, step, NONE},
        {"again too soon", leaper, leap, IN_AIR},
        {"from the water", swimmer, leap, WET},
        {"with a chest into the water", carrier("chest"), leap, WET},
        {"a chest, which floats ahead", carrier("chest"), step, NONE},
        {"a way into a land", carrier("land-portal"), step, NO_WATER_ROOM},
        {"and out of one", carrier("land-portal-inside"), step, NO_WATER_ROOM},
        {"too fast", walker, leap, OUT_OF_PACE, 19},
        {"at an arena's edge", walker, step, ARENA, PLENTY, true},
        {"too fast, and there", walker, step, OUT_OF_PACE, 1, true},
        {"a stroke", swimmer, step, NONE},
        {"up a cliff from the air", flier, step, GROUND},
        {"up, however far", carrier("chest"), long_leap, GROUND},
    };
    for (const auto& c : cases) {
        const Move move = plan(c.mover, c.wish, meadow.around);
        const Verdict verdict = judge(move, c.mover, c.budget, c.is_barred, meadow.around);
        EXPECT_EQ(verdict.refusal, c.refusal) << c.what;
        if (c.refusal == NONE) EXPECT_EQ(verdict.end.cell, move.to) << c.what;
    }
}

}  // namespace
