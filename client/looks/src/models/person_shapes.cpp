/*
 * Builds the meshes that people are put together from: heads, three cuts of clothing, legs, and a
 * blanket for sleepers. Most parts are skins stretched over a list of rings, given from top to
 * bottom, with balls, tubes and boxes added before the kit is finished into a mesh. Torsos and the
 * blanket are laid out in heights of the whole body, while skirts, arms and legs are measured from
 * the joint they hang on. Everything is made at the first call of get and shared from then on;
 * cut_for then chooses among the cuts by a seed.
 */
#include "client/models/person_shapes.h"

#include <cmath>

#include "client/models/head.h"
#include "client/models/kit.h"
#include "core/random.h"

namespace {

constexpr Colour SKIN{0.86f, 0.68f, 0.53f};
constexpr Colour LEATHER{0.36f, 0.24f, 0.17f}, SOLE{0.2f, 0.14f, 0.12f}, GOLD{0.93f, 0.72f, 0.28f};

// Cloth in the body's dye, lighter or darker.
constexpr Colour cloth(float shade) { return {shade, shade, shade}; }

// The head without a face, centred on the origin. It is returned unfinished, so that
// make_plain_head can add features to the same kit.
Kit skull() {
    Kit shape;
    std::vector<SoftRing> rings;
    constexpr int ROWS = 18;
    for (int i = 0; i <= ROWS; ++i) {
        // Runs from the crown at 0 to the chin at PI in 18 equal steps of 10 degrees, which makes
        // 19 rings.
        const float angle = PI * static_cast<float>(i) / ROWS;
        // A little fuller at the cheeks than above.
        const float out = i == 0 || i == ROWS ? 0 : std::sin(angle) * (1 - 0.05f * std::sin(angle * 2));
        // The end rings have a radius of exactly 0, which closes the skin at both poles. In
        // between, the factor is 0.95 at 45 degrees, above the middle, and 1.05 at 135 degrees,
        // below it.
        rings.push_back({{0, std::cos(angle) * Head::RADII.y, 0}, out * glm::vec2(Head::RADII.x, Head::RADII.z), SKIN});
    }
    shape.skin(rings, 28);
    // The ears' centres are sunk 0.014 into the widest part of the head, so they grow out of it
    // without a gap.
    for (const float side : {-1.0f, 1.0f})
        shape.ball({side * (Head::RADII.x - 0.014f), -0.03f, -0.01f}, {0.035f, 0.055f, 0.045f}, SKIN);
    return shape;
}

std::shared_ptr<Mesh> make_plain_head(bool sleeps) {
    constexpr Colour INK{0.2f, 0.14f, 0.25f}, WHITE{1, 1, 0.98f}, LIP{0.6f, 0.28f, 0.27f}, ROSE{0.9f, 0.56f, 0.46f};
    Kit shape = skull();
    for (const float side : {-1.0f, 1.0f}) {
        if (sleeps) {
            // The middle point lies 0.02 lower than the ends, so the closed lid sags in a curve.
            shape.tube(
                {{side * 0.07f, 0.012f, 0.258f}, {side * 0.112f, -0.008f, 0.252f}, {side * 0.154f, 0.012f, 0.236f}},
                0.009f, 0.009f, INK);
        } else {
            shape.ball({side * 0.112f, 0.012f, 0.242f}, {0.042f, 0.058f, 0.022f}, INK, 0, 8, 10);
            // The glint is moved by -0.012 in both eyes and not mirrored by side, so both seem to
            // catch the same light.
            shape.ball({side * 0.112f - 0.012f, 0.034f, 0.259f}, {0.016f, 0.02f, 0.01f}, WHITE, 0, 5, 8);
        }
        shape.blush({side * 0.19f, -0.1f, 0.19f}, 0.1f, SKIN.mixed(ROSE, 0.8f));
    }
    shape.ball({0, -0.055f, 0.272f}, {0.032f, 0.028f, 0.03f}, ROSE, 0, 6, 8);
    // The corners are 0.018 higher than the middle, which makes a slight smile.
    shape.tube(
        {{-0.05f, -0.125f, 0.236f}, {-0.02f, -0.143f, 0.236f}, {0.02f, -0.143f, 0.236f}, {0.05f, -0.125f, 0.236f}},
        0.009f, 0.009f, LIP);
    return shape.finish();
}

// The trunk from the neck to the belt, which all cuts have.
Kit trunk(const Colour& belt) {
    // The first and last rings have no radius, so the trunk is closed at the neck and below the
    // belt. The other parts overlap it and need not meet it edge to edge.
    Kit shape;
    shape.skin({{{0, 1.42f, 0}, {0, 0}, cloth(0.9f), 1},
                {{0, 1.4f, 0}, {0.11f, 0.1f}, cloth(0.95f), 1},
                {{0, 1.36f, 0}, {0.18f, 0.14f}, cloth(0.92f), 1},
                {{0, 1.28f, 0}, {0.205f, 0.155f}, cloth(0.95f), 1},
                {{0, 1.2f, 0}, {0.2f, 0.16f}, cloth(1), 1},
                {{0, 1.1f, 0}, {0.19f, 0.162f}, cloth(1), 1},
                {{0, 1, 0}, {0.182f, 0.16f}, cloth(0.9f), 1},
                {{0, 0.93f, 0}, {0.18f, 0.158f}, cloth(0.8f), 1},
                {{0, 0.92f, 0}, {0, 0}, cloth(0.6f), 1}},
               20);
    // The belt is an open band about 0.015 to 0.02 wider than the trunk beneath, so the two
    // surfaces do not cut through each other.
    shape.skin({{{0, 1.005f, 0}, {0.196f, 0.174f}, belt}, {{0, 0.94f, 0}, {0.203f, 0.18f}, belt}}, 20);
    return shape;
}

// With a short cape and the hood that hangs down its back.
std::shared_ptr<Mesh> caped_torso() {
    // In the cape below, two rings at one place with different colours make a sharp edge where a
    // single one would blend. The gold border, from 1.175 down to 1.15, is set off in this way at
    // both ends. The last ring goes back up and inward in a dark shade, which gives the cape an
    // underside.
    Kit shape = trunk(LEATHER);
    shape.ball({0, 0.972f, 0.18f}, {0.042f, 0.038f, 0.02f}, GOLD, 0, 4, 8);
    shape.ball({0.19f, 0.89f, 0.1f}, {0.05f, 0.065f, 0.045f}, LEATHER, 0, 5, 8);
    // The cape lies lower in front, so that it leaves the chin free.
    shape.skin({{{0, 1.43f, -0.035f}, {0.12f, 0.11f}, cloth(0.62f), 1, 0, 0.4f},
                {{0, 1.4f, -0.03f}, {0.18f, 0.155f}, cloth(0.84f), 1, 0, 0.32f},
                {{0, 1.34f, -0.015f}, {0.262f, 0.195f}, cloth(0.88f), 1, 0, 0.16f},
                {{0, 1.27f, -0.005f}, {0.325f, 0.225f}, cloth(0.86f), 1, 0.01f, 0.05f},
                {{0, 1.175f, 0}, {0.365f, 0.25f}, cloth(0.82f), 1, 0.025f},
                {{0, 1.175f, 0}, {0.365f, 0.25f}, GOLD, 0.15f, 0.025f},
                {{0, 1.15f, 0}, {0.369f, 0.253f}, GOLD, 0.15f, 0.025f},
                {{0, 1.15f, 0}, {0.369f, 0.253f}, cloth(0.4f), 1, 0.025f},
                {{0, 1.2f, 0}, {0.3f, 0.2f}, cloth(0.35f), 1}},
               24);
    // The hood is closed at both ends. Its rings move back from -0.12 to about -0.25 as they go
    // down, so it hangs behind the cape and narrows to a tip at height 1.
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

// With a thick scarf, whose end hangs down the back, and a bag on its strap.
std::shared_ptr<Mesh> scarfed_torso() {
    constexpr Colour WOOL{0.96f, 0.91f, 0.8f};
    Kit shape = trunk(LEATHER);
    // Two windings of one shape: the second lies 0.055 lower and is slightly wider. As each is
    // 0.085 high they overlap by 0.03, and no gap shows between them.
    for (const float turn : {0.0f, 1.0f})
        shape.skin(
            {{{0, 1.445f - 0.055f * turn, -0.01f}, {0.13f + 0.02f * turn, 0.12f + 0.02f * turn}, WOOL, 0, 0, 0.2f},
             {{0, 1.43f - 0.055f * turn, -0.01f}, {0.2f + 0.025f * turn, 0.175f + 0.02f * turn}, WOOL, 0, 0.02f, 0.2f},
             {{0, 1.39f - 0.055f * turn, -0.01f},
              {0.21f + 0.025f * turn, 0.185f + 0.02f * turn},
              WOOL.mixed({0.6f, 0.5f, 0.45f}, 0.25f),
              0,
              0.02f,
              0.2f},
             {{0, 1.36f - 0.055f * turn, -0.01f}, {0.15f, 0.13f}, WOOL.mixed({0.6f, 0.5f, 0.45f}, 0.5f), 0, 0, 0.2f}},
            20);
    // The loose end runs behind the back, at depths from -0.19 to -0.215, outside the trunk, whose
    // radius there is at most 0.162.
    shape.tube({{-0.07f, 1.38f, -0.19f}, {-0.09f, 1.25f, -0.215f}, {-0.08f, 1.1f, -0.2f}}, 0.055f, 0.07f, WOOL, 0, 8);
    shape.ball({-0.08f, 1.055f, -0.2f}, {0.075f, 0.025f, 0.045f}, cloth(0.9f), 1, 4, 8);
    // The strap is two tubes, one over the chest and one over the back. Both start at x -0.14 near
    // the shoulder and end at x 0.2, height 0.95, beside the bag, so a change to one end needs the
    // same change in the other tube.
    shape.tube({{-0.14f, 1.36f, 0.1f}, {-0.03f, 1.2f, 0.17f}, {0.12f, 1.03f, 0.165f}, {0.2f, 0.95f, 0.06f}}, 0.02f,
               0.02f, LEATHER, 0, 6);
    shape.tube({{-0.14f, 1.36f, -0.1f}, {-0.02f, 1.2f, -0.165f}, {0.13f, 1.03f, -0.16f}, {0.2f, 0.95f, -0.04f}}, 0.02f,
               0.02f, LEATHER, 0, 6);
    shape.box({0.235f, 0.87f, 0.01f}, {0.08f, 0.16f, 0.2f}, LEATHER.mixed({1, 1, 1}, 0.08f), 0.025f);
    shape.box({0.26f, 0.9f, 0.01f}, {0.06f, 0.1f, 0.21f}, LEATHER, 0.02f);
    return shape.finish();
}

// With a broad collar that ends in points, a sash, and a pale panel down the front.
std::shared_ptr<Mesh> robed_torso() {
    constexpr Colour PALE{1, 0.97f, 0.88f};
    // Also given to trunk as the belt's colour, so the belt does not show as a stripe of its own
    // under the sash.
    const Colour sash = GOLD.mixed(LEATHER, 0.25f);
    Kit shape = trunk(sash);
    // The sash is 0.12 high where the belt is 0.065, and covers it above and below.
    shape.skin({{{0, 1.05f, 0}, {0.192f, 0.168f}, sash}, {{0, 0.93f, 0}, {0.206f, 0.184f}, sash.mixed(LEATHER, 0.2f)}},
               20);
    shape.tube({{0.1f, 0.98f, 0.17f}, {0.12f, 0.86f, 0.215f}, {0.115f, 0.72f, 0.25f}}, 0.024f, 0.034f, sash, 0, 6);
    // The strong folds of 0.09 at the lower edge draw the collar out into points. After that edge,
    // at 1.235, the last ring turns up and inward to 1.27, so that the collar has a dark
    // underside.
    shape.skin({{{0, 1.46f, -0.04f}, {0.15f, 0.14f}, cloth(0.5f), 1, 0, 0.35f},
                {{0, 1.47f, -0.045f}, {0.175f, 0.16f}, PALE, 0.62f, 0, 0.35f},
                {{0, 1.4f, -0.02f}, {0.19f, 0.16f}, PALE, 0.6f, 0, 0.25f},
                {{0, 1.33f, -0.01f}, {0.27f, 0.2f}, PALE, 0.6f, 0, 0.12f},
                {{0, 1.25f, 0}, {0.335f, 0.235f}, PALE, 0.6f, 0.09f},
                {{0, 1.235f, 0}, {0.34f, 0.24f}, cloth(0.5f), 1, 0.09f},
                {{0, 1.27f, 0}, {0.26f, 0.18f}, cloth(0.4f), 1}},
               28);
    return shape.finish();
}

// Skirts hang about the belt: they fall in folds, and close below.
struct Hem {
    // One ring of a skirt: y is its height from the belt, negative downward; wide and deep are its
    // radii to the side and to the front; folds is how strongly the cloth is pleated there.
    float y, wide, deep, folds;
};
// Needs at least one hem in falls, since the border and the underside are derived from the last.
// The hems must go downward, in the order in which the skin is to run.
std::shared_ptr<Mesh> make_skirt(const std::vector<Hem>& falls, float border) {
    std::vector<SoftRing> rings{{{0, 0.02f, 0}, {0.17f, 0.15f}, cloth(0.8f), 1},
                                {{0, -0.03f, 0}, {0.182f, 0.16f}, cloth(0.86f), 1, 0.01f}};
    for (const Hem& at : falls) rings.push_back({{0, at.y, 0}, {at.wide, at.deep}, cloth(1), 1, at.folds});
    const Hem& end = falls.back();
    // The border stands out a little from the cloth: a width of 0.308 becomes about 0.316 at the
    // edge.
    const glm::vec2 radii(end.wide, end.deep), edge = radii * 1.025f;
    // Repeats the last hem in a darker shade, so the border begins with a sharp line. With the
    // first cut's -0.455 and border of 0.045 it ends at -0.5.
    rings.push_back({{0, end.y, 0}, radii, cloth(0.72f), 1, end.folds});
    rings.push_back({{0, end.y - border, 0}, edge, cloth(0.72f), 1, end.folds});
    rings.push_back({{0, end.y - border, 0}, edge, cloth(0.3f), 1, end.folds});
    // From the edge the skin turns back up inside, to 0.76 of the radii and then to a point. This
    // closes the skirt with a dark floor, 0.06 to 0.1 above the last hem, instead of leaving it
    // open to view.
    rings.push_back({{0, end.y + 0.06f, 0}, radii * 0.76f, cloth(0.25f), 1});
    rings.push_back({{0, end.y + 0.1f, 0}, {0, 0}, cloth(0.2f), 1});
    return Kit().skin(rings, 28).finish();
}

// Over the thighs, and down from the knees as far as the cloth goes.
std::shared_ptr<Mesh> make_lap(float falls) {
    // The last number of a ring tips it, in radians. From 0 to -1.3, about 74 degrees, the rings
    // turn from lying flat to standing nearly upright, so the cloth bends from the waist forward
    // over the thighs.
    std::vector<SoftRing> rings{{{0, 0.02f, 0}, {0.17f, 0.15f}, cloth(0.8f), 1},
                                {{0, -0.05f, 0}, {0.192f, 0.165f}, cloth(0.88f), 1, 0.01f, -0.15f},
                                {{0, -0.115f, 0.045f}, {0.215f, 0.17f}, cloth(0.95f), 1, 0.01f, -0.7f},
                                {{0, -0.155f, 0.13f}, {0.225f, 0.13f}, cloth(1), 1, 0.015f, -1.3f}};
    // With 0 the cloth ends on the thighs, still facing forward. Otherwise it passes the knees and
    // hangs down: a fall of 0.3 ends at -0.56, with radii of 0.264 and 0.14, and lies level there.
    if (falls > 0) {
        rings.push_back({{0, -0.165f, 0.27f}, {0.23f, 0.118f}, cloth(1), 1, 0.015f, -1.5f});
        rings.push_back({{0, -0.185f, 0.35f}, {0.232f, 0.118f}, cloth(1), 1, 0.015f, -1.05f});
        rings.push_back({{0, -0.24f, 0.385f}, {0.235f, 0.11f}, cloth(0.98f), 1, 0.02f, -0.4f});
        rings.push_back(
            {{0, -0.26f - falls, 0.385f}, {0.24f + falls * 0.08f, 0.11f + falls * 0.1f}, cloth(0.95f), 1, 0.04f});
    }
    // A copy of whichever ring came last, so the border takes on its place, folds and tip in both
    // cases.
    SoftRing hem = rings.back();
    hem.colour = cloth(0.72f);
    rings.push_back(hem);
    // The direction in which the cloth leaves that ring, square to its plane. Without a tip it is
    // straight down; with -1.3 it is mostly forward, about (0, -0.27, 0.96).
    const glm::vec3 way(0, -std::cos(hem.tip), -std::sin(hem.tip));
    hem.at += 0.04f * way;
    rings.push_back(hem);
    hem.colour = cloth(0.3f);
    rings.push_back(hem);
    // After 0.04 forward this goes 0.05 back, so the closing point lies 0.01 inside the cloth,
    // behind the border.
    hem.at -= 0.05f * way;
    hem.radii = {0, 0};
    rings.push_back(hem);
    return Kit().skin(rings, 24).finish();
}

// About the shoulder, which lies hidden under the cape. `bell` is how far the sleeve widens toward the hand.
std::shared_ptr<Mesh> make_arm(float side, float bell) {
    Kit shape;
    // The arm slants away from the body by 0.31 for each unit down: the hand, at -0.53, is about
    // 0.16 out to its side. A side of -1 mirrors it.
    const auto at = [side](float y) { return glm::vec3(side * -y * 0.31f, y, 0); };
    // Gives a cuff of 0.12, 0.08 or 0.15 for the three cuts. At -0.3 only 0.35 of the bell is
    // added, so the widening comes mostly below the elbow.
    const float cuff = 0.075f + bell;
    shape.skin({{at(0), {0, 0}, cloth(0.9f), 1},
                {at(-0.02f), {0.055f, 0.055f}, cloth(0.92f), 1},
                {at(-0.14f), {0.066f, 0.068f}, cloth(0.95f), 1},
                {at(-0.3f), {0.07f + bell * 0.35f, 0.074f + bell * 0.35f}, cloth(1), 1},
                {at(-0.45f), {cuff, cuff + 0.005f}, cloth(1), 1},
                {at(-0.45f), {cuff, cuff + 0.005f}, cloth(0.72f), 1},
                {at(-0.49f), {cuff + 0.005f, cuff + 0.01f}, cloth(0.72f), 1},
                {at(-0.49f), {cuff + 0.005f, cuff + 0.01f}, cloth(0.3f), 1},
                {at(-0.44f), {0.07f, 0.07f}, cloth(0.25f), 1},
                {at(-0.43f), {0, 0}, cloth(0.2f), 1}},
               12);
    // The hand reaches up to about -0.464, above the cuff's edge at -0.49, so it begins within the
    // sleeve. The sleeve's dark inside closes higher still, at -0.43.
    shape.ball(at(-0.53f), {0.056f, 0.066f, 0.06f}, SKIN, 0, 6, 10);
    // The thumb is set toward the body and forward, which is why its offset takes the opposite
    // sign of side.
    shape.ball(at(-0.51f) + glm::vec3(-side * 0.03f, 0, 0.045f), {0.022f, 0.035f, 0.025f}, SKIN, 0, 4, 6);
    return shape.finish();
}

// The rings are measured from the hip of a standing leg, with the sole at -0.7; `moved` shifts the
// whole boot to where the foot is. The lower rings move forward and grow longer, so the toe
// reaches 0.203 ahead and the heel only 0.093 back.
void boot(Kit& on, float side, const glm::vec3& moved) {
    std::vector<SoftRing> rings{{{0, -0.43f, 0}, {0.07f, 0.07f}, LEATHER, 0.15f},
                                {{0, -0.425f, 0}, {0.1f, 0.1f}, LEATHER.mixed({1, 1, 1}, 0.14f), 0.15f},
                                {{0, -0.465f, 0}, {0.1f, 0.1f}, LEATHER.mixed({1, 1, 1}, 0.14f), 0.15f},
                                {{0, -0.47f, 0}, {0.08f, 0.082f}, LEATHER, 0.15f},
                                {{0, -0.57f, 0.005f}, {0.076f, 0.082f}, LEATHER, 0.15f},
                                {{side * 0.006f, -0.62f, 0.04f}, {0.084f, 0.125f}, LEATHER, 0.15f},
                                {{side * 0.008f, -0.67f, 0.055f}, {0.09f, 0.148f}, LEATHER, 0.15f},
                                {{side * 0.008f, -0.672f, 0.055f}, {0.093f, 0.152f}, SOLE},
                                {{side * 0.008f, -0.7f, 0.055f}, {0.088f, 0.146f}, SOLE},
                                {{side * 0.008f, -0.7f, 0.055f}, {0, 0}, SOLE}};
    for (SoftRing& ring : rings) ring.at += moved;
    on.skin(rings, 14);
}

// About the hip: trousers, and a boot.
std::shared_ptr<Mesh> make_leg(float side) {
    Kit shape;
    // The trouser leg is left open below, at -0.46. That end is hidden in the boot, whose
    // turned-over top reaches up to -0.425.
    shape.skin({{{0, 0.05f, 0}, {0, 0}, cloth(0.8f), 1},
                {{0, 0, 0}, {0.09f, 0.092f}, cloth(0.85f), 1},
                {{0, -0.2f, 0}, {0.084f, 0.086f}, cloth(1), 1},
                {{0, -0.4f, 0}, {0.092f, 0.092f}, cloth(1), 1},
                {{0, -0.46f, 0}, {0.075f, 0.075f}, cloth(0.8f), 1}},
               12);
    boot(shape, side, {0, 0, 0});
    return shape.finish();
}

// The thigh lies on the seat, and the boot stands on the floor before it.
std::shared_ptr<Mesh> make_bent_leg(float side) {
    // The knee lies 0.33 before the hip, and the boot is raised by 0.25, so its sole is at -0.45
    // instead of -0.7. Its top then comes to -0.175 and still covers the end of the trouser leg at
    // -0.2.
    constexpr float KNEE = 0.33f, LIFT = 0.25f;
    Kit shape;
    shape.tube({{0, 0.085f, 0},
                {0, 0.085f, 0.16f},
                {0, 0.08f, KNEE - 0.04f},
                {0, 0.045f, KNEE},
                {0, -0.06f, KNEE},
                {0, -0.2f, KNEE}},
               0.092f, 0.08f, cloth(1), 1, 12);
    boot(shape, side, {0, LIFT, KNEE});
    return shape.finish();
}

// It lies over who sleeps, from the chest down, and is turned over at its upper end.
std::shared_ptr<Mesh> make_blanket() {
    constexpr Colour LINEN{0.97f, 0.94f, 0.86f};
    Kit shape;
    // The linen runs over the upper edge and down to 1.06. The cloth begins at the same height but
    // 0.01 narrower, so the turned-over part seems to lie on top of it.
    std::vector<SoftRing> rings{{{0, 1.2f, 0}, {0.36f, 0.17f}, LINEN},
                                {{0, 1.22f, 0}, {0.4f, 0.215f}, LINEN},
                                {{0, 1.06f, 0}, {0.415f, 0.23f}, LINEN},
                                {{0, 1.06f, 0}, {0.405f, 0.22f}, cloth(1), 1}};
    // Five rings from 0.88 down to 0.16, each 0.012 flatter than the one before, so the blanket
    // sinks from 0.208 to 0.16 toward the feet. The two rings after them close it there.
    for (int i = 1; i < 6; ++i) {
        const auto down = static_cast<float>(i);
        rings.push_back({{0, 1.06f - 0.18f * down, 0}, {0.405f, 0.22f - 0.012f * down}, cloth(1), 1, 0.012f});
    }
    rings.push_back({{0, 0.06f, 0}, {0.37f, 0.13f}, cloth(0.9f), 1});
    rings.push_back({{0, 0.01f, 0}, {0, 0}, cloth(0.8f), 1});
    return shape.skin(rings, 28).finish();
}

}  // namespace

// The returned shapes live until the program ends, so references to them may be kept. In each cut
// the arm for side -1 comes before the one for side 1, and the lap matches the skirt: short cloth
// gets a fall of 0, the long robe 0.3.
const PersonShapes& PersonShapes::get() {
    static const PersonShapes all = [] {
        PersonShapes made;
        made.cuts[0] = {
            caped_torso(),
            make_skirt(
                {{-0.14f, 0.215f, 0.19f, 0.03f}, {-0.3f, 0.265f, 0.24f, 0.05f}, {-0.455f, 0.308f, 0.285f, 0.065f}},
                0.045f),
            make_arm(-1, 0.045f), make_arm(1, 0.045f), make_lap(0.04f)};
        made.cuts[1] = {scarfed_torso(),
                        make_skirt({{-0.1f, 0.205f, 0.18f, 0.02f}, {-0.22f, 0.235f, 0.205f, 0.03f}}, 0.035f),
                        make_arm(-1, 0.005f), make_arm(1, 0.005f), make_lap(0)};
        made.cuts[2] = {robed_torso(),
                        make_skirt({{-0.14f, 0.21f, 0.19f, 0.02f},
                                    {-0.4f, 0.25f, 0.235f, 0.045f},
                                    {-0.65f, 0.3f, 0.285f, 0.06f},
                                    {-0.79f, 0.335f, 0.32f, 0.07f}},
                                   0.05f),
                        make_arm(-1, 0.075f), make_arm(1, 0.075f), make_lap(0.3f)};
        made.head = skull().finish();
        made.plain_head = make_plain_head(false);
        made.sleeping_head = make_plain_head(true);
        made.leg_left = make_leg(-1);
        made.leg_right = make_leg(1);
        made.bent_left = make_bent_leg(-1);
        made.bent_right = make_bent_leg(1);
        made.blanket = make_blanket();
        return made;
    }();
    return all;
}

const PersonShapes::Cut& PersonShapes::cut_for(std::string_view seed) const {
    // Without a seed there is nothing to draw from, so the first cut stands in.
    if (seed.empty()) return cuts[0];
    // The same seed gives the same cut each time. The prefix keeps this draw apart from others
    // made from the bare seed. The bounds are the first and last places that get fills in cuts,
    // and must change along with them.
    return cuts[static_cast<std::size_t>(Random::from_text("cut " + std::string(seed)).whole(0, 2))];
}
