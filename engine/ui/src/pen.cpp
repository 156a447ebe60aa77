#include "ui/pen.h"

#include <algorithm>
#include <cmath>

#include "shapes_2d.h"
#include "sketch.h"

glm::vec2 Pen::_px(const glm::vec2& point) const { return (_turned ? _turn * point + _moved : point) * _scale; }

void Pen::turn_about(const glm::vec2& point, float radians, float scale) {
    const float c = std::cos(radians) * scale, s = std::sin(radians) * scale;
    _turn = glm::mat2(c, s, -s, c);
    _moved = point - _turn * point;
    _turned = true;
}

void Pen::turn_back() { _turned = false; }

// --- Lines ---

void Pen::line(const glm::vec2& from, const glm::vec2& to, const Colour& colour, float width) {
    _stroke({from, to}, {colour}, width, false);
}

void Pen::dashes(const glm::vec2& from, const glm::vec2& to, const Colour& colour, float width, float dash, float gap) {
    const float length = glm::distance(from, to);
    if (length <= 0 || dash <= 0) return;
    const glm::vec2 way = (to - from) / length;
    for (float at = 0; at < length; at += dash + (gap < 0 ? dash : gap))
        line(from + way * at, from + way * std::min(at + dash, length), colour, width);
}

void Pen::polyline(const Points& points, const Colour& colour, float width, bool closed) {
    _stroke(points, {colour}, width, closed);
}

void Pen::polyline(const Points& points, const std::vector<Colour>& colours, float width, bool closed) {
    if (colours.size() == points.size()) _stroke(points, colours, width, closed);
}

void Pen::_stroke(const Points& points, const std::vector<Colour>& colours, float width, bool closed) {
    std::vector<glm::vec2> px;
    px.reserve(points.size());
    for (const glm::vec2& point : points) px.push_back(_px(point));
    _sketch.use_sheet();
    Shapes2D::stroke(_sketch, px, colours, width * _scale * (_turned ? glm::length(_turn[0]) : 1.0f), closed);
}

void Pen::arc(const glm::vec2& centre, float radius, float from, float to, const Colour& colour, float width) {
    if (radius <= 0) return;
    const float finest = std::max(std::sqrt(radius * _scale), 2.0f);  // a step bends less than a third of a pixel
    const int steps = std::clamp(static_cast<int>(std::ceil(std::abs(to - from) * finest)), 2, 256);
    Points points;
    for (int i = 0; i <= steps; ++i) {
        const float angle = from + (to - from) * static_cast<float>(i) / static_cast<float>(steps);
        points.push_back(centre + glm::vec2(std::cos(angle), std::sin(angle)) * radius);
    }
    const bool whole = std::abs(to - from) > glm::two_pi<float>() - 1e-4f;
    if (whole) points.pop_back();
    _stroke(points, {colour}, width, whole);
}

void Pen::circle(const glm::vec2& centre, float radius, const Colour& colour, float width) {
    const float outer = (radius + width / 2) * _scale * (_turned ? glm::length(_turn[0]) : 1.0f);
    const glm::vec2 at = _px(centre);
    _sketch.use_sheet();
    Shapes2D::round_box(_sketch, at - outer, at + outer, outer, Sides(width * _scale), colour, Sketch::RING);
}

void Pen::disc(const glm::vec2& centre, float radius, const Colour& colour) {
    const float outer = radius * _scale * (_turned ? glm::length(_turn[0]) : 1.0f);
    const glm::vec2 at = _px(centre);
    _sketch.use_sheet();
    Shapes2D::round_box(_sketch, at - outer, at + outer, outer, {}, colour, Sketch::FILL);
}

void Pen::polygon(const Points& points, const Colour& colour) { polygon(points, std::vector<Colour>{colour}); }

void Pen::polygon(const Points& points, const std::vector<Colour>& colours) {
    std::vector<glm::vec2> px;
    px.reserve(points.size());
    for (const glm::vec2& point : points) px.push_back(_px(point));
    _sketch.use_sheet();
    Shapes2D::polygon(_sketch, px, colours);
}

