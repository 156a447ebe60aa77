/*
 * Keeps an area's map in parallel arrays, one entry per cell: what stands there, its ground, its
 * level, the direction of its ramp and whether it can be jumped over. Ground and cell code are
 * separate, so a cell that is cleared can fall back to what its ground allows. Laying ground also
 * sets the level, and ramp directions are derived from the levels around them, which
 * step_levels_meet then uses to judge a step. Methods that change cells raise version.
 */
#include "rules/world/area_grid.h"

#include <algorithm>
#include <array>

#include "core/log.h"
#include "rules/world/ground_types.h"

namespace {

// Indexed by the RampDir value, so the order has to match the enum. The zero step in front also
// lets set_ground cover the cell itself.
constexpr std::array<Step, 5> RAMP_STEPS = {{{0, 0}, {0, -1}, {1, 0}, {0, 1}, {-1, 0}}};  // by RampDir

std::size_t cell_count(const AreaGrid& grid) {
    // Each factor is widened first, so the product isn't computed in int.
    return static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height) *
           static_cast<std::size_t>(grid.layers);
}

// A number that fits no int lies outside the grid as well.
int coordinate(const Value& value) {
    // Both limits are outside the grid, as the last index is at most MAX_SIDE - 1. A plain cast of
    // a huge number could wrap to a cell inside.
    return static_cast<int>(std::clamp<std::int64_t>(value.as_int(), -1, AreaGrid::MAX_SIDE));
}

void open_square(AreaGrid& grid, int x, int y, int size) {
    for (int dy = 0; dy < size; ++dy)
        for (int dx = 0; dx < size; ++dx) grid.set_walkable({x + dx, y + dy}, true);
}

}  // namespace

AreaGrid::AreaGrid(int columns, int rows, int storeys) : width(columns), height(rows), layers(storeys) {
    // The arrays share one length, so a single index_of serves them all.
    const std::size_t count = cell_count(*this);
    cells.assign(count, CELL_WALKABLE);
    ground.assign(count, GroundTypes::DEFAULT_KW);
    levels.assign(count, 0);
    ramp_dirs.assign(count, RAMP_NONE);
    jump_over.assign(count, 0);
}

AreaGrid AreaGrid::build_for_area(std::int64_t width, std::int64_t height, std::int64_t layers) {
    // This exact size stands for the test map, which has a wall in it, not for an empty grid.
    if (width == 10 && height == 10 && layers == 1) return build_test_map();
    if (width > MAX_SIDE || height > MAX_SIDE || layers > MAX_LAYERS)
        Log::warning("AreaGrid.build_for_area: %dx%dx%d is too large — cut to %dx%dx%d at most", width, height, layers,
                     MAX_SIDE, MAX_SIDE, MAX_LAYERS);
    const auto held = [](std::int64_t size, int most) {
        // Sizes of 0 or below become 1 without a warning.
        return static_cast<int>(std::clamp<std::int64_t>(size, 1, most));
    };
    return AreaGrid(held(width, MAX_SIDE), held(height, MAX_SIDE), held(layers, MAX_LAYERS));
}

AreaGrid AreaGrid::build_test_map() {
    AreaGrid grid(10, 10);
    for (int x = 3; x <= 6; ++x) grid.set_walkable({x, 5}, false);
    return grid;
}

AreaGrid AreaGrid::build_arena_map() {
    AreaGrid grid(64, 64);
    // Two walls run along y 16 and 44 with gaps at x 12, 24, 36, 48 and 60; a third runs along x
    // 32 with gaps at y 5, 15, 25, 35, 45 and 55.
    for (int at = 2; at <= 61; ++at) {
        for (const int y : {16, 44})
            if (at % 12 != 0) grid.set_walkable({at, y}, false);
        if (at % 10 != 5) grid.set_walkable({32, at}, false);
    }
    for (int y = 2; y < 64; y += 5)
        for (int x = 3; x < 64; x += 7) grid.set_walkable({x, y}, false);
    // Comes after the walls, because the wall at x 32 and a pillar at (31, 32) fall within this
    // square.
    open_square(grid, 30, 30, 5);
    for (const Cell& corner : {Cell{0, 0}, Cell{60, 0}, Cell{0, 60}, Cell{60, 60}})
        open_square(grid, corner.x, corner.y, 3);
    return grid;
}

AreaGrid AreaGrid::from_area_payload(const Value& payload) {
    AreaGrid grid =
        payload["map"].as_text("test") == "arena64"
            ? build_arena_map()
            : build_for_area(int_of(payload, "width", 10), int_of(payload, "height", 10), int_of(payload, "layers", 1));
    // Ground goes before the portals, so that set_portal can warn about the ground a portal really
    // stands on.
    if (payload.has("ground")) grid.apply_ground(decode_ground(payload["ground"]));
    grid.apply_portal_list(payload["portals"]);
    return grid;
}

AreaGrid AreaGrid::copy() const {
    AreaGrid other = *this;
    // The copy counts its own changes from 0.
    other.version = 0;
    return other;
}

