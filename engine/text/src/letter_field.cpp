/*
 * Draws letters as distance fields into one shared sheet, each once for all sizes. A letter is
 * painted at twice the sheet's scale, turned into signed distances and averaged down into the
 * alpha channel. Letters fill rows from left to right and from top to bottom. When the sheet is
 * full it is emptied and the version rises, after which places taken earlier no longer hold.
 */
#include "letter_field.h"

#include <algorithm>

#include "face.h"
#include "grown.h"

namespace {
constexpr int FIRST_FIELD = 512;
constexpr int LARGEST_FIELD = 2048;
constexpr int FINER = 2;  // the letter is measured at so many times its size
}  // namespace

LetterField& LetterField::shared() {
    static LetterField field;
    return field;
}

LetterField::LetterField() : _texture(std::make_shared<Texture>()) { _begin(FIRST_FIELD); }

void LetterField::_begin(int side) {
    _side = side;
    _places.clear();
    _x = _y = _row = 0;
    ++_version;
    _texture->set_picture(Picture(side, side, {1, 1, 1, 0}));
}

// A reach of 0.1 is 4 pixels of the sheet and gives 0.39. The lower bound keeps the outline's end
// above 0, which is what the empty sheet holds.
float LetterField::edge_of(float reach) { return std::max(EDGE - reach * EM * SLOPE, 0.08f); }

const LetterField::Place& LetterField::letter(const Font::Glyph& glyph) {
    auto& known = _places[glyph.face];
    if (const auto found = known.find(glyph.index); found != known.end()) return found->second;

    const Shade shade = glyph.face->shade(glyph.index, EM * FINER, 0);
    // The empty place is kept too, so a space is not painted again.
    if (shade.width <= 0 || shade.height <= 0) return known[glyph.index];
    constexpr int AROUND = static_cast<int>(ROOM) * FINER;
    const std::vector<float> away = distances(shade, AROUND);
    const int fine_width = shade.width + AROUND * 2, fine_height = shade.height + AROUND * 2;
    const int width = fine_width / FINER, height = fine_height / FINER;
    if (_x + width > _side) {
        _y += _row;
        _x = _row = 0;
    }
    if (_y + height > _side) {
        // This clears the places, and `known` with them, so the letter starts over from the top.
        _begin(std::min(_side * 2, LARGEST_FIELD));
        return letter(glyph);
    }

    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4, 255);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            float sum = 0;
            for (int i = 0; i < FINER * FINER; ++i)
                sum += away[static_cast<std::size_t>((y * FINER + i / FINER) * fine_width + x * FINER + i % FINER)];
            // The mean of four distances is halved into pixels of the sheet: a mean of 4 is 2
            // pixels, which gives 0.57. The value reaches 0 after 8.3 pixels, about where the room
            // ends.
            const float value = EDGE - sum / (FINER * FINER) / FINER * SLOPE;
            bytes[static_cast<std::size_t>(y * width + x) * 4 + 3] =
                static_cast<std::uint8_t>(std::clamp(value, 0.0f, 1.0f) * 255);
        }
    }
    _texture->change(*Picture::from_bytes(width, height, std::move(bytes)), _x, _y);

    Place place;
    const float side = static_cast<float>(_side);
    // The shade counts in fine pixels and the width in those of the sheet, hence the two divisors.
    place.offset = glm::vec2(shade.left - AROUND, shade.top - AROUND) / (EM * FINER);
    place.size = glm::vec2(width, height) / EM;
    place.uv_from = glm::vec2(_x, _y) / side;
    place.uv_to = glm::vec2(_x + width, _y + height) / side;
    _x += width;
    _row = std::max(_row, height);
    return known[glyph.index] = place;
}
