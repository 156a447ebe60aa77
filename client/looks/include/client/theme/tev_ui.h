// The one look of everything in 2D: cream cards on plum night with gold edges.
#pragma once

#include <cstdint>

#include "ui/button.h"
#include "ui/field.h"
#include "ui/label.h"
#include "ui/scroller.h"

namespace TevUI {

constexpr Colour rgb(std::uint32_t hex, float alpha = 1) {
    const auto part = [hex](int shift) { return static_cast<float>(hex >> shift & 0xff) / 255; };
    return {part(16), part(8), part(0), alpha};
}

inline constexpr Colour CREAM = rgb(0xf6ecd7);
inline constexpr Colour CARD_BG = rgb(0xfdf6e6);
inline constexpr Colour LINE = rgb(0xd9c391);      // fine lines on cards
inline constexpr Colour INK = rgb(0x2c2115);       // on light grounds
inline constexpr Colour INK_SOFT = rgb(0x6b5636);  // what matters less there
inline constexpr Colour GOLD = rgb(0xf0b429);
inline constexpr Colour GOLD_OUTLINE = rgb(0x7a4a0e);
inline constexpr Colour SKY = rgb(0x8ecdf2);
inline constexpr Colour LEAF_DEEP = rgb(0x2f6b33);
inline constexpr Colour LEAF_BRIGHT = rgb(0x7cc46a);
inline constexpr Colour PLUM = rgb(0x2a2135);        // the ground of dark panels
inline constexpr Colour PINK = rgb(0xd4548c);        // errors, and the way out
inline constexpr Colour PANEL_TEXT = rgb(0xf2ead8);  // on dark panels
inline constexpr Colour GOLD_LABEL = rgb(0xf5d98a);  // headings there
inline constexpr Colour CINNABAR = rgb(0xa62b1f);
inline constexpr Colour UNKNOWN_CARD_GROUND = rgb(0xc9bda3);  // what the player has not found yet
inline constexpr Colour UNKNOWN_TILE_GROUND = rgb(0x5a5064);
inline constexpr Colour UNKNOWN_LINE = INK_SOFT;
inline constexpr Colour TAB_INACTIVE = rgb(0xa394b5);  // hints, too
inline constexpr Colour PANEL_RULE = rgb(0x3d3350);    // thin rules on dark panels
inline constexpr Colour SCRIM = rgb(0x1c1426, 0.82f);  // over all that has to wait
inline constexpr Colour ART_WINDOW_VEIL = CARD_BG.with_alpha(0.55f);
inline constexpr Colour PLUM_VEIL = PLUM.with_alpha(0.75f);  // the ground of buttons

inline constexpr float CARET_WIDTH = 2;

const Font::Ptr& pixel_font();  // titles, names and plates
const Font::Ptr& tiny_font();   // numbers

// --- Colours ---

constexpr Colour lift_colour(const Colour& colour) { return colour.mixed(CREAM, 0.18f); }

// The ground behind the picture of an element of that colour.
constexpr Colour art_window_ground(const Colour& element_colour) {
    return lift_colour(element_colour).mixed(CARD_BG, ART_WINDOW_VEIL.a);
}

constexpr const Colour& ink_for(const Colour& ground) {
    return (0.299f * ground.r + 0.587f * ground.g + 0.114f * ground.b) * 255 > 140 ? INK : CARD_BG;
}

// --- Boxes, texts and buttons ---

BoxStyle box(const Colour& ground, const Colour& border = {0, 0, 0, 0}, float border_width = 0, float radius = 0,
             const Sides& margins = BoxStyle::AS_BORDER);
BoxStyle& drop_shadow(BoxStyle& box, const Colour& colour, float down);  // straight below it
BoxStyle& glow(BoxStyle& box, const Colour& colour, float size);         // all around it
TextStyle label_settings(const Font::Ptr& font, float size, const Colour& colour);

void caret(Field& field, const Colour& colour = INK);  // that never blinks

// While it is held down it grows lighter, and sinks into its shadow. Without a font it keeps its own.
void style_button(Button& button, const BoxStyle& box, const Font::Ptr& font, float size, const Colour& colour);

std::unique_ptr<Button> close_button(bool on_light = false);
const std::shared_ptr<ShaderMaterial>& greyed();  // paints pictures of what the player lacks
void style_bar(Scroller& scroller);               // on dark panels

// Presses fall through to what lies behind, but for those on buttons.
void pass_through(Control& root);

// --- Texts that fit ---

std::string truncate(std::string_view text, std::size_t most_letters);  // with "..." at its end

float text_height(std::string_view text, const Font::Ptr& font, float size, float width, float spacing = 3);
float wrapped_height(const Label& label, float size);  // of its words at its present width

// The words stay within the label's box, whatever size that takes: its letters get smaller, but never below the least.
void shrink_to_fit(Label& label, float least_size);

}  // namespace TevUI
