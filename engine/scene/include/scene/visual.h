// What can be seen in the 3D world: a mesh at a place, or at many.
#pragma once

#include <memory>
#include <vector>

#include "scene/material.h"
#include "scene/mesh.h"
#include "scene/node_3d.h"

// A skinned mesh asks its skeleton for its bones. They go from the mesh's own frame to the skeleton's.
class BonePose {
public:
    virtual const std::vector<glm::mat4>& bone_matrices() const = 0;

    // For the renderer: where they lie in what it gathers, since several meshes may hang on them.
    mutable std::uint64_t gathered_in = 0;
    mutable std::uint32_t gathered_at = 0;

protected:
    ~BonePose() = default;
};

// One place of a mesh that is drawn at many.
struct MeshCopy {
    glm::vec4 rows[3] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};  // of its transform
    glm::vec4 colour{1};                                             // in linear light
    glm::vec4 custom{0};
};

class Visual : public Node3D {
public:
    using Node3D::Node3D;
    ~Visual() override;

    std::uint32_t layers = 1;  // a camera draws what shares one with it
    Colour tint;               // multiplies; with an alpha below 1 a solid surface is blended too
    // Below 1 a solid surface is a sieve, and in the window a veil: nothing need be sorted, and its inside stays
    // hidden. It leaves no marks in the stencil then.
    float density = 1;
    Colour flash{1, 1, 1, 0};  // covers the surface by its alpha
    glm::vec4 custom{0};       // four free numbers for a shader of our own, which nodes of one material don't share

    const std::shared_ptr<Mesh>& mesh() const { return _mesh; }
    void set_mesh(std::shared_ptr<Mesh> mesh);

    // Of three the last that is set is drawn: the mesh's own, a surface's override, the whole node's.
    void set_surface_material(std::size_t surface, std::shared_ptr<Material> material);
    std::shared_ptr<Material> surface_material(std::size_t surface) const;
    void set_material(std::shared_ptr<Material> material) { _material = std::move(material); }
    const std::shared_ptr<Material>& material() const { return _material; }
    Material* drawn_material(std::size_t surface) const;
    // Draws the whole mesh a second time, over itself.
    void set_overlay(std::shared_ptr<Material> overlay) { _overlay = std::move(overlay); }
    const std::shared_ptr<Material>& overlay() const { return _overlay; }

    // The mesh's box, widened or given by hand.
    Box own_bounds() const override;
    void widen_bounds(float by) { _widened = by, ++_bounds_version; }
    void set_bounds(const Box& given) { _given = given, ++_bounds_version; }

    BonePose* pose = nullptr;  // set by the skeleton that the mesh stands under

    // --- For the renderer ---
    const Box& world_bounds() const;
    const glm::mat4& drawn_at() const;
    bool is_swarm() const { return _swarm; }
    const std::vector<MeshCopy>* copies_of_frame() const { return _copies; }  // they change with every frame

protected:
    Visual(std::string name, bool swarm) : Node3D(std::move(name)), _swarm(swarm) {}
    void _bounds_changed() { ++_bounds_version; }
    const Box& _given_bounds() const { return _given; }
    virtual Box _drawn_bounds() const { return own_bounds(); }
    void _draw_many(const std::vector<MeshCopy>& copies) { _copies = &copies; }
    void _draw_in_world(bool on) { _in_world = on; }  // its places are the world's, wherever the node goes

private:
    void _world_changed(View* was) override;
    void _unlist(View& from);

    std::shared_ptr<Mesh> _mesh;
    std::shared_ptr<Material> _material;
    std::shared_ptr<Material> _overlay;
    std::vector<std::shared_ptr<Material>> _surface_materials;
    Box _given;
    float _widened = 0;
    std::uint32_t _bounds_version = 1;
    mutable Box _world_bounds;
    mutable std::uint32_t _bounds_at = 0;
    mutable std::uint64_t _bounds_of = 0;
    const std::vector<MeshCopy>* _copies = nullptr;
    bool _swarm = false;
    bool _in_world = false;
    std::size_t _listed = 0;  // where, in its view's list
};

namespace Drive {

Driven<float> alpha(Visual& visual);  // of its tint

}  // namespace Drive

class MeshNode : public Visual {
public:
    explicit MeshNode(std::string name = {}) : Visual(std::move(name)) {}
    explicit MeshNode(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material = nullptr) {
        set_mesh(std::move(mesh));
        set_material(std::move(material));
    }
};

// One mesh at a fixed number of places, drawn in one call. Any value of any place can be rewritten alone.
class MeshSwarm : public Visual {
public:
    MeshSwarm(std::shared_ptr<Mesh> mesh, std::size_t count, std::shared_ptr<Material> material = nullptr);

    std::size_t count() const { return _copies.size(); }
    void place(std::size_t i, const glm::mat4& transform);  // a scale of 0 shows nothing of it
    void place(std::size_t i, const glm::vec3& position, float scale = 1);
    void set_colour(std::size_t i, const Colour& colour);
    void set_custom(std::size_t i, const glm::vec4& numbers);
    glm::mat4 placed(std::size_t i) const;
    const glm::vec4& custom(std::size_t i) const { return _copies[i].custom; }

    Box own_bounds() const override;

    // --- For the renderer ---
    const std::vector<MeshCopy>& copies() const { return _copies; }
    struct Changed {
        std::size_t from = 0, to = 0;
    };
    Changed take_changed() const;
    mutable OnDevice::Slot device;

private:
    void _change(std::size_t i, bool moved);

    std::vector<MeshCopy> _copies;
    mutable Changed _changed;
    mutable Box _box;
    mutable bool _box_old = true;
};
