
/*
 * Draws boulders, outcrops, an anthill, a den and a hole in the ground into the kits of a Drawing.
 * Three of the table's entries share outcrop and differ in its height and the colour on top.
 * Variants change the numbers given to the stones and, for outcrops, also the side they lean to.
 * Glowing or evenly dark parts go into light, the rest into body.
 */
#include "thing_shapes.h"

namespace {

using namespace ThingShapes;

constexpr Colour MOSS{0.42f, 0.58f, 0.3f};

constexpr Colour SNOW{0.95f, 0.97f, 1.0f};

void boulder(Drawing& on) {
    on.body.stone({0, 0.26f, 0}, {0.5f, 0.42f, 0.46f}, on.colour, on.colour.mixed(MOSS, 0.75f), on.variant * 3 + 1);
    on.body.stone({0.38f, 0.06f, 0.28f}, glm::vec3(0.16f), shaded(on.colour, 0.1f), lit(on.colour, 0.1f),
                  on.variant * 3 + 2);
}

// Blocks that lean on a tall one.
void outcrop(Drawing& on, const Colour& top, float height) {
    // Odd variants are mirrored: the two blocks beside the tall one swap sides and it tilts the
    // other way.
    const float lean = on.variant % 2 ? -1.0f : 1.0f;
    // The four blocks use seed to seed + 3, and a step of 5 for each variant keeps these numbers
    // apart.
    const int seed = on.variant * 5 + 11;
    // Positions and sizes are mostly shares of height, so a taller outcrop grows as a whole. With
    // 1.45 the tall block's middle lies at about 0.61.
    on.body.at({0, height * 0.42f, -0.04f}, 0.5f * static_cast<float>(on.variant), 0.08f * lean)
        .stone({}, {0.42f, height * 0.66f, 0.38f}, on.colour, top, seed);
    on.body.at({lean * 0.3f, height * 0.2f, 0.2f}, 0.9f, 0.12f)
        .stone({}, {0.32f, height * 0.42f, 0.28f}, shaded(on.colour, 0.07f), top, seed + 1);
    on.body.at({-lean * 0.32f, height * 0.12f, 0.02f}, 0.3f)
        .stone({}, {0.3f, height * 0.3f, 0.36f}, lit(on.colour, 0.05f), top, seed + 2);
    // The closing at({}) puts the kit back to its origin; without it, parts added later would land
    // at this last block.
    on.body.at({lean * 0.05f, 0.04f, 0.42f}, 1.2f).stone({}, {0.2f, 0.17f, 0.16f}, on.colour, top, seed + 3).at({});
}

void rock_outcrop(Drawing& on) { outcrop(on, on.colour.mixed(MOSS, 0.8f), 1.45f); }
void dark_outcrop(Drawing& on) {
    outcrop(on, lit(on.colour, 0.12f), 1.5f);
    on.light.lump({0.1f, 0.3f, 0.42f}, {0.08f, 0.14f, 0.05f}, EMBER, 0.2f, 6, true, 1);
}
void rams_rock(Drawing& on) { outcrop(on, SNOW, 1.35f); }

void anthill(Drawing& on) {
    // The outline climbs to 0.56 and then falls to 0.46 at the axis, which leaves a small crater
    // on top.
    on.body.turned({{0.44f, 0}, {0.34f, 0.14f}, {0.2f, 0.4f}, {0.09f, 0.56f}, {0.05f, 0.52f}, {0, 0.46f}}, on.colour,
                   13);
    // Nine ants on their way down: from ant 0 to ant 8 the distance grows from 0.2 to 0.44 while
    // the height falls from 0.42 to 0.06, along with the slope.
    for (int i = 0; i < 9; ++i)
        on.body.ball(around(static_cast<float>(i) * 0.382f, 0.2f + 0.03f * static_cast<float>(i),
                            0.42f - 0.045f * static_cast<float>(i)),
                     {0.035f, 0.022f, 0.022f}, {0.25f, 0.14f, 0.1f});
}

void hound_den(Drawing& on) {
    for (int i = 0; i < 8; ++i) {
        // Stone 2 of 8 would stand a quarter turn round, which is towards +z. The dark lump and
        // the eyes below are placed on that side, so they must move along with the gap.
        if (i == 2) continue;  // the way in
        on.body.lump(around(static_cast<float>(i) / 8, 0.66f, 0.3f), {0.36f, 0.44f, 0.34f},
                     i % 2 ? on.colour : shaded(on.colour, 0.1f), 0.15f, i + 60, true);
    }
    on.body.lump({0, 0.78f, -0.1f}, {0.72f, 0.36f, 0.66f}, lit(on.colour, 0.05f), 0.12f, 69, true);
    on.body.lump({0, 0.3f, 0.38f}, {0.36f, 0.36f, 0.2f}, {0.08f, 0.05f, 0.06f}, 0.05f, 5);
    // The eyes lie at 0.57, in front of the dark lump's middle at 0.38, so that they show in the
    // opening.
    for (const float side : {-1.0f, 1.0f}) on.light.ball({side * 0.09f, 0.34f, 0.57f}, glm::vec3(0.03f), EMBER);
}

void spawn_point(Drawing& on) {
    for (int i = 0; i < 9; ++i)
        on.body.lump(around(static_cast<float>(i) / 9, 0.36f, 0.06f), glm::vec3(0.11f, 0.09f, 0.11f), on.colour, 0.15f,
                     i + 90, true, 1);
    std::vector<glm::vec2> hole;
    for (int i = 0; i < 12; ++i) {
        // The hole's edge at 0.32 lies inside the ring of stones at 0.36, so they cover its twelve
        // corners.
        const glm::vec3 at = around(static_cast<float>(i) / 12, 0.32f, 0);
        hole.emplace_back(at.x, at.z);
    }
    // Drawn into light because that kit is painted unlit: the hole stays equally dark in sun and
    // shade. It lies 0.02 up so as not to sink into the ground.
    on.light.flat(hole, 0.02f, {0.1f, 0.07f, 0.12f});
}

constexpr Shape STONES[] = {
    {"boulder", boulder, 3},
    {"rock_outcrop", rock_outcrop, 3},
    {"dark_outcrop", dark_outcrop, 2},
    {"rams_rock", rams_rock, 2},
    {"anthill", anthill},
    {"hound_den", hound_den},
    {"spawn_point", spawn_point},
};

}  // namespace

std::span<const ThingShapes::Shape> ThingShapes::stones() { return STONES; }
