/*
 * Draws trees, bushes, clumps, a piece of turf and a log, each by one function that adds its parts
 * to the kits of a Drawing. Solid parts go into body; the grove tree also puts glowing balls into
 * light. Whatever looks random comes from a generator seeded with the variant or a fixed number,
 * so a shape drawn again comes out the same. The table at the end ties names to functions and
 * variant counts, and plants() hands it out.
 */
#include <cmath>

#include "thing_shapes.h"

namespace {

using namespace ThingShapes;

// A wood has many greens, and here and there a tree in blossom. Signs and cards show the first, in its kind's colour.
constexpr Colour OTHER_CROWNS[] = {
    {0.55f, 0.68f, 0.24f}, {0.22f, 0.48f, 0.3f}, {0.44f, 0.62f, 0.28f}, {0.36f, 0.58f, 0.26f}, {0.93f, 0.62f, 0.72f}};

void large_tree(Drawing& on) {
    // The seed depends on the variant alone, so each variant is one fixed tree. All the draws
    // below come from this one sequence: adding, removing or swapping one changes everything drawn
    // after it.
    Random chance(static_cast<std::uint64_t>(on.variant) + 11);
    const auto between = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    on.body.turned({{0.3f, 0}, {0.2f, 0.12f}, {0.15f, 0.4f}, {0.13f, 0.9f}, {0.12f, 1.5f}}, BARK, 9);
    for (int i = 0; i < 4; ++i) {  // roots
        // Angles for around() are in whole turns, so the roots are a quarter apart. The shift of
        // up to 0.1 leaves at least 0.15 between neighbours, and the far ends dip to -0.02, below
        // the ground.
        const float turns = static_cast<float>(i) / 4 + between(0, 0.1);
        on.body.post(around(turns, 0.12f, 0.22f), around(turns, 0.42f, -0.02f), 0.08f, 0.03f, BARK, 6);
    }
    on.body.post({0, 1.1f, 0}, around(between(0, 1), 0.5f, 1.75f), 0.07f, 0.04f, BARK, 6);

    // Variant 0 takes the colour of its kind; variants 1 to 5 take entries 0 to 4 of OTHER_CROWNS.
    // A higher variant would read past the end, so the count in SHAPES has to follow the length of
    // that list.
    const Colour leaf = on.variant ? OTHER_CROWNS[on.variant - 1] : on.colour.mixed(LEAF, 0.35f);
    const float tall = between(1.95, 2.2);
    // Each clump of leaves gets a number of its own as last argument: variant * 9 plus 1 here, 2
    // to 6 in the loop and 8 for the top. Staying below 9 keeps variants from sharing one.
    on.body.leaves({0, tall, 0}, {0.78f, 0.62f, 0.78f}, leaf, on.variant * 9 + 1);
    for (int i = 0; i < 5; ++i) {
        const float turns = static_cast<float>(i) / 5 + between(-0.05, 0.05), size = between(0.36, 0.5);
        on.body.leaves(around(turns, 0.56f, tall - between(0.08, 0.38)), glm::vec3(size, size * 0.82f, size),
                       i % 2 ? lit(leaf, 0.07f) : shaded(leaf, 0.08f), on.variant * 9 + i + 2);
    }
    on.body.leaves({between(-0.15, 0.15), tall + 0.5f, between(-0.15, 0.15)}, {0.5f, 0.38f, 0.5f}, lit(leaf, 0.12f),
                   on.variant * 9 + 8);
}

void small_tree(Drawing& on) {
    const Colour leaf = on.colour.mixed(LEAF, 0.35f);
    on.body.turned({{0.09f, 0}, {0.055f, 0.06f}, {0.045f, 0.5f}}, BARK, 8);
    on.body.leaves({0, 0.62f, 0}, {0.25f, 0.24f, 0.25f}, leaf, 1);
    on.body.leaves({0.06f, 0.82f, 0.03f}, {0.17f, 0.15f, 0.17f}, lit(leaf, 0.12f), 2);
}

void grove_tree(Drawing& on) {
    on.body.turned({{0.85f, 0}, {0.55f, 0.2f}, {0.42f, 0.6f}, {0.38f, 1.4f}, {0.34f, 2.1f}, {0.32f, 2.7f}}, BARK, 12);
    for (int i = 0; i < 7; ++i) {
        const float turns = static_cast<float>(i) / 7;
        on.body.post(around(turns, 0.35f, 0.4f), around(turns, 1.0f, -0.03f), 0.16f, 0.05f, BARK, 7);
        // Odd clumps sit 0.2 higher than even ones, which breaks up the edge of the crown.
        on.body.leaves(around(turns, 0.95f, 2.6f + 0.2f * static_cast<float>(i % 2)), {0.7f, 0.55f, 0.7f},
                       i % 2 ? on.colour : lit(on.colour, 0.08f), i + 70);
        // Seven clumps are about 0.143 of a turn apart, so the extra 0.07 hangs each light halfway
        // between two of them. It goes into light, as that kit is painted unlit and glows at
        // night.
        on.light.ball(around(turns + 0.07f, 1.15f, 2.25f), glm::vec3(0.07f), {1.0f, 0.93f, 0.6f});
    }
    on.body.leaves({0, 3.1f, 0}, {1.1f, 0.75f, 1.1f}, lit(on.colour, 0.12f), 80);
}

void round_bush(Drawing& on) {
    const Colour leaf = on.colour.mixed(LEAF, 0.25f);
    // The three clumps use variant * 5 plus 1 to 3, so the numbers of different variants do not
    // meet.
    on.body.leaves({0, 0.36f, 0}, {0.46f, 0.4f, 0.46f}, leaf, on.variant * 5 + 1);
    on.body.leaves({0.2f, 0.5f, 0.12f}, {0.24f, 0.2f, 0.24f}, lit(leaf, 0.1f), on.variant * 5 + 2);
    on.body.leaves({-0.2f, 0.46f, -0.1f}, {0.24f, 0.2f, 0.24f}, lit(leaf, 0.05f), on.variant * 5 + 3);
}

// Strews berries over a dome as wide as reach and as high as height. The caller picks both to
// match its leaves, or the berries would float or be buried.
void with_berries(Drawing& on, const Colour& berry, int count, float reach, float height) {
    Random chance(static_cast<std::uint64_t>(on.variant) + 5);
    for (int i = 0; i < count; ++i) {
        // Higher berries sit closer to the middle. With up 0.5, out is about 0.89, so a reach of
        // 0.5 and a height of 1.1 put the berry 0.45 out and 0.8 up. As up stays below 0.95, the
        // root is never taken of a negative number.
        const float up = static_cast<float>(chance.real(0.15, 0.95)), out = std::sqrt(1 - up * up * 0.8f);
        // 0.382 of a turn is the golden angle: successive berries never line up, whatever the
        // count.
        const glm::vec3 at = around(static_cast<float>(i) * 0.382f, reach * out, height * (0.45f + 0.55f * up));
        on.body.ball(at, glm::vec3(0.045f), berry);
    }
}

void bramble_bush(Drawing& on) {
    for (int i = 0; i < 5; ++i) {
        const float turns = static_cast<float>(i) / 5;
        // Clump heights go round through 0.45, 0.61 and 0.77. The five here and the one on top use
        // up all six numbers of a variant, so a further clump needs a larger factor than 6.
        on.body.leaves(around(turns, 0.24f, 0.45f + 0.16f * static_cast<float>(i % 3)), glm::vec3(0.36f), on.colour,
                       on.variant * 6 + i);
        on.body.blade(around(turns, 0.2f, 0.7f), around(turns + 0.1f, 0.62f, 0.5f), 0.05f, 0.35f,
                      on.colour.mixed(BARK, 0.6f));
    }
    on.body.leaves({0, 0.95f, 0}, {0.36f, 0.3f, 0.36f}, lit(on.colour, 0.1f), on.variant * 6 + 5);
    with_berries(on, {0.45f, 0.16f, 0.32f}, 12, 0.5f, 1.1f);
}

void spiky_bush(Drawing& on) {
    Random chance(static_cast<std::uint64_t>(on.variant) + 3);
    on.body.lump({0, 0.12f, 0}, {0.2f, 0.12f, 0.2f}, shaded(on.colour, 0.2f), 0.1f, 4);
    for (int i = 0; i < 26; ++i) {
        const float turns = static_cast<float>(i) * 0.382f, out = static_cast<float>(chance.real(0.12, 0.5));
        // The farther a spike leans out, the lower it ends: about 0.69 at 0.12 from the middle but
        // 0.41 at 0.5, give or take 0.06. That gives the bush its rounded outline.
        const glm::vec3 tip = around(turns, out, 0.78f - out * 0.75f + static_cast<float>(chance.real(-0.06, 0.06)));
        on.body.blade(around(turns, 0.06f, 0.05f), tip, 0.1f, 0.05f, i % 3 ? on.colour : lit(on.colour, 0.16f));
    }
}

void fern_clump(Drawing& on) {
    const Colour leaf = on.colour.mixed(LEAF, 0.7f);
    Random chance(static_cast<std::uint64_t>(on.variant) + 9);
    for (int i = 0; i < 15; ++i) {
        // The spacing is 0.067 of a turn and the shift at most 0.02 either way, so no frond
        // overtakes its neighbour.
        const float turns = static_cast<float>(i) / 15 + static_cast<float>(chance.real(-0.02, 0.02));
        // Odd fronds reach far and droop to 0.1; even ones stay close and end higher, at 0.34,
        // filling the middle.
        const float out = i % 2 ? 0.52f : 0.34f;
        on.body.blade({0, 0.03f, 0}, around(turns, out, i % 2 ? 0.1f : 0.34f), 0.15f, i % 2 ? 0.26f : 0.2f,
                      i % 3 ? leaf : lit(leaf, 0.14f));
    }
}

void reed_clump(Drawing& on) {
    Random chance(static_cast<std::uint64_t>(on.variant) + 21);
    for (int i = 0; i < 16; ++i) {
        // A widening spiral: the distance grows from 0.05 to 0.32 while each reed turns on by the
        // golden angle. The reeds start at -0.3, well below ground level.
        const float turns = static_cast<float>(i) * 0.382f, out = 0.05f + 0.018f * static_cast<float>(i);
        const float tall = static_cast<float>(chance.real(0.7, 1.25));
        on.body.blade(around(turns, out, -0.3f), around(turns, out + 0.16f, tall), 0.07f, 0.02f,
                      i % 3 ? on.colour : lit(on.colour, 0.15f));
        // Only reeds 0, 5, 10 and 15 get a stalk with a brown head, which begins 0.12 above the
        // tip of the blade.
        if (i % 5) continue;
        const glm::vec3 top = around(turns, out * 0.6f, tall + 0.12f);
        on.body.post({top.x, -0.3f, top.z}, top, 0.012f, 0.012f, shaded(on.colour, 0.1f), 5);
        on.body.post(top, top + glm::vec3(0, 0.22f, 0), 0.045f, 0.04f, {0.45f, 0.28f, 0.16f}, 7);
    }
}

// A round piece of meadow, to stand on where there is no ground.
void turf(Drawing& on) {
    constexpr Colour EARTH{0.42f, 0.29f, 0.2f}, PETALS[] = {{1, 1, 0.96f}, {0.95f, 0.55f, 0.7f}, {1, 0.8f, 0.25f}};
    constexpr float REACH = 0.62f;
    // The earth ends at the very point where the green begins, 0.55 out and 0.06 down, so the two
    // pieces close without a gap. The top lies at -0.01, just under the height at which things
    // stand.
    on.body.turned({{0.1f, -0.2f}, {0.36f, -0.14f}, {0.55f, -0.06f}}, EARTH, 24);
    on.body.turned({{0.55f, -0.06f}, {REACH, -0.04f}, {0.57f, -0.01f}, {0, -0.01f}}, on.colour, 24);
    Random chance(4);
    for (int i = 0; i < 30; ++i) {
        const float turns = static_cast<float>(i) * 0.382f, out = REACH * static_cast<float>(chance.real(0.6, 0.95));
        const auto high = static_cast<float>(chance.real(0.05, 0.11));
        on.body.blade(around(turns, out, -0.02f), around(turns + 0.02f, out + 0.04f, high), 0.035f, 0.02f,
                      i % 3 ? lit(on.colour, 0.1f) : shaded(on.colour, 0.1f));
        // Every fourth blade brings a flower, eight in all, and i / 4 % 3 goes through the petal
        // colours in turn: blade 16 is flower 4 and takes colour 1.
        if (i % 4 == 0) on.body.ball(around(turns, out, 0.03f), {0.03f, 0.015f, 0.03f}, PETALS[i / 4 % 3]);
    }
}

void snail_log(Drawing& on) {
    on.body.post({-0.48f, 0.2f, 0.04f}, {0.48f, 0.22f, -0.04f}, 0.2f, 0.18f, on.colour, 11);
    for (const float side : {-1.0f, 1.0f}) {
        // The cut faces are thin discs, each starting just outside the one before: the log ends at
        // 0.48, the pale disc at 0.492, the inner one at 0.498. At equal depth they would hide
        // each other or flicker.
        on.body.post({side * 0.485f, 0.21f, -side * 0.04f}, {side * 0.492f, 0.21f, -side * 0.04f}, 0.16f, 0.16f,
                     lit(on.colour, 0.35f), 11);
        on.body.post({side * 0.493f, 0.21f, -side * 0.04f}, {side * 0.498f, 0.21f, -side * 0.04f}, 0.09f, 0.09f,
                     lit(on.colour, 0.2f), 11);
    }
    on.body.lump({-0.15f, 0.36f, 0}, {0.24f, 0.07f, 0.16f}, {0.45f, 0.62f, 0.28f}, 0.1f, 3);
    // The snail.
    const Colour shell{0.85f, 0.55f, 0.35f}, skin{0.86f, 0.78f, 0.6f};
    on.body.lump({0.2f, 0.42f, 0.02f}, {0.13f, 0.035f, 0.045f}, skin, 0, 0, false, 1);
    on.body.post({0.19f, 0.5f, -0.03f}, {0.19f, 0.5f, 0.07f}, 0.085f, 0.085f, shell, 12);
    // The inner whorl is narrower but longer, so it sticks out 0.015 on both sides of the shell.
    on.body.post({0.19f, 0.5f, -0.045f}, {0.19f, 0.5f, 0.085f}, 0.05f, 0.05f, lit(shell, 0.3f), 10);
    for (const float side : {-1.0f, 1.0f})
        on.body.post({0.31f, 0.43f, 0.02f}, {0.36f, 0.53f, 0.02f + side * 0.04f}, 0.01f, 0.014f, skin, 5);
}

// The names are what ThingModel::shape_of looks for after "objects/". The number tells how many
// variants there are, counted from 0: large_tree has six, its own colour and the five others. A
// function that uses on.variant shows its other forms only if a count stands here.
constexpr Shape SHAPES[] = {
    {"large_tree", large_tree, 1 + std::size(OTHER_CROWNS)},
    {"grove_tree", grove_tree},
    {"small_tree", small_tree},
    {"round_bush", round_bush, 3},
    {"bramble_bush", bramble_bush, 2},
    {"spiky_bush", spiky_bush, 2},
    {"fern_clump", fern_clump, 3},
    {"reed_clump", reed_clump, 2},
    {"snail_log", snail_log},
    {"turf", turf},
};

}  // namespace

std::span<const ThingShapes::Shape> ThingShapes::plants() { return SHAPES; }
