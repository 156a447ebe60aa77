// What somebody lost, made or left behind, and what is alive.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

void old_coin(Drawing& on) {
    const Colour gold = on.colour.mixed(GOLD, 0.55f), worn{0.42f, 0.58f, 0.46f}, dark = shaded(on.colour, 0.45f);
    on.polished.at({0.07f, 0.02f, 0.05f}, 0.4f).plate(disc(0.15f, 11), 0.035f, 0, shaded(gold, 0.12f), 0.06f);
    Kit coin;
    coin.plate(disc(0.185f, 13), 0.04f, 0, gold, 0.06f).blush({0.15f, 0, 0.12f}, 0.1f, worn);
    // Each face is built for the upper side. The half turn about x carries it from y 0.024 to
    // -0.024, and because that is a turn and not a mirroring, the winding of its outlines stays
    // right.
    for (const float side : {1.0f, -1.0f}) {  // the king, on both sides
        Kit face;
        face.flat({{-0.075f, -0.03f},
                   {-0.085f, -0.115f},
                   {-0.04f, -0.07f},
                   {0, -0.13f},
                   {0.04f, -0.07f},
                   {0.085f, -0.115f},
                   {0.075f, -0.03f}},
                  0.024f, dark);
        for (const float x : {-0.04f, 0.04f})
            face.flat({{x - 0.014f, 0.005f}, {x, -0.014f}, {x + 0.014f, 0.005f}, {x, 0.024f}}, 0.024f, dark);
        // The gold triangle lies 0.001 above the dark shape, so that it reads as a gap in it. At
        // the same height the two would flicker.
        face.flat({{-0.07f, 0.05f}, {0.07f, 0.05f}, {0.045f, 0.095f}, {0, 0.11f}, {-0.045f, 0.095f}}, 0.024f, dark)
            .flat({{-0.04f, 0.05f}, {0.04f, 0.05f}, {0, 0.075f}}, 0.025f, gold);
        coin.add(face, placement({}, {side > 0 ? 0 : PI, 0, 0}, glm::vec3(1)));
    }
    // Leaning by 0.85, a rim of radius 0.185 reaches about 0.14 down from the middle at 0.17, so
    // the coin's lowest edge ends just above the ground.
    on.polished.add(coin, placement({-0.02f, 0.17f, -0.02f}, {0.85f, 0.15f, 0}, glm::vec3(1)));
}

// A full turn and a half, with a ridge for each winter.
void rams_horn(Drawing& on) {
    std::vector<glm::vec3> path;
    constexpr int STEPS = 20;
    for (int i = 0; i <= STEPS; ++i) {
        // The angle runs from 0.9 to -8.3, which is 9.2 radians or 1.46 turns, while the radius
        // shrinks from 0.155 to 0.034, so each coil lies inside the one before.
        const float share = static_cast<float>(i) / STEPS, angle = 0.9f - share * 9.2f,
                    out = 0.155f * (1 - 0.78f * share);
        // The square holds the sideways drift back at first: 0.0375 half way, 0.15 at the tip.
        path.push_back({0.15f * share * share, out * std::sin(angle), out * std::cos(angle)});
    }
    const Colour bone = lit(on.colour, 0.15f);
    Kit curl;
    horn(curl, path, 0.072f, 0.01f, bone, on.colour.mixed({0.45f, 0.28f, 0.16f}, 0.7f));
    // The right matrix acts first. It turns the drift from x to z, and only then is the horn
    // tilted and lifted; swapped, the tilt would go about another axis of the horn.
    on.body.add(curl, placement({0, 0.17f, -0.02f}, {-0.75f, 0, 0}, glm::vec3(1)) *
                          placement({}, {0, -PI / 2, 0}, glm::vec3(1)));
}

