/*
 * Lays one soft dark disc just over the ground for a body; the mesh and the material are made on
 * the first call and shared by every later shadow, so a change to either shows on all of them.
 */
#include "blob_shadow.h"

#include "scene/shapes.h"

namespace {

constexpr float OVER_GROUND = 0.015f;  // clear of the ground
constexpr Colour DARK{0.05f, 0.05f, 0.08f};
constexpr float DARKNESS = 0.42f;

}  // namespace

std::unique_ptr<MeshNode> blob_shadow(float radius) {
    static const auto disc = Shapes::plane({2, 2});
    static const auto paint = [] {
        const auto made = PlainMaterial::unlit({}, Blending::ALPHA);
        made->texture = Texture::make(radial_gradient(
            64, 64,
            {{0, DARK.with_alpha(DARKNESS)}, {0.55f, DARK.with_alpha(DARKNESS * 0.85f)}, {1, DARK.with_alpha(0)}}));
        made->priority = -20;  // all of them before whatever else is clear
        return made;
    }();
    auto shadow = std::make_unique<MeshNode>(disc, paint);
    shadow->set_name("shadow");
    shadow->set_position({0, OVER_GROUND, 0});
    // Only x and z are scaled, as the disc lies flat.
    shadow->set_scale({radius, 1, radius});
    return shadow;
}
