#include "screens/elements/element_card.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "client/theme/element_db.h"
#include "core/text.h"
#include "screens/elements/model_picture.h"

using namespace TevUI;

namespace {

constexpr float BODY_RADIUS = 13;
constexpr float UNKNOWN_PAD = 5;
constexpr float NEARLY = 0.5f;  // a text that is so much too high still fits

Control& fill_with(Control& parent, const BoxStyle& look, float inset = 0) {
    Control& made = parent.make<Control>();
    made.fill(inset);
    made.set_box(look);
    return made;
}

BoxStyle shade(BoxStyle look) {
    drop_shadow(look, INK.with_alpha(0.35f), 6);
    look.shadow_size = 12;
    return look;
}

std::shared_ptr<ShaderMaterial> shader(const char* file) {
    static std::map<std::string, std::shared_ptr<Shader>> loaded;
    std::shared_ptr<Shader>& known = loaded[file];
    if (!known) known = Shader::load(file, Shader::Kind::FLAT);
    return std::make_shared<ShaderMaterial>(known);
}

void set_colour(ShaderMaterial& material, const char* name, const Colour& colour) {
    material.values.set(name, ShaderValue(glm::vec4(colour.r, colour.g, colour.b, colour.a)));
}

}  // namespace

// --- The six lines ---

HexagramFigure::HexagramFigure(const std::array<int, 6>& rows, const Colour& colour, float scale)
    : _rows(rows), _colour(colour), _scale(scale) {
    set_least_size(glm::vec2(LINE_W, 6 * LINE_H + 5 * GAP) * scale);
}

void HexagramFigure::paint(Pen& pen) {
    constexpr float HALF = 0.4f;  // of a broken line
    const glm::vec2 line = glm::vec2(LINE_W, LINE_H) * _scale;
    glm::vec2 at(0);
    for (const int row : _rows) {
        if (row == 1) {
            pen.rect({at, line}, _colour);
        } else {
            pen.rect({at, {line.x * HALF, line.y}}, _colour);
            pen.rect({at + glm::vec2(line.x * (1 - HALF), 0), {line.x * HALF, line.y}}, _colour);
        }
        at.y += (LINE_H + GAP) * _scale;
    }
}

// --- The card ---

float ElementCard::shown_scale(float room_height) {
    return std::clamp(room_height / CARD_SIZE.y, SHOWN_MIN_SCALE, SHOWN_MAX_SCALE);
}

ElementCard::TextFit ElementCard::fit_text(const std::function<float(float)>& height_at, float room) {
    TextFit fit;
    while (fit.px > FIT_FLOOR_PX && height_at(fit.px) > room + NEARLY) --fit.px;
    const float over = height_at(fit.px) - room;
    if (over > NEARLY) fit.art = std::clamp(ART_H - std::ceil(over), ART_MIN_H, ART_H);
    return fit;
}

ElementCard::ElementCard(const Element& element, bool owned) {
    set_least_size(CARD_SIZE);
    const RarityLook& look = RarityLook::of(element);
    if (owned)
        _add_frame(look);
    else
        _add_plain_frame();

    const auto ground = shader("client/shaders/card_body.glsl");
    set_colour(*ground, "ground_color", owned ? lift_colour(hex(element.colour)) : UNKNOWN_CARD_GROUND);
    set_colour(*ground, "border_color", GOLD_OUTLINE);
    ground->values.set("corner_radius", BODY_RADIUS);
    ground->values.set("border_width", 3);
    ShaderBox& body = make<ShaderBox>(ground);
    body.fill(owned ? look.pad : UNKNOWN_PAD);

    Column& parts = body.make<Column>(8);
    parts.fill(12);
    _add_banner(parts, element, owned);
    Panel& art = _add_art(parts, element, owned);

    Panel& box = parts.make<Panel>(TevUI::box(CARD_BG.with_alpha(0.94f), LINE, 2, 9, {11, 9}));
    box.set_stretch(1);
    Control& window = box.make<Control>();
    window.set_clips(true);
    Label& text = window.make<Label>(ElementDB::card_text(element, owned), label_settings(nullptr, TEXT_PX, INK));
    text.set_wraps();
    text.fill();
    _fit = fit_text([&text](float px) { return wrapped_height(text, px); }, window.size().y);
    text.set_font_size(_fit.px);
    const float line = text.style().line_height() + text.style().line_spacing;
    const float room = window.size().y + ART_H - _fit.art + NEARLY + text.style().line_spacing;
    text.set_most_lines(static_cast<std::size_t>(room / line));
    art.set_least_size({0, _fit.art});
    pass_through(*this);
}

