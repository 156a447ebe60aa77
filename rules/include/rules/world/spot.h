// A place on the map, whatever the layer: what is kept by spots is asked with cells of any layer.
#pragma once

#include <cstddef>
#include <functional>
#include <unordered_set>

#include "rules/world/cell.h"

struct Spot {
    int x = 0, y = 0;

    constexpr Spot(int column, int row) : x(column), y(row) {}
    constexpr Spot(const Cell& cell) : x(cell.x), y(cell.y) {}
    constexpr Cell on(int layer) const { return {x, y, layer}; }
    friend constexpr bool operator==(const Spot&, const Spot&) = default;
};

template <>
struct std::hash<Spot> {
    std::size_t operator()(const Spot& spot) const noexcept { return std::hash<Cell>()({spot.x, spot.y}); }
};

using SpotSet = std::unordered_set<Spot>;
