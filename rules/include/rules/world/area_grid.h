// An area's cells: what is open, which ground lies where, how high it is, and where the doors are.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "rules/world/cell.h"

// A door to another place. A client is never told the area behind it.
struct Portal {
    std::string dest_area_id;
    Cell dest;
    std::string dest_special;  // "home_area" for the door home
    std::string dest_name;
    bool dest_tag = true;  // the game of tag goes on behind it
    bool dest_interior = false;
    std::string look;
    std::optional<Cell> arrival;  // where clients land behind it, when they are told
};

// Reading beside the grid is safe and gives fixed answers; writing there does nothing. A copy is whole: hand one
// to a worker, never the grid itself.
class AreaGrid {
public:
    enum CellCode : std::uint8_t {
        CELL_WALKABLE,
        CELL_WALL,
        CELL_PORTAL,
        CELL_SOFT_BLOCK,    // a thing stands here
        CELL_TERRAIN_BLOCK  // impassable ground: a mountain, a hole
    };
    enum RampDir : std::uint8_t { RAMP_NONE, RAMP_NORTH, RAMP_EAST, RAMP_SOUTH, RAMP_WEST };  // where it rises to

    static constexpr int LEVEL_NONE = 99;
    static constexpr Cell DEFAULT_SPAWN{1, 1, 0};
    static constexpr int MAX_SIDE = 1024;
    static constexpr int MAX_LAYERS = 8;

    explicit AreaGrid(int width = 1, int height = 1, int layers = 1);  // open plain grass
    static AreaGrid build_for_area(std::int64_t width, std::int64_t height, std::int64_t layers = 1);
    static AreaGrid build_test_map();
    static AreaGrid build_arena_map();
    static AreaGrid from_area_payload(const Value& payload);
    AreaGrid copy() const;  // counts its versions from 0

    int width, height, layers;

    // One entry for each cell, at index_of. Written by the operations below alone.
    std::vector<std::uint8_t> cells;   // CellCode
    std::vector<std::uint8_t> ground;  // kw
    std::vector<std::int8_t> levels;
    std::vector<std::uint8_t> ramp_dirs;  // RampDir
    std::vector<std::uint8_t> jump_over;  // 1 for a soft block that a jump passes over
    OrderedMap<Cell, Portal> portals;
    std::uint64_t version = 0;  // raised by every write

    std::size_t index_of(const Cell& cell) const {
        return (static_cast<std::size_t>(cell.layer) * static_cast<std::size_t>(height) +
                static_cast<std::size_t>(cell.y)) *
                   static_cast<std::size_t>(width) +
               static_cast<std::size_t>(cell.x);
    }
    bool in_bounds(const Cell& cell) const {
        return cell.x >= 0 && cell.y >= 0 && cell.layer >= 0 && cell.x < width && cell.y < height &&
               cell.layer < layers;
    }

    bool is_walkable(const Cell& cell) const { return _code_is(cell, 1U << CELL_WALKABLE | 1U << CELL_PORTAL); }
    bool permits_squeeze(const Cell& cell) const {  // a diagonal step may pass its corner
        return _code_is(cell, 1U << CELL_WALKABLE | 1U << CELL_PORTAL | 1U << CELL_SOFT_BLOCK);
    }
    bool can_jump_over(const Cell& cell) const;
    void set_walkable(const Cell& cell, bool walkable);  // else a wall; never opens a hole or a mountain
    void set_soft_block(const Cell& cell, bool low = false);

    int ground_at(const Cell& cell) const;
    bool has_ground(const Cell& cell) const { return in_bounds(cell) && ground[index_of(cell)] != 0; }
    bool is_hole(const Cell& cell) const;
    bool is_liquid(const Cell& cell) const;
    bool is_swim(const Cell& cell) const;
    bool is_lava(const Cell& cell) const;
    bool is_mountain(const Cell& cell) const;
    bool set_ground(const Cell& cell, std::int64_t kw);       // false when refused
    bool apply_ground(const std::vector<int>& values);        // all cells in order of index
    static std::vector<int> decode_ground(const Value& raw);  // empty when it is no list of numbers

    int level_at(const Cell& cell) const { return in_bounds(cell) ? levels[index_of(cell)] : 0; }
    RampDir ramp_dir_at(const Cell& cell) const {
        return in_bounds(cell) ? static_cast<RampDir>(ramp_dirs[index_of(cell)]) : RAMP_NONE;
    }
    static RampDir opposite_dir(RampDir dir);
    static RampDir dir_of_delta(const Step& step);
    int edge_level(const Cell& cell, RampDir dir) const;  // of the cell's side
    int flat_level(const Cell& cell) const {              // LEVEL_NONE for a ramp
        if (!in_bounds(cell)) return LEVEL_NONE;
        const std::size_t at = index_of(cell);
        return ramp_dirs[at] == RAMP_NONE ? levels[at] : LEVEL_NONE;
    }
    bool step_levels_meet(const Cell& from, const Step& step) const;

    void set_portal(const Cell& cell, Portal portal);
    bool is_portal(const Cell& cell) const { return _code_is(cell, 1U << CELL_PORTAL); }
    const Portal* get_portal(const Cell& cell) const;
    void apply_portal_list(const Value& raw);
    void replace_portals(const Value& raw);

private:
    bool _code_is(const Cell& cell, unsigned codes) const {
        return in_bounds(cell) && (codes >> cells[index_of(cell)] & 1U) != 0;
    }
    void _derive_ramp(const Cell& cell);
    void _lay(std::size_t at, int kw);
};
