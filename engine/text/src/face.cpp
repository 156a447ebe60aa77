/*
 * Reads letter outlines, widths and kerning from the bytes of one font file through stb_truetype,
 * and paints single letters as coverage. Opening a face measures the heights at which its letters
 * end. For each size these become pairs of heights, from and to, and the outline is bent along
 * them before it is painted. Lengths inside are in the file's units; _unit turns them into shares
 * of the size. The kerning table fills up behind a const method, so even reading a face writes to
 * it.
 */
#include "face.h"

#define STB_TRUETYPE_IMPLEMENTATION
#define STBTT_STATIC
#if defined(__clang__)
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#endif
#include <stb/stb_truetype.h>
#if defined(__clang__)
#pragma clang diagnostic pop
#endif

#include <algorithm>
#include <cmath>

struct Face::Outlines {
    stbtt_fontinfo info{};
};

Face::Face() : _outlines(std::make_unique<Outlines>()) {}
// Stands here because Outlines is complete only in this file, which keeps stb_truetype out of the
// header.
Face::~Face() = default;

std::shared_ptr<const Face> Face::open(std::string file) {
    std::shared_ptr<Face> face(new Face);
    face->_file = std::move(file);
    // Taken after the move, since stb keeps this pointer and reads the file through it for as long
    // as the face lives.
    const auto* const bytes = reinterpret_cast<const unsigned char*>(face->_file.data());
    stbtt_fontinfo& info = face->_outlines->info;
    // The length is tested first because the next call already reads the file's head. A collection
    // of fonts has its first font at an offset other than 0, so it is refused like a broken file.
    if (face->_file.size() < 12 || stbtt_GetFontOffsetForIndex(bytes, 0) != 0 || !stbtt_InitFont(&info, bytes, 0))
        return nullptr;
    int ascent = 0, descent = 0, gap = 0;
    stbtt_GetFontVMetrics(&info, &ascent, &descent, &gap);
    face->_unit = stbtt_ScaleForMappingEmToPixels(&info, 1);
    face->_ascent = static_cast<float>(ascent) * face->_unit;
    // The file counts descent downwards as negative, and the gap between lines is added to it: a
    // descent of -200 and a gap of 90 in an em of 1000 give 0.29.
    face->_descent = static_cast<float>(gap - descent) * face->_unit;
    face->_measure_heights();
    return face;
}

std::uint32_t Face::index_of(char32_t letter) const {
    return static_cast<std::uint32_t>(stbtt_FindGlyphIndex(&_outlines->info, static_cast<int>(letter)));
}

float Face::advance(std::uint32_t glyph) const {
    int advance = 0, bearing = 0;
    stbtt_GetGlyphHMetrics(&_outlines->info, static_cast<int>(glyph), &advance, &bearing);
    return static_cast<float>(advance) * _unit;
}

float Face::kerning(std::uint32_t left, std::uint32_t right) const {
    // Both indices fit into 16 bits, so a pair makes one key: 5 and 7 give 327687. A pair without
    // kerning is kept as 0 and not looked up again.
    const auto [found, is_new] = _kerning.try_emplace(left << 16 | (right & 0xffff), 0.0f);
    if (is_new) {
        const int by = stbtt_GetGlyphKernAdvance(&_outlines->info, static_cast<int>(left), static_cast<int>(right));
        found->second = static_cast<float>(by) * _unit;
    }
    return found->second;
}

void Face::_measure_heights() {
    const auto top_of = [this](char letter, bool foot = false) {
        int low = 0, high = 0;
        const int found = stbtt_GetCodepointBox(&_outlines->info, letter, nullptr, &low, nullptr, &high);
        return found ? static_cast<float>(foot ? low : high) : 0.0f;
    };
    const float baseline = top_of('o', true), small = top_of('x'), large = top_of('H'), tall = top_of('d');
    // Without an x or an H, or when capitals are no taller than an x, the edges stay empty and
    // outlines keep their shape at every size.
    if (small <= 0 || large <= small) return;
    _edges = {{0, std::min(baseline, 0.0f)}, {small, std::max(top_of('o') - small, 0.0f)}};
    _edges.push_back({large, std::max(top_of('O') - large, 0.0f)});
    // A d that ends close to the capitals gets no line of its own, as _fitted would push the two a
    // whole pixel apart. With capitals at 700 and an O at 712, it must rise above 724.
    if (tall > large + _edges.back().beyond * 2) _edges.push_back({tall, 0});
}

