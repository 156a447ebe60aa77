/*
 * Places nodes in space, with local and world matrices worked out when they are asked for. Setters
 * mark what is out of date, and world_transform brings the chain above up to date before its own
 * matrix. Plain nodes in between pass placement through, while a view cuts it off. The rule that
 * ties this together is that a node with a current world matrix has current ones above it, which
 * lets marking stop early.
 */
#include "scene/node_3d.h"

namespace {

// Both are placements: their last row is (0, 0, 0, 1).
glm::mat4 together(const glm::mat4& a, const glm::mat4& b) {
    // Leaving out the last row takes 36 multiplications instead of 64. The w parts still come out
    // as 0, 0, 0 and, from a[3], 1.
    const glm::vec4 &x = a[0], &y = a[1], &z = a[2];
    return {x * b[0].x + y * b[0].y + z * b[0].z, x * b[1].x + y * b[1].y + z * b[1].z,
            x * b[2].x + y * b[2].y + z * b[2].z, x * b[3].x + y * b[3].y + z * b[3].z + a[3]};
}

glm::mat4 undone(const glm::mat4& placement) { return glm::inverse(placement); }

}  // namespace

void Node3D::set_position(const glm::vec3& position) {
    if (position == _position) return;
    _position = position;
    // A move changes only the last column, so a current matrix is patched; an outdated one picks
    // up the position when it is rebuilt.
    if (!_transform_old) _transform[3] = glm::vec4(position, 1);
    _world_moved();
}

void Node3D::set_turn(const glm::vec3& turn) {
    if (turn == _turn) return;
    _turn = turn;
    _moved();
}

void Node3D::set_scale(const glm::vec3& scale) {
    if (scale == _scale) return;
    _scale = scale;
    _moved();
}

const glm::mat4& Node3D::transform() const {
    if (_transform_old) {
        _transform = placement(_position, _turn, _scale);
        _transform_old = false;
    }
    return _transform;
}

void Node3D::set_transform(const glm::mat4& to) {
    const Placement parts = Placement::of(to);
    _position = parts.position;
    _turn = parts.turn;
    _scale = parts.scale;
    // The matrix is kept as given, so a shear that position, turn and scale can't express lasts
    // until one of the setters forces a rebuild.
    _transform = to;
    _transform_old = false;
    _world_moved();
}

const glm::mat4& Node3D::world_transform() const {
    if (_world_old) {
        const Node3D* const above = _above();
        _world = above ? together(above->world_transform(), transform()) : transform();
        _world_old = false;
        // Counts recalculations, not moves: several moves between two reads raise it once.
        ++_world_version;
    }
    return _world;
}

void Node3D::set_world_transform(const glm::mat4& to) {
    const Node3D* const above = _above();
    set_transform(above ? together(undone(above->world_transform()), to) : to);
}

glm::vec3 Node3D::to_own(const glm::vec3& world_point) const {
    return glm::vec3(undone(world_transform()) * glm::vec4(world_point, 1));
}

void Node3D::look_at(const glm::vec3& world_point, const glm::vec3& up) {
    const glm::vec3 from = world_position();
    // The z axis points away from the target, so the node looks along its own -z.
    const glm::vec3 back = from - world_point;
    if (glm::dot(back, back) == 0) return;
    const glm::vec3 z = glm::normalize(back);
    glm::vec3 x = glm::cross(up, z);
    // When up runs along the line of sight, another direction has to stand in. Looking straight
    // down with up at (0, 1, 0), it is (0, 0, -1), which makes x (1, 0, 0).
    if (glm::dot(x, x) < 1e-12f) x = glm::cross(glm::vec3(0, 0, up.y > 0 ? -1 : 1), z);
    x = glm::normalize(x);
    // The matrix below is built without the node's scale and overwrites it, so it is saved here
    // and put back last.
    const glm::vec3 keeps = _scale;
    const glm::mat4 turned(glm::vec4(x, 0), glm::vec4(glm::cross(z, x), 0), glm::vec4(z, 0), glm::vec4(from, 1));
    set_world_transform(turned);
    set_scale(keeps);
}

void Node3D::move_under(Node& parent, bool keeps_place) {
    if (!keeps_place) return Node::move_under(parent);
    // Has to be read before the move, since afterwards it would follow from the new parent.
    const glm::mat4 world = world_transform();
    Node::move_under(parent);
    set_world_transform(world);
}

Box Node3D::bounds() const {
    Box all = own_bounds();
    // Takes boxes from world space into this node's own space, in which the result is given.
    const glm::mat4 here = undone(world_transform());
    walk([&](Node& node) {
        // What lies below a view is not part of this space, so it doesn't count.
        if (node._kind == Kind::VIEW) return false;
        if (node._kind == Kind::SPATIAL) {
            const auto& placed = static_cast<const Node3D&>(node);
            const Box own = placed.own_bounds();
            if (!own.empty()) all.add(own.moved(together(here, placed.world_transform())));
        }
        return true;
    });
    return all;
}

const Node3D* Node3D::_above() const {
    for (const Node* node = parent(); node && node->_kind != Kind::VIEW; node = node->parent())
        if (node->_kind == Kind::SPATIAL) return static_cast<const Node3D*>(node);
    return nullptr;
}

void Node3D::_moved() {
    _transform_old = true;
    _world_moved();
}

// Below a node whose world transform is out of date, all others are too.
void Node3D::_world_moved() {
    if (_world_old) return;
    // Set before going down, and cleared again by world_transform after it has seen to the nodes
    // above.
    _world_old = true;
    _world_moved_below(*this);
}

void Node3D::_world_moved_below(const Node& node) {
    for (const auto& child : node.children()) {
        // A plain child has no matrix to mark, so the search goes on through it; a view ends it.
        if (child->_kind == Kind::SPATIAL)
            static_cast<Node3D&>(*child)._world_moved();
        else if (child->_kind == Kind::PLAIN)
            _world_moved_below(*child);
    }
}
