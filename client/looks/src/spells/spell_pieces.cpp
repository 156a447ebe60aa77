/*
 * Builds the lists of moving, growing and fading pieces that make up a spell's effects: bursts,
 * flares, rings, puffs and lightning. Each function only fills a list with start values, motions
 * and delays around the origin; the caller shows it and gives it a place. An impact is a pop with
 * a cloud and scattered tokens added, and a puff ends with the same scatter. The unevenness comes
 * from the index of the piece, so the same call gives the same picture; only jagged draws from a
 * Random that is handed in.
 */
#include "client/spells/spell_pieces.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "client/effects/ribbon.h"
#include "core/random.h"

namespace {

constexpr float POP_SECONDS = 0.3f, FLARE_SECONDS = 0.6f, ATTACK_RING_SECONDS = 0.35f, DEFENCE_RING_SECONDS = 0.7f;
// SOOT and DUST are colours here; the clouds of the same names must be written with SpellLook:: in
// front.
constexpr Colour SOOT{0.3f, 0.25f, 0.25f, 0.8f}, DUST{0.76f, 0.65f, 0.5f, 0.85f}, CREAM{0.992f, 0.965f, 0.902f};

// Uneven, and always the same.
float uneven(int i) {
    // The part after the point of a large, fast-changing number: from 0 up to 1, and 0 for i = 0.
    // Callers shift i, as in i + 7, to get a second value for the same piece.
    const float wild = std::sin(static_cast<float>(i) * 12.9898f) * 43758.547f;
    return wild - std::floor(wild);
}

// Each on a bow of its own: the heavy ones come down, the light ones float up.
void scatter(PieceList& to, const SpellLook::Token& token, int count, float reach, float seconds) {
    for (int i = 0; i < count; ++i) {
        const float by = uneven(i + count), out = reach * (0.75f + 0.5f * by);
        // The shift stays below 0.6 of a step, so neighbours never change places or fall together.
        const glm::vec3 way = on_circle((static_cast<float>(i) + 0.6f * by) / static_cast<float>(count));
        // Weight 1 ends 0.5 to 0.8 below the start, weight -0.9 ends 0.45 to 0.72 above it.
        const float end = -token.weight * (0.5f + 0.3f * by);
        // Every third piece is paler. All start a little way out, at 0.15 of the reach, and not in
        // one point.
        Piece piece(token.shape, i % 3 == 2 ? token.colour.mixed(SpellPieces::WHITE, 0.45f) : token.colour,
                    way * (reach * 0.15f), token.size * (0.7f + 0.5f * by));
        // Heavy pieces move evenly because the arc added below shapes their fall; light ones slow
        // down as they float. The fade takes the last 0.35 of the time and so ends with the
        // flight.
        piece.moves(way * out + glm::vec3(0, end, 0), seconds, token.weight > 0 ? Curve::LINEAR : Curve::QUAD_OUT)
            .grows(token.size * 0.35f, seconds, Curve::QUAD_IN)
            .fades_out(seconds * 0.35f, seconds * 0.65f);
        if (token.weight > 0) piece.arc = 0.35f + 0.3f * by;
        if (token.shape == Piece::SHARD)
            piece.points(way + glm::vec3(0, 0.5f, 0)).size.from *= glm::vec3(0.45f, 1.3f, 0.45f);
        if (token.shape == Piece::CURL) piece.circles = 0.5f;
        to.push_back(piece);
    }
}

void smoke(PieceList& to, const Colour& colour, int count, float size) {
    for (int i = 0; i < count; ++i) {
        const glm::vec3 way = on_circle((static_cast<float>(i) + 0.3f) / static_cast<float>(count));
        Piece cloud(Piece::PUFF, colour, way * size * 0.2f, size * 0.3f);
        // The puffs rise by 0.5 to 0.8 of the size. Their fade lasts 0.45 s after a wait of 0.25 s
        // and ends with the move, at 0.7 s.
        cloud.moves(way * size * 0.6f + glm::vec3(0, size * (0.5f + 0.3f * uneven(i)), 0), 0.7f, Curve::QUAD_OUT)
            .grows(size * 0.55f, 0.7f, Curve::QUAD_OUT)
            .fades_out(0.45f, 0.25f);
        cloud.in_the_hour = true;
        to.push_back(cloud);
    }
}

}  // namespace

