// Stones, and what crumbles.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

void smooth_pebble(Drawing& on) {
    const Colour deep = shaded(on.colour, 0.08f), chalk{0.95f, 0.94f, 0.9f};
    std::vector<SoftRing> rings;
    // Rings of a ball, each sqrt(1 - at * at) wide: 0 at both ends, 0.6 at -0.8. Only 0.25 and
    // 0.06 fall between the limits and get chalk; their neighbours at 0.26 and 0.05 are so near
    // that the vein has hard edges.
    for (const float at : {1.0f, 0.86f, 0.55f, 0.26f, 0.25f, 0.06f, 0.05f, -0.4f, -0.8f, -1.0f})
        rings.push_back({{0, at * 0.2f, 0},
                         std::sqrt(1 - at * at) * glm::vec2(0.09f, 0.15f),
                         at < 0.255f && at > 0.055f ? chalk : deep});
    // The quarter turn lays the axis down and sets the radius of 0.09 upright, so at 0.085 the
    // pebble sinks 0.005 into the ground.
    on.polished.add(Kit().skin(rings, 10), placement({0, 0.085f, 0}, {0, 0.35f, PI / 2}, glm::vec3(1)));
    on.polished.lump({0.15f, 0.035f, 0.13f}, {0.055f, 0.036f, 0.045f}, {0.66f, 0.56f, 0.5f}, 0, 0, false, 1);
}

void stone(Drawing& on) {
    Kit hewn;
    rock(hewn, {0, 0.13f, 0}, {0.2f, 0.16f, 0.18f}, on.colour, 3);
    // The blush is centred at 0.32, above the top at about 0.29, so only the crown turns green.
    on.body.add(hewn.blush({-0.06f, 0.32f, 0}, 0.13f, {0.5f, 0.66f, 0.32f}));
    rock(on.body, {0.17f, 0.045f, 0.12f}, {0.07f, 0.055f, 0.06f}, shaded(on.colour, 0.12f), 9);
    rock(on.body, {-0.15f, 0.03f, 0.15f}, {0.045f, 0.035f, 0.04f}, lit(on.colour, 0.1f), 10);
}

void granite(Drawing& on) {
    on.body
        .lump({0, 0.15f, 0}, {0.2f, 0.18f, 0.175f}, on.colour.mixed({0.82f, 0.62f, 0.58f}, 0.45f), 0.13f, 34, true, 2)
        .speckle({0.3f, 0.27f, 0.3f}, 0.13f, 1)
        .speckle({0.93f, 0.9f, 0.87f}, 0.15f, 2)
        .speckle({0.7f, 0.47f, 0.44f}, 0.12f, 3);
}

// Thin leaves of stone. Somebody did a sum on the topmost.
void slate(Drawing& on) {
    const std::vector<glm::vec2> outline = {{-0.2f, 0.1f},  {-0.05f, 0.16f}, {0.18f, 0.13f},
                                            {0.2f, -0.08f}, {0.04f, -0.16f}, {-0.18f, -0.12f}};
    const auto lay = [&](float y, float yaw, float tilt, const Colour& colour) {
        // at() sets the place anew for each leaf and stays in force after the call.
        on.body.at({0, y, 0}, yaw, tilt).plate(outline, 0.042f, 0, colour, 0.03f);
    };
    lay(0.025f, 0.5f, 0, shaded(on.colour, 0.1f));
    lay(0.075f, 2.9f, 0.03f, lit(on.colour, 0.1f));
    lay(0.125f, -0.35f, -0.04f, shaded(on.colour, 0.04f));
    // Has to come last: the strokes below are drawn with the place and tilt it leaves behind on
    // body.
    lay(0.2f, 0.1f, 0.4f, on.colour);
    constexpr Colour CHALK{0.97f, 0.97f, 0.93f};
    const auto line = [&](float x, float z, float wide, float deep) {
        // The leaf is 0.042 thick, so its face is at 0.021 and the chalk lies 0.003 above it.
        on.body.flat({{x - wide, z - deep}, {x + wide, z - deep}, {x + wide, z + deep}, {x - wide, z + deep}}, 0.024f,
                     CHALK);
    };
    // The strokes read 1 + 1 = from left to right; wide and deep are half sizes.
    line(-0.11f, 0, 0.009f, 0.05f);
    line(-0.03f, 0, 0.034f, 0.009f);
    line(-0.03f, 0, 0.009f, 0.034f);
    line(0.05f, 0, 0.009f, 0.05f);
    line(0.12f, -0.02f, 0.028f, 0.009f);
    line(0.12f, 0.02f, 0.028f, 0.009f);
}

