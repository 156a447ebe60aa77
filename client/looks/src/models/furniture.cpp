#include <cmath>

#include "thing_shapes.h"

namespace {

using namespace ThingShapes;

void legs(Drawing& on, float x, float z, float height, float radius, const Colour& colour) {
    for (const float side : {-x, x})
        for (const float end : {-z, z})
            on.body.post({side * 1.04f, 0, end * 1.04f}, {side, height, end}, radius * 0.8f, radius, colour, 7);
}

void kitchen_chair(Drawing& on) {
    legs(on, 0.17f, 0.17f, 0.42f, 0.032f, on.colour);
    on.body.box({0, 0.43f, 0}, {0.46f, 0.055f, 0.44f}, lit(on.colour, 0.1f), 0.02f);
    on.body.box({0, 0.468f, 0}, {0.36f, 0.03f, 0.34f}, {0.82f, 0.42f, 0.34f}, 0.015f);
    for (const float side : {-0.19f, 0.19f})
        on.body.post({side, 0.42f, -0.19f}, {side, 1.0f, -0.25f}, 0.03f, 0.026f, on.colour, 7);
    for (const float y : {0.64f, 0.78f, 0.93f})
        on.body.box({0, y, -0.205f - (y - 0.42f) * 0.1f}, {0.38f, 0.075f, 0.03f}, lit(on.colour, 0.07f), 0.012f);
}

void lounge_chair(Drawing& on) {
    const Colour cloth = on.colour;
    legs(on, 0.28f, 0.26f, 0.12f, 0.04f, DARK_WOOD);
    on.body.box({0, 0.2f, 0.02f}, {0.74f, 0.18f, 0.68f}, shaded(cloth, 0.12f), 0.06f);
    on.body.box({0, 0.32f, 0.07f}, {0.56f, 0.12f, 0.56f}, lit(cloth, 0.12f), 0.04f);
    on.body.at({0, 0.6f, -0.27f}, 0, -0.2f).box({}, {0.7f, 0.62f, 0.17f}, cloth, 0.07f).at({});
    for (const float side : {-1.0f, 1.0f}) {
        on.body.box({side * 0.34f, 0.36f, 0.04f}, {0.14f, 0.3f, 0.62f}, cloth, 0.06f);
        on.body.post({side * 0.34f, 0.5f, -0.26f}, {side * 0.34f, 0.5f, 0.34f}, 0.075f, 0.075f, lit(cloth, 0.06f), 10);
    }
    on.body.at({0.1f, 0.52f, -0.14f}, 0.25f, -0.35f).box({}, {0.3f, 0.3f, 0.08f}, CREAM, 0.035f);
    on.body.box({0, 0, 0.035f}, {0.2f, 0.2f, 0.025f}, lit(cloth, 0.3f), 0.01f).at({});
}

void bed(Drawing& on) {
    on.body.box({0, 0.2f, 0}, {0.86f, 0.18f, 1.9f}, WOOD, 0.03f);
    on.body.box({0, 0.34f, 0}, {0.8f, 0.16f, 1.84f}, CREAM, 0.05f);
    for (const float end : {-0.97f, 0.97f}) {
        const float tall = end < 0 ? 0.92f : 0.52f;
        on.body.box({0, tall * 0.5f + 0.05f, end}, {0.8f, tall * 0.8f, 0.06f}, lit(WOOD, 0.08f), 0.025f);
        for (const float side : {-0.42f, 0.42f}) {
            on.body.post({side, 0, end}, {side, tall, end}, 0.045f, 0.04f, WOOD, 8);
            on.body.ball({side, tall + 0.03f, end}, glm::vec3(0.06f), lit(WOOD, 0.1f));
        }
    }
    on.body.lump({0, 0.47f, -0.7f}, {0.3f, 0.09f, 0.17f}, {1, 0.99f, 0.95f}, 0.03f, 3);
    on.body.box({0, 0.4f, 0.3f}, {0.88f, 0.12f, 1.22f}, on.colour, 0.05f);
    on.body.box({0, 0.435f, -0.26f}, {0.885f, 0.09f, 0.16f}, lit(on.colour, 0.45f), 0.04f);
    for (int i = 0; i < 6; ++i)  // patches of a quilt
        on.body.box({0.24f * static_cast<float>(i % 2 * 2 - 1), 0.462f, 0.02f + 0.32f * static_cast<float>(i / 2)},
                    {0.3f, 0.012f, 0.22f}, i % 3 ? lit(on.colour, 0.25f) : shaded(on.colour, 0.12f), 0.005f);
}

void lamp(Drawing& on) {
    on.body.turned(
        {{0.19f, 0}, {0.17f, 0.06f}, {0.07f, 0.1f}, {0.045f, 0.2f}, {0.04f, 1.2f}, {0.08f, 1.24f}, {0.13f, 1.27f}},
        IRON, 10);
    on.body.ring({0, 0.55f, 0}, 0.03f, 0.075f, IRON);
    // A globe under a small hat, so that it shines from above as well.
    on.light.turned({{0.09f, 1.27f}, {0.145f, 1.33f}, {0.165f, 1.42f}, {0.145f, 1.51f}, {0.07f, 1.58f}},
                    on.colour.mixed(LAMPLIGHT, 0.6f), 10);
    on.body.turned({{0.085f, 1.56f}, {0.07f, 1.59f}, {0.025f, 1.64f}, {0.03f, 1.68f}, {0, 1.72f}}, GOLD, 8);
}

void table_of(Drawing& on, float width, float height, const Colour& wood) {
    legs(on, width * 0.5f - 0.13f, 0.3f, height - 0.05f, 0.05f, shaded(wood, 0.12f));
    for (int i = 0; i < 3; ++i)
        on.body.box({0, height - 0.03f, -0.27f + 0.27f * static_cast<float>(i)}, {width, 0.06f, 0.262f},
                    lit(wood, i % 2 ? 0.1f : 0.05f), 0.015f);
    on.body.box({0, height - 0.1f, 0}, {width - 0.26f, 0.08f, 0.6f}, shaded(wood, 0.1f), 0.01f);
}

void kitchen_table(Drawing& on) {
    table_of(on, 1.78f, 0.68f, on.colour);
    on.body.turned({{0.12f, 0.68f}, {0.15f, 0.74f}, {0.17f, 0.79f}, {0.13f, 0.79f}, {0, 0.75f}}, {0.45f, 0.62f, 0.78f},
                   12, {0.42f, 0, 0.05f});
    for (int i = 0; i < 3; ++i)
        on.body.ball({0.42f + 0.06f * std::cos(static_cast<float>(i) * 2.1f), 0.81f,
                      0.05f + 0.06f * std::sin(static_cast<float>(i) * 2.1f)},
                     glm::vec3(0.058f), i ? Colour{0.86f, 0.3f, 0.24f} : Colour{0.9f, 0.72f, 0.26f});
    on.body.turned({{0.06f, 0.68f}, {0.085f, 0.74f}, {0.08f, 0.86f}, {0.045f, 0.93f}, {0.055f, 0.97f}}, CREAM, 10,
                   {-0.45f, 0, -0.08f});
    for (int i = 0; i < 5; ++i) {
        const float angle = static_cast<float>(i) * 1.256f;
        const glm::vec3 top = glm::vec3(-0.45f, 1.12f, -0.08f) + glm::vec3(std::cos(angle), 0, std::sin(angle)) * 0.08f;
        on.body.post({-0.45f, 0.92f, -0.08f}, top, 0.008f, 0.008f, LEAF, 4);
        on.body.ball(top, glm::vec3(0.036f), i % 2 ? Colour{0.95f, 0.62f, 0.7f} : Colour{0.98f, 0.86f, 0.4f});
    }
}

void cat_basket(Drawing& on) {
    on.body.turned({{0.32f, 0}, {0.4f, 0.05f}, {0.43f, 0.2f}, {0.37f, 0.24f}, {0.31f, 0.18f}, {0.27f, 0.09f}},
                   on.colour, 16);
    on.body.ring({0, 0.21f, 0}, 0.35f, 0.45f, lit(on.colour, 0.12f));
    on.body.lump({0, 0.11f, 0}, {0.3f, 0.06f, 0.3f}, {0.83f, 0.45f, 0.42f}, 0.04f, 4);
}

void cauldron(Drawing& on) {
    for (int i = 0; i < 3; ++i) {
        const float angle = static_cast<float>(i) * 2.094f + 0.5f;
        on.body.post({std::cos(angle) * 0.34f, 0, std::sin(angle) * 0.34f},
                     {std::cos(angle) * 0.24f, 0.22f, std::sin(angle) * 0.24f}, 0.035f, 0.05f, on.colour, 6);
        on.body.at({std::cos(angle + 1) * 0.2f, 0.05f, std::sin(angle + 1) * 0.2f}, angle)
            .post({-0.2f, 0, 0}, {0.2f, 0, 0}, 0.045f, 0.04f, BARK, 6)
            .at({});
        on.light.lump({std::cos(angle) * 0.1f, 0.12f, std::sin(angle) * 0.1f}, {0.07f, 0.12f, 0.07f}, i ? FLAME : EMBER,
                      0.2f, i);
    }
    on.body.turned({{0.14f, 0.17f},
                    {0.34f, 0.28f},
                    {0.42f, 0.45f},
                    {0.38f, 0.62f},
                    {0.33f, 0.68f},
                    {0.4f, 0.73f},
                    {0.37f, 0.76f},
                    {0.3f, 0.7f}},
                   on.colour, 18);
    std::vector<glm::vec2> brew;
    for (int i = 0; i < 16; ++i)
        brew.emplace_back(std::cos(static_cast<float>(i) * PI / 8) * 0.33f,
                          std::sin(static_cast<float>(i) * PI / 8) * 0.33f);
    on.light.flat(brew, 0.69f, {0.46f, 0.86f, 0.5f});
    for (int i = 0; i < 5; ++i)
        on.light.ball(
            {std::cos(static_cast<float>(i) * 2.4f) * 0.18f, 0.7f, std::sin(static_cast<float>(i) * 2.4f) * 0.18f},
            glm::vec3(0.03f + 0.012f * static_cast<float>(i % 3)), {0.74f, 0.97f, 0.7f});
}

void chest_base(Drawing& on) {
    on.body.box({0, 0.19f, 0}, {0.78f, 0.34f, 0.52f}, on.colour, 0.03f);
    on.body.box({0, 0.37f, 0}, {0.68f, 0.02f, 0.42f}, {0.16f, 0.1f, 0.08f}, 0.005f);
    for (const float side : {-0.3f, 0.0f, 0.3f}) on.body.box({side, 0.19f, 0}, {0.07f, 0.36f, 0.55f}, IRON, 0.012f);
    on.body.box({0, 0.3f, 0.275f}, {0.15f, 0.15f, 0.04f}, GOLD, 0.015f);
    for (const float side : {-0.33f, 0.33f})
        for (const float end : {-0.2f, 0.2f}) on.body.ball({side, 0.03f, end}, glm::vec3(0.05f), IRON);
}

// From its hinge on.
void chest_lid(Drawing& on) {
    for (int i = 0; i < 5; ++i) {
        const float angle = PI * (static_cast<float>(i) + 0.5f) / 5;
        on.body.at({0, std::sin(angle) * 0.17f, 0.26f - std::cos(angle) * 0.24f}, 0, angle - PI / 2)
            .box({}, {0.78f, 0.05f, 0.16f}, lit(on.colour, i % 2 ? 0.12f : 0.05f), 0.015f);
        for (const float side : {-0.3f, 0.0f, 0.3f})
            on.body.box({side, 0.012f, 0}, {0.07f, 0.05f, 0.165f}, IRON, 0.012f);
    }
    // Its round ends.
    for (const float side : {-0.37f, 0.37f})
        on.body.at({side, 0, 0.26f}).post({-0.015f, 0, 0}, {0.015f, 0, 0}, 0.2f, 0.2f, lit(on.colour, 0.05f), 14);
    on.body.at({}).box({0, 0.01f, 0.54f}, {0.1f, 0.14f, 0.03f}, GOLD, 0.012f);
}

constexpr Shape SHAPES[] = {
    {"chest", chest_base},
    {"chest_lid", chest_lid},
    {"kitchen_chair", kitchen_chair},
    {"lounge_chair", lounge_chair},
    {"bed", bed},
    {"lamp", lamp, 1, 2.6f},
    {"kitchen_table", kitchen_table},
    {"cat_basket", cat_basket},
    {"cauldron", cauldron, 1, 1.6f},
};

}  // namespace

std::span<const ThingShapes::Shape> ThingShapes::furniture() { return SHAPES; }
