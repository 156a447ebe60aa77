// The eight ways in a ring, clockwise as seen from above, beginning at the screen's right.
#pragma once

#include <array>
#include <string_view>

#include <glm/vec2.hpp>

namespace Octants {

inline constexpr int NONE = -1;  // no way: a stick at rest
inline constexpr std::array<std::string_view, 8> WORDS = {"east", "southeast", "south", "southwest",
                                                          "west", "northwest", "north", "northeast"};

constexpr int wrapped(int octant) { return (octant % 8 + 8) % 8; }
constexpr std::string_view word(int octant) {
    return octant == NONE ? std::string_view() : WORDS[static_cast<std::size_t>(wrapped(octant))];
}
int index_of(std::string_view word);  // NONE for any other word

// The way of an offset on the screen, whose y grows downward, in octants and their parts.
double exact(const glm::vec2& offset);
int nearest(double exact);

// On which side of the octant that is: 1 is clockwise, −1 the other.
int lean(double exact, int octant);

}  // namespace Octants
