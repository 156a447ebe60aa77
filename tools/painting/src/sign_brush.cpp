/*
 * Paints signs by laying shapes on a cutout, one over another. disc and clear make the cutout,
 * lend a brush to the painter's function and then finish the picture; disc also cuts off what
 * sticks out and adds a ring. The brush keeps a place, a scale and a turn, which placed changes
 * for the length of one call, and shapes pass through _moved to take them on before they are laid.
 */
#include "painting/sign_brush.h"

#include <algorithm>
#include <cmath>

#include "painting/emblems.h"

using namespace Shape2D;

namespace {

// In shares of the half side: the ring runs from 0.866 to 0.978, just inside the picture.
constexpr float RING_MIDDLE = 59 / 64.0f, RING_WIDTH = 7.2f / 64;  // its middle
constexpr float INNER_LINE = 0.025f;                               // within the ring

glm::vec2 turned(const glm::vec2& at, float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    return {at.x * c - at.y * s, at.x * s + at.y * c};
}

// Rounded toward its edges, with the light on the top left.
std::function<Colour(const glm::vec2&)> lit(const Shape& shape, const Colour& colour, float scale) {
    return [=](const glm::vec2& at) {
        constexpr float STEP = 0.004f;
        const float deep = 0.2f * scale, here = shape(at);
        // Two more looks at the shape, a small step aside and up, show which way its edge faces.
        // Light is strongest at the edge and gone 0.2 * scale within: at half that depth the
        // square leaves a quarter of it.
        const glm::vec2 slope(shape(at + glm::vec2(STEP, 0)) - here, shape(at + glm::vec2(0, STEP)) - here);
        const float steep = glm::length(slope), edge = std::clamp(1 + here / deep, 0.0f, 1.0f);
        const float light = steep > 1e-6f ? glm::dot(slope / steep, glm::vec2(-0.5f, 0.86f)) * edge * edge : 0;
        const Colour shade = colour.mixed(SignBrush::INK, 0.6f).with_alpha(colour.a);
        return light > 0 ? colour.mixed(SignBrush::WHITE.with_alpha(colour.a), light * 0.65f)
                         : colour.mixed(shade, -light * 0.75f);
    };
}

}  // namespace

Picture SignBrush::disc(const Colour& ring, const Colour& ground, const std::function<void(SignBrush&)>& paint) {
    Cutout on({0, 0}, {2, 2}, SIDE);
    const Shape all = oval({0, 0}, glm::vec2(RING_MIDDLE));
    on.lay(all, [&](const glm::vec2& at) {
        const float away = std::clamp(glm::length(at - glm::vec2(-0.15f, 0.3f)) / 1.25f, 0.0f, 1.0f);
        return ground.mixed(WHITE, 0.34f * (1 - away)).mixed(INK, 0.5f * away * away);
    });
    SignBrush brush(on);
    paint(brush);
    const float inner = RING_MIDDLE - RING_WIDTH / 2;
    // Turned inside out, below 0 beyond 0.841. What the painter laid out there is wiped first,
    // then the dark line goes on up to 0.876 and the ring over it from 0.866, so no gap shows
    // between them.
    const Shape beyond = [=](const glm::vec2& at) { return inner - INNER_LINE - glm::length(at); };
    on.clear(beyond);
    on.lay(overlap(beyond, oval({0, 0}, glm::vec2(inner + 0.01f))), INK);
    on.lay(without(oval({0, 0}, glm::vec2(RING_MIDDLE + RING_WIDTH / 2)), oval({0, 0}, glm::vec2(inner))), ring);
    return on.finish();
}

Picture SignBrush::clear(const std::function<void(SignBrush&)>& paint, int side, const glm::vec2& size) {
    Cutout on({0, 0}, size, side);
    SignBrush brush(on);
    paint(brush);
    return on.finish();
}

void SignBrush::placed(const glm::vec2& at, float scale, float turn, const std::function<void()>& paint) {
    const SignBrush before = *this;
    // The new place is read in the old one, so calls nest: within a place at (0, 0.12) with scale
    // 1.12, (1, 0) at 0.5 becomes (1.12, 0.12) at 0.56.
    _at = before._at + turned(at, before._turn) * before._scale;
    _scale = before._scale * scale;
    _turn = before._turn + turn;
    paint();
    _at = before._at;
    _scale = before._scale;
    _turn = before._turn;
}

Shape SignBrush::_moved(const Shape& shape) const {
    if (_scale == 1 && _turn == 0 && _at == glm::vec2(0)) return shape;
    // The placement is copied, as placed puts the brush's own back later. The place is brought
    // back to the shape, and the answer is scaled again to remain a distance in the picture, which
    // lit and grown count on.
    return [shape, at = _at, scale = _scale, turn = _turn](const glm::vec2& place) {
        return shape(turned(place - at, -turn) / scale) * scale;
    };
}

void SignBrush::figure(const Shape& shape, const Colour& colour, float edge) {
    const Shape moved = _moved(shape);
    // Ink goes first, so that only its rim shows round the body. The edge is added after the move
    // and is equally thick at any scale.
    _on.lay(grown(moved, edge), INK);
    _on.lay(moved, lit(moved, colour, _scale));
}

void SignBrush::part(const Shape& shape, const Colour& colour) {
    const Shape moved = _moved(shape);
    _on.lay(moved, lit(moved, colour, _scale));
}

void SignBrush::flat(const Shape& shape, const Colour& colour) { _on.lay(_moved(shape), colour); }

void SignBrush::glow(const glm::vec2& at, float radius, const Colour& colour) {
    // The colour is asked at places of the picture, not of the shape, so the middle and reach are
    // moved by hand.
    _on.lay(_moved(oval(at, glm::vec2(radius))),
            [=, middle = _at + turned(at, _turn) * _scale, reach = radius * _scale](const glm::vec2& place) {
                const float share = 1 - glm::length(place - middle) / reach;
                return colour.with_alpha(colour.a * std::clamp(share, 0.0f, 1.0f));
            });
}

void SignBrush::sparkle(const glm::vec2& at, float size, const Colour& colour) {
    placed(at, size, 0, [&] { flat(Emblems::star(4, 0.24f), colour); });
}

void SignBrush::eye(const glm::vec2& at, float radius, const glm::vec2& looks, const Colour& white) {
    flat(oval(at, glm::vec2(radius * 1.22f)), INK);
    flat(oval(at, glm::vec2(radius)), white);
    // Even at a full look of length 1 the pupil ends at 0.42 + 0.6 = 1.02 of the radius, within
    // the dark rim of 1.22.
    const glm::vec2 pupil = at + looks * radius * 0.42f;
    flat(oval(pupil, glm::vec2(radius * 0.6f)), INK);
    flat(oval(pupil + glm::vec2(-0.2f, 0.24f) * radius, glm::vec2(radius * 0.22f)), WHITE);
}

Shape coil(const glm::vec2& centre, float radius, float turns, float width) {
    return [=](const glm::vec2& at) {
        const glm::vec2 off = at - centre;
        const float away = glm::length(off), pitch = radius / turns;
        const float share = std::atan2(off.y, off.x) / (2 * PI) + 0.5f;
        // The nearest winding at this angle. With radius 0.4 and 2 turns the pitch is 0.2, and to
        // the right of the centre, where share is 0.5, the windings lie at 0.1 and 0.3; a place
        // 0.28 away belongs to the second.
        const float arm = std::clamp(std::round(away / pitch - share), 0.0f, std::ceil(turns) - 1);
        return std::max(std::abs(away - pitch * (arm + share)) - width / 2, away - radius);
    };
}
