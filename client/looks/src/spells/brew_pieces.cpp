/*
 * Builds lists of moving pieces for a brewing pot: something dropped in, a failed brew, puffs and
 * dust, and the bursts and smoke of accidents. The functions keep nothing between calls; where
 * they use chance, it is seeded from the size, so the same size draws the same pattern. burst lays
 * down the circle of its reach and a flash, then hands the list and a Blast to one of eight shape
 * functions, which append their own pieces. Pieces are timed from the start of the list, by a
 * delay and a length in seconds.
 */
#include "client/spells/brew_pieces.h"

#include <algorithm>
#include <cmath>

#include "client/effects/ribbon.h"
#include "client/spells/spell_pieces.h"
#include "core/random.h"
#include "rules/spells/brew_rules.h"

namespace {

constexpr float BURST_SECONDS = 0.9f;
constexpr Colour MIST{0.86f, 0.85f, 0.83f};

// Often used as a share of a full turn. Divided by count, the last piece stops short of the first
// on a circle; divided by count - 1, the last one reaches exactly 1.
float share_of(int i, int count) { return static_cast<float>(i) / static_cast<float>(count); }

struct Hsv {
    float hue = 0, saturation = 0, value = 0;
};

// All three are shares of 1. (0.2, 0.8, 0.4) has a spread of 0.6 and gives hue (2 + 0.2 / 0.6) /
// 6, about 0.39, saturation 0.75 and value 0.8. Reds that lean to blue get a hue just below 0: (1,
// 0, 0.5) gives about -0.08.
Hsv hsv_of(const Colour& colour) {
    const float most = std::max({colour.r, colour.g, colour.b}), least = std::min({colour.r, colour.g, colour.b});
    const float spread = most - least;
    // A grey has no hue, and black would divide by zero twice below.
    if (spread <= 0) return {0, 0, most};
    const float hue = most == colour.r   ? (colour.g - colour.b) / spread
                      : most == colour.g ? 2 + (colour.b - colour.r) / spread
                                         : 4 + (colour.r - colour.g) / spread;
    return {hue / 6, spread / most, most};
}

}  // namespace

// Half a cell more than the count, to the far edge of the last cell: 3 gives 3.5, and anything
// below 1 counts as 1 and gives 1.5.
float BrewPieces::reach_of(int cells) { return static_cast<float>(std::max(1, cells)) + 0.5f; }

// Lifts dull and dark colours and tames glaring ones while keeping the hue. A grey comes in with
// hue 0 and leaves with saturation 0.35, so it gets a tint. Alpha isn't carried over, so callers
// set it afterwards.
Colour BrewPieces::vivid(const Colour& colour) {
    const Hsv own = hsv_of(colour);
    return Colour::from_hsv(own.hue, std::clamp(own.saturation, 0.35f, 0.85f), std::max(own.value, 0.92f));
}

Colour BrewPieces::puff_colour(int kw) {
    // A colour that can't be read as hex falls back to a middle grey.
    return vivid(Colour::from_hex(BrewRules::colour_of(kw)).value_or(hex("808080"))).mixed(MIST, 0.12f);
}

// --- Brewing ---

