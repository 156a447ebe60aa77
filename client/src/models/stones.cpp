
/*
 * Builds rocks, an anthill, an ingredient bed, a well, a den and a spawning hole out of simple
 * solids. Each drawing function adds to the Drawing it is given: parts that take the daylight go
 * into its body, parts that shine by themselves into its light. The table at the end ties a name
 * to its function and, for some, to a number of variants, and stones() hands that table out. The
 * variant shifts seeds, turns and leans, so one function yields several looks.
 */
#include "thing_shapes.h"

namespace {

using namespace ThingShapes;

constexpr Colour MOSS{0.42f, 0.58f, 0.3f};

constexpr Colour SNOW{0.95f, 0.97f, 1.0f};

void boulder(Drawing& on) {
    // Steps of three keep the seeds of the two stones apart across variants: variant 0 uses 1 and
    // 2, variant 1 uses 4 and 5, variant 2 uses 7 and 8.
    on.body.stone({0, 0.26f, 0}, {0.5f, 0.42f, 0.46f}, on.colour, on.colour.mixed(MOSS, 0.75f), on.variant * 3 + 1);
    on.body.stone({0.38f, 0.06f, 0.28f}, glm::vec3(0.16f), shaded(on.colour, 0.1f), lit(on.colour, 0.1f),
                  on.variant * 3 + 2);
}

// Blocks that lean on a tall one.
void outcrop(Drawing& on, const Colour& top, float height) {
    // Odd variants lean the other way. The same sign swaps the sides of the two flanking blocks,
    // so the whole group is mirrored and not just the tall one.
    const float lean = on.variant % 2 ? -1.0f : 1.0f;
    // The four blocks use seed to seed + 3, and steps of five keep variants from sharing one: 11
    // to 14 for variant 0, 16 to 19 for variant 1.
    const int seed = on.variant * 5 + 11;
    on.body.at({0, height * 0.42f, -0.04f}, 0.5f * static_cast<float>(on.variant), 0.08f * lean)
        .stone({}, {0.42f, height * 0.66f, 0.38f}, on.colour, top, seed);
    on.body.at({lean * 0.3f, height * 0.2f, 0.2f}, 0.9f, 0.12f)
        .stone({}, {0.32f, height * 0.42f, 0.28f}, shaded(on.colour, 0.07f), top, seed + 1);
    on.body.at({-lean * 0.32f, height * 0.12f, 0.02f}, 0.3f)
        .stone({}, {0.3f, height * 0.3f, 0.36f}, lit(on.colour, 0.05f), top, seed + 2);
    // The last at({}) puts the drawing place back at the origin. Without it, whatever is added to
    // the body next would be set from this small block.
    on.body.at({lean * 0.05f, 0.04f, 0.42f}, 1.2f).stone({}, {0.2f, 0.17f, 0.16f}, on.colour, top, seed + 3).at({});
}

void rock_outcrop(Drawing& on) { outcrop(on, on.colour.mixed(MOSS, 0.8f), 1.45f); }
void dark_outcrop(Drawing& on) {
    outcrop(on, lit(on.colour, 0.12f), 1.5f);
    on.light.lump({0.1f, 0.3f, 0.42f}, {0.08f, 0.14f, 0.05f}, EMBER, 0.2f, 6, true, 1);
}
void rams_rock(Drawing& on) { outcrop(on, SNOW, 1.35f); }

void crumbling_outcrop(Drawing& on) {
    for (int i = 0; i < 7; ++i) {
        const float size = 0.4f + 0.1f * static_cast<float>(i % 3);
        // A step of 0.382 of a turn is the golden angle, which spreads the blocks without lining
        // them up. Sizes run 0.4, 0.5, 0.6 and repeat, and the height grows with the size.
        on.body.stone(around(static_cast<float>(i) * 0.382f, 0.5f, size * 0.6f), glm::vec3(size, size * 1.2f, size),
                      i % 2 ? on.colour : lit(on.colour, 0.08f), lit(on.colour, 0.2f), i + 20);
    }
    on.body.stone({0, 0.9f, 0}, {0.55f, 0.6f, 0.55f}, on.colour, lit(on.colour, 0.2f), 30);
    on.light.lump({0.12f, 0.8f, 0.5f}, {0.05f, 0.2f, 0.05f}, GOLD, 0.2f, 3, true, 1);
}

void anthill(Drawing& on) {
    // The points are radius and height, from the foot inwards. The outline climbs to 0.56 and then
    // drops to 0.46 at the middle, which leaves a hollow in the top.
    on.body.turned({{0.44f, 0}, {0.34f, 0.14f}, {0.2f, 0.4f}, {0.09f, 0.56f}, {0.05f, 0.52f}, {0, 0.46f}}, on.colour,
                   13);
    // The ants go outwards as they go down, to stay on the slope: the first is 0.2 out at height
    // 0.42, the last 0.44 out at 0.06.
    for (int i = 0; i < 9; ++i)
        on.body.ball(around(static_cast<float>(i) * 0.382f, 0.2f + 0.03f * static_cast<float>(i),
                            0.42f - 0.045f * static_cast<float>(i)),
                     {0.035f, 0.022f, 0.022f}, {0.25f, 0.14f, 0.1f});
}

// A bed of earth in a ring of stones, which differ and are the same on every bed.
void ingredient_patch(Drawing& on) {
    constexpr int STONES = 9;
    const Colour greys[] = {hex("8c857b"), hex("7a736a"), hex("9a9286"), hex("6f6961")};
    // The earth is two stacked posts: a dark one up to RIM and a thin lighter one that narrows
    // over the last 0.02. Its top is exactly PATCH_HEIGHT.
    constexpr float TOP = PATCH_HEIGHT, RIM = TOP - 0.02f;
    on.body.post({0, 0, 0}, {0, RIM, 0}, 0.4f, 0.36f, hex("4a3626"), 12);
    on.body.post({0, RIM, 0}, {0, TOP, 0}, 0.36f, 0.31f, hex("5a4330"), 12);
    // The fixed seed gives one sequence for the whole ring. An added, removed or moved draw
    // changes all the stones after it.
    Random chance(4611);
    const auto between = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    for (int i = 0; i < STONES; ++i) {
        // Nine stones stand 40 degrees apart, and each may stray by 0.15 of a step, or 6 degrees.
        // Neighbours therefore keep at least 28 degrees between their middles.
        const float angle = 2 * PI * (static_cast<float>(i) + between(-0.15, 0.15)) / STONES;
        const float out = 0.4f + between(-0.02, 0.03);
        const float width = between(0.13, 0.19), height = between(0.08, 0.14), depth = between(0.11, 0.16);
        // Half the height puts the foot of the box on the ground, whatever height was drawn.
        const glm::vec3 middle(out * std::cos(angle), height / 2, out * std::sin(angle));
        on.body.at(middle, -angle + between(-0.3, 0.3)).box({}, {width, height, depth}, greys[i % 4], 0.02f);
    }
}

void moon_well(Drawing& on) {
    const Colour stone = on.colour, pale = lit(on.colour, 0.3f);
    // The outline climbs the outer wall to the lip at 0.76, then turns inwards and down to 0.5.
    // This makes the inside of the basin in the same piece.
    on.body.turned({{0.95f, 0},
                    {0.92f, 0.1f},
                    {0.78f, 0.12f},
                    {0.74f, 0.62f},
                    {0.82f, 0.66f},
                    {0.82f, 0.76f},
                    {0.6f, 0.76f},
                    {0.58f, 0.5f}},
                   stone, 20);
    for (int i = 0; i < 10; ++i)
        on.body.box(around(static_cast<float>(i) / 10, 0.77f, 0.35f), {0.1f, 0.2f, 0.1f},
                    i % 2 ? pale : shaded(stone, 0.1f), 0.03f);
    // The water's edge is 0.59 out, where the inner wall is at height 0.6, so the sheet meets the
    // stone without a gap. Being in the light part, it shines at night.
    std::vector<glm::vec2> water;
    for (int i = 0; i < 20; ++i) {
        const glm::vec3 at = around(static_cast<float>(i) / 20, 0.59f, 0);
        water.emplace_back(at.x, at.z);
    }
    on.light.flat(water, 0.6f, {0.62f, 0.86f, 0.98f});
    // The side means left or right for the post, but front or back for the roof slab, which also
    // tilts by it. The place is reset after each slab so that the second post stands straight.
    for (const float side : {-1.0f, 1.0f}) {
        on.body.post({side * 0.7f, 0.72f, 0}, {side * 0.66f, 1.75f, 0}, 0.07f, 0.06f, DARK_WOOD, 8);
        on.body.at({0, 1.95f, side * 0.34f}, 0, side * 0.72f)
            .box({}, {1.75f, 0.06f, 0.95f}, {0.36f, 0.44f, 0.66f}, 0.02f);
        on.body.at({});
    }
    on.body.at({}).post({-0.72f, 1.5f, 0}, {0.72f, 1.5f, 0}, 0.045f, 0.045f, WOOD, 8);
    // The rope ends at 1.05, just under the bucket's rim at 1.06, so the two look joined.
    on.body.post({0, 1.5f, 0}, {0, 1.05f, 0}, 0.012f, 0.012f, CREAM, 5);
    on.body.turned({{0.1f, 0.86f}, {0.13f, 1.06f}, {0.11f, 1.06f}, {0.09f, 0.9f}}, WOOD, 10);
    on.light.ball({0, 2.4f, 0}, glm::vec3(0.1f), {0.94f, 0.96f, 1.0f});
}

void hound_den(Drawing& on) {
    for (int i = 0; i < 8; ++i) {
        // Two eighths is a quarter turn, which is the +z side. The dark hollow and the glowing
        // eyes below are set there, so the gap and they must move together.
        if (i == 2) continue;  // the way in
        on.body.lump(around(static_cast<float>(i) / 8, 0.66f, 0.3f), {0.36f, 0.44f, 0.34f},
                     i % 2 ? on.colour : shaded(on.colour, 0.1f), 0.15f, i + 60, true);
    }
    on.body.lump({0, 0.78f, -0.1f}, {0.72f, 0.36f, 0.66f}, lit(on.colour, 0.05f), 0.12f, 69, true);
    on.body.lump({0, 0.3f, 0.38f}, {0.36f, 0.36f, 0.2f}, {0.08f, 0.05f, 0.06f}, 0.05f, 5);
    for (const float side : {-1.0f, 1.0f}) on.light.ball({side * 0.09f, 0.34f, 0.57f}, glm::vec3(0.03f), EMBER);
}

void spawn_point(Drawing& on) {
    for (int i = 0; i < 9; ++i)
        on.body.lump(around(static_cast<float>(i) / 9, 0.36f, 0.06f), glm::vec3(0.11f, 0.09f, 0.11f), on.colour, 0.15f,
                     i + 90, true, 1);
    std::vector<glm::vec2> hole;
    for (int i = 0; i < 12; ++i) {
        const glm::vec3 at = around(static_cast<float>(i) / 12, 0.32f, 0);
        hole.emplace_back(at.x, at.z);
    }
    // The hole's edge at 0.32 lies inside the ring of lumps at 0.36. It is raised by 0.02 to keep
    // it clear of the ground, and as part of the light it stays equally dark at all hours.
    on.light.flat(hole, 0.02f, {0.1f, 0.07f, 0.12f});
}

// The third value is the number of variants, and a function is drawn with 0 up to one less than
// that. The names are written without the "things/" that callers put before them.
constexpr Shape SHAPES[] = {
    {"boulder", boulder, 3},
    {"rock_outcrop", rock_outcrop, 3},
    {"dark_outcrop", dark_outcrop, 2},
    {"rams_rock", rams_rock, 2},
    {"crumbling_outcrop", crumbling_outcrop},
    {"anthill", anthill},
    {"ingredient_patch", ingredient_patch},
    {"moon_well", moon_well},
    {"hound_den", hound_den},
    {"spawn_point", spawn_point},
};

}  // namespace

std::span<const ThingShapes::Shape> ThingShapes::stones() { return SHAPES; }
