/*
 * Builds creatures out of balls, tubes and cones. Each function shapes its parts once, on the
 * first call, in a static that all later calls share; assemble then hangs those meshes into a new
 * node tree and tints them with the skin asked for. So whatever should follow the skin is drawn in
 * fur greys with a dyed share, while eyes, horns and the like keep colours of their own. The
 * creatures stand on y = 0 and face along positive z.
 */
#include "creature_models.h"

#include <cmath>

#include "creature_parts.h"
#include "scene/shapes.h"

using namespace CreatureParts;

namespace {

// Somebody small who leaps: a drop with a face.
Kit drop(float tall, float wide, const Colour& colour, float dyed) {
    // Rings from top to bottom, as shares of height and width. The first and last have no radius,
    // which closes the shape, and the last three share y = 0 or lie just above it for a flat foot.
    // With 0.62 by 0.27 the widest ring is at about y = 0.17.
    return Kit().skin({{{0, tall, 0}, {0, 0}, colour, dyed},
                       {{0, tall * 0.97f, 0}, {wide * 0.22f, wide * 0.22f}, colour, dyed},
                       {{0, tall * 0.82f, 0}, {wide * 0.62f, wide * 0.6f}, colour, dyed},
                       {{0, tall * 0.55f, 0}, {wide * 0.93f, wide * 0.9f}, colour, dyed},
                       {{0, tall * 0.28f, 0}, {wide, wide * 0.97f}, colour, dyed},
                       {{0, tall * 0.08f, 0}, {wide * 0.88f, wide * 0.85f}, shaded(colour, 0.12f), dyed},
                       {{0, 0, 0}, {wide * 0.55f, wide * 0.55f}, shaded(colour, 0.25f), dyed},
                       {{0, 0, 0}, {0, 0}, shaded(colour, 0.25f), dyed}},
                      16);
}

}  // namespace

std::unique_ptr<Node3D> CreatureModels::pond_frog(const Colour& skin) {
    // The lambda captures nothing, so the skin can't get into the shared meshes, which would
    // otherwise keep the first caller's colour for good.
    static const Parts parts = [] {
        Kit shape;
        shape.ball({0, 0.14f, -0.02f}, {0.15f, 0.11f, 0.19f}, fur(1), 1, 9, 14);
        shape.ball({0, 0.2f, 0.1f}, {0.14f, 0.085f, 0.125f}, fur(1.0f), 1, 8, 14);
        for (const float side : {-1.0f, 1.0f}) {
            shape.ball({side * 0.085f, 0.285f, 0.12f}, glm::vec3(0.052f), fur(1), 1, 6, 10);
            shape.ball({side * 0.15f, 0.09f, -0.1f}, {0.055f, 0.075f, 0.11f}, fur(0.9f), 1, 6, 10);
            shape.ball({side * 0.165f, 0.022f, -0.04f}, {0.04f, 0.022f, 0.09f}, fur(0.82f), 1, 4, 8);
            shape.tube({{side * 0.1f, 0.12f, 0.1f}, {side * 0.13f, 0.06f, 0.13f}, {side * 0.125f, 0.02f, 0.16f}},
                       0.032f, 0.024f, fur(0.9f), 1);
            shape.ball({side * 0.125f, 0.016f, 0.185f}, {0.036f, 0.016f, 0.04f}, fur(0.82f), 1, 4, 8);
            // The kit stays in this mode until it is switched off, which has to happen before the
            // loop draws the other side's eye and legs.
            shape.marks();  // spots on its back
            shape.ball({side * 0.07f, 0.228f, -0.04f}, {0.034f, 0.018f, 0.042f}, fur(0.8f), 1, 4, 8);
            shape.ball({side * 0.05f, 0.205f, -0.13f}, {0.026f, 0.018f, 0.032f}, fur(0.8f), 1, 4, 8);
            shape.marks(false);
        }
        eyes(shape, {0.088f, 0.292f, 0.155f}, 0.028f);
        shape.tube({{-0.085f, 0.2f, 0.2f}, {-0.03f, 0.188f, 0.226f}, {0.03f, 0.188f, 0.226f}, {0.085f, 0.2f, 0.2f}},
                   0.007f, 0.007f, fur(0.35f), 1, 5);
        // A kit of its own makes the throat a node of its own, which can be moved or scaled about
        // its middle without the body.
        Kit throat;
        throat.marks().ball({0, 0.135f, 0.17f}, {0.1f, 0.06f, 0.08f}, fur(1).mixed(BONE, 0.6f), 0.5f, 7, 12);
        return Parts{part("Body", shape), part("Throat", throat)};
    }();
    return assemble(parts, skin);
}

