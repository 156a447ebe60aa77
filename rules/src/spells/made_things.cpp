#include "rules/spells/made_things.h"

#include <algorithm>

#include "rules/bodies/mud_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/thing_ids.h"
#include "rules/world/free_cells.h"

bool MadeThings::is_spawn_point(std::string_view kind) { return !Kinds::row(kind).spawns.empty(); }

std::string MadeThings::id_stem(std::string_view kind) {
    const std::string stem(kind), id = stem + "-";
    const bool is_taken =
        ThingIds::is_brought(id) || id.starts_with(ThingIds::ROAMING) || id.starts_with(PlacementRules::AUTHORED);
    return is_taken ? "made-" + stem : stem;
}

const std::string& MadeThings::on_of(std::string_view spell) {
    const std::string& own = Spells::on_of(spell);
    return own.empty() ? Kinds::row(Spells::makes_kind_of(spell)).on : own;
}

bool MadeThings::is_water(const AreaGrid& grid, const Cell& cell) {
    return grid.has_ground(cell) && !grid.is_portal(cell) && MudRules::is_washing(grid.ground_at(cell));
}

bool MadeThings::may_lie_on(const AreaGrid& grid, const Cell& cell, std::string_view on) {
    return wants_water(on) && is_water(grid, cell) && (on != "deep-water" || grid.is_swim(cell));
}

std::optional<Cell> MadeThings::water_near(const AreaGrid& grid, const Cell& from, std::string_view on, int reach,
                                           const WillDo& is_free) {
    return FreeCells::nearest_within(from, 0, reach,
                                     [&](const Cell& cell) { return may_lie_on(grid, cell, on) && is_free(cell); });
}

std::optional<Cell> MadeThings::anchor_near(std::string_view kind, const Cell& from, const WillDo& will_do) {
    return FreeCells::nearest_within(from, 0, FOOTPRINT_REACH, [&](const Cell& anchor) {
        const std::vector<Cell> cells = PlacementRules::cells_of(kind, anchor);
        return std::all_of(cells.begin(), cells.end(), will_do);
    });
}
