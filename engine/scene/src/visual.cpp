/*
 * Lists visuals with their view, chooses their materials, caches their bounds in the world, and
 * keeps swarms of copies of one mesh. Each listed visual knows its index in the view's list, which
 * makes leaving it quick. Bounds are computed anew when a version number differs from the one
 * remembered. MeshSwarm gathers its edits in one range, which take_changed hands over and empties.
 */
#include "scene/visual.h"

#include <algorithm>

#include "scene/linear.h"
#include "scene/view.h"

Visual::~Visual() {
    if (view()) _unlist(*view());
}

void Visual::_unlist(View& from) {
    auto& all = from._visuals;
    // The last one moves into the gap, so the list's order isn't kept: taking A from A, B, C
    // leaves C, B. It has to learn its new index first; for the last one itself this changes
    // nothing.
    all.back()->_listed = _listed;
    all[_listed] = all.back();
    all.pop_back();
}

void Visual::_world_changed(View* was) {
    if (was) _unlist(*was);
    if (!view()) return;
    _listed = view()->_visuals.size();
    view()->_visuals.push_back(this);
}

void Visual::set_mesh(std::shared_ptr<Mesh> mesh) {
    _mesh = std::move(mesh);
    _bounds_changed();
}

void Visual::set_surface_material(std::size_t surface, std::shared_ptr<Material> material) {
    if (surface >= _surface_materials.size()) {
        // A missing entry already means no material, so the list needn't grow for one.
        if (!material) return;
        _surface_materials.resize(surface + 1);
    }
    _surface_materials[surface] = std::move(material);
}

std::shared_ptr<Material> Visual::surface_material(std::size_t surface) const {
    return surface < _surface_materials.size() ? _surface_materials[surface] : nullptr;
}

Material* Visual::drawn_material(std::size_t surface) const {
    // The material of the whole visual goes first, then the one set for the surface, then the
    // mesh's own. Null when there is none.
    if (_material) return _material.get();
    if (surface < _surface_materials.size() && _surface_materials[surface]) return _surface_materials[surface].get();
    return _mesh && surface < _mesh->surfaces().size() ? _mesh->surfaces()[surface].material.get() : nullptr;
}

Box Visual::own_bounds() const {
    // Bounds that were given are taken as they are, without widening.
    if (!_given.empty()) return _given;
    return _mesh ? _mesh->bounds().widened(_widened) : Box();
}

const Box& Visual::world_bounds() const {
    const std::uint32_t at = world_version();
    // Two versions share one number, the visual's in the upper half and the mesh's in the lower,
    // so a change of either shows in one comparison.
    const std::uint64_t of = static_cast<std::uint64_t>(_bounds_version) << 32 | (_mesh ? _mesh->bounds_version() : 0);
    if (at != _bounds_at || of != _bounds_of) {
        const Box box = _drawn_bounds();
        const glm::vec3 size = box.size();
        // A posed mesh leaves its resting box: one of 1 by 2 by 1 is widened by 1.
        const float reach = pose ? std::max({size.x, size.y, size.z}) / 2 : 0;  // its limbs, and where it falls
        _world_bounds = box.widened(reach).moved(drawn_at());
        _bounds_at = at;
        _bounds_of = of;
    }
    return _world_bounds;
}

const glm::mat4& Visual::drawn_at() const {
    static const glm::mat4 world(1);
    return _in_world ? world : world_transform();
}

namespace Drive {

Driven<float> alpha(Visual& visual) {
    return {[&visual] { return visual.tint.a; }, [&visual](float to) { visual.tint.a = to; },
            static_cast<const Lifetime&>(visual).watch()};
}

}  // namespace Drive

// --- Many at once ---

MeshSwarm::MeshSwarm(std::shared_ptr<Mesh> mesh, std::size_t count, std::shared_ptr<Material> material)
    : Visual({}, true), _copies(count), _changed{0, count} {
    set_mesh(std::move(mesh));
    set_material(std::move(material));
}

void MeshSwarm::_change(std::size_t i, bool moved) {
    // An empty range has equal ends. Otherwise it stretches to the new copy: 3 and then 7 give 3
    // up to 8, with the untouched ones between.
    _changed = _changed.from == _changed.to ? Changed{i, i + 1}
                                            : Changed{std::min(_changed.from, i), std::max(_changed.to, i + 1)};
    // Colours and custom numbers don't move anything, so the box is kept.
    if (!moved) return;
    _box_old = true;
    _bounds_changed();
}

void MeshSwarm::place(std::size_t i, const glm::mat4& transform) {
    // Stored by rows, and without the fourth, which is 0, 0, 0, 1 for such transforms; placed puts
    // it back.
    for (int row = 0; row < 3; ++row)
        _copies[i].rows[row] = {transform[0][row], transform[1][row], transform[2][row], transform[3][row]};
    _change(i, true);
}

void MeshSwarm::place(std::size_t i, const glm::vec3& position, float scale) {
    place(i, placement(position, glm::vec3(0), glm::vec3(scale)));
}

void MeshSwarm::set_colour(std::size_t i, const Colour& colour) {
    _copies[i].colour = to_linear(colour);
    _change(i, false);
}

void MeshSwarm::set_custom(std::size_t i, const glm::vec4& numbers) {
    _copies[i].custom = numbers;
    _change(i, false);
}

glm::mat4 MeshSwarm::placed(std::size_t i) const {
    glm::mat4 at(1);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column) at[column][row] = _copies[i].rows[row][column];
    return at;
}

Box MeshSwarm::own_bounds() const {
    if (const Box given = _given_bounds(); !given.empty() || !mesh()) return given;
    // Walking through all copies waits until the box is asked for, so many moves in a row cost one
    // walk.
    if (_box_old) {
        _box = Box();
        for (std::size_t i = 0; i < _copies.size(); ++i) _box.add(mesh()->bounds().moved(placed(i)));
        _box_old = false;
    }
    return _box;
}

MeshSwarm::Changed MeshSwarm::take_changed() const { return std::exchange(_changed, Changed{}); }
