/*
 * Makes repeatable noise from hashed lattice points, and paints a full turn of view by asking a
 * callback for the colour in each direction. The layered kinds of noise share one summing loop,
 * which adds ever smaller and weaker copies of a base noise and fades out those finer than the
 * caller can show. The painter deals rows out to threads and waits for them, so the callback must
 * bear being called from several threads at once. It is also given the angle between columns, from
 * which it can work out how fine its detail should be.
 */
#include "painting/panorama.h"

#include <algorithm>
#include <cmath>
#include <thread>
#include <vector>

namespace {

std::uint32_t mixed(std::uint32_t x, std::uint32_t y, std::uint32_t seed) {
    std::uint32_t hash = x * 0x9e3779b1u ^ y * 0x85ebca77u ^ seed * 0xc2b2ae3du;
    // Multiplying carries changes towards the high bits only, so the shifts bring them back down
    // to the low bits that pull and heap read.
    hash = (hash ^ (hash >> 15)) * 0x2c1b3c6du;
    hash = (hash ^ (hash >> 12)) * 0x297a2d39u;
    return hash ^ (hash >> 15);
}

// The slope at a corner of the lattice, times the way from there.
float pull(int x, int y, const glm::vec2& off, std::uint32_t seed) {
    // Built once, on the first call, and the language makes that safe between threads. The mask of
    // 63 below relies on there being 64 slopes.
    static const auto slopes = [] {
        std::vector<glm::vec2> all(64);
        for (std::size_t i = 0; i < all.size(); ++i) {
            const float turn = 2 * PI * static_cast<float>(i) / 64;
            all[i] = {std::cos(turn), std::sin(turn)};
        }
        return all;
    }();
    return glm::dot(slopes[mixed(static_cast<std::uint32_t>(x), static_cast<std::uint32_t>(y), seed) & 63], off);
}

// Single-layer rough is 0 at whole-number points, and without this shift (0, 0) would stay such a
// point in every octave.
constexpr glm::vec2 OFF_LATTICE{5.37f, 9.13f};  // no place is in the lattice of all octaves

template <class Shape>
float octaves_of(glm::vec2 at, int octaves, float finest, std::uint32_t seed, const Shape& shape) {
    float sum = 0, strength = 1, whole = 0, length = 1;
    for (int i = 0; i < octaves; ++i) {
        // Full strength from twice the finest length, nothing at that length or below. With finest
        // 0.2, lengths 1 and 0.5 count fully, 0.25 counts a quarter, and 0.125 ends the loop.
        const float seen = std::clamp(length / std::max(finest, 1e-6f) - 1, 0.0f, 1.0f);
        if (seen <= 0) break;
        sum += strength * seen * shape(at, seed + static_cast<std::uint32_t>(i));
        whole += strength;
        strength *= 0.5f;
        length *= 0.5f;
        // Turns the place by about 37 degrees and doubles it, in step with the halved length, so
        // the lattices do not line up.
        at = glm::mat2(1.6f, 1.2f, -1.2f, 1.6f) * at + OFF_LATTICE;
    }
    // With no octave added this gives 0 instead of dividing by zero.
    return sum / std::max(whole, 1.0f);
}

// How high the nearest of many round heads stands there; where two meet there is a soft crease.
float heap(const glm::vec2& at, std::uint32_t seed) {
    constexpr float SHARP = 9;
    const glm::vec2 low = glm::floor(at);
    float all = 0;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            const glm::vec2 corner = low + glm::vec2(x, y);
            // Goes through int because turning a negative float straight into an unsigned number
            // is undefined.
            const std::uint32_t own = mixed(static_cast<std::uint32_t>(static_cast<int>(corner.x)),
                                            static_cast<std::uint32_t>(static_cast<int>(corner.y)), seed);
            const glm::vec2 head = corner + 0.1f + 0.8f * glm::vec2(own & 0xffff, own >> 16) / 65535.0f;
            const glm::vec2 off = at - head;
            all += std::exp(-SHARP * glm::dot(off, off));
        }
    // A smooth maximum: one head alone at distance 0.5 gives about 1 - 0.25 = 0.75. The small term
    // keeps the logarithm finite far from any head.
    return std::max(1 + std::log(all + 1e-6f) / SHARP, 0.0f);
}

}  // namespace

float rough(const glm::vec2& at, std::uint32_t seed) {
    const glm::vec2 low = glm::floor(at), off = at - low;
    const int x = static_cast<int>(low.x), y = static_cast<int>(low.y);
    // This curve is flat at 0 and 1, so neighbouring cells meet without a visible seam.
    const glm::vec2 share = off * off * off * (off * (off * 6.0f - 15.0f) + 10.0f);
    const float near = glm::mix(pull(x, y, off, seed), pull(x + 1, y, off - glm::vec2(1, 0), seed), share.x);
    const float far =
        glm::mix(pull(x, y + 1, off - glm::vec2(0, 1), seed), pull(x + 1, y + 1, off - 1.0f, seed), share.x);
    return 1.5f * glm::mix(near, far, share.y);
}

float rough(glm::vec2 at, int octaves, float finest, std::uint32_t seed) {
    // The lambda picks the single-layer overload, which a bare name could not do here.
    return octaves_of(at, octaves, finest, seed,
                      [](const glm::vec2& place, std::uint32_t own) { return rough(place, own); });
}

float lumpy(glm::vec2 at, int octaves, float finest, std::uint32_t seed) {
    return octaves_of(at, octaves, finest, seed,
                      [](const glm::vec2& place, std::uint32_t own) { return std::abs(rough(place, own)); });
}

float heaped(glm::vec2 at, int octaves, float finest, std::uint32_t seed) {
    return octaves_of(at, octaves, finest, seed, heap);
}

Picture paint_panorama(int width, float top_deg, float bottom_deg, const Seen& seen) {
    // Keeps the angle per pixel equal both ways: width 3600 from 60 to -30 degrees gives 900 rows.
    // The top must be the larger angle.
    const int height = static_cast<int>(std::lround(static_cast<float>(width) * (top_deg - bottom_deg) / 360));
    const float apart = 2 * PI / static_cast<float>(width);
    Picture picture(width, height);
    const auto paint_rows = [&](int from, int step) {
        for (int y = from; y < height; y += step) {
            const float share = (static_cast<float>(y) + 0.5f) / static_cast<float>(height);
            const float above = glm::radians(glm::mix(top_deg, bottom_deg, share));
            for (int x = 0; x < width; ++x) {
                // The middle of the picture looks along -z, and +x lies a quarter turn to its
                // right.
                const float bearing = 2 * PI * ((static_cast<float>(x) + 0.5f) / static_cast<float>(width) - 0.5f);
                const glm::vec3 way(std::sin(bearing) * std::cos(above), std::sin(above),
                                    -std::cos(bearing) * std::cos(above));
                const glm::vec3 colour = glm::clamp(seen(way, apart), 0.0f, 1.0f);
                picture.set_colour(x, y, {colour.r, colour.g, colour.b, 1});
            }
        }
    };
    const int hands = static_cast<int>(std::max(std::thread::hardware_concurrency(), 1u));
    std::vector<std::thread> all;
    for (int i = 0; i < hands; ++i) all.emplace_back(paint_rows, i, hands);
    // The threads use this function's locals by reference, so they must end before it returns.
    for (std::thread& hand : all) hand.join();
    return picture;
}
