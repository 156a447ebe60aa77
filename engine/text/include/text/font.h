// Fonts: the shapes of letters and their measures. All lengths are in the unit in which the size is given.
#pragma once

#include <memory>
#include <string_view>

class Face;

class Font {
public:
    using Ptr = std::shared_ptr<const Font>;

    // One of the game's files. When it is none, the reason is logged, and the font is the standard one.
    static Ptr load(std::string_view path, std::string_view bold_path = {});
    static const Ptr& standard();  // plain and proportional, for whatever names no font

    const Ptr& bold() const;  // its stronger cut, with widths of its own

    // `size` is the height of the em.
    float ascent(float size) const;  // from the top of a line to its baseline
    float descent(float size) const;
    float line_height(float size) const { return ascent(size) + descent(size); }
    float width(std::string_view text, float size) const;  // of a single line

    // --- For whoever sets letters ---

    // Where a letter's shape is found: in this font, else in one that helps out for its script.
    struct Glyph {
        const Face* face = nullptr;  // none: it shows nothing
        std::uint32_t index = 0;
        float advance = 0;  // for a size of 1
    };
    const Glyph& glyph(char32_t letter) const;
    static float kerning(const Glyph& left, const Glyph& right);  // for a size of 1

    // Rises when letters have come that were missing before: whoever measured texts does so again.
    static std::uint32_t letters_version();

    explicit Font(std::shared_ptr<const Face> face);
    ~Font();

private:
    struct Known;
    std::shared_ptr<const Face> _face;
    mutable std::unique_ptr<Known> _known;  // letters that were looked up
    Ptr _bold;
};