void pigeon_feather(Drawing& on) {
    const Colour dark = on.colour.mixed({0.22f, 0.24f, 0.34f}, 0.75f), down{0.98f, 0.98f, 1};
    // From the quill to the tip, which curls up.
    const auto spine = [](float share) {
        // Share 0 is the quill at z 0.22, close to the ground; share 1 is the tip at z -0.21 and y
        // 0.155.
        return glm::vec3(0.05f * std::sin(share * PI), 0.025f + 0.13f * share * share, 0.22f - 0.43f * share);
    };
    constexpr int BARBS = 8;
    // Widths belong to the borders between strips, so there is one more than there are strips:
    // strip i runs from WIDTHS[i] to WIDTHS[i + 1], and neighbours meet at the same width.
    constexpr float WIDTHS[BARBS + 1] = {0.03f, 0.07f, 0.09f, 0.1f, 0.104f, 0.1f, 0.086f, 0.06f, 0.012f};
    Kit feather;
    for (int i = 0; i < BARBS; ++i) {
        // Strips start at a share of 0.2, which leaves the quill bare, and the eighth ends at 1.
        const float from = 0.2f + 0.1f * static_cast<float>(i), to = from + 0.1f;
        const Colour colour = i < 1 ? down : i == 4 || i == 7 ? dark : i % 2 ? on.colour : lit(on.colour, 0.18f);
        for (const float side : {-1.0f, 1.0f}) {
            const float torn = side > 0 && i == 3 ? 0.6f : 1;  // no feather on the ground is whole
            const auto edge = [&](float share, float width) {
                // The outer edge is taken 0.06 nearer the tip than the spine, so the barbs slant.
                // The limit matters for the last strip, where 0.992 + 0.06 would shoot past the
                // tip. One side is wider than the other: a width of 0.1 becomes 0.11 and 0.08.
                return spine(std::min(share + 0.06f, 1.02f)) +
                       glm::vec3(side * width * (side > 0 ? 1.1f : 0.8f), 0.025f, 0);
            };
            // Ending 0.008 early at the outer edge leaves a fine slit before the next strip.
            feather.sheet(spine(from), edge(from, WIDTHS[i] * torn), edge(to - 0.008f, WIDTHS[i + 1] * torn), spine(to),
                          colour);
        }
    }
    feather.tube({spine(0), spine(0.3f) + glm::vec3(0, 0.008f, 0), spine(0.9f) + glm::vec3(0, 0.006f, 0)}, 0.014f,
                 0.006f, down, 0, 4);
    on.body.add(feather, placement({}, {0, -0.55f, 0}, glm::vec3(1)));
}

void dragon_scale(Drawing& on) {
    const auto scale = [&](const glm::vec3& at, const glm::vec3& turn, float size, const Colour& colour) {
        // Corners go once around the shield, and by shrinks them towards the middle. With size
        // 0.34 the widest corner lies at 0.156 for the gold plate and 0.131 for the coloured one,
        // which leaves a gold rim.
        const auto outline = [&](float by) {
            std::vector<glm::vec2> shield;
            // Only the first corner names its type, and the list takes its element type from it.
            // With bare braces throughout, the loop would not compile.
            for (const glm::vec2& corner : {glm::vec2(0, 0.62f),
                                            {0.25f, 0.4f},
                                            {0.43f, 0.1f},
                                            {0.46f, -0.22f},
                                            {0.3f, -0.46f},
                                            {0, -0.52f},
                                            {-0.3f, -0.46f},
                                            {-0.46f, -0.22f},
                                            {-0.43f, 0.1f},
                                            {-0.25f, 0.4f}})
                shield.push_back(corner * size * by);
            return shield;
        };
        Kit shield;
        shield.plate(outline(1), 0.022f, 0, GOLD, 0.08f).plate(outline(0.84f), 0.04f, 0.025f, colour, 0.1f);
        shield.blush({0, 0.03f, -size * 0.5f}, size * 0.45f, shaded(colour, 0.35f));
        on.polished.add(shield, placement(at, turn, glm::vec3(1)));
    };
    // The large scale lies in front, and the two small, darker ones spread out behind it to the
    // left and right.
    scale({0.01f, 0.135f, 0.03f}, {0.66f, 0.1f, 0}, 0.34f, on.colour);
    scale({-0.1f, 0.14f, -0.07f}, {0.55f, 0.45f, 0}, 0.22f, shaded(on.colour, 0.15f));
    scale({0.11f, 0.14f, -0.08f}, {0.55f, -0.4f, 0}, 0.22f, shaded(on.colour, 0.15f));
}