// Text is sharp when letters end on whole pixels: at the baseline, at the height of an x, of capitals and of a d.
std::vector<Face::Heights> Face::_fitted(float size) const {
    constexpr float LARGEST = 64;  // beyond it nobody sees the difference
    std::vector<Heights> heights;
    if (size > LARGEST) return heights;
    const float unit = _unit * size;
    float below = 0;
    for (const Edge& edge : _edges) {
        // Each line lies at least a pixel above the one before. At size 6 and an em of 1000,
        // capitals of 700 round to 4, and a d of 740 would as well, so it goes to 5.
        const float line = edge.at == 0 ? 0 : std::max(std::round(edge.at * unit), below + 1);
        // Round letters reach out by a whole pixel or not at all: 12 units of 1000 are 0.19 pixels
        // at size 16 and vanish, but 0.72 at size 60 and become 1.
        const float round = std::abs(edge.beyond) * unit < 0.6f ? 0.0f : std::copysign(1.0f, edge.beyond);
        // What reaches below goes in before its line and what reaches above after it, since fit
        // walks the heights upwards. They are divided by the unit because the outline is bent
        // before it is scaled.
        if (edge.beyond < 0) heights.push_back({edge.at + edge.beyond, (line + round) / unit});
        heights.push_back({edge.at, line / unit});
        if (edge.beyond > 0) heights.push_back({edge.at + edge.beyond, (line + round) / unit});
        below = line;
    }
    return heights;
}

Shade Face::shade(std::uint32_t glyph, float size, float shift) const {
    stbtt_vertex* corners = nullptr;
    const int count = stbtt_GetGlyphShape(&_outlines->info, static_cast<int>(glyph), &corners);
    Shade made;
    // A space ends here, with no size and no bytes.
    if (count <= 0) return made;

    const std::vector<Heights> heights = _fitted(size);
    // Moves a height along with the lines around it; beyond the outermost lines it shifts as they
    // do. If 0 stays and 480 goes to 500, then 240 goes to 250.
    const auto fit = [&heights](short& y) {
        if (heights.empty()) return;
        const float at = y;
        float moved;
        if (at <= heights.front().from) {
            moved = at + heights.front().to - heights.front().from;
        } else if (at >= heights.back().from) {
            moved = at + heights.back().to - heights.back().from;
        } else {
            // The height lies strictly between the first and the last line here, so the search
            // ends within the list and a.from is below b.from, which keeps the divisor above 0.
            std::size_t i = 1;
            while (heights[i].from < at) ++i;
            const Heights &a = heights[i - 1], &b = heights[i];
            moved = a.to + (b.to - a.to) * (at - a.from) / (b.from - a.from);
        }
        y = static_cast<short>(std::lround(moved));
    };
    // The box is taken from the bent points. Control points count too: a curve never leaves the
    // hull of its points, so the box may be too large but cuts nothing off.
    float left = 1e9f, right = -1e9f, low = 1e9f, high = -1e9f;
    const auto reach = [&](short x, short y) {
        left = std::min<float>(left, x);
        right = std::max<float>(right, x);
        low = std::min<float>(low, y);
        high = std::max<float>(high, y);
    };
    for (int i = 0; i < count; ++i) {
        stbtt_vertex& corner = corners[i];
        fit(corner.y);
        reach(corner.x, corner.y);
        // Moves and lines have no control points; a quadratic curve has one and a cubic has two.
        if (corner.type == STBTT_vmove || corner.type == STBTT_vline) continue;
        fit(corner.cy);
        reach(corner.cx, corner.cy);
        if (corner.type == STBTT_vcubic) {
            fit(corner.cy1);
            reach(corner.cx1, corner.cy1);
        }
    }

    const float unit = _unit * size;
    made.left = static_cast<int>(std::floor(left * unit + shift));
    // The file's y points up and the shade's down, so the highest point gives the top: 11.2 pixels
    // up becomes -12.
    made.top = static_cast<int>(std::floor(-high * unit));
    made.width = static_cast<int>(std::ceil(right * unit + shift)) - made.left;
    made.height = static_cast<int>(std::ceil(-low * unit)) - made.top;
    if (made.width > 0 && made.height > 0) {
        made.bytes.resize(static_cast<std::size_t>(made.width) * static_cast<std::size_t>(made.height));
        stbtt__bitmap bitmap{made.width, made.height, made.width, made.bytes.data()};
        // Paints straight into the shade's bytes. The 1 turns y around, in keeping with the box
        // above.
        stbtt_Rasterize(&bitmap, 0.2f, corners, count, unit, unit, shift, 0, made.left, made.top, 1, nullptr);
    }
    stbtt_FreeShape(&_outlines->info, corners);
    return made;
}