// Two that were just struck.
void flint(Drawing& on) {
    const Colour rind{0.88f, 0.84f, 0.74f};
    Kit left, right;
    left.cut({{0, 0}, {0.1f, 0.08f}, {0.085f, 0.2f}, {0, 0.33f}}, shaded(on.colour, 0.3f), 5, 0.22f)
        .blush({0, 0, 0}, 0.13f, rind);
    right.cut({{0, 0}, {0.085f, 0.07f}, {0.07f, 0.16f}, {0, 0.25f}}, on.colour, 5, 0.22f).blush({0, 0, 0}, 0.11f, rind);
    // The feet stand apart and the stones lean together: the left tip goes 0.33 * sin(0.75) = 0.22
    // to the right and ends near x 0.06 and y 0.3, just below the first spark. The rind had to be
    // blushed before this, while each foot was still the origin.
    on.polished.add(left, placement({-0.17f, 0.06f, 0}, {0.1f, 0, -0.75f}, {1, 1, 0.75f}));
    on.polished.add(right, placement({0.19f, 0.05f, 0.05f}, {0, 0.2f, 0.85f}, {1, 1, 0.75f}));
    spark(on.light, {0.02f, 0.32f, 0.05f}, 0.075f, SUNSHINE);
    spark(on.light, {0.11f, 0.37f, 0.02f}, 0.04f, FLAME);
    spark(on.light, {-0.06f, 0.4f, 0.03f}, 0.035f, FLAME);
}

void silver_ore(Drawing& on) {
    const Colour dark{0.36f, 0.35f, 0.42f}, silver = lit(on.colour, 0.35f);
    rock(on.body, {0, 0.13f, 0}, {0.2f, 0.16f, 0.17f}, dark, 15);
    for (int i = 0; i < 8; ++i) {
        // With this out, way is one long. up reaches 0.87 for i = 7; from i = 9 on it would pass 1
        // and the root would be NaN.
        const float up = 0.1f + 0.11f * static_cast<float>(i), out = std::sqrt(1 - up * up);
        // Steps of 0.382 turns keep the lumps from standing in rows. They sit at about 0.9 of the
        // rock's radii, so they stay bedded in it.
        const glm::vec3 way = around(static_cast<float>(i) * 0.382f + 0.2f, out, up);
        on.polished.lump(glm::vec3(0, 0.13f, 0) + way * glm::vec3(0.18f, 0.145f, 0.155f),
                         glm::vec3(i % 3 == 0 ? 0.06f : 0.043f), silver, 0.25f, i, true, 0);
    }
    on.polished.lump({0.2f, 0.035f, 0.1f}, glm::vec3(0.045f), silver, 0.2f, 20, true, 0);
    spark(on.light, {-0.05f, 0.32f, 0.07f}, 0.05f, {1, 1, 1});
}

// Some blades of sand grew into a flower.
void desert_rose(Drawing& on) {
    const Colour tones[] = {on.colour, lit(on.colour, 0.45f), on.colour.mixed({0.8f, 0.45f, 0.36f}, 0.4f)};
    const auto petals = [&](int count, float reach, float y, float size, float tilt, float turn) {
        for (int i = 0; i < count; ++i) {
            // Place and yaw share this angle, so each petal faces away from the middle, and the
            // negative tilt lifts its outer edge. The three calls below go inwards and up, with
            // tilts from 0.75 to 1.45, nearly upright.
            const float yaw = turn + 2 * PI * static_cast<float>(i) / static_cast<float>(count);
            Kit petal;
            petal.plate(disc(size, 6), 0.022f, 0.004f, tones[i % 3], 0.05f);
            on.body.add(petal,
                        placement({std::sin(yaw) * reach, y, std::cos(yaw) * reach}, {-tilt, yaw, 0}, glm::vec3(1)));
        }
    };
    petals(5, 0.115f, 0.085f, 0.1f, 0.75f, 0.3f);
    petals(4, 0.06f, 0.14f, 0.095f, 1.15f, 0.8f);
    petals(2, 0.018f, 0.18f, 0.07f, 1.45f, 0.2f);
}

