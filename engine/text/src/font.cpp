/*
 * Finds for each letter the face that can draw it, and measures texts with the result. The font's
 * own face is asked first, then the standard font, then the helping faces. Answers are kept per
 * font, in a table for letters below 0x180 and in a map for the rest. They are dropped together
 * when a helping file has come late, because a letter that was missing may now have a shape.
 * Widths are for a size of 1 and are scaled at the end.
 */
#include "text/font.h"

#include <array>
#include <unordered_map>

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "face.h"
#include "helping_faces.h"

struct Font::Known {
    std::uint32_t version = HelpingFaces::version();
    std::array<Glyph, 0x180> latin;
    // Kept apart from the glyphs because a glyph without a face is a valid answer too.
    std::array<bool, 0x180> is_latin_known{};
    std::unordered_map<char32_t, Glyph> others;
};

Font::Font(std::shared_ptr<const Face> face) : _face(std::move(face)), _known(std::make_unique<Known>()) {}
Font::~Font() = default;

namespace {

std::shared_ptr<const Face> open_face(std::string_view path) {
    auto file = GameFiles::read(path);
    auto face = file ? Face::open(std::move(*file)) : nullptr;
    if (!face) Log::error("no font in %s", path);
    return face;
}

// What has a width and no shape, or neither.
bool shows_nothing(char32_t letter) {
    // The plain space and 0xa0 are not among these, as they need the advance that the face gives
    // them.
    return letter < 0x20 || (letter >= 0x7f && letter < 0xa0) || letter == 0xad ||
           (letter >= 0x200b && letter <= 0x200f) || (letter >= 0x202a && letter <= 0x202e) ||
           (letter >= 0x2060 && letter <= 0x206f) || (letter >= 0xfe00 && letter <= 0xfe0f) || letter == 0xfeff;
}

}  // namespace

Font::Ptr Font::load(std::string_view path, std::string_view bold_path) {
    auto face = open_face(path);
    // Without the regular face the bold path is not even tried. If only the bold one is missing,
    // bold() falls back on the standard font.
    if (!face) return standard();
    const auto font = std::make_shared<Font>(std::move(face));
    if (bold_path.empty()) return font;
    if (auto bold = open_face(bold_path)) font->_bold = std::make_shared<Font>(std::move(bold));
    return font;
}

const Font::Ptr& Font::standard() {
    // Made once, at the first call. Nothing in here may call standard(), which would enter its own
    // initialization again. When the file is missing there is still a font, only without a face.
    static const Ptr font = [] {
        auto face = open_face("fonts/open_sans.ttf");
        const auto made = std::make_shared<Font>(std::move(face));
        if (auto bold = open_face("fonts/open_sans_bold.ttf")) made->_bold = std::make_shared<Font>(std::move(bold));
        return made;
    }();
    return font;
}

const Font::Ptr& Font::bold() const {
    if (_bold) return _bold;
    return standard()->_bold ? standard()->_bold : standard();
}

// Without a face a line still has a height: the whole size above the baseline and nothing below.
float Font::ascent(float size) const { return _face ? _face->ascent() * size : size; }
float Font::descent(float size) const { return _face ? _face->descent() * size : 0; }

// Kerning is added between neighbours before scaling: advances of 0.6 and 0.5 with a kerning of
// -0.05 are 21 wide at size 20.
float Font::width(std::string_view text, float size) const {
    float width = 0;
    const Glyph* last = nullptr;
    for (const char32_t letter : Text::to_code_points(text)) {
        const Glyph& next = glyph(letter);
        if (last) width += kerning(*last, next);
        width += next.advance;
        last = &next;
    }
    return width * size;
}

const Font::Glyph& Font::glyph(char32_t letter) const {
    Known& known = *_known;
    // Emptying the map ends all references to its glyphs that were handed out before.
    if (known.version != HelpingFaces::version()) {
        known.version = HelpingFaces::version();
        known.is_latin_known = {};
        known.others.clear();
    }
    const bool is_latin = letter < known.latin.size();
    if (is_latin && known.is_latin_known[letter]) return known.latin[letter];
    if (!is_latin)
        if (const auto found = known.others.find(letter); found != known.others.end()) return found->second;

    Glyph glyph;
    if (!shows_nothing(letter)) {
        const Face* face = _face.get();
        std::uint32_t index = face ? face->index_of(letter) : 0;
        // The standard font may be this very font or have no face, and then there is nothing more
        // to ask it.
        if (index == 0 && standard()->_face && standard()->_face != _face) {
            index = standard()->_face->index_of(letter);
            if (index != 0) face = standard()->_face.get();
        }
        if (index == 0) {
            if (const Face* const helper = HelpingFaces::with(letter)) {
                face = helper;
                index = helper->index_of(letter);
            }
        }
        // If nobody has the letter, the font's own face stays with index 0, the mark that a font
        // file holds for missing letters.
        if (face) glyph = {face, index, face->advance(index)};
    }
    // Letters that were not found are kept as well, so the search is not repeated until the
    // version changes.
    if (!is_latin) return known.others.emplace(letter, glyph).first->second;
    known.is_latin_known[letter] = true;
    return known.latin[letter] = glyph;
}

float Font::kerning(const Glyph& left, const Glyph& right) {
    // Indices mean something only within their own file, so letters from two faces are not kerned.
    return left.face && left.face == right.face ? left.face->kerning(left.index, right.index) : 0;
}

std::uint32_t Font::letters_version() { return HelpingFaces::version(); }
