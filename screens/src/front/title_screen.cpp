/*
 * Shows the title and turns what the session, the realm notice and the preparing say into two
 * buttons and one line at the foot. Each change of these ends in _show_face, which asks _face for
 * the words and then sets the buttons anew. Presses don't rely on what was drawn: they ask the
 * session again and then send a signal on to the owner. All but the backdrop and the progress bar
 * stands in _room, which _arrange scales and keeps clear of the notches.
 */
#include "screens/front/title_screen.h"

#include <utility>

#include "client/link/realm_notice.h"
#include "client/session/account_session.h"
#include "client/session/device_choices.h"
#include "client/site/store_links.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "realm_notice_box.h"
#include "scene/platform.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"
#include "screens/player_state.h"
#include "title_parts.h"
#include "ui/images.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr const char* RESTING_LINE = "A world of wizardry, better together";
constexpr float EDGE = 20, TOP = 16;

TextStyle footer_look() {
    TextStyle style = label_settings(nullptr, 12, PANEL_TEXT.with_alpha(0.92f));
    style.shadow = SCRIM.with_alpha(0.8f);
    return style;
}

// With waits set, the button also gets a fainter look for its disabled state, for while a realm
// notice holds the player back.
void style_primary(Button& button, bool waits) {
    BoxStyle look = box(PLUM, GOLD, 3, 16, {34, 0});
    drop_shadow(look, GOLD_OUTLINE, 4);
    style_button(button, look, pixel_font(), 26, GOLD_LABEL);
    if (!waits) return;
    button.set_box(Button::State::DISABLED, box(PLUM.with_alpha(0.7f), GOLD_OUTLINE, 3, 16, {34, 0}));
    button.set_text_colour(Button::State::DISABLED, GOLD_LABEL.with_alpha(0.45f));
}

std::unique_ptr<Column> wordmark() {
    TextStyle style = label_settings(pixel_font(), 34, GOLD);
    style.outline = 7;
    style.outline_colour = GOLD_OUTLINE;
    style.shadow = SCRIM.with_alpha(0.55f);
    style.shadow_offset = {0, 4};
    style.shadow_outline = 3;
    auto column = std::make_unique<Column>(5);
    column->make<Label>("Quillhaven", style);
    column->make<WordmarkRule>().set_least_size({0, 5});
    return column;
}

}  // namespace

// An empty ghost together with lets_in means one thing only, that the client is outdated, and
// _show_face reads it so. A new face that lets the player in needs words for its ghost, or it
// would be taken for that one.
struct TitleScreen::Face {
    std::string primary;
    bool lets_in = false;
    std::string ghost{};  // "": there is none
};

TitleScreen::TitleScreen(const PlayerState* state, AccountSession* session)
    : Control("TitleScreen"),
      _state(state),
      _session(session),
      _room(make<Control>()),
      _primary(_room.make<Button>()),
      _ghost(_room.make<Button>()),
      _wordmark(_room.add(wordmark())),
      _footer(_room.make<Label>(RESTING_LINE, footer_look())),
      _realm(_room.make<Button>()),
      _share(_room.make<ShareButton>()),
      _realm_notice(_room.make<RealmNoticeBox>()),
      _progress(make<ProgressRule>()) {
    fill();
    set_box(TevUI::box(PLUM));
    set_pointer(Pointer::STOPS);
    // The picture and the gradient go in at 0 and 1, below the room and the progress bar, which
    // the initialisers have already made.
    Image& picture = add_at(0, std::make_unique<Image>(Texture::load("ui/title.jpg"), Image::Fit::COVER));
    picture.fill();
    const Colour clear = SCRIM.with_alpha(0);
    add_at(1, std::make_unique<Gradient>(
                  std::vector<ColourStop>{{0, SCRIM.with_alpha(0.28f)}, {0.34f, clear}, {1, SCRIM.with_alpha(0.34f)}}))
        .fill();
    // With the pivot in the corner, scaling leaves the room's upper left where _arrange puts it.
    _room.set_pivot({0, 0});

    _primary.set_least_size({0, 58});
    _primary.pressed.connect([this] { _press_primary(); });
    style_button(_ghost, TevUI::box(PLUM.with_alpha(0.55f), CARD_BG.with_alpha(0.85f), 2, 14, {EDGE, 0}), nullptr, 15,
                 PANEL_TEXT);
    _ghost.set_least_size({0, 48});
    _ghost.pressed.connect([this] { _press_ghost(); });

    _footer.set_text_align(TextAlign::CENTRE);
    _footer.set_wraps();
    style_button(_realm, TevUI::box(PLUM.with_alpha(0.62f), CARD_BG.with_alpha(0.7f), 1, 999, {TOP, 0}), nullptr, 14,
                 PANEL_TEXT);
    _realm.set_least_size({0, 48});
    _realm.pressed.connect([this] {
        // Asked again at the press, since the right to choose may have changed after _show_realm
        // last set the pointer.
        if (_lets_choose_realm()) realm_pressed();
    });
    set_realm_name("");

    _realm_notice.retry.connect([this] { realm_retry(); });
    _realm_notice.choose.connect([this] { realm_choose(); });
    _realm_notice.run.connect([this] { realm_offline(); });
    _progress.set_edges({0, 1, 1, 1}, {0, -3, 0, 0});
    _progress.set_visible(false);

    // The session may be null; the title then has nothing to follow and shows the face of one who
    // is signed in.
    if (session) {
        session->state_changed.connect(*this, [this](AccountSession::SessionState) { _show_face(); });
        session->client_outdated.connect(*this, [this] { _show_face(); });
    }
    _watch_device();
    _show_face();
    _arrange();
}

