/*
 * Paints the square ground tiles and the cliff. paint_ground picks a colour and a seed for an
 * element, opens a Canvas with them and hands it to one painter, chosen by the tile's name, the
 * lower trigram and the kind of ground; the upper trigram then decides what grows or lies on
 * grass, sand, snow and rock. Painters either compute a colour for each point with shade or
 * scatter strokes and dabs over what is there, so their steps run from the ground up. Points go
 * from 0 to 1 across the tile, with y pointing down.
 */
#include "painting/ground_tiles.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "painting/canvas.h"

namespace {

constexpr int TILE = 128;

// Patches of a second tone, so that no ground is one flat colour.
void mottle(Canvas& canvas, const Colour& tone, int lumps, float strength, std::uint64_t seed) {
    // Noise up to 0.35 leaves the ground as it was, and from about 0.8 the tone has its full
    // strength. At 0.5 with a strength of 0.6 the share is 0.33 * 0.6, about 0.2. It mixes with
    // the colour already there, so several calls build on each other.
    const Field patches = noise(lumps, 3, seed);
    canvas.shade([&](const glm::vec2& at, const Colour& was) {
        return was.mixed(tone, std::clamp((patches(at) - 0.35f) * 2.2f, 0.0f, 1.0f) * strength);
    });
}

// --- Grass, and what grows in it ---

void blades(Canvas& canvas, const Colour& green, int count, float length) {
    for (int i = 0; i < count; ++i) {
        // Blades get lighter from -0.13 to nearly +0.13 in the order they are painted, so the dark
        // ones end up underneath and the grass gains depth.
        const float late = static_cast<float>(i) / static_cast<float>(count);  // the last ones catch the light
        const float lean = canvas.between(-0.6f, 0.6f), tall = length * canvas.between(0.7f, 1.3f);
        const Colour shade = warmer(lighter(green, -0.13f + 0.26f * late + canvas.between(-0.05f, 0.05f)),
                                    0.05f * late + canvas.between(-0.02f, 0.03f));
        // y points down, so the minus before the cosine makes the blades grow upwards. lean is the
        // angle from upright, and it also sets how far a blade bends.
        canvas.stroke(canvas.anywhere(), glm::vec2(std::sin(lean), -std::cos(lean)) * tall,
                      canvas.between(0.014f, 0.026f), lean * 0.03f, shade.with_alpha(0.75f));
    }
}

void flower(Canvas& canvas, const glm::vec2& at, int petals, float size, const Colour& colour, const Colour& heart) {
    // The shadow comes first, moved down and to the right. Its radius of 1.1 sizes is as far as
    // the petals reach: 0.6 out to their middle and 0.5 beyond.
    canvas.dab(at + glm::vec2(0.006f, 0.012f), glm::vec2(size * 1.1f), 0, {0.05f, 0.15f, 0.05f, 0.35f}, 0.3f);
    const float turn = canvas.between(0, 6);
    for (int i = 0; i < petals; ++i) {
        const float angle = turn + 6.2832f * static_cast<float>(i) / static_cast<float>(petals);
        const glm::vec2 way(std::cos(angle), std::sin(angle));
        canvas.dab(at + way * size * 0.6f, {size * 0.5f, size * 0.32f}, angle,
                   lighter(colour, canvas.between(-0.1f, 0.12f)), 0.7f);
    }
    canvas.dab(at, glm::vec2(size * 0.3f), 0, heart, 0.6f);
}

void pebble(Canvas& canvas, const glm::vec2& at, float size, const Colour& colour) {
    const float turn = canvas.between(0, 3);
    const glm::vec2 radii(size, size * canvas.between(0.65f, 0.9f));
    // Three dabs at the same turn: a shadow to the lower right, the dark body, and a smaller light
    // face moved to the upper left. All offsets and sizes of the face follow size, so the same
    // code serves for grit and for the slabs of a path.
    canvas.dab(at + glm::vec2(0.008f, 0.014f), radii * 1.12f, turn, {0.1f, 0.08f, 0.05f, 0.4f}, 0.5f);
    canvas.dab(at, radii, turn, lighter(colour, -0.1f), 0.85f);
    canvas.dab(at - glm::vec2(0.2f, 0.25f) * size, radii * 0.68f, turn, lighter(colour, 0.12f).with_alpha(0.9f), 0.4f);
}

// The base is the same for each variant, and what tells them apart is added on top. A variant
// without a branch here stays plain grass.
void grass(Canvas& canvas, const Colour& green, Trigram variant) {
    mottle(canvas, warmer(lighter(green, -0.1f), -0.03f), 3, 0.6f, 11);
    blades(canvas, green, 620, 0.11f);
    if (variant == Trigram::THUNDER)
        for (int i = 0; i < 7; ++i) {
            const glm::vec2 at = canvas.anywhere();
            for (int bell = 0; bell < 3; ++bell)
                flower(canvas, at + glm::vec2(canvas.between(-.05f, .05f), canvas.between(-.05f, .05f)), 5, 0.026f,
                       hex("8f86e8"), hex("e9e4ff"));
        }
    if (variant == Trigram::WIND) {
        const Colour petals[] = {hex("fff4f0"), hex("f2a0b8"), hex("f7d25c"), hex("c79bea")};
        // The colours take turns: flower 5 gets petals[1].
        for (int i = 0; i < 13; ++i) flower(canvas, canvas.anywhere(), 5, 0.032f, petals[i % 4], hex("f4b83c"));
    }
    if (variant == Trigram::FIRE)
        for (int i = 0; i < 6; ++i) flower(canvas, canvas.anywhere(), 11, 0.055f, hex("f8c531"), hex("6d4220"));
    if (variant == Trigram::WATER)
        for (int i = 0; i < 26; ++i) canvas.dab(canvas.anywhere(), glm::vec2(0.009f), 0, hex("d8f4f0e0"), 0.3f);
    if (variant == Trigram::MOUNTAIN)
        for (int i = 0; i < 9; ++i) pebble(canvas, canvas.anywhere(), canvas.between(0.03f, 0.062f), hex("a8a59a"));
}

// --- Trodden and laid ground ---

void path(Canvas& canvas, const Colour& earth, bool with_slabs) {
    mottle(canvas, warmer(lighter(earth, -0.12f), 0.02f), 4, 0.7f, 21);
    mottle(canvas, lighter(earth, 0.16f), 6, 0.4f, 22);
    for (int i = 0; i < 150; ++i) {
        const float turn = canvas.between(-0.5f, 0.5f);
        canvas.stroke(canvas.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * canvas.between(0.05f, 0.13f),
                      0.018f, 0.01f, lighter(earth, canvas.between(-0.1f, 0.14f)).with_alpha(0.35f));
    }
    for (int i = 0; i < 20; ++i)
        pebble(canvas, canvas.anywhere(), canvas.between(0.01f, 0.024f), lighter(earth, 0.05f));
    // The slabs come last. Until here both sorts of path make the same calls, so with the same
    // colour and seed they get the same earth. The slabs keep clear of each other and of the
    // tile's edge: the lowest, at 0.78, ends at 0.95 at most.
    if (with_slabs)
        for (const glm::vec2 at : {glm::vec2(0.27f, 0.3f), {0.74f, 0.42f}, {0.4f, 0.78f}})
            pebble(canvas, at, canvas.between(0.13f, 0.17f), warmer(lighter(earth, 0.06f), -0.03f));
}

// Joints, grain and tones get neighbouring seeds so that their patterns differ. tone holds one
// random shade for each stone and is indexed by the number that stones.at returns, which must
// therefore stay below along_side squared.
void paving(Canvas& canvas, const Colour& stone, int along_side, float disorder, std::uint64_t seed) {
    const Stones stones(along_side, disorder, seed);
    const Field grain = noise(12, 3, seed + 1), tones = noise(4, 1, seed + 2);
    Random random(seed);
    std::vector<float> tone(static_cast<std::size_t>(along_side * along_side));
    for (float& one : tone) one = static_cast<float>(random.real(-0.08, 0.1));
    const float size = 1 / static_cast<float>(along_side);
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        const Stones::At here = stones.at(at);
        // Measured in stone sizes, so the joints keep their proportion whatever along_side is; the
        // grain roughens their line. With 3 along a side, a point 0.02 from the joint has an edge
        // of 0.06, and there the stone's face shows through by about 0.17.
        const float edge = here.joint / size + (grain(at) - 0.5f) * 0.06f;
        const float top = glm::smoothstep(0.035f, 0.13f, edge);
        // Light comes from the north-west.
        const float light =
            glm::dot(here.off, glm::vec2(-0.5f, -0.8f)) / size * (1 - glm::smoothstep(0.1f, 0.3f, edge)) * 0.5f;
        const Colour face =
            lighter(stone, tone[static_cast<std::size_t>(here.stone)] + (grain(at) - 0.5f) * 0.16f + light);
        return warmer(lighter(stone, -0.38f), 0.01f).mixed(face, top);
    });
}