std::unique_ptr<Node3D> CreatureModels::mud_monster(const Colour& skin) {
    static const Parts parts = [] {
        Kit shape = drop(0.62f, 0.27f, fur(1), 1);
        eyes(shape, {0.09f, 0.4f, 0.2f}, 0.045f);
        shape.ball({0, 0.27f, 0.235f}, {0.07f, 0.035f, 0.03f}, INK, 0, 5, 8);
        for (int i = 0; i < 9; ++i) {  // lumps and pebbles
            // Steps of 2.4 radians, close to the golden angle, spread the lumps round the body
            // while they climb from y = 0.08 to 0.48, so that they don't line up in columns.
            const float angle = static_cast<float>(i) * 2.4f, y = 0.08f + 0.05f * static_cast<float>(i);
            // Follows the drop as it narrows: about 0.26 out at the lowest lump, 0.2 at the
            // highest.
            const float out = 0.27f * std::sqrt(1 - 0.9f * y);
            // Keeps the face free: a lump that points forward above y = 0.2 is left out, which
            // happens for i = 3, 5 and 8. The first one points forward too, but sits below the
            // mouth and stays.
            if (std::cos(angle) > 0.6f && y > 0.2f) continue;
            // Every third one is a grey pebble that takes no dye; the others are lumps in the
            // skin's colour.
            shape.marks().ball({std::sin(angle) * out, y, std::cos(angle) * out},
                               glm::vec3(0.045f + 0.01f * static_cast<float>(i % 3)),
                               i % 3 ? fur(0.85f) : Colour{0.62f, 0.6f, 0.56f}, i % 3 ? 1 : 0, 5, 7);
        }
        shape.tube({{0.03f, 0.6f, 0}, {0.05f, 0.68f, 0.01f}, {0.1f, 0.73f, 0.02f}}, 0.012f, 0.01f,
                   {0.36f, 0.6f, 0.28f});
        shape.ball({0.12f, 0.74f, 0.02f}, {0.045f, 0.014f, 0.028f}, {0.45f, 0.72f, 0.32f}, 0, 4, 7);
        return Parts{part("Body", shape)};
    }();
    return assemble(parts, skin);
}