void TitleScreen::_arrange() {
    constexpr float NARROW = 640, SHORT_FOOT = 740, FOOT = 12, GAP = 12, TALL = 58, LOW = 48;
    const Sides notches = screen() ? screen()->safe_insets() : Sides();
    const float scale = TevForms::upright_scale(size());
    const Rect free = Rect{{0, 0}, size()}.without(notches);
    // The room's size is divided by the scale, so that it fills the free space once scaled: 1200
    // wide at a scale of 1.5 makes a room of 800. The widths below are compared with that 800, not
    // with the screen.
    _room.set_rect({free.at, free.size / scale});
    _room.set_scale(scale);

    // Where there is no room for it all side by side, it stands one above the other.
    const bool is_narrow = _room.size().x < NARROW;
    _primary.pin({0, 0}, {EDGE, TOP});
    is_narrow ? _ghost.pin({0, 0}, {EDGE, TOP + TALL + GAP}) : _ghost.pin({1, 0}, {-EDGE, TOP + (TALL - LOW) / 2});
    // The notice begins under the buttons. Side by side, the large one ends at 16 + 58 = 74, and
    // 90 leaves a gap; stacked, the ghost runs from 86 to 134, and 90 + 48 + 12 = 150 clears it
    // too.
    const float below = 90 + (is_narrow ? LOW + GAP : 0);
    _realm_notice.set_edges({0, 0, is_narrow ? 1.0f : 0.0f, 0},
                            {EDGE, below, is_narrow ? -EDGE : EDGE + RealmNoticeBox::LEAST_WIDTH, below});
    _realm_notice.set_columns(is_narrow ? 1 : 3);

    // Why the realm was lost takes the whole foot of a small phone.
    const float over_footer = _room.size().x < SHORT_FOOT ? 40 : 0;
    _footer.set_edges({0, 1, 1, 1}, {EDGE, -FOOT, -EDGE, -FOOT}, {0, 1});
    _wordmark.pin({0, 1}, {22, -32 - over_footer});
    _realm.pin({1, 1}, {-EDGE, -FOOT - over_footer});
    _share.pin({1, 1}, {-EDGE, -FOOT - LOW - GAP - over_footer});
}

// Whoever plays by keys alone begins at the large button.
void TitleScreen::on_enter() {
    FullPanel::on_key(*this, Key::TAB, [this] { _primary.focus(); });
}

// --- The way in ---

TitleScreen::Face TitleScreen::_face() const {
    using enum AccountSession::SessionState;
    // The order of the cases matters. An outdated client comes first, whatever the state, as
    // updating is then the only way on; a realm notice comes before the usual start, but only for
    // one who is signed in.
    const auto state = _session ? _session->state() : SIGNED_IN;
    if (_session && _session->director.is_outdated()) return {"Update now", true};
    if (state == SIGNED_IN && has_realm_notice())
        return {std::string(RealmNotice::start_label(_realm_notice.kind())), false, "Account"};
    if (state == SIGNED_IN) return {_state && _state->has_played() ? "Continue" : "Start Game", true, "Account"};
    if (state == NO_ACCOUNT) return {"New Adventurer", true, "I already have an account"};
    // Here lets_in stays false and the ghost empty: the large button only tells how things stand,
    // and can't be pressed.
    return {state == OFFLINE ? "Can't reach the realm…" : "Connecting…"};
}

void TitleScreen::_show_face() {
    const Face face = _face();
    const bool is_outdated = face.lets_in && face.ghost.empty();
    style_primary(_primary, has_realm_notice() && !is_outdated);
    _primary.set_text(face.primary);
    // Preparing locks both buttons, except that the way to an update stays open, as it needs
    // nothing that is being prepared.
    _primary.set_disabled(!face.lets_in || (is_preparing() && !is_outdated));
    _ghost.set_text(face.ghost);
    _ghost.set_visible(!face.ghost.empty());
    _ghost.set_disabled(is_preparing());
    if (is_outdated) _say(StoreLinks::update_footer());
    _show_realm();
}

