// What is found in the woods.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

void one_mushroom(Kit& on, const glm::vec3& foot, float size, float lean, const Colour& cap) {
    constexpr Colour FLESH{0.97f, 0.92f, 0.82f};
    Kit whole;
    whole.turned({{0.3f, 0}, {0.34f, 0.12f}, {0.22f, 0.4f}, {0.2f, 0.62f}}, FLESH, 7);
    // The rings go from the top over the brim and back up underneath, where the last one at 0.6 is
    // higher than the brim at 0.52. Its radius of 0.15 lies within the stem's, about 0.2, so no
    // hole shows.
    whole.skin({{{0, 1, 0}, {0, 0}, lit(cap, 0.22f)},
                {{0, 0.93f, 0}, {0.32f, 0.32f}, lit(cap, 0.14f)},
                {{0, 0.75f, 0}, {0.55f, 0.55f}, cap},
                {{0, 0.56f, 0}, {0.62f, 0.62f}, shaded(cap, 0.12f)},
                {{0, 0.52f, 0}, {0.55f, 0.55f}, shaded(FLESH, 0.18f)},
                {{0, 0.6f, 0}, {0.15f, 0.15f}, shaded(FLESH, 0.3f)}},
               10);
    on.add(whole, placement(foot, {0, 0, lean}, glm::vec3(size)));
}

void mushroom(Drawing& on) {
    const Colour cap = on.colour.mixed({0.75f, 0.36f, 0.2f}, 0.45f);
    one_mushroom(on.body, {-0.03f, 0, -0.02f}, 0.32f, 0.08f, cap);
    one_mushroom(on.body, {0.13f, 0, 0.1f}, 0.17f, -0.22f, lit(cap, 0.1f));
    on.body.blade({-0.1f, 0, 0.08f}, {-0.2f, 0.13f, 0.14f}, 0.04f, 0.03f, LEAF);
}

void acorn(Drawing& on) {
    const Colour cup{0.45f, 0.3f, 0.2f};
    Kit nut;
    nut.skin({{{0, 0.2f, 0}, {0, 0}, shaded(on.colour, 0.35f)},
              {{0, 0.165f, 0}, {0.025f, 0.025f}, lit(on.colour, 0.1f)},
              {{0, 0.12f, 0}, {0.085f, 0.085f}, lit(on.colour, 0.15f)},
              {{0, 0.02f, 0}, {0.115f, 0.115f}, on.colour},
              {{0, -0.05f, 0}, {0.11f, 0.11f}, shaded(on.colour, 0.1f)}},
             10);
    // Nut and cap are separate kits because only the nut is polished. Their placements are written
    // out twice and have to stay the same, or the nut slips out of its cup.
    on.polished.add(nut, placement({0.02f, 0.15f, 0.02f}, {0.5f, 0, -1.0f}, glm::vec3(1)));
    Kit cap;
    // Around y = -0.05, where the nut has its last ring, the cup's radius is about 0.128 against
    // the nut's 0.11, so it hides that end.
    cap.cut({{0, -0.135f}, {0.075f, -0.12f}, {0.125f, -0.07f}, {0.132f, -0.015f}, {0.1f, -0.01f}}, cup, 10, 0.16f);
    stalk(cap, {{0, -0.12f, 0}, {0.01f, -0.17f, 0}, {0.04f, -0.21f, 0}}, 0.018f, cup);
    on.body.add(cap, placement({0.02f, 0.15f, 0.02f}, {0.5f, 0, -1.0f}, glm::vec3(1)));
    // An oak leaf.
    std::vector<glm::vec2> leaf;
    for (const glm::vec2& at : {glm::vec2(0, 0.2f),
                                {0.05f, 0.1f},
                                {0.09f, 0.08f},
                                {0.06f, 0.01f},
                                {0.11f, -0.04f},
                                {0.06f, -0.1f},
                                {0.06f, -0.17f},
                                {0, -0.2f},
                                {-0.06f, -0.16f},
                                {-0.06f, -0.1f},
                                {-0.11f, -0.03f},
                                {-0.06f, 0.02f},
                                {-0.09f, 0.09f},
                                {-0.05f, 0.11f}})
        leaf.push_back(at);
    // This comes last because at() moves what is drawn on the kit after it as well; driftwood has
    // to set it back for that reason.
    on.body.at({-0.04f, 0.022f, 0.03f}, 1.0f, 0.08f).plate(leaf, 0, 0.02f, {0.55f, 0.66f, 0.28f}, 0.06f);
}

