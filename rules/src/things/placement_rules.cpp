/*
 * Works out which grid cells a kind covers, from its footprint, its open steps and the way it
 * faces. The anchor is the corner with the lowest x and y, and the footprint extends from there.
 * facing_of decides whether a facing counts for the kind, and the turned footprint, the cells, the
 * centre and the yaw all follow from its answer, so they agree with each other.
 */
#include "rules/things/placement_rules.h"

#include <algorithm>
#include <numbers>

#include "core/lists.h"
#include "rules/things/complex_item.h"
#include "rules/things/kinds.h"

Footprint PlacementRules::footprint_of(std::string_view kind) { return Kinds::row(kind).footprint; }
const std::vector<Step>& PlacementRules::open_of(std::string_view kind) { return Kinds::row(kind).open; }

std::vector<Cell> PlacementRules::cells_for(const Footprint& footprint, const Cell& anchor,
                                            const std::vector<Step>& open) {
    std::vector<Cell> cells;
    // A width or depth of 0 counts as 1, so a kind without a size still gets its anchor cell,
    // unless that step is open.
    for (int dy = 0; dy < std::max(1, footprint.depth); ++dy)
        for (int dx = 0; dx < std::max(1, footprint.width); ++dx)
            if (!holds(open, Step{dx, dy})) cells.push_back(anchor + Step{dx, dy});
    return cells;
}

std::vector<Cell> PlacementRules::cells_of(std::string_view kind, const Cell& anchor) {
    const KindRow& row = Kinds::row(kind);
    return cells_for(row.footprint, anchor, row.open);
}

// Takes no facing, so it answers for the unturned footprint, as cells_of does.
bool PlacementRules::covers(std::string_view kind, const Cell& anchor, const Cell& cell) {
    const KindRow& row = Kinds::row(kind);
    const CellRect rect{anchor.x, anchor.y, row.footprint.width, row.footprint.depth};
    return rect.holds(cell) && !holds(row.open, cell - anchor);
}

Way PlacementRules::facing_of(std::string_view kind, Way facing) {
    // NONE comes back both for a way outside FACINGS and for a kind that doesn't turn.
    return holds(FACINGS, facing) && Kinds::row(kind).turns ? facing : Way::NONE;
}

Footprint PlacementRules::footprint_facing(std::string_view kind, Way facing) {
    const Footprint unturned = footprint_of(kind);
    const Way kept = facing_of(kind, facing);
    return kept == Way::EAST || kept == Way::WEST ? Footprint{unturned.depth, unturned.width} : unturned;
}

std::vector<Cell> PlacementRules::cells_facing(std::string_view kind, const Cell& anchor, Way facing) {
    return facing_of(kind, facing) == Way::NONE ? cells_of(kind, anchor)
                                                : cells_for(footprint_facing(kind, facing), anchor);
}

std::vector<Cell> PlacementRules::cells_under(const ComplexItem& thing) {
    return cells_facing(thing.kind, thing.grid_position, thing.facing);
}

Offset PlacementRules::centre_offset(std::string_view kind, Way facing) {
    const Footprint turned = footprint_facing(kind, facing);
    // Measured from the anchor cell: a 2 by 1 footprint facing east becomes 1 by 2, which gives
    // (0, 0.5).
    return {(turned.width - 1) * 0.5, (turned.depth - 1) * 0.5};
}

double PlacementRules::yaw_of(std::string_view kind, Way facing) {
    const Way kept = facing_of(kind, facing);
    if (kept == Way::EAST) return std::numbers::pi / 2;
    if (kept == Way::WEST) return -std::numbers::pi / 2;
    // South shares the yaw 0 with things that have no facing.
    return kept == Way::NORTH ? std::numbers::pi : 0.0;
}

Way PlacementRules::facing_put_down(std::string_view kind, Way body_facing) {
    const KindRow& row = Kinds::row(kind);
    const Way way = cardinal_of(body_facing);
    return row.faces_holder || row.flat ? opposite(way) : way;
}

Way PlacementRules::cardinal_of(Way body_facing) {
    // A way with any northward part becomes north; of the others only exact east and west are
    // kept, and the rest become south.
    if (step_of(body_facing).dy < 0) return Way::NORTH;
    return body_facing == Way::EAST || body_facing == Way::WEST ? body_facing : Way::SOUTH;
}

Way PlacementRules::opposite(Way way) { return way_of(-step_of(way)); }