void ElementCard::_add_frame(const RarityLook& look) {
    const float radius = BODY_RADIUS + look.pad;
    BoxStyle halo = TevUI::box({0, 0, 0, 0}, {}, 0, radius);
    fill_with(*this, look.glow_size > 0 ? glow(halo, look.glow, look.glow_size) : shade(halo));

    const auto band = shader("client/shaders/rarity_frame.glsl");
    set_colour(*band, "c0", look.c0);
    set_colour(*band, "c1", look.c1);
    set_colour(*band, "c2", look.c2);
    band->values.set("corner_radius", radius);
    band->values.set("mode", look.mode);
    band->values.set("period", look.period);
    make<ShaderBox>(band).fill();

    for (const RarityLook::Line& line : look.lines)
        if (line.width > 0)
            fill_with(*this, TevUI::box({0, 0, 0, 0}, line.colour, line.width, radius - line.inset), line.inset);
}

void ElementCard::_add_plain_frame() {
    fill_with(*this, shade(TevUI::box(rgb(0x8a5a1c).mixed(GOLD_OUTLINE, 0.5f), {}, 0, BODY_RADIUS + UNKNOWN_PAD)));
}

void ElementCard::_add_banner(Column& parts, const Element& element, bool owned) {
    constexpr float NAME_PX = 27, NAME_FLOOR_PX = 20, OVERLAP = 10;
    Column& banner = parts.make<Column>(-OVERLAP);
    Label& name = banner.make<Label>(owned ? element.name : "???", label_settings(pixel_font(), NAME_PX, INK));
    name.set_box(TevUI::box(CARD_BG, GOLD_OUTLINE, 3, 10, {10, 7, 10, 11}));  // the plate covers no letter
    name.set_text_align(TextAlign::CENTRE);
    name.set_wraps();
    const float room = CARD_SIZE.x - 2 * (owned ? RarityLook::of(element).pad : UNKNOWN_PAD) - 50;
    TextStyle style = name.style();
    while (style.size > NAME_FLOOR_PX && style.width(name.text()) > room) --style.size;
    name.set_style(style);

    const RarityLook& look = RarityLook::of(element);
    Panel& plate = banner.make<Panel>();
    plate.set_align(Align::CENTRE, Align::FILL);
    if (!owned) {
        plate.set_box(TevUI::box(CARD_BG.with_alpha(0.95f), GOLD_OUTLINE, 1, 6, {8, 3}));
        plate.make<Label>("UNKNOWN", label_settings(pixel_font(), 12, INK_SOFT));
        return;
    }
    plate.set_box(TevUI::box(look.plate.fill, look.plate.edge, 2, 7, {12, 2, 12, 3}));
    if (look.has_rainbow) plate.make<RainbowRing>(7.0f, 2.0f);
    plate.make<Label>(Text::upper(look.tier), label_settings(pixel_font(), 16, look.plate.ink));
}

Panel& ElementCard::_add_art(Column& parts, const Element& element, bool owned) {
    constexpr float CHIP_INSET = 8, NUMBER_PX = 11;
    Panel& art = parts.make<Panel>(TevUI::box(ART_WINDOW_VEIL, {}, 0, 10));
    art.set_least_size({0, ART_H});
    art.set_drawing([](Pen& pen) {
        constexpr float DASH = 7, WIDTH = 2, ROUND = 9;
        const Colour colour = GOLD_OUTLINE.with_alpha(0.55f);
        const Rect edge = Rect{{0, 0}, pen.size()}.grown(-1);
        const glm::vec2 low = edge.at, high = edge.end();
        pen.dashes({low.x + ROUND, low.y}, {high.x - ROUND, low.y}, colour, WIDTH, DASH);
        pen.dashes({high.x, low.y + ROUND}, {high.x, high.y - ROUND}, colour, WIDTH, DASH);
        pen.dashes({high.x - ROUND, high.y}, {low.x + ROUND, high.y}, colour, WIDTH, DASH);
        pen.dashes({low.x, high.y - ROUND}, {low.x, low.y + ROUND}, colour, WIDTH, DASH);
    });
    if (!owned)
        art.make<Label>("?", label_settings(pixel_font(), 76, INK_SOFT))
            .set_text_align(TextAlign::CENTRE, Align::CENTRE);
    else if (!element.model.empty())
        art.make<ItemPreview3D>(element.model, hex(element.colour));
    if (!owned || element.model.empty())
        art.make<Label>("ART", label_settings(nullptr, 9, INK_SOFT.with_alpha(0.75f))).pin({1, 1}, {-8, -6});

    BoxStyle look = TevUI::box(CARD_BG, GOLD_OUTLINE, 2, 6, {6, 4});
    Panel& chip = art.make<Panel>(drop_shadow(look, GOLD_OUTLINE.with_alpha(0.35f), 2));
    chip.pin({0, 1}, {CHIP_INSET, -CHIP_INSET});
    Row& row = chip.make<Row>(5);
    row.make<HexagramFigure>(ElementDB::hexagram_rows(element), owned ? CINNABAR : UNKNOWN_LINE, 0.75f);
    row.make<Label>(std::to_string(element.kw), label_settings(tiny_font(), NUMBER_PX, GOLD_OUTLINE))
        .set_align(Align::FILL, Align::CENTRE);
    return art;
}
