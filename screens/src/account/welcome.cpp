#include "welcome.h"

#include <utility>

#include "screens/forms/tev_forms.h"

using namespace TevUI;

Welcome::Welcome(AccountDesk& desk)
    : _desk(desk), _own(character.make<OwnCharacter>(desk, OwnCharacter::Place::WELCOME)) {
    constexpr float HEADING_PX = 26, OUTLINE = 5;
    fill({0, -34, 0, -18});  // the character reaches up between the knots
    TextStyle heading = label_settings(pixel_font(), HEADING_PX, GOLD);
    heading.outline = OUTLINE;
    heading.outline_colour = GOLD_OUTLINE;
    words.make<Label>("Welcome to Quillhaven", heading).set_wraps();
    Label& hint = words.add(AccountParts::paragraph("", 15, PANEL_TEXT));
    const auto tell = [this, &hint] { hint.set_text(welcome_hint_for(_own.is_name_locked())); };
    _own.name_locked_changed.connect(tell);
    tell();

    _begin = &way_on.make<Button>("Begin");
    BoxStyle look = TevUI::box(PLUM, GOLD, 3, 16, {34, 0});
    style_button(*_begin, drop_shadow(look, GOLD_OUTLINE, 4), pixel_font(), 26, GOLD_LABEL);
    _begin->set_least_size({180, 58});
    _begin->set_align(Align::BEGIN, Align::BEGIN);
    // Which ends the typing: the realm may have refused the name before the finger goes up.
    _begin->pressed_down.connect([this] { _sends_name = _own.is_name_unsaved() || _own.is_saving_name(); });
    _begin->pressed.connect([this] {
        _begin->set_disabled(true);
        _tasks.start([this] { return _go_in(); });
    });
    way_on.add(TevForms::hint_label()).set_text("You can change it any time on your Account page.");

    // Who signed up by e-mail has chosen already, and comes here only when that look was lost on its way.
    if (desk.account().login_provider == "email")
        _own.box().show_note("your look couldn't be saved — please choose it again");
}

std::string Welcome::welcome_hint_for(bool name_locked) {
    return name_locked ? "This is your name in Tev. Tap New name for another one, and the buttons on the frame to "
                         "change your look."
                       : "This is your name in Tev. Tap it to type your own, and the buttons on the frame to change "
                         "your look.";
}

// With all that is still being saved.
Task<> Welcome::_go_in() {
    const bool was_saving = std::exchange(_sends_name, false) || _own.is_saving_name();
    while (_desk.is_busy() || _own.is_saving_name()) co_await Wait::next_frame();
    bool refused = was_saving && _own.is_name_refused();
    if (!refused && _own.is_name_unsaved()) {
        _own.submit_name();
        while (_own.is_saving_name()) co_await Wait::next_frame();
        refused = _own.is_name_refused();
    }
    if (refused) {
        _begin->set_disabled(false);
        co_return;
    }
    _desk.session.sign_in->finish_welcome();
    finished();
}
