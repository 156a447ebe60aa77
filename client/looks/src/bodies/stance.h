// How a person holds itself in one frame.
#pragma once

#include "humanoid_node.h"

struct HumanoidNode::Stance {
    // The model over the feet.
    glm::vec3 at{0};
    float lean = 0;  // forward
    float tall = 1;

    // Each limb about its joint: below 0 it reaches forward.
    float leg_left = 0, leg_right = 0;
    float arm_left = 0, arm_right = 0;
    float arms_in = 0;

    // The small things that make it look alive.
    float dip = 0, sway = 0, twist = 0;  // of the hips, and of what is above
    float head_down = 0, head_aside = 0;

    float name_down = 0;  // from where it floats over who stands
};
