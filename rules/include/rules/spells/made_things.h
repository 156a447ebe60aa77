// Things that spells make: where they take root, and which cells will do for them.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

namespace MadeThings {

inline constexpr int MAX_SPAWN_POINTS = 4;  // on one land

// Cells that a thing may slide from the one that it was meant for.
inline constexpr int WATER_REACH = 1, DEEP_WATER_REACH = 3, FOOTPRINT_REACH = 2;

bool is_spawn_point(std::string_view kind);
// What its id begins with: never as that of a thing which somebody carries, floats on or has placed.
std::string id_stem(std::string_view kind);

// What the thing must stand on: "water", or "deep-water" alone. The spell's own word goes before the kind's.
const std::string& on_of(std::string_view spell);
constexpr bool wants_water(std::string_view on) { return on == "water" || on == "deep-water"; }
constexpr int water_reach(std::string_view on) { return on == "deep-water" ? DEEP_WATER_REACH : WATER_REACH; }
bool is_water(const AreaGrid& grid, const Cell& cell);                         // neither mud nor lava
bool may_lie_on(const AreaGrid& grid, const Cell& cell, std::string_view on);  // by its ground alone
constexpr std::string_view no_water_words(std::string_view on) {
    return on == "deep-water" ? "There's no deep water near enough" : "That only goes on water";
}

using WillDo = std::function<bool(const Cell&)>;
std::optional<Cell> water_near(const AreaGrid& grid, const Cell& from, std::string_view on, int reach,
                               const WillDo& is_free);
// Where all its cells will do.
std::optional<Cell> anchor_near(std::string_view kind, const Cell& from, const WillDo& will_do);

}  // namespace MadeThings
