/*
 * Shows one line of text in a box, hidden while empty, and lets it pop when urgent words change in
 * plain sight.
 */
#include "screens/hud/arena_line.h"

#include "client/theme/tev_ui.h"

using namespace TevUI;

ArenaLine::ArenaLine() : _text(make<Label>("", label_settings(pixel_font(), 15, GOLD_LABEL))) {
    set_name("ArenaLine");
    set_deaf(true);
    set_line("");
}

void ArenaLine::set_line(const std::string& text, bool urgent) {
    const bool changed = text != _text.text();
    _text.set_text(text);
    _text.set_colour(urgent ? PINK : GOLD_LABEL);
    set_box(TevUI::box(PLUM, urgent ? PINK : GOLD, 2, 10, {14, 5}));
    set_visible(!text.empty());
    const auto pop = tween("pop");
    // Back to full size before the return, so that a line arriving in the middle of a pop isn't
    // left enlarged.
    set_scale(1);
    if (!urgent || !changed || !shown()) return;
    set_scale(1.14f);
    pop->to(Drive::scale(*this), glm::vec2(1), 0.25, Curve::BACK_OUT);
}
