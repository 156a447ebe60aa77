#include "screens/hud/hud_notice.h"

#include "client/theme/tev_ui.h"

HudNotice::HudNotice(std::string name)
    : Panel(TevUI::box(TevUI::PLUM, TevUI::GOLD, 2, 10, {16, 8})),
      _words(make<Label>("", TevUI::label_settings(TevUI::pixel_font(), 16, TevUI::GOLD_LABEL))) {
    set_name(std::move(name));
    set_deaf(true);
    set_visible(false);
}

void HudNotice::say(const std::string& words) {
    _words.set_text(words);
    set_visible(!words.empty());
}
