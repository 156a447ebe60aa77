/*
 * Shows the row at the top right: an area label, a chip with the state of the session, and a retry
 * button while offline. Session signals change the chip's words, and each change of words measures
 * the chip again, so that it keeps clear of what give_way reported. The chip opens a menu that
 * hangs outside the row, so the row has to close it when it fades or is hidden.
 */
#include "screens/shell/top_row.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "scene/platform.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr float GAP = 8, FROM_RIGHT = 12, FROM_TOP = 10, MENU_TOP = 40, MENU_WIDTH = 210;

TextStyle name_letters() {
    TextStyle letters = label_settings(pixel_font(), 17, {1, 1, 1, 1});
    letters.outline = 6;
    letters.outline_colour = {0, 0, 0, 0.9f};
    letters.shadow = {0, 0, 0, 0.55f};
    letters.shadow_offset = {0, 2};
    return letters;
}

std::string words_for(const AccountSession& session) {
    const PlayerAccount& account = session.account();
    switch (session.state()) {
        case AccountSession::BOOT:
        case AccountSession::RESTORING:
            return "Connecting…";
        case AccountSession::OFFLINE:
            if (account.display_name.empty()) return "Can't reach the realm — retrying";
            return Text::format("Can't reach the realm — retrying (%s)", account.display_name);
        case AccountSession::SIGNED_IN:
        case AccountSession::NO_ACCOUNT:
            break;
    }
    // Both settled states end here, and the account itself decides between the words.
    return account.is_signed_in() ? Text::format("Signed in as %s", account.display_name) : "Not signed in";
}

}  // namespace

TopRow::TopRow(AccountSession& session)
    : Row(GAP),
      _session(session),
      _area(make<Label>("", name_letters())),
      _chip(make<Button>(words_for(session))),
      _retry_button(make<Button>("Retry")) {
    set_name("TopRow");
    _area.set_align(Align::END, Align::CENTRE);
    const BoxStyle pill = TevUI::box(PLUM, GOLD, 2, 999, {12, 4});
    for (Button* const button : {&_chip, &_retry_button}) {
        style_button(*button, pill, nullptr, 12, PANEL_TEXT);
        button->set_align(Align::END, Align::CENTRE);
    }
    _retry_button.set_visible(false);
    _chip.set_ellipsis();
    say(words_for(session));
    _chip.pressed.connect([this] { _press_chip(); });
    _retry_button.pressed.connect([this] { _session.hurry(); });

    session.state_changed.connect(*this, [this](AccountSession::SessionState state) { _follow(state); });
    session.display_name_changed.connect(*this, [this](const std::string&) { _follow(_session.state()); });
    // These words stand until the next change of state or name writes over them.
    session.server_updating.connect(*this, [this](const std::string& words, int) { say(words); });
}

void TopRow::on_enter() {
    screen()->resized.connect(*this, [this] { _fit(); });
    Platform::current().window_changed.connect(*this, [this] { _fit(); });
    _fit();
}

// Clear of what a notch covers, and larger upright.
void TopRow::_fit() {
    const Sides notches = screen()->safe_insets();
    const float scale = TevForms::upright_scale(screen()->size());
    set_pivot({1, 0});
    set_scale(scale);
    // The margins grow with the scale, the notch does not: at scale 1.5 with 20 covered on the
    // right, the row ends 12 * 1.5 + 20 = 38 from the edge.
    pin({1, 0}, {-FROM_RIGHT * scale - notches.right, FROM_TOP * scale + notches.top});
}

void TopRow::say(const std::string& words) {
    _chip.set_text(words);
    _fit_words();
}

// Long ones end before they come to the middle of the screen, and to what stands there.
void TopRow::_fit_words() {
    constexpr float WIDEST = 230, LEAST = 70;
    const float around = _chip.box().margins.across();
    const float beside = _retry_button.visible() ? _retry_button.least_width() + GAP : 0;
    // Measured on the screen, then divided by the scale into the row's own units. With the row
    // ending at 1268, 1100 taken, scale 1 and no retry button, 168 - 8 leaves 160.
    const float free = (screen_rect().end().x - _taken_until) / scale().x - beside - GAP;
    // Zero means that nothing is in the way. Where too little room is left, the limit still stays
    // at 70.
    const float room = _taken_until > 0 ? std::clamp(free, LEAST, WIDEST) : WIDEST;
    _chip.set_least_size({std::min(std::ceil(_chip.text_style().width(_chip.text())) + around + 1, room), 0});
}

void TopRow::give_way(float until) {
    // Only the opacity changes, so the label keeps its place in the row and its left edge can be
    // compared again next time.
    _area.set_opacity(_area.screen_rect().at.x < until ? 0 : 1);
    if (std::exchange(_taken_until, until) != until) _fit_words();
}

void TopRow::_follow(AccountSession::SessionState state) {
    // Set before the words, since _fit_words takes the button's width off the room.
    _retry_button.set_visible(state == AccountSession::OFFLINE);
    say(words_for(_session));
}

void TopRow::fade(bool shown, double seconds, double delay) {
    // Deaf at once, even when the fading itself waits for its delay.
    set_deaf(!shown);
    if (!shown) close_menu();
    tween("fade")->to(Drive::opacity(*this), shown ? 1.f : 0.f, seconds, Curve::LINEAR, delay);
}

void TopRow::on_shown(bool shown) {
    if (!shown) close_menu();
}

// --- The menu ---

void TopRow::_press_chip() {
    if (_menu)
        close_menu();
    else
        _open_menu();
}

void TopRow::close_menu() {
    // Freed later because the menu's own handlers call this; the handle is emptied now, so that
    // the next press opens a new menu.
    if (Control* const menu = _menu.get()) menu->free_later();
    _menu = {};
}

void TopRow::_open_menu() {
    // The scrim fills the space behind the card to catch presses beside it, which close the menu.
    Control& scrim = above()->make<Control>("ProfileMenu");
    _menu = scrim;
    FullPanel::on_escape(scrim, [this] { close_menu(); });
    scrim.fill();
    scrim.set_pointer(Control::Pointer::STOPS);
    scrim.heard().connect([this](ScreenEvent& event) {
        if (event.type == InputEvent::Type::POINTER_DOWN || event.type == InputEvent::Type::TOUCH_DOWN) close_menu();
    });

    Panel& card = scrim.make<Panel>(TevUI::box(PLUM, GOLD, 3, 12, 10));
    card.set_pivot({1, 0});
    card.set_scale(scale());
    // The row's right end, counted from the scrim's right edge: a row at 1000 that is 200 wide, in
    // a scrim of 1280, gives -80. The card's top lies 30 times the scale below the row's.
    card.pin({1, 0}, position() + size() * glm::vec2(1, 0) - glm::vec2(scrim.size().x, 0) +
                         glm::vec2(0, (MENU_TOP - FROM_TOP) * scale().y));
    card.set_least_size({MENU_WIDTH, 0});
    card.set_pointer(Control::Pointer::STOPS);
    Column& rows = card.make<Column>(6);
    const std::string& name = _session.account().display_name;
    rows.make<Label>(name.empty() ? "Not signed in" : name, label_settings(pixel_font(), 18, GOLD));
    Control& rule = rows.make<Control>();
    rule.set_box(TevUI::box(PANEL_RULE));
    rule.set_least_size({0, 2});
    for (const Entry& entry : _entries)
        rows.add(TevForms::action_button(entry.words)).pressed.connect([this, chosen = entry.chosen] {
            close_menu();
            const std::function<void()> then = chosen;  // this handler may go with the row
            then();
        });
}
