// What comes from the sky, from a spring and out of the sea.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

// The rings run from the tip down, the order Kit::skin needs for its outside to face outward. Both
// ends have radii of 0 and so close to a point, and the tip's x of 0.035 makes the drop lean.
void raindrop(Drawing& on) {
    const Colour deep = on.colour.mixed({0.2f, 0.45f, 0.85f}, 0.45f);
    Kit drop;
    drop.skin({{{0.035f, 0.42f, 0}, {0, 0}, lit(on.colour, 0.4f)},
               {{0.02f, 0.35f, 0}, {0.03f, 0.03f}, lit(on.colour, 0.2f)},
               {{0, 0.26f, 0}, {0.085f, 0.085f}, on.colour},
               {{0, 0.17f, 0}, {0.14f, 0.14f}, on.colour},
               {{0, 0.09f, 0}, {0.145f, 0.145f}, deep},
               {{0, 0.03f, 0}, {0.1f, 0.1f}, deep},
               {{0, 0, 0}, {0, 0}, deep}},
              12);
    on.polished.add(drop);
    // Without bulge and at detail 0 a lump is a plain ball of 20 triangles. It sits 0.123 from the
    // axis where the drop is about 0.128 wide, so just its outer side comes through the skin as a
    // glint.
    on.light.lump({-0.065f, 0.19f, 0.105f}, {0.022f, 0.05f, 0.018f}, {1, 1, 1}, 0, 0, false, 0);
    crumb(on.light, {-0.05f, 0.115f, 0.128f}, glm::vec3(0.014f), {1, 1, 1});
    crumb(on.polished, {0.19f, 0.03f, 0.08f}, glm::vec3(0.034f), on.colour);
    crumb(on.polished, {-0.17f, 0.022f, -0.08f}, glm::vec3(0.026f), on.colour);
}

// A little bucket of it, filled to the brim.
void spring_water(Drawing& on) {
    // Kit::cut takes its profile from the bottom up along the outside. This one goes on over the
    // rim and down again, so the same call makes the inner wall.
    on.body.cut({{0.12f, 0}, {0.165f, 0.22f}, {0.14f, 0.22f}, {0.13f, 0.17f}}, WOOD, 11, 0.16f);
    // At y 0.05 the wall is 0.12 + 0.045 * 0.05 / 0.22 wide, about 0.130, so a hoop that bulges to
    // 0.128 + 0.014 stands 0.012 out of it. Its 11 sides are the wall's, so their corners line up.
    for (const auto& [y, radius] : {std::pair(0.05f, 0.128f), {0.17f, 0.154f}})
        on.polished.cut({{radius, y - 0.014f}, {radius + 0.014f, y}, {radius, y + 0.014f}}, {0.45f, 0.47f, 0.52f}, 11,
                        0.05f);
    // The water has to reach the wood. At y 0.185 the inner wall is 0.133 wide, and the middle of
    // a side of this ten-sided disc is 0.14 * cos(PI / 10) = 0.133 from the axis, so a smaller
    // radius would open gaps.
    on.polished.cut({{0.14f, 0.185f}, {0.06f, 0.2f}, {0, 0.19f}}, on.colour.mixed({0.2f, 0.65f, 0.85f}, 0.35f), 10,
                    0.12f);
    on.body.tube({{-0.16f, 0.2f, 0}, {-0.13f, 0.33f, 0}, {0, 0.39f, 0}, {0.13f, 0.33f, 0}, {0.16f, 0.2f, 0}}, 0.014f,
                 0.014f, DARK_WOOD, 0, 4);
    crumb(on.polished, {0.1f, 0.03f, 0.17f}, glm::vec3(0.026f), on.colour);
    spark(on.light, {-0.05f, 0.22f, 0.04f}, 0.045f, {1, 1, 1});
}