void planks(Canvas& canvas, const Colour& wood) {
    constexpr float BOARDS = 4;
    const Field grain = noise(4, 3, 31);
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        // board is the row, from 0 to 3, and across is the place within it, from 0 at its upper
        // edge to 1 at its lower one.
        const float board = std::floor(at.y * BOARDS), across = at.y * BOARDS - board;
        const float edge = std::min(across, 1 - across);
        // Each row has one such place, moved on by 0.37 from the row above and wrapped into the
        // tile: 0.2, 0.57, 0.94, 0.31.
        const float butt = std::abs(at.x - (std::fmod(board * 0.37f + 0.2f, 1.0f)));  // where two boards meet
        const float lines = std::sin((across * 7 + grain({at.x * 1.0f, at.y}) * 5 + board * 2.3f) * 4);
        const float tone = std::fmod(board * 0.618f, 1.0f) * 0.14f - 0.05f;
        // A product, so either gap alone is enough to bring out the dark colour.
        const float seam = glm::smoothstep(0.02f, 0.075f, edge) * glm::smoothstep(0.004f, 0.011f, butt);
        const float lit = (0.5f - across) * 0.12f;
        return lighter(wood, -0.5f).mixed(lighter(wood, tone + lit + lines * 0.035f), seam);
    });
    // A pair of nails beside each butt, halfway up the board. The place is worked out with the
    // same 0.37 and 0.2 as above, so a change there has to be made here too.
    for (int i = 0; i < 4; ++i)
        for (const float side : {-0.025f, 0.025f})
            canvas.dab(
                {std::fmod(static_cast<float>(i) * 0.37f + 0.2f, 1.0f) + side, (static_cast<float>(i) + 0.5f) / BOARDS},
                glm::vec2(0.008f), 0, lighter(wood, -0.55f), 0.6f);
}

