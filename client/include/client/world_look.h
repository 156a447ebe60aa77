// How players see every area's world: its light, and the lens.
#pragma once

#include "scene/camera.h"
#include "scene/view.h"

namespace WorldLook {

void add_sun(Node& world);
Camera& add_camera(Node& world);
void surround(View& view);  // with the sky, and its light

}  // namespace WorldLook