PieceList BrewPieces::plop(const Colour& colour) {
    constexpr float SECONDS = 0.45f;
    PieceList all = {
        Piece(Piece::RING, colour.mixed(SpellPieces::WHITE, 0.15f).with_alpha(0.95f), {}, {0.12f, 0.8f, 0.12f})
            .grows({0.5f, 0.8f, 0.5f}, SECONDS, Curve::QUAD_OUT)
            .fades_out(SECONDS, 0, Curve::QUAD_IN)};
    for (int i = 0; i < 3; ++i) {
        const auto at = static_cast<float>(i);
        // at - 1 is -1, 0 and 1, so the three rise side by side, each 0.06 seconds later and 0.12
        // higher than the last.
        all.push_back(Piece(Piece::PUFF, colour.mixed(SpellPieces::WHITE, 0.35f).with_alpha(0.85f),
                            {(at - 1) * 0.1f, 0.05f, 0.04f * at}, 0.1f)
                          .moves({(at - 1) * 0.14f, 0.55f + 0.12f * at, 0.04f * at}, 0.75f, Curve::SINE_OUT, 0.06f * at)
                          .grows(0.18f, 0.75f, Curve::LINEAR, 0.06f * at)
                          .fades_out(0.75f, 0.06f * at, Curve::QUAD_IN));
    }
    for (int i = 0; i < 5; ++i) {
        Piece drop(Piece::DROP, colour, {}, 0.1f);
        // The setters change drop itself and hand it back, which is why a plain field can be set
        // at the end of the chain. Fading begins at 0.32, shortly before it lands at 0.4.
        drop.moves(on_circle(share_of(i, 5) + 0.1f, 0.38f, -0.1f), 0.4f).fades_out(0.1f, 0.32f).arc = 0.4f;
        all.push_back(drop);
    }
    return all;
}

PieceList BrewPieces::fizzle() {
    const Colour grey{0.62f, 0.62f, 0.6f, 0.95f}, fleck{0.16f, 0.14f, 0.13f};
    PieceList all;
    for (int i = 0; i < 5; ++i) {
        // Clouds leave 0.04 seconds apart. Each fades from 0.6 after its own start, so the last is
        // gone at 1.26.
        const float delay = 0.04f * static_cast<float>(i);
        const glm::vec3 way = on_circle(share_of(i, 5) + 0.064f);
        // Up out of the pot, and down over its side.
        Piece cloud(Piece::PUFF, grey, way * 0.08f, 0.16f);
        cloud.moves(way * 0.55f - glm::vec3(0, 0.55f, 0), 1.07f, Curve::LINEAR, delay)
            .grows({0.3f, 0.22f, 0.3f}, 0.7f, Curve::QUAD_OUT, delay)
            .fades_out(0.5f, 0.6f + delay)
            .arc = 0.75f;
        cloud.in_the_hour = true;
        all.push_back(cloud);
    }
    for (int i = 0; i < 3; ++i) {
        const float delay = 0.18f + 0.08f * static_cast<float>(i);
        const glm::vec3 way = on_circle(share_of(i, 3) + 0.175f);
        Piece crumb(Piece::CHIP, fleck, way * 0.4f + glm::vec3(0, 0.05f, 0), 0.08f);
        // Falls by RIM_Y, so heights in this list count from the rim of the pot. burst and smoke
        // count from the ground instead and add RIM_Y themselves.
        crumb.moves(way * 0.62f + glm::vec3(0, 0.05f - RIM_Y, 0), 0.45f, Curve::QUAD_IN, delay)
            .fades_out(0.2f, delay + 0.4f);
        crumb.in_the_hour = true;
        all.push_back(crumb);
    }
    return all;
}

