/*
 * Carries a player from no session to a signed-in one, by e-mail, through the platform or with a
 * token, and back out by logout or deletion. Each way in asks the director and hands a good answer
 * to _adopt, which fills in the account, tidies the realm's records and gives the account to the
 * AccountSession. The ways out meet in _see_off. Public calls mostly wrap a private coroutine in
 * see_through. The session can change during any co_await, so code after one either works on
 * copies taken before it or checks the state again.
 */
#include "client/session/sign_in.h"

#include <algorithm>
#include <utility>

#include "client/build_settings.h"
#include "client/session/account_data.h"
#include "client/session/account_session.h"
#include "client/session/device_records.h"
#include "client/session/phone_signin.h"
#include "core/lists.h"
#include "core/log.h"
#include "rules/things/character_seed.h"
#include "scene/platform.h"

namespace {

constexpr std::string_view LOST_LOOK = "lostLook";  // our own note on a new session

// A key that is sent only when there is something to send.
void set_if_any(Value& payload, std::string_view key, const std::string& text) {
    if (!text.empty()) payload.set(key, text);
}

// Entries that are present but null count as no look, and so does an object without entries.
bool is_bare(const Value& look) {
    const auto& parts = look.entries();
    return std::all_of(parts.begin(), parts.end(), [](const auto& part) { return part.second.is_null(); });
}

}  // namespace

SignIn::SignIn(AccountSession& session) : _session(session), _platform(std::make_shared<PhoneSignIn>()) {}

Task<DirectorAnswer> SignIn::whoami() { return _session.ask_signed("whoami"); }

Task<DirectorAnswer> SignIn::request_password_reset(std::string email) {
    return _session.ask("request_password_reset", Value::object({{"email", email}}));
}

// The invite goes along with sign-ups and logins alike, and stays stored until _adopt clears it,
// so a failed attempt doesn't lose it.
Value SignIn::_with_invite(Value payload) const {
    set_if_any(payload, "inviteCode", _session.records().pending_invite());
    return payload;
}

// --- By e-mail ---

Task<DirectorAnswer> SignIn::signup_email(EmailSignup wishes) {
    return _session.see_through(_signup_email(std::move(wishes)));
}

Task<DirectorAnswer> SignIn::_signup_email(EmailSignup wishes) {
    Value payload = Value::object({
        {"displayName", wishes.display_name},
        {"email", wishes.email},
        {"password", wishes.password},
        {"characterSeed", wishes.character_seed},
        {"playsTag", wishes.plays_tag},
    });
    set_if_any(payload, "deviceLabel", wishes.device_label);
    if (wishes.under_13) payload.set("under13", *wishes.under_13);

    DirectorAnswer answer;
    // The last sign-up with this address got no answer, yet the director may have made the
    // account. Logging in first finds it; signing up again could only hit an address that is
    // taken. If the login fails, the sign-up goes out as usual.
    if (_unanswered_signup == wishes.email)
        answer = co_await _ask_to_log_in(wishes.email, wishes.password, wishes.device_label);
    if (!answer.is("session_created")) answer = co_await _session.ask("signup_email", _with_invite(std::move(payload)));
    const bool is_lost = answer.is("timeout") || answer.is_error("NOT_CONNECTED");
    // An answer of another kind settles the matter, so the address is forgotten and the next try
    // starts with a plain sign-up.
    _unanswered_signup = is_lost ? wishes.email : "";
    if (!answer.is("session_created")) co_return answer;
    Value created = answer.payload;
    // The look is set before _adopt, so the account enters the session already dressed. Without a
    // wished look nothing is asked.
    const bool is_dressed = wishes.appearance.size() == 0 || co_await _dress(created, wishes.appearance);
    // The account exists all the same, so a failed look doesn't fail the sign-up; the note makes
    // _adopt owe a welcome.
    if (!is_dressed) created.set(LOST_LOOK, true);
    _adopt(created, "email", wishes.email);
    co_return answer;
}

