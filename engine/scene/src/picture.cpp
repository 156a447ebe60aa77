/*
 * Holds a picture as rows of four bytes per pixel (red, green, blue, alpha, with the colours not
 * multiplied by alpha) and reads, writes and edits it. The stb code is compiled into this unit as
 * static functions and works on memory, not on files. Drawing goes through pixel() and
 * set_pixel(), which check the bounds, while adjust() walks the bytes directly. An empty picture
 * has no bytes, and the loops then do nothing.
 */
#include "scene/picture.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#if defined(__clang__)
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#endif
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#if defined(__clang__)
#pragma clang diagnostic pop
#endif

#include <algorithm>
#include <cmath>

namespace {

// At this limit a square picture takes 16384 * 16384 * 4 = 1073741824 bytes, which a 32-bit size
// can still hold.
constexpr int LARGEST_SIDE = 16384;

// Clamps first, because sums and filters may leave the range 0 to 1, then rounds to the nearest:
// 0.5 becomes 127.5 and so 128.
std::uint8_t to_byte(float value) {
    return static_cast<std::uint8_t>(std::lround(std::clamp(value, 0.0f, 1.0f) * 255));
}

Picture::Pixel to_pixel(const Colour& colour) {
    return {to_byte(colour.r), to_byte(colour.g), to_byte(colour.b), to_byte(colour.a)};
}

// Which pixels of one side make one pixel of the other, and by how much.
struct Shares {
    int first;
    std::vector<float> weights;
};

// Works out, for each pixel of the new side, which old pixels it draws on and their shares. Places
// are measured between pixel centres: from 4 to 2 the step is 2, so new pixel 0 lies at 0.5 * 2 -
// 0.5 = 0.5, halfway between old pixels 0 and 1. When shrinking, the filter widens by the step,
// here to 6 each way, and is then cut to the old pixels 0 to 3.
std::vector<Shares> lanczos(int from, int to) {
    constexpr float REACH = 3;
    const auto weight = [](float x) {
        x = std::abs(x);
        if (x >= REACH) return 0.0f;
        // The formula below would be 0 / 0 at the centre, where its limit is 1.
        if (x < 1e-5f) return 1.0f;
        const float a = x * 3.14159265f;
        return REACH * std::sin(a) * std::sin(a / REACH) / (a * a);
    };
    const float step = static_cast<float>(from) / static_cast<float>(to);
    const float wide = std::max(step, 1.0f);  // smaller pictures mix all pixels below
    std::vector<Shares> all(static_cast<std::size_t>(to));
    for (int i = 0; i < to; ++i) {
        const float centre = (static_cast<float>(i) + 0.5f) * step - 0.5f;
        const int first = std::max(static_cast<int>(std::ceil(centre - REACH * wide)), 0);
        const int last = std::min(static_cast<int>(std::floor(centre + REACH * wide)), from - 1);
        Shares& shares = all[static_cast<std::size_t>(i)];
        shares.first = first;
        float sum = 0;
        for (int j = first; j <= last; ++j) {
            shares.weights.push_back(weight((static_cast<float>(j) - centre) / wide));
            sum += shares.weights.back();
        }
        // Makes the shares add up to 1, so that an even area keeps its value, also at the edges
        // where part of the filter is cut off.
        for (float& share : shares.weights) share /= sum;
    }
    return all;
}

// The stb writers may call this several times for one file, so each piece is added at the end.
void append(void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<const char*>(data), static_cast<std::size_t>(size));
}

}  // namespace

Picture::Picture(int width, int height, const Colour& fill) {
    if (width <= 0 || height <= 0) return;
    _width = width;
    _height = height;
    _bytes.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    // The resize has already zeroed the bytes, so clear black needs no pass of its own.
    if (fill != Colour{0, 0, 0, 0}) this->fill(fill, {0, 0, width, height});
}

std::optional<Picture> Picture::from_bytes(int width, int height, std::vector<std::uint8_t> bytes) {
    if (width <= 0 || height <= 0 || width > LARGEST_SIDE || height > LARGEST_SIDE) return std::nullopt;
    // The bytes must fit the size exactly: 2 by 3 pixels need 24.
    if (bytes.size() != static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4) return std::nullopt;
    Picture picture;
    picture._width = width;
    picture._height = height;
    picture._bytes = std::move(bytes);
    return picture;
}

