// Lands: areas that belong to one account. What others may do there, and where the portals to a land may stand.
#pragma once

#include <string_view>
#include <vector>

#include "rules/things/complex_item.h"
#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/spot.h"

namespace LandRules {

inline constexpr std::string_view NOT_YOURS_MESSAGE = "That isn't yours";

inline bool is_owner(const AccountId& land_of, const AccountId& account) {
    return !land_of.empty() && land_of == account;
}
inline bool is_visitor(const AccountId& land_of, const AccountId& account) {
    return !land_of.empty() && !account.empty() && land_of != account;
}
inline bool unhurt(const AccountId& land_of, const AccountId& account) { return is_owner(land_of, account); }
// A visitor lifts and opens only what he made.
inline bool may_pick_up(const AccountId& land_of, const AccountId& account, const AccountId& made_by) {
    return !is_visitor(land_of, account) || made_by == account;
}
inline bool may_open(const AccountId& land_of, const AccountId& account, const AccountId& made_by) {
    return may_pick_up(land_of, account, made_by);
}

// Living there, as nobody's pet.
bool is_resident(const AccountId& land_of, const ComplexItem& creature);
// Only what a spell made there: no pet, nothing that can be carried away, and no cauldron that somebody brews in.
struct MadeThing {
    EntityId id;
    AccountId made_by;
    bool is_pet = false;
};
bool may_remove(const AccountId& land_of, const AccountId& account, const MadeThing& thing);

bool is_portal_kind(std::string_view kind);
bool is_inside(std::string_view kind);  // the way out of a land, which never leaves it

// An area as a land's portal sees it.
struct Place {
    std::string_view area_type;
    AccountId home_of, land_of;
};
// Why it may not stand in that area, or on that cell; empty when it may.
std::string_view portal_area_refusal(std::string_view kind, const Place& place, const AccountId& carrier,
                                     const AccountId& made_by = {});
std::string_view portal_cell_refusal(const AreaGrid& grid, const Cell& cell, const std::vector<Cell>& ways_in);
std::string_view refusal_message(std::string_view reason);
// Where somebody comes to stand who arrives through a portal: never on one, as long as there is room.
Cell beside_cell(const AreaGrid& grid, const Cell& portal, const SpotSet& portals);

}  // namespace LandRules
