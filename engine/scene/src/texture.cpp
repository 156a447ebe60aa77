/*
 * Holds a texture's picture together with a record of what changed, and makes gradients and noise
 * at run time. set_picture replaces the whole and raises _version, while change copies a part in
 * and widens _changed, which take_changed hands over and empties. _edits rises with both. The
 * gradients take their colours from colour_at and return plain pictures.
 */
#include "scene/texture.h"

#include <algorithm>
#include <cmath>

#include "core/files.h"
#include "core/random.h"

Texture::Texture(Picture picture, Sampling how, Edge at_edge) : sampling(how), edge(at_edge) {
    set_picture(std::move(picture));
}

std::shared_ptr<Texture> Texture::load(std::string_view path, Sampling sampling, Edge edge) {
    const auto file = GameFiles::read(path);
    // A file that is missing or can't be read as a picture ends in a null pointer.
    auto picture = file ? Picture::read(*file) : std::nullopt;
    return picture ? make(std::move(*picture), sampling, edge) : nullptr;
}

const std::shared_ptr<Texture>& Texture::white() {
    static const std::shared_ptr<Texture> white = make(Picture(1, 1, {}), Sampling::NEAREST, Edge::REPEAT);
    return white;
}

void Texture::set_picture(Picture picture) {
    _picture = std::move(picture);
    _width = _picture.width();
    _height = _picture.height();
    // A pending part belonged to the old picture, whose size may have been another.
    _changed = {};
    ++_version;
    ++_edits;
}

void Texture::set_drawn_size(int width, int height) {
    _width = width;
    _height = height;
}

void Texture::change(const Picture& part, int x, int y) {
    _picture.copy(part, x, y);
    ++_edits;
    // The part is clipped to the texture: one 10 wide at x -4 marks columns 0 to 5. One wholly
    // outside marks nothing, though _edits has risen.
    const int left = std::max(x, 0), top = std::max(y, 0);
    const int right = std::min(x + part.width(), _width), bottom = std::min(y + part.height(), _height);
    if (right <= left || bottom <= top) return;
    if (_changed.empty()) {
        _changed = {left, top, right - left, bottom - top};
        return;
    }
    // One rectangle covers old and new changes, with whatever lies between: columns 0 to 1 and 8
    // to 9 give a width of 10.
    const int from_x = std::min(left, _changed.x), from_y = std::min(top, _changed.y);
    _changed = {from_x, from_y, std::max(right, _changed.x + _changed.width) - from_x,
                std::max(bottom, _changed.y + _changed.height) - from_y};
}

PixelRect Texture::take_changed() const { return std::exchange(_changed, {}); }

// --- Pictures made at run time ---

Colour colour_at(const std::vector<ColourStop>& stops, float at) {
    if (stops.empty()) return {};
    // The stops have to be sorted by `at`. Before the first and after the last, the colour stays
    // that of the end.
    if (at <= stops.front().at) return stops.front().colour;
    for (std::size_t i = 1; i < stops.size(); ++i) {
        const ColourStop &from = stops[i - 1], &to = stops[i];
        // `at` is already known to lie beyond `from`, so the divisor is above 0 even when two
        // stops share a place; those make a hard edge. Between stops at 0.2 and 0.6, 0.3 mixes in
        // a quarter of the second.
        if (at <= to.at) return from.colour.mixed(to.colour, (at - from.at) / (to.at - from.at));
    }
    return stops.back().colour;
}

Picture linear_gradient(int width, int height, const std::vector<ColourStop>& stops, bool upright) {
    Picture made(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Measured at the middle of a pixel: a width of 4 gives 0.125, 0.375, 0.625 and 0.875.
            const float at = upright ? (static_cast<float>(y) + 0.5f) / static_cast<float>(height)
                                     : (static_cast<float>(x) + 0.5f) / static_cast<float>(width);
            made.set_colour(x, y, colour_at(stops, at));
        }
    return made;
}

Picture radial_gradient(int width, int height, const std::vector<ColourStop>& stops) {
    Picture made(width, height);
    const float half_width = static_cast<float>(width) / 2, half_height = static_cast<float>(height) / 2;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // The distance is 0 in the middle and 1 at the middle of an edge. Corners come near
            // 1.41, so stops beyond 1 still show there.
            const float dx = (static_cast<float>(x) + 0.5f) / half_width - 1;
            const float dy = (static_cast<float>(y) + 0.5f) / half_height - 1;
            made.set_colour(x, y, colour_at(stops, std::sqrt(dx * dx + dy * dy)));
        }
    return made;
}

Picture seamless_noise(int size, int cells, int octaves, std::uint64_t seed) {
    std::vector<float> sum(static_cast<std::size_t>(size) * static_cast<std::size_t>(size));
    Random random(seed);
    float strength = 1, all = 0;
    // Each octave has twice the cells at half the strength, until cells would be smaller than
    // pixels: size 64 with 16 cells takes at most three octaves, of 16, 32 and 64.
    for (int octave = 0; octave < octaves && cells <= size; ++octave, cells *= 2, strength /= 2) {
        std::vector<float> lattice(static_cast<std::size_t>(cells) * static_cast<std::size_t>(cells));
        for (float& value : lattice) value = static_cast<float>(random.real());
        const auto at = [&](int x, int y) {
            // The remainder wraps the last cell round to the first column and row, which makes the
            // edges meet.
            return lattice[static_cast<std::size_t>(y % cells) * static_cast<std::size_t>(cells) +
                           static_cast<std::size_t>(x % cells)];
        };
        // Its slope is 0 at both ends, so no creases show along the lattice.
        const auto soft = [](float t) { return t * t * (3 - 2 * t); };
        for (int y = 0; y < size; ++y) {
            for (int x = 0; x < size; ++x) {
                const float fx = static_cast<float>(x * cells) / static_cast<float>(size);
                const float fy = static_cast<float>(y * cells) / static_cast<float>(size);
                const int ix = static_cast<int>(fx), iy = static_cast<int>(fy);
                const float sx = soft(fx - static_cast<float>(ix)), sy = soft(fy - static_cast<float>(iy));
                const float top = at(ix, iy) + (at(ix + 1, iy) - at(ix, iy)) * sx;
                const float bottom = at(ix, iy + 1) + (at(ix + 1, iy + 1) - at(ix, iy + 1)) * sx;
                sum[static_cast<std::size_t>(y) * static_cast<std::size_t>(size) + static_cast<std::size_t>(x)] +=
                    (top + (bottom - top) * sy) * strength;
            }
        }
        all += strength;
    }
    Picture made(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // Dividing by the summed strengths, 1.75 after three octaves, brings the grey back to
            // the range of the random numbers.
            const float grey =
                sum[static_cast<std::size_t>(y) * static_cast<std::size_t>(size) + static_cast<std::size_t>(x)] / all;
            made.set_colour(x, y, {grey, grey, grey, 1});
        }
    return made;
}
