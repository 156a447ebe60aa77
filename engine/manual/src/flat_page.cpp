/*
 * Supplies the look that flat pages share: a palette, two fonts, box styles for cards and buttons,
 * and one panel across the middle of the screen. A page calls middle() and builds its contents
 * into the panel it gets back. That first call also resets the scene's surroundings, so a page
 * that wants its own must set them afterwards.
 */
#include "manual/flat_page.h"

#include "scene/platform.h"

const Colour FlatPage::INK = hex("2c2115");
const Colour FlatPage::INK_SOFT = hex("6b5636");
const Colour FlatPage::LIGHT = hex("f2ead8");
const Colour FlatPage::GOLD = hex("f0b429");
const Colour FlatPage::PLUM = hex("2a2135");
const Colour FlatPage::CREAM = hex("fdf6e6");

const Font::Ptr& FlatPage::pixel_font() {
    static const Font::Ptr font = Font::load("fonts/pixelify_sans.ttf");
    return font;
}

const Font::Ptr& FlatPage::tiny_font() {
    static const Font::Ptr font = Font::load("fonts/press_start_2p.ttf");
    return font;
}

BoxStyle FlatPage::card(const Colour& ground, const Colour& border) {
    BoxStyle box;
    box.fill = ground;
    box.border = border;
    box.border_width = 2;
    box.radius = 10;
    box.margins = {12, 8};
    box.shadow = {0, 0, 0, 0.35f};
    box.shadow_size = 4;
    box.shadow_offset = {0, 3};
    return box;
}

std::unique_ptr<Button> FlatPage::button(const std::string& text) {
    auto made = std::make_unique<Button>(text, TextStyle{pixel_font(), 15, LIGHT});
    BoxStyle box;
    box.fill = PLUM.with_alpha(0.75f);
    box.border = GOLD;
    box.border_width = 2;
    box.radius = 12;
    box.margins = {16, 8};
    made->set_box(box);
    // The other states start from a copy of the normal box, so a change to its border or radius
    // above reaches them too.
    BoxStyle over = box;
    over.fill = hex("3d3350");
    made->set_box(Button::State::OVER, over);
    made->set_box(Button::State::FOCUSED, over);
    BoxStyle down = box;
    down.fill = hex("5a4a76");
    // What the top margin gains the bottom one loses, so the words sink by 2 while the button
    // keeps its height.
    down.margins.top += 2;
    down.margins.bottom -= 2;
    made->set_box(Button::State::DOWN, down);
    BoxStyle off = box;
    off.border = hex("6b6078");
    made->set_box(Button::State::DISABLED, off);
    return made;
}

bool FlatPage::is_still() const { return Platform::current().window().empty(); }

Panel& FlatPage::middle() {
    if (_middle) return *_middle;
    scene()->root().surroundings = {};
    scene()->root().surroundings.colour = hex("463a5c");
    _middle = &make<Panel>();
    // Left 0 and right 1 span the whole width; top and bottom both at 0.5 tie the panel to the
    // middle line.
    _middle->set_edges({0, 0.5f, 1, 0.5f}, 0, {0.5f, 0.5f});
    _middle->set_margins(14);
    return *_middle;
}