// --- Loose ground ---

void sand(Canvas& canvas, const Colour& grains, Trigram variant) {
    const Field drift = noise(3, 2, 41);
    const float ripples = variant == Trigram::FIRE ? 0.012f : 0.045f;  // ash has none
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        // Five whole waves fit into the tile, so the sine is in the same phase at its upper and
        // lower edge. The drift moves the phase and makes the ripples wander.
        const float wave = std::sin((at.y * 5 + (drift(at) - 0.5f) * 1.6f) * 6.2832f);
        return lighter(grains, wave * ripples + (drift(at) - 0.5f) * 0.12f);
    });
    for (int i = 0; i < 160; ++i)
        canvas.dab(canvas.anywhere(), glm::vec2(canvas.between(0.004f, 0.008f)), 0,
                   lighter(grains, canvas.between(-0.25f, 0.3f)).with_alpha(0.5f));
    // The condition admits three variants and the choice names two of them, so the last colour
    // belongs to MOUNTAIN. A variant added to the condition alone would get that colour too. The
    // sticks below work the same way, with HEAVEN last.
    if (variant == Trigram::MOUNTAIN || variant == Trigram::EARTH || variant == Trigram::FIRE) {
        const Colour stone = variant == Trigram::FIRE    ? hex("7a655c")
                             : variant == Trigram::EARTH ? hex("a58d5e")
                                                         : hex("c09a56");
        for (int i = 0; i < 7; ++i) pebble(canvas, canvas.anywhere(), canvas.between(0.018f, 0.04f), stone);
    }
    if (variant == Trigram::LAKE || variant == Trigram::THUNDER || variant == Trigram::HEAVEN)
        for (int i = 0; i < 5; ++i) {
            const float turn = canvas.between(0, 3);
            canvas.stroke(canvas.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * 0.16f, 0.03f, 0.02f,
                          variant == Trigram::LAKE      ? hex("9a7a52")
                          : variant == Trigram::THUNDER ? hex("e0a29a")
                                                        : hex("cfd2d8"));
        }
}