void honey(Drawing& on) {
    const Colour pot{0.95f, 0.86f, 0.7f};
    // Rings run from the mouth down. The first two share y 0.25 with radii 0.115 and 0.14, which
    // gives the pot a flat rim.
    on.body.skin({{{0, 0.25f, 0}, {0.115f, 0.115f}, pot},
                  {{0, 0.25f, 0}, {0.14f, 0.14f}, lit(pot, 0.3f)},
                  {{0, 0.215f, 0}, {0.13f, 0.13f}, shaded(pot, 0.1f)},
                  {{0, 0.14f, 0}, {0.17f, 0.17f}, pot},
                  {{0, 0.05f, 0}, {0.15f, 0.15f}, shaded(pot, 0.08f)},
                  {{0, 0, 0}, {0.1f, 0.1f}, shaded(pot, 0.2f)}},
                 11);
    // Starts at radius 0.12, just over the opening of 0.115, and closes at radius 0, so no gap
    // shows between honey and pot.
    on.polished.cut({{0.12f, 0.25f}, {0.08f, 0.268f}, {0, 0.275f}}, on.colour, 9, 0.08f);
    // It ran over.
    for (const auto& [turns, down] : {std::pair(0.2f, 0.11f), {0.31f, 0.05f}, {0.66f, 0.09f}, {0.95f, 0.07f}})
        on.polished.tube(
            {around(turns, 0.12f, 0.262f), around(turns, 0.148f, 0.235f), around(turns, 0.168f, 0.24f - down)}, 0.024f,
            0.034f, on.colour, 0, 5);
    on.body.tube({{0.02f, 0.26f, 0}, {0.12f, 0.41f, -0.05f}}, 0.016f, 0.02f, WOOD, 0, 5);
}

// Wound into a ball, and still guarded.
void spider_silk(Drawing& on) {
    const glm::vec3 middle(0, 0.14f, 0);
    on.polished.ball(middle, {0.165f, 0.14f, 0.155f}, on.colour, 0, 5, 9);
    for (const glm::vec3& turn : {glm::vec3(0.5f, 0, 0.4f), {1.3f, 0.6f, 0}})
        on.polished.add(Kit().cut({{0.155f, -0.02f}, {0.172f, 0}, {0.155f, 0.02f}}, {0.74f, 0.75f, 0.88f}, 10, 0.05f),
                        placement(middle, turn, {1, 1, 0.95f}) * placement({}, {}, {1, 1, 0.92f}));
    Kit spider;
    spider.ball({0, 0.035f, -0.035f}, {0.045f, 0.04f, 0.05f}, INK, 0, 4, 6);
    crumb(spider, {0, 0.03f, 0.025f}, glm::vec3(0.028f), INK);
    for (int i = 0; i < 8; ++i) {
        // Integer division puts two legs at each z: i = 0 and 1 give 0.03, then 0.01, -0.01 and
        // -0.03 follow, with the sides alternating.
        const float side = i % 2 ? 1.0f : -1.0f, z = 0.03f - 0.02f * static_cast<float>(i / 2);
        // The growing factors fan the legs out. The front pair goes from z 0.03 at the body to
        // 0.066 at the knee and 0.102 at the foot.
        const glm::vec3 knee(side * 0.07f, 0.06f, z * 2.2f), foot(side * 0.11f, -0.02f, z * 3.4f), wide(0, 0, 0.016f);
        // The upper part is a strip 0.016 wide; the lower one names the foot twice and so runs to
        // a point.
        spider.sheet({0, 0.03f, z}, knee, knee + wide, glm::vec3(0, 0.03f, z) + wide, INK)
            .sheet(knee, foot, foot, knee + wide, INK);
    }
    on.body.add(spider, placement({0.02f, 0.265f, 0.05f}, {0.3f, 0.3f, 0}, glm::vec3(1)));
}

// A spindle full of sky.
void cloud_thread(Drawing& on) {
    const Colour grey = on.colour.mixed({0.72f, 0.8f, 0.92f}, 0.6f);
    on.body.cut({{0, 0}, {0.12f, 0.005f}, {0.12f, 0.03f}, {0.03f, 0.04f}}, WOOD, 9, 0.1f);
    // Reaches 0.42, while the top puff ends at 0.34, so the end of the spindle stays in sight.
    on.body.post({0, 0.03f, 0}, {0, 0.42f, 0}, 0.018f, 0.012f, DARK_WOOD, 5);
    const struct {
        glm::vec3 at, radii;
    } puffs[] = {{{0, 0.13f, 0}, {0.135f, 0.09f, 0.125f}},
                 {{-0.1f, 0.18f, 0.02f}, glm::vec3(0.085f)},
                 {{0.1f, 0.17f, 0.03f}, glm::vec3(0.09f)},
                 {{0.01f, 0.25f, 0}, {0.1f, 0.09f, 0.1f}}};
    int i = 0;
    // i is zero only for the first puff, the wide one at the bottom, so that one is grey and those
    // after it are light.
    for (const auto& puff : puffs) on.body.ball(puff.at, puff.radii, i++ ? lit(on.colour, 0.5f) : grey, 0, 4, 7);
    on.body.tube({{0.1f, 0.12f, 0.09f}, {0.17f, 0.04f, 0.1f}, {0.2f, 0.015f, 0.02f}, {0.13f, 0.012f, -0.12f}}, 0.014f,
                 0.01f, SNOW, 0, 4);
}

