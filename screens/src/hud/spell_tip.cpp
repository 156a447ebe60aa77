/*
 * Pops up a panel with a spell's sign and a message, and takes it away once the given seconds have
 * passed.
 */
#include "screens/hud/spell_tip.h"

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "screens/hud/spell_bar.h"

using namespace TevUI;

SpellTip::SpellTip(SpellBar& bar)
    : Panel(TevUI::box(PLUM, GOLD, 2, 10, {16, 8})),
      _bar(bar),
      _sign(make<Row>(10).make<Image>()),
      _words(_sign.above()->make<Label>("", label_settings(pixel_font(), 15, GOLD_LABEL))) {
    set_name("SpellTip");
    _sign.set_least_size(glm::vec2(48));
    _words.set_align(Align::BEGIN, Align::CENTRE);
    set_deaf(true);
    set_visible(false);
}

void SpellTip::show(const std::string& spell, const std::string& message, bool owned, double seconds) {
    _sign.set_texture(SpellSigns::sign_of(spell));
    _words.set_text(message);
    set_visible(true);
    // The wait runs under the name "hide"; the tip hides itself and needs no second call.
    tween("hide")->wait(seconds).then().call([this] { set_visible(false); });
    // The tip shows either way, but the bar pulses only for an owned spell.
    if (owned) _bar.pulse(spell);
}