// The form chooses only the paths; add gives them their colours and timing. A form that isn't
// known gets the three drifting puffs at the end.
PieceList BrewPieces::puff(std::string_view form, const Colour& a, const Colour& b) {
    PieceList all;
    // What differs between the pieces of a form. The growth is in shares of the piece's own half
    // width.
    struct How {
        float delay = 0, grow_from = 0.5f, grow_to = 1.2f;
        Piece::Shape shape = Piece::PUFF;
    };
    const auto add = [&](const glm::vec3& from, const glm::vec3& to, float wide, const How& how) {
        // Goes by how many pieces are already there, so a and b take turns in the order of adding,
        // beginning with a.
        const Colour& colour = all.size() % 2 == 0 ? a : b;
        // What the delay leaves of PUFF_SECONDS, so late pieces move faster and all end together;
        // the fade fills the last 35 percent.
        const float seconds = PUFF_SECONDS - how.delay, half = wide * 0.56f;
        all.push_back(Piece(how.shape, colour.with_alpha(0.97f), from, half * how.grow_from)
                          .moves(to, seconds, Curve::SINE_OUT, how.delay)
                          .grows(half * how.grow_to, seconds, Curve::LINEAR, how.delay)
                          .fades_out(0.35f * seconds, how.delay + 0.65f * seconds));
    };
    // Hands over the number both as int, for remainders and shares, and as float, for lengths.
    const auto each = [](int count, const auto& what) {
        for (int i = 0; i < count; ++i) what(i, static_cast<float>(i));
    };
    const glm::vec3 low(0, 0.1f, 0);
    if (form == "jet") {
        // From the first to the sixth puff the height goes from 0.6 to 2.5 and the width from 0.34
        // to 0.19, which makes the jet taper.
        each(6, [&](int, float i) { add(low, {0, 0.6f + 0.38f * i, 0}, 0.34f - 0.03f * i, {0.04f * i, 0.6f, 1}); });
    } else if (form == "halo") {
        each(8, [&](int i, float) {
            add(on_circle(share_of(i, 8), 0.25f, 0.1f), on_circle(share_of(i, 8), 0.95f, 0.75f), 0.32f,
                {0, 0.6f, 1.1f});
        });
    } else if (form == "column") {
        each(5, [&](int, float i) { add(low, {0, 0.35f + 0.38f * i, 0}, 0.62f, {0.05f * i, 0.5f, 1}); });
    } else if (form == "bloom") {
        // First the stem, then five petals that open from near its top 0.18 seconds later.
        add(low, {0, 0.85f, 0}, 0.34f, {0, 0.5f, 1});
        each(5, [&](int i, float) {
            add({0, 0.7f, 0}, on_circle(share_of(i, 5), 0.62f, 1.35f), 0.42f, {0.18f, 0.3f, 1.2f});
        });
    } else if (form == "leaves") {
        each(6, [&](int i, float at) {
            // Left and right by turns, and pair counts 0, 0, 1, 1, 2, 2: the last two leaves end
            // 1.0 to the side and 0.77 up.
            const float side = i % 2 ? 1.0f : -1.0f, pair = static_cast<float>(i / 2);
            add({0, 0.2f, 0}, {side * (0.7f + 0.15f * pair), 0.55f * (0.9f + 0.25f * pair), 0.15f * (at - 3)}, 0.3f,
                {0.07f * at, 0.7f, 1.3f, Piece::LEAF});
        });
    } else if (form == "sparks") {
        // Distances repeat after three and heights after four, so no two of the ten sparks share
        // both.
        each(10, [&](int i, float at) {
            add({0, 0.15f, 0},
                on_circle(share_of(i, 10) + 0.048f, 0.55f + 0.2f * static_cast<float>(i % 3),
                          1 + 0.25f * static_cast<float>(i % 4)),
                0.26f, {0.02f * at, 1, 0.6f, Piece::SPARK});
        });
    } else if (form == "swirl") {
        each(9, [&](int i, float at) {
            // Divided by 8 for nine puffs, so the last one reaches the full 1.5 turns and a height
            // of 1.9.
            add(low, on_circle(1.5f * share_of(i, 8), 0.55f, 0.3f + 1.6f * share_of(i, 8)), 0.28f,
                {0.035f * at, 0.5f, 1});
        });
    } else {
        each(3, [&](int, float i) {
            add({0.1f * (i - 1), 0.1f, 0}, {0.35f + 0.12f * (i - 1), 0.85f + 0.12f * i, 0}, 0.5f,
                {0.08f * i, 0.5f, 1.5f});
        });
    }
    return all;
}