void charcoal(Drawing& on) {
    const Colour black = shaded(on.colour, 0.45f), ash = lit(on.colour, 0.45f);
    const auto log = [&](const glm::vec3& from, const glm::vec3& to, float radius) {
        const float tall = glm::distance(from, to);
        Kit piece;
        // Together the four cuts follow the outline of one solid: out across the near end, along
        // the bark, and back in at the far end. They are apart for the sake of their colours.
        piece.cut({{radius, 0}, {radius * 1.06f, tall * 0.5f}, {radius * 0.96f, tall}}, black, 7, 0.14f)
            .cut({{0, 0}, {radius, 0}}, ash, 7, 0.1f)
            .cut({{radius * 0.96f, tall}, {radius * 0.5f, tall}}, ash, 7, 0.1f)
            .cut({{radius * 0.5f, tall + 0.002f}, {0, tall + 0.002f}}, black, 7, 0.1f);
        on.body.add(piece, along(from, to));
    };
    log({-0.17f, 0.06f, -0.07f}, {0.16f, 0.06f, -0.02f}, 0.062f);
    log({-0.13f, 0.055f, 0.1f}, {0.13f, 0.055f, 0.12f}, 0.054f);
    // Lies across the other two, whose tops reach 0.11 to 0.13.
    log({0.06f, 0.15f, -0.13f}, {-0.05f, 0.165f, 0.19f}, 0.056f);
    crumb(on.body, {0.19f, 0.02f, 0.05f}, glm::vec3(0.028f), black);
}

// Dark crusts float on the glow.
void ember(Drawing& on) {
    const Colour hot{1, 0.85f, 0.35f}, crust{0.24f, 0.17f, 0.18f};
    Kit glow;
    glow.lump({0, 0.105f, 0}, {0.18f, 0.115f, 0.14f}, on.colour.mixed({1, 0.4f, 0.1f}, 0.4f), 0.14f, 3, false, 1)
        .blush({0, 0.24f, 0.03f}, 0.14f, hot);
    on.light.add(glow);
    for (int i = 0; i < 8; ++i) {
        const float up = 0.74f - 0.19f * static_cast<float>(i), out = std::sqrt(1 - up * up);
        const glm::vec3 way = around(static_cast<float>(i) * 0.382f + 0.13f, out, up);
        const glm::vec3 at = glm::vec3(0, 0.105f, 0) + way * glm::vec3(0.17f, 0.105f, 0.132f);
        const glm::vec3 size = i % 3 == 0 ? glm::vec3(0.06f, 0.03f, 0.1f) : glm::vec3(0.085f, 0.035f, 0.05f);
        // along() turns y outwards, and y is the thin side of size, so each crust lies flat on the
        // glow instead of sticking out. at is a little inside the surface, 0.17 against 0.18 along
        // x, which leaves no gap beneath.
        on.body.add(Kit().lump({}, size, crust, 0.3f, i, true, 0), along(at, at + way));
    }
    const auto flame = [&](const glm::vec3& at, float lean, float size) {
        Kit tongue;
        tongue.cut({{0, 0}, {0.05f, 0.045f}, {0.035f, 0.1f}, {0, 0.19f}}, on.colour, 5, 0.1f)
            .blush({0, 0, 0}, 0.11f, hot);
        // The foot of the flame is its origin, so leaning and scaling leave it in place.
        on.light.add(tongue, placement(at, {0, 0, lean}, glm::vec3(size)));
    };
    flame({0.04f, 0.2f, 0}, -0.15f, 1);
    flame({-0.05f, 0.19f, 0.02f}, 0.2f, 0.65f);
}

// --- Heaps ---

