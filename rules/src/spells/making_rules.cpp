#include "rules/spells/making_rules.h"

#include <algorithm>

#include "core/lists.h"
#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/spells/made_things.h"
#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"
#include "rules/world/generation.h"
#include "rules/world/ground_edit_rules.h"
#include "rules/world/ground_reach.h"

namespace {

using MakingRules::Place;

std::optional<Cell> room_near(const Place& place, std::string_view on, std::string_view kind, const Cell& from) {
    const auto will_do = [&](const Cell& cell) { return MakingRules::will_do(place, on, cell); };
    if (MadeThings::wants_water(on)) return MakingRules::water_near(place, on, from, MadeThings::water_reach(on));
    if (PlacementRules::footprint_of(kind) != PlacementRules::DEFAULT_FOOTPRINT)
        return MadeThings::anchor_near(kind, from, will_do);
    if (will_do(from)) return from;
    for (const Step& step : FreeCells::NEIGHBOURS)
        if (will_do(from + step)) return from + step;
    return std::nullopt;
}

}  // namespace

void MakingRules::add_thing(Place& place, const ComplexItem& thing, bool is_afloat) {
    if (thing.grid_position.layer != place.layer || !thing.account_id.empty()) return;
    place.standing.push_back({thing.kind, thing.grid_position});
    const KindRow& kind = Kinds::row(thing.kind);
    if (LandRules::is_portal_kind(thing.kind)) {
        place.portals.insert(thing.grid_position);
        place.solid.insert(thing.grid_position);  // whoever steps onto it is gone
    }
    if (is_afloat) return;
    const std::vector<Cell> cells = PlacementRules::cells_under(thing);
    if (!kind.flat && (kind.carryable || thing.id.starts_with(PlacementRules::AUTHORED)))
        place.kept_open.push_back({thing.kind, cells});
    if (kind.flat) place.flat.insert(cells.begin(), cells.end());
    if (CarryRules::is_solid(thing)) place.solid.insert(cells.begin(), cells.end());
    if (CarryRules::is_passing(thing)) place.passing.insert(cells.begin(), cells.end());
}

void MakingRules::add_house(Place& place, const Cell& corner) {
    if (corner.layer != place.layer) return;
    const std::vector<Cell> reserved = HouseRules::reserved_cells(corner), site = HouseRules::site_cells(corner);
    place.kept_free.insert(reserved.begin(), reserved.end());
    place.solid.insert(site.begin(), site.end());
}

bool MakingRules::will_do(const Place& place, std::string_view on, const Cell& cell) {
    if (place.kept_free.contains(cell) || place.portals.contains(cell)) return false;
    if (!MadeThings::wants_water(on)) return FreeCells::can_place(place.grid, cell, place.taken);
    return MadeThings::may_lie_on(place.grid, cell, on) && !place.taken.anyone_at(cell) && !place.flat.contains(cell);
}

std::optional<Cell> MakingRules::water_near(const Place& place, std::string_view on, const Cell& from, int reach) {
    return MadeThings::water_near(place.grid, from, on, reach,
                                  [&](const Cell& cell) { return will_do(place, on, cell); });
}

bool MakingRules::shuts_a_way(const Place& place, const std::vector<Cell>& cells) {
    const auto is_in_the_way = [&](const Cell& cell) {
        return CarryRules::blocks_a_way(place.grid, cell, place.ways_in, place.portals);
    };
    return std::any_of(cells.begin(), cells.end(), is_in_the_way) ||
           CarryRules::parts_the_ground(place.grid, cells, place.solid, place.passing);
}