// A friendly light: its halo rises with it, and a circle on the ground shows how far it heals.
std::unique_ptr<Node3D> CreatureModels::glombi(const Colour& skin) {
    static const Parts parts = [] {
        Kit shape = drop(0.62f, 0.19f, fur(1), 1);
        eyes(shape, {0.07f, 0.36f, 0.15f}, 0.036f, {0.16f, 0.3f, 0.3f});
        for (const float side : {-1.0f, 1.0f}) {
            shape.ball({side * 0.11f, 0.28f, 0.14f}, {0.03f, 0.018f, 0.015f}, ROSE, 0, 4, 7);
            shape.marks().tube({{side * 0.05f, 0.58f, 0}, {side * 0.09f, 0.68f, 0}, {side * 0.14f, 0.7f, 0.02f}},
                               0.014f, 0.01f, fur(0.85f), 1);
            shape.marks(false);
            shape.ball({side * 0.155f, 0.705f, 0.02f}, glm::vec3(0.03f), {1, 0.97f, 0.7f}, 0, 5, 8);
        }
        shape.tube({{-0.03f, 0.272f, 0.176f}, {0, 0.262f, 0.181f}, {0.03f, 0.272f, 0.176f}}, 0.006f, 0.006f, INK, 0, 5);
        return Parts{part("Body", shape)};
    }();
    static const auto ring = [](float radius, float alpha) {
        const auto light = PlainMaterial::unlit(Colour{0.82f, 1, 0.8f, alpha}, Blending::ADD);
        // A faint disc with a bright line at 0.86 of the radius, which fades to nothing at the
        // edge. For a radius of 1.6 the line lies at about 1.38.
        light->texture = Texture::make(radial_gradient(
            128, 128, {{0, {1, 1, 1, 0.25f}}, {0.72f, {1, 1, 1, 0.2f}}, {0.86f, {1, 1, 1, 1}}, {1, {1, 1, 1, 0}}}));
        return std::pair(Shapes::plane({radius * 2, radius * 2}), light);
    };
    // One mesh and material of each kind serve all glombis, so a change to either material would
    // show on every one.
    static const auto halo = ring(0.34f, 0.8f), reach = ring(1.6f, 0.28f);
    auto root = assemble(parts, skin);
    // An empty node that only marks a place on the face.
    root->make<Node3D>("Snout").set_position({0, 0.32f, 0.16f});
    Node3D& aura = root->make<Node3D>("Aura");
    MeshNode& floor = aura.make<MeshNode>(reach.first, reach.second);
    floor.set_name("Reach");
    // Just above the ground, so that the two surfaces don't flicker through each other.
    floor.set_position({0, 0.03f, 0});
    // The halo hangs in a node of its own, so it can be lifted while the circle, which is fixed to
    // the aura, stays on the ground.
    Node3D& rides = aura.make<Node3D>("Rides");
    MeshNode& crown = rides.make<MeshNode>(halo.first, halo.second);
    crown.set_name("Halo");
    crown.set_position({0, 0.5f, 0});
    return root;
}

std::unique_ptr<Node3D> CreatureModels::stone_golem(const Colour& skin) {
    static const Parts parts = [] {
        constexpr Colour MOSS{0.42f, 0.56f, 0.28f}, LIGHT{0.55f, 0.95f, 1};
        Kit shape;
        shape.ball({0, 1.32f, 0}, {0.46f, 0.42f, 0.32f}, fur(1), 1, 5, 7);
        shape.ball({0, 0.86f, 0}, {0.3f, 0.24f, 0.23f}, fur(0.86f), 1, 4, 7);
        shape.ball({0, 1.82f, 0.08f}, {0.24f, 0.21f, 0.22f}, fur(1), 1, 5, 7);
        shape.ball({0, 1.92f, 0.14f}, {0.23f, 0.07f, 0.19f}, fur(0.8f), 1, 4, 7);
        for (const float side : {-1.0f, 1.0f}) {
            shape.ball({side * 0.085f, 1.81f, 0.272f}, {0.036f, 0.03f, 0.02f}, LIGHT, 0, 4, 7);
            shape.ball({side * 0.36f, 1.62f, -0.02f}, {0.2f, 0.1f, 0.2f}, MOSS, 0, 4, 7);
        }
        shape.ball({0, 1.34f, 0.3f}, {0.08f, 0.1f, 0.04f}, LIGHT, 0, 4, 6);
        Parts all{part("Body", shape)};
        // Limbs are separate parts, each centred on its own middle by part(), so they can be moved
        // apart from the body. Left is the side of negative x.
        for (const float side : {-1.0f, 1.0f}) {
            Kit arm, leg;
            arm.ball({side * 0.56f, 1.4f, 0}, {0.17f, 0.2f, 0.17f}, fur(0.95f), 1, 4, 6);
            arm.ball({side * 0.62f, 1.02f, 0.03f}, {0.14f, 0.24f, 0.14f}, fur(0.86f), 1, 4, 6);
            arm.ball({side * 0.63f, 0.7f, 0.06f}, {0.19f, 0.17f, 0.19f}, fur(1), 1, 4, 6);
            leg.ball({side * 0.2f, 0.5f, 0}, {0.16f, 0.26f, 0.16f}, fur(0.86f), 1, 4, 6);
            leg.ball({side * 0.21f, 0.13f, 0.05f}, {0.19f, 0.14f, 0.24f}, fur(0.95f), 1, 4, 6);
            all.push_back(part(side < 0 ? "ArmLeft" : "ArmRight", arm));
            all.push_back(part(side < 0 ? "LegLeft" : "LegRight", leg));
        }
        return all;
    }();
    return assemble(parts, skin);
}

