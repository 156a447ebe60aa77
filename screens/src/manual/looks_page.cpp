// Fonts, boxes and icons, and words that fit their box.
#include "client/theme/icons.h"
#include "screens/manual/page.h"

using namespace TevUI;

namespace {

void fonts(Column& column, const std::string& player, const Colour& ink, const Colour& soft) {
    column.make<Label>(player, label_settings(pixel_font(), 22, ink)).set_ellipsis();
    column.make<Label>("Fire Crystal, first five flowers", label_settings(pixel_font(), 15, ink));
    column.make<Label>("12/40", label_settings(tiny_font(), 8, ink));
    Label& words = column.make<Label>("A pinch of frost for the kettle — and two of the moss that grows behind it.",
                                      label_settings(nullptr, 13, soft));
    words.set_wraps();
}

void boxes(Column& column) {
    Row& row = column.make<Row>(16);
    const auto show = [&row](BoxStyle look, const char* name, const Colour& ink) {
        look.margins = {6, 16};
        Label& label = row.make<Label>(name, label_settings(nullptr, 12, ink));
        label.set_box(look);
        label.set_text_align(TextAlign::CENTRE, Align::CENTRE);
        label.set_stretch(1);
    };
    show(box(CARD_BG, LINE, 2, 8), "card", INK);
    BoxStyle raised = box(GOLD, GOLD_OUTLINE, 3, 14);
    show(drop_shadow(raised, GOLD_OUTLINE.with_alpha(0.6f), 3), "raised", INK);
    BoxStyle glowing = box(PLUM, GOLD, 2, 12);
    show(glow(glowing, GOLD.with_alpha(0.5f), 10), "glowing", PANEL_TEXT);
}

void icons(Column& column) {
    Row& row = column.make<Row>(14);
    row.add(close_button()).set_align(Align::FILL, Align::CENTRE);
    Panel& light = row.make<Panel>(BoxStyle{.fill = CARD_BG, .radius = 10, .margins = 6});
    light.add(close_button(true));
    for (const bool apple : {false, true})
        for (const float size : {18.0f, 32.0f})
            row.add(share_icon(PANEL_TEXT, size, apple)).set_align(Align::FILL, Align::CENTRE);
}

void fitting(Column& column, const std::string& player) {
    Row& row = column.make<Row>(8);
    row.set_stretch(1);
    for (const float width : {1.0f, 0.5f}) {
        Label& label = row.make<Label>(player + " has found a Fire Crystal", label_settings(pixel_font(), 19, INK));
        label.set_box(BoxStyle{.fill = CREAM, .radius = 8, .margins = {10, 6}});
        label.set_wraps();
        label.set_least_size({0, 60});
        label.set_text_align(TextAlign::CENTRE, Align::CENTRE);
        label.set_stretch(width);
        shrink_to_fit(label, 9);
    }
}

}  // namespace

void looks_page(Panel& ground, const std::string& player) {
    Grid& grid = Manual::cards(ground, 2);
    fonts(Manual::card(grid, "On cards", true), player, INK, INK_SOFT);
    fonts(Manual::card(grid, "On plum"), player, PANEL_TEXT, TAB_INACTIVE);
    Column& left = Manual::card(grid, "Boxes and icons");
    boxes(left);
    icons(left);
    fitting(Manual::card(grid, "Words that fit"), player);
}