bool MakingRules::bars_a_door(const Place& place, const std::vector<Cell>& cells) {
    using GroundEditRules::label_at, GroundEditRules::ReachLabels;
    if (place.is_makers_land) return false;
    std::vector<Cell> doors, people;
    for (const auto& [door, way] : place.grid.portals)
        if (door.layer == place.layer) doors.push_back(door);
    for (const Kept& kept : place.kept_open)
        if (!Kinds::row(kept.kind).dialogue.empty()) people.push_back(kept.cells.front());
    const bool is_beside_somebody = std::any_of(people.begin(), people.end(), [&](const Cell& person) {
        return std::any_of(cells.begin(), cells.end(), [&](const Cell& cell) { return chebyshev(cell, person) == 1; });
    });
    if (!is_beside_somebody && !CarryRules::cuts_off(place.grid, cells, place.solid)) return false;

    const auto reach_of_doors = [&](AreaGrid grid) {
        for (const Spot& spot : place.solid) grid.set_soft_block(spot.on(place.layer));
        for (Cell cell{0, 0, place.layer}; cell.y < grid.height; ++cell.y)
            for (cell.x = 0; cell.x < grid.width; ++cell.x)
                if (grid.is_lava(cell)) grid.set_soft_block(cell);
        return GroundEditRules::reach_labels(grid, place.layer, doors);
    };
    AreaGrid barred = place.grid.copy();
    for (const Cell& cell : cells) barred.set_soft_block(cell);
    const auto open = reach_of_doors(GroundEditRules::without_things(place.grid, place.passing, place.layer));
    const auto left = reach_of_doors(std::move(barred));

    const auto leads_nowhere = [&](const Cell& door) {
        const auto ground_of = [&](const ReachLabels& labels) {
            return std::count(labels.begin(), labels.end(), label_at(place.grid, labels, door));
        };
        return ground_of(left) * 2 < ground_of(open);
    };
    const auto is_cut_off = [&](const Cell& person) {
        const auto is_met = [&](const ReachLabels& labels) {
            return std::any_of(WAYS.begin(), WAYS.end(),
                               [&](Way way) { return label_at(place.grid, labels, person + step_of(way)) >= 0; });
        };
        return is_met(open) && !is_met(left);
    };
    return std::any_of(doors.begin(), doors.end(), leads_nowhere) ||
           std::any_of(people.begin(), people.end(), is_cut_off);
}

std::string_view MakingRules::shut_in(const Place& place, const std::vector<Cell>& closed) {
    for (const auto& kept : place.kept_open) {
        const std::vector<Cell>& under = kept.cells;
        const auto is_beside = [&under](const Cell& cell) {
            return std::any_of(under.begin(), under.end(),
                               [&cell](const Cell& one) { return chebyshev(cell, one) == 1; });
        };
        if (std::none_of(closed.begin(), closed.end(), is_beside)) continue;
        const std::vector<Cell> around =
            Generation::landing_cells(place.grid, under, 1, [](const Cell&) { return 0; }, 1);
        if (std::all_of(around.begin(), around.end(),
                        [&](const Cell& cell) { return holds(closed, cell) || place.solid.contains(cell); }))
            return kept.kind;
    }
    return {};
}

MakingRules::Verdict MakingRules::judge(const Place& place, std::string_view spell, std::string_view kind,
                                        const Cell& meant) {
    const KindRow& row = Kinds::row(kind);
    if (row.blocks)
        if (const auto near = MiniGame::too_close_to(meant, MiniGame::keep_clear(place.standing)); !near.empty())
            return {.cell = {}, .reason = "TOO_CLOSE", .words = MiniGame::too_close_message(near)};
    const std::string& on = MadeThings::on_of(spell);
    const auto cell = room_near(place, on, kind, meant);
    if (!cell) return no_room(on);
    const Verdict fits{.cell = cell, .reason = {}, .words = {}};
    if (!row.blocks) return fits;
    const std::vector<Cell> closed = PlacementRules::cells_of(kind, *cell);
    // Towers fall, and owners clear their land.
    const bool stays = row.family == Family::OBJECT && !place.is_makers_land;
    if ((stays && shuts_a_way(place, closed)) || bars_a_door(place, closed))
        return {.cell = {}, .reason = "WALLS_OFF", .words = std::string(GroundEditRules::refusal_message("WALLS_OFF"))};
    if (stays)
        if (const auto thing = shut_in(place, closed); !thing.empty())
            return {.cell = {}, .reason = "TOO_CLOSE", .words = MiniGame::too_close_message(thing)};
    return fits;
}

MakingRules::Verdict MakingRules::no_room(std::string_view on) {
    if (!MadeThings::wants_water(on)) return {.cell = {}, .reason = "NO_ROOM", .words = "Nothing can stand there"};
    return {.cell = {},
            .reason = on == "deep-water" ? "NO_DEEP_WATER" : "ON_WATER",
            .words = std::string(MadeThings::no_water_words(on))};
}
