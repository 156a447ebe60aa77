// A text in lines: where it breaks, how wide and high it is, and where each letter stands.
#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <string_view>
#include <vector>

#include "core/colour.h"
#include "scene/space.h"
#include "text/font.h"

// How a text looks. The lengths are logical pixels.
struct TextStyle {
    Font::Ptr font{};  // none: the standard one
    float size = 16;
    Colour colour{};
    float line_spacing = 3;  // between lines, beside the font's own height

    float outline = 0;  // width of a stroke along the letters' edges: half of it shows
    Colour outline_colour{0, 0, 0, 1};
    Colour shadow{0, 0, 0, 0};
    glm::vec2 shadow_offset{0, 1};
    float shadow_outline = 0;  // grows the shadow as the outline does the letters

    const Font& face() const { return font ? *font : *Font::standard(); }
    float line_height() const { return face().line_height(size); }
    float width(std::string_view text) const { return face().width(text, size); }
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

enum class TextAlign : std::uint8_t { LEFT, CENTRE, RIGHT };

// Measured once; it then breaks at any width. Letters are code points, so that counts agree with those of `Text`.
class TextLines {
public:
    static constexpr float UNBROKEN = std::numeric_limits<float>::infinity();

    struct Span {
        std::string_view text;
        bool bold = false;
    };

    TextLines() = default;
    TextLines(std::string_view text, const Font& font, float size);
    TextLines(const std::vector<Span>& spans, const Font& font, float size);

    struct Line {
        std::uint32_t first = 0, end = 0;  // its letters
        float width = 0;                   // without spaces at its end
    };
    // Lines break at spaces and line breaks, and inside a word only when it is wider than a whole line.
    const std::vector<Line>& lines(float width = UNBROKEN) const;
    float height(float width = UNBROKEN, float line_spacing = 3) const;
    float width() const;  // of the widest line when only line breaks count
    std::size_t length() const { return _letters.size(); }

    // Where a letter begins on its line, for carets; `at` may be the line's end.
    float x_of(const Line& line, std::size_t at) const;
    std::size_t letter_at(const Line& line, float x) const;  // the nearest gap between letters

    // The first letters of the line that fit beside "…", and the place of that sign.
    struct Cut {
        std::uint32_t end;
        float width;
    };
    Cut cut(const Line& line, float width) const;

    // Each letter that shows, in the order in which it stands on the line.
    using Visit = std::function<void(const Font::Glyph& glyph, float x)>;
    void visit(const Line& line, std::size_t shown, const Visit& visit) const;

    float line_height() const { return _line_height; }
    float ascent() const { return _ascent; }
    float size() const { return _size; }
    const Font::Glyph& ellipsis() const { return _ellipsis; }

private:
    enum class Break : std::uint8_t { NONE, AFTER, SPACE, LINE };  // SPACE: it may hang over the edge
    struct Letter {
        Font::Glyph glyph;
        float advance;  // with the kerning to the next
        Break may_break;
        bool right_to_left;
    };

    void _add(std::u32string_view text, const Font& font);

    std::vector<Letter> _letters;
    float _size = 16, _line_height = 0, _ascent = 0;
    Font::Glyph _ellipsis;
    bool _has_right_to_left = false;
    mutable std::vector<Line> _lines;
    mutable float _broken_at = -1;
};