PieceList BrewPieces::dust(int radius, const Colour& earth, const Colour& ground) {
    const int count = radius >= 2 ? 16 : radius == 1 ? 10 : 6;
    // A radius of 0 still needs some width, or the clouds would lie on one point.
    const float spread = std::max(static_cast<float>(radius), 0.35f);
    PieceList all;
    for (int i = 0; i < count; ++i) {
        // 7 shares no factor with 16, 10 or 6, so each step of distance comes up exactly once but
        // out of order: with 10 clouds it goes 0, 7, 4, 1 and so on. Another count needs this
        // checked again, or some distances repeat. The result lies between 0.35 and 1 of the
        // spread.
        const float out = spread * (0.35f + 0.65f * share_of(7 * i % count, count - 1));
        const float delay = 0.03f * static_cast<float>(i % 4), seconds = PUFF_SECONDS - delay;
        const float half = 0.3f + 0.0875f * static_cast<float>(i % 3);
        const glm::vec3 from = on_circle(share_of(i, count) + 0.064f * static_cast<float>(i % 3), out, 0.08f);
        Piece cloud(Piece::PUFF, vivid(i % 2 ? ground : earth).mixed(MIST, 0.15f).with_alpha(0.9f), from, half * 0.6f);
        cloud.moves(from + glm::vec3(0, 0.5f, 0), seconds, Curve::SINE_OUT, delay)
            .grows(half, seconds, Curve::LINEAR, delay)
            .fades_out(0.45f * seconds, delay + 0.55f * seconds);
        cloud.in_the_hour = true;
        all.push_back(cloud);
    }
    return all;
}

// --- Accidents ---

