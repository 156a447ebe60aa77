// A wizard's decisions in the ring, one by one.
#include "rules/people/fighter_rules.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "rules/creatures/npc_rules.h"

namespace {

using FighterRules::Decision;
using FighterRules::Enemy;
using FighterRules::Skill;
using FighterRules::View;

const Occupancy NOBODY;
const SpotSet NO_WALLS;
// Cells 16 to 31 both ways, so {17, 17} is close to the northwest corner and the middle lies
// southeast of it.
constexpr CellRect SAND{16, 16, 16, 16};

// With fireballs and ice at hand.
View armed(const Cell& at, const Enemy& enemy, Way facing = Way::NONE) {
    return {.occupied = NOBODY,
            .walls = NO_WALLS,
            .arena = SAND,
            .at = at,
            .facing = facing,
            .known = {"fireball", "freeze"},
            .bag = {{21, 9}, {30, 9}, {48, 9}, {3, 9}},
            .now_ms = 100'000,
            .enemy = enemy};
}
// It still knows its spells but can pay for none of them.
View unarmed(const Cell& at, const Enemy& enemy) {
    View view = armed(at, enemy);
    view.bag.clear();
    return view;
}

Decision decide(const View& view, const Skill& skill = {}) {
    // A new Random with the same seed for each call, so equal views give equal decisions. The walk
    // round the wall below relies on it, as it asks twice for each step.
    Random random(4);
    return FighterRules::decide(view, skill, random);
}

}  // namespace

TEST(FighterRules, LineUpTurnAndCast) {
    // A chance of 1 makes the random choice certain, so these cases don't hang on a roll.
    const Skill dodges{.dodge = 1}, wild{.wild_cast = 1}, hasty{.near_miss = 1}, keeps{.keep = {{2, 6}}};
    View frozen = armed({20, 20}, {{25, 20}}, Way::EAST);
    frozen.is_frozen = true;
    View waits = armed({20, 20}, {{25, 20}}, Way::EAST);
    waits.is_ready = false;
    View seen = armed({20, 20}, {{25, 25}, Way::NORTHWEST});
    seen.is_ready = false;
    View alone = armed({17, 17}, {});
    alone.enemy.reset();
    // Straight lines and diagonals count as lines: (5, 0) and (4, 4) away do, (5, 2) doesn't. It
    // casts at once if it faces along the line and turns first if not. An invisible enemy is
    // treated like no enemy at all: both send it to the middle.
    const struct {
        View view;
        Skill skill;
        Decision::What what;
        std::string_view why;
        Way way;
    } cases[] = {
        {frozen, {}, Decision::WAIT, "frozen", Way::NONE},
        {armed({20, 20}, {{25, 20}}, Way::EAST), {}, Decision::CAST, "lined up", Way::EAST},
        {armed({20, 20}, {{24, 24}}, Way::NORTH), {}, Decision::TURN, "lining up", Way::SOUTHEAST},
        {waits, {}, Decision::WAIT, "holding", Way::NONE},
        {armed({20, 20}, {{25, 22}, Way::NORTH}), keeps, Decision::STEP, "to a line", Way::SOUTH},
        {armed({20, 20}, {{25, 22}}, Way::WEST), wild, Decision::CAST, "a wild shot", Way::WEST},
        {armed({20, 20}, {{25, 21}}, Way::WEST), hasty, Decision::TURN, "a hasty aim", Way::SOUTHEAST},
        {armed({17, 17}, {{25, 20}, Way::NONE, {"invisible"}}), {}, Decision::STEP, "to the middle", Way::SOUTHEAST},
        {alone, {}, Decision::STEP, "to the middle", Way::SOUTHEAST},
    };
    for (const auto& c : cases) {
        const Decision decision = decide(c.view, c.skill);
        EXPECT_EQ(decision.why, c.why);
        EXPECT_EQ(decision.what, c.what) << c.why;
        EXPECT_EQ(decision.way, c.way) << c.why;
        // None of these decisions circles the ring, so orbit must stay without a value.
        EXPECT_FALSE(decision.orbit) << c.why;
    }
    const Decision dodge = decide(seen, dodges);
    EXPECT_EQ(dodge.why, "dodge");
    // Which way it dodges is left open. It stands on the diagonal that the enemy at (25, 25) faces
    // along, and the step has to take it off that line.
    EXPECT_FALSE(FighterRules::in_sights(*seen.enemy, seen.at + step_of(dodge.way), 8));
}

TEST(FighterRules, NobodyIsFrozenTwice) {
    const Skill icy{.prefer = {"freeze", "fireball"}, .prefer_chance = 1, .status_every_sec = 5};
    View view = armed({20, 20}, {{25, 20}}, Way::EAST);
    EXPECT_EQ(decide(view, icy).spell, "freeze");
    // With status_every_sec at 5, a freeze cast 1 second ago is too recent, and one cast 6 seconds
    // ago is not. An enemy that is frozen already gets the fireball however long ago that was.
    view.last_cast_ms["freeze"] = view.now_ms - 1000;
    EXPECT_EQ(decide(view, icy).spell, "fireball");
    view.last_cast_ms["freeze"] = view.now_ms - 6000;
    EXPECT_EQ(decide(view, icy).spell, "freeze");
    view.enemy->statuses = {"frozen"};
    EXPECT_EQ(decide(view, icy).spell, "fireball");
    EXPECT_EQ(
        FighterRules::affordable({"fireball", "fireball-homing", "healing", "freeze"}, {{21, 9}, {30, 3}, {48, 1}}),
        std::vector<std::string>{"fireball"});
}

