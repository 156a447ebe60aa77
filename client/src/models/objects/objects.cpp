/*
 * Hangs prepared pieces under a node as named mesh nodes, and hands out two paints, each built on
 * first use and then shared.
 */
#include "objects.h"

#include "client/ground/ground_look.h"

void Objects::add(const Pieces& pieces, Node3D& to) {
    for (const Piece& piece : pieces) {
        MeshNode& node = to.make<MeshNode>(piece.mesh);
        node.set_name(piece.name);
        node.set_surface_material(0, piece.paint);
    }
}

const std::shared_ptr<Material>& Objects::matt() {
    // One material serves all who ask, so a change made through it shows on everything painted
    // with it.
    static const std::shared_ptr<Material> paint =
        std::make_shared<ShaderMaterial>(Shader::load("shaders/scenery.glsl", Shader::Kind::LIT));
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
