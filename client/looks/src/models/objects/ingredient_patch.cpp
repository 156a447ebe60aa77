/*
 * Builds a bed of soil in a ring of stones, once for all patches, and sets the model of an
 * ingredient on it when set_sheds is called. TOP ties the two together: the soil ends at that
 * height and the model stands on it.
 */
#include "ingredient_patch.h"

#include <cmath>

#include "client/models/mesh_kit.h"
#include "client/models/models.h"
#include "client/theme/tev_ui.h"
#include "core/random.h"
#include "objects.h"

namespace {

constexpr float TOP = 0.12f;

std::shared_ptr<Mesh> build_bed() {
    constexpr int STONES = 9;
    constexpr Colour SOIL = TevUI::rgb(0x4a3626), SOIL_TOP = TevUI::rgb(0x5a4330);
    constexpr Colour GREYS[] = {TevUI::rgb(0x8c857b), TevUI::rgb(0x7a736a), TevUI::rgb(0x9a9286), TevUI::rgb(0x6f6961)};
    MeshBuilder on;
    MeshKit::cyl(on, {0, 0, 0}, {0, TOP - 0.02f, 0}, 0.4f, 0.36f, 12, SOIL);
    MeshKit::cyl(on, {0, TOP - 0.02f, 0}, {0, TOP, 0}, 0.36f, 0.31f, 12, SOIL_TOP);
    // A fixed seed gives the same stones each time. They share one row of draws, so an added draw
    // changes the stones after it.
    Random chance(4611);
    const auto between = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    for (int i = 0; i < STONES; ++i) {
        // Stones are 40 degrees apart, and each may stray by 0.15 of that, which is 6 degrees.
        const float angle = 2 * PI * (static_cast<float>(i) + between(-0.15, 0.15)) / STONES;
        const float reach = 0.4f + between(-0.02, 0.03), width = between(0.13, 0.19), height = between(0.08, 0.14),
                    depth = between(0.11, 0.16);
        // Half the height up, so the stone rests on the ground, and turned along with the ring.
        MeshKit::box(on, {reach * std::cos(angle), height / 2, reach * std::sin(angle)}, {width, height, depth},
                     GREYS[i % 4], between(-0.3, 0.3) - angle);
    }
    return MeshKit::finish(on);
}

}  // namespace

const Objects::Pieces& Objects::ingredient_patch() {
    static const Pieces pieces = {{"Bed", build_bed(), matt()}};
    return pieces;
}

IngredientPatch::IngredientPatch() : Node3D("ingredient_patch") { Objects::add(Objects::ingredient_patch(), *this); }

void IngredientPatch::set_sheds(int kw) {
    constexpr float SHOWN_SCALE = 2.4f;
    auto model = Models::of_element(kw);
    // Without a model for the element the bed stays empty.
    if (!model) return;
    Node3D& shown = make<Node3D>("Shown");
    shown.set_position({0, TOP, 0});
    shown.set_scale(SHOWN_SCALE);
    shown.add(std::move(model));
}
