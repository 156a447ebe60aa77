/*
 * Puts ready-made lava shapes into the scene: one mesh for the surface, whose material's colour
 * swings in an endless tween, and one smoke emitter per lake. A later show swaps the mesh but
 * keeps the smoke of lakes whose pool hasn't moved. Glow marks become nodes of their own that
 * carry just the glow mask.
 */
#include "client/ground/lava.h"

#include <algorithm>
#include <utility>

#include "client/ground/ground_look.h"
#include "client/world_look.h"
#include "scene/particles.h"
#include "scene/tween.h"

namespace {

// Back and forth for as long as the lava stands.
void let_glow(Node& node, const std::shared_ptr<PlainMaterial>& material) {
    node.tween()
        ->to(Drive::colour(material), Colour{1.3f, 1.2f, 1.1f}, 1.4, Curve::SINE_IN_OUT)
        .then()
        .to(Drive::colour(material), Colour{0.85f, 0.8f, 0.8f}, 1.4, Curve::SINE_IN_OUT)
        .loop();
}

Particles& add_smoke(Node& parent, const glm::vec3& at) {
    Particles& smoke = parent.make<Particles>(GroundLook::soft_disc());
    smoke.set_name("crater_smoke");
    smoke.material()->priority = WorldLook::BEFORE_THE_HOUR;
    smoke.set_position(at);
    smoke.life = smoke.head_start = 3;
    smoke.spread = glm::radians(12.0f);
    smoke.speed = {0.3f, 0.55f};
    smoke.size = {0.3f, 0.45f};
    smoke.set_growth({{0, 0.45f}, {1, 1.6f}});
    smoke.set_colours({{0, {0.32f, 0.28f, 0.28f, 0.6f}}, {1, {0.55f, 0.55f, 0.55f, 0}}});
    return smoke;
}

}  // namespace

LavaLakes::LavaLakes() : Node3D("lava_root"), _lava(make<MeshNode>("lava")) {
    const auto material = PlainMaterial::unlit();
    material->vertex_colours = true;
    material->faces = Faces::BOTH;
    material->next_pass = GroundLook::glow_mask_material();
    _lava.set_material(material);
    let_glow(_lava, material);
}

void LavaLakes::show(const LavaWork& work) {
    _lava.set_mesh(Mesh::make(work.lava));
    std::vector<Smoke> smoke;
    for (const LavaWork::Lake& lake : work.lakes) {
        // Smoke is matched by the exact pool position, so a lake that rises or shifts gets a new
        // emitter.
        const auto known =
            std::find_if(_smoke.begin(), _smoke.end(), [&](const Smoke& old) { return old.pool == lake.pool; });
        if (known == _smoke.end()) {
            smoke.push_back({lake.pool, &add_smoke(*this, lake.pool + glm::vec3(0, 0.06f, 0))});
        } else {
            // Taking it out of the old list leaves there just the smoke whose lake is gone.
            smoke.push_back(*known);
            _smoke.erase(known);
        }
    }
    // The exchange stores the new list and hands back the old one, whose leftovers are freed here.
    for (const Smoke& gone : std::exchange(_smoke, std::move(smoke))) gone.node->free_now();
}

void Lava::add_glow_marks(Node& parent, const std::vector<glm::vec3>& triangles) {
    // Without triangles no node is made.
    if (triangles.empty()) return;
    Surface surface;
    surface.positions = triangles;
    parent.make<MeshNode>(Mesh::make(std::move(surface)), GroundLook::glow_mask_material()).set_name("LavaGlowMark");
}