void hailstone(Drawing& on) {
    const Colour deep = on.colour.mixed({0.45f, 0.68f, 0.92f}, 0.5f);
    Kit ice;
    // Blushed before it is added, so the tint stays on the big stone and leaves the rest of
    // on.polished alone.
    ice.lump({0, 0.16f, 0}, {0.165f, 0.16f, 0.16f}, on.colour, 0.13f, 21, true, 1)
        .blush({0.05f, 0.04f, 0}, 0.17f, deep);
    on.polished.add(ice);
    rock(on.polished, {0.17f, 0.055f, 0.09f}, glm::vec3(0.06f), deep, 3);
    rock(on.polished, {-0.16f, 0.045f, 0.11f}, glm::vec3(0.05f), on.colour, 5);
    // It came down in a hurry.
    for (const auto& [x, z] : {std::pair(-0.07f, 0.0f), {0.05f, 0.04f}, {0.02f, -0.08f}})
        on.light.post({x, 0.33f, z}, {x + 0.03f, 0.43f, z}, 0.012f, 0.002f, SNOW, 3);
}

void sea_foam(Drawing& on) {
    const Colour sea{0.3f, 0.72f, 0.74f};
    Kit wave;
    mound(wave, {0, 0, 0}, {0.21f, 0.075f, 0.18f}, sea);
    on.polished.add(wave.blush({0.1f, 0, 0.17f}, 0.1f, lit(sea, 0.4f)));
    const struct {
        glm::vec3 at;
        float size;
    } bubbles[] = {{{-0.08f, 0.11f, 0}, 0.1f},
                   {{0.07f, 0.12f, -0.03f}, 0.11f},
                   {{0, 0.2f, -0.01f}, 0.085f},
                   {{0.0f, 0.09f, 0.1f}, 0.075f},
                   {{0.15f, 0.08f, 0.05f}, 0.055f}};
    int i = 0;
    for (const auto& bubble : bubbles)
        berry(on.polished, bubble.at, bubble.size, i++ % 2 ? on.colour : lit(on.colour, 0.5f));
    crumb(on.polished, {-0.15f, 0.07f, 0.09f}, glm::vec3(0.04f), on.colour);
    crumb(on.polished, {-0.09f, 0.3f, 0.02f}, glm::vec3(0.022f), {1, 1, 1});
}

void steam_bubble(Drawing& on) {
    const Colour warm{1, 0.8f, 0.66f}, cool{0.6f, 0.85f, 1}, pale = on.colour.mixed({0.95f, 0.98f, 1}, 0.6f);
    std::vector<SoftRing> rings;
    constexpr int ROWS = 7;
    // Kit::ball takes a single colour, so this ball is built ring by ring, with a tone for each of
    // its ROWS + 1 rings from the top down.
    const Colour tones[ROWS + 1] = {pale, cool, cool, pale, warm, warm, pale, pale};
    for (int i = 0; i <= ROWS; ++i) {
        // Both ends must be exactly 0. In floats sin(PI) is a tiny number instead, and Kit::_skin
        // drops a pole's empty triangles just when their corners are equal.
        const float angle = PI * static_cast<float>(i) / ROWS, out = i % ROWS ? std::sin(angle) * 0.17f : 0;
        rings.push_back({{0, std::cos(angle) * 0.17f, 0}, {out, out}, tones[i]});
    }
    on.polished.add(Kit().skin(rings, 11), placement({0.01f, 0.23f, 0}, {0.2f, 0, 0.55f}, glm::vec3(1)));
    on.light.lump({-0.085f, 0.305f, 0.115f}, {0.04f, 0.034f, 0.014f}, {1, 1, 1}, 0, 0, false, 0);
    crumb(on.light, {0.085f, 0.16f, 0.135f}, glm::vec3(0.018f), {1, 1, 1});
    // Smaller ones follow, out of the steam.
    berry(on.polished, {0.19f, 0.36f, 0.02f}, 0.04f, cool);
    const Colour steam{0.97f, 0.98f, 1};
    berry(on.body, {-0.11f, 0.05f, 0.03f}, 0.055f, steam);
    berry(on.body, {0.03f, 0.045f, 0.1f}, 0.055f, steam);
    berry(on.body, {0.12f, 0.05f, -0.03f}, 0.055f, steam);
}

