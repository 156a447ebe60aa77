// Bands of light through points: bolts and trails. Each is two flat strips, crossed, so that it is seen from every
// side.
#pragma once

#include <vector>

#include "client/effects/pieces.h"
#include "scene/mesh.h"

class Ribbon {
public:
    enum class End : std::uint8_t { BLUNT, POINTED };

    Ribbon& run(const std::vector<glm::vec3>& through, float width, End end = End::BLUNT);
    Piece piece(const Colour& colour) const;  // all that have run, as one

private:
    Surface _strips;
};
