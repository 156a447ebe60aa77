// The models of things that are built to told measures.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "scene/visual.h"

namespace Objects {

// Their meshes are built once, on any thread, by whoever asks for them first.
struct Piece {
    const char* name;  // of its node
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> paint;
    glm::vec3 at{0};
};
using Pieces = std::vector<Piece>;

void add(const Pieces& pieces, Node3D& to);
std::span<const Pieces& (*const)()> all();

// --- What they are painted with: each takes the colours of the corners ---
std::shared_ptr<Material> painted(float roughness, float metallic = 0);
inline std::shared_ptr<Material> matt() { return painted(0.95f); }  // wood, stone and leaves
const std::shared_ptr<Material>& shining();                         // by itself, at night too

// Light in the air, which is no part of the thing itself.
void add_glow(Node3D& to, const char* name, const std::shared_ptr<PlainMaterial>& paint, const glm::vec2& size,
              const glm::vec3& at);

// A file of simple coloured shapes as one mesh; what else is in it stays as it is.
std::unique_ptr<Node3D> baked(const std::string& path);
std::shared_ptr<Mesh> bake(const std::vector<MeshNode*>& parts);

const Pieces& bushberry_bush();
const Pieces& heart_leaf_bush();
const Pieces& lily_pad();
const Pieces& frogspawn();
const Pieces& campfire();
const Pieces& crumbling_outcrop();
const Pieces& ingredient_patch();
const Pieces& pigeon_roost();
const Pieces& moon_well();
void add_water_glow(Node3D& well);
const Pieces& table();
const Pieces& signpost();

}  // namespace Objects
