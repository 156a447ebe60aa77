// What a camera shows: from where it looks at what, through which lens.
#pragma once

#include <limits>

#include "client/world_look.h"
#include "scene/space.h"

struct CameraPose {
    static constexpr double AT_ONCE = std::numeric_limits<double>::infinity();

    glm::vec3 focus{0};
    glm::vec3 place{0};
    float fov = glm::radians(WorldLook::FOV_DEG);
    glm::vec2 off_centre{0};  // see `Camera`
    double haste = 6;         // the share of the way there that a camera makes in each second

    // Part of the way to another: around what it looks at, never over its head.
    CameraPose toward(const CameraPose& other, float share) const;
};