// Sets the look on an account that isn't in the session yet, which is why the token is put into
// the payload by hand and ask is used, not ask_signed. Two tries, then false.
Task<bool> SignIn::_dress(Value& created, Value wished) {
    Value look = AccountData::appearance_payload(wished);
    look.set("sessionToken", created["sessionToken"]);
    for (int tries = 2; tries > 0; --tries) {
        const DirectorAnswer dressed = co_await _session.ask("set_appearance", look);
        if (!dressed.is("appearance_set")) continue;
        // The director's version of the look goes before the wished one, as it may differ from
        // what was sent.
        created.set("appearance", dressed.payload.has("appearance") ? dressed.payload["appearance"] : wished);
        co_return true;
    }
    co_return false;
}

Task<DirectorAnswer> SignIn::login_email(std::string email, std::string password, std::string device_label) {
    return _session.see_through(_login_email(std::move(email), std::move(password), std::move(device_label)));
}

// Only asks and adopts nothing, so that the sign-up can use it too and adopt by its own path.
Task<DirectorAnswer> SignIn::_ask_to_log_in(std::string email, std::string password, std::string device_label) {
    Value payload = Value::object({{"email", email}, {"password", password}});
    set_if_any(payload, "deviceLabel", device_label);
    return _session.ask("login_email", _with_invite(std::move(payload)));
}

Task<DirectorAnswer> SignIn::_login_email(std::string email, std::string password, std::string device_label) {
    const DirectorAnswer answer = co_await _ask_to_log_in(email, std::move(password), std::move(device_label));
    if (answer.is("session_created")) _adopt(answer.payload, "email", email);
    co_return answer;
}

bool SignIn::email_signup_offered() {
    std::vector<std::string_view> features;
    for (const std::string_view feature : {"android", "ios", "e2e"})
        if (Platform::current().has_feature(feature)) features.push_back(feature);
    return email_signup_offered_for(features);
}

// On a phone e-mail sign-up isn't offered, except in a build with "e2e": {"android"} gives false,
// {"android", "e2e"} gives true, and an empty list gives true.
bool SignIn::email_signup_offered_for(const std::vector<std::string_view>& features) {
    const auto has = [&](std::string_view word) { return holds(features, word); };
    return has("e2e") || !(has("android") || has("ios"));
}

// --- Through the platform ---

Task<DirectorAnswer> SignIn::platform_sign_in(AgeAnswer under_13) {
    return _session.see_through(_platform_sign_in(under_13));
}

Task<DirectorAnswer> SignIn::_platform_sign_in(AgeAnswer under_13) {
    // Checked when the coroutine runs, before the platform is asked for anything.
    if (_session.is_signing_in() || _session.state() == AccountSession::SIGNED_IN)
        co_return DirectorAnswer::error("BUSY", "already signing in");
    co_return co_await _session.sign_in_through([&] { return _platform_login(true, under_13); });
}

// Nobody waits for the outcome of this attempt, so a failure ends in the log. No age answer is
// passed; one may still come from the stored profile in _platform_login.
Task<> SignIn::sign_in_silently() {
    if (!boot_silent_sign_in_allowed(platform_available(), _session.records().is_signed_out())) co_return;
    const DirectorAnswer answer = co_await _platform_login(false, {});
    if (needs_age_question(answer))
        Log::line("[%s] a player new to this realm: the age question comes before the account",
                  _session.director.label);
    else if (!answer.is("session_created"))
        Log::line("[%s] silent %s sign-in did not land: %s", _session.director.label, platform_provider(),
                  answer.code());
}

