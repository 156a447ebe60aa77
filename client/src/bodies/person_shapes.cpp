/*
 * Models the limbs of people out of rings, balls and tubes, once for everybody. Each maker fills a
 * SoftShape from top to bottom and hands back its finished mesh, placed about the joint it turns
 * on or, for the torso, at its height above the ground. Cloth is painted in greys and marked as
 * dyed, while skin, leather and gold bring their own colours. PersonShapes::get gathers the
 * meshes, and those who call it share them.
 */
#include "person_shapes.h"

#include <cmath>

#include "head.h"
#include "soft_shapes.h"

namespace {

constexpr Colour SKIN{0.86f, 0.68f, 0.53f};
constexpr Colour LEATHER{0.36f, 0.24f, 0.17f}, SOLE{0.2f, 0.14f, 0.12f}, GOLD{0.93f, 0.72f, 0.28f};

// Cloth in the body's dye, lighter or darker.
constexpr Colour cloth(float shade) { return {shade, shade, shade}; }

// The bare head with its ears, which both heads start from; it isn't finished yet, so that a face
// can still be added.
SoftShape skull() {
    SoftShape shape;
    std::vector<SoftRing> rings;
    constexpr int ROWS = 18;
    // Nineteen rings, ten degrees apart, from the crown down. The sine of the doubled angle is
    // positive above the middle and negative below: at 45 degrees the ring is 0.707 * 0.95 = 0.67
    // wide, at 135 degrees 0.707 * 1.05 = 0.74. Both ends are set to exactly 0, so that they close
    // in a point.
    for (int i = 0; i <= ROWS; ++i) {
        const float angle = PI * static_cast<float>(i) / ROWS;
        // A little fuller at the cheeks than above.
        const float out = i == 0 || i == ROWS ? 0 : std::sin(angle) * (1 - 0.05f * std::sin(angle * 2));
        rings.push_back({{0, std::cos(angle) * Head::RADII.y, 0}, out * glm::vec2(Head::RADII.x, Head::RADII.z), SKIN});
    }
    shape.skin(rings, 28);
    // The ears' middles lie 0.014 inside the skull's widest place, so that no gap shows.
    for (const float side : {-1.0f, 1.0f})
        shape.ball({side * (Head::RADII.x - 0.014f), -0.03f, -0.01f}, {0.035f, 0.055f, 0.045f}, SKIN);
    return shape;
}

std::shared_ptr<Mesh> make_plain_head() {
    constexpr Colour INK{0.2f, 0.14f, 0.25f}, WHITE{1, 1, 0.98f}, LIP{0.6f, 0.28f, 0.27f}, ROSE{0.9f, 0.56f, 0.46f};
    SoftShape shape = skull();
    for (const float side : {-1.0f, 1.0f}) {
        shape.ball({side * 0.112f, 0.012f, 0.242f}, {0.042f, 0.058f, 0.022f}, INK, 0, 8, 10);
        // The shift of -0.012 isn't multiplied by side: both gleams sit on the same side of their
        // eyes, as from one light.
        shape.ball({side * 0.112f - 0.012f, 0.034f, 0.259f}, {0.016f, 0.02f, 0.01f}, WHITE, 0, 5, 8);
        // Blush recolours points that are already there, so the skull has to come first.
        shape.blush({side * 0.19f, -0.1f, 0.19f}, 0.1f, SKIN.mixed(ROSE, 0.8f));
    }
    shape.ball({0, -0.055f, 0.272f}, {0.032f, 0.028f, 0.03f}, ROSE, 0, 6, 8);
    // The two middle points lie 0.018 below the corners, which makes a smile.
    shape.tube(
        {{-0.05f, -0.125f, 0.236f}, {-0.02f, -0.143f, 0.236f}, {0.02f, -0.143f, 0.236f}, {0.05f, -0.125f, 0.236f}},
        0.009f, 0.009f, LIP);
    return shape.finish();
}

// From the neck to the belt, with a short cape and the hood that hangs down its back.
std::shared_ptr<Mesh> make_torso() {
    SoftShape shape;
    // The rings run downward, and reversing them would turn the triangles over. The first and the
    // last have no radius and close the body.
    shape.skin({{{0, 1.42f, 0}, {0, 0}, cloth(0.9f), 1},
                {{0, 1.4f, 0}, {0.11f, 0.1f}, cloth(0.95f), 1},
                {{0, 1.33f, 0}, {0.17f, 0.14f}, cloth(0.7f), 1},
                {{0, 1.2f, 0}, {0.195f, 0.16f}, cloth(0.75f), 1},
                {{0, 1.1f, 0}, {0.19f, 0.162f}, cloth(1), 1},
                {{0, 1, 0}, {0.182f, 0.16f}, cloth(0.9f), 1},
                {{0, 0.93f, 0}, {0.18f, 0.158f}, cloth(0.8f), 1},
                {{0, 0.92f, 0}, {0, 0}, cloth(0.6f), 1}},
               20);
    // An open band, a little wider than the cloth beneath it (0.196 against about 0.18), so that
    // the two don't cut through each other.
    shape.skin({{{0, 1.005f, 0}, {0.196f, 0.174f}, LEATHER}, {{0, 0.94f, 0}, {0.203f, 0.18f}, LEATHER}}, 20);
    shape.ball({0, 0.972f, 0.18f}, {0.042f, 0.038f, 0.02f}, GOLD, 0, 4, 8);
    shape.ball({0.19f, 0.89f, 0.1f}, {0.05f, 0.065f, 0.045f}, LEATHER, 0, 5, 8);
    // The cape lies lower in front, so that it leaves the chin free.
    shape.skin({{{0, 1.43f, -0.035f}, {0.12f, 0.11f}, cloth(0.62f), 1, 0, 0.4f},
                {{0, 1.4f, -0.03f}, {0.18f, 0.155f}, cloth(0.84f), 1, 0, 0.32f},
                {{0, 1.34f, -0.015f}, {0.262f, 0.195f}, cloth(0.88f), 1, 0, 0.16f},
                {{0, 1.27f, -0.005f}, {0.315f, 0.222f}, cloth(0.86f), 1, 0.01f, 0.05f},
                {{0, 1.185f, 0}, {0.34f, 0.24f}, cloth(0.82f), 1, 0.025f},
                {{0, 1.185f, 0}, {0.34f, 0.24f}, GOLD, 0.15f, 0.025f},
                {{0, 1.16f, 0}, {0.344f, 0.243f}, GOLD, 0.15f, 0.025f}},
               24);
    shape.skin({{{0, 1.43f, -0.12f}, {0, 0}, cloth(0.7f), 1},
                {{0, 1.41f, -0.16f}, {0.12f, 0.06f}, cloth(0.76f), 1},
                {{0, 1.33f, -0.21f}, {0.165f, 0.075f}, cloth(0.78f), 1},
                {{0, 1.24f, -0.235f}, {0.13f, 0.07f}, cloth(0.76f), 1},
                {{0, 1.14f, -0.25f}, {0.065f, 0.045f}, cloth(0.74f), 1},
                {{0.01f, 1.03f, -0.245f}, {0.02f, 0.02f}, cloth(0.72f), 1},
                {{0.012f, 1, -0.24f}, {0, 0}, cloth(0.72f), 1}},
               12);
    return shape.finish();
}

// About the belt: it falls in folds, and closes below.
std::shared_ptr<Mesh> make_skirt() {
    // The folds deepen from nothing at the belt to 0.07 at the hem, where the radius swings
    // between 0.93 and 1.07 of its size. Two rings in the same place with different colours make a
    // sharp edge; with one ring the colours would run into each other. After the hem the rings
    // climb back up inside as a dark lining.
    return SoftShape()
        .skin({{{0, 0.02f, 0}, {0.17f, 0.15f}, cloth(0.8f), 1},
               {{0, -0.03f, 0}, {0.182f, 0.16f}, cloth(0.86f), 1, 0.01f},
               {{0, -0.14f, 0}, {0.215f, 0.19f}, cloth(0.97f), 1, 0.03f},
               {{0, -0.3f, 0}, {0.265f, 0.24f}, cloth(1), 1, 0.05f},
               {{0, -0.455f, 0}, {0.308f, 0.285f}, cloth(1), 1, 0.065f},
               {{0, -0.455f, 0}, {0.308f, 0.285f}, cloth(0.72f), 1, 0.065f},
               {{0, -0.5f, 0}, {0.316f, 0.292f}, cloth(0.72f), 1, 0.07f},
               {{0, -0.5f, 0}, {0.316f, 0.292f}, cloth(0.3f), 1, 0.07f},
               {{0, -0.42f, 0}, {0.24f, 0.21f}, cloth(0.25f), 1},
               {{0, -0.38f, 0}, {0, 0}, cloth(0.2f), 1}},
              28)
        .finish();
}

// About the shoulder, which lies hidden under the hair; the sleeve widens toward the hand.
std::shared_ptr<Mesh> make_arm(float side) {
    SoftShape shape;
    // The arm's middle line, which leads outward as it goes down: for side 1, x is 0.004 at y
    // -0.12 and 0.094 at y -0.57. The sleeve and the hand both follow it, so they stay together
    // when it changes.
    const auto at = [side](float y) { return glm::vec3(side * (-0.02f - y * 0.2f), y, 0); };
    shape.skin({{at(-0.12f), {0, 0}, cloth(0.9f), 1},
                {at(-0.15f), {0.05f, 0.05f}, cloth(0.92f), 1},
                {at(-0.23f), {0.064f, 0.066f}, cloth(0.95f), 1},
                {at(-0.38f), {0.078f, 0.082f}, cloth(1), 1},
                {at(-0.53f), {0.118f, 0.124f}, cloth(1), 1},
                {at(-0.53f), {0.118f, 0.124f}, cloth(0.72f), 1},
                {at(-0.57f), {0.123f, 0.129f}, cloth(0.72f), 1},
                {at(-0.57f), {0.123f, 0.129f}, cloth(0.3f), 1},
                {at(-0.52f), {0.07f, 0.07f}, cloth(0.25f), 1},
                {at(-0.51f), {0, 0}, cloth(0.2f), 1}},
               12);
    // The hand's middle lies 0.04 below the sleeve's hem, so its upper part is hidden in the
    // opening.
    shape.ball(at(-0.61f), {0.058f, 0.066f, 0.06f}, SKIN, 0, 6, 10);
    // The thumb points forward and toward the body, hence the minus before side.
    shape.ball(at(-0.59f) + glm::vec3(-side * 0.03f, 0, 0.045f), {0.022f, 0.035f, 0.025f}, SKIN, 0, 4, 6);
    return shape.finish();
}

// About the hip: trousers, and a boot.
std::shared_ptr<Mesh> make_leg(float side) {
    SoftShape shape;
    // The trousers stay open below, at -0.46; the boot's cuff is wider there and covers the end.
    shape.skin({{{0, 0.05f, 0}, {0, 0}, cloth(0.8f), 1},
                {{0, 0, 0}, {0.09f, 0.092f}, cloth(0.85f), 1},
                {{0, -0.2f, 0}, {0.084f, 0.086f}, cloth(1), 1},
                {{0, -0.4f, 0}, {0.092f, 0.092f}, cloth(1), 1},
                {{0, -0.46f, 0}, {0.075f, 0.075f}, cloth(0.8f), 1}},
               12);
    // The boot begins inside its own cuff. Further down the rings move forward and grow longer
    // than wide, which gives the foot its toe; the last ring, without radius, closes the sole
    // flat.
    shape.skin({{{0, -0.43f, 0}, {0.07f, 0.07f}, LEATHER, 0.15f},
                {{0, -0.425f, 0}, {0.1f, 0.1f}, LEATHER.mixed({1, 1, 1}, 0.14f), 0.15f},
                {{0, -0.465f, 0}, {0.1f, 0.1f}, LEATHER.mixed({1, 1, 1}, 0.14f), 0.15f},
                {{0, -0.47f, 0}, {0.08f, 0.082f}, LEATHER, 0.15f},
                {{0, -0.57f, 0.005f}, {0.076f, 0.082f}, LEATHER, 0.15f},
                {{side * 0.006f, -0.62f, 0.04f}, {0.084f, 0.125f}, LEATHER, 0.15f},
                {{side * 0.008f, -0.67f, 0.055f}, {0.09f, 0.148f}, LEATHER, 0.15f},
                {{side * 0.008f, -0.672f, 0.055f}, {0.093f, 0.152f}, SOLE},
                {{side * 0.008f, -0.7f, 0.055f}, {0.088f, 0.146f}, SOLE},
                {{side * 0.008f, -0.7f, 0.055f}, {0, 0}, SOLE}},
               14);
    return shape.finish();
}

}  // namespace

const PersonShapes& PersonShapes::get() {
    // Built at the first call and kept. The order has to follow the fields in the header: they are
    // all of one type, so a swapped pair would compile and put a limb in the wrong place. Side -1
    // is the left.
    static const PersonShapes all{skull().finish(), make_plain_head(), make_torso(), make_skirt(),
                                  make_arm(-1),     make_arm(1),       make_leg(-1), make_leg(1)};
    return all;
}