void ash(Drawing& on) {
    const Colour burnt{0.2f, 0.16f, 0.17f};
    Kit grey;
    mound(grey, {0, 0, 0}, {0.21f, 0.12f, 0.19f}, shaded(on.colour, 0.08f));
    mound(grey, {0.02f, 0.07f, 0}, {0.13f, 0.13f, 0.12f}, lit(on.colour, 0.25f));
    on.body.add(grey);
    on.body.post({-0.19f, 0.05f, 0.04f}, {-0.03f, 0.2f, 0.05f}, 0.03f, 0.02f, burnt, 6);
    on.body.post({0.2f, 0.04f, 0.09f}, {0.03f, 0.09f, 0.15f}, 0.026f, 0.02f, burnt, 6);
    // The crumbs wind down the slope: the first is 0.13 out at a height of 0.1, the last 0.214 out
    // at 0.016.
    for (int i = 0; i < 8; ++i)
        crumb(on.body,
              around(static_cast<float>(i) * 0.382f, 0.13f + 0.012f * static_cast<float>(i),
                     0.1f - 0.012f * static_cast<float>(i)),
              {0.034f, 0.014f, 0.028f}, i % 2 ? Colour{0.93f, 0.92f, 0.9f} : shaded(on.colour, 0.4f));
    // Glows at the upper end of the first stick, (-0.03, 0.2, 0.05).
    crumb(on.light, {-0.025f, 0.205f, 0.05f}, glm::vec3(0.018f), EMBER);
}

void sand(Drawing& on) {
    mound(on.body, {0, 0, 0}, {0.2f, 0.06f, 0.19f}, on.colour);
    Kit tower;
    tower.cut({{0.135f, 0.02f}, {0.11f, 0.22f}, {0.075f, 0.22f}, {0.07f, 0.19f}, {0, 0.19f}},
              on.colour.mixed({0.95f, 0.72f, 0.38f}, 0.3f), 12, 0.03f);
    // The radius of 0.093 is the middle of the parapet, which spans 0.075 to 0.11, and 0.215 sinks
    // the blocks 0.005 into its top. The yaw follows their place, so that each turns a side, not a
    // corner, to the middle.
    for (int i = 0; i < 6; ++i)
        cube(tower, around(static_cast<float>(i) / 6, 0.093f, 0.215f), 0.046f,
             PI / 4 - 2 * PI * static_cast<float>(i) / 6, lit(on.colour, 0.12f));
    // Half of one of the twelve sides, which brings a flat side to the front for the door.
    on.body.add(tower, placement({}, {0, PI / 12, 0}, glm::vec3(1)));
    // The wall leans in by 0.025 over 0.2, about 0.124 from upright, and 1.44 is 0.13 short of a
    // quarter turn, so the door leans with it. At this height the flat side is 0.127 * cos(PI /
    // 12) = 0.123 out, and 0.1265 is just in front. The closing at() undoes all this for the
    // crumb.
    on.body.at({0, 0.085f, 0.1265f}, 0, 1.44f)
        .flat({{-0.028f, 0.045f}, {-0.028f, -0.02f}, {0, -0.05f}, {0.028f, -0.02f}, {0.028f, 0.045f}}, 0.003f,
              shaded(on.colour, 0.55f))
        .at(glm::vec3(0));
    crumb(on.body, {0.17f, 0.03f, 0.1f}, glm::vec3(0.025f), lit(on.colour, 0.2f));
}

void sea_salt(Drawing& on) {
    mound(on.body, {0, 0, 0}, {0.2f, 0.07f, 0.18f}, on.colour.mixed({0.8f, 0.88f, 0.95f}, 0.4f));
    // The fifth grain stands on the first, whose foot at 0.05 and size of 0.15 put its top at 0.2.
    const struct {
        glm::vec3 foot;
        float size, yaw;
    } grains[] = {{{-0.03f, 0.05f, -0.02f}, 0.15f, 0.3f}, {{0.11f, 0.04f, 0.02f}, 0.1f, 0.9f},
                  {{-0.13f, 0.02f, 0.06f}, 0.085f, 1.2f}, {{0.03f, 0.03f, 0.13f}, 0.09f, 0.5f},
                  {{-0.05f, 0.2f, 0}, 0.075f, 0.9f},      {{0.03f, 0.04f, -0.14f}, 0.085f, 0.1f},
                  {{0.17f, 0, 0.12f}, 0.05f, 0.4f},       {{-0.15f, 0, -0.1f}, 0.055f, 0.7f}};
    int i = 0;
    for (const auto& grain : grains)
        cube(on.polished, grain.foot, grain.size, grain.yaw, ++i % 2 ? SNOW : Colour{0.84f, 0.91f, 0.97f});
    spark(on.light, {0.01f, 0.29f, 0.05f}, 0.045f, {1, 1, 1});
}