// --- Boxes ---

void Pen::rect(const Rect& rect, const Colour& colour) { this->rect(rect, colour, colour, colour, colour); }

void Pen::rect(const Rect& rect, const Colour& top_left, const Colour& top_right, const Colour& bottom_right,
               const Colour& bottom_left) {
    if (_turned) {
        const glm::vec2 end = rect.end();
        polygon({rect.at, {end.x, rect.at.y}, end, {rect.at.x, end.y}},
                {top_left, top_right, bottom_right, bottom_left});
        return;
    }
    _sketch.use_sheet();
    Shapes2D::quad(_sketch, glm::round(_px(rect.at)), glm::round(_px(rect.end())),
                   {top_left, top_right, bottom_right, bottom_left});
}

void Pen::frame(const Rect& rect, const Colour& colour, float width) {
    BoxStyle style;
    style.border = colour;
    style.border_width = width;
    box(rect, style);
}

void Pen::box(const Rect& rect, const BoxStyle& style) {
    _sketch.use_sheet();
    Shapes2D::box(_sketch, _px(rect.at), _px(rect.end()), style, _scale);
}

// --- Pictures ---

void Pen::picture(const std::shared_ptr<Texture>& texture, const Rect& rect, const Colour& tint, Rect part) {
    if (!texture || rect.empty()) return;
    if (texture->empty()) return _sketch.awaited.push_back(texture);
    glm::vec2 from(0), to(1);
    if (!part.empty()) {
        from = part.at / texture->size();
        to = part.end() / texture->size();
    }
    const glm::vec2 whole = rect.size * _scale / (to - from);
    const bool is_within = from.x >= 0 && from.y >= 0 && to.x <= 1 && to.y <= 1;
    if (const auto* const copy = is_within ? LetterSheet::shared().picture(texture, whole) : nullptr) {
        const glm::vec2 size = copy->uv_to - copy->uv_from;
        to = copy->uv_from + size * to;
        from = copy->uv_from + size * from;
        _sketch.use_sheet();
        return _quad(rect, tint, from, to, glm::vec4(0));
    }
    _sketch.use(texture, nullptr);
    _quad(rect, tint, from, to, glm::vec4(rect.size, 0, 0));
}

void Pen::_quad(const Rect& rect, const Colour& colour, const glm::vec2& from, const glm::vec2& to,
                const glm::vec4& extra) {
    FlatCorner* const corners = _sketch.add_quad();
    const auto bytes = to_bytes(colour);
    const glm::vec2 end = rect.end();
    corners[0] = {_px(rect.at), from, bytes, extra};
    corners[1] = {_px({end.x, rect.at.y}), {to.x, from.y}, bytes, extra};
    corners[2] = {_px(end), to, bytes, extra};
    corners[3] = {_px({rect.at.x, end.y}), {from.x, to.y}, bytes, extra};
}

void Pen::view(View& view, const Rect& rect, const Colour& tint) {
    picture(view.texture(), rect, tint);
    keep_drawing(view);
}

void Pen::keep_drawing(View& view) { _sketch.views.emplace_back(view); }

void Pen::shader(const std::shared_ptr<ShaderMaterial>& material, const Rect& rect, const Colour& colour,
                 const std::shared_ptr<Texture>& texture) {
    if (!material || rect.empty()) return;
    _sketch.use(texture, material);
    _quad(rect, colour, {0, 0}, {1, 1}, glm::vec4(rect.size, 0, 0));
}

// --- Texts ---

void Pen::text(const glm::vec2& baseline, std::string_view text, const TextStyle& style) {
    const TextLines lines(text, style.face(), style.size);
    glm::vec2 at = baseline;
    for (const TextLines::Line& line : lines.lines()) {
        _letters(at, lines, line, std::string::npos, style, false, 0);
        at.y += lines.line_height() + style.line_spacing;
    }
}

