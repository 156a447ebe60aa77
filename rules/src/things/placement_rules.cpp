#include "rules/things/placement_rules.h"

#include <algorithm>
#include <numbers>

#include "core/lists.h"
#include "rules/things/kinds.h"

Footprint PlacementRules::footprint_of(std::string_view kind) { return Kinds::row(kind).footprint; }
const std::vector<Step>& PlacementRules::open_of(std::string_view kind) { return Kinds::row(kind).open; }

std::vector<Cell> PlacementRules::cells_for(const Footprint& footprint, const Cell& anchor,
                                            const std::vector<Step>& open) {
    std::vector<Cell> cells;
    for (int dy = 0; dy < std::max(1, footprint.depth); ++dy)
        for (int dx = 0; dx < std::max(1, footprint.width); ++dx)
            if (!holds(open, Step{dx, dy})) cells.push_back(anchor + Step{dx, dy});
    return cells;
}

std::vector<Cell> PlacementRules::cells_of(std::string_view kind, const Cell& anchor) {
    const KindRow& row = Kinds::row(kind);
    return cells_for(row.footprint, anchor, row.open);
}

bool PlacementRules::covers(std::string_view kind, const Cell& anchor, const Cell& cell) {
    const KindRow& row = Kinds::row(kind);
    const CellRect rect{anchor.x, anchor.y, row.footprint.width, row.footprint.depth};
    return rect.holds(cell) && !holds(row.open, cell - anchor);
}

std::string_view PlacementRules::facing_of(std::string_view kind, std::string_view facing) {
    const auto* known = std::find(FACINGS.begin(), FACINGS.end(), facing);
    return known != FACINGS.end() && Kinds::row(kind).turns ? *known : std::string_view();
}

Footprint PlacementRules::footprint_facing(std::string_view kind, std::string_view facing) {
    const Footprint unturned = footprint_of(kind);
    const std::string_view kept = facing_of(kind, facing);
    return kept == "east" || kept == "west" ? Footprint{unturned.depth, unturned.width} : unturned;
}

std::vector<Cell> PlacementRules::cells_facing(std::string_view kind, const Cell& anchor, std::string_view facing) {
    return facing_of(kind, facing).empty() ? cells_of(kind, anchor) : cells_for(footprint_facing(kind, facing), anchor);
}

Offset PlacementRules::centre_offset(std::string_view kind, std::string_view facing) {
    const Footprint turned = footprint_facing(kind, facing);
    return {(turned.width - 1) * 0.5, (turned.depth - 1) * 0.5};
}

double PlacementRules::yaw_of(std::string_view kind, std::string_view facing) {
    const std::string_view kept = facing_of(kind, facing);
    if (kept == "east") return std::numbers::pi / 2;
    if (kept == "west") return -std::numbers::pi / 2;
    return kept == "north" ? std::numbers::pi : 0.0;
}

std::string_view PlacementRules::facing_put_down(std::string_view kind, std::string_view body_facing) {
    const KindRow& row = Kinds::row(kind);
    const std::string_view way = cardinal_of(body_facing);
    return row.faces_holder || row.flat ? opposite(way) : way;
}

std::string_view PlacementRules::cardinal_of(std::string_view body_facing) {
    if (body_facing.starts_with("north")) return "north";
    if (body_facing == "east") return "east";
    return body_facing == "west" ? "west" : "south";
}

std::string_view PlacementRules::opposite(std::string_view way) {
    if (way == "north") return "south";
    if (way == "south") return "north";
    return way == "east" ? "west" : "east";
}