void eel_spark(Drawing& on) {
    const Colour skin{0.17f, 0.36f, 0.44f};
    std::vector<glm::vec3> path;
    for (int i = 0; i <= 13; ++i) {  // from the head around to the tail
        // Goes from 0.3 to 5.9, short of a full turn of 6.28, so that head and tail do not touch.
        const float share = static_cast<float>(i) / 13, angle = 0.3f + share * 5.6f;
        path.push_back({0.01f, 0.15f * std::cos(angle), 0.16f * std::sin(angle)});
    }
    Kit eel;
    horn(eel, path, 0.052f, 0.015f, skin, lit(skin, 0.12f));
    // The ring is built upright in the plane of y and z; the quarter turn about z lays it down.
    const glm::mat4 lies = placement({0, 0.055f, 0}, {-0.15f, 0, PI / 2}, glm::vec3(1));
    on.polished.add(eel, lies);
    // The eyes go into another kit than the eel, so they have to pass through lies by themselves.
    // The 1 as fourth coordinate makes the matrix move them as well as turn them.
    for (const float side : {-1.0f, 1.0f})
        crumb(on.light, lies * glm::vec4(path.front() + glm::vec3(-0.04f, side * 0.028f, 0.008f), 1), glm::vec3(0.015f),
              {1, 1, 0.9f});
    // The bolt stands in the ring that it swims.
    std::vector<glm::vec2> bolt;
    for (const glm::vec2& at : {glm::vec2(0.03f, -0.2f),
                                {-0.09f, 0.02f},
                                {-0.015f, 0.02f},
                                {-0.045f, 0.2f},
                                {0.085f, -0.05f},
                                {0.015f, -0.05f},
                                {0.1f, -0.2f}})
        bolt.push_back(at);
    // Plates are built lying flat, so a pitch of 1.3, about 74 degrees, stands the bolt nearly
    // upright.
    on.light.at({0, 0.24f, 0}, 0.2f, 1.3f).plate(bolt, 0.04f, 0.012f, on.colour, 0.14f);
    spark(on.light, {0.17f, 0.2f, 0.06f}, 0.045f, lit(on.colour, 0.5f));
}

void firefly(Drawing& on) {
    const Colour dark{0.3f, 0.2f, 0.24f}, glow = on.colour.mixed({1, 0.95f, 0.2f}, 0.55f);
    on.body.blade({0.2f, 0, 0.05f}, {-0.2f, 0.03f, -0.03f}, 0.17f, 0.03f, {0.25f, 0.46f, 0.28f});
    // Lamp and body are modelled around one origin but end up in different kits. Both must be
    // added with this same matrix, or the insect comes apart.
    const glm::mat4 sits = placement({0.02f, 0.165f, 0.01f}, {-0.25f, 0.95f, 0}, glm::vec3(1));
    Kit lamp, body;
    lamp.ball({0, 0, -0.095f}, {0.095f, 0.09f, 0.115f}, glow, 0, 5, 8)
        .blush({0.06f, 0.03f, -0.14f}, 0.09f, {1, 1, 0.85f});
    body.ball({0, 0.008f, 0.035f}, {0.068f, 0.064f, 0.062f}, dark, 0, 4, 7);
    body.ball({0, 0.015f, 0.11f}, glm::vec3(0.054f), {0.88f, 0.4f, 0.3f}, 0, 4, 7);
    for (const float side : {-1.0f, 1.0f}) {
        crumb(body, {side * 0.034f, 0.035f, 0.148f}, glm::vec3(0.018f), INK);
        stalk(body, {{side * 0.02f, 0.06f, 0.12f}, {side * 0.06f, 0.12f, 0.16f}}, 0.009f, dark);
        body.sheet({side * 0.015f, 0.065f, 0.05f}, {side * 0.1f, 0.16f, 0.03f}, {side * 0.13f, 0.17f, -0.07f},
                   {side * 0.04f, 0.11f, -0.08f}, {0.9f, 0.95f, 1});
    }
    on.light.add(lamp, sits);
    on.body.add(body, sits);
}

