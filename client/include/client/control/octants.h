// The eight ways in a ring, clockwise as seen from above, beginning at the screen's right.
#pragma once

#include <array>

#include <glm/vec2.hpp>

#include "rules/world/cell.h"

namespace Octants {

inline constexpr int NONE = -1;  // no way: a stick at rest
inline constexpr std::array<Way, 8> RING = {Way::EAST, Way::SOUTHEAST, Way::SOUTH, Way::SOUTHWEST,
                                            Way::WEST, Way::NORTHWEST, Way::NORTH, Way::NORTHEAST};

constexpr int wrapped(int octant) { return (octant % 8 + 8) % 8; }
constexpr Way way_at(int octant) {
    return octant == NONE ? Way::NONE : RING[static_cast<std::size_t>(wrapped(octant))];
}
int octant_of(Way way);

// The way of an offset on the screen, whose y grows downward, in octants and their parts.
double exact(const glm::vec2& offset);
int nearest(double exact);

double apart(double exact, double octant);  // around the ring, in −4 to 4

// On which side of the octant that is: 1 is clockwise, −1 the other.
int lean(double exact, int octant);

}  // namespace Octants
