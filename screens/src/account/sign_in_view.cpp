#include "sign_in_view.h"

#include "client/theme/icons.h"
#include "core/text.h"
#include "screens/account/character_preview.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

struct SignInView::Remembered {
    explicit Remembered(const Value& row)
        : account(text_of(row, "accountId")),
          name(text_of(row, "displayName")),
          seed(text_of(row, "characterSeed")),
          provider(text_of(row, "provider")),
          email(text_of(row, "email")),
          can_forget(flag_of(row, "can_forget")) {}

    bool is_by_email() const { return provider == "email"; }
    std::string way_in() const {
        if (provider == "google_play") return "Play Games";
        return is_by_email() ? email : AccountParts::provider_words(provider);
    }

    AccountId account;
    std::string name, seed, provider, email;
    bool can_forget;
};

SignInView::SignInView(AccountDesk& desk) : _desk(desk) {
    form.add(TevForms::heading("Welcome back"));
    _email = &form.add(TevForms::line_edit());
    _email->set_placeholder("email address");
    _email->set_keyboard(Platform::Keyboard::EMAIL);
    _password = &form.add(TevForms::line_edit());
    _password->set_placeholder("password");
    _password->set_keyboard(Platform::Keyboard::PASSWORD);
    _password->set_secret(true);
    TevForms::chain({*_email, *_password}, [this] { _log_in(); });
    form.add(TevForms::action_button("Login")).pressed.connect([this] { _log_in(); });
    _error = &form.add(TevForms::error_label());
    if (SignIn::email_signup_offered())
        form.add(AccountParts::text_link("Forgot your password?", 13, {2, 6})).pressed.connect([this] { _forgot(); });
    _hint = &form.add(TevForms::hint_label());
    TevForms::say(*_hint, "");
    show_error("");

    aside.add(AccountParts::platform_box(desk, [this] { _ask_platform(); }));
    Scroller& list = aside.make<Scroller>();
    list.set_stretch(1);
    style_bar(list);
    _remembered = &list.make<Column>(6);
    refresh_remembered();
}

void SignInView::show_error(const std::string& words) { TevForms::say(*_error, words); }

void SignInView::_log_in() {
    if (_desk.is_busy()) return;
    const std::string email = Text::trim(_email->text()), password = _password->text();
    if (email.empty() || password.empty()) {
        (email.empty() ? _email : _password)->begin_typing();
        return show_error("email and password are both required");
    }
    show_error("");
    _desk.ask([this, email, password] { return _desk.session.sign_in->login_email(email, password); },
              [this](const DirectorAnswer& answer) {
                  if (answer.is("session_created")) return;
                  show_error(TevForms::error_message(answer));
                  if (_email->is_typed_into() || _password->is_typed_into()) return;
                  _password->select(0, std::string::npos);  // the next one takes its place
                  _password->begin_typing();
              });
}

void SignInView::_forgot() {
    if (_desk.is_busy()) return;
    const std::string email = Text::trim(_email->text());
    if (!TevForms::looks_like_email(email)) {
        TevForms::say(*_hint, "");
        return show_error("type the email address on the account first, then press Forgot your password?");
    }
    show_error("");
    TevForms::say(*_hint, "asking the realm…");
    _desk.ask([this, email] { return _desk.session.sign_in->request_password_reset(email); },
              [this, email](const DirectorAnswer& answer) {
                  const bool is_sent = answer.is("ack");
                  TevForms::say(*_hint, is_sent ? Text::format("If %s has a Quillhaven account, a reset link is on its "
                                                               "way — check your inbox (and spam). It works for an "
                                                               "hour.",
                                                               email)
                                                : "");
                  if (!is_sent) show_error(TevForms::error_message(answer));
              });
}

void SignInView::_ask_platform() {
    if (_desk.is_busy()) return;
    show_error("");
    platform_requested();
}

// --- Whom this device remembers ---

void SignInView::refresh_remembered() {
    while (!_remembered->children().empty()) _remembered->children().back()->free_now();
    const Value::Array logins = _desk.session.records().get_remembered_logins();
    for (const Value& row : logins) _remembered->add(_row_of(Remembered(row)));
    _remembered->above()->set_visible(!logins.empty());
}

std::unique_ptr<Panel> SignInView::_row_of(const Remembered& login) {
    const bool is_platform = !login.is_by_email();
    auto row = std::make_unique<Button>();
    style_button(*row, TevUI::box(PLUM.with_alpha(0.55f), is_platform ? GOLD : PANEL_RULE, is_platform ? 2 : 1, 8, 8),
                 nullptr, 14, GOLD_LABEL);
    row->pressed.connect([this, login] { _take(login); });

    Row& parts = row->make<Row>(8);
    CharacterPreview& figure = parts.make<CharacterPreview>(login.seed);
    figure.set_least_size({40, 48});
    figure.set_pointer(Pointer::IGNORES);
    figure.set_focusable(false);
    Column& words = parts.make<Column>(2);
    words.set_stretch(1);
    words.set_align(Align::FILL, Align::CENTRE);
    words.make<Label>(login.name, label_settings(pixel_font(), 14, GOLD_LABEL)).set_ellipsis();
    words.make<Label>(login.way_in(), AccountParts::plain(11, TAB_INACTIVE)).set_ellipsis();
    if (!login.can_forget) return row;

    constexpr float SIZE = 28, FINGERS = 44;
    Button& forget = parts.make<Button>();
    forget.set_least_size(glm::vec2(SIZE));
    forget.set_align(Align::FILL, Align::CENTRE);
    forget.set_shape(
        [](const glm::vec2& at) { return Rect{{0, 0}, glm::vec2(SIZE)}.grown((FINGERS - SIZE) / 2).holds(at); });
    forget.set_box(TevUI::box({0, 0, 0, 0}, PANEL_RULE, 1, 8));
    forget.add(x_icon(TAB_INACTIVE, 1.5f));
    forget.pressed.connect([this, login] {
        _desk.confirm(Text::format("Are you sure you want to remove the %s login from this device?", login.email),
                      "Remove", [this, account = login.account] {
                          _desk.session.records().forget_remembered_login(account);
                          refresh_remembered();
                      });
    });
    return row;
}

void SignInView::_come_back(const AccountId& account) {
    if (_desk.is_busy()) return;
    show_error("");
    _desk.ask([this, account] { return _desk.session.sign_in->come_back(account); },
              [this](const DirectorAnswer& answer) {
                  if (!answer.is("account_info")) show_error(TevForms::error_message(answer));
              });
}

void SignInView::_take(const Remembered& login) {
    if (login.is_by_email()) {
        _email->set_text(login.email);
        _password->set_text("");
        show_error("");
        return _password->focus_for_entry();
    }
    if (!_desk.session.records().left_session_of(login.account).empty()) return _come_back(login.account);
    const SignIn& sign_in = *_desk.session.sign_in;
    if (sign_in.platform_available() && sign_in.platform_provider() == login.provider) return _ask_platform();
    show_error(Text::format("%s sign-in isn't available in this build", AccountParts::provider_words(login.provider)));
}
