/*
 * Builds a tower from its look: a body in one of two forms and, on the round form, a glowing orb
 * with an empty socket node at the same spot. Bodies are shared between towers of the same
 * material and form, while the stone paint is made anew for each tower. The node also counts down
 * the time it has left, from the moment it was made.
 */
#include "client/models/tower_model.h"

#include <algorithm>
#include <map>

#include "client/ground/ground_look.h"
#include "client/models/kit.h"
#include "core/clock.h"

namespace {

constexpr float HEAD_Y = 1.5f, BLOCK_HEIGHT = 2.15f;
constexpr Colour GLOW{0.72f, 0.84f, 1};

std::shared_ptr<Mesh> block_of(const TowerMaterial& look) {
    // Width stops at 1.2, and just half of the extra height counts: a look.height of 1.4 gives
    // 2.15 * 1.2 = 2.58.
    const float width = std::min(look.width, 1.2f), tall = BLOCK_HEIGHT * (1 + (look.height - 1) / 2);
    // The 0.32 is the foot of 0.2 and the cap of 0.12, so the shaft exactly fills the space
    // between them.
    const float shaft = tall - 0.32f;
    Kit on;
    const auto piece = [&](float middle_y, float side, float height, const Colour& colour) {
        on.box({0, middle_y, 0}, {side * width, height, side * width}, colour, 0.02f);
    };
    piece(0.1f, 0.74f, 0.2f, look.base);
    piece(0.2f + shaft * 0.5f, 0.58f, shaft, look.body);
    piece(0.2f + shaft * 0.36f, 0.62f, 0.06f, look.cap);
    piece(0.2f + shaft * 0.68f, 0.62f, 0.06f, look.cap);
    piece(tall - 0.06f, 0.68f, 0.12f, look.cap);
    return on.finish();
}

std::shared_ptr<Mesh> body_of(const TowerMaterial& look) {
    const float width = look.width, height = look.height;
    Kit on;
    const auto piece = [&](float from, float to, float radius_from, float radius_to, int sides, const Colour& colour) {
        on.post({0, from, 0}, {0, to, 0}, radius_from * width, radius_to * width, colour, sides);
    };
    piece(0, 0.3f * height, 0.36f, 0.3f, 8, look.base);
    piece(0.3f * height, 1.3f * height, 0.22f, 0.16f, 8, look.body);
    piece(0.92f * height, 0.98f * height, 0.24f, 0.24f, 12, look.trim);
    // The collar is 0.14 thick at any height. At height 1 it ends at 1.38, and the orb, centred at
    // 1.5 with radius 0.17, dips into it.
    piece(1.24f * height, 1.24f * height + 0.14f, 0.15f, 0.25f, 10, look.trim);
    return on.finish();
}

}  // namespace

TowerModel::TowerModel(const TowerLook& look) : Node3D("Tower"), _left_ms(look.left_ms), _made_ms(Clock::now_ms()) {
    // A negative time means that no end is known. An expiry already past must therefore become 0,
    // or the tower would seem to last for ever. The wall clock is read once here; the countdown
    // then runs on now_ms().
    if (_left_ms < 0 && look.expires_at >= 0)
        _left_ms = static_cast<double>(std::max<std::int64_t>(0, look.expires_at - Clock::wall_ms()));
    const TowerMaterial& material = TowerLooks::material_of(look);
    set_scale(material.scale);

    static std::map<std::pair<std::string, bool>, std::shared_ptr<Mesh>> built;
    // The key is material and form, so the first tower of a pair fixes the mesh for those that
    // follow.
    std::shared_ptr<Mesh>& mesh = built[{look.material, look.blocks}];
    if (!mesh) mesh = look.blocks ? block_of(material) : body_of(material);
    const auto stone = PlainMaterial::vertex_coloured(material.roughness);
    stone->metallic = material.metallic;
    make<MeshNode>(mesh, stone).set_name("Body");
    // Block towers have neither "Head" nor "socket_orb", so a search for those nodes can come back
    // empty.
    if (look.blocks) return;

    static const std::shared_ptr<Mesh> orb = Kit().ball(glm::vec3(0), glm::vec3(0.17f), GLOW, 0, 8, 12).finish();
    static const auto light = [] {
        auto paint = PlainMaterial::unlit();
        paint->vertex_colours = true;
        paint->next_pass = GroundLook::glow_mask_material();
        return paint;
    }();
    const glm::vec3 top(0, HEAD_Y * material.height, 0);
    MeshNode& head = make<MeshNode>(orb, light);
    head.set_name("Head");
    head.set_position(top);
    make<Node3D>("socket_orb").set_position(top);
}

float TowerModel::height() const { return bounds().high.y * scale().y; }

double TowerModel::seconds_left() const {
    if (_left_ms < 0) return -1;
    // With 5000 ms left at the start and 2000 ms gone, this gives 3. It stops at 0 and never
    // reaches the -1 that means no end.
    return std::max(0.0, _left_ms - static_cast<double>(Clock::now_ms() - _made_ms)) / 1000;
}
