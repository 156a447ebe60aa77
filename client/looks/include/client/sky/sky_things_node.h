// What the realm's sky brings, in the air: lights that hover about the player at night, falling stars, hail and
// lightning. What has landed is drawn with the area's other things.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/cell.h"
#include "scene/visual.h"

class SceneDrawer;

class SkyThingsNode final : public Node3D {
public:
    static constexpr double GLIDE_SEC = 1.8, GROW_SEC = 0.6, CAUGHT_SEC = 0.35;

    SkyThingsNode() : Node3D("SkyThings") {}

    std::function<glm::vec3(const Cell&)> ground_at = [](const Cell& cell) { return glm::vec3(cell.x, 0, cell.y); };
    std::function<std::optional<glm::vec3>()> body_at = [] { return std::optional<glm::vec3>(); };

    void set_lights(const Value& payload);  // all that there are now, and which the player caught
    void fall(const Value& payload);
    static void warm_up(SceneDrawer& drawer);

    struct Light {
        Handle<MeshNode> node;
        int kw = 0;
        Cell cell;
    };
    const std::map<std::string, Light>& lights() const { return _lights; }

private:
    glm::vec3 _spot_of(const std::string& id, int kw, const Cell& cell) const;
    void _add_light(const std::string& id, int kw, const Cell& cell);
    void _end_light(MeshNode& light, bool is_caught);

    MeshNode& _spark(const glm::vec3& at, float size, const Colour& colour);
    void _burst(const glm::vec3& at, float size, const Colour& colour, double seconds);
    void _fall_star(const Cell& cell, double seconds);
    void _fall_hail(const Cell& cell, const Value& stones, double seconds);
    void _fall_drop(const Cell& cell, const std::shared_ptr<Material>& material, double seconds);
    void _strike(const Cell& cell);
    void _flash();

    std::map<std::string, Light> _lights;
    Random _random = Random::from_entropy();
};
