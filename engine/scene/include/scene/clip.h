// Clips: recorded motions of bones, found by the bones' names, so that bodies of other models can play them too.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "scene/rig.h"

struct Clip {
    // One part of one bone's place over time.
    struct Track {
        enum What : unsigned char { POSITION, TURN, SCALE };
        std::string bone;
        What what = TURN;
        bool steps = false;  // else it runs evenly from each value to the next
        std::vector<float> times;
        std::vector<glm::vec4> values;  // a turn as x, y, z, w

        // `near` remembers where it was found, for the next time.
        glm::vec4 at(float time, std::uint32_t& near) const;
    };

    std::string name;
    float length = 0;  // in seconds
    std::vector<Track> tracks;

    // Without playing it: how a bone is turned in its parent, if the clip turns it.
    std::optional<glm::quat> turn_of(std::string_view bone, float time) const;
};

using ClipLibrary = std::vector<std::shared_ptr<const Clip>>;
