// Signing up, in and out, and what an account that has just been made still owes.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/session/account_session.h"
#include "client/session/platform_signin.h"
#include "core/task.h"
#include "rules/wire/ids.h"

// Whether the player is under 13; nothing when never asked.
using AgeAnswer = std::optional<bool>;

struct EmailSignup {
    std::string display_name;
    std::string email;
    std::string password;
    std::string character_seed;
    std::string device_label{};
    bool plays_tag = false;
    Value appearance = Value::object();
    AgeAnswer under_13{};
};

class SignIn {
public:
    explicit SignIn(AccountSession& session);

    Task<DirectorAnswer> whoami();
    Task<DirectorAnswer> signup_email(EmailSignup wishes);
    Task<DirectorAnswer> login_email(std::string email, std::string password, std::string device_label = {});
    Task<DirectorAnswer> request_password_reset(std::string email);
    Task<DirectorAnswer> come_back(const AccountId& account);  // who has left a session here
    Task<DirectorAnswer> take_session(std::string token);
    // On this device the player is signed out, whatever the director answers.
    Task<DirectorAnswer> logout();
    Task<DirectorAnswer> delete_account();

    // Through the platform, which may show its own sheet. An answer that `needs_age_question` is to be asked again with
    // the player's.
    Task<DirectorAnswer> platform_sign_in(AgeAnswer under_13 = {});
    Task<> sign_in_silently();
    void set_platform(std::unique_ptr<PlatformSignIn> platform) { _platform = std::move(platform); }
    std::string platform_provider() const { return _platform ? _platform->provider() : ""; }
    bool platform_available() const { return _platform && _platform->available(); }
    std::string platform_signin_hint() const;

    bool made_this_run() const;  // the account that is signed in
    void finish_welcome();

    static bool welcome_owed(const Value& session_created, std::string_view provider);
    static bool needs_age_question(const DirectorAnswer& answer) { return answer.is_error("AGE_REQUIRED"); }
    static bool boot_silent_sign_in_allowed(bool platform, bool signed_out) { return platform && !signed_out; }
    // What a first sign-in on a realm new to this device brings along: `seed`, `under13`, `appearance`; or nothing.
    static Value carried_from_profile(const Value& profile, bool realm_is_new);
    static bool email_signup_offered();
    static bool email_signup_offered_for(const std::vector<std::string_view>& features);

private:
    Task<DirectorAnswer> _signup_email(EmailSignup wishes);
    Task<bool> _dress(Value& created, Value wished);
    Task<DirectorAnswer> _ask_to_log_in(std::string email, std::string password, std::string device_label);
    Task<DirectorAnswer> _login_email(std::string email, std::string password, std::string device_label);
    Task<DirectorAnswer> _take_session(std::string token);
    Task<DirectorAnswer> _logout();
    Task<DirectorAnswer> _delete_account();
    Task<DirectorAnswer> _platform_sign_in(AgeAnswer under_13);
    Task<DirectorAnswer> _platform_login(bool interactive, AgeAnswer under_13);
    Task<> _dress_from_profile(DirectorAnswer created, Value carried);

    void _adopt(const Value& session_created, std::string_view provider, const std::string& email);
    bool _realm_is_new_here() const;
    Value _with_invite(Value payload) const;
    void _see_off(const PlayerAccount& account, const RealmRecords& records, AccountSession::Farewell why);

    AccountSession& _session;
    std::shared_ptr<PlatformSignIn> _platform;  // a sign-in under way holds on to its own
    AccountId _made_this_run;
    std::string _unanswered_signup;  // the e-mail: there may be an account by now
};
