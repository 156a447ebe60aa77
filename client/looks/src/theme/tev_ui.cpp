/*
 * Holds the look shared by the interface: fonts, boxes, button states, scroll bars, and texts
 * measured or cut to fit. Callers build a BoxStyle with box(), may add a shadow or a glow, and
 * pass it to style_button(), which derives the other states from it. Fonts and the grey material
 * are loaded on first use and then shared by all callers.
 */
#include "client/theme/tev_ui.h"

#include <algorithm>

#include "client/theme/icons.h"
#include "core/text.h"
#include "scene/material.h"

const Font::Ptr& TevUI::pixel_font() {
    static const Font::Ptr font = Font::load("fonts/pixelify_sans.ttf");
    return font;
}

const Font::Ptr& TevUI::tiny_font() {
    static const Font::Ptr font = Font::load("fonts/press_start_2p.ttf");
    return font;
}

// --- Boxes, texts and buttons ---

BoxStyle TevUI::box(const Colour& ground, const Colour& border, float border_width, float radius,
                    const Sides& margins) {
    BoxStyle made;
    made.fill = ground;
    made.radius = radius;
    made.margins = margins;
    // Without a width the border colour is dropped and the default stays.
    if (border_width > 0) {
        made.border = border;
        made.border_width = border_width;
    }
    return made;
}

// Changes the box it is given and returns the same one, so calls can be nested; glow() does
// likewise.
BoxStyle& TevUI::drop_shadow(BoxStyle& box, const Colour& colour, float down) {
    box.shadow = colour;
    box.shadow_size = down;
    box.shadow_offset = {0, down};
    return box;
}

BoxStyle& TevUI::glow(BoxStyle& box, const Colour& colour, float size) {
    box.shadow = colour;
    box.shadow_size = size;
    box.shadow_offset = {0, 0};
    return box;
}

TextStyle TevUI::label_settings(const Font::Ptr& font, float size, const Colour& colour) {
    return {font, size, colour};
}

void TevUI::caret(Field& field, const Colour& colour) { field.set_caret_look(colour, CARET_WIDTH, false); }

namespace {

// Where Tab has led, and Enter would press.
BoxStyle focused(BoxStyle box) {
    // The new border has to stand out from the old one: blue above 0.5 counts as pale and turns
    // gold, the rest take the light text colour.
    const bool is_pale = box.border.b > 0.5f;  // and not gold
    box.border = is_pale ? TevUI::GOLD : TevUI::PANEL_TEXT;
    // A box without a border would show no change of colour, so it gets a thin one.
    if (box.border_width == Sides()) box.border_width = 1;
    // The white carries the fill's own alpha, so a see-through box stays as see-through as it was.
    box.fill = box.fill.mixed({1, 1, 1, box.fill.a}, 0.12f);
    return box;
}

}  // namespace

// Sets the normal look and the focused, pressed and disabled ones made from it. A null font keeps
// the one the button has.
void TevUI::style_button(Button& button, const BoxStyle& box, const Font::Ptr& font, float size, const Colour& colour) {
    constexpr float SINKS = 3, LIGHTENS = 0.12f, FADES = 0.45f;
    BoxStyle down = box;
    down.fill = box.fill.mixed({1, 1, 1, box.fill.a}, LIGHTENS);
    down.shadow_size = 0;
    down.shadow_offset = {0, 0};
    const Sides room = box.room();
    down.margins_in_border = false;
    // Pressed, the content sinks by 3 while the height stays: room of 8 above and below becomes 11
    // and 5. With less than 3 below, the bottom stops at 0.
    down.margins = {room.left, room.top + SINKS, room.right, std::max(room.bottom - SINKS, 0.0f)};
    BoxStyle off = box;
    // Fading multiplies the alpha, so parts that were half clear stay clearer than the rest: 0.8
    // becomes 0.36.
    for (Colour* const part : {&off.fill, &off.border, &off.shadow}) part->a *= FADES;

    button.set_box(box);
    button.set_box(Button::State::FOCUSED, focused(box));
    button.set_box(Button::State::DOWN, down);
    button.set_box(Button::State::DISABLED, off);
    TextStyle style = button.text_style();
    if (font) style.font = font;
    style.size = size;
    style.colour = colour;
    button.set_text_style(style);
    button.set_text_colour(Button::State::DISABLED, colour.with_alpha(colour.a * FADES));
}

std::unique_ptr<Button> TevUI::close_button(bool on_light) {
    auto button = std::make_unique<Button>();
    button->set_least_size({44, 44});
    const BoxStyle look = box(Colour{0, 0, 0, 0}, on_light ? GOLD_OUTLINE : PINK, 2, 11);
    button->set_box(look);
    button->set_box(Button::State::FOCUSED, focused(look));
    button->add(x_icon(on_light ? INK_SOFT : PANEL_TEXT, 2.5f));
    return button;
}

// One material for all users, so a change to it shows on each of them.
const std::shared_ptr<ShaderMaterial>& TevUI::greyed() {
    static const auto material =
        std::make_shared<ShaderMaterial>(Shader::load("client/shaders/greyed.glsl", Shader::Kind::FLAT));
    return material;
}

void TevUI::style_bar(Scroller& scroller) {
    scroller.set_bar(6, box(PANEL_RULE, {}, 0, 3), box(TAB_INACTIVE, {}, 0, 3));
}

void TevUI::pass_through(Control& root) {
    // A button keeps its pointer setting and so does all inside it, which leaves it pressable in a
    // panel that lets the pointer through. Controls added later are not touched.
    if (dynamic_cast<const Button*>(&root)) return;
    root.set_pointer(Control::Pointer::IGNORES);
    for (const auto& child : root.children())
        if (auto* const control = dynamic_cast<Control*>(child.get())) pass_through(*control);
}

// --- Texts that fit ---

std::string TevUI::truncate(std::string_view text, std::size_t most_letters) {
    if (Text::length(text) <= most_letters) return std::string(text);
    // The dots count towards the limit: of 10 letters, 7 are kept. At limits of 4 or less one
    // letter still stays, which makes four with the dots.
    return Text::part(text, 0, most_letters > 4 ? most_letters - 3 : 1) + "...";
}

float TevUI::text_height(std::string_view text, const Font::Ptr& font, float size, float width, float spacing) {
    const Font& face = font ? *font : *Font::standard();
    return TextLines(text, face, size).height(width, spacing);
}

// Measures at the size given and not at the label's own, so sizes can be tried out. The label must
// already have its width, from which the box's room at the sides is taken.
float TevUI::wrapped_height(const Label& label, float size) {
    const TextStyle& style = label.style();
    return text_height(label.text(), style.font, size, label.size().x - label.box().room().across(),
                       style.line_spacing);
}

void TevUI::shrink_to_fit(Label& label, float least_size) { label.set_smallest(least_size); }
