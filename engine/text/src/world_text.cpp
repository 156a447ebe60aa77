#include "text/world_text.h"

#include <utility>

#include "scene/mesh_builder.h"
#include "text/letter_sheet.h"
#include "text/text_lines.h"

namespace {

constexpr float SHARPNESS = 32;  // pixels of the sheet for the em: enough for words seen from a few steps away

std::shared_ptr<Material> paint(bool over_all) {
    static std::shared_ptr<Material> made[2];
    std::shared_ptr<Material>& material = made[over_all];
    if (!material) {
        auto words = PlainMaterial::unlit({}, Blending::ALPHA);
        words->texture = LetterSheet::shared().texture();
        words->vertex_colours = true;
        words->facing = Facing::CAMERA;
        words->hazed = false;
        if (over_all) words->depth_test = DepthTest::OFF;
        words->priority = over_all ? 9 : 1;
        material = words;
    }
    return material;
}

void add_letter(MeshBuilder& on, const LetterSheet::Place& place, const glm::vec2& pen, float scale) {
    if (place.size.x <= 0) return;
    const glm::vec2 from = pen + place.offset, to = from + place.size;
    const auto corner = [&](float x, float y, float u, float v) {
        on.set_uv({u, v});
        on.add_corner({x * scale, -y * scale, 0});
    };
    const glm::vec2 &uv = place.uv_from, &uv_to = place.uv_to;
    corner(from.x, to.y, uv.x, uv_to.y);
    corner(from.x, from.y, uv.x, uv.y);
    corner(to.x, from.y, uv_to.x, uv.y);
    corner(from.x, to.y, uv.x, uv_to.y);
    corner(to.x, from.y, uv_to.x, uv.y);
    corner(to.x, to.y, uv_to.x, uv_to.y);
}

}  // namespace

WorldText::WorldText(std::string text, Style style)
    : MeshNode(std::make_shared<Mesh>(), paint(style.over_all)), _text(std::move(text)), _style(std::move(style)) {
    _write();
}

void WorldText::set_text(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _write();
}

bool WorldText::_is_old() const {
    return _sheet != LetterSheet::shared().version() || _letters != Font::letters_version();
}

void WorldText::on_step(double /*seconds*/) {
    if (_is_old()) _write();
}

void WorldText::_write() {
    const Font& font = _style.font ? *_style.font : *Font::standard();
    const TextLines lines(_text, font, SHARPNESS);
    const float scale = _style.height / SHARPNESS;
    const glm::vec2 size(lines.width(), lines.height());

    LetterSheet& sheet = LetterSheet::shared();
    MeshBuilder on;
    const auto write = [&](float reach, const Colour& colour) {
        on.set_colour(colour);
        float y = lines.ascent() - size.y / 2;
        for (const TextLines::Line& line : lines.lines()) {
            lines.visit(line, std::string::npos, [&](const Font::Glyph& glyph, float x) {
                add_letter(on, sheet.letter(glyph, SHARPNESS, 0, reach), {x - line.width / 2, y}, scale);
            });
            y += lines.line_height();
        }
    };
    // The sheet may begin anew on the way, and then the letters so far have moved.
    for (int tries = 0; tries < 2; ++tries) {
        _sheet = sheet.version();
        on.take();
        if (_style.outline > 0) write(_style.outline / scale, _style.outline_colour);
        write(0, {});
        if (_sheet == sheet.version()) break;
    }
    _letters = Font::letters_version();
    _size = size * scale;
    mesh()->clear();
    if (on.corner_count() > 0) mesh()->add(on.take());
    set_bounds(Box::around(glm::vec3(0), glm::vec3(_size.x + 2 * _style.outline)));
}
