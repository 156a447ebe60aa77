/*
 * Cuts painted figures out of a clear ground. A Shape is a function that gives about how far a
 * place is from an outline, with zero and less being inside; Shape2D makes such functions and
 * joins them into new ones. A Cutout asks them at the middle of each of its dots, FINE by FINE to
 * a pixel, and lay, shade and clear change the dots in the order of their calls. finish comes last
 * and turns the dots into pixels with soft edges.
 */
#include "painting/cutout.h"

#include <algorithm>
#include <cmath>

// Turns the place back into the oval's own axes and measures there. The rim is exact, but the
// distance is not on a long oval: with radii 0.4 and 0.2, a place 0.2 beyond the long end gives
// 0.1. Growing such an oval therefore widens it unevenly.
Shape Shape2D::oval(const glm::vec2& centre, const glm::vec2& radii, float turn) {
    return [=, cos = std::cos(turn), sin = std::sin(turn)](const glm::vec2& at) {
        const glm::vec2 off = at - centre;
        const glm::vec2 own(off.x * cos + off.y * sin, off.y * cos - off.x * sin);
        return (glm::length(own / radii) - 1) * std::min(radii.x, radii.y);
    };
}

// A curve from one end to the other, drawn towards `bend` without passing through it unless the
// three lie in line. It is measured as 24 straight pieces; the width changes evenly along them,
// and the ends are round.
Shape Shape2D::stroke(const glm::vec2& from, const glm::vec2& bend, const glm::vec2& to, float from_width,
                      float to_width) {
    const float reach = std::max(from_width, to_width) / 2;
    const glm::vec2 low = glm::min(glm::min(from, bend), to) - reach, high = glm::max(glm::max(from, bend), to) + reach;
    return [=](const glm::vec2& at) {
        constexpr int STEPS = 24;
        constexpr float FAR = 0.15f;  // nobody asks how far away it is exactly
        // The curve stays within the box around its three points, so a place well outside can skip
        // the 24 pieces. What is given then is the distance to the box, which is no more than that
        // to the stroke.
        if (const glm::vec2 off = glm::max(low - at, at - high); std::max(off.x, off.y) > FAR)
            return std::max(off.x, off.y);
        float nearest = 1e9f;
        glm::vec2 a = from;
        for (int i = 1; i <= STEPS; ++i) {
            const float t = static_cast<float>(i) / STEPS;
            const glm::vec2 b = glm::mix(glm::mix(from, bend, t), glm::mix(bend, to, t), t);
            const glm::vec2 way = b - a;
            const float length = glm::dot(way, way);
            // `length` is squared here. It is zero where two points of the curve coincide; the
            // stroke is then a round dot there.
            const float share = length > 0 ? std::clamp(glm::dot(at - a, way) / length, 0.0f, 1.0f) : 0;
            const float along = (static_cast<float>(i - 1) + share) / STEPS;
            nearest = std::min(nearest, glm::length(at - a - way * share) - glm::mix(from_width, to_width, along) / 2);
            a = b;
        }
        return nearest;
    };
}

// The corners may go round either way, but two neighbours must not be the same, or the share would
// be 0 / 0.
Shape Shape2D::polygon(std::vector<glm::vec2> corners, float round) {
    return [corners = std::move(corners), round](const glm::vec2& at) {
        float nearest = 1e9f;
        bool inside = false;
        for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
            const glm::vec2 &a = corners[i], &b = corners[j], way = b - a;
            const float share = std::clamp(glm::dot(at - a, way) / glm::dot(way, way), 0.0f, 1.0f);
            nearest = std::min(nearest, glm::length(at - a - way * share));
            // Counts the sides that lie to the right of the place; an odd number means inside.
            // Level sides fail the first test, so way.y is not zero where it divides.
            if ((a.y > at.y) != (b.y > at.y) && at.x < way.x * (at.y - a.y) / way.y + a.x) inside = !inside;
        }
        // Rounding pushes the whole outline out by `round`, so the shape gets larger than its
        // corners say.
        return (inside ? -nearest : nearest) - round;
    };
}

// The nearer of the two counts, so a place inside either is inside. Where shapes are joined,
// distances within them are no longer exact.
Shape Shape2D::both(Shape a, Shape b) {
    return [a = std::move(a), b = std::move(b)](const glm::vec2& at) { return std::min(a(at), b(at)); };
}
Shape Shape2D::overlap(Shape a, Shape b) {
    return [a = std::move(a), b = std::move(b)](const glm::vec2& at) { return std::max(a(at), b(at)); };
}
// Turning the sign of b makes its outside the inside, and the rest is an overlap.
Shape Shape2D::without(Shape a, Shape b) {
    return [a = std::move(a), b = std::move(b)](const glm::vec2& at) { return std::max(a(at), -b(at)); };
}
// Less than zero shrinks the shape.
Shape Shape2D::grown(Shape a, float by) {
    return [a = std::move(a), by](const glm::vec2& at) { return a(at) - by; };
}
// Keeps the shape and adds its mirror image across x = 0, so half a figure is enough to describe
// both sides.
Shape Shape2D::mirrored(Shape a) {
    return [a = std::move(a)](const glm::vec2& at) { return std::min(a(at), a({-at.x, at.y})); };
}

