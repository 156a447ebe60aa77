// How high the camera must be to see a body over the mountains between them.
#pragma once

#include <cstdint>
#include <vector>

#include "client/ground/landforms.h"

class Overlook {
public:
    // Of a camera at `place`. Its own height, where nothing is in the way.
    float height_over(const AreaGrid& grid, const glm::vec3& feet, const glm::vec3& place);

private:
    void _survey(const AreaGrid& grid);

    std::vector<std::uint8_t> _ground;  // that was surveyed
    Landforms _landforms;
    float _highest = 0;
};
