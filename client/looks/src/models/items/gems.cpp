// What is grown in the deep, and what is cut.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

void ice_crystal(Drawing& on) {
    const Colour deep = on.colour.mixed({0.2f, 0.45f, 0.88f}, 0.5f), pale = on.colour.mixed({0.93f, 0.98f, 1}, 0.6f);
    crystal(on.polished, {0, 0, 0}, {0.03f, 0.42f, -0.02f}, 0.08f, pale);
    crystal(on.polished, {0.05f, 0, 0.02f}, {0.18f, 0.25f, 0.05f}, 0.058f, on.colour);
    crystal(on.polished, {-0.05f, 0, 0.03f}, {-0.15f, 0.29f, 0.08f}, 0.054f, deep);
    crystal(on.polished, {0, 0, 0.07f}, {0.05f, 0.17f, 0.17f}, 0.046f, pale);
    crystal(on.polished, {-0.02f, 0, -0.05f}, {-0.07f, 0.25f, -0.15f}, 0.05f, deep);
    // crystal() draws no floor, so the snow covers the feet, which stand at most 0.07 from the
    // middle.
    mound(on.body, {0, 0, 0.01f}, {0.19f, 0.05f, 0.17f}, SNOW);
}

// Like flames that stood still.
void fire_crystal(Drawing& on) {
    const Colour hot{1, 0.8f, 0.25f}, deep = on.colour.mixed({0.7f, 0.08f, 0.08f}, 0.6f);
    const struct {
        glm::vec3 foot, tip;
        float radius;
    } tongues[] = {{{0.06f, 0.02f, 0}, {0.16f, 0.28f, 0.04f}, 0.055f},
                   {{-0.06f, 0.02f, 0.02f}, {-0.17f, 0.24f, 0.07f}, 0.05f},
                   {{0.01f, 0.02f, 0.07f}, {0.04f, 0.21f, 0.16f}, 0.05f},
                   {{0, 0.02f, -0.07f}, {-0.05f, 0.3f, -0.15f}, 0.055f}};
    for (const auto& tongue : tongues) {
        // Each tongue is blushed in a Kit of its own: the feet lie within 0.15 of one another and
        // the dark blush reaches 0.16, so on a shared Kit it would run into the neighbours.
        Kit flame;
        crystal(flame, tongue.foot, tongue.tip, tongue.radius, on.colour, 4);
        on.polished.add(flame.blush(tongue.foot, 0.16f, deep).blush(tongue.tip, 0.1f, hot));
    }
    Kit heart;
    crystal(heart, {0, 0.02f, 0}, {0.02f, 0.42f, 0}, 0.07f, on.colour.mixed(hot, 0.4f), 5);
    on.light.add(heart.blush({0.02f, 0.42f, 0}, 0.22f, {1, 0.93f, 0.6f}));
    rock(on.body, {0, 0.02f, 0}, {0.17f, 0.06f, 0.15f}, {0.3f, 0.22f, 0.24f}, 4);
}

// Each face shows another colour, and tomorrow others.
void change_crystal(Drawing& on) {
    Kit gem;
    // The blushes are placed around the upright gem, at its left, right, back and top, so they
    // must come before placement() tilts it.
    gem.cut({{0, 0}, {0.14f, 0.16f}, {0.14f, 0.22f}, {0, 0.42f}}, lit(on.colour, 0.1f), 6, 0.2f)
        .blush({-0.14f, 0.22f, 0.1f}, 0.17f, {0.35f, 0.88f, 0.88f})
        .blush({0.14f, 0.18f, 0.08f}, 0.16f, {1, 0.5f, 0.72f})
        .blush({0.02f, 0.2f, -0.16f}, 0.17f, {0.5f, 0.9f, 0.5f})
        .blush({0, 0.44f, 0}, 0.15f, {1, 0.87f, 0.45f});
    on.polished.add(gem, placement({0, 0, 0}, {0.12f, 0.25f, -0.14f}, glm::vec3(1)));
    crystal(on.polished, {-0.1f, 0, 0.06f}, {-0.17f, 0.13f, 0.1f}, 0.035f, {1, 0.6f, 0.75f}, 5);
    crystal(on.polished, {0.1f, 0, -0.04f}, {0.18f, 0.11f, -0.06f}, 0.035f, {0.4f, 0.85f, 0.88f}, 5);
    spark(on.light, {0.14f, 0.38f, 0.05f}, 0.05f, {1, 1, 0.95f});
}