void frogspawn(Drawing& on) {
    const Colour jelly = lit(on.colour, 0.25f), leaf = shaded(on.colour, 0.2f).mixed(LEAF, 0.5f);
    on.body.flat(disc(0.2f, 9), 0.006f, leaf);
    for (int i = 0; i < 7; ++i) {
        const glm::vec3 at = i == 6 ? glm::vec3(0, 0.15f, 0) : around(static_cast<float>(i) / 6, 0.105f, 0.065f);
        crumb(on.polished, at, glm::vec3(i == 6 ? 0.08f : 0.072f), i % 2 ? jelly : lit(jelly, 0.25f));
        // Its top is 0.055 + 0.026 = 0.081 above the middle of the jelly, a little past the sizes
        // of 0.072 and 0.08, so the dark core shows through.
        on.body.lump(at + glm::vec3(0, 0.055f, 0.03f), {0.032f, 0.026f, 0.028f}, INK, 0, 0, false, 0);
    }
}

void pearl(Drawing& on) {
    const Colour shell{0.66f, 0.5f, 0.74f}, inside{1, 0.84f, 0.87f};
    // A valve is a fan on its hinge, hollow in the middle.
    Kit valve;
    constexpr int RIBS = 8;
    // Ribs 0 to 8 sweep half a circle. With out at 0 they spread along a straight hinge from x
    // -0.1 to 0.1 instead of meeting in one point; at 0.285 they reach 0.22 to each side.
    const auto at = [](int rib, float out, float y) {
        const float angle = PI * static_cast<float>(rib) / RIBS;
        return glm::vec3(-std::cos(angle) * (0.1f + out * 0.42f), y, std::sin(angle) * out);
    };
    for (int i = 0; i < RIBS; ++i) {
        // Odd ribs end nearer and lower than even ones, which scallops the rim. Neighbouring
        // strips ask for the same rib here and so share its place.
        const auto rim = [&](int rib) { return at(rib, rib % 2 ? 0.26f : 0.285f, rib % 2 ? 0.03f : 0.045f); };
        valve.sheet(at(i, 0, 0.012f), at(i, 0.19f, -0.02f), at(i + 1, 0.19f, -0.02f), at(i + 1, 0, 0.012f),
                    i % 2 ? inside : lit(inside, 0.5f));
        valve.sheet(at(i, 0.19f, -0.02f), rim(i), rim(i + 1), at(i + 1, 0.19f, -0.02f),
                    i % 2 ? shell : lit(shell, 0.2f));
    }
    on.body.add(valve, placement({0, 0.03f, -0.12f}, {}, glm::vec3(1)));
    // The same valve, mirrored in y so that its hollow faces the other, and swung up by 1.2 around
    // x. The hinge lies at the valve's own z of 0, so it stays behind while the rim rises.
    on.body.add(valve, placement({0, 0.035f, -0.12f}, {-1.2f, 0, 0}, {1, -1, 1}));
    on.polished.ball({0.01f, 0.085f, 0.03f}, glm::vec3(0.08f), lit(on.colour, 0.3f), 0, 6, 10);
    spark(on.light, {-0.025f, 0.14f, 0.095f}, 0.035f, {1, 1, 1});
}

void spiral_shell(Drawing& on) {
    const Colour stripe = on.colour.mixed({0.85f, 0.42f, 0.3f}, 0.65f), pale = lit(on.colour, 0.3f);
    const Colour lip{1, 0.72f, 0.68f}, deep{0.6f, 0.25f, 0.27f};
    std::vector<SoftRing> rings{{{0, 0.25f, 0}, {0, 0}, stripe}};
    constexpr int WHORLS = 6;
    float y = 0.25f;
    // A whorl is a narrow ring and a wide one below it. From the fourth on, the narrow ring is
    // smaller than the wide one before it (0.094 * 0.72 = 0.068 against 0.072), which cuts a
    // groove; nearer the tip the shell just widens.
    for (int i = 0; i < WHORLS; ++i) {
        const float out = 0.028f + 0.022f * static_cast<float>(i), tall = out * 0.72f;
        rings.push_back({{0, y - tall * 0.15f, 0}, glm::vec2(out * 0.72f), stripe, 0, 0, 0.25f});
        rings.push_back({{0, y - tall * 0.6f, 0}, glm::vec2(out), pale, 0, 0, 0.25f});
        y -= tall;
    }
    // Somebody's door.
    rings.push_back({{0, y - 0.02f, 0}, glm::vec2(0.13f, 0.14f), lip, 0, 0, 0.25f});
    // From the lip the rings turn inward and back up to a point, so the mouth is a closed hollow.
    rings.push_back({{0, y - 0.015f, 0}, glm::vec2(0.095f, 0.1f), lip, 0, 0, 0.25f});
    rings.push_back({{0, y + 0.01f, 0}, glm::vec2(0.08f), deep, 0, 0, 0.25f});
    rings.push_back({{0, y + 0.04f, 0}, {0, 0}, deep});
    // The matrix on the right works first: the upright shell is rolled onto its side, then turned
    // and lifted. Swapped, the roll would swing the lift of 0.15 aside as well.
    on.polished.add(Kit().skin(rings, 9), placement({0.0f, 0.15f, -0.03f}, {0, 0.85f, 0}, glm::vec3(1)) *
                                              placement({}, {0, 0, -1.15f}, glm::vec3(1)));
}