namespace {

using BrewPieces::RIM_Y;

// The measures that the shape functions share. radius comes from reach_of and so is cells + 0.5.
struct Blast {
    Colour colour;
    float cells;  // that it reaches, at least one
    float radius;
    Colour pale(float by) const { return colour.mixed(SpellPieces::WHITE, by); }
};

void rings(PieceList& to, const Blast& blast) {
    for (int i = 0; i < 3; ++i) {
        const auto at = static_cast<float>(i);
        // Later rings start later but get only the time that is left, so all three end with
        // BURST_SECONDS. Their widths are 1, 0.82 and 0.64 of the radius.
        const float delay = 0.12f * at, seconds = BURST_SECONDS - delay, wide = blast.radius * (1 - 0.18f * at);
        Piece ring(Piece::RING, blast.pale(0.2f * at).with_alpha(0.95f), {0, RIM_Y, 0}, {0.35f, 2.4f, 0.35f});
        ring.moves({0, RIM_Y + 1.4f + 0.7f * blast.cells + 0.45f * at, 0}, seconds, Curve::QUAD_OUT, delay)
            .grows({wide, 2.4f + 0.6f * blast.cells, wide}, seconds, Curve::CUBIC_OUT, delay)
            .fades_out(seconds / 2, delay + seconds / 2)
            .comes = delay;
        to.push_back(ring);
    }
}

void bubbles(PieceList& to, const Blast& blast) {
    // 9 bubbles for one cell, 10 for two, 11 from three on.
    const int count = std::min(8 + static_cast<int>(blast.cells), 11);
    // A fixed seed for each size. Adding, dropping or reordering a draw changes all bubbles after
    // it.
    Random chance(static_cast<std::uint64_t>(7 + blast.cells));
    const auto any = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    for (int i = 0; i < count; ++i) {
        // The offset is drawn in radians and divided by 2 * PI, since on_circle counts in turns.
        const float turns = share_of(i, count) + any(-0.3, 0.3) / (2 * PI), out = blast.radius * any(0.1, 0.75);
        const float top = RIM_Y + 0.7f + any(0.3, 1) * (1.2f + 0.6f * blast.cells);
        const float size = any(0.26, 0.42) * (1 + 0.25f * (blast.cells - 1)), delay = any(0, 0.3);
        // Leaves 0.15 seconds for the popping. delay stays at or below 0.3, so rise is at least
        // 0.45.
        const float rise = BURST_SECONDS - delay - 0.15f;
        const glm::vec3 end = on_circle(turns, out, top);
        to.push_back(Piece(Piece::BUBBLE, blast.colour, {0, RIM_Y, 0}, size * 0.4f)
                         .moves(end, rise, Curve::SINE_OUT, delay)
                         .grows(size, rise, Curve::LINEAR, delay)
                         .fades_out(0.02f, delay + rise));
        // A second bubble takes over where the first one ends, at the same size and moment, and
        // swells to 1.6 times that as it fades. It has to use the same end and delay + rise, or
        // the bubble would jump.
        Piece pops(Piece::BUBBLE, blast.pale(0.4f), end, size);
        pops.grows(size * 1.6f, 0.12f, Curve::LINEAR, delay + rise).fades_out(0.14f, delay + rise).comes = delay + rise;
        to.push_back(pops);
    }
}

void star(PieceList& to, const Blast& blast) {
    const glm::vec3 middle(0, RIM_Y + 0.35f, 0);
    const float grow = BURST_SECONDS * 0.45f, thick = (0.3f + 0.06f * blast.cells) / 2;
    for (int i = 0; i < 10; ++i) {
        // Eight shards go round, steep and flat by turns, and the last two point up to fill the
        // middle.
        const glm::vec3 way = i < 8   ? glm::normalize(on_circle(share_of(i, 8) + 0.032f, 1, i % 2 ? 0.6f : 0.28f))
                              : i < 9 ? glm::normalize(glm::vec3(0.12f, 1, 0))
                                      : glm::normalize(glm::vec3(-0.3f, 0.85f, 0.3f));
        // Half the length, as the size counts from the middle of the piece. The middle moves out
        // by the same half, so the inner end stays in the centre: a radius of 1.5 gives 1.1 for
        // the outer shards, with the tip at 2.2.
        const float half = ((i < 8 ? blast.radius * 1.2f : blast.radius) + 0.4f) / 2;
        to.push_back(
            Piece(Piece::SHARD, i % 2 ? blast.colour : blast.pale(0.25f), middle + way * 0.1f, {thick, 0.1f, thick})
                .moves(middle + way * half, grow, Curve::EXPO_OUT)
                .grows({thick, half, thick}, grow, Curve::EXPO_OUT)
                .fades_out(0.45f, grow)
                .points(way));
    }
}

void fork(PieceList& to, const Blast& blast) {
    constexpr float OUT = 0.12f, BACK = 0.2f;  // it flickers
    Random chance(static_cast<std::uint64_t>(31 + blast.cells));
    // 7 bolts for one cell, 8 from two on.
    const int count = 6 + static_cast<int>(std::min(blast.cells, 2.0f));
    const float width = 0.22f + 0.05f * blast.cells;
    Ribbon bolts;
    for (int i = 0; i < count; ++i) {
        const float turns = share_of(i, count) + static_cast<float>(chance.real(-0.25, 0.25)) / (2 * PI);
        // Odd bolts rise to the full height, even ones to about a third of it.
        const float rise = (1.6f + 0.5f * blast.cells) * (i % 2 ? 1 : 0.35f), jag = 0.28f + 0.07f * blast.cells;
        const auto points =
            SpellPieces::jagged({0, RIM_Y + 0.25f, 0}, on_circle(turns, blast.radius + 0.3f, RIM_Y + rise), 6,
                                {jag, jag * 0.6f, jag}, chance);
        bolts.run(points, width, Ribbon::End::POINTED);
        // A branch leaves from a point in the middle of the bolt, never from its root, and heads
        // 0.0875 of a turn to either side.
        const glm::vec3& joint = points[static_cast<std::size_t>(chance.whole(2, 3))];
        const float side = turns + (chance.chance(0.5) ? 0.0875f : -0.0875f), less = 0.2f + 0.05f * blast.cells;
        bolts.run(SpellPieces::jagged(joint, on_circle(side, blast.radius * 0.8f, RIM_Y + rise * 0.3f), 3,
                                      {less, less * 0.6f, less}, chance),
                  width * 0.7f, Ribbon::End::POINTED);
    }
    // All bolts become one piece, so that they flicker together.
    Piece all = bolts.piece(blast.colour);
    to.push_back(all.fades_out(0.01f, OUT));
    // The list already holds a copy of the first showing, so the same piece can be changed and
    // added again. The first is gone at 0.13, this one comes at 0.2 and fades from 0.36 on.
    all.comes = BACK;
    to.push_back(all.fades_out(BURST_SECONDS * 0.55f, BURST_SECONDS * 0.4f));
}

void spiral(PieceList& to, const Blast& blast) {
    constexpr float TURNS = 2.75f, RISES = 0.45f, CIRCLES = -0.45f, FLAT = 0.01f;
    constexpr int POINTS = 65, BEADS = 16;
    const float high = 2.2f + 0.7f * blast.cells, wide = 0.55f + 0.15f * blast.cells;
    // up runs from 0 at the rim to 1 at the top. Trail and beads both take their places from here,
    // which is what puts the beads on the trail.
    const auto at = [&](float up) {
        return on_circle(TURNS * up, wide * (0.8f + 0.35f * up), RIM_Y + 0.1f + high * up);
    };
    std::vector<glm::vec3> way;
    for (int i = 0; i < POINTS; ++i) way.push_back(at(share_of(i, POINTS - 1)));
    Piece trail = Ribbon().run(way, 0.12f + 0.02f * blast.cells).piece(blast.pale(0.25f).with_alpha(0.9f));
    // The trail begins pressed flat and is drawn up to its full height. The beads start at the
    // same share of their height and rise with the same time and curve, so FLAT, RISES and the
    // curve must stay alike for both.
    trail.size.from.y = FLAT;
    trail.grows(1, RISES, Curve::QUAD_OUT).fades_out(0.35f, 0.55f).spins = -CIRCLES;
    to.push_back(trail);
    for (int i = 0; i < BEADS; ++i) {
        const float up = share_of(i, BEADS - 1);
        const glm::vec3 end = at(up);
        Piece bead(Piece::BALL, blast.pale(0.3f * (1 - up)).with_alpha(0.95f), end * glm::vec3(1, FLAT, 1), 0.01f);
        bead.moves(end, RISES, Curve::QUAD_OUT)
            .grows(0.15f + 0.03f * blast.cells, 0.16f, Curve::BACK_OUT, 0.025f * static_cast<float>(i))
            .fades_out(0.35f, 0.55f)
            .circles = CIRCLES;
        to.push_back(bead);
    }
}

void fountain(PieceList& to, const Blast& blast) {
    constexpr int DROPS = 10;
    constexpr float FLIGHT = 0.75f, LAGS[] = {0, 0.07f, 0.14f};
    const float jet = 0.6f + 0.15f * blast.cells, size = 0.13f + 0.025f * blast.cells;
    to.push_back(Piece(Piece::ROD, blast.pale(0.3f), {0, RIM_Y, 0}, {0.2f, 0.01f, 0.2f})
                     .moves({0, RIM_Y + jet / 2, 0}, 0.15f, Curve::QUAD_OUT)
                     .grows({0.2f, jet / 2, 0.2f}, 0.15f, Curve::QUAD_OUT)
                     .fades_out(0.3f, 0.55f));
    for (int i = 0; i < DROPS; ++i)
        for (int bead = 0; bead < 3; ++bead) {
            // The lags are shares of the flight: the beads follow their drop on the same path by
            // about 0.05 and 0.1 seconds.
            const float delay = 0.03f + 0.01f * static_cast<float>(i % 3) + LAGS[bead] * FLIGHT;
            // The leading drop is 1.4 times size, the two beads behind it 0.7 and 0.5.
            Piece drop(bead ? Piece::BALL : Piece::DROP, i % 2 ? blast.colour : blast.pale(0.15f), {0, RIM_Y + jet, 0},
                       size * (bead ? 0.9f - 0.2f * static_cast<float>(bead) : 1.4f));
            drop.moves(on_circle(share_of(i, DROPS), blast.radius, 0.08f), FLIGHT, Curve::LINEAR, delay)
                .fades_out(0.12f, delay + FLIGHT - 0.04f);
            drop.arc = 1 + 0.45f * blast.cells;
            to.push_back(drop);
        }
}

void column(PieceList& to, const Blast& blast) {
    const float high = 1.8f + blast.cells, wide = 0.18f + 0.2f * blast.cells;
    // Called twice, for a coloured pillar and a paler, denser core of 0.42 its width. As with the
    // rod of the fountain, half the height goes into both move and size to keep the foot at the
    // rim.
    const auto pillar = [&](const Colour& colour, float across) {
        to.push_back(Piece(Piece::ROD, colour, {0, RIM_Y, 0}, {across, 0.01f, across})
                         .moves({0, RIM_Y + high / 2, 0}, 0.3f, Curve::EXPO_OUT)
                         .grows({across, high / 2, across}, 0.3f, Curve::EXPO_OUT)
                         .fades_out(0.4f, BURST_SECONDS * 0.55f));
    };
    pillar(blast.colour.with_alpha(0.75f), wide);
    pillar(blast.pale(0.6f).with_alpha(0.95f), wide * 0.42f);
    for (int i = 0; i < 7; ++i) {  // and the stones that it tears up
        Piece chip(Piece::CHIP, blast.pale(0.1f), on_circle(share_of(i, 7), wide, RIM_Y), 0.16f + 0.03f * blast.cells);
        // The same share of a turn as at the start, so each chip flies straight outwards.
        chip.moves(on_circle(share_of(i, 7), wide * 2.4f, RIM_Y + high * (0.5f + 0.07f * static_cast<float>(i % 4))),
                   0.7f, Curve::QUAD_OUT)
            .fades_out(0.25f, 0.6f);
        to.push_back(chip);
    }
}

void cloud(PieceList& to, const Blast& blast) {
    constexpr float CLEAR = 0.85f;
    const float cap = 0.55f * blast.radius, tall = 1.3f + 0.55f * blast.cells, stem = 0.4f + 0.1f * blast.cells,
                y = RIM_Y + tall;
    // higher is the height as a share of the width. The fade starts at 0.69 whatever the delay, so
    // the cloud goes as a whole although it came bit by bit.
    const auto puff = [&](const glm::vec3& at, float wide, float higher, float delay, const Colour& colour) {
        const glm::vec3 size = glm::vec3(1, higher, 1) * (wide * 0.58f);
        to.push_back(Piece(Piece::PUFF, colour.with_alpha(CLEAR), {0, RIM_Y, 0}, size * 0.2f)
                         .moves(at, 0.45f, Curve::QUAD_OUT, delay)
                         .grows(size, 0.5f, Curve::BACK_OUT, delay)
                         .fades_out(0.36f, 0.69f));
    };
    // Two tall puffs make the stem, four flat ones in a ring the underside of the cap, and a paler
    // one closes it on top.
    puff({0, RIM_Y + 0.28f * tall, 0}, stem, 1.5f, 0, blast.colour);
    puff({0, RIM_Y + 0.68f * tall, 0}, stem * 1.05f, 1.5f, 0.05f, blast.colour);
    for (int i = 0; i < 4; ++i)
        puff(on_circle(share_of(i, 4) + 0.064f, 0.55f * cap, y), 0.95f * cap, 0.6f,
             0.12f + 0.03f * static_cast<float>(i), blast.colour.mixed({0, 0, 0}, 0.1f));
    puff({0, y + 0.25f * cap, 0}, 1.25f * cap, 0.55f, 0.22f, blast.pale(0.3f));
}

}  // namespace

