// Watchers around their arena, and the table of those who come with the game.
#include "rules/people/watcher_rules.h"

#include <gtest/gtest.h>

#include "core/files.h"
#include "core/json.h"
#include "core/lists.h"
#include "rules/spells/spells.h"

namespace {

constexpr CellRect ARENA{16, 16, 16, 16};

}  // namespace

TEST(WatcherRules, TheGroundLiesAroundTheRingAndOnTheStand) {
    const AreaGrid grid(48, 48);
    const auto cells = WatcherRules::watch_cells(grid, ARENA, {"", "", {4, 20, 2, 2}, 2, 3});
    const struct {
        Cell cell;
        bool is_ground;
    } cases[] = {{{33, 20}, true},  {{14, 14}, true},  {{5, 21}, true},
                 {{32, 20}, false}, {{20, 20}, false}, {{35, 20}, false}};
    for (const auto& c : cases) EXPECT_EQ(holds(cells, c.cell), c.is_ground) << c.cell;
    EXPECT_EQ(WatcherRules::watch_cells(grid, {}, {"", "", {4, 20, 2, 2}, 2, 3}).size(), 4U) << "without an arena";
}

TEST(WatcherRules, StrollsKeepOffTheRing) {
    const AreaGrid grid(48, 48);
    EXPECT_EQ(WatcherRules::step_toward(grid, {33, 20}, {30, 20}, {}, ARENA), Way::NONE);
    EXPECT_EQ(WatcherRules::step_toward(grid, {33, 20}, {30, 20}, {}, ARENA, WatcherRules::Ring::MAY_CROSS), Way::WEST);
    EXPECT_EQ(WatcherRules::step_toward(grid, {33, 20}, {33, 25}, {}, ARENA), Way::SOUTH);
    EXPECT_EQ(WatcherRules::approach_cell(grid, {33, 20}, {24, 24}, ARENA, {}), Cell(34, 19));
    EXPECT_EQ(WatcherRules::approach_cell(grid, {33, 20}, {40, 20}, ARENA, {}), Cell(33, 20)) << "behind is the ring";
}

TEST(WatcherRules, TheWayInAndOutIsTheShortestOne) {
    const struct {
        Cell at, sand, ring;
    } cases[] = {{{40, 38}, {31, 31}, {32, 31}}, {{24, 40}, {24, 31}, {24, 32}}, {{10, 20}, {16, 20}, {15, 20}}};
    for (const auto& c : cases) {
        const auto [sand, ring] = WatcherRules::entry_for(ARENA, c.at);
        EXPECT_EQ(sand, c.sand) << c.at;
        EXPECT_EQ(ring, c.ring) << c.at;
    }
    EXPECT_EQ(WatcherRules::way_out(ARENA, {30, 20}), Cell(32, 20));
    EXPECT_EQ(WatcherRules::way_out(ARENA, {20, 16}), Cell(20, 15));
    EXPECT_EQ(WatcherRules::focus(ARENA, {}), Cell(24, 24));
    EXPECT_EQ(WatcherRules::focus(ARENA, {{20, 20}, {21, 25}}), Cell(21, 23));
}

// Easier ones are slower and wilder, and none holds what its spells don't need.
TEST(WatcherRules, TheTableOfTheGameIsFair) {
    const WatcherTable& table = WatcherRules::table();
    EXPECT_EQ(table.watchers.size(), 6U);
    const Value file = *Json::read(*GameFiles::read(WatcherTable::FILE));
    for (const Value& row : file["watchers"].items()) {
        std::map<int, int> needed;
        for (const auto& [spell, casts] : row["kit"].entries()) {
            EXPECT_TRUE(Spells::is_attack(spell) && Spells::spell_of(spell).delivery == Delivery::AHEAD) << spell;
            for (const auto& [kw, count] : Spells::needs_of(spell)) needed[kw] += count * casts.as_int<int>();
        }
        EXPECT_EQ(table.watchers.find(text_of(row, "key"))->bag, needed) << text_of(row, "key");
    }
    const FighterRules::Skill* easier = nullptr;
    for (const char* name : {"easy", "middling", "hard"}) {
        const FighterRules::Skill& skill = table.skills.at(name);
        EXPECT_GE(skill.stumble, 0.1);
        if (easier)
            EXPECT_TRUE(easier->think_ms > skill.think_ms && easier->wild_cast > skill.wild_cast &&
                        easier->dodge < skill.dodge && easier->stumble >= skill.stumble)
                << name;
        easier = &skill;
    }
    EXPECT_EQ(easier->wild_cast + easier->mistake, 0);
}

TEST(WatcherRules, RefuseWhatCantBeMeant) {
    const struct {
        const char *table, *fault;
    } cases[] = {
        {R"({"watchers": [{"key": "dot", "skill": "none"}]})",
         R"(the watcher dot has the skill "none", which nobody knows)"},
        {R"({"watchers": [{"key": "dot", "skil": "none"}]})",
         R"(the watcher dot has the key "skil", which nobody reads)"},
        {R"({"skills": {"easy": {"prefer": ["gael"]}}})",
         R"(the skill easy has the prefer "gael", which nobody knows)"},
        {R"({"skills": {"easy": {"dodge": -1}}})", "the skill easy has a dodge below 0"},
        {R"({"stepInSec": [20, 10]})", "the table has a stepInSec that is no span of seconds"},
    };
    for (const auto& c : cases) {
        std::string fault;
        WatcherTable::read(*Json::read(c.table), fault);
        EXPECT_EQ(fault, c.fault);
    }
}
