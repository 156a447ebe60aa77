#include "rules/things/carry_rules.h"

#include <algorithm>
#include <cstddef>
#include <tuple>

#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/thing_ids.h"
#include "rules/world/free_cells.h"
#include "rules/world/ground_reach.h"
#include "rules/world/ways.h"

namespace {

Step front_of(Way facing) { return step_of(facing == Way::NONE ? Way::SOUTH : facing); }

// Why the thing can't lie or stand there; empty when it can.
std::string_view judge(const CarryRules::Around& around, std::string_view kind, const std::vector<Cell>& cells) {
    const AreaGrid& grid = around.grid;
    const bool lies = Kinds::row(kind).flat;
    const int level = grid.flat_level(cells.front());
    for (const Cell& cell : cells) {
        const bool fits = lies ? grid.is_walkable(cell) && !grid.is_liquid(cell) && !around.flat.contains(cell)
                               : FreeCells::can_place(grid, cell, around.occupied);
        const bool is_level = cells.size() == 1 || (level != AreaGrid::LEVEL_NONE && grid.flat_level(cell) == level);
        if (!fits || !is_level) return "NO_ROOM";
    }
    if (lies) return "";
    const bool in_the_way = std::any_of(cells.begin(), cells.end(), [&](const Cell& cell) {
        return CarryRules::blocks_a_way(grid, cell, around.ways_in, around.doors);
    });
    if (in_the_way) return "DOORWAY";
    SpotSet solid = around.solid;
    solid.insert(around.doors.begin(), around.doors.end());  // whoever steps onto one is gone
    return CarryRules::parts_the_ground(grid, cells, solid, around.passing) ? "WALLS_OFF" : "";
}

}  // namespace

Cell CarryRules::block_in_front(const Cell& from, Way facing, const Footprint& size) {
    const Step front = front_of(facing);
    if (size == Footprint{1, 1}) return from + front;
    // The block begins beside the body and reaches away from it, centred across its line.
    if (front.dy == 0) return from + Step{front.dx > 0 ? 1 : -size.width, -((size.depth - 1) / 2)};
    return from + Step{-((size.width - 1) / 2), front.dy > 0 ? 1 : -size.depth};
}

bool CarryRules::would_burn(const AreaGrid& grid, const Cell& from, Way facing, std::string_view kind) {
    if (LandRules::is_portal_kind(kind)) return false;
    const Way way = PlacementRules::facing_of(kind, PlacementRules::facing_put_down(kind, facing));
    const Footprint size = PlacementRules::footprint_facing(kind, way);
    const std::vector<Cell> cells = PlacementRules::cells_for(size, block_in_front(from, facing, size));
    return std::all_of(cells.begin(), cells.end(),
                       [&](const Cell& cell) { return grid.in_bounds(cell) && !grid.is_portal(cell); }) &&
           std::any_of(cells.begin(), cells.end(), [&](const Cell& cell) { return grid.is_lava(cell); });
}

CarryRules::PutDown CarryRules::put_down(const Around& around, const Cell& from, Way facing, std::string_view kind) {
    const AreaGrid& grid = around.grid;
    const Way way = PlacementRules::facing_of(kind, PlacementRules::facing_put_down(kind, facing));
    const Footprint size = PlacementRules::footprint_facing(kind, way);
    const Cell anchor = block_in_front(from, facing, size);
    const std::vector<Cell> cells = PlacementRules::cells_for(size, anchor);
    const auto any = [&](auto&& test) { return std::any_of(cells.begin(), cells.end(), test); };
    const auto answer = [&](Drop result, std::string_view reason = {}) {
        return PutDown{result, anchor, reason, way, cells};
    };

    if (any([&](const Cell& cell) {
            return !grid.in_bounds(cell) || grid.is_portal(cell) || around.doors.contains(cell);
        }))
        return answer(Drop::NONE, "NO_ROOM");
    if (LandRules::is_portal_kind(kind))
        for (const Cell& cell : cells)
            if (const auto reason = LandRules::portal_cell_refusal(grid, cell, around.ways_in); !reason.empty())
                return answer(Drop::NONE, reason);
    if (any([&](const Cell& cell) { return grid.is_lava(cell); })) return answer(Drop::BURN);
    std::string_view reason = judge(around, kind, cells);
    if (reason.empty() && any([&](const Cell& cell) { return around.kept_free.contains(cell); })) reason = "KEPT_FREE";
    return answer(reason.empty() ? Drop::STAND : Drop::NONE, reason);
}

