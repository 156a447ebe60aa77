// How the ingredients of a spell stand in the room that its card has left: in as few rows as show them well.
#pragma once

#include <limits>
#include <string>
#include <vector>

#include <glm/vec2.hpp>

struct TileGrid {
    static constexpr float GAP = 3;
    static constexpr glm::vec2 MOST{72, 88};
    static constexpr float LEAST_HEIGHT = 56;
    static constexpr float UNBOUNDED = std::numeric_limits<float>::infinity();

    int per_row = 1, rows = 1;
    glm::vec2 tile{0};
    bool fits = false;       // else they are as small as may be, and still stand out
    float least_height = 0;  // of all ways that are narrow enough

    float height() const { return row_heights(rows, tile.y); }
    glm::vec2 place(int i) const;  // of one of them
    static float row_heights(int rows, float each) { return static_cast<float>(rows) * (each + GAP) - GAP; }

    static TileGrid of(int count, const glm::vec2& room, float least_width, float name_band);
};

// With names as large as they fit, beside what else a tile needs of its width.
struct TileChoice {
    float px = 0;
    TileGrid grid;

    static TileChoice of(const std::vector<std::string>& names, const glm::vec2& room, float beside = 0);
};
