// The limbs of people, as meshes about their joints.
#pragma once

#include "scene/mesh.h"

struct PersonShapes {
    std::shared_ptr<Mesh> head;        // to paint a face on
    std::shared_ptr<Mesh> plain_head;  // with a face of its own
    std::shared_ptr<Mesh> torso, skirt, arm_left, arm_right, leg_left, leg_right;

    static const PersonShapes& get();
};
