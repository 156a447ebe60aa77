// The limbs of people, as meshes about their joints.
#pragma once

#include <array>
#include <string_view>

#include "scene/mesh.h"

struct PersonShapes {
    static constexpr float ARM_Y = 1.4f, SHOULDER_X = 0.17f;  // where arms begin, under the cape

    // A cut of dress, told from the others from afar.
    struct Cut {
        std::shared_ptr<Mesh> torso, skirt, arm_left, arm_right;
        std::shared_ptr<Mesh> lap;  // in place of the skirt, to sit
    };
    enum CutName { CAPE, TUNIC, ROBE };  // a coat with a cape, a short tunic with a scarf, a long robe
    std::array<Cut, 3> cuts;
    const Cut& cut_for(std::string_view seed) const;

    std::shared_ptr<Mesh> head;                       // to paint a face on
    std::shared_ptr<Mesh> plain_head, sleeping_head;  // with a face of its own
    std::shared_ptr<Mesh> leg_left, leg_right;
    std::shared_ptr<Mesh> bent_left, bent_right;  // to sit
    std::shared_ptr<Mesh> blanket;

    static const PersonShapes& get();
};
