// What somebody lost, made or left behind, and what is alive.
#include "item_shapes.h"

namespace {

using namespace ItemShapes;

void old_coin(Drawing& on) {
    const Colour gold = on.colour.mixed(GOLD, 0.6f), worn{0.4f, 0.58f, 0.46f}, dark = shaded(on.colour, 0.5f);
    const auto lay = [&](const glm::mat4& placed, float size, const Colour& colour) {
        Kit coin;
        coin.plate(disc(size, 14), 0.04f, 0, lit(colour, 0.22f), 0.02f)
            .plate(disc(size * 0.84f, 14), 0.046f, 0, colour, 0.02f)
            .blush({0.15f, 0, 0.12f}, 0.1f, worn);
        on.polished.add(coin, placed);
    };
    lay(placement({0.08f, 0.022f, 0.05f}, {0, 0.4f, 0}, glm::vec3(1)), 0.14f, shaded(gold, 0.15f));
    const glm::mat4 leans = placement({-0.02f, 0.17f, -0.02f}, {0.85f, 0.15f, 0}, glm::vec3(1));
    lay(leans, 0.185f, gold);
    for (const float turn : {0.0f, PI}) {  // the king, on both sides
        Kit face;
        // The height of 0.026 lies just beyond half the inner disc's thickness of 0.046, so the
        // face clears the coin on either side.
        face.flat({{-0.07f, -0.03f},
                   {-0.08f, -0.11f},
                   {-0.04f, -0.07f},
                   {0, -0.125f},
                   {0.04f, -0.07f},
                   {0.08f, -0.11f},
                   {0.07f, -0.03f}},
                  0.026f, dark);
        for (const float x : {-0.04f, 0.04f})
            face.flat({{x - 0.014f, 0.005f}, {x, -0.016f}, {x + 0.014f, 0.005f}, {x, 0.026f}}, 0.026f, dark);
        // The gold piece lies at 0.027, a hair above the dark one at 0.026, because two flats at
        // one height would flicker through each other.
        face.flat({{-0.066f, 0.05f}, {0.066f, 0.05f}, {0.044f, 0.092f}, {0, 0.108f}, {-0.044f, 0.092f}}, 0.026f, dark)
            .flat({{-0.04f, 0.049f}, {0.04f, 0.049f}, {0, 0.072f}}, 0.027f, gold);
        // Read from right to left: the face is flipped in the coin's own space first and leans
        // with the coin afterwards. A coin that moves takes both faces along, since both use the
        // same matrix.
        on.body.add(face, leans * placement({}, {turn, 0, 0}, glm::vec3(1)));
    }
}

// A full turn and a half, with a ridge for each winter.
void rams_horn(Drawing& on) {
    std::vector<glm::vec3> path;
    constexpr int STEPS = 20;
    for (int i = 0; i <= STEPS; ++i) {
        // The angle falls from 0.9 to -8.3 radians, about 1.46 turns, while the radius shrinks
        // from 0.155 to 0.155 * 0.22, about 0.034.
        const float share = static_cast<float>(i) / STEPS, angle = 0.9f - share * 9.2f,
                    out = 0.155f * (1 - 0.78f * share);
        path.push_back({0.15f * share * share, out * std::sin(angle), out * std::cos(angle)});
    }
    const Colour bone = lit(on.colour, 0.15f);
    Kit curl;
    horn(curl, path, 0.072f, 0.01f, bone, on.colour.mixed({0.45f, 0.28f, 0.16f}, 0.7f));
    on.body.add(curl, placement({0, 0.17f, -0.02f}, {-0.75f, 0, 0}, glm::vec3(1)) *
                          placement({}, {0, -PI / 2, 0}, glm::vec3(1)));
}

void pigeon_feather(Drawing& on) {
    const Colour dark = on.colour.mixed({0.22f, 0.24f, 0.34f}, 0.75f), down{0.98f, 0.98f, 1};
    // From the quill to the tip, which curls up.
    const auto spine = [](float share) {
        // Share 0 gives (0, 0.025, 0.22) and share 1 gives about (0, 0.155, -0.21). The height
        // grows with the square, so half way it has risen only 0.0325, and the sine bows the
        // feather 0.05 sideways in the middle.
        return glm::vec3(0.05f * std::sin(share * PI), 0.025f + 0.13f * share * share, 0.22f - 0.43f * share);
    };
    constexpr int BARBS = 8;
    // One width more than there are barbs, as barb i spans WIDTHS[i] to WIDTHS[i + 1]. A larger
    // BARBS would still compile, but the missing widths would be zero and the barbs would run past
    // share 1.
    constexpr float WIDTHS[BARBS + 1] = {0.03f, 0.07f, 0.09f, 0.1f, 0.104f, 0.1f, 0.086f, 0.06f, 0.012f};
    Kit feather;
    for (int i = 0; i < BARBS; ++i) {
        const float from = 0.2f + 0.1f * static_cast<float>(i), to = from + 0.1f;
        const Colour colour = i < 1 ? down : i == 4 || i == 7 ? dark : i % 2 ? on.colour : lit(on.colour, 0.18f);
        for (const float side : {-1.0f, 1.0f}) {
            const float torn = side > 0 && i == 3 ? 0.6f : 1;  // no feather on the ground is whole
            const auto edge = [&](float share, float width) {
                // The outer edge is taken 0.06 further along the spine, which slants the barbs
                // towards the tip. The cap acts on the last barb only, where 0.992 + 0.06 would be
                // 1.052.
                return spine(std::min(share + 0.06f, 1.02f)) +
                       glm::vec3(side * width * (side > 0 ? 1.1f : 0.8f), 0.025f, 0);
            };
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
        Kit shield;
        const auto layer = [&](float by, float thick, const Colour& tone) {
            std::vector<glm::vec2> outline;
            // The corners are shrunk towards (0, -0.5), near the root at -0.52: with by = 0.4 the
            // tip moves from 0.62 to 0.248 - 0.3 = -0.052, while a corner at -0.5 would stay put.
            // Size is applied last, so it scales the layers all alike.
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
                outline.push_back((corner * by + glm::vec2(0, (1 - by) * -0.5f)) * size);  // it grew from its root
            shield.plate(outline, thick, 0, tone, 0);
        };
        // Each layer is smaller and thicker than the one before, so a rim of every outer layer
        // stays visible as a growth ring. A smaller layer that was also thinner would vanish
        // inside its neighbour.
        layer(1, 0.02f, colour.mixed(GOLD, 0.8f));
        layer(0.9f, 0.034f, colour);
        layer(0.7f, 0.044f, shaded(colour, 0.22f));
        layer(0.6f, 0.05f, colour);
        layer(0.4f, 0.06f, shaded(colour, 0.22f));
        layer(0.3f, 0.066f, colour);
        on.polished.add(shield.blush({0, 0.03f, size * 0.6f}, size * 0.45f, colour.mixed(FLAME, 0.7f)),
                        placement(at, turn, glm::vec3(1)));
    };
    scale({0.01f, 0.135f, 0.01f}, {0.66f, 0.15f, 0}, 0.37f, on.colour);
}

void honey(Drawing& on) {
    const Colour pot{0.95f, 0.86f, 0.7f};
    // The rings run from the inside of the lip down to the foot. The first two share the height
    // 0.25, which makes the lip a flat band from 0.115 to 0.14.
    on.body.skin({{{0, 0.25f, 0}, {0.115f, 0.115f}, pot},
                  {{0, 0.25f, 0}, {0.14f, 0.14f}, lit(pot, 0.3f)},
                  {{0, 0.215f, 0}, {0.13f, 0.13f}, shaded(pot, 0.1f)},
                  {{0, 0.14f, 0}, {0.17f, 0.17f}, pot},
                  {{0, 0.05f, 0}, {0.15f, 0.15f}, shaded(pot, 0.08f)},
                  {{0, 0, 0}, {0.1f, 0.1f}, shaded(pot, 0.2f)}},
                 11);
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
        // Two legs share each i / 2, which is whole-number division, so the four pairs sit at z =
        // 0.03, 0.01, -0.01 and -0.03, even i on the negative side.
        const float side = i % 2 ? 1.0f : -1.0f, z = 0.03f - 0.02f * static_cast<float>(i / 2);
        const glm::vec3 knee(side * 0.07f, 0.06f, z * 2.2f), foot(side * 0.11f, -0.02f, z * 3.4f), wide(0, 0, 0.016f);
        // The foot is given twice, so the lower leg narrows to a point.
        spider.sheet({0, 0.03f, z}, knee, knee + wide, glm::vec3(0, 0.03f, z) + wide, INK)
            .sheet(knee, foot, foot, knee + wide, INK);
    }
    // The silk's surface here is at about 0.27, so the spider sits on it with its feet sunk in. It
    // does not follow the ball: moving or resizing that means moving this as well.
    on.body.add(spider, placement({0.02f, 0.265f, 0.05f}, {0.3f, 0.3f, 0}, glm::vec3(1)));
}

// A spindle full of sky.
void cloud_thread(Drawing& on) {
    const Colour shade = on.colour.mixed({0.66f, 0.76f, 0.93f}, 0.65f), white{0.97f, 0.98f, 1};
    on.body.cut({{0, 0}, {0.11f, 0.005f}, {0.11f, 0.035f}, {0.03f, 0.045f}}, WOOD, 9, 0.1f);
    on.body.post({0, 0.03f, 0}, {0, 0.44f, 0}, 0.018f, 0.012f, DARK_WOOD, 5);
    on.body.skin({{{0, 0.27f, 0}, {0.03f, 0.03f}, white},
                  {{0, 0.2f, 0}, {0.1f, 0.1f}, white},
                  {{0, 0.16f, 0}, {0.115f, 0.115f}, shade},
                  {{0, 0.12f, 0}, {0.12f, 0.12f}, white},
                  {{0, 0.08f, 0}, {0.1f, 0.1f}, shade},
                  {{0, 0.045f, 0}, {0.05f, 0.05f}, shade}},
                 9);
    berry(on.body, {-0.1f, 0.25f, 0.02f}, 0.075f, white);
    berry(on.body, {0.01f, 0.3f, 0.03f}, 0.09f, white);
    berry(on.body, {0.11f, 0.24f, 0.01f}, 0.08f, white);
    // The loose end starts on the wool's surface, at a radius of about 0.117 where the wool's own
    // is about 0.119, and then drops to 0.018, its own thickness at the start, to lie on the
    // ground.
    on.body.tube({{0.11f, 0.13f, 0.04f},
                  {0.17f, 0.06f, 0.09f},
                  {0.12f, 0.018f, 0.16f},
                  {0.01f, 0.018f, 0.17f},
                  {-0.08f, 0.018f, 0.13f}},
                 0.018f, 0.013f, shade, 0, 4);
}

void eel_spark(Drawing& on) {
    const Colour skin{0.15f, 0.4f, 0.48f};
    std::vector<glm::vec3> path;
    for (int i = 0; i <= 12; ++i) {  // from the head around to the tail
        // The angle covers 5.1 of the 6.28 radians of a full ring, so a gap stays open between
        // head and tail.
        const float share = static_cast<float>(i) / 12, angle = 5.6f - share * 5.1f;
        path.push_back({0.012f * std::sin(share * 9), 0.165f * std::cos(angle), 0.165f * std::sin(angle)});
    }
    // The ring is built upright in the y-z plane; the quarter turn about z lays it flat. Its
    // height of 0.055 equals the thickest part of the body, which therefore rests on the ground.
    const glm::mat4 lies = placement({0, 0.055f, 0}, {0, -1.25f, PI / 2}, glm::vec3(1));
    Kit eel;
    horn(eel, path, 0.055f, 0.012f, skin, lit(skin, 0.14f));
    on.polished.add(eel, lies);
    // The head's place is carried through the same matrix, with 1 as the fourth component so that
    // the shift counts. The eyes are then offset from it without that matrix, which keeps them
    // upright.
    const glm::vec3 head = lies * glm::vec4(path.front(), 1);
    berry(on.polished, head + glm::vec3(0, 0.015f, 0), 0.068f, skin);
    for (const float side : {-1.0f, 1.0f}) {
        const glm::vec3 eye = head + glm::vec3(side * 0.04f, 0.058f, 0.03f);
        crumb(on.light, eye, glm::vec3(0.022f), {1, 1, 0.9f});
        crumb(on.body, eye + glm::vec3(0, 0.008f, 0.014f), glm::vec3(0.012f), INK);
    }
    // The bolt stands in the ring that it swims.
    on.light.at({0, 0.25f, 0}, 0.2f, 1.3f)
        .plate({{0.03f, -0.2f},
                {-0.09f, 0.02f},
                {-0.015f, 0.02f},
                {-0.045f, 0.2f},
                {0.085f, -0.05f},
                {0.015f, -0.05f},
                {0.1f, -0.2f}},
               0.045f, 0.012f, on.colour.mixed({1, 0.85f, 0.15f}, 0.5f), 0.14f);
}

void firefly(Drawing& on) {
    const Colour dark{0.3f, 0.2f, 0.24f}, glow = on.colour.mixed({1, 0.95f, 0.2f}, 0.55f);
    on.body.blade({0.2f, 0, 0.05f}, {-0.2f, 0.03f, -0.03f}, 0.17f, 0.03f, {0.25f, 0.46f, 0.28f});
    const glm::mat4 sits = placement({0.02f, 0.165f, 0.01f}, {-0.25f, 0.95f, 0}, glm::vec3(1));
    // Two kits, as the lamp goes to the light and the rest to the body. Both must be given the
    // same placement or the insect falls apart.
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
    // The radii of zero close the flame to a point at both ends, and the shifted centres bend its
    // tips to opposite sides.
    on.light.skin({{{0.09f, 0.44f, -0.02f}, {0, 0}, deep},
                   {{0.06f, 0.37f, -0.01f}, {0.035f, 0.035f}, on.colour},
                   {{0.01f, 0.29f, 0}, {0.1f, 0.1f}, on.colour},
                   {{0, 0.2f, 0.01f}, {0.14f, 0.135f}, pale},
                   {{0, 0.12f, 0}, {0.1f, 0.1f}, on.colour},
                   {{-0.02f, 0.06f, -0.01f}, {0.045f, 0.045f}, deep},
                   {{-0.08f, 0.01f, -0.03f}, {0, 0}, deep}},
                  11);
    for (const float x : {-0.05f, 0.045f})
        on.body.lump({x, 0.22f, 0.13f}, {0.018f, 0.03f, 0.012f}, INK, 0, 0, false, 0);
    for (const auto& [at, size] : {std::pair(glm::vec3(-0.16f, 0.3f, 0.03f), 0.028f),
                                   {{0.17f, 0.16f, 0.04f}, 0.034f},
                                   {{-0.13f, 0.1f, 0.08f}, 0.022f}})
        crumb(on.light, at, glm::vec3(size), pale);
}

void spell_scroll(Drawing& on) {
    const Colour paper{0.97f, 0.9f, 0.74f}, rod{0.5f, 0.3f, 0.2f};
    const glm::mat4 lies = placement({0, 0.035f, 0}, {0.16f, 0.25f, 0}, glm::vec3(1));
    Kit page, sign;
    page.sail({{-0.14f, 0.01f, -0.14f}, {-0.14f, 0, 0}, {-0.14f, 0.01f, 0.14f}},
              {{0.14f, 0.01f, -0.14f}, {0.14f, 0, 0}, {0.14f, 0.01f, 0.14f}}, paper);
    // The rolls at 0.155 are thick enough, at 0.046, to cover the page's edges at 0.14. The rods
    // are thinner but longer, so 0.05 of each shows at either end.
    for (const float end : {-0.155f, 0.155f}) {
        page.post({-0.15f, 0.035f, end}, {0.15f, 0.035f, end}, 0.046f, 0.046f, shaded(paper, 0.05f), 8);
        page.post({-0.2f, 0.035f, end}, {0.2f, 0.035f, end}, 0.02f, 0.02f, rod, 5);
    }
    sign.at({0, 0.016f, 0}).plate(star(5, 0.1f, 0.042f), 0.01f, 0.012f, on.colour, 0.15f);
    on.body.add(page, lies);
    on.light.add(sign, lies);
    spark(on.light, {0.14f, 0.24f, 0}, 0.05f, lit(on.colour, 0.5f));
    spark(on.light, {-0.12f, 0.18f, 0.05f}, 0.035f, lit(on.colour, 0.5f));
}

void heart(Drawing& on) {
    const Colour deep = shaded(on.colour, 0.22f);
    for (const float side : {-1.0f, 1.0f})
        on.polished.ball({side * 0.085f, 0.265f, 0}, {0.105f, 0.095f, 0.09f}, lit(on.colour, 0.12f), 0, 6, 10);
    // This joins the two lobes and tapers to the point at the ground. Its top ring at 0.29 stays
    // below the lobes' tops at 0.265 + 0.095 = 0.36, which keeps the notch between them.
    on.polished.skin({{{0, 0.29f, 0}, {0.1f, 0.07f}, on.colour},
                      {{0, 0.235f, 0}, {0.175f, 0.092f}, on.colour},
                      {{0, 0.16f, 0}, {0.13f, 0.08f}, on.colour},
                      {{0, 0.08f, 0}, {0.068f, 0.05f}, deep},
                      {{0, 0, 0}, {0, 0}, deep}},
                     12);
    for (const float face : {-1.0f, 1.0f})
        crumb(on.light, {-0.1f, 0.305f, face * 0.068f}, {0.03f, 0.022f, 0.016f}, {1, 1, 1});
}

// Without its snail, who is out in a hurry.
void snail_shell(Drawing& on) {
    std::vector<glm::vec3> path;
    constexpr int STEPS = 22;
    for (int i = 0; i <= STEPS; ++i) {
        // The angle covers 12.5 radians, nearly two turns, and the radius falls to a tenth,
        // 0.0145. Starting at -1.2 puts the mouth near the bottom, its centre at about 0.2 - 0.135
        // = 0.065.
        const float share = static_cast<float>(i) / STEPS, angle = -1.2f - share * 12.5f,
                    out = 0.145f * (1 - 0.9f * share);
        path.push_back({0.09f * share * share, 0.2f + out * std::sin(angle), out * std::cos(angle)});
    }
    Kit shell;
    horn(shell, path, 0.098f, 0.03f, on.colour, on.colour.mixed({0.5f, 0.26f, 0.16f}, 0.6f));
    on.polished.add(shell.blush({0.1f, 0.22f, 0}, 0.08f, lit(on.colour, 0.5f)),
                    placement({}, {0, PI / 2, 0}, glm::vec3(1)));
}

// The functions are local to this file, so a shape can be reached from outside only through its
// entry here.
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
    {"heart", heart},
    {"snail_shell", snail_shell},
};

}  // namespace

// The span owns nothing, but the table lives as long as the program, so callers may keep it.
std::span<const ThingShapes::Shape> ItemShapes::finds() { return SHAPES; }