void snow(Canvas& canvas, const Colour& white, Trigram variant) {
    const Colour shadow = warmer(lighter(white, -0.08f), -0.06f);
    mottle(canvas, shadow, 3, 0.85f, 51);
    mottle(canvas, lighter(white, 0.7f), 5, 0.6f, 52);
    for (int i = 0; i < 60; ++i) {
        const float turn = canvas.between(-0.4f, 0.4f);
        // Strokes alternate between shadow and light, nearly level and faint, so they read as
        // drifts on the mottled snow.
        canvas.stroke(canvas.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * canvas.between(0.1f, 0.22f), 0.03f,
                      0.02f, (i % 2 ? shadow : lighter(white, 0.8f)).with_alpha(0.3f));
    }
    if (variant == Trigram::WATER)  // ice
        for (int i = 0; i < 9; ++i) {
            const float turn = canvas.between(0, 3);
            canvas.stroke(canvas.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * canvas.between(0.2f, 0.4f),
                          0.014f, 0.05f, hex("ffffffc0"));
        }
    if (variant == Trigram::LAKE)
        for (int i = 0; i < 9; ++i) canvas.dab(canvas.anywhere(), glm::vec2(0.016f), 0, hex("c24a5e"), 0.7f);
    if (variant == Trigram::FIRE || variant == Trigram::WIND)
        for (int i = 0; i < 6; ++i) {
            const float turn = canvas.between(0, 3);
            canvas.stroke(canvas.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * 0.12f, 0.02f, 0.01f,
                          hex("7d6450"));
        }
    if (variant == Trigram::MOUNTAIN)
        for (int i = 0; i < 6; ++i) pebble(canvas, canvas.anywhere(), canvas.between(0.02f, 0.045f), hex("aeb6bf"));
    // These glints come after the variant's own things and so lie on top of them as well.
    for (int i = 0; i < 24; ++i) canvas.dab(canvas.anywhere(), glm::vec2(0.006f), 0, hex("ffffff"), 0.3f);
}

// --- What flows: a net of light, which the water's own movement distorts ---

void water(Canvas& canvas, const Colour& blue, bool deep) {
    const Stones cells(4, 0.9f, 61);
    const Field drift = noise(5, 2, 62), sway = noise(5, 2, 64), shoals = noise(2, 3, 63);
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        // Two separate fields move x and y, so the cells are bent in all directions and not only
        // along a diagonal. Subtracting 0.5 centres the shift.
        const glm::vec2 bent = at + (glm::vec2(drift(at), sway(at)) - 0.5f) * 0.28f;
        // net is 1 on the joints between the cells and falls to 0 at a distance of 0.34 / 4 =
        // 0.085. Its square below makes the lines thinner: where net is 0.5, shallow water gains
        // only 0.25 * 0.28 = 0.07 in light. Deep water gets less than half of that.
        const float net = 1 - glm::smoothstep(0.0f, 0.34f, cells.at(bent).joint * 4);
        return lighter(blue, (shoals(at) - 0.5f) * 0.18f + net * net * (deep ? 0.12f : 0.28f));
    });
}