void pine_cone(Drawing& on) {
    const Colour tip = on.colour.mixed({0.95f, 0.78f, 0.55f}, 0.45f);
    const struct {
        float y, out;
    } rows[] = {{0.03f, 0.1f}, {0.09f, 0.155f}, {0.15f, 0.16f}, {0.21f, 0.145f}, {0.27f, 0.115f}, {0.33f, 0.075f}};
    Kit cone;
    cone.turned({{0.06f, 0}, {0.09f, 0.12f}, {0.05f, 0.3f}, {0, 0.38f}}, shaded(on.colour, 0.5f), 6);
    int turn = 0;
    for (const auto& row : rows) {
        constexpr int SCALES = 7;
        for (int i = 0; i < SCALES; ++i) {
            // Odd rows are shifted by half a scale, 0.5 / 7 = 0.071 of a turn, so their scales
            // cover the gaps in the row below. The other value is also half a scale, which lets
            // the corners of neighbours meet.
            const float turns = (static_cast<float>(i) + 0.5f * static_cast<float>(turn % 2)) / SCALES,
                        half = 0.5f / SCALES;
            const glm::vec3 root = around(turns, 0.03f, row.y), end = around(turns, row.out, row.y + 0.035f);
            Kit scale;
            // Each scale is a kite: its side corners reach only 78% of the way out, and its end
            // rises 0.035 above the root.
            scale.sheet(root, around(turns - half, row.out * 0.78f, row.y + 0.005f), end,
                        around(turns + half, row.out * 0.78f, row.y + 0.005f), on.colour);
            // The blush goes on each scale before it joins the cone, so it colours that scale's
            // end alone.
            cone.add(scale.blush(end, 0.06f, tip));
        }
        ++turn;
    }
    on.body.add(cone, placement({0, 0.01f, -0.01f}, {0.12f, 0, -0.2f}, glm::vec3(1)));
}

// It could become anything.
void wonder_seed(Drawing& on) {
    const Colour gold{1, 0.84f, 0.4f}, leaf{0.42f, 0.75f, 0.36f}, husk = on.colour.mixed({0.42f, 0.2f, 0.6f}, 0.85f);
    // Seed and swirl share this placement, since the band is measured around the seed in its own
    // space.
    const glm::mat4 lies = placement({0, 0.135f, 0}, {0.15f, 0, 0.5f}, glm::vec3(1));
    Kit seed, swirl;
    seed.skin({{{0, 0.17f, 0}, {0, 0}, husk},
               {{0, 0.12f, 0}, {0.06f, 0.058f}, husk},
               {{0, 0.04f, 0}, {0.125f, 0.12f}, husk},
               {{0, -0.05f, 0}, {0.14f, 0.13f}, shaded(husk, 0.1f)},
               {{0, -0.11f, 0}, {0.09f, 0.085f}, shaded(husk, 0.2f)},
               {{0, -0.135f, 0}, {0, 0}, shaded(husk, 0.2f)}},
              9);
    std::vector<glm::vec3> around_it;
    for (int i = 0; i <= 15; ++i) {
        const float share = static_cast<float>(i) / 15, y = 0.13f - 0.23f * share;
        // An ellipse's radius at height y, widest, 0.152, at y = -0.035, with a half height of 0.2
        // above and 0.1 below. At the start, y = 0.13, it gives 0.152 * sqrt(1 - 0.825 * 0.825),
        // about 0.086. The floor of 0.05 keeps the root real if the range of y is ever widened;
        // here the value stays above 0.3.
        const float out =
            0.152f * std::sqrt(std::max(0.05f, 1 - std::pow((y + 0.035f) / (y > -0.035f ? 0.2f : 0.1f), 2.0f)));
        around_it.push_back(around(share * 2.2f, out, y));
    }
    swirl.tube(around_it, 0.012f, 0.022f, gold, 0, 3);
    on.polished.add(seed, lies);
    on.light.add(swirl, lies);
    // The stalk ends and both leaves begin at this point. The stalk's start is a fixed place near
    // (-0.08, 0.28), where the seed's tip lands once tilted, so a new tilt needs a new start.
    const glm::vec3 bud(-0.11f, 0.36f, 0.04f);
    stalk(on.body, {{-0.075f, 0.275f, 0.02f}, {-0.12f, 0.31f, 0.03f}, bud}, 0.018f, leaf);
    on.body.blade(bud, bud + glm::vec3(0.17f, 0.03f, 0.05f), 0.1f, 0.04f, lit(leaf, 0.15f));
    on.body.blade(bud, bud + glm::vec3(-0.12f, 0.05f, -0.03f), 0.09f, 0.04f, leaf);
    spark(on.light, {0.17f, 0.25f, 0.05f}, 0.045f, {1, 0.95f, 0.7f});
}

