// Hair in the round, from its picture alone: what one sees from the front is the picture, and the rest swells out of
// its outline like a cushion.
#pragma once

#include "scene/material.h"
#include "scene/mesh.h"

struct HairShape {
    std::shared_ptr<Mesh> mesh;  // about the picture's middle
    std::shared_ptr<Material> material;
    std::shared_ptr<Material> rim;  // around whom the player has chosen

    // `rect` is the picture's place on the head: its middle and its size, in head diameters.
    static HairShape make(const Picture& picture, const glm::vec4& rect);
};
