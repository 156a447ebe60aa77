/*
 * Shows a player's account: the character with the realm's card, and the settings beside or below
 * them. The page fills itself twice, first from what the session holds and then from the realm's
 * answer, and does so again when the tag changes. Signing out and deleting take the same path:
 * they stop if the desk is busy, let the player confirm, and only then ask the realm. Dev mode
 * decides which of the settings are visible.
 */
#include "account_page.h"

#include <algorithm>

#include "client/session/account_data.h"
#include "client/session/device_choices.h"
#include "client/stage/lookdev.h"
#include "core/text.h"
#include "rules/wire/build_id.h"
#include "screens/forms/tev_forms.h"
#include "sepia_knotwork.h"

using namespace TevUI;

namespace {

// The settings beside the character; in a narrow place the character comes first.
class Halves final : public Panel {
public:
    Column& settings = make<Column>(12);
    Column& character = make<Column>(8);

protected:
    static constexpr float GAP = 12, ROW_GAP = 20, SETTINGS = 280;

    // Asks for no width of its own: the halves take what they are given and choose their
    // arrangement by it.
    float measure_width() const override { return 0; }
    // If the character needs at least 200, the halves stand side by side from 280 + 12 + 200 = 492
    // on, and one above the other below that.
    bool is_narrow(float width) const { return width < SETTINGS + GAP + character.least_width(); }
    // Must decide as arrange() does, through the same is_narrow() and character_width(), or the
    // height asked for would belong to the other arrangement. Stacked, the heights add up with the
    // gap between; side by side, the taller half counts.
    float measure_height(float width) const override {
        if (is_narrow(width)) return character.least_height(width) + ROW_GAP + settings.least_height(width);
        const float half = character_width(width);
        return std::max(character.least_height(half), settings.least_height(width - GAP - half));
    }
    // The character gets 44% of the width without the gap, but not less than it needs. Of 612 that
    // is 264, which leaves 336 for the settings; if it needs 300, both get 300.
    float character_width(float width) const { return std::max(character.least_width(), (width - GAP) * 0.44f); }
    void arrange(const Rect& room) override {
        const float width = room.size.x;
        if (is_narrow(width)) {
            const float high = character.least_height(width);
            place_exactly(character, {room.at, {width, high}});
            // The settings take all the height that is left: with a character 300 high in a room
            // of 800 they begin at 320 and are 480 high.
            const float top = high + ROW_GAP;
            place_exactly(settings, {room.at + glm::vec2(0, top), {width, room.size.y - top}});
            return;
        }
        const float half = character_width(width);
        place_exactly(settings, {room.at, {width - GAP - half, room.size.y}});
        place_exactly(character, {room.at + glm::vec2(width - half, 0), {half, room.size.y}});
    }
};

}  // namespace

AccountPage::AccountPage(AccountDesk& desk, PeopleOffer& people, FilmStore* films) : _desk(desk) {
    style_bar(*this);
    Halves& halves = make<Halves>();
    halves.set_margins({0, 0, 12, 0});
    _own = &halves.character.make<OwnCharacter>(desk, OwnCharacter::Place::ACCOUNT_PAGE);
    // An empty part that takes the spare height, so that the realm's card stands at the bottom of
    // the column.
    halves.character.make<Control>().set_stretch(1);
    _build_realm(halves.character);
    _build_settings(halves.settings, people, films);
    people.settled.connect(*this, [this] {
        _own->box().fit_to_tier();
        _own->box().rebuild_body();
    });
    // From here on the calls touch parts that both builds make, such as _realm_name, _control and
    // _graphics, so they have to come after them.
    set_realm("", "the free realm");
    _show_dev_mode();
    _refresh();
}

// What the session knows shows at once, and what the realm knows by now as soon as it has told.
void AccountPage::_refresh() {
    const PlayerAccount& account = _desk.account();
    _own->refresh();
    // Passes for verified until the realm has told, so that "(unverified)" doesn't flash up on a
    // guess.
    _show_identity(account.login_provider, account.login_identity_email, true);
    _tag->show();
    _tasks.start([this]() -> Task<> {
        const DirectorAnswer info = co_await _desk.session.data->refresh();
        // Any other answer, such as an error, leaves what the session knew on show.
        if (!info.is("account_info")) co_return;
        _own->refresh();
        // The first show() had no number of players to give; this one brings it from the answer.
        _tag->show(int_of<int>(info.payload, "tagPlayingNow"));
        if (_films) _films->refresh();
        _show_identity(text_of(info.payload, "provider"), text_of(info.payload, "email"),
                       flag_of(info.payload, "emailVerified"));
    });
}

void AccountPage::_show_identity(std::string_view provider, const std::string& email, bool verified) {
    const std::string by = AccountParts::provider_words(provider);
    // Without an email the provider's words stand alone, as "Steam". With one it follows on a
    // second line, and the mark for an unverified one comes right after it.
    _identity->set_text(email.empty() ? by : Text::format("%s\n%s%s", by, email, verified ? "" : " (unverified)"));
}

// --- The settings ---