// Caught by the winter.
void frozen_root(Drawing& on) {
    const Colour bark{0.55f, 0.38f, 0.25f}, ice = on.colour.mixed({0.6f, 0.86f, 1}, 0.8f);
    on.body
        .tube({{-0.2f, 0.3f, -0.02f}, {-0.12f, 0.2f, 0}, {0, 0.13f, 0}, {0.12f, 0.1f, 0.02f}, {0.2f, 0.03f, 0.04f}},
              0.062f, 0.02f, bark, 0, 6)
        .tube({{0.07f, 0.12f, 0}, {0.14f, 0.17f, 0.01f}, {0.22f, 0.16f, -0.02f}}, 0.034f, 0.01f, bark, 0, 5)
        .tube({{0.06f, 0.1f, 0.02f}, {0.09f, 0.06f, 0.11f}, {0.13f, 0.01f, 0.17f}}, 0.032f, 0.01f, bark, 0, 5)
        .tube({{-0.14f, 0.22f, 0}, {-0.2f, 0.16f, 0.05f}, {-0.22f, 0.08f, 0.07f}}, 0.028f, 0.01f, bark, 0, 5)
        .blush({-0.2f, 0.34f, -0.02f}, 0.09f, SNOW);
    Kit block;
    block.cut({{0.1f, 0}, {0.135f, 0.06f}, {0.125f, 0.19f}, {0.06f, 0.25f}, {0, 0.25f}}, ice, 6, 0.2f)
        .blush({0, 0.27f, 0.03f}, 0.1f, SNOW);
    on.polished.add(block, placement({-0.02f, 0, 0}, {0, 0.2f, 0}, glm::vec3(1)));
    // The icicles hang from the root: their first point lies on it, the second about a tenth
    // lower.
    crystal(on.polished, {0.17f, 0.155f, 0}, {0.175f, 0.05f, 0}, 0.02f, ice, 4);
    crystal(on.polished, {-0.2f, 0.26f, 0}, {-0.205f, 0.17f, -0.02f}, 0.02f, ice, 4);
}

