// What the views of the account's screen share: the session, the one thing that the screen asks the realm at a time,
// and the one that it asks the player.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "client/session/account_session.h"
#include "client/session/sign_in.h"
#include "client/theme/tev_ui.h"
#include "core/task.h"
#include "screens/forms/form_field.h"

class AccountDesk {
public:
    AccountDesk(Control& host, AccountSession& account_session) : session(account_session), _host(host) {}

    AccountSession& session;
    const PlayerAccount& account() const { return session.account(); }

    // Not while it is busy. An answer that comes when the screen has gone is for nobody.
    using Question = std::function<Task<DirectorAnswer>()>;
    void ask(const Question& question, std::function<void(const DirectorAnswer&)> then);
    bool is_busy() const { return _busy; }

    void confirm(std::string text, std::string yes, std::function<void()> on_yes, std::string no = "Cancel");

private:
    Control& _host;
    Handle<Control> _card;
    bool _busy = false;
    TaskOwner _tasks;
};

// What several of the views are made of.
namespace AccountParts {

std::string provider_words(std::string_view provider);

TextStyle plain(float size, const Colour& colour);
TextStyle name_style(std::string_view name, float room);  // as large as the whole name allows
std::unique_ptr<Label> paragraph(std::string text, float size, const Colour& colour);   // wraps
std::unique_ptr<Button> ghost_button(std::string text);                                 // hardly there
std::unique_ptr<Button> text_link(std::string text, float size, const Sides& margins);  // words that can be pressed
BoxStyle setting_look();
std::unique_ptr<Button> gold_button(std::string text);  // that of one's own accord one presses

// For those whom this device's platform knows. Hidden where there is no platform.
std::unique_ptr<Panel> platform_box(const AccountDesk& desk, std::function<void()> on_press);

}  // namespace AccountParts
