#include "rules/bodies/rest_rules.h"

#include <cmath>
#include <tuple>
#include <vector>

#include "core/lists.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"

std::array<double, 3> RestRules::seat_offset(std::string_view kind, Way facing) {
    const auto& [x, height, z] = Kinds::row(kind).seat;
    const double yaw = PlacementRules::yaw_of(kind, facing);
    const Offset middle = PlacementRules::centre_offset(kind, facing);
    return {middle.x + x * std::cos(yaw) + z * std::sin(yaw), height, middle.y - x * std::sin(yaw) + z * std::cos(yaw)};
}

Cell RestRules::rest_cell(std::string_view kind, const Cell& anchor, Way facing) {
    const auto [x, height, z] = seat_offset(kind, facing);
    const Cell seat =
        anchor + Step{static_cast<int>(Numbers::round_half_away(x)), static_cast<int>(Numbers::round_half_away(z))};
    return holds(PlacementRules::cells_facing(kind, anchor, facing), seat) ? seat : anchor;
}

Way RestRules::body_facing(std::string_view kind, Way facing) {
    const Way kept = PlacementRules::facing_of(kind, facing);
    return kept == Way::NONE ? Way::SOUTH : kept;
}

std::string_view RestRules::refusal(std::string_view kind, std::string_view holder, std::string_view body) {
    if (action_of(kind).empty()) return "NOT_RESTABLE";
    return !holder.empty() && holder != body ? "OCCUPIED" : "";
}

std::string_view RestRules::occupied_message(std::string_view pose) {
    return pose == "asleep" ? "Someone's lying there" : "Someone's sitting there";
}

std::string_view RestRules::action_of(std::string_view kind) {
    const std::string& pose = Kinds::row(kind).rest;
    if (pose == "seated") return "sit";
    return pose == "asleep" ? "sleep" : "";
}

std::string_view RestRules::menu_label(std::string_view action) {
    if (action == "sit") return "Sit down";
    return action == "sleep" ? "Lie down" : "";
}

std::optional<Cell> RestRules::stand_cell(const AreaGrid& grid, const Cell& from, const Seat& seat,
                                          const Occupancy& occupied) {
    const auto has_room = [&](const Cell& cell) {
        return grid.is_walkable(cell) && !grid.is_portal(cell) && occupied.has_room(cell);
    };
    if (has_room(from)) return from;

    const auto rank = [&](const Cell& cell) {
        const Step way = cell - from;
        return std::tuple(chebyshev(cell, from), way.dx * way.dx + way.dy * way.dy, cell.y, cell.x);
    };
    const std::vector<Cell> covered = PlacementRules::cells_facing(seat.kind, seat.anchor, seat.facing);
    std::optional<Cell> best;
    for (const Cell& cell : covered)
        for (const Cell& beside : FreeCells::ring_cells(cell, 1))
            if (!holds(covered, beside) && has_room(beside) && (!best || rank(beside) < rank(*best))) best = beside;
    if (best) return best;
    return FreeCells::free_cell_near(grid, rest_cell(seat.kind, seat.anchor, seat.facing), occupied);
}
