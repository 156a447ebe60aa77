#include "own_character.h"

#include "client/build_settings.h"
#include "client/session/account_data.h"
#include "core/log.h"
#include "core/text.h"
#include "rules/wire/account_rules.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

namespace {

constexpr float NAME_HEIGHT = 34, WELCOME_NAME_EXTRA = 64;
constexpr float BESIDE_BUTTON = 200;  // room for a name

Appearance look_of(const PlayerAccount& account) {
    Appearance look;
    look.read(account.appearance);
    return look;
}

}  // namespace

OwnCharacter::OwnCharacter(AccountDesk& desk, Place place)
    : Column(8), _desk(desk), _in_welcome(place == Place::WELCOME) {
    _build_name();
    _box = &make<AppearanceBox>();
    _box->step_requested.connect([this](std::string_view key, const Appearance& wanted) { _save_look(key, wanted); });
    desk.session.appearance_changed.connect(*this, [this](const Value&) {
        if (!_desk.is_busy()) _box->show_appearance(look_of(_desk.account()));
    });
    desk.session.choices.graphics_tier_changed.connect(*this, [this](const std::string&) {
        _box->fit_to_tier();
        _box->rebuild_body();
    });
    refresh();
}

void OwnCharacter::refresh() {
    const PlayerAccount& account = _desk.account();
    const bool is_locked = is_name_locked();
    const bool changes = is_locked != _locked->visible();
    _name->set_visible(!is_locked);
    _locked->set_visible(is_locked);
    _show_name();
    _box->extra_ids = account.given_characters;
    // A look that is on its way shows already.
    if (!_desk.is_busy()) _box->set_seed(account.character_seed, look_of(account));
    if (changes) name_locked_changed();
}

// --- The name ---

void OwnCharacter::_build_name() {
    const float width = AppearanceBox::PREVIEW_SIZE.x;
    Column& rows = make<Column>(2);
    _name = &rows.add(TevForms::line_edit());
    _name->entry_title = "your name";
    _name->set_longest(AccountRules::LONGEST_NAME);
    _name->set_least_size({width + (_in_welcome ? WELCOME_NAME_EXTRA : 0), NAME_HEIGHT});
    _name->set_align(Align::CENTRE, Align::BEGIN);
    _name->set_text_align(TextAlign::CENTRE);
    caret(*_name, GOLD);
    _style_name(GOLD.with_alpha(0.45f));
    TevForms::chain({*_name}, nullptr);
    _name->entered.connect([this](const std::string&) { submit_name(); });
    _name->heard().connect([this](const ScreenEvent& event) {  // whoever thinks better of it keeps the old one
        if (event.key_pressed(Key::ESCAPE)) _name->set_text(_desk.account().display_name);
    });

    _locked = &rows.make<Row>(10);
    _locked->set_packed(Align::CENTRE);
    _locked->set_visible(false);
    _locked_name = &_locked->make<Label>();
    _locked_name->set_text_align(TextAlign::CENTRE, Align::CENTRE);
    _new_name = &_locked->make<Button>("New name");
    TevForms::style_choice(*_new_name, false);
    _new_name->pressed.connect([this] {
        if (_desk.is_busy() || _saving) return;
        if (_in_welcome) return _deal_name();
        _desk.confirm("Pick a new name? This one can't be got back.", "New name", [this] { _deal_name(); });
    });

    _error = &rows.add(TevForms::error_label());
    _error->set_text_align(TextAlign::CENTRE);
    TevForms::say(*_error, "");
}

void OwnCharacter::_style_name(const Colour& line) {
    const Sides margins(6, 2, 6, 4);
    BoxStyle rest = TevUI::box({0, 0, 0, 0}, {}, 0, 0, margins), focused = rest;
    rest.border = line;
    rest.border_width = {0, 0, 0, _in_welcome ? 1.0f : 0.0f};
    focused.border = GOLD;
    focused.border_width = {0, 0, 0, 2};
    _name->set_box(rest);
    _name->set_focused_box(focused);
}

// A name that is being typed is never overwritten.
void OwnCharacter::_show_name() {
    const std::string& name = _desk.account().display_name;
    _locked_name->set_text(name);
    _locked_name->set_style(AccountParts::name_style(name, BESIDE_BUTTON));
    if (_name->is_typed_into()) return;
    _name->set_text(name);
    _name->set_style(AccountParts::name_style(name, AppearanceBox::PREVIEW_SIZE.x - 16));
}

bool OwnCharacter::is_name_unsaved() const {
    const std::string wanted = Text::trim(_name->text());
    return !is_name_locked() && !wanted.empty() && wanted != _desk.account().display_name;
}

void OwnCharacter::submit_name() {
    if (_saving || is_name_locked()) return;
    if (!is_name_unsaved()) return _show_name();
    const std::string wanted = Text::trim(_name->text());
    _name->set_text(wanted);
    _save_name([this, wanted] { return _desk.session.data->set_display_name(wanted); }, "ack");
}

void OwnCharacter::_deal_name() {
    _save_name([this] { return _desk.session.data->reroll_display_name(); }, "display_name_rerolled");
}

void OwnCharacter::_save_name(const AccountDesk::Question& question, std::string_view wanted) {
    _saving = true;
    _new_name->set_disabled(true);
    _show_refusal("");
    _tasks.start([this, question, wanted]() -> Task<> {
        const DirectorAnswer answer = co_await question();
        _saving = false;
        _new_name->set_disabled(false);
        _show_refusal(answer.is(wanted) ? "" : TevForms::error_message(answer));
        _show_name();
    });
}

void OwnCharacter::_show_refusal(const std::string& words) {
    _refusal = words;
    if (!_in_welcome) return TevForms::say(*_error, words);
    _box->show_note(words);
    _style_name(words.empty() ? GOLD.with_alpha(0.45f) : AppearanceBox::NOTE_PINK);
}

// --- The look ---

void OwnCharacter::_save_look(std::string_view key, const Appearance& wanted) {
    if (BuildSettings::DEBUG) Log::line("[tev-e2e] appearance step key=%s busy=%s session=true", key, _desk.is_busy());
    if (_desk.is_busy()) return;
    _box->show_error("");
    _box->show_appearance(wanted);
    _desk.ask([this, wanted] { return _desk.session.data->set_appearance(wanted.wire()); },
              [this](const DirectorAnswer& answer) {
                  if (!answer.is("appearance_set")) _box->show_error(TevForms::error_message(answer));
                  _box->show_appearance(look_of(_desk.account()));
              });
}