std::optional<Picture> Picture::read(std::string_view file) {
    const auto* const data = reinterpret_cast<const stbi_uc*>(file.data());
    int width = 0, height = 0, channels = 0;
    // stb takes the length as an int, so a longer file cannot be passed on.
    if (file.size() > 0x7fffffff) return std::nullopt;
    const int size = static_cast<int>(file.size());
    // Reads only the header, so that an oversized picture is refused before memory is spent on
    // decoding it.
    if (!stbi_info_from_memory(data, size, &width, &height, &channels)) return std::nullopt;
    if (width > LARGEST_SIDE || height > LARGEST_SIDE) return std::nullopt;
    // The 4 asks for four channels whatever the file has, to match the layout of _bytes.
    stbi_uc* const pixels = stbi_load_from_memory(data, size, &width, &height, &channels, 4);
    if (!pixels) return std::nullopt;
    std::vector<std::uint8_t> bytes(pixels,
                                    pixels + static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    stbi_image_free(pixels);
    return from_bytes(width, height, std::move(bytes));
}

std::string Picture::to_png() const {
    std::string file;
    if (!empty()) stbi_write_png_to_func(append, &file, _width, _height, 4, _bytes.data(), _width * 4);
    return file;
}

std::string Picture::to_jpeg(float quality) const {
    std::string file;
    // Turns 0.01 to 1 into the 1 to 100 that stb expects. The alpha is lost, since JPEG has none.
    const int percent = static_cast<int>(std::lround(std::clamp(quality, 0.01f, 1.0f) * 100));
    if (!empty()) stbi_write_jpg_to_func(append, &file, _width, _height, 4, _bytes.data(), percent);
    return file;
}

// Checks nothing, so callers must test the bounds first. The casts come before the product to keep
// it from overflowing an int.
std::size_t Picture::_place(int x, int y) const {
    return (static_cast<std::size_t>(y) * static_cast<std::size_t>(_width) + static_cast<std::size_t>(x)) * 4;
}

// Outside the picture this reads clear black, and set_pixel() ignores the write, so callers may
// run over the edge.
Picture::Pixel Picture::pixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= _width || y >= _height) return {0, 0, 0, 0};
    const std::uint8_t* const at = &_bytes[_place(x, y)];
    return {at[0], at[1], at[2], at[3]};
}

void Picture::set_pixel(int x, int y, const Pixel& pixel) {
    if (x < 0 || y < 0 || x >= _width || y >= _height) return;
    std::copy(pixel.begin(), pixel.end(), &_bytes[_place(x, y)]);
}

Colour Picture::colour(int x, int y) const {
    const Pixel at = pixel(x, y);
    return {static_cast<float>(at[0]) / 255, static_cast<float>(at[1]) / 255, static_cast<float>(at[2]) / 255,
            static_cast<float>(at[3]) / 255};
}

void Picture::set_colour(int x, int y, const Colour& colour) { set_pixel(x, y, to_pixel(colour)); }

void Picture::fill(const Colour& colour, const PixelRect& where) {
    const Pixel pixel = to_pixel(colour);
    const int left = std::max(where.x, 0), right = std::min(where.x + where.width, _width);
    for (int y = std::max(where.y, 0); y < std::min(where.y + where.height, _height); ++y)
        for (int x = left; x < right; ++x) set_pixel(x, y, pixel);
}

// Copies with the offset turned round, and what lies outside stays clear. Four columns from x = 2
// of a picture 5 wide take old columns 2 to 4 into 0 to 2 and leave column 3 clear.
Picture Picture::part(const PixelRect& which) const {
    Picture cut(which.width, which.height);
    cut.copy(*this, -which.x, -which.y);
    return cut;
}

void Picture::copy(const Picture& from, int x, int y) {
    for (int row = std::max(0, -y); row < std::min(from._height, _height - y); ++row)
        for (int column = std::max(0, -x); column < std::min(from._width, _width - x); ++column)
            set_pixel(x + column, y + row, from.pixel(column, row));
}