PieceList BrewPieces::burst(std::string_view shape, const Colour& colour, int cells) {
    // cells is held to at least 1 here, and the shapes rely on it.
    const Blast blast{colour, static_cast<float>(std::max(1, cells)), reach_of(cells)};
    PieceList all;
    // How far it reaches, there from the first moment.
    const auto circle = [&](const Colour& in, float wide, float y) {
        all.push_back(Piece(Piece::THREAD, in, {0, y, 0}, {wide, 0.6f, wide}).fades_out(0.3f, BURST_SECONDS - 0.1f));
    };
    // A dark circle a little wider and lower than the coloured one, which gives that an edge on
    // bright ground.
    circle({0.08f, 0.06f, 0.1f, 0.55f}, blast.radius * 1.02f, 0.05f);
    circle(colour.with_alpha(0.85f), blast.radius, 0.08f);
    const float flash = (1.4f + 0.4f * blast.cells) / 2;
    // Grows for 0.35 seconds and fades from 0.14 on, so it is gone just as it reaches its full
    // size.
    all.push_back(Piece(Piece::GLOW, blast.pale(0.55f), {0, RIM_Y + 0.1f, 0}, flash * 0.5f)
                      .grows(flash * 1.4f, 0.35f, Curve::QUAD_OUT)
                      .fades_out(0.21f, 0.14f, Curve::QUAD_IN));
    static constexpr std::pair<std::string_view, void (*)(PieceList&, const Blast&)> SHAPES[] = {
        {"ring", rings},    {"bubbles", bubbles},   {"star", star},     {"fork", fork},
        {"spiral", spiral}, {"fountain", fountain}, {"column", column}, {"cloud", cloud}};
    // A shape that isn't in the table becomes a cloud.
    const auto* const known =
        std::find_if(std::begin(SHAPES), std::end(SHAPES), [&](const auto& entry) { return entry.first == shape; });
    (known == std::end(SHAPES) ? cloud : known->second)(all, blast);
    return all;
}

