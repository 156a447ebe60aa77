// Elements that appear by themselves: which ground and which things make them, and where they may land.
#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/generates.h"

namespace Generation {

// Connected cells of one ground.
struct Group {
    int kw = 0;
    int layer = 0;
    std::vector<Cell> cells;
    Generates generates;
};

// A placed thing that sheds.
struct Source {
    Cell anchor;
    Generates generates;
    std::vector<Cell> cells;  // its footprint
};

std::vector<Group> scatter_groups(const AreaGrid& grid, int layer = 0);  // which throw: volcanoes
std::vector<Group> patch_groups(const AreaGrid& grid, int layer = 0);    // on which it grows: grass, ice

// What stands in the placement's own block wins over the kind's, key by key.
std::optional<Source> object_generator(std::string_view kind, const Cell& anchor, const Value& own = {});
std::vector<Source> object_generators(std::string_view kind, const Cell& anchor, const Value& own = {});
int placed_sheds(std::string_view kind, const Value& own);  // the element that its placement names
std::optional<Generates> creature_shed_block(std::string_view kind);

int pick_kw(const Generates& generates, double roll);  // an even draw in [0, 1)
bool may_shed_under(const AreaGrid& grid, const Cell& cell);
std::optional<Cell> centre_of(const std::vector<Cell>& cells);

using LyingAt = std::function<int(const Cell&)>;  // how many of the element lie there
// Around the source, never on it; row by row.
std::vector<Cell> landing_cells(const AreaGrid& grid, const std::vector<Cell>& cells, int radius,
                                const LyingAt& lying_at, int most_per_cell);
int count_on_ground(const AreaGrid& grid, const std::vector<Cell>& cells, int radius, const LyingAt& lying_at);
constexpr bool under_element_cap(int lying, int cap) { return cap <= 0 || lying < cap; }

}  // namespace Generation
