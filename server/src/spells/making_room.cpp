#include "server/spells/making_room.h"

#include <algorithm>
#include <vector>

#include "rules/spells/made_things.h"
#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/homes/houses.h"
#include "server/homes/land_portals.h"
#include "server/things/covered_cells.h"

MakingRoom::MakingRoom(AreaServer& area, int layer)
    : _area(area), _taken(area.occupied_cells()), _lying(CoveredCells::flat(area, layer)) {
    for (const Spot& portal : area.land_portals->spots_on(layer)) _taken.take_whole(portal.on(layer));
}

bool MakingRoom::may_stand(const Cell& cell) const {
    return FreeCells::can_place(_area.grid, cell, _taken) && !_area.houses->is_reserved(cell);
}

std::optional<Cell> MakingRoom::water_near(std::string_view on, const Cell& from, int reach) const {
    return MadeThings::water_near(_area.grid, from, on, reach, [&](const Cell& cell) {
        return !_taken.anyone_at(cell) && !_lying.contains(cell) && !_area.houses->is_reserved(cell);
    });
}

std::optional<Cell> MakingRoom::near(std::string_view spell, std::string_view kind, const Cell& from) const {
    const auto will_do = [&](const Cell& cell) { return may_stand(cell); };
    const std::string& on = MadeThings::on_of(spell);
    if (MadeThings::wants_water(on)) return water_near(on, from, MadeThings::water_reach(on));
    if (PlacementRules::footprint_of(kind) != PlacementRules::DEFAULT_FOOTPRINT)
        return MadeThings::anchor_near(kind, from, will_do);
    if (may_stand(from)) return from;
    for (const Step& step : FreeCells::NEIGHBOURS)
        if (may_stand(from + step)) return from + step;
    return std::nullopt;
}

// Towers fall, owners clear their land, and the next round clears a hollow.
bool MakingRoom::would_shut_a_way(std::string_view kind, const Cell& at) const {
    const KindRow& row = Kinds::row(kind);
    const bool stays = row.family == Family::OBJECT && _area.config.land_of.empty() && !_area.config.mini_game;
    if (!row.blocks || !stays) return false;
    const std::vector<Cell> cells = PlacementRules::cells_of(kind, at);
    const SpotSet doors = _area.land_portals->spots_on(at.layer);
    const auto shuts_a_door = [&](const Cell& cell) {
        return CarryRules::blocks_a_way(_area.grid, cell, _area.entry_cell(), doors);
    };
    return std::ranges::any_of(cells, shuts_a_door) ||
           CarryRules::cuts_off(_area.grid, cells, CoveredCells::solid(_area, at.layer));
}

Refusal MakingRoom::refusal(std::string_view spell) {
    const std::string& on = MadeThings::on_of(spell);
    if (MadeThings::wants_water(on))
        return {on == "deep-water" ? "NO_DEEP_WATER" : "ON_WATER", std::string(MadeThings::no_water_words(on))};
    return {"NO_ROOM", "Nothing can stand there"};
}
