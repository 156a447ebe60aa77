// How players see every area's world: its light, and the lens.
#pragma once

#include "scene/camera.h"
#include "scene/view.h"

namespace WorldLook {

inline constexpr float FOV_DEG = 75;  // of the lens, vertical

// The priority of what one sees through and doesn't glow: else it would shine at night.
inline constexpr int BEFORE_THE_HOUR = -110;

void add_sun(Node& world);
Camera& add_camera(Node& world);
void surround(View& view);  // with the sky, and its light

}  // namespace WorldLook
