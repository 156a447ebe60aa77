// Names that float in the world are drawn on a layer of their own, so that a camera can leave them out.
#pragma once

#include "scene/camera.h"
#include "scene/visual.h"

namespace WorldNames {

inline constexpr std::uint32_t LAYER = 1 << 19;

template <class T>
T& tag(T& label) {
    label.layers = LAYER;
    return label;
}

bool is_name(const Node& node);
void show_on(Camera* camera, bool on);
bool shown_on(const Camera* camera);

}  // namespace WorldNames
