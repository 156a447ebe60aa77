// A node with a place in the 3D world.
#pragma once

#include "scene/node.h"
#include "scene/space.h"

// Position, each angle and scale stay as they were written, since they are animated apart.
// Its place is counted from the nearest such node above it in the same world.
class Node3D : public Node {
public:
    explicit Node3D(std::string name = {}) : Node(Kind::SPATIAL, std::move(name)) {}

    const glm::vec3& position() const { return _position; }
    const glm::vec3& turn() const { return _turn; }  // radians; turned by Ry · Rx · Rz
    const glm::vec3& scale() const { return _scale; }
    void set_position(const glm::vec3& position);
    void set_turn(const glm::vec3& turn);
    void set_scale(const glm::vec3& scale);
    void set_scale(float scale) { set_scale(glm::vec3(scale)); }
    void set_yaw(float yaw) { set_turn({_turn.x, yaw, _turn.z}); }

    const glm::mat4& transform() const;        // in the parent
    void set_transform(const glm::mat4& to);   // a shear is kept until a part is written anew
    const glm::mat4& world_transform() const;  // also outside a scene: from the topmost node down
    void set_world_transform(const glm::mat4& to);
    glm::vec3 world_position() const { return glm::vec3(world_transform()[3]); }
    glm::vec3 to_world(const glm::vec3& point) const { return glm::vec3(world_transform() * glm::vec4(point, 1)); }
    glm::vec3 to_own(const glm::vec3& world_point) const;

    void look_at(const glm::vec3& world_point, const glm::vec3& up = {0, 1, 0});  // with its -z, as cameras do

    void move_under(Node& parent, bool keeps_place = true);

    // The box around all that is drawn here and below, in this node's own frame.
    Box bounds() const;
    virtual Box own_bounds() const { return {}; }

    // Changes whenever the world transform does.
    std::uint32_t world_version() const {
        world_transform();
        return _world_version;
    }

private:
    void _moved_over() override { _world_old = true; }
    const Node3D* _above() const;
    void _moved();
    void _world_moved();
    static void _world_moved_below(const Node& node);

    glm::vec3 _position{0};
    glm::vec3 _turn{0};
    glm::vec3 _scale{1};
    mutable glm::mat4 _transform{1};
    mutable glm::mat4 _world{1};
    mutable std::uint32_t _world_version = 1;
    mutable bool _transform_old = false;
    mutable bool _world_old = true;
};