void lava(Canvas& canvas, const Colour& glow) {
    const Stones crust(4, 0.95f, 71);
    const Field rough = noise(6, 3, 72);
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        const float gap = crust.at(at + (rough(at) - 0.5f) * 0.1f).joint * 4 + (rough(at) - 0.5f) * 0.12f;
        const Colour plate = lighter(glow, -0.62f + rough(at) * 0.3f);
        const Colour hot = warmer(lighter(glow, 0.25f), 0.12f);
        // Three zones outward from a crack: hot in it, glow from 0.09 on, and the dark plate from
        // 0.26 on. The second mix has to follow the first, as it covers its result. At a gap of
        // 0.2 nothing hot is left and the plate has a share of about 0.76.
        return hot.mixed(glow, glm::smoothstep(0.0f, 0.09f, gap)).mixed(plate, glm::smoothstep(0.07f, 0.26f, gap));
    });
}

// --- Rock ---

void rock(Canvas& canvas, const Colour& stone, Trigram variant) {
    // Blocks, each broken into smaller faces that catch the light in their own way.
    const Stones blocks(3, 0.95f, 81), faces(7, 0.95f, 82);
    const Field drift = noise(4, 2, 83), sway = noise(4, 2, 84), grain = noise(16, 2, 85);
    // A steady number between -1 and 1 for each stone, without a table: the same stone gets the
    // same value at each point. Another turn gives another number for the same stone, so tilt,
    // tone and warmth can differ.
    const auto tone = [](int of, float turn) { return std::sin(static_cast<float>(of) * 12.9898f + turn); };
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        const glm::vec2 bent = at + (glm::vec2(drift(at), sway(at)) - 0.5f) * 0.16f;
        const Stones::At block = blocks.at(bent), face = faces.at(bent);
        // Each block is lit from its own direction, but the y part stays between -1.3 and -0.3, so
        // the light comes from above for all of them.
        const float lit =
            glm::dot(block.off, glm::vec2(tone(block.stone, 1) * 0.5f - 0.4f, tone(block.stone, 2) * 0.5f - 0.8f));
        const float light =
            tone(block.stone, 0) * 0.05f + tone(face.stone, 0) * 0.045f + lit * 0.5f + (grain(at) - 0.5f) * 0.1f;
        // Only the joints of the blocks become cracks. The smaller faces differ in tone alone, so
        // they read as facets and not as separate stones.
        const float crack = 1 - glm::smoothstep(0.0f, 0.028f, block.joint + (grain(at) - 0.4f) * 0.03f);
        return warmer(lighter(stone, light), tone(face.stone, 3) * 0.012f).mixed(lighter(stone, -0.42f), crack * 0.75f);
    });
    const std::map<Trigram, std::string_view> veins = {{Trigram::HEAVEN, "e3e8f2"},
                                                       {Trigram::WATER, "5f86d8"},
                                                       {Trigram::LAKE, "b48ad0"},
                                                       {Trigram::THUNDER, "cf9a6a"},
                                                       {Trigram::FIRE, "e2622e"}};
    // Variants that are not in the table get no veins.
    if (const auto vein = veins.find(variant); vein != veins.end())
        for (int i = 0; i < 12; ++i)
            canvas.dab(canvas.anywhere(), {canvas.between(0.012f, 0.028f), 0.01f}, canvas.between(0, 3),
                       hex(vein->second), 0.5f);
    if (variant == Trigram::WIND)
        for (int i = 0; i < 6; ++i) flower(canvas, canvas.anywhere(), 7, 0.028f, hex("f7f5ea"), hex("e8c860"));
}

// Meadows, sands and snows run into each other without a seam, so each sort has one colour, with a breath of the
// variant's own. Burnt sand is as dark as the table has it.
Colour ground_colour(const Element& element) {
    const std::map<Trigram, std::string_view> sorts = {
        {Trigram::EARTH, "68a64f"}, {Trigram::WIND, "e0c990"}, {Trigram::THUNDER, "d3dfea"}};
    const Colour own = hex(element.ground.colour);
    const auto sort = sorts.find(element.lower);
    const bool is_burnt = element.lower == Trigram::WIND && element.upper == Trigram::FIRE;
    // Meadow, sand and snow keep 18 percent of the element's own colour and take the rest from
    // their sort: a channel of 100 against 200 becomes 182. The other grounds, and burnt sand,
    // keep their own colour unchanged.
    return sort == sorts.end() || is_burnt ? own : own.mixed(hex(sort->second), 0.82f);
}

}  // namespace