TEST(FighterRules, WallsCutLinesWhereAllFightAll) {
    // The first line runs down x = 32 and meets the block at y = 39. The second is a diagonal from
    // (36, 40) to (32, 44) and passes it by.
    const SpotSet walls = {{31, 39}, {32, 39}, {31, 40}, {32, 40}};
    EXPECT_FALSE(FighterRules::is_clear({32, 35}, {32, 44}, walls));
    EXPECT_TRUE(FighterRules::is_clear({36, 40}, {32, 44}, walls));

    // The enemy is 15 cells off on the exact diagonal, beyond the 7 asked for at the end, and the
    // wall stands right beside the start.
    const SpotSet wall = {{18, 29}};
    View view{.occupied = NOBODY,
              .walls = wall,
              .arena = {17, 15, 30, 30},
              .at = {17, 29},
              .known = {"fireball"},
              .bag = {{21, 9}, {30, 9}, {48, 9}},
              .enemy = Enemy{{32, 44}, Way::NORTH}};
    EXPECT_EQ(decide(view).why, "holding") << "in a duel it waits there for ever";
    view.is_free_for_all = true;
    // The limit of 40 ends the walk even if it would go on stepping for ever.
    for (int i = 0; i < 40 && decide(view).what == Decision::STEP; ++i) {
        const Decision step = decide(view);
        if (i == 0) EXPECT_EQ(step.way, Way::SOUTH);
        view.at = view.at + step_of(step.way);
        // decide() is handed all that it knows, so whoever calls it must carry is_closing over to
        // the next view.
        view.is_closing = step.is_closing;
        ASSERT_FALSE(wall.contains(view.at));
    }
    EXPECT_NE(FighterRules::line_way(view.at, view.enemy->at, 7), Way::NONE);
}

TEST(FighterRules, RunsAroundWhenItsBagIsEmpty) {
    View view = unarmed({20, 20}, {{23, 22}, Way::NORTH});
    Decision step = decide(view);
    EXPECT_EQ(step.why, "out of spells: round");
    EXPECT_EQ(step.way, Way::SOUTHWEST);
    EXPECT_EQ(step.orbit, -1);
    // Something to pick up, one step to the northeast, comes before running round. A certain
    // stumble comes before both.
    view.wanted = {{21, 19}};
    step = decide(view);
    EXPECT_EQ(step.why, "out of spells: to an ingredient");
    EXPECT_EQ(step.way, Way::NORTHEAST);
    EXPECT_EQ(decide(view, {.stumble = 1}).why, "out of spells: a stumble");

    // On the north edge and heading west, it would soon be in the corner at (0, 0), so it has to
    // turn south in time.
    View corner = unarmed({2, 0}, {{9, 7}});
    corner.arena = {0, 0, 16, 16};
    corner.last_way = Way::WEST;
    corner.orbit = -1;
    EXPECT_EQ(decide(corner).way, Way::SOUTH);
}

// Chased, it leads its enemy round the ring and is never cornered.
TEST(FighterRules, IsHardToCorner) {
    // 0 leaves the enemy standing where it is; 2 lets it take a step every other turn.
    for (const int chases_every : {0, 2}) {
        View view = unarmed({8, 1}, {{7, 8}});
        view.arena = {0, 0, 16, 16};
        double turned = 0;
        int flips = 0;
        for (int i = 0; i < 120; ++i) {
            Enemy& enemy = *view.enemy;
            enemy.facing = NpcRules::heading(enemy.at, view.at);
            const Decision step = decide(view);
            ASSERT_EQ(step.what, Decision::STEP) << i;
            const Cell next = view.at + step_of(step.way);
            ASSERT_FALSE(FighterRules::is_corner(next, view.arena)) << i << ' ' << next;
            // Cells run from 0 to 15, so the middle of the ring is at 7.5, between cells.
            const auto angle = [](const Cell& cell) { return std::atan2(cell.y - 7.5, cell.x - 7.5); };
            // remainder() brings the difference into the range from -pi to pi. Without it, the
            // jump of atan2 from pi to -pi on the west side would count as almost a full turn
            // backwards.
            turned += std::remainder(angle(next) - angle(view.at), 2 * std::numbers::pi);
            // An orbit of 0 means that no way round is chosen yet, so the first choice isn't a
            // change of mind.
            flips += view.orbit != 0 && step.orbit != view.orbit;
            view.at = next;
            view.last_way = step.way;
            view.orbit = *step.orbit;
            // The enemy stops at one cell's distance, so it never steps onto the one that it
            // chases.
            if (chases_every > 0 && i % chases_every == 0 && chebyshev(enemy.at, view.at) > 1)
                enemy.at = enemy.at + step_of(NpcRules::heading(enemy.at, view.at));
        }
        // More than one full round, whichever way it ran.
        EXPECT_GT(std::abs(turned), 2 * std::numbers::pi) << "chased every " << chases_every;
        // An enemy that stands still gives no cause to turn back; one that chases may.
        if (chases_every == 0) EXPECT_EQ(flips, 0);
    }
}
