#include "client/ground/landforms.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/ground/lattice.h"
#include "core/lists.h"
#include "core/numbers.h"
#include "rules/world/generation.h"
#include "rules/world/ground_types.h"

namespace {

constexpr std::array<Step, 8> ALL_SIDES = {Step{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

std::size_t cell_count(const AreaGrid& grid) {
    return static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height);
}

template <class Visit>
void each_cell(const AreaGrid& grid, const Visit& visit) {
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) visit(Cell(x, y));
}

std::vector<float> raw_lifts(const AreaGrid& grid, const std::vector<int>& stacks, const std::vector<int>& groups) {
    std::vector<float> raw(cell_count(grid));
    std::vector<int> tallest;  // of each group of boulders
    for (std::size_t at = 0; at < raw.size(); ++at) {
        if (groups[at] >= 0) {
            const auto group = static_cast<std::size_t>(groups[at]);
            if (group >= tallest.size()) tallest.resize(group + 1);
            tallest[group] = std::max(tallest[group], stacks[at]);
        } else if (stacks[at] >= 0 && GroundMesh::is_landform(grid.ground[at])) {
            raw[at] = Units::MOUNTAIN_HEIGHT + Units::MOUNTAIN_STACK_STEP * static_cast<float>(stacks[at]);
        }
    }
    for (std::size_t at = 0; at < raw.size(); ++at)
        if (groups[at] >= 0)
            raw[at] = Units::BOULDER_HEIGHT +
                      Units::BOULDER_STACK_STEP * static_cast<float>(tallest[static_cast<std::size_t>(groups[at])]);
    return raw;
}

// The mean over the four cells whose centres surround a place, by nearness.
template <class At>
float between_cells(float u, float v, const At& at) {
    const int x = static_cast<int>(std::floor(u)), y = static_cast<int>(std::floor(v));
    const float across = u - static_cast<float>(x), down = v - static_cast<float>(y);
    const float north = at(x, y) + (at(x + 1, y) - at(x, y)) * across;
    const float south = at(x, y + 1) + (at(x + 1, y + 1) - at(x, y + 1)) * across;
    return north + (south - north) * down;
}

float height_of(const AreaGrid& grid, const Cell& cell) { return GroundMesh::cell_height_at(grid, cell, 0.5f, 0.5f); }

}  // namespace

bool Landforms::fit(const AreaGrid& grid) const {
    return lifts.size() == cell_count(grid) && groups.size() == cell_count(grid);
}

bool GroundMesh::is_landform(int kw) { return !GroundTypes::shape_of(kw).empty(); }
bool GroundMesh::is_blocky(int kw) { return GroundTypes::shape_of(kw) == "boulder"; }

bool GroundMesh::stacks_with(const AreaGrid& grid, const Cell& cell, const Cell& next) {
    return grid.in_bounds(next) && grid.ground_at(next) == grid.ground_at(cell);
}

std::vector<int> GroundMesh::stack_levels(const AreaGrid& grid) {
    std::vector<int> stacks(cell_count(grid), -1);
    std::vector<Cell> queue;
    each_cell(grid, [&](const Cell& cell) {
        if (!grid.is_mountain(cell)) return;
        const bool inside = std::all_of(ALL_SIDES.begin(), ALL_SIDES.end(),
                                        [&](const Step& step) { return stacks_with(grid, cell, cell + step); });
        stacks[grid.index_of(cell)] = inside ? MAX_STACK : 0;
        if (!inside) queue.push_back(cell);
    });
    for (std::size_t i = 0; i < queue.size(); ++i) {
        const Cell cell = queue[i];
        const int next_level = std::min(stacks[grid.index_of(cell)] + 1, MAX_STACK);
        for (const Step& step : ALL_SIDES) {
            const Cell next = cell + step;
            if (!stacks_with(grid, cell, next) || stacks[grid.index_of(next)] <= next_level) continue;
            stacks[grid.index_of(next)] = next_level;
            queue.push_back(next);
        }
    }
    return stacks;
}

std::vector<int> GroundMesh::blocky_groups(const AreaGrid& grid) {
    std::vector<int> groups(cell_count(grid), -1);
    std::vector<Cell> queue;
    int count = 0;
    each_cell(grid, [&](const Cell& first) {
        if (groups[grid.index_of(first)] >= 0 || !is_blocky(grid.ground_at(first))) return;
        groups[grid.index_of(first)] = count;
        queue.assign(1, first);
        for (std::size_t i = 0; i < queue.size(); ++i) {
            const Cell cell = queue[i];
            for (const Step& step : ALL_SIDES) {
                const Cell next = cell + step;
                if (!stacks_with(grid, cell, next) || groups[grid.index_of(next)] >= 0) continue;
                groups[grid.index_of(next)] = count;
                queue.push_back(next);
            }
        }
        ++count;
    });
    return groups;
}