// Shared by the button and the silent attempt. It gets a credential, shapes it into the payload
// that provider's login wants, asks the director and adopts the session. The credential's
// "provider" also names the message: "google_play" is sent as "login_google_play".
Task<DirectorAnswer> SignIn::_platform_login(bool interactive, AgeAnswer under_13) {
    // Our own share keeps the platform object alive across the wait, even if _platform is replaced
    // meanwhile.
    const std::shared_ptr<PlatformSignIn> platform = _platform;
    if (!platform) co_return DirectorAnswer::error("PLATFORM_UNAVAILABLE", "no platform sign-in in this build");
    const Value credential = co_await platform->sign_in(!interactive);

    const Value carried = carried_from_profile(DeviceRecords::load_profile(), _realm_is_new_here());
    // An answer given now goes before the one in the profile.
    if (!under_13) under_13 = PlayerAccount::under_13_of(carried["under13"]);

    const std::string& provider = text_of(credential, "provider");
    Value payload;
    if (provider == "google_play") {
        payload = Value::object({{"serverAuthCode", credential["serverAuthCode"]}});
    } else if (provider == "game_center") {
        payload = credential["bundle"];
        set_if_any(payload, "displayName", text_of(credential, "displayName"));
    } else if (provider == "steam") {
        payload = Value::object({{"ticket", credential["ticket"]}});
    } else {
        // A refused or cancelled sign-in gives an empty object, so its provider is empty and it
        // ends here with the platform's own reason.
        co_return DirectorAnswer::error("PLATFORM_UNAVAILABLE", platform->last_error());
    }
    // A character that comes along keeps its seed, and otherwise a new one is drawn.
    payload.set("characterSeed", carried.size() > 0 ? text_of(carried, "seed") : CharacterSeed::generate());
    if (under_13) payload.set("under13", *under_13);
    payload.set("askAge", true);

    const DirectorAnswer answer = co_await _session.ask("login_" + provider, _with_invite(std::move(payload)));
    const bool is_late = !interactive && _session.state() == AccountSession::SIGNED_IN;  // by the player's own hand
    // A late answer is still returned, but must not replace the session the player has chosen in
    // the meantime.
    if (answer.is("session_created") && !is_late) {
        _adopt(answer.payload, provider, "");
        // Comes after _adopt, because the look goes through _session.data and not with a token of
        // its own as in _dress.
        co_await _dress_from_profile(answer, carried);
    }
    co_return answer;
}

// Picks what a player takes along to a new realm. An empty object means nothing comes along, and
// _platform_login tells the two cases apart by size(). With a seed there are always three entries,
// "under13" being null when not known.
Value SignIn::carried_from_profile(const Value& profile, bool realm_is_new) {
    if (!realm_is_new || text_of(profile, "seed").empty()) return Value::object();
    const AgeAnswer under_13 = PlayerAccount::under_13_of(profile["under13"]);
    return Value::object({{"seed", profile["seed"]},
                          {"under13", under_13 ? Value(*under_13) : Value()},
                          {"appearance", PlayerAccount::appearance_of(profile["appearance"])}});
}

// New means no session and no earlier login in this realm's records, while the device has a
// profile from another address. Without a profile there is nothing to carry, so that gives false
// too.
bool SignIn::_realm_is_new_here() const {
    const RealmRecords records = _session.records();
    if (records.session().is_object() || !records.logins().empty()) return false;
    const Value profile = DeviceRecords::load_profile();
    return profile.size() > 0 && text_of(profile, "realm") != _session.director.url;
}

// A character that came along keeps its look, unless the new account has one already.
Task<> SignIn::_dress_from_profile(DirectorAnswer created, Value carried) {
    // The login may have led to an older account with a character of its own; its seed then
    // differs, and the carried look belongs to somebody else.
    const bool is_same_character = text_of(created.payload, "characterSeed") == text_of(carried, "seed");
    if (carried["appearance"].size() > 0 && is_bare(created.payload["appearance"]) && is_same_character)
        co_await _session.data->set_appearance(carried["appearance"]);
}

std::string SignIn::platform_signin_hint() const {
    if (platform_available()) return {};
    const Platform& here = Platform::current();
    const char* const service = here.has_feature("android") ? "Play Games"
                                : here.has_feature("ios")   ? "Game Center"
                                                            : nullptr;
    if (!service) return {};
    return Text::format("%s sign-in isn't in this build — sign in with an account made at %s.", service,
                        BuildSettings::WEB_SITE);
}

// --- What follows from an answer ---

void SignIn::_adopt(const Value& session_created, std::string_view provider, const std::string& email) {
    PlayerAccount account = PlayerAccount::from_session(session_created);
    account.login_provider = provider;
    account.login_identity_email = email;
    // Who lost the look that was chosen at sign-up is told so in the welcome, and chooses again.
    account.welcome_pending = welcome_owed(session_created, provider) || flag_of(session_created, LOST_LOOK);
    // Noted before the session takes the account, so made_this_run() is right from the moment it
    // is there. An old account clears the note.
    _made_this_run = flag_of(session_created, "isNew") ? account.id : AccountId();
    _session.data->take_seen(account.id, session_created);

    const RealmRecords records = _session.records();
    records.set_signed_out(false);
    records.set_pending_invite("");
    records.drop_login(account.id);
    // Must stay last: the account is moved away here, and the lines above need its id.
    _session.adopt(std::move(account));
}

