// The pictures of all grounds in one texture: a ground's type is its column, its variant its row.
#pragma once

#include <memory>

#include "scene/texture.h"

namespace GroundAtlas {

inline constexpr int TILE = 128;  // pixels
inline constexpr int N = 8;       // tiles along a side

const std::shared_ptr<Texture>& atlas();  // made on the first call
Picture build_image();

}  // namespace GroundAtlas
