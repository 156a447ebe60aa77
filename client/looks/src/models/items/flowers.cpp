// What blooms, and what has leaves to keep.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

void bellflower(Drawing& on) {
    stalk(on.body, {{-0.04f, 0, 0}, {-0.07f, 0.2f, 0}, {-0.01f, 0.36f, 0.02f}, {0.09f, 0.37f, 0.04f}}, 0.016f, STALK);
    // The bell is modelled one unit long, then scaled by size and hung in place. The direction has
    // to be of unit length, as the callers see to, or the crumb would no longer sit at 0.92 of the
    // depth, just inside the mouth.
    const auto bell = [&](const glm::vec3& hangs, const glm::vec3& towards, float size) {
        Kit cup;
        // The second profile runs back inside from 0.99 to 0.5 in a darker tone, which gives the
        // open cup an inner wall.
        cup.turned({{0, 0}, {0.35f, 0.1f}, {0.45f, 0.55f}, {0.5f, 0.8f}, {0.72f, 1}}, on.colour, 6)
            .turned({{0.7f, 0.99f}, {0.3f, 0.5f}}, shaded(on.colour, 0.4f), 6);
        cup.blush({0, 1, 0}, 0.75f, lit(on.colour, 0.35f));
        on.body.add(cup, along(hangs, hangs + towards) * placement({}, {}, glm::vec3(size)));
        crumb(on.body, hangs + towards * size * 0.92f, glm::vec3(size * 0.17f), SUNSHINE);
    };
    bell({0.1f, 0.37f, 0.04f}, glm::normalize(glm::vec3(0.3f, -1, 0.15f)), 0.16f);
    bell({0.0f, 0.36f, 0.04f}, glm::normalize(glm::vec3(0, -1, 0.6f)), 0.14f);
    bell({-0.07f, 0.26f, 0}, glm::normalize(glm::vec3(-0.6f, -0.9f, -0.1f)), 0.13f);
    on.body.blade({-0.04f, 0, 0}, {0.14f, 0.08f, 0.08f}, 0.06f, 0.05f, STALK);
    on.body.blade({-0.04f, 0, 0}, {-0.18f, 0.07f, -0.06f}, 0.06f, 0.05f, shaded(STALK, 0.1f));
}

void sunflower(Drawing& on) {
    const glm::vec3 head(0, 0.27f, 0.02f), sun(0.05f, 1, 0.5f);
    stalk(on.body, {{-0.06f, 0, -0.06f}, {-0.06f, 0.14f, -0.07f}, {0, 0.26f, 0}}, 0.022f, STALK);
    bloom(on.body, head, sun, {13, 0.2f, 0.085f, 0.015f, on.colour.mixed({1, 0.6f, 0.1f}, 0.35f)});
    // The second wreath is shorter, 0.17 against 0.2, a little higher and tilted differently, so
    // the first one shows between and beyond its petals.
    bloom(on.body, head + sun * 0.008f, {0.2f, 1, 0.5f}, {13, 0.17f, 0.08f, 0.05f, on.colour});
    // The seed disc starts 0.015 along the same direction, beyond the second wreath at 0.008, so
    // it covers the middle of both.
    const glm::mat4 on_head = along(head + sun * 0.015f, head + sun);
    on.body.add(Kit()
                    .cut({{0.1f, 0}, {0.085f, 0.03f}, {0.04f, 0.035f}}, {0.42f, 0.24f, 0.12f}, 9, 0.1f)
                    .cut({{0.045f, 0.035f}, {0, 0.028f}}, {0.27f, 0.15f, 0.09f}, 9, 0.05f),
                on_head);
    on.body.blade({-0.06f, 0.08f, -0.06f}, {0.16f, 0.06f, -0.04f}, 0.1f, 0.05f, STALK);
    on.body.blade({-0.06f, 0.1f, -0.06f}, {-0.22f, 0.08f, 0.02f}, 0.1f, 0.05f, shaded(STALK, 0.1f));
}