void terra_crystal(Drawing& on) {
    // The profile stops at the rim, at a radius of 0.17 and a height of 0.1, and leaves the top
    // open. The mound starts at 0.09 with a radius of 0.18, which closes it and buries the feet of
    // the crystals at 0.08.
    on.body.cut({{0.14f, 0}, {0.185f, 0.05f}, {0.17f, 0.1f}}, {0.42f, 0.29f, 0.19f}, 9, 0.14f);
    mound(on.body, {0, 0.09f, 0}, {0.18f, 0.05f, 0.175f}, {0.47f, 0.68f, 0.32f});
    crystal(on.polished, {0, 0.08f, 0}, {-0.03f, 0.44f, 0.01f}, 0.08f, on.colour, 5);
    crystal(on.polished, {0.05f, 0.08f, 0.03f}, {0.15f, 0.3f, 0.07f}, 0.048f, lit(on.colour, 0.25f), 5);
    crystal(on.polished, {-0.05f, 0.08f, 0.04f}, {-0.14f, 0.25f, 0.11f}, 0.042f, shaded(on.colour, 0.12f), 5);
    bloom(on.body, {0.08f, 0.15f, 0.12f}, {0.2f, 1, 0.5f}, {5, 0.045f, 0.03f, 0.01f, {1, 0.95f, 0.98f}});
    spark(on.light, {0.1f, 0.4f, 0.03f}, 0.045f, {0.95f, 1, 0.85f});
}

// The round cut: a crown over a point.
void ruby(Drawing& on) {
    // Tilted by 0.55 about a middle at 0.145, the point at -0.15 ends 0.145 - 0.15 * cos(0.55) =
    // 0.017 above the ground. The second cut starts where the first ends and gives the flat top
    // its own colour. at() stays in force on polished, so anything drawn there later would be
    // tilted too.
    on.polished.at({0, 0.145f, 0}, 0.2f, 0.55f)
        .cut({{0, -0.15f}, {0.19f, 0.02f}, {0.19f, 0.045f}, {0.12f, 0.105f}}, on.colour, 8, 0.3f)
        .cut({{0.12f, 0.105f}, {0, 0.105f}}, lit(on.colour, 0.35f), 8, 0.12f);
    spark(on.light, {-0.1f, 0.29f, 0.07f}, 0.045f, {1, 0.95f, 0.95f});
}

// The long cut: steps on every side.
void sapphire(Drawing& on) {
    Kit gem;
    gem.cut({{0, -0.1f}, {0.15f, -0.02f}, {0.17f, 0.02f}, {0.14f, 0.07f}, {0.1f, 0.095f}}, on.colour, 8, 0.26f)
        .cut({{0.1f, 0.095f}, {0, 0.095f}}, lit(on.colour, 0.4f), 8, 0.1f);
    // The cut is round until the scale stretches it: the widest radius of 0.17 becomes 0.139 along
    // its x and 0.204 along its z.
    on.polished.add(gem, placement({0, 0.19f, 0}, {1.0f, 0.3f, 0}, {0.82f, 1, 1.2f}));
    spark(on.light, {0.09f, 0.33f, 0.1f}, 0.045f, {0.93f, 0.97f, 1});
}