bool AreaGrid::can_jump_over(const Cell& cell) const {
    if (!in_bounds(cell)) return false;
    const std::size_t at = index_of(cell);
    // Walls can't be jumped and a soft block only if it is low; every other code can.
    return cells[at] != CELL_WALL && (cells[at] != CELL_SOFT_BLOCK || jump_over[at] != 0);
}

void AreaGrid::set_walkable(const Cell& cell, bool walkable) {
    if (!in_bounds(cell)) return;
    const std::size_t at = index_of(cell);
    ++version;
    // Clears what a low soft block may have left here.
    jump_over[at] = 0;
    if (walkable)
        cells[at] = GroundTypes::is_passable(ground[at]) ? CELL_WALKABLE : CELL_TERRAIN_BLOCK;
    else
        cells[at] = CELL_WALL;
}

void AreaGrid::set_soft_block(const Cell& cell, bool low) {
    if (!in_bounds(cell)) return;
    const std::size_t at = index_of(cell);
    ++version;
    cells[at] = CELL_SOFT_BLOCK;
    jump_over[at] = low ? 1 : 0;
}

int AreaGrid::ground_at(const Cell& cell) const {
    // Outside the grid this gives the default ground, so a caller that cares has to check the
    // bounds itself, as is_swim does.
    return in_bounds(cell) ? ground[index_of(cell)] : GroundTypes::DEFAULT_KW;
}

bool AreaGrid::is_hole(const Cell& cell) const {
    // Missing ground alone isn't enough: once the cell carries another code, such as a portal, it
    // no longer counts as a hole.
    return in_bounds(cell) && ground[index_of(cell)] == GroundTypes::NO_GROUND &&
           cells[index_of(cell)] == CELL_TERRAIN_BLOCK;
}

bool AreaGrid::is_liquid(const Cell& cell) const { return GroundTypes::is_liquid(ground_at(cell)); }

bool AreaGrid::is_swim(const Cell& cell) const { return in_bounds(cell) && GroundTypes::is_swim(ground_at(cell)); }

bool AreaGrid::is_lava(const Cell& cell) const { return has_ground(cell) && GroundTypes::is_lava(ground_at(cell)); }

bool AreaGrid::is_mountain(const Cell& cell) const { return GroundTypes::is_mountain(ground_at(cell)); }

// Walls, doors and things keep their code, whatever ground comes under them.
void AreaGrid::_lay(std::size_t at, int kw) {
    const Ground& laid = GroundTypes::ground_of(kw);
    ++version;
    ground[at] = static_cast<std::uint8_t>(kw);
    levels[at] = static_cast<std::int8_t>(laid.level);
    // Only these two codes follow the ground, and each may turn into the other.
    if (cells[at] == CELL_WALKABLE && !laid.passable)
        cells[at] = CELL_TERRAIN_BLOCK;
    else if (cells[at] == CELL_TERRAIN_BLOCK && laid.passable)
        cells[at] = CELL_WALKABLE;
}

bool AreaGrid::set_ground(const Cell& cell, std::int64_t kw) {
    if (!in_bounds(cell) || (kw != GroundTypes::NO_GROUND && !GroundTypes::is_kw(kw))) return false;
    _lay(index_of(cell), static_cast<int>(kw));
    // A new level can change the ramps beside it, so the four neighbours are derived again along
    // with the cell.
    for (const Step& step : RAMP_STEPS) _derive_ramp(cell + step);
    return true;
}

bool AreaGrid::apply_ground(const std::vector<int>& values) {
    // A list of the wrong length is dropped whole, since its values couldn't be matched to cells.
    if (values.size() != cells.size()) {
        Log::warning("AreaGrid.apply_ground: %d values for a %dx%dx%d grid (%d cells) — ignored", values.size(), width,
                     height, layers, cells.size());
        return false;
    }
    int refused = 0;
    for (std::size_t at = 0; at < values.size(); ++at) {
        // A bad value leaves its cell as it was while the others are laid.
        if (values[at] == GroundTypes::NO_GROUND || GroundTypes::is_kw(values[at]))
            _lay(at, values[at]);
        else
            ++refused;
    }
    // A ramp needs the level of all its neighbours.
    for (int layer = 0; layer < layers; ++layer)
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) _derive_ramp({x, y, layer});
    if (refused > 0) Log::warning("AreaGrid.apply_ground: %d value(s) outside 0..64 skipped", refused);
    return true;
}

std::vector<int> AreaGrid::decode_ground(const Value& raw) {
    std::vector<int> values;
    values.reserve(raw.items().size());
    for (const Value& item : raw.items()) {
        // One item that is no number gives an empty list, which apply_ground then ignores for its
        // length.
        if (!item.is_number()) return {};
        const std::int64_t kw = item.as_int(-1);
        // A number out of range becomes -1 to hold its place, so the values after it stay with
        // their cells; apply_ground skips it.
        values.push_back(GroundTypes::is_kw(kw) || kw == GroundTypes::NO_GROUND ? static_cast<int>(kw) : -1);
    }
    return values;
}

