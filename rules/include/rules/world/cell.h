// Where things are: cells, the way from one to another, and what lies between.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <ostream>
#include <string_view>
#include <unordered_set>

// A way over cells: x grows to the east, y to the south.
struct Step {
    int dx = 0, dy = 0;

    constexpr bool diagonal() const { return dx != 0 && dy != 0; }
    constexpr Step operator-() const { return {-dx, -dy}; }
    constexpr Step operator*(int times) const { return {dx * times, dy * times}; }
    friend constexpr bool operator==(const Step&, const Step&) = default;
};

// The ways that a step can lead. Many rules settle their ties by this order.
enum class Way : std::uint8_t { NONE, NORTH, SOUTH, EAST, WEST, NORTHEAST, NORTHWEST, SOUTHEAST, SOUTHWEST };
inline constexpr std::array<Way, 8> WAYS = {Way::NORTH,     Way::SOUTH,     Way::EAST,      Way::WEST,
                                            Way::NORTHEAST, Way::NORTHWEST, Way::SOUTHEAST, Way::SOUTHWEST};

constexpr Step step_of(Way way) {
    constexpr std::array<Step, 9> STEPS = {
        {{0, 0}, {0, -1}, {0, 1}, {1, 0}, {-1, 0}, {1, -1}, {-1, -1}, {1, 1}, {-1, 1}}};
    return STEPS[static_cast<std::size_t>(way)];
}
constexpr Way way_of(const Step& step) {  // none when it leads nowhere, or farther
    for (const Way way : WAYS)
        if (step_of(way) == step) return way;
    return Way::NONE;
}

// On the wire and in files: "north", and nothing for none.
constexpr std::string_view word_of(Way way) {
    constexpr std::array<std::string_view, 9> WORDS = {"",          "north",     "south",     "east",     "west",
                                                       "northeast", "northwest", "southeast", "southwest"};
    return WORDS[static_cast<std::size_t>(way)];
}
constexpr Way way_named(std::string_view word) {  // none for any other word
    for (const Way way : WAYS)
        if (word_of(way) == word) return way;
    return Way::NONE;
}
inline std::ostream& operator<<(std::ostream& out, Way way) { return out << word_of(way); }

struct Cell {
    int x = 0, y = 0, layer = 0;

    constexpr Cell() = default;
    constexpr Cell(int column, int row, int storey = 0) : x(column), y(row), layer(storey) {}

    constexpr Cell operator+(const Step& step) const { return {x + step.dx, y + step.dy, layer}; }
    constexpr Cell operator-(const Step& step) const { return {x - step.dx, y - step.dy, layer}; }
    constexpr Step operator-(const Cell& from) const { return {x - from.x, y - from.y}; }
    constexpr bool same_spot(const Cell& other) const { return x == other.x && y == other.y; }  // on any layer
    friend constexpr bool operator==(const Cell&, const Cell&) = default;
    friend std::ostream& operator<<(std::ostream& out, const Cell& cell) {
        return out << '(' << cell.x << ", " << cell.y << ", " << cell.layer << ')';
    }
};

template <>
struct std::hash<Cell> {
    std::size_t operator()(const Cell& cell) const noexcept {
        const std::uint64_t x = static_cast<std::uint32_t>(cell.x), y = static_cast<std::uint32_t>(cell.y);
        std::uint64_t mixed = (y << 32 | x) + static_cast<std::uint64_t>(cell.layer) * 0x9e3779b97f4a7c15ULL;
        mixed = (mixed ^ mixed >> 31) * 0xbf58476d1ce4e5b9ULL;
        return static_cast<std::size_t>(mixed ^ mixed >> 29);
    }
};

using CellSet = std::unordered_set<Cell>;

// Steps that a body needs over open ground; layers are not looked at.
constexpr int chebyshev(const Cell& a, const Cell& b) {
    const int dx = a.x < b.x ? b.x - a.x : a.x - b.x, dy = a.y < b.y ? b.y - a.y : a.y - b.y;
    return dx > dy ? dx : dy;
}

// What a thing covers, in cells along x and along y.
struct Footprint {
    int width = 1, depth = 1;
    friend constexpr bool operator==(const Footprint&, const Footprint&) = default;
};

struct CellRect {
    int x = 0, y = 0, width = 0, height = 0;

    constexpr bool holds(const Cell& cell) const {
        return cell.x >= x && cell.y >= y && std::int64_t{cell.x} - x < width && std::int64_t{cell.y} - y < height;
    }
    friend constexpr bool operator==(const CellRect&, const CellRect&) = default;
};

// A place between cells, in cells.
struct Offset {
    double x = 0, y = 0;
    friend constexpr bool operator==(const Offset&, const Offset&) = default;
};