PieceList BrewPieces::smoke(const Colour& colour, int cells) {
    const Hsv mild = hsv_of(colour.mixed(MIST, 0.3f));
    // Only the brightness is raised, to at least 0.7, so dark brews still give visible smoke in
    // their own hue.
    const Colour smoke = Colour::from_hsv(mild.hue, mild.saturation, std::max(mild.value, 0.7f));
    const auto far = static_cast<float>(std::max(1, cells));
    // 22 puffs for one cell, 30 for two, and never more than 48, which is reached at five.
    const int count = std::min(14 + 8 * std::max(1, cells), 48);
    Random chance(static_cast<std::uint64_t>(count));
    const auto any = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    const float life = 1.9f + 0.3f * far;
    PieceList all;
    for (int i = 0; i < count; ++i) {
        // Starts are spread over the first 45 percent of a life, so smoke keeps coming while the
        // first puffs begin to fade. With one cell a life is 2.2 seconds and the last puff starts
        // just before 0.99.
        const float delay = life * 0.45f * share_of(i, count), spread = 0.35f * (far + 0.5f);
        const glm::vec3 from(any(-spread, spread), RIM_Y + 0.3f + any(-0.3, 0.3), any(-spread, spread));
        const float size = any(0.65f + 0.1f * far, 1 + 0.15f * far) * 0.5f;
        Piece puff(Piece::PUFF, smoke.with_alpha(0.7f), from, size * 0.45f);
        // Drifts outwards by 0.6 of its own offset, from x 0.5 to 0.8 for instance, so the smoke
        // widens evenly as it rises.
        puff.moves(from + glm::vec3(from.x * 0.6f, any(0.6, 1.2f + 0.3f * far), from.z * 0.6f), life, Curve::SINE_OUT,
                   delay)
            .grows(size * 1.25f, life, Curve::SINE_OUT, delay)
            .fades_out(life * 0.55f, delay + life * 0.45f)
            .comes = delay;
        puff.in_the_hour = true;
        all.push_back(puff);
    }
    return all;
}
