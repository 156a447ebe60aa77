/*
 * Paints square pictures that repeat without a seam. Places run from 0 to 1 over the canvas, and
 * noise, Stones and Canvas all wrap around at its sides. A canvas starts in one colour; shade
 * recolours all of it, while stroke and dab go through _lay, which mixes a mark into what is
 * there, so later marks cover earlier ones. finish then averages the fine pixels into a smaller
 * picture and leaves the canvas as it was. Chance comes from seeds, so the same calls give the
 * same picture.
 */
#include "painting/canvas.h"

#include <algorithm>
#include <cmath>

namespace {

// Flat at 0 and at 1, so that neighbouring cells of the noise meet without a crease.
float soft(float t) { return t * t * (3 - 2 * t); }
float covered(float share) { return std::clamp(share, 0.0f, 1.0f); }
// In C++ the rest of a negative number is negative: −1 % 8 is −1, and adding 8 before the second %
// makes it 7.
int wrapped(int at, int size) { return (at % size + size) % size; }

}  // namespace

// Adds up grids of chance values, each twice as fine and half as strong as the one before. Four
// lumps and three octaves give grids of 4, 8 and 16 with strengths 1, 0.5 and 0.25; dividing by
// their sum, 1.75, keeps the result within the range of the values. It needs at least one octave,
// or it would divide by zero.
Field noise(int lumps, int octaves, std::uint64_t seed) {
    struct Octave {
        int size;
        std::vector<float> lattice;
    };
    std::vector<Octave> all;
    Random random(seed);
    for (int i = 0; i < octaves; ++i, lumps *= 2) {
        Octave octave{lumps, std::vector<float>(static_cast<std::size_t>(lumps * lumps))};
        for (float& value : octave.lattice) value = static_cast<float>(random.real());
        all.push_back(std::move(octave));
    }
    // The grids are copied into the returned function, which can thus outlive this call.
    return [all](const glm::vec2& place) {
        float sum = 0, strength = 1, whole = 0;
        for (const Octave& octave : all) {
            const glm::vec2 at = place * static_cast<float>(octave.size), low = glm::floor(at);
            const auto value = [&](int dx, int dy) {
                // Wrapping the corners lets the last lump of a row blend into the first, which is
                // what hides the seam.
                const int x = wrapped(static_cast<int>(low.x) + dx, octave.size),
                          y = wrapped(static_cast<int>(low.y) + dy, octave.size);
                return octave.lattice[static_cast<std::size_t>(y * octave.size + x)];
            };
            const float x = soft(at.x - low.x), y = soft(at.y - low.y);
            sum += strength * glm::mix(glm::mix(value(0, 0), value(1, 0), x), glm::mix(value(0, 1), value(1, 1), x), y);
            whole += strength;
            strength /= 2;
        }
        return sum / whole;
    };
}

Stones::Stones(int along_side, float disorder, std::uint64_t seed) : _side(along_side) {
    Random random(seed);
    for (int y = 0; y < _side; ++y)
        for (int x = 0; x < _side; ++x) {
            // Rows are set off against each other, like a laid pavement.
            const glm::vec2 cell(static_cast<float>(x) + (y % 2 ? 0.5f : 0.0f), y);
            const glm::vec2 off(random.real(-1, 1), random.real(-1, 1));
            // A disorder of 0 leaves the stones in their grid, and 1 moves them by up to half a
            // cell. A middle may come to lie beyond 1; at() takes care of that by wrapping.
            _middles.push_back((cell + 0.5f + off * 0.5f * disorder) / static_cast<float>(_side));
        }
}

// Goes through all stones for the nearest and the second nearest, since the joint lies between
// these two. It needs at least two stones.
Stones::At Stones::at(const glm::vec2& place) const {
    float nearest = 9, second = 9;
    At found;
    glm::vec2 second_off(0);
    for (std::size_t i = 0; i < _middles.size(); ++i) {
        glm::vec2 off = place - _middles[i];
        // Takes the nearest repetition of the stone: 0.95 − 0.05 is 0.9 apart, but −0.1 over the
        // edge.
        off -= glm::round(off);
        const float away = glm::length(off);
        if (away < nearest) {
            // The former nearest has to be handed down to second before it is overwritten.
            second = nearest, second_off = found.off;
            nearest = away, found.off = off, found.stone = static_cast<int>(i);
        } else if (away < second) {
            second = away, second_off = off;
        }
    }
    // To the line halfway between the two middles.
    const glm::vec2 across = found.off - second_off;
    // With middles at 0 and 0.2 and the place at 0.05, the offs are 0.05 and −0.15, and the result
    // is 0.05: as far as it is to the line at 0.1. The lower bound avoids a division by zero where
    // two middles coincide.
    found.joint = glm::dot((found.off + second_off) * -0.5f, across / std::max(glm::length(across), 1e-5f));
    return found;
}

