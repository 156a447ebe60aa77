/*
 * Turns lists of named, painted and placed meshes into nodes under a parent, and hands out the
 * paints and glow cards that go with them. add() makes one node for each Piece. painted() gives
 * equal finishes the same material, so a change made to one shows on whatever else uses it.
 */
#include "objects.h"

#include <map>
#include <mutex>

#include "client/ground/ground_look.h"
#include "scene/shapes.h"

void Objects::add(const Pieces& pieces, Node3D& to) {
    for (const Piece& piece : pieces) {
        MeshNode& node = to.make<MeshNode>(piece.mesh);
        node.set_name(piece.name);
        node.set_surface_material(0, piece.paint);
        node.set_position(piece.at);
    }
}

void Objects::add_glow(Node3D& to, const char* name, const std::shared_ptr<PlainMaterial>& paint, const glm::vec2& size,
                       const glm::vec3& at) {
    constexpr int TOGETHER = 5;  // so that all lights of a kind go out in one call
    static const auto card = Shapes::quad({1, 1});
    // Set on the caller's own material, so it holds for whatever else that paint covers.
    paint->priority = TOGETHER;
    MeshNode& glow = to.make<MeshNode>(card, paint);
    glow.set_name(name);
    // The card measures one by one, so its scale is its size.
    glow.set_scale({size.x, size.y, 1});
    glow.set_position(at);
}

std::span<const Objects::Pieces& (*const)()> Objects::all() {
    static constexpr const Pieces& (*const ALL[])() = {
        bushberry_bush,   heart_leaf_bush, lily_pad,  frogspawn, campfire, crumbling_outcrop,
        ingredient_patch, pigeon_roost,    moon_well, signpost,  table};
    return ALL;
}

// Asked for on worker threads, too.
std::shared_ptr<Material> Objects::painted(float roughness, float metallic) {
    static const auto shader = Shader::load("shaders/scenery.glsl", Shader::Kind::LIT);
    static std::mutex one_at_a_time;
    static std::map<std::pair<float, float>, std::shared_ptr<ShaderMaterial>> known;
    // Held through both the search and the making, so two threads can't fill one entry or grow the
    // map at once.
    const std::lock_guard lock(one_at_a_time);
    std::shared_ptr<ShaderMaterial>& paint = known[{roughness, metallic}];
    if (!paint) {
        paint = std::make_shared<ShaderMaterial>(shader);
        // The shader takes the reverse of roughness: matt() with 0.95 gives a shine of 0.05.
        paint->values.set("shine", 1 - roughness);
        paint->values.set("metal", metallic);
    }
    return paint;
}

const std::shared_ptr<Material>& Objects::shining() {
    static const std::shared_ptr<Material> paint = [] {
        auto made = PlainMaterial::unlit();
        made->vertex_colours = true;
        made->next_pass = GroundLook::glow_mask_material();
        return made;
    }();
    return paint;
}