// The weather, a day early.
void storm_glass(Drawing& on) {
    const Colour cloud{0.93f, 0.95f, 0.98f};
    Kit glass;
    // Neither end closes by itself. The stopper, 0.036 wide at y 0.34, sits in the neck of 0.04,
    // and the glass, about 0.089 wide at y 0.055, fills the foot's hole of 0.09. Move one and the
    // others have to follow.
    glass.skin({{{0, 0.35f, 0}, {0.04f, 0.04f}, lit(on.colour, 0.3f)},
                {{0, 0.29f, 0}, {0.045f, 0.045f}, lit(on.colour, 0.3f)},
                {{0, 0.25f, 0}, {0.11f, 0.11f}, lit(on.colour, 0.25f)},
                {{0, 0.17f, 0}, {0.15f, 0.15f}, on.colour},
                {{0, 0.08f, 0}, {0.12f, 0.12f}, shaded(on.colour, 0.35f)},
                {{0, 0.04f, 0}, {0.07f, 0.07f}, shaded(on.colour, 0.45f)}},
               11);
    on.polished.add(glass);
    on.body.cut({{0.13f, 0}, {0.13f, 0.03f}, {0.09f, 0.055f}}, DARK_WOOD, 9, 0.1f);
    on.body.cut({{0.036f, 0.34f}, {0.045f, 0.4f}, {0, 0.405f}}, {0.8f, 0.6f, 0.4f}, 6, 0.1f);
    // Once for the front and once half a turn further for the back. The bolt keeps outside the
    // glass: at y 0.14 that is 0.14 wide, and the bolt is at z 0.152.
    for (const float side : {0.0f, PI}) {
        const glm::mat4 turn = placement({}, {0, side + 0.1f, 0}, glm::vec3(1));
        Kit weather, bolt;
        crumb(weather, {-0.045f, 0.2f, 0.125f}, {0.045f, 0.034f, 0.025f}, cloud);
        crumb(weather, {0.015f, 0.22f, 0.115f}, {0.05f, 0.042f, 0.03f}, cloud);
        crumb(weather, {0.06f, 0.195f, 0.12f}, {0.036f, 0.028f, 0.02f}, cloud);
        bolt.tube({{0.02f, 0.18f, 0.15f}, {-0.012f, 0.14f, 0.152f}, {0.018f, 0.135f, 0.152f}, {-0.01f, 0.085f, 0.135f}},
                  0.014f, 0.006f, SUNSHINE, 0, 3);
        on.body.add(weather, turn);
        on.light.add(bolt, turn);
    }
}

// The shapes above are local to this file and leave it through this table alone, so a new one
// needs its entry here.
constexpr Shape SHAPES[] = {
    {"raindrop", raindrop}, {"spring_water", spring_water}, {"hailstone", hailstone},
    {"sea_foam", sea_foam}, {"steam_bubble", steam_bubble}, {"frogspawn", frogspawn},
    {"pearl", pearl},       {"spiral_shell", spiral_shell}, {"storm_glass", storm_glass},
};

}  // namespace

// The span points into a constant that lives as long as the program.
std::span<const ThingShapes::Shape> ItemShapes::waters() { return SHAPES; }
