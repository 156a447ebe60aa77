#include "text/text_lines.h"

#include <algorithm>

#include "core/text.h"
#include "scripts.h"

TextLines::TextLines(std::string_view text, const Font& font, float size)
    : TextLines(std::vector<Span>{{text, false}}, font, size) {}

TextLines::TextLines(const std::vector<Span>& spans, const Font& font, float size)
    : _size(size), _line_height(font.line_height(size)), _ascent(font.ascent(size)), _ellipsis(font.glyph(U'…')) {
    for (const Span& span : spans) _add(Text::to_code_points(span.text), span.bold ? *font.bold() : font);
    for (std::size_t i = 0; i < _letters.size(); ++i) {
        Letter& letter = _letters[i];
        letter.advance = letter.glyph.advance * _size;
        if (i + 1 < _letters.size()) letter.advance += Font::kerning(letter.glyph, _letters[i + 1].glyph) * _size;
    }
}

void TextLines::_add(std::u32string_view text, const Font& font) {
    const std::u32string joined = Scripts::joined(text);
    _letters.reserve(_letters.size() + joined.size());
    for (std::size_t i = 0; i < joined.size(); ++i) {
        const char32_t letter = joined[i];
        Break may_break = Break::NONE;
        if (letter == U'\n')
            may_break = Break::LINE;
        else if (letter == U' ' || letter == U'\t')
            may_break = Break::SPACE;
        else if (letter == U'-' || letter == U'–' || letter == U'—')
            may_break = i > 0 && joined[i - 1] != U' ' ? Break::AFTER : Break::NONE;
        else if (Scripts::breaks_anywhere(letter) && !(i + 1 < joined.size() && Scripts::clings(joined[i + 1])))
            may_break = Break::AFTER;
        const bool right_to_left = Scripts::is_right_to_left(letter);
        _has_right_to_left |= right_to_left;
        _letters.push_back({font.glyph(letter == U'\t' ? U' ' : letter), 0, may_break, right_to_left});
    }
}

const std::vector<TextLines::Line>& TextLines::lines(float width) const {
    if (width == _broken_at) return _lines;
    _broken_at = width;
    _lines.clear();
    constexpr float SLACK = 0.01f;  // a box that was made for its text holds it
    Line line;
    float x = 0;             // of the letter, on this line
    std::uint32_t fits = 0;  // where the line can break
    float fits_width = 0, fits_x = 0;
    const auto end_line = [&](std::uint32_t end, float line_width, std::uint32_t next, float next_x) {
        line.end = end;
        line.width = line_width;
        _lines.push_back(line);
        line = {next, next, 0};
        x = next_x;
        fits = next;
        fits_width = fits_x = 0;
    };
    float shown = 0;  // up to the end of the last letter that is no space
    const auto count = static_cast<std::uint32_t>(_letters.size());
    for (std::uint32_t i = 0; i < count; ++i) {
        const Letter& letter = _letters[i];
        if (letter.may_break == Break::LINE) {
            end_line(i, shown, i + 1, 0);
            shown = 0;
            continue;
        }
        if (letter.may_break == Break::SPACE) {
            fits_width = shown;
            x += letter.advance;
            fits = i + 1;
            fits_x = x;
            continue;
        }
        if (x + letter.advance > width + SLACK && i > line.first) {
            if (fits > line.first) {
                const float moved = x - fits_x;
                end_line(fits, fits_width, fits, moved);
                shown = moved;
                if (x + letter.advance > width + SLACK && i > line.first) {
                    end_line(i, shown, i, 0);
                    shown = 0;
                }
            } else {
                end_line(i, shown, i, 0);
                shown = 0;
            }
        }
        x += letter.advance;
        shown = x;
        if (letter.may_break == Break::AFTER) {
            fits = i + 1;
            fits_width = shown;
            fits_x = x;
        }
    }
    line.end = count;
    line.width = shown;
    _lines.push_back(line);
    return _lines;
}

float TextLines::height(float width, float line_spacing) const {
    const auto count = static_cast<float>(lines(width).size());
    return count * _line_height + (count - 1) * line_spacing;
}

float TextLines::width() const {
    float widest = 0, x = 0;
    for (const Letter& letter : _letters) {
        x = letter.may_break == Break::LINE ? 0 : x + letter.advance;
        widest = std::max(widest, x);
    }
    return widest;
}

float TextLines::x_of(const Line& line, std::size_t at) const {
    float x = 0;
    for (std::size_t i = line.first; i < std::min<std::size_t>(at, line.end); ++i) x += _letters[i].advance;
    return x;
}

std::size_t TextLines::letter_at(const Line& line, float x) const {
    for (std::size_t i = line.first; i < line.end; ++i) {
        if (x < _letters[i].advance / 2) return i;
        x -= _letters[i].advance;
    }
    return line.end;
}

TextLines::Cut TextLines::cut(const Line& line, float width) const {
    const float room = width - _ellipsis.advance * _size;
    float x = 0;
    Cut cut{line.first, 0};
    for (std::uint32_t i = line.first; i < line.end; ++i) {
        x += _letters[i].advance;
        if (x > room) break;
        if (_letters[i].may_break != Break::SPACE) cut = {i + 1, x};
    }
    return cut;
}

void TextLines::visit(const Line& line, std::size_t shown, const Visit& visit) const {
    const std::size_t end = std::min<std::size_t>(line.end, shown);
    float x = 0;
    if (!_has_right_to_left) {
        for (std::size_t i = line.first; i < end; ++i) {
            if (_letters[i].glyph.face) visit(_letters[i].glyph, x);
            x += _letters[i].advance;
        }
        return;
    }
    // Runs of letters that are read from the right stand in turned order, with the spaces between their words.
    for (std::size_t i = line.first; i < line.end;) {
        std::size_t run = i;
        if (_letters[i].right_to_left)
            for (std::size_t k = i;
                 k < line.end && (_letters[k].right_to_left || _letters[k].may_break == Break::SPACE); ++k)
                if (_letters[k].right_to_left) run = k + 1;
        if (run == i) run = i + 1;
        float width = 0;
        for (std::size_t k = i; k < run; ++k) width += _letters[k].advance;
        const bool turned = _letters[i].right_to_left;
        float at = turned ? x + width : x;
        for (std::size_t k = i; k < run; ++k) {
            if (turned) at -= _letters[k].advance;
            if (k < end && _letters[k].glyph.face) visit(_letters[k].glyph, at);
            if (!turned) at += _letters[k].advance;
        }
        x += width;
        i = run;
    }
}
