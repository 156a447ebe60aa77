#include "rules/rounds/mini_game.h"

#include <gtest/gtest.h>

#include "grids.h"
#include "rules/things/kinds.h"

namespace {

TEST(MiniGame, WavesQuickenADen) {
    const Value waves = Value::array({Value::object({{"from", 9}, {"everySec", 2}}), "no wave",
                                      Value::object({{"from", 4}, {"batch", 3}, {"maxAlive", 8}})});
    const MiniGame::Pace base{10, 1, 5};
    const struct {
        int spawned;
        MiniGame::Pace pace;
    } cases[] = {{3, base}, {4, {10, 3, 8}}, {8, {10, 3, 8}}, {9, {2, 1, 5}}};
    for (const auto& c : cases) EXPECT_EQ(MiniGame::wave_for(waves, c.spawned, base), c.pace) << c.spawned;
    EXPECT_EQ(MiniGame::wave_for({}, 100, base), base);
}

TEST(MiniGame, DensShareTheBudgetOfARound) {
    const struct {
        int goal, dens, share;
    } cases[] = {{30, 1, 30}, {30, 2, 15}, {31, 2, 16}, {30, 0, 30}, {0, 2, 0}};
    for (const auto& c : cases) EXPECT_EQ(MiniGame::den_budget(c.goal, c.dens), c.share) << c.goal << ' ' << c.dens;
    EXPECT_TRUE(MiniGame::spawn_budget_left(29, 30));
    EXPECT_FALSE(MiniGame::spawn_budget_left(30, 30));
    EXPECT_TRUE(MiniGame::spawn_budget_left(500, 0));
    EXPECT_FALSE(MiniGame::may_spawn(0, 0));
}

TEST(MiniGame, SpillsFallWhereTheyCanBePickedUp) {
    Random random(5);
    const Value spills =
        Value::object({{"roll", Value::array({Value::object({{"kws", Value::array({3, 4})}, {"min", 5}, {"max", 12}}),
                                              Value::object({{"kws", Value::array({9})}, {"min", 1}})})}});
    for (int i = 0; i < 50; ++i) {
        const std::vector<int> kws = MiniGame::spill_kws(spills, random);
        ASSERT_TRUE(kws.size() >= 6 && kws.size() <= 13) << kws.size();
        ASSERT_EQ(kws.back(), 9);
    }
    EXPECT_TRUE(MiniGame::spill_kws(Value(), random).empty());

    const AreaGrid ring = grid_of({".D.", ".T.", "..#"});
    EXPECT_EQ(MiniGame::spill_cells(ring, {1, 1}, random).size(), 6U);

    //                            the high ground can't be reached, nor what lies behind the water
    const AreaGrid den = grid_of({"..+.~.", "..+.~.", "..+.~."});
    const std::vector<Cell> loot = MiniGame::boss_spill_cells(den, {0, 0}, 5, 20, random);
    EXPECT_EQ(loot.size(), 6U);
    for (const Cell& cell : loot) EXPECT_LT(cell.x, 2) << cell;
    EXPECT_EQ(MiniGame::boss_spill_cells(den, {0, 0}, 5, 4, random).size(), 4U);
    EXPECT_TRUE(MiniGame::boss_spill_cells(den, {4, 0}, 5, 4, random).empty());

    const auto plan = MiniGame::spill_plan({1, 2, 3}, {{0, 0}, {1, 0}});
    ASSERT_EQ(plan.size(), 3U);
    EXPECT_EQ(plan[2].cell, (Cell{0, 0}));
    EXPECT_TRUE(MiniGame::spill_plan({1}, {}).empty());
}

TEST(MiniGame, DensAndWhatTheyThreatenKeepARing) {
    const Kinds::Instead kinds(Value::object(
        {{"kinds", Value::object({{"player", Value::object({{"hpMax", 10}})},
                                  {"den", Value::object({{"name", "Den"}, {"spawns", "imp"}})},
                                  {"imp", Value::object({{"targets", "well"}})},
                                  {"well", Value::object({{"name", "Well"}, {"footprint", Value::array({2, 1})}})},
                                  {"tower", Value::object()}})}}));
    const std::vector<MiniGame::Standing> kept =
        MiniGame::keep_clear({{"den", {1, 1}}, {"tower", {9, 9}}, {"imp", {8, 8}}, {"well", {5, 5}}});
    ASSERT_EQ(kept.size(), 2U);
    const struct {
        Cell cell;
        const char* kind;
    } cases[] = {{{2, 2}, "den"}, {{3, 3}, ""}, {{7, 4}, "well"}, {{8, 5}, ""}, {{9, 9}, ""}};
    for (const auto& c : cases) EXPECT_EQ(MiniGame::too_close_to(c.cell, kept), c.kind) << c.cell;
    EXPECT_EQ(MiniGame::too_close_message("well"), "Too close to the Well — leave room round it");

    EXPECT_TRUE(MiniGame::spell_hint_due({"den", "imp"}, "tower", false));
    for (const auto& standing : {std::vector<std::string>{"den", "player"}, {"imp", "tower"}, {}})
        EXPECT_FALSE(MiniGame::spell_hint_due(standing, "tower", false));

    OrderedMap<EntityId, MiniGame::Standing> seen;
    seen.set("well-1", {"well", {1, 1}});
    seen.set("den-1", {"den", {2, 2}});
    EXPECT_EQ(MiniGame::spawner_for("imp", {3, 1}, seen), "den-1");
    EXPECT_EQ(MiniGame::spawner_for("imp", {4, 1}, seen), "");
}

}  // namespace
