#include "text/world_text.h"

#include <algorithm>

#include "letter_field.h"

namespace {

constexpr const char* LETTERS = R"(
    uniform sampler2D letters;
    uniform float slope;
    void surface(inout Surface s) {
        // As many pixels of the sheet as one of the screen covers.
        vec2 across = fwidth(s.uv) * vec2(textureSize(letters, 0));
        float soft = clamp((across.x + across.y) * 0.5 * slope, 0.01, 2.0 * s.uv2.x);
        s.alpha *= clamp((texture(letters, s.uv).a - s.uv2.x) / soft + 0.5, 0.0, 1.0);
    }
)";

// Equal ones share it, since most names in sight look alike.
std::shared_ptr<Material> paint(const SignLook& look) {
    static const auto shader = Shader::make("letters", Shader::Kind::UNLIT, LETTERS);
    static std::vector<std::shared_ptr<ShaderMaterial>> known;
    const auto fits = [&look](const auto& paint) {
        return paint->facing == look.facing && paint->constant_size == look.constant_size &&
               paint->priority == look.priority && (paint->depth_test == DepthTest::OFF) == look.over_all;
    };
    if (const auto found = std::find_if(known.begin(), known.end(), fits); found != known.end()) return *found;
    auto made = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    made->values.set("letters", LetterField::shared().texture());
    made->values.set("slope", LetterField::SLOPE);
    made->facing = look.facing;
    made->constant_size = look.constant_size;
    made->priority = look.priority;
    made->hazed = !look.over_all;
    if (look.over_all) made->depth_test = DepthTest::OFF;
    return known.emplace_back(std::move(made));
}

}  // namespace

WorldText::WorldText(std::string text, const TextStyle& style, const SignLook& look)
    : Sign(look), _text(std::move(text)), _style(style) {
    _redraw();
}

void WorldText::set_text(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _redraw();
}

void WorldText::set_style(const TextStyle& style) {
    if (style == _style) return;
    _style = style;
    _redraw();
}

bool WorldText::_is_old() const {
    return _sheet != LetterField::shared().version() || _letters != Font::letters_version();
}

glm::vec2 WorldText::_draw() {
    const TextLines lines(_text, _style.face(), _style.size);
    const glm::vec2 size(lines.width(), lines.height(TextLines::UNBROKEN, _style.line_spacing));
    LetterField& field = LetterField::shared();
    Surface on;
    const auto write = [&](float edge, const Colour& colour) {
        glm::vec2 pen(0, size.y / 2 - lines.ascent());
        for (const TextLines::Line& line : lines.lines()) {
            lines.visit(line, std::string::npos, [&](const Font::Glyph& glyph, float x) {
                if (!glyph.face) return;
                const LetterField::Place& place = field.letter(glyph);
                if (place.size.x <= 0) return;
                const auto first = static_cast<std::uint32_t>(on.positions.size());
                const glm::vec2 from = look().offset + pen + glm::vec2(x - line.width / 2, 0) +
                                       place.offset * glm::vec2(_style.size, -_style.size);
                for (const glm::vec2 way : {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(1, 1), glm::vec2(0, 1)}) {
                    const glm::vec2 at = from + way * place.size * glm::vec2(_style.size, -_style.size);
                    on.positions.emplace_back(at * look().pixel, 0);
                    on.uvs.push_back(glm::mix(place.uv_from, place.uv_to, way));
                    on.uvs2.emplace_back(edge, 0);
                    on.colours.push_back(colour);
                }
                for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) on.indices.push_back(first + corner);
            });
            pen.y -= lines.line_height() + _style.line_spacing;
        }
    };
    // The sheet may begin anew on the way, and then the letters so far have moved.
    for (int tries = 0; tries < 2; ++tries) {
        _sheet = field.version();
        on = {};
        if (_style.outline > 0 && _style.size > 0)
            write(LetterField::edge_of(_style.outline / 2 / _style.size), _style.outline_colour);
        write(LetterField::EDGE, _style.colour);
        if (_sheet == field.version()) break;
    }
    _letters = Font::letters_version();
    set_mesh(on.positions.empty() ? nullptr : Mesh::make(std::move(on)));
    set_material(paint(look()));
    return size;
}