void fallen_star(Drawing& on) {
    const Colour gold = on.colour.mixed({1, 0.78f, 0.2f}, 0.45f);
    on.body.lump({0, 0, 0}, {0.18f, 0.035f, 0.15f}, {0.45f, 0.38f, 0.42f}, 0.2f, 2, true, 1);
    Kit points;
    points.at({0, 0.16f, 0}, 0.15f, 0.7f).plate(star(5, 0.215f, 0.115f, 0.12f), 0.07f, 0.05f, gold, 0.2f);
    on.light.add(points.blush({0, 0.21f, 0.04f}, 0.14f, {1, 0.97f, 0.75f}));
    spark(on.light, {0.19f, 0.3f, 0.03f}, 0.05f, {1, 0.98f, 0.85f});
    spark(on.light, {-0.2f, 0.13f, 0.1f}, 0.035f, {1, 0.98f, 0.85f});
}

// A splinter of the sun, with its rays.
void sun_shard(Drawing& on) {
    const Colour ray = on.colour.mixed({1, 0.45f, 0.08f}, 0.35f);
    on.light.cut({{0.13f, 0}, {0.125f, 0.06f}, {0.075f, 0.12f}, {0, 0.14f}}, {1, 0.93f, 0.55f}, 9, 0.1f);
    const auto shine = [&](const glm::vec3& way, float reach, float wide) {
        // way has to be about one long, as (0.72, 0.69) and (0.98, 0.2) are, for this to be a
        // distance. The ray then starts 0.115 out, inside the body with its radius of 0.13 and
        // height of 0.14, and leaves no gap.
        const glm::vec3 from = way * 0.115f;
        on.light.add(Kit().cut({{wide, 0}, {0, reach}}, ray, 4, 0.14f), along(from, from + way));
    };
    shine({0, 1, 0}, 0.16f, 0.045f);
    for (int i = 0; i < 5; ++i) shine(around((static_cast<float>(i) + 0.25f) / 5, 0.72f, 0.69f), 0.14f, 0.045f);
    for (int i = 0; i < 8; ++i) shine(around(static_cast<float>(i) / 8, 0.98f, 0.2f), 0.095f, 0.04f);
}

// At ease on its golden stand.
void philosophers_stone(Drawing& on) {
    // Laid out around its own middle. The closing at() puts the Kit back to the origin, because
    // the ring and the legs below are measured from the ground.
    on.polished.at({0, 0.24f, 0}, 0.3f)
        .cut({{0, -0.16f}, {0.12f, -0.07f}, {0.145f, 0.02f}, {0.09f, 0.13f}, {0, 0.17f}}, on.colour, 7, 0.24f)
        .at(glm::vec3(0));
    band(on.polished, placement({0, 0.245f, 0}, {0.3f, 0, 0.35f}, glm::vec3(1)), 0.17f, 0.035f, 0.022f, GOLD);
    for (int i = 0; i < 3; ++i) {
        const float turns = static_cast<float>(i) / 3 + 0.08f;
        // Each leg bends inwards and out again. Its top is 0.11 out at a height of 0.17, where the
        // stone (0.24 - 0.07) has a radius of 0.12, so the leg ends inside it.
        on.polished.tube({around(turns, 0.11f, 0.17f), around(turns, 0.07f, 0.09f), around(turns, 0.14f, 0.01f)},
                         0.022f, 0.018f, shaded(GOLD, 0.08f), 0, 4);
    }
    spark(on.light, {-0.08f, 0.38f, 0.08f}, 0.05f, {1, 0.95f, 0.9f});
}

void thunderstone(Drawing& on) {
    const Colour stone = on.colour.mixed(INK, 0.42f);
    rock(on.body, {0, 0.17f, 0}, {0.18f, 0.19f, 0.17f}, stone, 5);
    rock(on.body, {0.16f, 0.03f, 0.08f}, {0.05f, 0.045f, 0.05f}, shaded(stone, 0.1f), 6);
    // Lightning ran down on three sides.
    for (int i = 0; i < 3; ++i) {
        std::vector<glm::vec3> bolt;
        for (int k = 0; k < 5; ++k) {
            // The angle from the top, 0.35 to 2.03, so a bolt passes the widest part and ends at a
            // height of about 0.08. Even and odd points swing to different sides, which makes the
            // zigzag.
            const float down = 0.35f + 0.42f * static_cast<float>(k);
            const float turns = 0.25f + static_cast<float>(i) / 3 + (k % 2 ? 0.07f : -0.05f);
            // The radii are 0.189, 0.2 and 0.181, a little more than the rock's 0.18, 0.19 and
            // 0.17, to keep the bolt on the surface.
            bolt.push_back(glm::vec3(0, 0.17f, 0) +
                           around(turns, 0.185f * std::sin(down), 0.2f * std::cos(down)) * glm::vec3(1.02f, 1, 0.98f));
        }
        on.light.tube(bolt, 0.024f, 0.012f, {1, 0.93f, 0.45f}, 0, 3);
    }
}

