// Names where there is little room: of spells on their pages, and of elements on small tiles.
#pragma once

#include <string>
#include <vector>

#include "text/text_lines.h"

namespace FittedNames {

// In up to so many lines, each as wide as the room. A name that doesn't fit so stays on one.
std::string name_lines(const std::string& name, float room, const TextStyle& style, std::size_t most = 2);
// The largest in which it fits on one line, down to the least.
float name_px_for(const std::string& name, float room, TextStyle style, float least);

// --- Of elements, in up to two lines of the standard font ---

inline constexpr float TILE_NAME_PX = 11, TILE_NAME_MIN_PX = 10;
inline constexpr float NAME_INSET = 5;  // from either side of its tile

std::vector<std::string> names_of(const std::vector<int>& elements);
float name_band(float px);  // the height of two lines
float tile_min_width(const std::vector<std::string>& names, float px = TILE_NAME_PX, bool breaks = false);
std::string broken_name(const std::string& name);                     // where a long word may go on in the next line
std::string fit_name(const std::string& name, float room, float px);  // broken only if it must be

}  // namespace FittedNames