void AreaGrid::_derive_ramp(const Cell& cell) {
    if (!in_bounds(cell)) return;
    const std::size_t at = index_of(cell);
    // Reset first, so a cell that is no longer a ramp, or has no higher neighbour, ends without a
    // direction.
    ramp_dirs[at] = RAMP_NONE;
    if (!GroundTypes::is_ramp(ground[at])) return;
    // The first neighbour exactly one level higher wins, in this order. A ramp at level 0 with
    // level 1 to both east and south points east.
    for (const RampDir dir : {RAMP_NORTH, RAMP_EAST, RAMP_SOUTH, RAMP_WEST}) {
        const Cell beside = cell + RAMP_STEPS[dir];
        if (!has_ground(beside) || levels[index_of(beside)] != levels[at] + 1) continue;
        ramp_dirs[at] = dir;
        return;
    }
}

AreaGrid::RampDir AreaGrid::opposite_dir(RampDir dir) {
    // Relies on the directions being numbered 1 to 4 clockwise from north: north gives (1 + 1) % 4
    // + 1 = 3, south, and west gives (4 + 1) % 4 + 1 = 2, east.
    return dir == RAMP_NONE ? RAMP_NONE : static_cast<RampDir>((dir + 1) % 4 + 1);
}

AreaGrid::RampDir AreaGrid::dir_of_delta(const Step& step) {
    for (const RampDir dir : {RAMP_NORTH, RAMP_EAST, RAMP_SOUTH, RAMP_WEST})
        if (RAMP_STEPS[dir] == step) return dir;
    return RAMP_NONE;
}

// The level at which a cell meets its neighbour on the side dir. Flat cells have the same level
// all round; a ramp has its own level at the foot, one more at the top, and LEVEL_NONE at its two
// flanks.
int AreaGrid::edge_level(const Cell& cell, RampDir dir) const {
    if (!in_bounds(cell)) return LEVEL_NONE;
    const std::size_t at = index_of(cell);
    if (ramp_dirs[at] == RAMP_NONE) return levels[at];
    if (ramp_dirs[at] == dir) return levels[at] + 1;
    return ramp_dirs[at] == opposite_dir(dir) ? levels[at] : LEVEL_NONE;
}

bool AreaGrid::step_levels_meet(const Cell& from, const Step& step) const {
    // A diagonal step needs all four cells of the square to be flat and level, so it can't cut
    // across a ramp or a ledge.
    if (step.diagonal()) {
        const int level = flat_level(from);
        return level != LEVEL_NONE && flat_level(from + Step{step.dx, 0}) == level &&
               flat_level(from + Step{0, step.dy}) == level && flat_level(from + step) == level;
    }
    const RampDir dir = dir_of_delta(step);
    const int level = edge_level(from, dir);
    // From a ramp at level 0 that points east, the edge is 1, which meets flat ground of level 1
    // there. A step off its north flank has LEVEL_NONE and fails.
    return level != LEVEL_NONE && edge_level(from + step, opposite_dir(dir)) == level;
}

void AreaGrid::set_portal(const Cell& cell, Portal portal) {
    if (!in_bounds(cell)) return;
    const std::size_t at = index_of(cell);
    // Only a warning: the portal replaces whatever code the cell had.
    if (cells[at] == CELL_TERRAIN_BLOCK)
        Log::warning("AreaGrid.set_portal: (%d,%d,%d) is impassable ground (kw %d) — portal placed anyway", cell.x,
                     cell.y, cell.layer, ground[at]);
    ++version;
    cells[at] = CELL_PORTAL;
    portals.set(cell, std::move(portal));
}

// An entry can outlast its portal when set_walkable or set_soft_block overwrites the cell, so the
// cell code decides.
const Portal* AreaGrid::get_portal(const Cell& cell) const { return is_portal(cell) ? portals.find(cell) : nullptr; }

void AreaGrid::apply_portal_list(const Value& raw) {
    for (const Value& item : raw.items()) {
        if (!item.is_object()) continue;
        Portal portal;
        portal.dest.x = int_of<int>(item, "arriveX");
        portal.dest.y = int_of<int>(item, "arriveY");
        if (flag_of(item, "home")) portal.dest_special = "home_area";
        portal.dest_name = text_of(item, "name");
        portal.dest_tag = !flag_of(item, "leavesTag");
        portal.dest_interior = flag_of(item, "interior");
        portal.look = text_of(item, "look");
        // The arrival is set only if both coordinates were given; dest alone can't show whether
        // they were.
        if (item.has("arriveX") && item.has("arriveY")) portal.arrival = portal.dest;
        set_portal({coordinate(item["x"]), coordinate(item["y"]), coordinate(item["layer"])}, std::move(portal));
    }
}

void AreaGrid::replace_portals(const Value& raw) {
    for (const auto& [cell, portal] : portals) {
        // Something else may have been put on the cell since, and that must stay.
        if (!is_portal(cell)) continue;
        const std::size_t at = index_of(cell);
        cells[at] = GroundTypes::is_passable(ground[at]) ? CELL_WALKABLE : CELL_TERRAIN_BLOCK;
    }
    // Follows the loop, which needs the old entries to find the cells to restore.
    portals.clear();
    // Raised here too, so the change shows even if the new list is empty.
    ++version;
    apply_portal_list(raw);
}
