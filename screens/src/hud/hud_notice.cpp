#include "screens/hud/hud_notice.h"

#include "client/theme/tev_ui.h"
#include "wrap_within.h"

HudNotice::HudNotice(std::string name)
    : Panel(TevUI::box(TevUI::PLUM, TevUI::GOLD, 2, 10, {16, 8})),
      _words(make<Label>("", TevUI::label_settings(TevUI::pixel_font(), 16, TevUI::GOLD_LABEL))) {
    set_name(std::move(name));
    _words.set_text_align(TextAlign::CENTRE);
    set_deaf(true);
    set_visible(false);
}

void HudNotice::say(const std::string& words) {
    _words.set_text(words);
    wrap_within(_room, _words);
    set_visible(!words.empty());
}

float HudNotice::whole_width() const { return _words.style().width(_words.text()) + box().margins.across(); }

void HudNotice::set_room(float width) {
    _room = width - box().margins.across();
    wrap_within(_room, _words);
}
