/*
 * Paints twelve rugs as pictures, one knot at a time. paint_rugs goes through the table of
 * patterns, and weave finds the place of each pixel's knot, starts it with the ground colour, lets
 * the pattern's own function lay shapes on it in order, covers the rim with weave_border and
 * lights the result unevenly. A shape is only a number that is below 0 within, so a later shape
 * wins over an earlier one and the order of the lines is the drawing. Repeats and mirrors come
 * from folding the place before a shape is asked.
 */
#include "painting/rugs.h"

#include <algorithm>
#include <cmath>

#include "painting/emblems.h"

namespace {

// Counts and HALF belong together: 1.28 / 128 and 2 / 200 are both 0.01, so a knot is square;
// change one alone and discs turn into ovals. Shapes are asked at the middle of a knot only, so a
// line thinner than 0.01 can fall between two knots.
constexpr int KNOTS_ACROSS = 128, KNOTS_DOWN = 200, PIXELS = 2;  // of each knot
constexpr glm::vec2 HALF(0.64f, 1);                              // of the rug, in the places that are drawn with
constexpr float FRINGE = 0.045f, BORDER = 0.16f;

// Two of the ground, two of the drawing, and one that stands out.
struct Threads {
    Colour field, deep, pale, gold, bright;
};

// One knot: it takes the colour of the last shape that holds it.
struct Knot {
    glm::vec2 at;
    Colour colour;
    // An edge at exactly 0 is not within. Shapes whose width shrinks to 0 rely on that to vanish.
    void take(float away, const Colour& thread) {
        if (away < 0) colour = thread;
    }
};

// --- Places ---

glm::vec2 rotated(const glm::vec2& at, float by) {
    // The place turns clockwise, so the shape asked there shows turned counterclockwise, as y
    // points up. At PI / 2 a shape that lies along +y shows along -x.
    return {at.x * std::cos(by) + at.y * std::sin(by), at.y * std::cos(by) - at.x * std::sin(by)};
}
// The same again at every step.
glm::vec2 folded(const glm::vec2& at, const glm::vec2& step) { return at - step * glm::round(at / step); }
// Around a middle, so many times.
glm::vec2 wheeled(const glm::vec2& at, float times, float offset = 0) {
    // The angle is brought within half a sector of 0, so the nearest spoke lies along +x and a
    // shape set there comes out once in each sector. With 8 times a sector is 45 degrees: a place
    // at 100 is 10 past the spoke at 90 and is asked at 10.
    const float sector = 2 * PI / times, angle = std::atan2(at.y, at.x) - offset;
    return glm::length(at) * glm::vec2(std::cos(angle - sector * std::round(angle / sector)),
                                       std::sin(angle - sector * std::round(angle / sector)));
}

// --- Shapes: below 0 within ---

float disc(const glm::vec2& at, float radius) { return glm::length(at) - radius; }
float ring(const glm::vec2& at, float radius, float width) { return std::abs(glm::length(at) - radius) - width / 2; }
// Not a distance but a share of the radii: -1 in the middle, 0 at the edge. The same goes for the
// diamond, so what is taken from either is a share too.
float ellipse(const glm::vec2& at, const glm::vec2& radii) { return glm::length(at / radii) - 1; }
float diamond(const glm::vec2& at, const glm::vec2& radii) {
    return std::abs(at.x) / radii.x + std::abs(at.y) / radii.y - 1;
}
float block(const glm::vec2& at, const glm::vec2& half) {
    return std::max(std::abs(at.x) - half.x, std::abs(at.y) - half.y);
}
// A disc with so many lobes.
float lobed(const glm::vec2& at, float radius, float lobes, float deep) {
    // The absolute cosine peaks twice a wave, hence half the lobes in the angle. The edge swings
    // between radius * (1 - deep) and radius: 0.38 with 0.12 goes from 0.334 to 0.38.
    return glm::length(at) - radius * (1 - deep + deep * std::abs(std::cos(std::atan2(at.y, at.x) * lobes / 2)));
}
float star(const glm::vec2& at, float radius, int points) {
    static const Shape eight = Emblems::star(8, 0.55f), sun = Emblems::star(16, 0.62f), six = Emblems::star(6, 0.5f);
    return (points == 8 ? eight : points == 16 ? sun : six)(at / radius);
}
float leaf(const glm::vec2& at, float size, float turn) {
    // The foot of the leaf, not its middle, is at the place. It reaches 2 * size from there,
    // straight up at turn 0 and leaning left as turn grows.
    return ellipse(rotated(at, turn) - glm::vec2(0, size), {size * 0.38f, size});
}

void flower(Knot& on, const glm::vec2& at, float size, const Colour& petals, const Colour& heart, float times = 5) {
    // The offset of PI / 2 makes one petal point up. Petals lie from 0.18 to 1.02 of size, and the
    // heart of 0.28, laid after, hides their inner ends.
    on.take(ellipse(wheeled(at, times, PI / 2) - glm::vec2(size * 0.6f, 0), glm::vec2(0.42f, 0.3f) * size), petals);
    on.take(disc(at, size * 0.28f), heart);
}

// --- The twelve fields ---

void ruby_medallion(Knot& on, const Threads& dye) {
    // abs makes one place of all four corners, with (0, 0) where the inner edges of the border
    // meet, at 0.48 and 0.795. The rosettes round it run on under the border, which is laid later
    // and leaves a quarter of each to be seen.
    const glm::vec2 at = on.at, corner = glm::abs(at) - glm::vec2(HALF.x - BORDER, 1 - BORDER - FRINGE);
    on.take(lobed(corner, 0.27f, 10, 0.14f), dye.deep);
    on.take(lobed(corner, 0.22f, 10, 0.14f), dye.gold);
    on.take(lobed(corner, 0.19f, 10, 0.14f), dye.deep);
    flower(on, corner + glm::vec2(0.07f), 0.06f, dye.pale, dye.gold);
    on.take(ellipse(at - glm::vec2(0, std::copysign(0.53f, at.y)), {0.05f, 0.1f}), dye.gold);
    on.take(ellipse(at - glm::vec2(0, std::copysign(0.53f, at.y)), {0.03f, 0.07f}), dye.deep);
    // Squeezing the place stretches the drawing the other way: 0.38 reaches 0.322 across but 0.452
    // up. The flowers asked at middle are stretched along with it.
    const glm::vec2 middle = at * glm::vec2(1.18f, 0.84f);
    on.take(lobed(middle, 0.38f, 16, 0.12f), dye.gold);
    on.take(lobed(middle, 0.355f, 16, 0.12f), dye.deep);
    flower(on, wheeled(middle, 8) - glm::vec2(0.25f, 0), 0.06f, dye.pale, dye.bright);
    on.take(lobed(middle, 0.19f, 8, 0.2f), dye.gold);
    on.take(lobed(middle, 0.165f, 8, 0.2f), dye.field);
    flower(on, middle, 0.11f, dye.pale, dye.gold, 8);
}

void indigo_garden(Knot& on, const Threads& dye) {
    // The shift of half a step puts a crossing of canals, not a bed, in the middle of the rug.
    const glm::vec2 bed = folded(on.at + glm::vec2(0.225f, 0.2f), {0.45f, 0.4f});
    // A cell ends 0.225 from the middle of its bed, so two neighbours give 0.04 each and the canal
    // is 0.08 wide.
    on.take(0.185f - std::abs(bed.x), dye.bright);  // the canals
    on.take(0.16f - std::abs(bed.y), dye.bright);
    on.take(std::abs(std::abs(bed.x) - 0.205f) - 0.004f, dye.pale);
    on.take(std::abs(std::abs(bed.y) - 0.18f) - 0.004f, dye.pale);
    // Column and row together are odd on every other bed, as on a chessboard. Below zero the
    // remainder of an odd number is -1, which still counts as true, so the change goes on across
    // the middle.
    const int number = static_cast<int>(std::lround((on.at.x + 0.225f) / 0.45f) + std::lround((on.at.y + 0.2f) / 0.4f));
    for (const float turn : {0.0f, 1.2566f, 2.5133f, 3.7699f, 5.0265f})
        on.take(leaf(bed, 0.065f, turn + PI / 5), hex("4f9a6a"));
    flower(on, bed, 0.1f, number % 2 ? dye.gold : hex("e58aa0"), dye.pale);
    on.take(disc(glm::abs(bed) - glm::vec2(0.14f, 0.12f), 0.016f), dye.gold);
}

void saffron_paisley(Knot& on, const Threads& dye) {
    // Odd rows move by half a step, as bricks do, and face the other way. The move is sideways
    // only, so folded settles on this same row.
    const int row = static_cast<int>(std::lround(on.at.y / 0.27f));
    glm::vec2 at = folded(on.at + glm::vec2(row % 2 ? 0.13f : 0, 0), {0.26f, 0.27f});
    if (row % 2) at.x = -at.x;
    const auto drop = [&](float size) {
        // Measured in shares of size, with 0 at the widest part of the belly. Below, the drop is
        // half a circle of 0.6; above, it narrows evenly from 0.6 to a point at 1.25, while bend
        // carries its middle aside by the square of the height, 0.42 * 1.5625 = 0.66 at the tip.
        const float up = at.y / size + 0.25f, bend = up > 0 ? 0.42f * up * up : 0;
        // Without the inner max the root would be asked of a number below 0 beneath the belly.
        // There wide is 0 and no knot is taken.
        const float wide = up < 0 ? std::sqrt(std::max(0.0f, 0.36f - up * up)) : 0.6f * std::max(0.0f, 1 - up / 1.25f);
        return std::abs(at.x / size - bend) - wide;
    };
    on.take(drop(0.115f), dye.deep);
    on.take(drop(0.095f), dye.pale);
    on.take(drop(0.08f), dye.bright);
    flower(on, at + glm::vec2(0, 0.028f), 0.04f, dye.gold, dye.deep);
    on.take(disc(at - glm::vec2(-0.085f, 0.08f), 0.014f), dye.deep);
}

void ivory_herati(Knot& on, const Threads& dye) {
    const glm::vec2 step(0.32f, 0.4f), at = folded(on.at, step);
    on.take(std::abs(diamond(at, step * 0.42f)) - 0.09f, dye.deep);
    for (const float side : {-1.0f, 1.0f})
        for (const float end : {-1.0f, 1.0f}) {
            const glm::vec2 place = at - glm::vec2(side * 0.105f, end * 0.135f);
            on.take(ellipse(rotated(place, side * end * 0.9f), {0.075f, 0.02f}), dye.bright);
            on.take(ellipse(rotated(place, side * end * 0.9f), {0.05f, 0.007f}), dye.gold);
        }
    flower(on, at, 0.075f, dye.field, dye.gold, 6);
    flower(on, at, 0.06f, hex("c0504a"), dye.gold, 6);
    // Four cells meet here and each brings a quarter. abs mirrors them, so the flower looks whole
    // only with petals that mirror too, as 8 do.
    flower(on, glm::abs(at) - step / 2.0f, 0.06f, dye.deep, dye.gold, 8);
}

void teal_lattice(Knot& on, const Threads& dye) {
    const glm::vec2 step(0.24f, 0.32f), at = folded(on.at, step), other = glm::abs(at) - step / 2.0f;
    // A lozenge with radii of half a step touches the edges of its cell, so its outline meets
    // those of its neighbours and makes the lattice. The limits below are shares of the radii.
    const float line = std::abs(diamond(at, step / 2.0f));
    on.take(line - 0.16f, dye.deep);
    on.take(line - 0.07f, dye.gold);
    const int number = static_cast<int>(std::lround(on.at.x / step.x) + std::lround(on.at.y / step.y));
    for (const float turn : {0.8f, -0.8f, 2.4f, -2.4f}) on.take(leaf(at, 0.034f, turn), dye.bright);
    flower(on, at, 0.05f, number % 2 ? dye.pale : dye.gold, dye.deep);
    flower(on, other, 0.045f, dye.pale, dye.bright, 4);
}

void rose_prayer(Knot& on, const Threads& dye) {
    const glm::vec2 at = on.at;
    // The niche is 0.36 to each side up to 0.25, then narrows by a root to nothing at 0.67: at
    // 0.46 half the rise is left, which gives 0.36 * 0.707 = 0.255. The other part of the max is
    // the flat foot at -0.78.
    const float arch = std::max(
        std::abs(at.x) - (at.y < 0.25f ? 0.36f : 0.36f * std::sqrt(std::max(0.0f, 1 - (at.y - 0.25f) / 0.42f))),
        -0.78f - at.y);
    flower(on, folded(at, {0.13f, 0.13f}), 0.035f, dye.pale, dye.gold);
    on.take(arch - 0.035f, dye.gold);
    on.take(arch - 0.015f, dye.deep);
    on.take(arch, dye.bright);
    for (const float side : {-0.29f, 0.29f}) {  // pillars
        on.take(block(at - glm::vec2(side, -0.25f), {0.028f, 0.45f}), dye.pale);
        on.take(block(at - glm::vec2(side, 0.22f), {0.045f, 0.03f}), dye.gold);
        on.take(block(at - glm::vec2(side, -0.72f), {0.045f, 0.03f}), dye.gold);
    }
    on.take(block(at - glm::vec2(0, 0.4f), {0.006f, 0.14f}), dye.gold);  // the lamp
    on.take(ellipse(at - glm::vec2(0, 0.2f), {0.075f, 0.085f}), dye.gold);
    on.take(ellipse(at - glm::vec2(0, 0.19f), {0.045f, 0.055f}), dye.pale);
    for (int i = 0; i < 4; ++i) {
        const float y = -0.62f + 0.15f * static_cast<float>(i);
        on.take(leaf(at - glm::vec2(0, y), 0.07f, i % 2 ? 0.9f : -0.9f), hex("5d8a5c"));
    }
    on.take(block(at - glm::vec2(0, -0.42f), {0.008f, 0.3f}), hex("5d8a5c"));
    flower(on, at - glm::vec2(0, -0.08f), 0.07f, dye.field, dye.gold);
}

void midnight_star(Knot& on, const Threads& dye) {
    const glm::vec2 small = folded(on.at + glm::vec2(0.1f, 0.06f), {0.2f, 0.17f});
    on.take(star(small, 0.022f, 6), dye.pale);
    // Clears the small stars away before the great one is laid. The moons do the same with their
    // own disc.
    on.take(disc(on.at, 0.37f), dye.field);
    on.take(ring(on.at, 0.36f, 0.014f), dye.gold);
    on.take(star(on.at, 0.33f, 8), dye.gold);
    on.take(star(on.at, 0.27f, 8), dye.deep);
    on.take(star(rotated(on.at, PI / 8), 0.21f, 8), dye.pale);
    on.take(star(rotated(on.at, PI / 8), 0.16f, 8), dye.bright);
    on.take(disc(on.at, 0.05f), dye.gold);
    const glm::vec2 moon = on.at - glm::vec2(0, std::copysign(0.62f, on.at.y));
    on.take(disc(moon, 0.13f), dye.field);
    // The greater of one disc and another turned inside out is the first without the second, a
    // crescent. The place is moved, not mirrored, so both moons open to the same side.
    on.take(std::max(disc(moon, 0.1f), -disc(moon - glm::vec2(0.045f, 0.02f), 0.085f)), dye.gold);
    on.take(star(moon - glm::vec2(0.05f, 0.015f), 0.035f, 6), dye.pale);
}

void copper_tribal(Knot& on, const Threads& dye) {
    const float y = on.at.y - 0.44f * std::round(on.at.y / 0.44f);
    const float zig = std::abs(0.11f * std::round(on.at.x / 0.11f) - on.at.x);
    on.take(std::abs(std::abs(y) - 0.2f + 0.5f * zig) - 0.012f, dye.pale);
    on.take(std::abs(std::abs(y) - 0.175f + 0.5f * zig) - 0.008f, dye.deep);
    const glm::vec2 at(on.at.x - 0.4f * std::round(on.at.x / 0.4f), y);
    const auto stepped = [](const glm::vec2& place, float size) {
        // Rounding to 0.02, two knots, gives the lozenge stairs for edges. A place at (0.033,
        // 0.052) counts as 0.04 + 0.06 = 0.1, within 0.12 but not 0.085, so it stays gold.
        const glm::vec2 knot = glm::floor(glm::abs(place) / 0.02f + 0.5f) * 0.02f;
        return knot.x + knot.y - size;
    };
    on.take(stepped(at, 0.15f), dye.deep);
    on.take(stepped(at, 0.12f), dye.gold);
    on.take(stepped(at, 0.085f), dye.bright);
    on.take(stepped(at, 0.04f), dye.pale);
    const glm::vec2 hook = glm::abs(at) - glm::vec2(0.12f, 0.1f);  // horns at its corners
    on.take(block(hook, {0.03f, 0.01f}), dye.deep);
    on.take(block(hook - glm::vec2(0.03f, -0.02f), {0.01f, 0.03f}), dye.deep);
}

void emerald_tree(Knot& on, const Threads& dye) {
    const glm::vec2 at(std::abs(on.at.x), on.at.y);
    const Colour bark = dye.deep;
    // The trunk spreads below -0.55, to 0.1035 at -0.76, and thins to 0.014 at 0.62. Adding 1 puts
    // a place above or below the tree outside, whatever its x.
    on.take(at.x - (at.y < -0.55f ? 0.03f + (-0.55f - at.y) * 0.35f : 0.028f - 0.012f * (at.y + 0.55f)) +
                (at.y > 0.62f || at.y < -0.76f ? 1.0f : 0.0f),
            bark);
    for (int i = 0; i < 6; ++i) {
        const float root = -0.42f + 0.19f * static_cast<float>(i), reach = 0.36f - 0.035f * static_cast<float>(i);
        // A quarter of a sine: the branch climbs fast and levels off 0.16 above its root. The
        // twigs repeat this curve at quarters of the reach, so change both together or the leaves
        // come off the branch.
        const float rise = root + 0.16f * std::sin(std::min(at.x / reach, 1.0f) * PI / 2);
        if (at.x < reach) on.take(std::abs(at.y - rise) - 0.011f, bark);
        for (int k = 1; k <= 4; ++k) {
            const float along = reach * static_cast<float>(k) / 4;
            const glm::vec2 twig(along, root + 0.16f * std::sin(static_cast<float>(k) / 4 * PI / 2));
            on.take(leaf(at - twig, 0.034f, -0.3f), dye.bright);
            on.take(leaf(at - twig, 0.03f, 2.7f), hex("8fd08a"));
            if ((i + k) % 3 == 0) on.take(disc(at - twig, 0.02f), k % 2 ? hex("e0584a") : dye.gold);
        }
    }
    flower(on, at - glm::vec2(0, 0.68f), 0.08f, dye.pale, dye.gold);
    const glm::vec2 bird = at - glm::vec2(0.25f, -0.66f);
    on.take(ellipse(rotated(bird, 0.4f), {0.065f, 0.034f}), dye.gold);
    on.take(disc(bird - glm::vec2(-0.055f, 0.045f), 0.024f), dye.gold);
    on.take(ellipse(rotated(bird - glm::vec2(0.075f, -0.03f), 0.7f), {0.045f, 0.014f}), dye.pale);
}

void plum_vase(Knot& on, const Threads& dye) {
    const glm::vec2 at(std::abs(on.at.x), on.at.y);
    for (int i = 0; i < 7; ++i) {
        const auto stem = static_cast<float>(i);
        const glm::vec2 head(0.3f * std::sin(stem * 0.9f + 0.3f) * (0.45f + 0.08f * stem), 0.02f + 0.095f * stem);
        // How far up the stem this is; squared below, so that a stem starts upright and bends
        // outward. The third has its head at (0.158, 0.21): a height of -0.07 is half the way, and
        // the stem is 0.158 * 0.25 = 0.04 off the middle.
        const float share = std::clamp((at.y + 0.35f) / (head.y + 0.35f), 0.0f, 1.0f);
        on.take(
            std::abs(at.x - std::abs(head.x) * share * share) - 0.006f + (at.y > head.y || at.y < -0.35f ? 1.0f : 0.0f),
            hex("7fae74"));
        const glm::vec2 place = at - glm::vec2(std::abs(head.x), head.y);
        on.take(leaf(place + glm::vec2(0, 0.06f), 0.035f, 1.1f), hex("7fae74"));
        flower(on, place, 0.075f,
               i % 3 == 0   ? dye.pale
               : i % 3 == 1 ? dye.bright
                            : dye.gold,
               i % 3 == 2 ? dye.deep : dye.gold, i % 2 ? 6 : 5);
    }
    const float y = at.y + 0.5f;  // of the vase's belly
    // A round belly up to 0.12, then a neck that opens to 0.103. The vase is laid after the stems
    // and reaches up to -0.3, which hides where they start at -0.35.
    const float wide = y > 0.12f ? 0.075f + 0.35f * (y - 0.12f) : 0.15f * std::sqrt(std::max(0.0f, 1 - y * y / 0.03f));
    if (y > -0.17f && y < 0.2f) {
        on.take(at.x - std::max(wide, 0.07f), dye.gold);
        on.take(at.x - std::max(wide, 0.07f) + 0.02f + (std::abs(y) > 0.06f ? 1.0f : 0.0f), dye.bright);
    }
    on.take(block(at - glm::vec2(0, -0.7f), {0.11f, 0.025f}), dye.gold);
    on.take(disc(folded(on.at - glm::vec2(0, 0.02f), {0.1f, 0.02f}), 0.0f), dye.gold);
    const glm::vec2 corner = glm::abs(on.at) - glm::vec2(HALF.x - BORDER, 1 - BORDER - FRINGE);
    on.take(lobed(corner, 0.13f, 10, 0.14f), dye.deep);
    on.take(ring(corner, 0.105f, 0.012f), dye.gold);
}

void sky_cartouche(Knot& on, const Threads& dye) {
    const float step = 0.4f, row = std::round(on.at.y / step);
    const glm::vec2 at(on.at.x, on.at.y - row * step);
    const auto panel = [&](float by) {
        const glm::vec2 place = glm::abs(at);
        return std::min(block(place, glm::vec2(0.24f, 0.12f) - by), disc(place - glm::vec2(0.26f, 0), 0.1f - by));
    };
    const Colour& ground = static_cast<int>(row) % 2 ? dye.pale : dye.deep;
    on.take(panel(-0.015f), dye.gold);
    on.take(panel(0), ground);
    const Colour& line = static_cast<int>(row) % 2 ? dye.deep : dye.pale;
    // A wave is 2 * PI / 22 = 0.2856 long and the flowers stand every half of that, where the line
    // crosses the middle. Change 22 and 0.1428 together.
    const float wave = 0.05f * std::sin(at.x * 22);
    if (std::abs(at.x) < 0.27f) on.take(std::abs(at.y - wave) - 0.008f, line);
    const glm::vec2 curl(at.x - 0.1428f * std::round(at.x / 0.1428f), at.y);
    if (std::abs(at.x) < 0.25f) flower(on, curl, 0.04f, dye.bright, dye.gold);
    flower(on, {at.x, std::abs(at.y) - step / 2}, 0.06f, dye.pale, dye.gold, 8);
    flower(on, {std::abs(at.x) - 0.3f, std::abs(at.y) - step / 2}, 0.045f, dye.bright, dye.gold);
}

void golden_sun(Knot& on, const Threads& dye) {
    const glm::vec2 far = folded(on.at, {0.16f, 0.16f});
    on.take(diamond(far, {0.026f, 0.026f}), dye.bright);
    on.take(disc(on.at, 0.44f), dye.field);
    // x runs out along a ray and y is the way off its axis. The second set starts half a sector
    // on, so the wavering rays fall in the gaps.
    const glm::vec2 ray = wheeled(on.at, 16), between = wheeled(on.at, 16, PI / 16);
    if (ray.x > 0) on.take(std::abs(ray.y) - 0.17f * std::max(0.0f, 0.43f - ray.x), dye.bright);
    const float waver = 0.012f * std::sin(between.x * 40);
    if (between.x < 0.36f) on.take(std::abs(between.y - waver) - 0.011f, dye.deep);
    on.take(disc(on.at, 0.215f), dye.deep);
    on.take(disc(on.at, 0.195f), dye.pale);
    on.take(star(on.at, 0.185f, 16), dye.bright);
    on.take(disc(on.at, 0.1f), dye.gold);
    on.take(ring(on.at, 0.07f, 0.014f), dye.deep);
    const glm::vec2 corner = glm::abs(on.at) - glm::vec2(HALF.x - BORDER, 1 - BORDER - FRINGE);
    const glm::vec2 beam = wheeled(corner, 16);
    on.take(std::max(std::abs(beam.y) - 0.2f * std::max(0.0f, 0.24f - beam.x), disc(corner, 0.24f)), dye.bright);
    on.take(disc(corner, 0.1f), dye.deep);
    on.take(disc(corner, 0.08f), dye.gold);
}

// --- All that rugs share ---

// Flowers, lozenges or steps go round.
void weave_border(Knot& on, const Threads& dye, int style) {
    // How far in from the sides, and from the inner end of the fringe. The lesser is the depth;
    // where both are equal, the border of an end meets that of a side on a slant.
    const glm::vec2 inward = HALF - glm::vec2(0, FRINGE) - glm::abs(on.at);
    const float edge = std::min(inward.x, inward.y);
    if (edge > BORDER) return;
    const bool is_end = inward.y < inward.x;
    const float along = is_end ? on.at.x : on.at.y, middle = edge - 0.08f;
    // Set outright, so whatever the pattern has laid this far out is gone.
    on.colour = edge < 0.016f                    ? dye.deep
                : edge < 0.026f || edge > 0.148f ? dye.gold
                : edge > 0.134f                  ? dye.deep
                                                 : dye.bright.mixed(dye.deep, 0.55f);
    // Twelve steps make 1.28 and eighteen make 1.91, the length between the fringes, so the
    // repeats end alike at every corner. Another size of rug or fringe needs other steps.
    const float step = is_end ? 0.1067f : 0.1061f;
    const int number = static_cast<int>(std::lround(along / step));
    const glm::vec2 at(along - step * std::round(along / step), middle);
    if (std::abs(middle) > 0.052f) return;
    if (std::min(std::abs(inward.x - inward.y), 1.0f) < 0.0f) return;
    if (style == 0) {
        flower(on, at, 0.042f, number % 2 ? dye.pale : dye.gold, dye.deep);
        on.take(disc(glm::abs(at) - glm::vec2(step / 2, 0), 0.01f), dye.gold);
    } else if (style == 1) {
        on.take(diamond(at, {0.048f, 0.042f}), dye.pale);
        on.take(diamond(at, {0.03f, 0.026f}), number % 2 ? dye.bright : dye.gold);
    } else {
        on.take(std::abs(at.y - 0.03f * std::sin(along / step * PI)) - 0.007f, dye.gold);
        flower(on, at - glm::vec2(0, number % 2 ? 0.014f : -0.014f), 0.034f, dye.pale, dye.gold);
    }
}

// The dyes stand in the order of Threads. border is the style for weave_border, where any number
// but 0 and 1 gives the wavy line.
struct Pattern {
    const char* name;
    void (*weave)(Knot& on, const Threads& dye);
    int border;
    const char* dyes[5];
};
constexpr Pattern PATTERNS[] = {
    {"ruby_medallion", ruby_medallion, 0, {"a8283a", "35203f", "f6e2c4", "e0aa48", "d9667a"}},
    {"indigo_garden", indigo_garden, 2, {"3a3f8a", "1f2252", "f1ecd8", "e6b95a", "6fa8dc"}},
    {"saffron_paisley", saffron_paisley, 0, {"e0a030", "7a2f24", "fbeed0", "f6cf62", "c4502e"}},
    {"ivory_herati", ivory_herati, 0, {"e8dfc8", "34456b", "fffaf0", "c99a44", "5d7fa8"}},
    {"teal_lattice", teal_lattice, 1, {"2f8a8a", "14474d", "f3ead2", "e9b44c", "7fd0bf"}},
    {"rose_prayer", rose_prayer, 2, {"d88a9a", "7a3350", "fdeee6", "e3b45c", "b3566f"}},
    {"midnight_star", midnight_star, 1, {"23284f", "12142e", "f0ecdc", "e8c15a", "5f7fc8"}},
    {"copper_tribal", copper_tribal, 1, {"b0683a", "3c2220", "f3dfbd", "e6a743", "8a2f2a"}},
    {"emerald_tree", emerald_tree, 2, {"2f8a5a", "16402f", "f5efd6", "e8bd55", "5fb878"}},
    {"plum_vase", plum_vase, 0, {"7a3f6a", "3a1c3a", "f6e6dc", "e2b052", "d06c9a"}},
    {"sky_cartouche", sky_cartouche, 2, {"8abce0", "2c4d78", "fbf6e8", "e3b55a", "d77a6e"}},
    {"golden_sun", golden_sun, 1, {"e8c03a", "84321f", "fff5cf", "fbd95c", "e0762c"}},
};

float scatter(int x, int y) {  // from 0 to 1, the same for the same knot
    // The factor is so large that the digits after the point differ widely even between
    // neighbours. There is no seed, so a rug comes out alike each time.
    const double wave = std::sin(12.9898 * x + 78.233 * y) * 43758.5453;
    return static_cast<float>(wave - std::floor(wave));
}

Picture weave(const Pattern& pattern) {
    const auto dye = [&](int i) { return hex(pattern.dyes[i]); };
    const Threads threads{dye(0), dye(1), dye(2), dye(3), dye(4)};
    Picture rug(KNOTS_ACROSS * PIXELS, KNOTS_DOWN * PIXELS);
    for (int y = 0; y < KNOTS_DOWN * PIXELS; ++y)
        for (int x = 0; x < KNOTS_ACROSS * PIXELS; ++x) {
            const int column = x / PIXELS, row = y / PIXELS;
            // The middle of the knot, not of the pixel, so all its pixels share one colour and
            // only the light differs. The first column is at -0.635 and the first row at 0.995: y
            // points up while rows count down.
            const glm::vec2 share((static_cast<float>(column) + 0.5f) / KNOTS_ACROSS,
                                  (static_cast<float>(row) + 0.5f) / KNOTS_DOWN);
            Knot knot{{(2 * share.x - 1) * HALF.x, (1 - 2 * share.y) * HALF.y}, threads.field};
            if (std::abs(knot.at.y) > HALF.y - FRINGE) {
                // Three pixels in six are thread. A tuft whose scatter is above about 0.42 lacks
                // the outermost row, at 0.995; the others reach the edge.
                const bool is_thread = x % 6 < 3 && std::abs(knot.at.y) < HALF.y - 0.012f * scatter(x / 6, 7);
                rug.set_colour(x, y, hex("f1e6cc").with_alpha(is_thread ? 1 : 0));
                continue;
            }
            pattern.weave(knot, threads);
            weave_border(knot, threads, pattern.border);
            // Threads catch the light each their own way, and the dye of a row is never quite even.
            const float light = 0.95f + (scatter(column, row) > 0.5f ? 0.05f : 0) +
                                (x % PIXELS == y % PIXELS ? 0.02f : -0.02f) +
                                0.025f * std::sin(static_cast<float>(row) * 0.7f + scatter(0, row / 9) * 6);
            const Colour& thread = knot.colour;
            rug.set_colour(
                x, y,
                {std::min(thread.r * light, 1.0f), std::min(thread.g * light, 1.0f), std::min(thread.b * light, 1.0f)});
        }
    return rug;
}

}  // namespace

std::vector<RugPicture> paint_rugs() {
    std::vector<RugPicture> all;
    for (const Pattern& pattern : PATTERNS) all.push_back({pattern.name, weave(pattern)});
    return all;
}
