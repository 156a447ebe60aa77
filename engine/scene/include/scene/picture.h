// Pictures in memory: 8 bits each of red, green, blue and straight alpha, the top row first.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/colour.h"

struct PixelRect {
    int x = 0, y = 0, width = 0, height = 0;
    bool empty() const { return width <= 0 || height <= 0; }
    friend bool operator==(const PixelRect&, const PixelRect&) = default;
};

class Picture {
public:
    using Pixel = std::array<std::uint8_t, 4>;

    Picture() = default;
    Picture(int width, int height, const Colour& fill = {0, 0, 0, 0});
    // The bytes as they stand, row by row; nothing when their number does not fit.
    static std::optional<Picture> from_bytes(int width, int height, std::vector<std::uint8_t> bytes);
    static std::optional<Picture> read(std::string_view file);  // PNG or JPEG

    std::string to_png() const;
    std::string to_jpeg(float quality = 0.95f) const;  // without alpha

    int width() const { return _width; }
    int height() const { return _height; }
    bool empty() const { return _width == 0; }
    const std::vector<std::uint8_t>& bytes() const { return _bytes; }
    std::vector<std::uint8_t>& bytes() { return _bytes; }

    // Outside the picture everything is clear, and writing does nothing.
    Pixel pixel(int x, int y) const;
    void set_pixel(int x, int y, const Pixel& pixel);
    Colour colour(int x, int y) const;
    void set_colour(int x, int y, const Colour& colour);
    void fill(const Colour& colour, const PixelRect& where);

    Picture part(const PixelRect& which) const;
    void copy(const Picture& from, int x, int y);                    // as it is, alpha too
    void blend(const Picture& over, int x, int y, float alpha = 1);  // laid over

    Picture resized(int width, int height) const;         // by a Lanczos filter
    PixelRect drawn(std::uint8_t above_alpha = 0) const;  // the smallest part that holds all that is not clear

    // 1 changes nothing.
    void adjust(float brightness, float contrast, float saturation);

    friend bool operator==(const Picture&, const Picture&) = default;

private:
    std::size_t _place(int x, int y) const;

    int _width = 0;
    int _height = 0;
    std::vector<std::uint8_t> _bytes;
};
