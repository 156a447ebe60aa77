// Homes: whose they are, who is only a guest there, and the houses that they stand in.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

// A site for a house. It stays one when nobody lives there any more.
struct House {
    Cell at;      // the north-west corner
    Value owner;  // as the director tells it; null while nobody lives there

    static std::optional<House> read(const Value& row);  // nothing without a cell
    Value wire() const;                                  // players never hear of accounts
    bool is_owned() const { return owner.is_object(); }
    friend bool operator==(const House&, const House&) = default;
};

namespace HouseRules {

inline constexpr std::string_view KIND = "player-home";
inline constexpr int DOORSTEP_REACH = 1;
inline constexpr int KNOCK_WALK_AWAY = 2;  // farther from the doorstep nobody waits for an answer
inline constexpr std::string_view VISITOR_MESSAGE = "You're a guest here — you can look around, but not touch";

// In a home everybody but its owner: a guest may look around, but not touch.
inline bool is_visitor(const AccountId& home_of, const AccountId& account) {
    return !home_of.empty() && !account.empty() && home_of != account;
}

std::vector<Cell> site_cells(const Cell& house);
constexpr Cell doorstep_of(const Cell& house) { return house + Step{1, -1}; }
constexpr bool at_doorstep(const Cell& cell, const Cell& house, int reach = DOORSTEP_REACH) {
    return cell.layer == house.layer && chebyshev(cell, doorstep_of(house)) <= reach;
}
// Where nothing else may stand: its site, and the step before its door.
std::vector<Cell> reserved_cells(const Cell& house);
// Those that it closes once somebody lives there. Walls and doors that lead elsewhere stay what they are.
std::vector<Cell> closed_cells(const AreaGrid& grid, const Cell& house);

using Houses = OrderedMap<Cell, House>;  // by corner
struct Changes {
    std::vector<House> houses;
    std::vector<Cell> built, gone;
};
// What the director's rows change.
Changes merge(Houses& houses, const Value& rows);

}  // namespace HouseRules
