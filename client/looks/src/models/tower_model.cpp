/*
 * Puts a tower together from a shared body mesh and, unless it blocks, the head of its spell, and
 * counts down the time it has left. The constructor does all the building: it fixes the remaining
 * time, picks one of three bodies and adds the nodes. Bodies are kept by material and build, heads
 * by type in TowerHeads. Afterwards seconds_left needs just the time noted at the start and the
 * clock.
 */
#include "client/models/tower_model.h"

#include <algorithm>
#include <map>

#include "client/models/mesh_kit.h"
#include "core/clock.h"
#include "objects/objects.h"
#include "tower_heads.h"

namespace {

constexpr float HEAD_Y = 1.5f, HEAD_SCALE = 1.6f, BLOCK_HEIGHT = 2.15f;

// Blocks follow the material less strongly than slim towers do: width stops at 1.2, and half of
// the difference in height counts. A height of 1.3 gives 2.15 * 1.15, about 2.47.
std::shared_ptr<Mesh> build_block(const TowerMaterial& look) {
    const float width = std::min(look.width, 1.2f), tall = BLOCK_HEIGHT * (1 + (look.height - 1) / 2);
    // What is left between the foot of 0.2 and the cap of 0.12. Change either of them and this
    // 0.32 must follow, or the pieces overlap or part.
    const float shaft = tall - 0.32f;
    MeshBuilder on;
    const auto piece = [&](float middle_y, float side, float height, const Colour& colour) {
        MeshKit::box(on, {0, middle_y, 0}, {side * width, height, side * width}, colour);
    };
    piece(0.1f, 0.74f, 0.2f, look.base);
    piece(0.2f + shaft * 0.5f, 0.58f, shaft, look.body);
    piece(0.2f + shaft * 0.36f, 0.62f, 0.06f, look.cap);
    piece(0.2f + shaft * 0.68f, 0.62f, 0.06f, look.cap);
    piece(tall - 0.06f, 0.68f, 0.12f, look.cap);
    return MeshKit::finish(on);
}

// With coils for lightning, else with a cup that holds the head.
std::shared_ptr<Mesh> build_body(const TowerMaterial& look, bool has_coils) {
    const float width = look.width, height = look.height;
    MeshBuilder on;
    // Takes heights that are already multiplied by the material's height, whereas ring below
    // multiplies its y itself. Mixing the two up would scale a height twice or not at all.
    const auto piece = [&](float from, float to, float radius_from, float radius_to, int sides, const Colour& colour) {
        MeshKit::cyl(on, {0, from, 0}, {0, to, 0}, radius_from * width, radius_to * width, sides, colour);
    };
    const auto ring = [&](float y, float radius, float thick) {
        TowerHeads::torus(on, {0, y * height, 0}, radius * width, thick, 12, 6, look.trim);
    };
    piece(0, 0.3f * height, 0.36f, 0.3f, 8, look.base);
    piece(0.3f * height, 1.3f * height, 0.22f, 0.16f, 8, look.body);
    if (has_coils) {
        ring(0.95f, 0.2f, 0.04f);
        ring(1.15f, 0.18f, 0.04f);
    } else {
        // The cup begins a little below the shaft's top at 1.3 * height, so no gap shows. Its own
        // depth of 0.14 doesn't grow with the material.
        const float cup = 1.24f * height, lip = cup + 0.14f;
        ring(0.95f, 0.2f, 0.035f);
        piece(cup, lip, 0.15f, 0.25f, 10, look.trim);
        piece(lip, lip + 0.02f, 0.25f, 0.21f, 10, MeshKit::darker(look.body, 0.25f));
    }
    return MeshKit::finish(on);
}

enum class Build { BLOCK, COILS, CUP };
// The key holds the material and the build but not the type, so a body must not depend on the
// spell beyond its coils or cup.
const std::shared_ptr<Mesh>& mesh_of(const TowerLook& look, Build build) {
    static std::map<std::pair<std::string, Build>, std::shared_ptr<Mesh>> built;
    std::shared_ptr<Mesh>& mesh = built[{look.material, build}];
    const TowerMaterial& material = TowerLooks::material_of(look);
    if (!mesh) mesh = build == Build::BLOCK ? build_block(material) : build_body(material, build == Build::COILS);
    return mesh;
}

}  // namespace

TowerModel::TowerModel(const TowerLook& look) : Node3D("Tower"), _left_ms(look.left_ms), _made_ms(Clock::now_ms()) {
    // A told remaining time wins over the expiry, which is compared with this machine's wall
    // clock. With neither, the value stays negative and the tower has no end.
    if (_left_ms < 0 && look.expires_at >= 0)
        _left_ms = static_cast<double>(std::max<std::int64_t>(0, look.expires_at - Clock::wall_ms()));
    const TowerMaterial& material = TowerLooks::material_of(look);
    set_scale(material.scale);
    const std::string type = look.type.empty() ? "lightning" : look.type;
    const bool is_plain = TowerHeads::is_plain(type);
    const auto& body = mesh_of(look, look.blocks ? Build::BLOCK : is_plain ? Build::COILS : Build::CUP);
    Objects::add({{"Body", body, Objects::painted(material.roughness, material.metallic)}}, *this);
    // A blocking tower ends here, without a "Head" or a "socket_orb" to look for.
    if (look.blocks) return;

    const glm::vec3 top(0, HEAD_Y * material.height, 0);
    Objects::add({{"Head", TowerHeads::mesh_of(type), Objects::shining(), top}}, *this);
    // Looks the head up by name, so it has to come after the line that adds it.
    if (!is_plain) child<MeshNode>("Head")->set_scale(HEAD_SCALE);
    make<Node3D>("socket_orb").set_position(top);
}

float TowerModel::height() const { return bounds().high.y * scale().y; }

// Gives -1 for a tower without an end and stops at 0 for one that has run out: 5000 ms left at the
// start are 3.5 seconds after 1500 ms.
double TowerModel::seconds_left() const {
    if (_left_ms < 0) return -1;
    return std::max(0.0, _left_ms - static_cast<double>(Clock::now_ms() - _made_ms)) / 1000;
}