// A posy, tied with a ribbon.
void wild_flowers(Drawing& on) {
    const struct {
        glm::vec3 head;
        Petals petals;
    } flowers[] = {{{0.0f, 0.33f, 0.06f}, {6, 0.1f, 0.09f, 0.03f, on.colour}},
                   {{0.14f, 0.29f, 0.0f}, {5, 0.085f, 0.09f, 0.025f, {0.55f, 0.62f, 0.98f}}},
                   {{-0.14f, 0.28f, 0.03f}, {8, 0.09f, 0.055f, 0.015f, {1, 0.98f, 0.93f}}},
                   {{0.01f, 0.3f, -0.13f}, {5, 0.085f, 0.09f, 0.03f, {1, 0.8f, 0.3f}}}};
    for (const auto& flower : flowers) {
        // The foot lies across the middle from the head: a head at x = 0.14 stands on x = -0.042.
        // All the stalks then cross at height 0.11, where the ribbon is tied below.
        const glm::vec3 foot = flower.head * glm::vec3(-0.3f, 0, -0.3f);
        stalk(on.body, {foot, {0, 0.11f, 0}, flower.head}, 0.013f, STALK);
        // The flowers lean away from the middle, but the added 0.25 brings them forward: the one
        // at the back gets -0.13 * 2 + 0.25 = -0.01 and so looks almost straight up.
        const glm::vec3 towards = glm::normalize(glm::vec3(flower.head.x * 3, 0.9f, flower.head.z * 2 + 0.25f));
        bloom(on.body, flower.head, towards, flower.petals);
        crumb(on.body, flower.head + towards * 0.012f, glm::vec3(0.026f),
              flower.petals.count == 5 ? Colour{1, 0.97f, 0.85f} : SUNSHINE);
    }
    on.body.blade({0, 0.12f, 0}, {0.17f, 0.2f, 0.12f}, 0.06f, 0.04f, STALK);
    on.body.blade({0, 0.12f, 0}, {-0.17f, 0.19f, -0.1f}, 0.06f, 0.04f, shaded(STALK, 0.08f));
    on.body.cut({{0.035f, 0.09f}, {0.042f, 0.11f}, {0.035f, 0.13f}}, {0.85f, 0.25f, 0.35f}, 6);
}

void water_lily(Drawing& on) {
    const Colour pad{0.33f, 0.6f, 0.34f};
    std::vector<glm::vec2> leaf{{0.02f, 0.01f}};
    for (int i = 0; i <= 11; ++i) {
        // The rim stops 0.5 radians short of a full circle. Together with the first point, near
        // the middle, that cuts the notch of the pad.
        const float angle = 0.95f + (2 * PI - 0.5f) * static_cast<float>(i) / 11;
        leaf.push_back(0.225f * glm::vec2(std::cos(angle), std::sin(angle)));
    }
    on.body.flat(leaf, 0.008f, pad);
    // The outline is shrunk in place, so the full pad has to be drawn first. The smaller one lies
    // 0.003 higher to stay visible.
    for (auto& at : leaf) at *= 0.82f;
    on.body.flat(leaf, 0.011f, lit(pad, 0.16f));
    const auto row = [&](int count, float reach, float lift, float width, float turn, const Colour& colour) {
        for (int i = 0; i < count; ++i) {
            const float turns = turn + static_cast<float>(i) / static_cast<float>(count);
            on.body.blade(around(turns, 0.02f, 0.02f), around(turns, reach, lift), width, -0.02f, colour);
        }
    };
    row(7, 0.18f, 0.075f, 0.1f, 0, on.colour.mixed({0.93f, 0.42f, 0.62f}, 0.5f));
    // The shift of 0.07 is about half a petal of the outer row, 1 / 7 / 2 = 0.071, so the first
    // inner petal stands over a gap.
    row(6, 0.125f, 0.135f, 0.09f, 0.07f, on.colour);
    berry(on.body, {0, 0.065f, 0}, 0.042f, SUNSHINE);
}

