#include "server/spells/giving_way.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/lists.h"
#include "core/log.h"
#include "rules/spells/making_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/thing_ids.h"
#include "rules/world/ground_reach.h"
#include "server/area_server.h"
#include "server/things/covered_cells.h"

namespace {

bool is_made_to_stay(const ComplexItem& thing) {
    return !thing.owner_account_id.empty() && Kinds::row(thing.kind).family == Family::OBJECT &&
           !ThingIds::is_brought(thing.id);
}

// Of the spells that make such things.
std::string category_of(std::string_view kind) {
    for (const SpellRow& spell : Spells::all())
        if (holds(Spells::makes_kinds_of(spell.id), kind)) return spell.category;
    return {};
}

// Cells that the area's makers want for themselves.
class KeptCells {
public:
    explicit KeptCells(AreaServer& area) : _area(area), _cells(CoveredCells::kept_free(area)) {
        for (const auto& [id, thing] : area.entities)
            if (id.starts_with(PlacementRules::AUTHORED) && !thing.is_living() && !Kinds::row(thing.kind).flat)
                for (const Cell& cell : PlacementRules::cells_under(thing)) _cells.insert(cell);
    }
    bool hold(const Cell& cell, const std::string& category) {
        return _cells.contains(cell) || CarryRules::blocks_a_way(_area.grid, cell, _area.ways_in(cell.layer)) ||
               (_is_closed(cell, category) && !_open_grounds(category).contains(_ground_at(cell)));
    }

private:
    bool _is_closed(const Cell& cell, const std::string& category) const {
        const Region* region = _area.region_at(cell);
        return region && !holds(region->cast, category);
    }
    int _ground_at(const Cell& cell) const { return _area.authored_ground[_area.grid.index_of(cell)]; }
    const std::set<int>& _open_grounds(const std::string& category) {
        const auto [grounds, is_new] = _open.try_emplace(category);
        const AreaGrid& grid = _area.grid;
        for (Cell cell; is_new && cell.layer < grid.layers; ++cell.layer)
            for (cell.y = 0; cell.y < grid.height; ++cell.y)
                for (cell.x = 0; cell.x < grid.width; ++cell.x)
                    if (!_is_closed(cell, category)) grounds->second.insert(_ground_at(cell));
        return grounds->second;
    }

    const AreaServer& _area;
    CellSet _cells;
    std::map<std::string, std::set<int>> _open;  // by category
};

void remove(AreaServer& area, const std::vector<EntityId>& gone, std::string_view to) {
    for (const EntityId& id : gone) area.remove(id);
    if (!gone.empty()) Log::line("[world %s] %d made thing(s) gave way to %s", area.settings.area_id, gone.size(), to);
}

}  // namespace

void GivingWay::to_makers(AreaServer& area) {
    if (!area.config.land_of.empty()) return;
    KeptCells kept(area);
    std::vector<EntityId> gone;
    for (const auto& [id, thing] : area.entities) {
        if (!is_made_to_stay(thing)) continue;
        const std::string category = category_of(thing.kind);
        const std::vector<Cell> under = PlacementRules::cells_under(thing);
        if (std::ranges::any_of(under, [&](const Cell& cell) { return kept.hold(cell, category); })) gone.push_back(id);
    }
    remove(area, gone, "what stands there now");
}

void GivingWay::to_ways(AreaServer& area) {
    if (!area.config.land_of.empty()) return;
    std::vector<EntityId> gone;
    for (int layer = 0; layer < area.grid.layers; ++layer) {
        std::vector<std::pair<EntityId, std::vector<Cell>>> made;
        std::vector<Cell> theirs;
        for (const auto& [id, thing] : area.entities) {
            if (thing.grid_position.layer != layer || !thing.blocks || !is_made_to_stay(thing)) continue;
            made.emplace_back(id, PlacementRules::cells_under(thing));
            theirs.insert(theirs.end(), made.back().second.begin(), made.back().second.end());
        }
        if (made.empty()) continue;
        SpotSet cleared = CoveredCells::passing(area, layer);  // a way through a tower is open again soon
        const SpotSet carried = CoveredCells::carried(area, layer);
        cleared.insert(carried.begin(), carried.end());
        cleared.insert(theirs.begin(), theirs.end());
        AreaGrid open = GroundEditRules::without_things(area.grid, cleared, layer);
        MakingRules::Place place(open, {}, layer);
        for (const auto& [id, thing] : area.entities)
            if (!is_made_to_stay(thing)) MakingRules::add_thing(place, thing, area.doing(id).afloat);
        const SpotSet solid = place.solid;
        for (const Spot& spot : carried) place.solid.erase(spot);  // whoever wants to get at what is behind it lifts it
        const auto are_in_the_way = [&](const std::vector<Cell>& cells) {
            return CarryRules::cuts_off(open, cells, solid) || !MakingRules::shut_in(place, cells).empty();
        };
        if (!are_in_the_way(theirs)) continue;
        // They come back one by one, in the order in which they were made.
        for (const auto& [id, under] : made) {
            if (are_in_the_way(under))
                gone.push_back(id);
            else
                for (const Cell& cell : under) open.set_soft_block(cell);
        }
    }
    remove(area, gone, "the ways through the area");
}
