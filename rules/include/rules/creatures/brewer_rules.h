// Brewers: people with a cauldron of their own, who gather what grows around it and never quite get a spell out of it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/random.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace BrewerRules {

inline constexpr std::size_t POUCH_CAP = 8;

// An element on the ground that it may take.
struct Item {
    Cell cell;
    int kw = 0;
};

struct Situation {
    std::vector<int> pouch;
    std::vector<int> plan;  // the brew under way: what is still to be tossed in, the next first
    Cell at, home, cauldron;
    int home_radius = 0;
    bool is_gathering = false;
    int gather_to = 0;             // how full the pouch is to be by the end of that
    int brews_left = 0;            // before it gathers again
    std::vector<Item> items = {};  // within its reach
};
struct Decision {
    enum What : std::uint8_t { TOSS, GATHER, RETURN, IDLE } what = IDLE;
    std::vector<int> plan = {};  // to toss from
    Cell cell = {};              // to gather from
};
Decision decide(const Situation& now, Random& random);

// Three that go off with a bang; nothing when the pouch only holds spells.
std::vector<int> plan_brew(const std::vector<int>& pouch, Random& random);
std::optional<Cell> nearest(const std::vector<Item>& items, const Cell& at);
std::optional<Cell> toss_cell(const AreaGrid& grid, const Cell& home, const Cell& cauldron, const Occupancy& occupied);
std::vector<Cell> path_to(const AreaGrid& grid, const Cell& from, const Cell& goal, const Cell& home, int reach);

}  // namespace BrewerRules