std::vector<CraterFloor> GroundMesh::crater_floors(const AreaGrid& grid, const std::vector<int>& stacks,
                                                   const std::vector<float>& raw) {
    std::vector<CraterFloor> floors;
    for (const Generation::Group& group : Generation::scatter_groups(grid)) {
        if (!GroundTypes::is_volcano(group.kw)) continue;
        CraterFloor floor;
        for (const Cell& cell : group.cells) floor.stack = std::max(floor.stack, stacks[grid.index_of(cell)]);
        for (const Cell& cell : group.cells)
            if (stacks[grid.index_of(cell)] == floor.stack) floor.cells.push_back(cell);

        // All around it there must be a ring that holds the lava.
        const CellSet inside(floor.cells.begin(), floor.cells.end());
        float ring = std::numeric_limits<float>::max();
        for (const Cell& cell : floor.cells)
            for (const Step& step : ALL_SIDES)
                if (const Cell next = cell + step; !inside.contains(next))
                    ring = std::min(ring, grid.in_bounds(next) ? raw[grid.index_of(next)] : 0);
        if (ring <= 0) continue;
        floor.lift = ring - Units::CRATER_DIP;
        floors.push_back(std::move(floor));
    }
    return floors;
}

LandformParts GroundMesh::landform_parts(const AreaGrid& grid) {
    LandformParts parts;
    parts.stacks = stack_levels(grid);
    parts.groups = blocky_groups(grid);
    parts.raw = raw_lifts(grid, parts.stacks, parts.groups);
    parts.floors = crater_floors(grid, parts.stacks, parts.raw);
    parts.lifts = parts.raw;
    for (const CraterFloor& floor : parts.floors)
        for (const Cell& cell : floor.cells) parts.lifts[grid.index_of(cell)] = floor.lift;
    return parts;
}

std::vector<Crater> GroundMesh::volcano_craters(const AreaGrid& grid, const LandformParts& parts) {
    std::vector<Crater> craters;
    for (Generation::Group& group : Generation::scatter_groups(grid)) {
        if (!GroundTypes::is_volcano(group.kw)) continue;
        Crater crater;
        crater.key = *Generation::centre_of(group.cells);
        const auto floor = std::find_if(parts.floors.begin(), parts.floors.end(), [&](const CraterFloor& held) {
            return holds(group.cells, held.cells.front());
        });
        if (floor == parts.floors.end()) {
            Cell peak = crater.key;
            for (const Cell& cell : group.cells)
                if (parts.lifts[grid.index_of(cell)] > parts.lifts[grid.index_of(peak)] + 0.0001f) peak = cell;
            crater.centre = crater.origin = glm::vec2(peak.x, peak.y);
            crater.floor_y = crater.rim_y = height_of(grid, peak) + parts.lifts[grid.index_of(peak)];
        } else {
            glm::ivec2 low(floor->cells[0].x, floor->cells[0].y), high = low;
            for (const Cell& cell : floor->cells) {
                low = glm::min(low, glm::ivec2(cell.x, cell.y));
                high = glm::max(high, glm::ivec2(cell.x, cell.y));
            }
            const Cell middle = *Generation::centre_of(floor->cells);
            crater.floor = floor->cells;
            crater.centre = glm::vec2(low + high) * 0.5f;
            crater.origin = glm::vec2(middle.x, middle.y);
            crater.extent = static_cast<float>(std::max(high.x - low.x, high.y - low.y) + 1);
            crater.radius = 0.5f + 0.5f * crater.extent;
            crater.floor_y = height_of(grid, floor->cells[0]) + floor->lift;
            crater.rim_y = crater.floor_y + Units::CRATER_DIP;
        }
        crater.cells = std::move(group.cells);
        craters.push_back(std::move(crater));
    }
    return craters;
}

std::vector<MountainInstance> GroundMesh::mountain_instances(const AreaGrid& grid) {
    std::vector<MountainInstance> instances;
    const std::vector<int> stacks = stack_levels(grid);
    each_cell(grid, [&](const Cell& cell) {
        const int kw = grid.ground_at(cell);
        if (grid.is_mountain(cell) && is_landform(kw))
            instances.push_back({cell.x, cell.y, GroundTypes::shape_of(kw), stacks[grid.index_of(cell)], kw,
                                 cell_colour(grid, cell), height_of(grid, cell)});
    });
    return instances;
}

float GroundMesh::vertex_lift(const AreaGrid& grid, const Landforms& landforms, int i, int j) {
    const Touches touches = touching_cells(grid, i, j);
    if (touches.count == 0) return 0;
    float least = std::numeric_limits<float>::max();
    bool blocky = false;
    int group = landforms.groups[grid.index_of(touches.list[0].cell)];
    for (const Touch& touch : touches) {
        const std::size_t at = grid.index_of(touch.cell);
        if (landforms.lifts[at] <= 0) return 0;
        least = std::min(least, landforms.lifts[at]);
        blocky |= landforms.groups[at] >= 0;
        if (landforms.groups[at] != group) group = -1;
    }

    const float u = lattice_coord(i, grid.width), v = lattice_coord(j, grid.height);
    if (group >= 0) {
        const float share = between_cells(u, v, [&](int x, int y) {
            return grid.in_bounds({x, y}) && landforms.groups[grid.index_of({x, y})] == group ? 1.0f : 0.0f;
        });
        return least * static_cast<float>(Numbers::smooth_step(0.5, 0.95, share));
    }
    if (blocky) return least;
    return between_cells(u, v, [&](int x, int y) {
        return landforms.lifts[grid.index_of({std::clamp(x, 0, grid.width - 1), std::clamp(y, 0, grid.height - 1)})];
    });
}
