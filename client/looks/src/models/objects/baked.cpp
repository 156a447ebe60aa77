// Files of simple coloured shapes, drawn as one mesh in their colours.
#include <map>

#include "objects.h"
#include "scene/mesh_builder.h"
#include "scene/model.h"

namespace {

constexpr float ROUGHNESS = 0.85f;

// Where a file was made with other means, its shapes may have no colour of their own.
Colour colour_of(const MeshNode& part) {
    // The cast gives null for another kind of material as well as for none, and the shape then
    // takes the default Colour.
    const auto* const paint = dynamic_cast<const PlainMaterial*>(part.drawn_material(0));
    return paint ? paint->colour : Colour();
}

}  // namespace

// Writes the corners of each part's first surface out one by one, moved to the part's place, and
// merges them at the end. Parts without a mesh or without surfaces are passed over, and further
// surfaces are not read.
std::shared_ptr<Mesh> Objects::bake(const std::vector<MeshNode*>& parts) {
    MeshBuilder on;
    for (const MeshNode* part : parts) {
        if (!part->mesh() || part->mesh()->surfaces().empty()) continue;
        const Surface& shape = part->mesh()->surfaces().front();
        const glm::mat4& place = part->transform();
        const glm::mat3 normals = normal_matrix(place);
        on.set_colour(colour_of(*part));
        for (std::size_t i = 0; i < shape.corner_count(); ++i) {
            const std::uint32_t corner = shape.corner(i);
            // A scale in the part's transform can change the length of the normal, so it is made
            // one long again.
            on.set_normal(glm::normalize(normals * shape.normals[corner]));
            on.add_corner(place * glm::vec4(shape.positions[corner], 1));
        }
    }
    Surface baked = on.take();
    merge_corners(baked);
    return Mesh::make(std::move(baked));
}

std::unique_ptr<Node3D> Objects::baked(const std::string& path) {
    static std::map<std::string, std::shared_ptr<Mesh>> known;
    std::unique_ptr<Node3D> model = ModelShelf::make(path);
    if (!model) return nullptr;
    std::vector<MeshNode*> parts;
    for (const auto& child : model->children())
        if (auto* const part = dynamic_cast<MeshNode*>(child.get())) parts.push_back(part);
    // Only direct children were gathered. A model with none of them goes back as it was made,
    // before the map gets an entry for it.
    if (parts.empty()) return model;
    // A reference into the map, null at the first call for a path, so that the baked mesh is kept
    // for later calls.
    std::shared_ptr<Mesh>& mesh = known[path];
    if (!mesh) mesh = bake(parts);
    // Baking reads the parts' meshes and materials, so they must not be freed before it.
    for (MeshNode* part : parts) part->free_now();
    add({{"Body", mesh, painted(ROUGHNESS)}}, *model);
    model->child("Body")->move_to_place(0);
    return model;
}