void Picture::blend(const Picture& over, int x, int y, float alpha) {
    for (int row = std::max(0, -y); row < std::min(over._height, _height - y); ++row) {
        for (int column = std::max(0, -x); column < std::min(over._width, _width - x); ++column) {
            Colour top = over.colour(column, row);
            top.a *= alpha;
            // Skipping here also keeps the division by `all` from being 0 / 0 where both pixels
            // are clear.
            if (top.a <= 0) continue;
            const Colour below = colour(x + column, y + row);
            // Alpha of the two layers together. The upper colour counts by its part of it: half
            // clear over half clear gives 0.5 + 0.5 * 0.5 = 0.75, so the upper one has 0.5 / 0.75,
            // or two thirds.
            const float all = top.a + below.a * (1 - top.a);
            set_colour(x + column, y + row, below.mixed(top, top.a / all).with_alpha(all));
        }
    }
}

// Filters in two passes, first along the rows into `wide`, which has the new width but the old
// height, then down the columns. That costs far less than weighing a whole block of old pixels for
// each new one.
Picture Picture::resized(int width, int height) const {
    if (empty() || width <= 0 || height <= 0) return {};
    if (width == _width && height == _height) return *this;
    // With the colours weighted by their alpha, so that clear pixels lend none.
    const auto columns = lanczos(_width, width), rows = lanczos(_height, height);
    const std::size_t across = static_cast<std::size_t>(width);
    std::vector<float> wide(across * static_cast<std::size_t>(_height) * 4);
    for (int y = 0; y < _height; ++y) {
        for (std::size_t x = 0; x < across; ++x) {
            float* const sum = &wide[(static_cast<std::size_t>(y) * across + x) * 4];
            for (std::size_t i = 0; i < columns[x].weights.size(); ++i) {
                const Pixel from = pixel(columns[x].first + static_cast<int>(i), y);
                const float weight = columns[x].weights[i], alpha = weight * static_cast<float>(from[3]) / 255;
                for (std::size_t c = 0; c < 3; ++c) sum[c] += static_cast<float>(from[c]) * alpha;
                sum[3] += static_cast<float>(from[3]) * weight;
            }
        }
    }
    Picture made(width, height);
    for (int y = 0; y < height; ++y) {
        const Shares& shares = rows[static_cast<std::size_t>(y)];
        for (std::size_t x = 0; x < across; ++x) {
            float sum[4] = {0, 0, 0, 0};
            for (std::size_t i = 0; i < shares.weights.size(); ++i) {
                const float* const from = &wide[((static_cast<std::size_t>(shares.first) + i) * across + x) * 4];
                for (int c = 0; c < 4; ++c) sum[c] += from[c] * shares.weights[i];
            }
            const float alpha = sum[3] / 255;  // above 1 where the filter overshoots, as the colours do
            if (alpha <= 0) continue;
            // Divides the alpha back out. An opaque 200 and a clear pixel at equal shares sum to
            // 100 with alpha 0.5, which gives 200 again and not a darkened 100.
            made.set_colour(static_cast<int>(x), y,
                            {sum[0] / 255 / alpha, sum[1] / 255 / alpha, sum[2] / 255 / alpha, alpha});
        }
    }
    return made;
}

// Finds the smallest rectangle around the pixels whose alpha is above the limit. The edges start
// inside out, so `right` is still -1 if there are none, and the result is then a default
// PixelRect.
PixelRect Picture::drawn(std::uint8_t above_alpha) const {
    int left = _width, top = _height, right = -1, bottom = -1;
    for (int y = 0; y < _height; ++y) {
        for (int x = 0; x < _width; ++x) {
            if (pixel(x, y)[3] <= above_alpha) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = y;
        }
    }
    return right < 0 ? PixelRect{} : PixelRect{left, top, right - left + 1, bottom - top + 1};
}

// Scales by brightness, stretches around middle grey, then moves each channel away from or towards
// the mean of the three. Values are clamped only at the end, so a step may pass through values out
// of range. With contrast 0.5 alone, 204 (0.8) becomes 0.65 and so 166. Alpha is left as it is.
void Picture::adjust(float brightness, float contrast, float saturation) {
    for (std::size_t i = 0; i + 3 < _bytes.size(); i += 4) {
        float channels[3];
        float grey = 0;
        for (std::size_t c = 0; c < 3; ++c) {
            channels[c] = 0.5f + (static_cast<float>(_bytes[i + c]) / 255 * brightness - 0.5f) * contrast;
            grey += channels[c] / 3;
        }
        for (std::size_t c = 0; c < 3; ++c) _bytes[i + c] = to_byte(grey + (channels[c] - grey) * saturation);
    }
}
