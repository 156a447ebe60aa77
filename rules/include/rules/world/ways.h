// Who may walk from a cell to the next: the one rule for steps, for floods and for fields of ways.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

// What a step asks of a cell.
struct Foothold {
    static constexpr std::int8_t NO_LEVEL = AreaGrid::LEVEL_NONE;

    bool open = false;     // a body may stand there
    bool squeeze = false;  // a diagonal step may pass its corner
    // By way: of its middle, and of each side.
    std::array<std::int8_t, 5> levels{NO_LEVEL, NO_LEVEL, NO_LEVEL, NO_LEVEL, NO_LEVEL};

    static Foothold of(const AreaGrid& grid, const Cell& cell);
};

// One layer of a grid, as it was when this was made: for those who ask for many cells.
class Ways {
public:
    // Why there is no step.
    enum class Obstacle : std::uint8_t { NONE, CLOSED, CORNER, LEVEL };
    static Obstacle obstacle(const AreaGrid& grid, const Cell& from, Way way);
    static bool may_step(const AreaGrid& grid, const Cell& from, Way way) {
        return obstacle(grid, from, way) == Obstacle::NONE;
    }

    Ways(const AreaGrid& grid, int layer);

    // A place is a cell's number within a rim of closed cells: nobody has to look for the edge.
    int place_of(const Cell& cell) const { return (cell.y + 1) * _stride + cell.x + 1; }
    int next(int place, Way way) const { return place + _offsets[static_cast<std::size_t>(way)]; }
    std::size_t size() const { return _footholds.size(); }  // of all places, the rim among them

    bool is_open(int place) const { return _at(place).open; }
    bool may_step(int from, Way way) const;

private:
    const Foothold& _at(int place) const { return _footholds[static_cast<std::size_t>(place)]; }

    int _stride;
    std::array<int, 9> _offsets{};  // by way
    std::vector<Foothold> _footholds;
};
