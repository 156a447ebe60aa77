// Molten lava: the lakes in craters, the streaks down their flanks, the smoke above, and the glow of lava ground.
#pragma once

#include <cstdint>
#include <vector>

#include "client/ground/ground_heights.h"
#include "scene/visual.h"

struct LavaWork {
    struct Lake {
        Crater crater;
        float fill = 0;  // how deep the lava stands
        glm::vec3 pool{0};
    };
    std::vector<Lake> lakes;
    Surface lava;  // lakes and streaks of the whole area
};

namespace Lava {

// Pure; any thread.
LavaWork lava_work(const AreaGrid& grid, const LandformParts& parts);
// A copy of the floor wherever there is lava, without its banks; every three points a triangle. The `liquids` of the
// whole grid are packed by the first call that needs them, and serve all others.
std::vector<glm::vec3> lava_mark_triangles(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect,
                                           std::vector<std::uint8_t>& liquids);

// What glows in the dark; nothing when there is no lava.
void add_glow_marks(Node& parent, const std::vector<glm::vec3>& triangles);

}  // namespace Lava

// The lakes and streaks of all volcanoes, and the smoke above each.
class LavaLakes final : public Node3D {
public:
    LavaLakes();
    void show(const LavaWork& work);  // a lake that is there already goes on smoking

private:
    struct Smoke {
        glm::vec3 pool;
        Node* node;
    };
    MeshNode& _lava;
    std::vector<Smoke> _smoke;
};