std::unique_ptr<Node3D> CreatureModels::bat(const Colour& skin) {
    static const Parts parts = [] {
        Kit shape;
        shape.ball({0, 0.2f, 0}, {0.09f, 0.11f, 0.085f}, fur(1.0f), 1, 8, 12);
        shape.ball({0, 0.32f, 0.03f}, {0.095f, 0.085f, 0.085f}, fur(1), 1, 8, 12);
        for (const float side : {-1.0f, 1.0f}) {
            shape.add(cone({side * 0.055f, 0.37f, 0.02f}, {side * 0.095f, 0.5f, 0.01f}, 0.05f, fur(0.85f), 1));
            shape.add(cone({side * 0.024f, 0.29f, 0.108f}, {side * 0.024f, 0.262f, 0.112f}, 0.009f, WHITE));
        }
        shape.ball({0, 0.31f, 0.112f}, {0.026f, 0.018f, 0.016f}, ROSE, 0, 4, 7);
        eyes(shape, {0.042f, 0.335f, 0.095f}, 0.024f, {0.3f, 0.2f, 0.05f});
        Parts all{part("Body", shape)};
        // The wing's origin is its joint, so it can beat about the shoulder. With a span of 0.4
        // from a joint at 0.03, each tip reaches 0.43 to the side.
        add_wings(all, leather_wing(0.4f, 0.26f), {0.03f, 0.24f, 0.02f});
        return all;
    }();
    return assemble(parts, skin);
}

std::unique_ptr<Node3D> CreatureModels::narwhal(const Colour& skin) {
    static const Parts parts = [] {
        Kit shape;
        shape.ball({0, 0.3f, 0}, {0.24f, 0.21f, 0.42f}, fur(1), 1, 9, 14);
        // The belly is narrower than the body but hangs 0.02 lower, at y = 0.07 against 0.09, so
        // it comes through only underneath. It takes just a little of the skin's colour.
        shape.ball({0, 0.25f, 0.05f}, {0.21f, 0.18f, 0.37f}, WHITE, 0.15f, 8, 12);
        // The tail starts inside the body, which ends at z = -0.42, so no gap shows where they
        // join.
        shape.tube({{0, 0.3f, -0.32f}, {0, 0.33f, -0.55f}, {0, 0.42f, -0.68f}}, 0.13f, 0.05f, fur(0.97f), 1, 9);
        for (const float side : {-1.0f, 1.0f}) {
            shape.ball({side * 0.12f, 0.44f, -0.74f}, {0.13f, 0.025f, 0.075f}, fur(0.9f), 1, 5, 9);
            shape.ball({side * 0.25f, 0.2f, 0.1f}, {0.11f, 0.025f, 0.07f}, fur(0.9f), 1, 5, 9);
        }
        shape.tube({{0, 0.4f, 0.37f}, {0, 0.5f, 0.62f}, {0, 0.58f, 0.84f}}, 0.032f, 0.006f,
                   HORN_GOLD.mixed(WHITE, 0.5f), 0, 7);
        eyes(shape, {0.165f, 0.35f, 0.29f}, 0.03f);
        shape.tube({{-0.07f, 0.235f, 0.375f}, {0, 0.225f, 0.405f}, {0.07f, 0.235f, 0.375f}}, 0.008f, 0.008f, INK, 0, 5);
        return Parts{part("Body", shape)};
    }();
    return assemble(parts, skin);
}