bool SignIn::made_this_run() const {
    const PlayerAccount& account = _session.account();
    // The check for empty matters, since an account without an id would otherwise equal the empty
    // note.
    return account.is_signed_in() && !_made_this_run.empty() && account.id == _made_this_run;
}

// E-mail sign-ups and sessions taken by token aren't owed a welcome, nor are old accounts. _adopt
// still grants one where the look was lost.
bool SignIn::welcome_owed(const Value& session_created, std::string_view provider) {
    return !provider.empty() && provider != "email" && flag_of(session_created, "isNew");
}

void SignIn::finish_welcome() {
    _session.amend(_session.account().id, [](PlayerAccount& account) { account.welcome_pending = false; });
}

// --- Going, and coming back without a login ---

Task<DirectorAnswer> SignIn::logout() { return _session.see_through(_logout()); }

Task<DirectorAnswer> SignIn::_logout() {
    // Account and records are copied before the wait, so what follows deals with the player who
    // left, not with whoever is there by then.
    const PlayerAccount account = _session.account();
    const RealmRecords records = _session.records();
    if (account.is_signed_in() && !account.id.empty() && !records.remember_login(account))
        Log::warning("[%s] could not persist session history file", _session.director.label);
    // Without a login provider the token is the one way back, so it is kept for come_back.
    if (account.login_provider.empty()) records.keep_left_session(account);
    DeviceRecords::forget_profile_of(account.id, false);
    const DirectorAnswer answer = co_await _session.ask_signed("logout");
    DeviceRecords::forget_profile_of(account.id, false);  // what was changed meanwhile has kept it again
    // Done whatever the director answered, so that a player without a connection can sign out as
    // well.
    _see_off(account, records, AccountSession::Farewell::SIGNED_OUT);
    co_return answer;
}

Task<DirectorAnswer> SignIn::come_back(const AccountId& account) {
    return take_session(_session.records().left_session_of(account));
}

Task<DirectorAnswer> SignIn::take_session(std::string token) {
    return _session.see_through(_take_session(std::move(token)));
}

Task<DirectorAnswer> SignIn::_take_session(std::string token) {
    const DirectorAnswer answer = co_await _session.ask("whoami", Value::object({{"sessionToken", token}}));
    if (!answer.is("account_info")) co_return answer;
    Value session = answer.payload;
    // The answer to whoami is read for account details, and from_session wants the token beside
    // them, so the one we asked with is put in.
    session.set("sessionToken", token);
    // The empty provider means no welcome, and makes a later _logout keep this token for
    // come_back.
    _adopt(session, "", "");
    co_return answer;
}

Task<DirectorAnswer> SignIn::delete_account() { return _session.see_through(_delete_account()); }

Task<DirectorAnswer> SignIn::_delete_account() {
    const PlayerAccount account = _session.account();
    const RealmRecords records = _session.records();
    const DirectorAnswer answer = co_await _session.ask_signed("delete_account");
    // Until the director has confirmed, nothing on the device is touched, so a failed deletion
    // leaves the player signed in.
    if (!answer.is("ack")) co_return answer;
    records.drop_login(account.id);
    DeviceRecords::forget_profile_of(account.id, true);
    DeviceRecords::clear_age_band();
    _see_off(account, records, AccountSession::Farewell::DELETED);
    co_return answer;
}

// Meanwhile the player may have gone over to another realm, or somebody else may have signed in: they stay.
void SignIn::_see_off(const PlayerAccount& account, const RealmRecords& records, AccountSession::Farewell why) {
    // The stored session and the one in memory are judged separately. If A logs out while B's
    // token has been stored, B's record stays and no signed-out mark is set; if the session in
    // memory is B's too, it isn't forgotten either.
    const std::string kept = text_of(records.session(), "sessionToken");
    if (kept.empty() || kept == account.session_token) {
        records.forget_session();
        records.set_signed_out(true);
    }
    if (_session.account().session_token == account.session_token) _session.forget(why);
}