Picture paint_ground(const Element& element) {
    const bool has_slabs = element.ground.tile == "heaven/lake",
               is_path = has_slabs || element.ground.tile == "heaven/heaven";
    // The earth between the slabs is that of the path around them.
    const Colour colour = is_path ? hex("ccb169") : ground_colour(element);
    // Both path tiles share one seed as well as one colour, which lets their earth match; the
    // other tiles use the element's own number.
    Canvas canvas(colour, is_path ? 1 : static_cast<std::uint64_t>(element.kw));
    const Trigram type = element.lower, variant = element.upper;
    // The order of the tests matters. Paths are known by their tile names and must come before
    // HEAVEN, which would pave them. FLAT ground of FIRE becomes planks before the later test
    // turns the rest of FIRE into lava, and FLAT ground of LAKE becomes paving. What is left for
    // water is then WATER, and LAKE that is not flat, which is the deep one.
    if (is_path)
        path(canvas, colour, has_slabs);
    else if (element.ground.kind == Ground::Kind::FLAT && type == Trigram::FIRE)
        planks(canvas, colour);
    else if (type == Trigram::HEAVEN || (type == Trigram::LAKE && element.ground.kind == Ground::Kind::FLAT))
        paving(canvas, colour, 3, 0.45f, static_cast<std::uint64_t>(element.kw));
    else if (type == Trigram::EARTH)
        grass(canvas, colour, variant);
    else if (type == Trigram::WIND)
        sand(canvas, colour, variant);
    else if (type == Trigram::THUNDER)
        snow(canvas, colour, variant);
    else if (type == Trigram::FIRE)
        lava(canvas, colour);
    else if (type == Trigram::MOUNTAIN)
        rock(canvas, colour, variant);
    else
        water(canvas, colour, type == Trigram::LAKE);
    return canvas.finish(TILE);
}

Picture paint_cliff() {
    const Colour stone = hex("8a7358");
    Canvas canvas(stone, 9);
    const Field drift = noise(3, 3, 91), grain = noise(9, 2, 92);
    // Layers, each with a lit upper edge and a shadow below.
    canvas.shade([&](const glm::vec2& at, const Colour&) {
        // Four layers to a tile, with borders that the drift bends. floor rounds down below zero
        // too, so within stays between 0 and 1 even where the drift pushes layer under 0.
        const float layer = at.y * 4 + (drift(at) - 0.5f) * 1.1f, within = layer - std::floor(layer);
        const float tone = std::sin(std::floor(layer) * 2.4f) * 0.05f;
        // A layer starts 0.16 lighter and ends 0.24 darker, so the light jumps at each border and
        // looks like a ledge. With drift at 0.5, a point at y = 0.5 is at the very top of layer 2:
        // its own tone of about -0.05 and the edge of 0.16 make it 0.11 lighter.
        const float edge =
            0.16f * (1 - glm::smoothstep(0.0f, 0.25f, within)) - 0.24f * glm::smoothstep(0.72f, 1.0f, within);
        return warmer(lighter(stone, tone + edge + (grain(at) - 0.5f) * 0.2f), tone);
    });
    // Mostly upright, thin and half transparent, these cracks run over the finished layers and tie
    // them together.
    for (int i = 0; i < 26; ++i)
        canvas.stroke(canvas.anywhere(), glm::vec2(canvas.between(-0.03f, 0.03f), canvas.between(0.06f, 0.2f)), 0.012f,
                      canvas.between(-0.03f, 0.03f), lighter(stone, -0.4f).with_alpha(0.6f));
    return canvas.finish(TILE);
}