// Plain outside.
void geode(Drawing& on) {
    // Shell and inside go to different Kits but share the rim at (0.175, 0.03), so both need this
    // same matrix and the same nine sides.
    const glm::mat4 open = placement({0, 0.16f, 0}, {0.45f, 0.15f, 0}, {1.1f, 1, 1});
    Kit shell, inside;
    shell.cut({{0, -0.15f}, {0.11f, -0.12f}, {0.175f, -0.03f}, {0.175f, 0.03f}}, {0.55f, 0.52f, 0.5f}, 9, 0.16f);
    inside.cut({{0.175f, 0.03f}, {0.135f, 0.035f}}, {0.96f, 0.93f, 0.98f}, 9, 0.05f)
        .cut({{0.135f, 0.035f}, {0.08f, -0.05f}, {0, -0.06f}}, shaded(on.colour, 0.3f), 9, 0.1f);
    for (int i = 0; i < 6; ++i) {
        // Five stand in a ring; the sixth has a radius of 0 and stands in the middle.
        const glm::vec3 foot = around(static_cast<float>(i) / 5, i == 5 ? 0 : 0.07f, -0.05f);
        // The y of the foot is multiplied away, so 0.06 and 0.035 are heights within the shell,
        // not lengths: the taller ones rise from -0.05 to 0.06, past the rim at 0.03. The factor
        // 0.8 leans the outer ones inwards.
        crystal(inside, foot, foot * glm::vec3(0.8f, 0, 0.8f) + glm::vec3(0, i % 2 ? 0.06f : 0.035f, 0), 0.032f,
                i % 2 ? Colour{0.9f, 0.72f, 1} : on.colour.mixed({0.72f, 0.4f, 0.95f}, 0.6f), 5);
    }
    on.body.add(shell, open);
    on.polished.add(inside, open);
}

// It looks back.
void tigers_eye(Drawing& on) {
    const Colour dark{0.3f, 0.15f, 0.07f}, bright{1, 0.83f, 0.36f};
    // Places along the axis, in order from one end to the other. Two close together with different
    // colours, such as 0.1 and 0.09, give a hard edge, where wider gaps blend.
    const struct {
        float at;
        Colour colour;
    } bands[] = {{1, dark},      {0.85f, dark},   {0.6f, on.colour}, {0.35f, bright},    {0.1f, bright}, {0.09f, dark},
                 {-0.09f, dark}, {-0.1f, bright}, {-0.35f, bright},  {-0.6f, on.colour}, {-0.85f, dark}, {-1, dark}};
    std::vector<SoftRing> rings;
    // The width is 1 - |at|^1.6: nothing at the ends, which closes them, and 0.558 at 0.6, so
    // radii of 0.075 and 0.064. Without abs(), pow() of a negative number with such an exponent is
    // NaN.
    for (const auto& band : bands)
        rings.push_back({{0, band.at * 0.215f, 0},
                         (1 - std::pow(std::abs(band.at), 1.6f)) * glm::vec2(0.135f, 0.115f),
                         band.colour});
    on.polished.add(Kit().skin(rings, 10), placement({0, 0.125f, 0}, {0, 0.15f, PI / 2 + 0.12f}, glm::vec3(1)));
}