// Somebody whittled at it.
void sharp_stick(Drawing& on) {
    const Colour wood{0.99f, 0.88f, 0.62f}, bark = shaded(on.colour, 0.05f);
    on.body.tube({{-0.2f, 0.05f, 0.1f}, {-0.05f, 0.09f, 0.04f}, {0.08f, 0.125f, -0.01f}}, 0.052f, 0.046f, bark, 0, 7);
    // The point starts at (0.065, 0.12), a little before the bark's end at (0.08, 0.125), and is
    // slightly thicker there, 0.05 against 0.046, so the bark runs into it without a gap.
    on.body.add(Kit().cut({{0.05f, 0}, {0, 0.2f}}, wood, 6, 0.12f),
                along({0.065f, 0.12f, -0.004f}, {0.21f, 0.17f, -0.075f}));
    on.body.tube({{0.0f, 0.1f, 0.02f}, {0.07f, 0.06f, 0.09f}, {0.1f, 0, 0.13f}}, 0.03f, 0.022f, bark, 0, 5);
    on.body.blade({-0.07f, 0.12f, 0.05f}, {-0.14f, 0.27f, -0.03f}, 0.14f, 0.04f, lit(LEAF, 0.12f));
    on.body.blade({-0.07f, 0.12f, 0.05f}, {0.04f, 0.23f, 0.11f}, 0.1f, 0.03f, lit(LEAF, 0.25f));
    for (const glm::vec3& at : {glm::vec3(0.17f, 0.012f, 0.05f), {-0.05f, 0.012f, 0.17f}})
        on.body.blade(at, at + glm::vec3(0.06f, 0, 0.03f), 0.045f, 0.03f, wood);
}

void driftwood(Drawing& on) {
    const Colour pale = lit(on.colour, 0.25f), deep = shaded(on.colour, 0.12f);
    Kit branch;
    branch
        .tube({{-0.2f, 0.05f, 0.08f},
               {-0.09f, 0.075f, 0.01f},
               {0.04f, 0.085f, 0},
               {0.14f, 0.15f, -0.04f},
               {0.19f, 0.26f, -0.06f}},
              0.066f, 0.02f, pale, 0, 7)
        .tube({{0.05f, 0.1f, 0}, {0.12f, 0.09f, 0.07f}, {0.2f, 0.13f, 0.12f}}, 0.04f, 0.014f, on.colour, 0, 5)
        .tube({{-0.08f, 0.1f, 0}, {-0.1f, 0.18f, -0.04f}, {-0.06f, 0.27f, -0.06f}}, 0.036f, 0.013f, on.colour, 0, 5)
        .blush({-0.22f, 0.05f, 0.08f}, 0.09f, deep);
    on.body.add(branch);
    // The sea sends its regards.
    on.body.at({-0.04f, 0.15f, 0.05f}, 0.3f, 0.75f)
        .plate(star(5, 0.085f, 0.036f), 0.014f, 0.014f, {0.95f, 0.5f, 0.35f});
    // Back to the origin, or the blade below would be drawn in the star's shifted and tilted
    // frame.
    on.body.at(glm::vec3(0));
    on.body.blade({-0.13f, 0.13f, 0.04f}, {-0.18f, 0.01f, 0.17f}, 0.05f, 0.05f, {0.3f, 0.55f, 0.42f});
}

void snowberry(Drawing& on) {
    const Colour twig{0.5f, 0.25f, 0.22f}, leaf{0.25f, 0.5f, 0.4f};
    stalk(on.body, {{-0.19f, 0.02f, 0.06f}, {-0.05f, 0.12f, 0.02f}, {0.1f, 0.24f, 0}, {0.19f, 0.27f, 0.02f}}, 0.018f,
          twig);
    for (const auto& [at, size] : {std::pair(glm::vec3(-0.07f, 0.16f, 0.05f), 0.066f),
                                   {{0.04f, 0.13f, 0.07f}, 0.072f},
                                   {{0.04f, 0.25f, 0.0f}, 0.06f},
                                   {{0.14f, 0.2f, 0.05f}, 0.064f},
                                   {{0.2f, 0.29f, 0.0f}, 0.045f}})
        berry(on.polished, at, size, on.colour);
    on.body.blade({-0.08f, 0.1f, 0}, {-0.12f, 0.24f, -0.08f}, 0.11f, 0.03f, leaf);
    on.body.blade({0.04f, 0.18f, 0}, {0.1f, 0.34f, -0.07f}, 0.11f, 0.03f, lit(leaf, 0.1f));
    on.body.blade({-0.14f, 0.05f, 0.04f}, {-0.08f, 0.02f, 0.17f}, 0.09f, 0.03f, leaf);
}