// more is taken by value and its pieces are moved out, so a caller that still needs its list must
// pass a copy.
void SpellPieces::add(PieceList& to, PieceList more) {
    to.insert(to.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
}

PieceList SpellPieces::pop(const SpellLook& look, float size) {
    // The glow is gone at 0.9 of the time, just before the bubble around it.
    return {Piece(Piece::GLOW, look.core.mixed(look.glow, 0.35f), {}, size * 0.7f)
                .grows(size * 1.7f, POP_SECONDS, Curve::QUAD_OUT)
                .fades_out(POP_SECONDS * 0.9f, 0, Curve::QUAD_IN),
            Piece(Piece::BUBBLE, look.glow, {}, size * 0.25f)
                .grows(size, POP_SECONDS, Curve::QUAD_OUT)
                .fades_out(POP_SECONDS, 0, Curve::QUAD_IN)};
}

PieceList SpellPieces::impact(const SpellLook& look, float size) {
    PieceList all = pop(look, size);
    switch (look.cloud) {
        case SpellLook::NO_CLOUD:
            break;
        case SpellLook::SOOT:
            smoke(all, SOOT, 3, size);
            break;
        case SpellLook::DUST:
            smoke(all, DUST, 4, size);
            break;
        case SpellLook::FROST:
            scatter(all, {Piece::FLAKE, WHITE, 0.2f, -0.1f}, 4, size * 0.9f, 0.6f);
            break;
    }
    // Attacks throw more pieces, further and faster: at size 1 nine of them about 1.25 out in 0.5
    // s, against six about 0.8 out in 0.65 s.
    scatter(all, look.token, look.attacks ? 9 : 6, size * (look.attacks ? 1.25f : 0.8f), look.attacks ? 0.5f : 0.65f);
    return all;
}

PieceList SpellPieces::flare(const SpellLook& look, float height) {
    PieceList all;
    // The same band climbs twice, the second 0.15 s behind the first. comes repeats the delay of
    // the motions, so that the piece does not stand waiting at the bottom.
    for (const float delay : {0.0f, 0.15f}) {
        const float band = height * 0.12f;
        Piece climbs(Piece::BAND, look.glow.with_alpha(0.9f), {0, band, 0}, {0.6f, band, 0.6f});
        climbs.moves({0, height, 0}, FLARE_SECONDS, Curve::QUAD_OUT, delay)
            .grows({0.4f, band, 0.4f}, FLARE_SECONDS, Curve::LINEAR, delay)
            .fades_out(FLARE_SECONDS, delay, Curve::QUAD_IN)
            .comes = delay;
        all.push_back(climbs);
    }
    const SpellLook::Token& token = look.token;
    constexpr int COUNT = 6;
    for (int i = 0; i < COUNT; ++i) {
        const float delay = 0.05f * static_cast<float>(i);
        const glm::vec3 way = on_circle(static_cast<float>(i) / COUNT) * 0.62f;
        Piece rises(token.shape, token.colour, way + glm::vec3(0, 0.15f * height, 0), token.size * 0.6f);
        // Each token starts 0.05 s after the one before. Its move takes 0.75 s, and its fade
        // starts 0.5 s in and lasts 0.25 s, so both end together.
        rises
            .moves(way * 0.8f + glm::vec3(0, height * (0.85f + 0.3f * uneven(i)), 0), FLARE_SECONDS + 0.15f,
                   Curve::QUAD_OUT, delay)
            .grows(token.size * 1.2f, 0.25f, Curve::BACK_OUT, delay)
            .fades_out(0.25f, delay + FLARE_SECONDS - 0.1f)
            .comes = delay;
        rises.circles = 0.35f;
        all.push_back(rises);
    }
    return all;
}

PieceList SpellPieces::ring(const SpellLook& look, float reach, const std::optional<Colour>& rim) {
    // A given rim makes even the look of an attack spread as a helping ring: slower, cream, with a
    // second hoop and with leaves in place of its tokens.
    const bool helps = rim || !look.attacks;
    const float seconds = helps ? DEFENCE_RING_SECONDS : ATTACK_RING_SECONDS;
    const Colour body = helps ? CREAM : look.ring;
    PieceList all;
    // The disc waits 0.4 of the time and fades for 0.8, so it lingers for a fifth longer than the
    // ring spreads.
    all.push_back(Piece(Piece::DISC, body.with_alpha(helps ? 0.35f : 0.5f), {0, 0.02f, 0}, {0.3f, 1, 0.3f})
                      .grows({reach, 1, reach}, seconds, Curve::CUBIC_OUT)
                      .fades_out(seconds * 0.8f, seconds * 0.4f));
    // wider scales the hoop against the reach, up is its height at the start, and lasts is the
    // wait before it begins to fade.
    const auto spreads = [&](const Colour& colour, float wider, float up, float lasts) {
        Piece hoop(Piece::RING, colour, {0, up, 0}, {0.3f * wider, 0.6f, 0.3f * wider});
        hoop.grows({reach * wider, 0.6f, reach * wider}, seconds, Curve::CUBIC_OUT).fades_out(seconds * 0.6f, lasts);
        if (helps) hoop.moves({0, up + 0.45f, 0}, seconds);
        all.push_back(hoop);
    };
    spreads(body.with_alpha(helps ? 0.65f : 0.9f), 1, 0, seconds * 0.5f);
    // Slightly wider and higher than the first hoop, so that both can be seen.
    if (helps) spreads(rim.value_or(look.ring), 1.04f, 0.05f, seconds * 0.6f);

    // Where the ring has got to, what the spell does springs up.
    const SpellLook::Token token = rim ? SpellLook::Token{Piece::LEAF, *rim, 0.22f, -0.4f} : look.token;
    // Follows the reach within limits: 1 gives 8 and not 5, 3 gives 15, and 5 gives 22 and not 25.
    const int count = std::clamp(static_cast<int>(reach * 5), 8, 22);
    for (int i = 0; i < count; ++i) {
        // Odd pieces stand further out and come later than even ones, so that the springing up
        // runs outward with the ring.
        const float share = i % 2 ? 0.9f : 0.6f, delay = seconds * (i % 2 ? 0.35f : 0.15f);
        const glm::vec3 at =
            on_circle((static_cast<float>(i) + 0.4f * uneven(i)) / static_cast<float>(count)) * reach * share;
        const float size = token.size * (1.1f + 0.5f * uneven(i + 7));
        Piece springs(token.shape, token.colour, at + glm::vec3(0, 0.1f, 0), size * 0.3f);
        if (token.shape == Piece::SHARD) {
            // Shards lean outward and shoot up to a tall, thin shape where they stand; they get no
            // move, unlike the other tokens.
            springs.points(at * 0.25f + glm::vec3(0, 1, 0)).size.from = {0.1f, 0.05f, 0.1f};
            springs.grows(glm::vec3(0.8f, 3.6f, 0.8f) * size, 0.16f, Curve::BACK_OUT, delay);
        } else {
            springs.grows(size * 1.2f, 0.2f, Curve::BACK_OUT, delay);
            // Heavy tokens hop in an arc and end near the ground at 0.1; light ones rise to
            // between 0.7 and 1 and stay up while they fade.
            const float up = token.weight > 0 ? 0.1f : 0.7f + 0.3f * uneven(i);
            springs.moves(at * 1.06f + glm::vec3(0, up, 0), 0.5f, token.weight > 0 ? Curve::LINEAR : Curve::QUAD_OUT,
                          delay);
            if (token.weight > 0) springs.arc = 0.8f;
        }
        springs.fades_out(0.22f, delay + 0.36f).comes = delay;
        all.push_back(springs);
    }
    return all;
}

const SpellPieces::Colours& SpellPieces::leafy() {
    static const Colours greens = {hex("5fa64a"), hex("8ed36e"), hex("3f7a35"), hex("9a6a3a")};
    return greens;
}

// colours needs at least two entries: the first is for the cloud in the middle and the second for
// the thrown pieces. The clouds around go through all of them in turn.
PieceList SpellPieces::puff(const Colours& colours, float size, Piece::Shape thrown) {
    constexpr int CLOUDS = 8, THROWN = 7;
    PieceList all;
    for (int i = 0; i < CLOUDS; ++i) {
        const float turns = static_cast<float>(i) / CLOUDS;
        // The sine sends some clouds up and some down. The part on the circle keeps the vector
        // from being zero, which normalize could not take.
        const glm::vec3 way =
            glm::normalize(on_circle(turns) + glm::vec3(0, 0.45f * std::sin(2.3f * static_cast<float>(i)), 0));
        all.push_back(
            Piece(Piece::PUFF, colours[static_cast<std::size_t>(i) % colours.size()], way * size * 0.15f, size * 0.25f)
                .moves(way * size * (0.8f + 0.15f * static_cast<float>(i % 2)), PUFF_SECONDS, Curve::QUAD_OUT)
                .grows(size * (0.42f + 0.07f * static_cast<float>(i % 3)), PUFF_SECONDS / 2, Curve::QUAD_OUT)
                .fades_out(PUFF_SECONDS * 0.4f, PUFF_SECONDS * 0.6f));
    }
    // Fills the gap in the middle while the others move out, and is gone at 0.65 of the time,
    // before them.
    all.push_back(Piece(Piece::PUFF, colours[0].with_alpha(0.9f), {}, size * 0.25f)
                      .grows(size * 0.85f, PUFF_SECONDS / 2, Curve::QUAD_OUT)
                      .fades_out(PUFF_SECONDS * 0.45f, PUFF_SECONDS * 0.2f));
    scatter(all, {thrown, colours[1], 0.2f, 0.5f}, THROWN, size * 1.3f, PUFF_SECONDS);
    return all;
}

PieceList SpellPieces::arrival() {
    const Colour gold = hex("f5d98a");
    // The ring is pointed along z and so stands upright like a hoop, where the rings of spells lie
    // flat.
    PieceList all = {
        Piece(Piece::GLOW, gold.with_alpha(0.9f), {}, 0.25f)
            .grows(1.3f, 0.45f, Curve::QUAD_OUT)
            .fades_out(0.3f, 0.15f, Curve::QUAD_IN),
        Piece(Piece::BALL, {1, 1, 0.97f}, {}, 0.1f).grows(0.4f, 0.3f, Curve::QUAD_OUT).fades_out(0.25f, 0.2f),
        Piece(Piece::RING, hex("b8790f").with_alpha(0.95f), {}, {0.2f, 0.5f, 0.2f})
            .grows({1.05f, 0.5f, 1.05f}, 0.45f, Curve::QUAD_OUT)
            .fades_out(0.25f, 0.25f)
            .points({0, 0, 1})};
    constexpr int SPARKS = 8;
    for (int i = 0; i < SPARKS; ++i) {
        // The added 0.7 gives every spark an upward way, so none flies below the middle.
        const glm::vec3 way =
            glm::normalize(on_circle((static_cast<float>(i) + 0.5f) / SPARKS) + glm::vec3(0, 0.7f, 0));
        all.push_back(Piece(Piece::SPARK, hex("fff2c0"), {}, 0.3f)
                          .moves(way * (0.9f + 0.3f * uneven(i)), 0.7f, Curve::QUAD_OUT)
                          .fades_out(0.3f, 0.4f));
    }
    return all;
}

// --- Lightning ---

std::vector<glm::vec3> SpellPieces::jagged(const glm::vec3& from, const glm::vec3& to, int segments,
                                           const glm::vec3& jag, Random& chance) {
    std::vector<glm::vec3> points = {from};
    const auto off = [&](float most) { return static_cast<float>(chance.real(-most, most)); };
    // Only the points between are moved, so the ends stay exactly where they were asked for. Four
    // segments give five points; one segment gives a straight line.
    for (int i = 1; i < segments; ++i) {
        const glm::vec3 straight = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(segments));
        // Drawn one by one into variables because C++ does not fix the order in which the
        // arguments of a call are worked out; the same seed could otherwise give another bolt.
        const float x = off(jag.x), y = off(jag.y), z = off(jag.z);
        points.push_back(straight + glm::vec3(x, y, z));
    }
    points.push_back(to);
    return points;
}

Piece SpellPieces::bolt(const std::vector<glm::vec3>& points, const Colour& colour, float width) {
    // All points go into one ribbon, so the whole bolt is a single piece and fades as one.
    return Ribbon().run(points, width).piece(colour).fades_out(BOLT_SECONDS);
}
