// Small areas drawn as text, for tests.
#pragma once

#include <initializer_list>
#include <string_view>

#include "rules/world/area_grid.h"

// One letter for each cell:
//   .  grass        ~  deep water   o  hole       #  wall
//   +  high ground  w  shallows     ^  mountain   T  a tall thing
//   -  low ground   m  mud          l  lava       b  a low thing
//   s  sand         V  volcano      B  boulders   g  a mountain without a shape
//   /  ramp that rises from grass   \  ramp that rises from low ground   D  door
inline AreaGrid grid_of(std::initializer_list<std::string_view> rows) {
    AreaGrid grid(static_cast<int>(rows.begin()->size()), static_cast<int>(rows.size()));
    constexpr std::string_view LETTERS = "~o+w^-msVBgl/\\";
    constexpr int GROUNDS[] = {19, 0, 26, 7, 52, 10, 48, 57, 56, 15, 53, 30, 9, 61};
    int y = 0;
    for (const std::string_view row : rows) {
        for (int x = 0; x < grid.width; ++x) {
            const Cell cell{x, y};
            const char letter = row[static_cast<std::size_t>(x)];
            if (const auto ground = LETTERS.find(letter); ground != std::string_view::npos)
                grid.set_ground(cell, GROUNDS[ground]);
            if (letter == '#') grid.set_walkable(cell, false);
            if (letter == 'T' || letter == 'b') grid.set_soft_block(cell, letter == 'b');
            if (letter == 'D') grid.set_portal(cell, {});
        }
        ++y;
    }
    return grid;
}
