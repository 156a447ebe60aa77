#include "sign_up.h"

#include "character_view.h"
#include "client/models/face_catalogue.h"
#include "client/site/store_links.h"
#include "core/text.h"
#include "form_view.h"
#include "rules/things/character_seed.h"
#include "rules/wire/account_rules.h"
#include "screens/account/account_flow.h"
#include "screens/account/age_question.h"
#include "screens/account/appearance_box.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"

using namespace TevUI;

SignUpSteps::SignUpSteps(AccountDesk& desk) : _desk(desk) {
    _build_age();
    _build_stores();
    _build_details();
    _build_character();
    begin();
}

// Else Escape would throw all of it away.
void SignUpSteps::on_enter() {
    FullPanel::on_escape(*_character_step, [this] { _show(*_details_step); });
}

void SignUpSteps::begin() { _show(_age_passed ? *_details_step : *_age_step); }

// What was said of the last try is old on the next step.
void SignUpSteps::_show(const Control& step) {
    for (Label* const said : {_details_error, _error}) TevForms::say(*said, "");
    for (Control* const one : {_age_step, _stores_step, _details_step, _character_step}) one->set_visible(one == &step);
    if (&step == _details_step) _name->begin_typing();
}

void SignUpSteps::show_error(const std::string& words) {
    TevForms::say(_character_step->visible() ? *_error : *_details_error, words);
}

// --- The age ---

void SignUpSteps::_build_age() {
    FormView& view = make<FormView>();
    _age_step = &view;
    view.form.add(TevForms::heading("New Adventurer"));
    view.form.make<AgeQuestion>().answered.connect([this](bool under_13) {
        _age_passed = !under_13;
        _show(_age_passed ? *_details_step : *_stores_step);
    });
}

void SignUpSteps::_build_stores() {
    FormView& view = make<FormView>();
    _stores_step = &view;
    view.form.add(TevForms::heading("Quillhaven on a phone or tablet")).set_wraps();
    view.form.add(
        AccountParts::paragraph("Ask a grown-up to get the app from Google Play or the App Store. The app "
                                "signs in by itself and never asks for an email address.",
                                15, PANEL_TEXT));
    Row& stores = view.form.make<Row>(10);
    const auto store = [&stores](const char* name, std::string_view address) {
        Button& button = stores.add(TevForms::action_button(name));
        button.set_text_align(TextAlign::CENTRE);
        button.set_stretch(1);
        button.pressed.connect([address] { Platform::current().open_address(address); });
    };
    store("Google Play", StoreLinks::PLAY_STORE_URL);
    store("App Store", StoreLinks::APP_STORE_URL);
    view.form.add(TevForms::action_button("Back")).pressed.connect([this] { _show(*_age_step); });
}

// --- Name, e-mail and password ---

void SignUpSteps::_build_details() {
    FormView& view = make<FormView>();
    _details_step = &view;
    view.form.add(TevForms::heading("New Adventurer"));
    const auto field = [&view](const char* placeholder) -> FormField& {
        FormField& made = view.form.add(TevForms::line_edit());
        made.set_placeholder(placeholder);
        return made;
    };
    _name = &field("your name in Tev");
    _name->set_longest(40);  // what is too long is told, not cut off
    _email = &field("email address");
    _email->set_keyboard(Platform::Keyboard::EMAIL);
    _password = &field("password");
    _password->set_keyboard(Platform::Keyboard::PASSWORD);
    _password->set_secret(true);
    for (FormField* const one : {_email, _password}) one->set_new_login(true);
    TevForms::chain({*_name, *_email, *_password}, [this] { _check(); });
    view.form.add(TevForms::action_button("Sign Up")).pressed.connect([this] { _check(); });
    _details_error = &view.form.add(TevForms::error_label());
    TevForms::say(*_details_error, "");
    view.aside.add(AccountParts::platform_box(_desk, [this] {
        if (_desk.is_busy()) return;
        show_error("");
        platform_requested();
    }));
}

bool AccountFlow::display_name_ok(std::string_view name) { return AccountRules::is_name(Text::trim(name)); }

void SignUpSteps::_check() {
    const Details told{Text::trim(_name->text()), Text::trim(_email->text()), _password->text()};
    const struct {
        bool is_so;
        FormField* in;
        const char* words;
    } faults[] = {
        {told.name.empty(), _name, "a name is required — it floats over your head in the world"},
        {!AccountFlow::display_name_ok(told.name), _name, "the name must be 2 to 20 letters, numbers or spaces"},
        {told.email.empty(), _email, "email and password are both required"},
        {told.password.empty(), _password, "email and password are both required"},
        {!TevForms::looks_like_email(told.email), _email, "that doesn't look like an email address"},
        {Text::length(told.password) < AccountRules::LEAST_PASSWORD, _password,
         "password must be at least 8 characters"},
    };
    for (const auto& fault : faults) {
        if (!fault.is_so) continue;
        fault.in->begin_typing();
        return show_error(fault.words);
    }
    show_error("");
    _details = told;
    _meet_character();
}

// --- The character ---

void SignUpSteps::_build_character() {
    CharacterView& view = make<CharacterView>();
    _character_step = &view;
    view.fill({0, -34, 0, -18});  // the character reaches up between the knots
    view.words.add(TevForms::heading("Choose your character")).set_wraps();
    view.words.add(AccountParts::paragraph("Tap the buttons on the frame to change your look.", 15, PANEL_TEXT));
    Row& ways = view.way_on.make<Row>(10);
    _begin = &ways.make<Button>("Begin");
    TevForms::style_choice(*_begin, true);
    _begin->set_least_size({120, 44});
    _begin->pressed.connect([this] { _send(); });
    ways.add(TevForms::action_button("Back")).pressed.connect([this] { _show(*_details_step); });
    view.way_on.add(TevForms::hint_label()).set_text("You can change it any time on your Account page.");
    _error = &view.way_on.add(TevForms::error_label());
    TevForms::say(*_error, "");

    _name_shown = &view.character.make<Label>();
    _name_shown->set_text_align(TextAlign::CENTRE);
    _box = &view.character.make<AppearanceBox>();
    _box->step_requested.connect([this](std::string_view, const Appearance& wanted) {
        if (_desk.is_busy()) return;
        _look = wanted;
        _box->show_appearance(_look);
    });
}

void SignUpSteps::_meet_character() {
    _name_shown->set_text(_details.name);
    _name_shown->set_style(AccountParts::name_style(_details.name, AppearanceBox::PREVIEW_SIZE.x));
    _box->fit_to_tier();
    if (_seed.empty()) {
        _seed = CharacterSeed::generate();
        _look = FaceCatalogue::resolve({}, _seed);
        _box->set_seed(_seed, _look);
    }
    _show(*_character_step);
}

void SignUpSteps::_send() {
    if (_desk.is_busy() || _seed.empty()) return;
    _begin->set_disabled(true);
    show_error("");
    const EmailSignup wishes{.display_name = _details.name,
                             .email = _details.email,
                             .password = _details.password,
                             .character_seed = _seed,
                             .appearance = _look.wire(),
                             .under_13 = false};
    _desk.ask([this, wishes] { return _desk.session.sign_in->signup_email(wishes); },
              [this](const DirectorAnswer& answer) {
                  if (answer.is("session_created")) return;
                  _begin->set_disabled(false);
                  show_error(TevForms::error_message(answer));
              });
}