// The height follows from the shape of the area, so that dots are square: 256 across for an area
// of 2 by 1 gives 128. _dots is sized from _width and _height, which therefore have to be declared
// before it.
Cutout::Cutout(const glm::vec2& centre, const glm::vec2& size, int pixels_across)
    : _centre(centre),
      _size(size),
      _width(pixels_across),
      _height(static_cast<int>(std::lround(static_cast<float>(pixels_across) * size.y / size.x))),
      _dots(static_cast<std::size_t>(_width * FINE * _height * FINE), Colour{0, 0, 0, 0}) {}

glm::vec2 Cutout::_place(int x, int y) const {
    const glm::vec2 share((static_cast<float>(x) + 0.5f) / static_cast<float>(_width * FINE),
                          (static_cast<float>(y) + 0.5f) / static_cast<float>(_height * FINE));
    // Rows count downwards but places go up, hence the turned sign of y.
    return _centre + _size * glm::vec2(share.x - 0.5f, 0.5f - share.y);
}

void Cutout::lay(const Shape& shape, const Colour& colour) {
    lay(shape, [&](const glm::vec2&) { return colour; });
}

void Cutout::lay(const Shape& shape, const std::function<Colour(const glm::vec2&)>& paint) {
    for (int y = 0; y < _height * FINE; ++y)
        for (int x = 0; x < _width * FINE; ++x) {
            const glm::vec2 at = _place(x, y);
            // A dot is either in or out; the soft edge comes from averaging in finish.
            if (shape(at) > 0) continue;
            Colour& dot = _dots[static_cast<std::size_t>(y * _width * FINE + x)];
            const Colour over = paint(at);
            // Lays one clear colour over another: 0.5 over 0.5 gives 0.75, and the new colour
            // takes 0.5 / 0.75, two thirds, of the mixture. Where both are wholly clear there is
            // nothing to divide by, so the dot is left alone.
            const float alpha = over.a + dot.a * (1 - over.a);
            if (alpha > 0) dot = dot.mixed(over, over.a / alpha).with_alpha(alpha);
        }
}

void Cutout::shade(const Shape& shape, const Colour& colour, float softness) {
    for (int y = 0; y < _height * FINE; ++y)
        for (int x = 0; x < _width * FINE; ++x) {
            Colour& dot = _dots[static_cast<std::size_t>(y * _width * FINE + x)];
            // Shading changes what is painted and adds nothing: clear dots stay clear, and the
            // others keep their alpha.
            if (dot.a == 0) continue;
            const float away = shape(_place(x, y));
            // The change is spread evenly over the outline: with a softness of 0.2 it is full 0.1
            // inside, half on the line and gone 0.1 outside.
            const float share = softness > 0 ? std::clamp(0.5f - away / softness, 0.0f, 1.0f) : away <= 0;
            dot = dot.mixed(colour, colour.a * share).with_alpha(dot.a);
        }
}

void Cutout::clear(const Shape& shape) {
    for (int y = 0; y < _height * FINE; ++y)
        for (int x = 0; x < _width * FINE; ++x)
            if (shape(_place(x, y)) <= 0) _dots[static_cast<std::size_t>(y * _width * FINE + x)] = {0, 0, 0, 0};
}

Picture Cutout::finish() const {
    std::vector<Colour> pixels;
    for (int y = 0; y < _height; ++y)
        for (int x = 0; x < _width; ++x) {
            Colour sum{0, 0, 0, 0};
            for (int dot = 0; dot < FINE * FINE; ++dot) {
                const Colour& one =
                    _dots[static_cast<std::size_t>((y * FINE + dot / FINE) * _width * FINE + x * FINE + dot % FINE)];
                // Colours are weighed by their alpha, so that clear dots, which are stored as
                // black, don't darken the rim.
                sum.r += one.r * one.a, sum.g += one.g * one.a, sum.b += one.b * one.a, sum.a += one.a;
            }
            if (sum.a > 0) sum.r /= sum.a, sum.g /= sum.a, sum.b /= sum.a;
            pixels.push_back(sum.with_alpha(sum.a / (FINE * FINE)));
        }
    // The colours go on a little under what is clear, so that no rim shows where the picture is drawn smaller.
    for (int round = 0; round < 6; ++round) {
        // Each round reads from a copy and so goes on by one pixel. Reading what it has just
        // written would smear colours along a whole row at once.
        const std::vector<Colour> was = pixels;
        const auto clear = [&](const Colour& pixel) { return pixel.a == 0 && pixel.r + pixel.g + pixel.b == 0; };
        for (int y = 0; y < _height; ++y)
            for (int x = 0; x < _width; ++x) {
                Colour& pixel = pixels[static_cast<std::size_t>(y * _width + x)];
                if (!clear(pixel)) continue;
                for (const auto& [dx, dy] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
                    if (x + dx < 0 || x + dx >= _width || y + dy < 0 || y + dy >= _height) continue;
                    const Colour& beside = was[static_cast<std::size_t>((y + dy) * _width + x + dx)];
                    // The colour is taken over with an alpha of 0, so the picture looks the same
                    // at its full size.
                    if (!clear(beside)) pixel = beside.with_alpha(0);
                }
            }
    }
    Picture picture(_width, _height);
    for (int y = 0; y < _height; ++y)
        for (int x = 0; x < _width; ++x) picture.set_colour(x, y, pixels[static_cast<std::size_t>(y * _width + x)]);
    return picture;
}
