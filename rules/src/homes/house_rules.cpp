/*
 * Turns houses into wire rows and back, folds incoming rows into the known houses, and works out
 * which cells a house takes up. In merge a row must first get through House::read; it is then
 * compared with the house known at the same cell, so a repeated row changes nothing.
 */
#include "rules/homes/house_rules.h"

#include "rules/things/placement_rules.h"

std::optional<House> House::read(const Value& row) {
    const auto x = row["x"].whole<int>(), y = row["y"].whole<int>();
    if (!x || !y) return std::nullopt;
    return House{{*x, *y}, row["owner"].is_object() ? row["owner"] : Value()};
}

Value House::wire() const {
    Value row = Value::object({{"x", at.x}, {"y", at.y}});
    if (is_owned()) row.set("owner", owner).erase("accountId");
    return row;
}

std::vector<Cell> HouseRules::site_cells(const Cell& house) { return PlacementRules::cells_of(KIND, house); }

std::vector<Cell> HouseRules::reserved_cells(const Cell& house) {
    std::vector<Cell> cells = site_cells(house);
    cells.push_back(doorstep_of(house));
    return cells;
}

std::vector<Cell> HouseRules::closed_cells(const AreaGrid& grid, const Cell& house) {
    std::vector<Cell> cells = site_cells(house);
    // Cells off the grid, portals and standing walls drop out, leaving those the house itself
    // closes.
    std::erase_if(cells, [&](const Cell& cell) {
        return !grid.in_bounds(cell) || grid.portals.contains(cell) ||
               grid.cells[grid.index_of(cell)] == AreaGrid::CELL_WALL;
    });
    return cells;
}

HouseRules::Changes HouseRules::merge(Houses& houses, const Value& rows) {
    Changes changes;
    for (const Value& row : rows.items()) {
        const std::optional<House> house = House::read(row);
        if (!house) continue;
        const House* known = houses.find(house->at);
        if (known && *known == *house) continue;
        // Taken before set overwrites the record. A new owner in place of an old one is listed in
        // houses, but in neither built nor gone.
        const bool was_owned = known && known->is_owned();
        if (house->is_owned() != was_owned) (was_owned ? changes.gone : changes.built).push_back(house->at);
        houses.set(house->at, *house);
        changes.houses.push_back(*house);
    }
    return changes;
}