void Pen::text(const glm::vec2& top_left, const TextLines& text, const TextStyle& style, const Lines& how) {
    const auto& lines = text.lines(how.break_at);
    const std::size_t count = std::min(lines.size(), how.most_lines);
    const bool bounded = how.width != TextLines::UNBROKEN;
    float y = top_left.y + text.ascent();
    for (std::size_t i = 0; i < count; ++i, y += text.line_height() + style.line_spacing) {
        TextLines::Line line = lines[i];
        const bool left_out = i + 1 == count && count < lines.size();
        const bool dots = how.ellipsis && bounded && (line.width > how.width + 0.5f || left_out);
        float width = line.width, dots_at = 0;
        if (dots) {
            const TextLines::Cut cut = text.cut(line, how.width);
            line.end = cut.end;
            dots_at = cut.width;
            width = cut.width + text.ellipsis().advance * text.size();
        }
        const float spare = bounded ? how.width - width : 0;
        const float x = how.align == TextAlign::LEFT ? 0 : how.align == TextAlign::RIGHT ? spare : spare / 2;
        _letters({top_left.x + x, y}, text, line, how.shown, style, dots && how.shown >= line.end, dots_at);
    }
}

void Pen::_letters(const glm::vec2& baseline, const TextLines& text, const TextLines::Line& line, std::size_t shown,
                   const TextStyle& style, bool dots, float dots_at) {
    LetterSheet& sheet = LetterSheet::shared();
    _sketch.use_sheet();
    const float size = text.size() * _scale * (_turned ? glm::length(_turn[0]) : 1.0f);

    const float step = LetterSheet::step(size);

    const auto lay = [&](const Colour& colour, const glm::vec2& moved, float reach) {
        const auto bytes = to_bytes(colour);
        const glm::vec2 start = _px(baseline + moved);
        const float y = std::round(start.y);
        const auto put = [&](const Font::Glyph& glyph, float x) {
            if (_turned) {
                const LetterSheet::Place& place = sheet.letter(glyph, size, 0, reach);
                if (place.size.x <= 0) return;
                const float unturned = 1 / glm::length(_turn[0]);
                const glm::vec2 right = _turn[0] * unturned, down = _turn[1] * unturned;
                const glm::vec2 pen = _px(baseline + moved + glm::vec2(x, 0));
                const auto at = [&](const glm::vec2& offset) { return pen + right * offset.x + down * offset.y; };
                const glm::vec2 low = place.offset, high = place.offset + place.size;
                const glm::vec4 extra(place.channel, 0, 0, 0);
                FlatCorner* const corners = _sketch.add_quad();
                corners[0] = {at(low), place.uv_from, bytes, extra};
                corners[1] = {at({high.x, low.y}), {place.uv_to.x, place.uv_from.y}, bytes, extra};
                corners[2] = {at(high), place.uv_to, bytes, extra};
                corners[3] = {at({low.x, high.y}), {place.uv_from.x, place.uv_to.y}, bytes, extra};
                return;
            }
            const float pen = std::round((start.x + x * _scale) / step) * step;
            const float whole = std::floor(pen);
            const LetterSheet::Place& place = sheet.letter(glyph, size, pen - whole, reach);
            if (place.size.x <= 0) return;
            const glm::vec2 low = glm::vec2(whole, y) + place.offset, high = low + place.size;
            const glm::vec4 extra(place.channel, 0, 0, 0);
            FlatCorner* const corners = _sketch.add_quad();
            corners[0] = {low, place.uv_from, bytes, extra};
            corners[1] = {{high.x, low.y}, {place.uv_to.x, place.uv_from.y}, bytes, extra};
            corners[2] = {high, place.uv_to, bytes, extra};
            corners[3] = {{low.x, high.y}, {place.uv_from.x, place.uv_to.y}, bytes, extra};
        };
        text.visit(line, shown, put);
        if (dots) put(text.ellipsis(), dots_at);
    };
    if (style.shadow.a > 0) lay(style.shadow, style.shadow_offset, style.shadow_outline / 2 * _scale);
    if (style.outline > 0 && style.outline_colour.a > 0) lay(style.outline_colour, {0, 0}, style.outline / 2 * _scale);
    lay(style.colour, {0, 0}, 0);
}