void bushberry(Drawing& on) {
    for (const auto& [at, size] : {std::pair(glm::vec3(-0.09f, 0.1f, 0.03f), 0.1f),
                                   {{0.1f, 0.095f, 0.05f}, 0.095f},
                                   {{0.01f, 0.115f, -0.09f}, 0.095f}}) {
        Kit fruit;
        fruit.ball(at, glm::vec3(size), on.colour, 0, 5, 8)
            .blush(at + glm::vec3(0, size * 1.1f, 0), size, lit(on.colour, 0.25f));
        on.polished.add(fruit);
        // The ball's radius is size, so size times a unit vector lands right on its skin. Tripling
        // x leans the crown outwards: the berry at x = -0.09 gets -0.27 against 0.9 upwards.
        const glm::vec3 crown = at + size * glm::normalize(glm::vec3(at.x * 3, 0.9f, 0.6f + at.z));
        bloom(on.body, crown, crown - at, {5, 0.04f, 0.03f, 0.008f, shaded(on.colour, 0.55f)});
    }
    // Both leaves and the middle of the twig meet here, so they move together.
    const glm::vec3 top(0, 0.23f, -0.02f);
    on.body.blade(top, {0.18f, 0.26f, -0.04f}, 0.11f, 0.03f, LEAF);
    on.body.blade(top, {-0.16f, 0.3f, -0.05f}, 0.11f, 0.03f, lit(LEAF, 0.12f));
    stalk(on.body, {{0, 0.17f, -0.02f}, top, {0.03f, 0.34f, -0.05f}}, 0.014f, {0.45f, 0.35f, 0.22f});
}

void reed(Drawing& on) {
    const auto cattail = [&](const glm::vec3& foot, const glm::vec3& top) {
        // Foot and top must differ, as a vector of no length cannot be normalised.
        const glm::vec3 way = glm::normalize(top - foot);
        stalk(on.body, {foot, top - way * 0.06f, top}, 0.015f, on.colour);
        // The head reaches from 0.18 to 0.04 below the top, whatever the stem's length, and leaves
        // a bare tip. A stem shorter than 0.18 would put its start below the foot.
        on.body.tube({top - way * 0.18f, top - way * 0.04f}, 0.042f, 0.038f, {0.46f, 0.27f, 0.15f}, 0, 7);
    };
    cattail({0.01f, 0, 0}, {0.05f, 0.45f, 0.01f});
    cattail({-0.02f, 0, 0.02f}, {-0.11f, 0.36f, 0.06f});
    for (int i = 0; i < 7; ++i) {
        const float turns = static_cast<float>(i) / 7 + 0.04f;
        // Even leaves are taller, 0.3 against 0.19. With seven of them, two tall ones, 6 and 0,
        // end up side by side.
        on.body.blade(around(turns, 0.03f, 0), around(turns, 0.18f, i % 2 ? 0.19f : 0.3f), 0.075f, 0.06f,
                      i % 2 ? shaded(on.colour, 0.12f) : on.colour.mixed({0.75f, 0.85f, 0.4f}, 0.5f));
    }
}

constexpr Shape SHAPES[] = {
    {"mushroom", mushroom},       {"acorn", acorn},
    {"pine_cone", pine_cone},     {"wonder_seed", wonder_seed},
    {"frozen_root", frozen_root}, {"sharp_stick", sharp_stick},
    {"driftwood", driftwood},     {"snowberry", snowberry},
    {"bushberry", bushberry},     {"reed", reed},
};

}  // namespace

// Only a view of the table, so a shape drawn above appears here once it is listed.
std::span<const ThingShapes::Shape> ItemShapes::fruits() { return SHAPES; }