void edelweiss(Drawing& on) {
    const Colour woolly{0.55f, 0.66f, 0.53f};
    const glm::vec3 head(0, 0.19f, 0.02f), towards(0.05f, 1, 0.5f);
    stalk(on.body, {{0.02f, 0, -0.06f}, {0.02f, 0.1f, -0.05f}, {0, 0.18f, 0}}, 0.022f, woolly);
    bloom(on.body, head, towards, {7, 0.2f, 0.055f, 0.012f, on.colour.mixed({0.7f, 0.78f, 0.68f}, 0.55f)});
    bloom(on.body, head + glm::vec3(0, 0.014f, 0.008f), {0.5f, 1, 0.5f}, {6, 0.155f, 0.07f, 0.04f, on.colour});
    const glm::mat4 turn = along(head, head + towards);
    for (int i = 0; i < 6; ++i) {
        // Five crumbs form a ring; the sixth, i = 5, sits in its middle and a little higher, 0.04
        // against 0.03.
        const glm::vec3 at = i == 5 ? glm::vec3(0, 0.04f, 0) : around(static_cast<float>(i) / 5, 0.042f, 0.03f);
        crumb(on.body, turn * glm::vec4(at, 1), glm::vec3(0.026f),
              i % 2 ? Colour{0.95f, 0.78f, 0.3f} : Colour{0.8f, 0.74f, 0.34f});
    }
    for (int i = 0; i < 3; ++i)
        on.body.blade({0.02f, 0, -0.05f}, around(static_cast<float>(i) / 3 + 0.1f, 0.17f, 0.05f), 0.06f, 0.05f, woolly);
}

void four_leaved_clover(Drawing& on) {
    const glm::vec3 middle(0, 0.17f, 0);
    stalk(on.body, {{0.1f, 0, -0.05f}, {0.07f, 0.08f, -0.05f}, {0, 0.165f, 0}}, 0.018f, shaded(on.colour, 0.15f));
    for (int i = 0; i < 4; ++i) {
        Kit leaf;
        leaf.plate(heart(0.205f), 0.014f, 0, i % 2 ? on.colour : lit(on.colour, 0.16f), 0.02f);
        for (const float side : {-1.0f, 1.0f})  // the pale arrow
            leaf.flat({{0, -0.1f}, {side * 0.05f, -0.13f}, {side * 0.055f, -0.11f}, {0, -0.07f}}, 0.009f,
                      lit(on.colour, 0.7f));
        // Read from right to left: the leaf is narrowed, tilted and pushed out, then given its
        // quarter turn, and last tipped with the whole clover. With the turn done first, all four
        // would tilt and shift the same way.
        on.body.add(leaf, along(middle, middle + glm::vec3(0.08f, 1, 0.38f)) *
                              placement({}, {0, PI / 2 * static_cast<float>(i) + 0.5f, 0}, glm::vec3(1)) *
                              placement({0, 0, -0.018f}, {0.22f, 0, 0}, {0.85f, 1, 1}));
    }
}

void heart_leaf(Drawing& on) {
    Kit leaf;
    leaf.plate(heart(0.4f), 0.014f, 0.0f, on.colour, 0.07f);
    const Colour vein = lit(on.colour, 0.55f);
    leaf.tube({{0, 0.006f, -0.32f}, {0, 0.012f, -0.3f}, {0, 0.01f, -0.05f}}, 0.014f, 0.006f, vein, 0, 4);
    for (const float side : {-1.0f, 1.0f})
        for (const float z : {-0.28f, -0.18f})
            leaf.flat({{0, z}, {side * 0.13f, z - 0.075f}, {side * 0.12f, z - 0.06f}, {0, z + 0.02f}}, 0.01f, vein);
    // The stem carries on behind the notch.
    leaf.tube({{0, 0.004f, -0.33f}, {0.02f, 0.01f, -0.42f}, {0.06f, 0.05f, -0.47f}}, 0.016f, 0.013f,
              {0.72f, 0.42f, 0.3f}, 0, 4);
    // The vein and stem lie at negative z, from -0.05 to -0.47, so the leaf is moved 0.17 forward
    // to bring it back over the origin.
    on.body.add(leaf,
                placement({0, 0.02f, 0.17f}, {0.45f, 0, 0}, glm::vec3(1)) * placement({}, {0, 0.12f, 0}, glm::vec3(1)));
}

// A table name need not match its function: heart_shaped_leaf is drawn by heart_leaf. What is not
// listed here cannot be reached from outside.
constexpr Shape SHAPES[] = {
    {"bellflower", bellflower},        {"sunflower", sunflower}, {"wild_flowers", wild_flowers},
    {"water_lily", water_lily},        {"edelweiss", edelweiss}, {"four_leaved_clover", four_leaved_clover},
    {"heart_shaped_leaf", heart_leaf},
};

}  // namespace

std::span<const ThingShapes::Shape> ItemShapes::flowers() { return SHAPES; }
