// Benches to work at: the carpenter's, and the hero's, on which a small island lies.
#pragma once

#include "scene/node_3d.h"

namespace Workbench {

inline constexpr float TOP_Y = 1.24f;
float turn_of(const glm::vec3& place);  // of a shaving there, from 0 to 1

}  // namespace Workbench

class HeroBench final : public Node3D {
public:
    HeroBench();
};
