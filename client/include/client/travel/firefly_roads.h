// Roads of glowing dots: from each door that leads outside, along the way that the ball of light will fly.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "client/travel/neighbour_islands.h"

class FireflyRoads final : public Node3D {
public:
    static constexpr int DOTS = 12;  // however long the road is

    struct Door {
        glm::vec3 feet{0};  // where one stands in it
        WayOut way;
    };

    FireflyRoads();

    void lay(const std::vector<Door>& doors, const NeighbourIslands& islands);
    void clear();
    void shift(const glm::vec3& by) { set_position(position() + by); }
    void set_glow(float glow);                            // as the hour has it
    void light_up(const std::optional<glm::vec3>& ball);  // around it, also by day

    std::size_t dot_count() const { return _dots ? _dots->count() : 0; }
    static std::vector<glm::vec3> road_points(const glm::vec3& from, const glm::vec3& to, int count = DOTS);

protected:
    void on_shown(bool shown) override;  // their light comes by and by

private:
    void _show();

    std::shared_ptr<ShaderMaterial> _paint;
    Handle<MeshSwarm> _dots;
    float _glow = 1;
    float _awake = 1;  // of it
    bool _is_lit = false;
};
