// Deep water: who swims where, what a stroke costs, and what becomes of a thing that is carried in.
#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/spot.h"

namespace SwimRules {

inline constexpr double PACE = 0.75;  // of walking
inline constexpr double FLOAT_SECONDS = 30.0;

// Cells that a floating thing covers, and which one: a body stands there and does not swim.
using Decks = std::unordered_map<Spot, EntityId>;

bool swims_at(const AreaGrid& grid, const Cell& cell, const Decks& decks = {});
constexpr double stroke_cost(double walking_cost) { return walking_cost / PACE; }
inline bool is_stroke(const AreaGrid& grid, const Cell& dest, const Decks& decks = {}) {
    return swims_at(grid, dest, decks);
}
bool may_jump(const AreaGrid& grid, const Cell& from, const Cell& to, bool carrying, const Decks& decks = {});
bool creature_may_enter(std::string_view kind);

enum Fate : std::uint8_t {
    NONE,
    FLOAT,
    SINK,
    RELEASE,  // a water creature is let go
    REFUSED   // it fits nowhere and stays in the arms
};

struct CarriedFate {
    Fate fate = NONE;
    Cell cell;                // where it lies
    Way facing = Way::NONE;   // for what does not turn, too
    std::vector<Cell> cells;  // that it floats on
};

Fate fate_of(std::string_view kind);
CarriedFate carried_into(const AreaGrid& grid, const Cell& from, Way facing, std::string_view kind,
                         const Decks& decks = {});

}  // namespace SwimRules