void amber(Drawing& on) {
    Kit drop;
    drop.lump({0, 0.15f, 0}, {0.2f, 0.16f, 0.15f}, on.colour.mixed({0.95f, 0.5f, 0.08f}, 0.3f), 0.13f, 12, false, 1)
        .blush({0.02f, 0.26f, 0.13f}, 0.19f, {1, 0.86f, 0.45f})
        .blush({0, 0, -0.05f}, 0.12f, shaded(on.colour, 0.35f));
    on.polished.add(drop);
    // The small sleeper.
    const Colour dark{0.34f, 0.15f, 0.06f};
    Kit gnat;
    gnat.lump({0, 0, 0.02f}, {0.024f, 0.02f, 0.055f}, dark, 0, 0, false, 0)
        .lump({0, 0.004f, -0.05f}, glm::vec3(0.024f), dark, 0, 0, false, 0);
    for (const float side : {-1.0f, 1.0f}) {
        gnat.sheet({0, 0.016f, -0.03f}, {side * 0.05f, 0.022f, -0.02f}, {side * 0.085f, 0.018f, 0.05f},
                   {side * 0.035f, 0.016f, 0.045f}, {1, 0.97f, 0.86f});
    }
    // The right matrix acts first: the gnat turns on its own upright axis, then leans and moves to
    // the front. Its place is about 0.97 of the drop's radii from the middle, so it shows at the
    // surface instead of being buried.
    on.body.add(gnat, placement({0.01f, 0.275f, 0.085f}, {0.6f, 0, 0}, glm::vec3(1)) *
                          placement({}, {0, 0.9f, 0}, glm::vec3(1)));
}

void mirror_shard(Drawing& on) {
    const std::vector<glm::vec2> outline = {{-0.13f, 0.16f}, {0.08f, 0.19f},   {0.17f, 0.02f},
                                            {0.06f, -0.2f},  {-0.05f, -0.08f}, {-0.15f, -0.12f}};
    Kit glass;
    glass.plate(outline, 0.03f, 0, on.colour, 0.02f);
    // The glass is 0.03 thick with its faces 0.015 from the middle; 0.018 keeps the streaks just
    // off them, since surfaces in one plane flicker.
    for (const float side : {-1.0f, 1.0f})  // the sky in it, on both faces
        glass
            .sheet({-0.1f, side * 0.018f, 0.13f}, {-0.03f, side * 0.018f, 0.15f}, {0.1f, side * 0.018f, -0.06f},
                   {0.06f, side * 0.018f, -0.13f}, {1, 1, 1})
            .sheet({0.02f, side * 0.018f, 0.15f}, {0.04f, side * 0.018f, 0.155f}, {0.135f, side * 0.018f, 0.01f},
                   {0.12f, side * 0.018f, -0.01f}, {1, 1, 1});
    // What is left of its frame.
    glass
        .tube({{-0.17f, 0, -0.12f}, {-0.15f, 0, 0.03f}, {-0.14f, 0, 0.18f}, {0, 0, 0.205f}}, 0.026f, 0.022f, GOLD, 0, 5)
        .lump({-0.145f, 0, 0.185f}, glm::vec3(0.04f), GOLD, 0, 0, false, 0);
    // Glass and frame were drawn lying flat around the origin and are raised and leant together.
    on.polished.add(glass, placement({0, 0.185f, 0}, {1.05f, 0.2f, 0}, glm::vec3(1)));
}

// ItemModel::shape_of finds a recipe by these names, without the folder in front; one that isn't
// listed can't be reached.
constexpr Shape SHAPES[] = {
    {"ice_crystal", ice_crystal},
    {"fire_crystal", fire_crystal},
    {"change_crystal", change_crystal},
    {"terra_crystal", terra_crystal},
    {"ruby", ruby},
    {"sapphire", sapphire},
    {"fallen_star", fallen_star},
    {"sun_shard", sun_shard},
    {"philosophers_stone", philosophers_stone},
    {"thunderstone", thunderstone},
    {"geode", geode},
    {"tigers_eye", tigers_eye},
    {"amber", amber},
    {"mirror_shard", mirror_shard},
};

}  // namespace

std::span<const ThingShapes::Shape> ItemShapes::gems() { return SHAPES; }