// Goes through the same cases as _face, but by the state at the moment of the press. Whoever has
// no account is sent to sign up; anyone else, also without a session, to start.
void TitleScreen::_press_primary() {
    if (_session && _session->director.is_outdated()) {
        Platform::current().open_address(StoreLinks::update_url());
        return;
    }
    _session && _session->state() == AccountSession::NO_ACCOUNT ? signup_pressed() : start_pressed();
}

void TitleScreen::_press_ghost() {
    _session && _session->state() == AccountSession::NO_ACCOUNT ? signin_pressed() : account_pressed();
}

// --- The realm ---

void TitleScreen::set_realm_name(const std::string& name) {
    // An empty name stands for the home realm, so the button never shows a bare separator.
    _realm.set_text(Text::format("Realm · %s", name.empty() ? "Quillhaven" : name));
}

// Whoever has gone over to another realm would never get back.
bool TitleScreen::_lets_choose_realm() const { return DevMode::on() || (_session && _session->is_elsewhere()); }

void TitleScreen::_show_realm() {
    // Whoever may not choose still sees the realm's name, but can neither press it nor reach it by
    // keys.
    _realm.set_pointer(_lets_choose_realm() ? Pointer::STOPS : Pointer::IGNORES);
    _realm.set_focusable(_lets_choose_realm());
}

// Another screen may have changed meanwhile who is a developer.
void TitleScreen::on_shown(bool shown) {
    if (shown) _show_realm();
}

void TitleScreen::show_realm_notice(const JoinRefusal& refusal, std::int64_t retry_at_ms) {
    // The notice has to be told first: has_realm_notice goes by its kind, and _show_face reads
    // that for the words and the look of the large button.
    _realm_notice.tell(refusal, retry_at_ms);
    clear_notice();
    _show_face();
}

void TitleScreen::clear_realm_notice() {
    _realm_notice.clear();
    _show_face();
}

bool TitleScreen::has_realm_notice() const { return !_realm_notice.kind().empty(); }

// --- The line at the bottom ---

void TitleScreen::_say(const std::string& words) { _footer.set_text(words); }

void TitleScreen::set_preparing(const std::string& words) {
    _preparing = words;
    // Words of preparing go before a notice, and a notice before the resting line. The notice
    // stays in _notice meanwhile, so it comes back when this is called with empty words.
    _say(is_preparing() ? words : _notice.empty() ? RESTING_LINE : _notice);
    _show_face();
}

void TitleScreen::set_progress(float share) {
    // A share below zero hides the bar; 0 shows it empty.
    _progress.set_visible(share >= 0);
    _progress.set_fraction(share);
}

// Takes the footer even during preparing; the words of preparing stay stored, and clear_notice
// brings them back.
void TitleScreen::show_notice(const std::string& words) {
    _notice = words;
    _say(words);
}

void TitleScreen::clear_notice() {
    const std::string was = std::exchange(_notice, {});
    // The footer is changed only if it still shows the notice. Had set_preparing written over it,
    // those words would otherwise be lost.
    if (!was.empty() && _footer.text() == was) _say(is_preparing() ? _preparing : RESTING_LINE);
}

// What was read before the player went away is old when they are back.
void TitleScreen::_watch_device() {
    Platform& device = Platform::current();
    const auto leave = [this] { _notice_when_left = _notice; };
    const auto come_back = [this] {
        // A notice goes only if it is the same as on leaving; one that came in between stays.
        // Pausing and losing focus may both report one absence: the first return empties the
        // stored copy, so the second finds either no notice at all or one that differs, and does
        // no harm.
        if (_notice == std::exchange(_notice_when_left, {})) clear_notice();
    };
    device.paused.connect(*this, leave);
    device.resumed.connect(*this, come_back);
    device.focused.connect(*this, [leave, come_back](bool focused) { focused ? come_back() : leave(); });
}

// --- Its end ---

std::shared_ptr<Tween> TitleScreen::dissolve(double seconds) {
    set_deaf(true);
    walk([](Node& node) {
        if (auto* const control = dynamic_cast<Control*>(&node)) control->set_focusable(false);
        return true;
    });
    _realm_notice.stop_counting();
    set_box({});  // the picture covers it, and alone lets the world through evenly
    auto fading = tween();
    fading->to(Drive::opacity(*this), 0.0f, seconds, Curve::SINE_IN_OUT).at_end([this] { free_later(); });
    return fading;
}
