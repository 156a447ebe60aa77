// The measures of a head, on which faces are painted and hair and hats are set.
#pragma once

#include "scene/space.h"

namespace Head {

inline constexpr float DIAMETER = 0.44f;  // the unit in which pictures are placed on it
inline constexpr glm::vec3 RADII{0.3f, 0.262f, 0.272f};
inline constexpr float MIDDLE_Y = 1.578f;  // over the feet

}  // namespace Head
