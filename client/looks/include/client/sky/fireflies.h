// Fireflies over an area's dry ground: the same ones for everybody.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/world/area_grid.h"
#include "scene/visual.h"

namespace Fireflies {

struct Look {
    int cells_each = 26, most = 56;
    float size = 0.42f;  // in the world
    Colour colour{1, 0.86f, 0.45f};

    static Look read(const Value& row);
};

std::vector<glm::vec3> spots(const AreaGrid& grid, std::string_view area_key, int cells_each, int most);  // any thread

std::shared_ptr<ShaderMaterial> material(const Colour& colour);  // with its "strength", which begins at 0
std::unique_ptr<MeshSwarm> swarm(const std::vector<glm::vec3>& spots, std::string_view area_key, float size,
                                 std::shared_ptr<Material> material);

const std::shared_ptr<Texture>& dot();  // of all small lights

}  // namespace Fireflies
