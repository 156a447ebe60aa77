/*
 * Builds two houses and a tent out of simple solids and hands them out as a table that pairs a
 * name with a drawing function. Such a function adds its pieces to the Drawing it gets: solid
 * parts to body, window panes and the lamp to light. Both houses run through house(), which calls
 * roof() and window(). A placement set with at() holds for the pieces that follow, so both helpers
 * put body back to the origin with at({}) before they return.
 */
#include <cmath>

#include "thing_shapes.h"

namespace {

using namespace ThingShapes;

constexpr Colour WINDOW{1.0f, 0.86f, 0.5f};

// A roof with two sides that meet over the middle, made of overlapping rows.
void roof(Drawing& on, float width, float depth, float from, float rise, const Colour& colour) {
    // Rows are measured from the ridge down, so the extra 0.16 hangs over the eaves. For the
    // house, rise 0.95 and half depth 0.875 give a slope of 0.83 and a length of 1.29 + 0.16 =
    // 1.45.
    const float slope = std::atan2(rise, depth * 0.5f), length = std::hypot(rise, depth * 0.5f) + 0.16f;
    constexpr int ROWS = 5;
    for (const float side : {-1.0f, 1.0f})
        for (int i = 0; i < ROWS; ++i) {
            const float down = (static_cast<float>(i) + 0.5f) / ROWS * length;
            const glm::vec3 at(0, from + rise - std::sin(slope) * down + 0.03f, side * std::cos(slope) * down);
            // A row is 1.22 times as long as the spacing, so neighbours overlap, and the added
            // 0.06 of tilt keeps the overlapping faces out of one plane.
            on.body.at(at, 0, side * (slope + 0.06f))
                .box({}, {width, 0.07f, length / ROWS * 1.22f}, i % 2 ? colour : lit(colour, 0.07f), 0.025f);
        }
    on.body.at({}).post({-width * 0.5f, from + rise + 0.05f, 0}, {width * 0.5f, from + rise + 0.05f, 0}, 0.07f, 0.07f,
                        shaded(colour, 0.2f), 8);
}

void window(Drawing& on, const glm::vec3& at, float yaw) {
    on.body.at(at, yaw).box({}, {0.5f, 0.5f, 0.06f}, lit(WOOD, 0.1f), 0.02f).at({});
    on.light.at(at, yaw).box({0, 0, 0.02f}, {0.38f, 0.38f, 0.05f}, WINDOW, 0.01f).at({});
    on.body.at(at, yaw)
        .box({0, 0, 0.04f}, {0.04f, 0.4f, 0.04f}, WOOD, 0.01f)
        .box({0, 0, 0.04f}, {0.4f, 0.04f, 0.04f}, WOOD, 0.01f);
    // Still in the placement set for the bars, so the sill and its flowers turn with the window.
    on.body.box({0, -0.3f, 0.07f}, {0.56f, 0.1f, 0.14f}, WOOD, 0.02f);
    for (int i = 0; i < 4; ++i)
        on.body.ball({-0.18f + 0.12f * static_cast<float>(i), -0.21f, 0.08f}, glm::vec3(0.05f),
                     i % 2 ? Colour{0.94f, 0.5f, 0.5f} : Colour{0.98f, 0.84f, 0.42f});
    on.body.at({});
}

void house(Drawing& on, const Colour& wall, const Colour& tiles) {
    on.body.box({0, 0.1f, 0}, {2.62f, 0.22f, 1.62f}, STONE, 0.05f);
    on.body.box({0, 0.9f, 0}, {2.46f, 1.5f, 1.46f}, wall, 0.04f);
    for (const float side : {-1.2f, 1.2f})
        for (const float end : {-0.7f, 0.7f}) on.body.box({side, 0.88f, end}, {0.12f, 1.56f, 0.12f}, DARK_WOOD, 0.02f);
    on.body.box({0, 1.6f, 0}, {2.5f, 0.1f, 1.5f}, DARK_WOOD, 0.02f);
    on.body.box({0, 0.95f, 0.73f}, {2.46f, 0.07f, 0.05f}, DARK_WOOD, 0.01f);
    // The gables.
    for (const float side : {-1.0f, 1.0f}) {
        const float x = side * 1.2f;
        // The last two corners coincide, which makes the sheet a triangle.
        on.body.sheet({x, 1.62f, -0.74f}, {x, 1.62f, 0.74f}, {x, 2.5f, 0}, {x, 2.5f, 0}, wall);
    }
    roof(on, 2.86f, 1.75f, 1.6f, 0.95f, tiles);
    on.body.box({0, 0.6f, 0.76f}, {0.56f, 1.0f, 0.08f}, DARK_WOOD, 0.03f);
    on.body.box({0, 0.58f, 0.79f}, {0.44f, 0.9f, 0.06f}, lit(tiles, 0.1f), 0.03f);
    on.body.ball({0.15f, 0.58f, 0.84f}, glm::vec3(0.03f), GOLD);
    on.body.box({0, 0.04f, 0.98f}, {0.7f, 0.08f, 0.34f}, STONE, 0.03f);
    window(on, {-0.78f, 0.92f, 0.74f}, 0);
    window(on, {0.78f, 0.92f, 0.74f}, 0);
    window(on, {1.24f, 0.95f, 0}, PI / 2);
    window(on, {-1.24f, 0.95f, 0}, -PI / 2);
    // At z -0.3 the roof is about 2.22 high, so the chimney's foot at 1.875 is hidden under the
    // tiles.
    on.body.box({0.75f, 2.35f, -0.3f}, {0.3f, 0.95f, 0.3f}, STONE, 0.04f);
    on.body.box({0.75f, 2.84f, -0.3f}, {0.38f, 0.09f, 0.38f}, shaded(STONE, 0.15f), 0.02f);
}

void player_home(Drawing& on) { house(on, lit(on.colour, 0.45f), {0.74f, 0.36f, 0.28f}); }
void workshop_hut(Drawing& on) { house(on, on.colour, {0.36f, 0.46f, 0.4f}); }

void bazaar_tent(Drawing& on) {
    constexpr int SIDES = 16;
    const Colour &cloth = on.colour, pale = CREAM;
    // square is the distance from the middle to the side of a unit square: 1 at i = 0, 1.41 at the
    // corner i = 2. Blended with a circle, out becomes 1 and 1.19 times reach, a square with soft
    // corners.
    const auto edge = [](int i, float reach, float y) {
        const float angle = 2 * PI * static_cast<float>(i) / SIDES;
        const float square = 1 / std::max(std::abs(std::cos(angle)), std::abs(std::sin(angle)));
        const float out = reach * (0.55f + 0.45f * square);
        return glm::vec3(std::cos(angle) * out * 1.36f, y, std::sin(angle) * out * 0.92f);
    };
    for (int i = 0; i < SIDES; ++i) {
        const Colour& colour = i % 2 ? cloth : pale;
        on.body.sheet(edge(i, 1.0f, 1.45f), edge(i + 1, 1.0f, 1.45f), edge(i + 1, 0.42f, 2.0f), edge(i, 0.42f, 2.0f),
                      colour);
        on.body.sheet(edge(i, 0.42f, 2.0f), edge(i + 1, 0.42f, 2.0f), {0, 2.75f, 0}, {0, 2.75f, 0}, colour);
        // The hem falls from 1.3 at i to 1.24 at i + 1, and the next panel starts at 1.3 again,
        // which gives it teeth.
        on.body.sheet(edge(i, 1.0f, 1.45f), edge(i + 1, 1.0f, 1.45f), edge(i + 1, 1.02f, 1.24f), edge(i, 1.02f, 1.3f),
                      shaded(colour, 0.06f));
        // Panels 3 and 4 span 67.5 to 112.5 degrees, and +z lies at 90.
        const bool is_open = i >= 3 && i <= 4;  // toward +z
        if (!is_open)
            on.body.sheet(edge(i, 0.93f, 0), edge(i + 1, 0.93f, 0), edge(i + 1, 0.95f, 1.45f), edge(i, 0.95f, 1.45f),
                          shaded(colour, 0.1f));
    }
    on.body.post({0, 2.7f, 0}, {0, 3.05f, 0}, 0.03f, 0.02f, DARK_WOOD, 6);
    on.body.sheet({0, 3.03f, 0}, {0.34f, 2.96f, 0}, {0.34f, 2.92f, 0}, {0, 2.84f, 0}, GOLD);
    on.light.ball({0, 1.5f, 0.1f}, glm::vec3(0.09f), LAMPLIGHT);
    on.body.box({0, 0.32f, 0.5f}, {0.9f, 0.5f, 0.3f}, WOOD, 0.03f);
    for (int i = 0; i < 5; ++i)
        on.body.ball({-0.32f + 0.16f * static_cast<float>(i), 0.62f, 0.5f}, glm::vec3(0.07f),
                     Colour::from_hsv(0.13f * static_cast<float>(i), 0.55f, 0.9f));
}

constexpr Shape SHAPES[] = {{"player_home", player_home}, {"workshop_hut", workshop_hut}, {"bazaar_tent", bazaar_tent}};

}  // namespace

std::span<const ThingShapes::Shape> ThingShapes::buildings() { return SHAPES; }