Canvas::Canvas(const Colour& ground, std::uint64_t seed) : chance(seed), _pixels(SIZE * SIZE, ground) {}

void Canvas::shade(const std::function<Colour(const glm::vec2&, const Colour&)>& how) {
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x) {
            Colour& pixel = _pixels[static_cast<std::size_t>(y * SIZE + x)];
            pixel = how((glm::vec2(x, y) + 0.5f) / static_cast<float>(SIZE), pixel);
        }
}

template <class Cover>
void Canvas::_lay(const glm::vec2& low, const glm::vec2& high, const Colour& colour, const Cover& cover) {
    // The box is not wrapped, so cover sees a mark that crosses a side in one piece. Only the
    // pixel it lands on is wrapped: column −1 is painted at SIZE − 1. A box wider than the canvas
    // would paint some pixels twice.
    const glm::ivec2 from = glm::floor(low * static_cast<float>(SIZE)), to = glm::ceil(high * static_cast<float>(SIZE));
    for (int y = from.y; y <= to.y; ++y)
        for (int x = from.x; x <= to.x; ++x) {
            const float share = covered(cover((glm::vec2(x, y) + 0.5f) / static_cast<float>(SIZE))) * colour.a;
            if (share <= 0) continue;
            Colour& pixel = _pixels[static_cast<std::size_t>(wrapped(y, SIZE) * SIZE + wrapped(x, SIZE))];
            pixel = pixel.mixed(colour.with_alpha(pixel.a), share);
        }
}

// `along` must not be zero, as the way is found by dividing by its length.
void Canvas::stroke(const glm::vec2& from, const glm::vec2& along, float width, float bend, const Colour& colour) {
    const float length = glm::length(along);
    const glm::vec2 way = along / length, side(-way.y, way.x);
    const float reach = width + std::abs(bend);
    const glm::vec2 end = from + along;
    _lay(glm::min(from, end) - reach, glm::max(from, end) + reach, colour, [&](const glm::vec2& at) {
        const float t = glm::dot(at - from, way) / length;
        if (t < 0 || t > 1) return 0.0f;
        // The bend grows with the square of t: a quarter of it at the middle and all of it at the
        // tip.
        const float off = std::abs(glm::dot(at - from, side) - bend * t * t);
        // Starts at about half its width, is full a little before the middle and runs out to a
        // point.
        const float half = width * 0.5f * std::pow(std::sin(glm::pi<float>() * (0.12f + 0.88f * t)), 0.7f);
        // Half covered at the rim and full one pixel further in, which smooths the edge.
        return (half - off) * SIZE * 0.5f + 0.5f;
    });
}

void Canvas::dab(const glm::vec2& at, const glm::vec2& radii, float turn, const Colour& colour, float hard) {
    const float reach = std::max(radii.x, radii.y);
    const glm::vec2 way(std::cos(turn), std::sin(turn)), side(-way.y, way.x);
    _lay(at - reach, at + reach, colour, [&](const glm::vec2& place) {
        const glm::vec2 off = place - at;
        const float away = glm::length(glm::vec2(glm::dot(off, way), glm::dot(off, side)) / radii);
        // Full up to `hard` of the way out, then fading to the rim: with 0.75, a place at 0.9 is
        // covered by 0.1 / 0.25 = 0.4. The lower bound keeps a hardness of 1 from dividing by
        // zero.
        return (1 - away) / std::max(1 - hard, 0.02f);
    });
}

// `size` has to divide SIZE evenly and not exceed it, as each pixel is the mean of a whole square
// of step × step. The result is opaque, whatever the canvas held.
Picture Canvas::finish(int size) const {
    Picture picture(size, size);
    const int step = SIZE / size;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            glm::vec3 sum(0);
            for (int dy = 0; dy < step; ++dy)
                for (int dx = 0; dx < step; ++dx) {
                    const Colour& pixel = _pixels[static_cast<std::size_t>((y * step + dy) * SIZE + x * step + dx)];
                    sum += glm::vec3(pixel.r, pixel.g, pixel.b);
                }
            sum /= static_cast<float>(step * step);
            picture.set_colour(x, y, {sum.r, sum.g, sum.b, 1});
        }
    return picture;
}

// Below zero it goes towards black, so one number serves for light and shade.
Colour lighter(const Colour& colour, float by) {
    return by > 0 ? colour.mixed({1, 1, 1, colour.a}, by) : colour.mixed({0, 0, 0, colour.a}, -by);
}

// By 0.1, red gains 0.1, green 0.035, and blue loses 0.1, each kept within 0 and 1.
Colour warmer(const Colour& colour, float by) {
    return {covered(colour.r + by), covered(colour.g + by * 0.35f), covered(colour.b - by), colour.a};
}