// On its way to become a bowl.
void river_clay(Drawing& on) {
    const Colour wet = on.colour.mixed(CLAY, 0.5f);
    Kit bowl;
    // The order of the rings makes the bowl hollow: from the middle of the floor up the inner
    // wall, over the rim at 0.225, and down the outside to the foot. The first has no width and
    // closes the floor.
    bowl.skin({{{0.01f, 0.09f, 0}, {0, 0}, shaded(wet, 0.35f)},
               {{0.01f, 0.1f, 0}, {0.1f, 0.09f}, shaded(wet, 0.3f)},
               {{0.015f, 0.2f, 0}, {0.135f, 0.125f}, shaded(wet, 0.12f)},
               {{0.015f, 0.225f, 0}, {0.155f, 0.145f}, lit(wet, 0.22f), 0, 0.02f},
               {{0.01f, 0.2f, 0}, {0.172f, 0.16f}, wet, 0, 0.02f},
               {{0, 0.12f, 0}, {0.15f, 0.14f}, wet},
               {{0, 0.1f, 0}, {0.162f, 0.152f}, shaded(wet, 0.08f)},
               {{0, 0, 0}, {0.1f, 0.1f}, wet}},
              12);
    on.polished.add(bowl, placement({-0.03f, 0, -0.02f}, {0.06f, 0, 0.05f}, glm::vec3(1)));
    on.polished.lump({0.15f, 0.05f, 0.13f}, {0.07f, 0.055f, 0.06f}, lit(wet, 0.06f), 0.1f, 3, false, 1);
}

void mud(Drawing& on) {
    const Colour wet = on.colour.mixed({0.42f, 0.27f, 0.15f}, 0.5f);
    std::vector<glm::vec2> splash;
    constexpr float REACH[] = {0.21f, 0.19f, 0.15f, 0.17f, 0.22f, 0.2f,  0.16f,
                               0.15f, 0.18f, 0.21f, 0.17f, 0.14f, 0.16f, 0.2f};
    // Takes corner i of a disc with the radius REACH[i], so each corner has its own reach: corner
    // 4 lies 0.22 out at 4/14 of a turn. Both 14s here and the number of entries in REACH have to
    // change together.
    for (int i = 0; i < 14; ++i) splash.push_back(disc(REACH[i], 14)[static_cast<std::size_t>(i)]);
    Kit puddle;
    // Half the thickness of 0.03 is 0.015, so a height of 0.016 sets the puddle just on the
    // ground.
    puddle.at({0, 0.016f, 0}).plate(splash, 0.03f, 0.02f, wet, 0.03f);
    mound(puddle, {-0.01f, 0.02f, 0.01f}, {0.13f, 0.065f, 0.12f}, lit(wet, 0.05f));
    puddle.at(glm::vec3(0)).ball({0.03f, 0.085f, 0}, glm::vec3(0.075f), lit(wet, 0.16f), 0, 5, 9);  // it bubbles
    berry(puddle, {-0.085f, 0.065f, 0.06f}, 0.03f, lit(wet, 0.16f));
    crumb(puddle, {0.21f, 0.015f, 0.13f}, {0.034f, 0.024f, 0.034f}, wet);
    crumb(puddle, {-0.2f, 0.012f, -0.12f}, {0.026f, 0.018f, 0.026f}, wet);
    on.polished.add(puddle);
    // A glint on the skin of the large bubble: 0.078 from its middle, against a radius of 0.075.
    crumb(on.light, {0.005f, 0.135f, 0.055f}, {0.014f, 0.012f, 0.01f}, {1, 0.97f, 0.9f});
}

constexpr Shape SHAPES[] = {
    {"smooth_pebble", smooth_pebble},
    {"stone", stone},
    {"granite", granite},
    {"slate", slate},
    {"flint", flint},
    {"silver_ore", silver_ore},
    {"desert_rose", desert_rose},
    {"charcoal", charcoal},
    {"ember", ember},
    {"ash", ash},
    {"sand", sand},
    {"sea_salt", sea_salt},
    {"river_clay", river_clay},
    {"mud", mud},
};

}  // namespace

std::span<const ThingShapes::Shape> ItemShapes::rocks() { return SHAPES; }
