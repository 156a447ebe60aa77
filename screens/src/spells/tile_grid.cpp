/*
 * Works out how many tiles stand beside each other and how large they are. TileGrid::of() tries
 * the possible rows for one least width, and TileChoice::of() calls it for several letter sizes
 * and keeps the best.
 */
#include "screens/spells/tile_grid.h"

#include <algorithm>
#include <cmath>

#include "screens/spells/fitted_names.h"

glm::vec2 TileGrid::place(int i) const {
    return {static_cast<float>(i % per_row) * (tile.x + GAP), static_cast<float>(i / per_row) * (tile.y + GAP)};
}

TileGrid TileGrid::of(int count, const glm::vec2& room, float least_width, float name_band) {
    constexpr float PICTURE_SHAPE = 1.15f;  // its width by its height
    constexpr float CLEARLY = 1.1f;         // more rows must show that much more
    count = std::max(count, 1);
    // Division rounded up: 5 tiles in 2 parts give 3.
    const auto in = [count](int parts) { return (count + parts - 1) / parts; };
    TileGrid best;
    float best_picture = 0, least_height = UNBOUNDED;
    for (int rows = 1; rows <= count; ++rows) {
        const int per_row = in(rows);
        // Skips row counts that would leave rows empty: 5 tiles in 4 rows make 2 a row, which fill
        // only 3.
        if (in(per_row) != rows) continue;
        const auto across = static_cast<float>(per_row), down = static_cast<float>(rows);
        const float width = std::floor(std::min((room.x - GAP * (across - 1)) / across, MOST.x));
        if (width < least_width) continue;
        // Noted before the height is checked, so the caller learns the least height even if the
        // room is too low.
        least_height = std::min(least_height, row_heights(rows, LEAST_HEIGHT));
        const float height = std::floor(std::min((room.y - GAP * (down - 1)) / down, MOST.y));
        if (height < LEAST_HEIGHT) continue;
        const float picture = std::min(width - 2, (height - name_band) * PICTURE_SHAPE);
        // After a picture of 40, more rows have to show one above 44.
        if (best.fits && picture <= CLEARLY * best_picture) continue;
        best = {per_row, rows, {width, height}, true};
        best_picture = picture;
    }
    // Nothing fitted, so the tiles get their least size and may pass the room; fits stays false.
    if (!best.fits) {
        const float width = std::max(least_width, 1.0f);
        const int per_row = std::clamp(static_cast<int>((room.x + GAP) / (width + GAP)), 1, count);
        best = {per_row, in(per_row), {width, LEAST_HEIGHT}, false};
    }
    best.least_height = least_height < UNBOUNDED ? least_height : best.height();
    return best;
}

TileChoice TileChoice::of(const std::vector<std::string>& names, const glm::vec2& room, float beside) {
    using namespace FittedNames;
    TileChoice best;
    // Whole names come before broken ones and large letters before small. A later try wins only
    // with fewer rows, and with unbounded height the first that fits is taken.
    for (const bool breaks : {false, true})
        for (const float px : {TILE_NAME_PX, TILE_NAME_MIN_PX}) {
            const TileGrid grid = TileGrid::of(static_cast<int>(names.size()), room,
                                               tile_min_width(names, px, breaks) + beside, name_band(px));
            if (grid.fits && (!best.grid.fits || grid.rows < best.grid.rows)) best = {px, grid};
            if (best.grid.fits && room.y == TileGrid::UNBOUNDED) return best;
            if (!best.grid.fits) best = {px, grid};
        }
    return best;
}