CarryRules::PutDown CarryRules::death_drop(const Around& around, const Cell& from, Way facing, std::string_view kind) {
    const Step front = front_of(facing);
    std::vector<std::tuple<bool, int, Way>> ways;  // the straight one first, then by how far it turns
    for (const Way way : WAYS) {
        const int dx = step_of(way).dx - front.dx, dy = step_of(way).dy - front.dy;
        ways.emplace_back(step_of(way) != front, dx * dx + dy * dy, way);
    }
    std::sort(ways.begin(), ways.end());
    for (const auto& [turns, far, way] : ways)
        if (PutDown found = put_down(around, from, way, kind); found.result != Drop::NONE) return found;
    return {Drop::NONE, from, "APART", Way::NONE, {}};
}

std::string_view CarryRules::refusal_message(std::string_view reason) {
    if (reason == "DOORWAY") return "Not in the way in — put it down somewhere else";
    if (reason == "WALLS_OFF") return "That would block the way — put it down somewhere else";
    return reason == "GROUND" ? LandRules::refusal_message(reason) : "There's no room to put it down in front of you";
}

bool CarryRules::parts_the_ground(const AreaGrid& grid, const std::vector<Cell>& block, const SpotSet& solid,
                                  const SpotSet& passing) {
    return cuts_off(grid, block, solid) ||
           (!passing.empty() &&
            cuts_off(GroundEditRules::without_things(grid, passing, block.front().layer), block, solid));
}

bool CarryRules::blocks_a_way(const AreaGrid& grid, const Cell& cell, const std::vector<Cell>& ways_in,
                              const SpotSet& doors) {
    return std::any_of(ways_in.begin(), ways_in.end(), [&](const Cell& way) { return cell.same_spot(way); }) ||
           std::any_of(FreeCells::NEIGHBOURS.begin(), FreeCells::NEIGHBOURS.end(),
                       [&](const Step& step) { return grid.is_portal(cell + step) || doors.contains(cell + step); });
}

bool CarryRules::is_solid(const ComplexItem& thing) {
    const KindRow& kind = Kinds::row(thing.kind);
    if (kind.flat || !kind.door.empty()) return false;
    return thing.id.starts_with(ThingIds::CARRIED) || kind.stays_put() || (kind.big && kind.family == Family::OBJECT);
}

bool CarryRules::is_passing(const ComplexItem& thing) {
    return Kinds::row(thing.kind).family == Family::TOWER || thing.id.starts_with(ThingIds::CAULDRON);
}

// Searches from one of the cells around the block for all the others.
bool CarryRules::cuts_off(const AreaGrid& grid, const std::vector<Cell>& block, const SpotSet& solid) {
    enum Mark : std::uint8_t { OPEN, CLOSED, SOUGHT };
    std::vector<Mark> marks(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height), OPEN);
    const auto mark_of = [&](const Spot& spot) -> Mark& { return marks[grid.index_of(spot.on(0))]; };
    for (Cell cell{0, 0, block.front().layer}; cell.y < grid.height; ++cell.y)
        for (cell.x = 0; cell.x < grid.width; ++cell.x)
            if (grid.is_lava(cell)) mark_of(cell) = CLOSED;  // one can walk there, but not far
    const auto close = [&](const Spot& spot) {
        if (grid.in_bounds(spot.on(0))) mark_of(spot) = CLOSED;
    };
    std::for_each(solid.begin(), solid.end(), close);
    std::for_each(block.begin(), block.end(), close);

    std::size_t sought = 0;
    std::vector<Cell> queue;
    for (const Cell& cell : block)
        for (const Way way : WAYS) {
            const Cell beside = cell + step_of(way);
            if (!Ways::may_step(grid, cell, way) || mark_of(beside) != OPEN) continue;
            mark_of(beside) = SOUGHT;
            if (++sought == 1) queue.push_back(beside);
        }
    if (sought <= 1) return false;

    mark_of(queue.front()) = CLOSED;
    std::size_t found = 1;
    for (std::size_t next = 0; next < queue.size(); ++next) {
        const Cell cell = queue[next];
        for (const Way way : WAYS) {
            const Cell beside = cell + step_of(way);
            if (!Ways::may_step(grid, cell, way) || mark_of(beside) == CLOSED) continue;
            if (mark_of(beside) == SOUGHT && ++found == sought) return false;
            mark_of(beside) = CLOSED;
            queue.push_back(beside);
        }
    }
    return true;
}
