// The models of elements and other items: no two lie alike.
#pragma once

#include "core/random.h"
#include "scene/node_3d.h"

namespace ItemJitter {

inline constexpr std::string_view HOLDS_STILL = "tev_no_jitter";  // a mark on a model that must stay as it is

// Once, as it enters the scene.
void lay(Node3D& model, Random& chance);

}  // namespace ItemJitter