// It would like to be followed.
void wisp(Drawing& on) {
    const Colour pale = lit(on.colour, 0.55f), deep = on.colour.mixed({0.15f, 0.6f, 0.62f}, 0.45f);
    // Rings run from the tip down, and the radius of 0 at both ends closes the flame to a point.
    // Shifting the middles from x 0.09 to -0.08 bends it.
    on.light.skin({{{0.09f, 0.44f, -0.02f}, {0, 0}, deep},
                   {{0.06f, 0.37f, -0.01f}, {0.035f, 0.035f}, on.colour},
                   {{0.01f, 0.29f, 0}, {0.1f, 0.1f}, on.colour},
                   {{0, 0.2f, 0.01f}, {0.14f, 0.135f}, pale},
                   {{0, 0.12f, 0}, {0.1f, 0.1f}, on.colour},
                   {{-0.02f, 0.06f, -0.01f}, {0.045f, 0.045f}, deep},
                   {{-0.08f, 0.01f, -0.03f}, {0, 0}, deep}},
                  11);
    // At z 0.13 the eyes sit half sunk in the front of the widest ring, so a change to that ring's
    // radii can bury them or leave them floating.
    for (const float x : {-0.05f, 0.045f})
        on.body.lump({x, 0.22f, 0.13f}, {0.018f, 0.03f, 0.012f}, INK, 0, 0, false, 0);
    for (const auto& [at, size] : {std::pair(glm::vec3(-0.16f, 0.3f, 0.03f), 0.028f),
                                   {{0.17f, 0.16f, 0.04f}, 0.034f},
                                   {{-0.13f, 0.1f, 0.08f}, 0.022f}})
        crumb(on.light, at, glm::vec3(size), pale);
}

// The page on which a spell waits to be learned, with its sign in the spell's colour.
void spell_scroll(Drawing& on) {
    const Colour paper{0.97f, 0.9f, 0.74f}, edge = shaded(paper, 0.22f);
    const glm::mat4 lies = placement({0, 0.05f, 0}, {0.16f, 0.25f, 0}, glm::vec3(1));
    Kit page, sign;
    page.sail({{-0.14f, 0, -0.13f}, {-0.14f, 0, 0.13f}}, {{0.14f, 0, -0.13f}, {0.14f, 0, 0.13f}}, paper);
    for (const float end : {-1.0f, 1.0f}) {
        Kit roll;
        // The caps are cuts of their own to get the darker edge colour. They reach out to 0.032,
        // past the roll's inner radius of 0.03, so no gap opens, and they sink by 0.01 towards the
        // middle.
        roll.cut({{0.03f, -0.165f}, {0.045f, -0.165f}, {0.045f, 0.165f}, {0.03f, 0.165f}}, paper, 8, 0.06f)
            .cut({{0, -0.155f}, {0.032f, -0.165f}}, edge, 8)
            .cut({{0.032f, 0.165f}, {0, 0.155f}}, edge, 8);
        // A cut turns around y, so the quarter turn about z lays the roll along x. Its length of
        // 0.33 stands out a little on both sides of the page, which is 0.28 wide.
        page.add(roll, placement({0, 0.025f, end * 0.15f}, {0, 0, PI / 2}, glm::vec3(1)));
    }
    // Raised above the page, so that the paper does not cover the sign.
    sign.at({0, 0.012f, 0}).plate(star(5, 0.085f, 0.036f), 0.01f, 0.012f, on.colour, 0.15f);
    on.body.add(page, lies);
    // The sign glows and so goes into light, but with the page's matrix, which keeps it on the
    // tilted paper.
    on.light.add(sign, lies);
    spark(on.light, {0.14f, 0.26f, 0}, 0.05f, lit(on.colour, 0.5f));
    spark(on.light, {-0.12f, 0.2f, 0.05f}, 0.035f, lit(on.colour, 0.5f));
}

constexpr Shape SHAPES[] = {
    {"old_coin", old_coin},
    {"rams_horn", rams_horn},
    {"pigeon_feather", pigeon_feather},
    {"dragon_scale", dragon_scale},
    {"honey", honey},
    {"spider_silk", spider_silk},
    {"cloud_thread", cloud_thread},
    {"eel_spark", eel_spark},
    {"firefly", firefly},
    {"wisp", wisp},
    {"spell_scroll", spell_scroll},
};

}  // namespace

// The span points at an array that lives as long as the program, so callers may keep it.
std::span<const ThingShapes::Shape> ItemShapes::finds() { return SHAPES; }