void AccountPage::_build_settings(Column& rows, PeopleOffer& people, FilmStore* films) {
    _identity = &rows.make<Panel>(AccountParts::setting_look()).add(AccountParts::paragraph("", 13, PANEL_TEXT));
    _control = &rows.make<ControlSetting>(_desk);
    _tag = &rows.make<TagSetting>(_desk);
    // A new tag reads the whole account again, so the character beside it is refreshed as well.
    _tag->changed.connect([this] { _refresh(); });
    _graphics = &rows.make<GraphicsSetting>(_desk, people);
    // Without a store of films there are no buttons for them, which is why _refresh() tests
    // _films.
    if (films) {
        _films = &rows.make<FilmButtons>(_desk, *films);
        _films->film_requested.connect([this](const std::string& slug) { film_requested(slug); });
    }
    _build_farewell(rows);
}

void AccountPage::_build_farewell(Column& rows) {
    Row& out = rows.make<Row>(10);
    Label& build = out.add(TevForms::hint_label());
    build.set_text("Build " + BuildId::describe());
    build.set_stretch(1);
    build.set_align(Align::FILL, Align::CENTRE);
    Button& sign_out = out.add(AccountParts::ghost_button("Sign out"));
    sign_out.set_least_size({0, 44});
    sign_out.pressed.connect([this, &sign_out] { _sign_out(sign_out); });

    SepiaKnotworkPlaceholder& knots = rows.make<SepiaKnotworkPlaceholder>();
    // The knots take the spare height and so push the link for deleting to the bottom. Holding
    // them switches dev mode.
    knots.set_stretch(1);
    knots.held.connect([this] { _switch_dev_mode(); });

    Button& remove = rows.add(AccountParts::text_link("Delete my account…", 12, {6, 14}));
    remove.set_align(Align::END, Align::BEGIN);
    remove.pressed.connect([this] { _delete(); });
    _delete_error = &rows.add(TevForms::error_label());
    TevForms::say(*_delete_error, "");
}

void AccountPage::_sign_out(Button& button) {
    if (_desk.is_busy()) return;
    const PlayerAccount& account = _desk.account();
    const bool has_password = !account.login_provider.empty();
    _desk.confirm(Text::format("Sign out of %s on this device?%s", account.display_name,
                               has_password ? "\nYou'll need the password to sign back in." : ""),
                  "Sign out", [this, &button] {
                      button.set_text("Signing out…");  // until the screen closes
                      // The answer isn't looked at: AccountFlow closes the screen once the
                      // session's state turns to NO_ACCOUNT.
                      _desk.ask([this] { return _desk.session.sign_in->logout(); }, [](const DirectorAnswer&) {});
                  });
}

void AccountPage::_delete() {
    if (_desk.is_busy()) return;
    // Clears the message of an earlier try, so that it doesn't stand beside the new question.
    TevForms::say(*_delete_error, "");
    _desk.confirm(Text::format("Delete %s's account for good?\nThe character, the home and everything collected go "
                               "with it. This cannot be undone.",
                               _desk.account().display_name),
                  "Delete", [this] {
                      _desk.ask([this] { return _desk.session.sign_in->delete_account(); },
                                [this](const DirectorAnswer& answer) {
                                    // Only "ack" counts as done; whatever else comes back is put
                                    // into words below the link, and the page stays usable.
                                    if (answer.is("ack")) return;
                                    TevForms::say(*_delete_error, TevForms::error_message(answer));
                                    later([this] { reveal(*_delete_error); });  // once it has its place
                                });
                  });
}

// --- For those who build the game ---

void AccountPage::_switch_dev_mode() {
    // The choice is set before anything is shown again, since _show_dev_mode() reads DevMode::on()
    // afresh.
    _desk.session.choices.set_dev_mode(!DevMode::on());
    _control->show(ControlPref::current());
    _graphics->show();
    _show_dev_mode();
}

void AccountPage::_show_dev_mode() {
    for (Control* const one : std::initializer_list<Control*>{_control, _realm_change}) one->set_visible(DevMode::on());
    // Unlike the control setting and the button for changing realms, the graphics also show
    // outside dev mode while Lookdev is active.
    _graphics->set_visible(DevMode::on() || Lookdev::active());
}

// --- The realm ---

void AccountPage::_build_realm(Column& rows) {
    Panel& card = rows.make<Panel>(TevUI::box({0, 0, 0, 0}, PANEL_RULE, 1, 8, {12, 6, 8, 6}));
    card.set_align(Align::END, Align::END);
    Row& parts = card.make<Row>(14);
    Column& words = parts.make<Column>(0);
    words.set_align(Align::FILL, Align::CENTRE);
    words.make<Label>("Realm", AccountParts::plain(11, TAB_INACTIVE));
    _realm_name = &words.make<Label>("", AccountParts::plain(14, PANEL_TEXT));
    _realm_kind = &words.make<Label>("", AccountParts::plain(11, TAB_INACTIVE));
    _realm_change = &parts.add(AccountParts::gold_button("Change"));
    _realm_change->pressed.connect([this] { realm_requested(); });
}

void AccountPage::set_realm(const std::string& name, const std::string& kind_words) {
    // A realm without a name goes by the game's own, as it does from the constructor until
    // somebody sets another.
    _realm_name->set_text(name.empty() ? "Quillhaven" : name);
    TevForms::say(*_realm_kind, kind_words);
}
