/*
 * Keeps what the device remembers of one realm: its session, earlier logins, a session that was
 * left, the signed-out mark and a pending invite. The constructor derives the realm's key once,
 * and _place turns it into a file and a web key for each record. The object holds nothing but the
 * address and the key, so each call reads or writes the store afresh, and a copy keeps pointing at
 * its realm when the player moves to another.
 */
#include "client/session/realm_records.h"

#include <algorithm>
#include <utility>

#include "client/session/realm_address.h"
#include "core/text.h"

RealmRecords::RealmRecords(std::string director_url)
    : _director_url(std::move(director_url)), _key(RealmAddress::realm_key(_director_url)) {}

// With the key "localhost_8080" this gives "realms/localhost_8080/session.json" and
// "tev_session:localhost_8080"; the live realm's empty key leaves both names bare. An empty web
// key stays empty instead of becoming ":localhost_8080".
DeviceText RealmRecords::_place(const std::string& file, const std::string& web_key) const {
    if (_key.empty()) return {file, web_key};
    return {"realms/" + _key + "/" + file, web_key.empty() ? web_key : web_key + ":" + _key};
}

// Two addresses can have one key, so a session tells whose it is. Those of earlier builds don't.
Value RealmRecords::session() const {
    Value stored = _place("session.json", "tev_session").read_json();
    // A record without a director falls back to our own address and so counts as ours.
    const bool is_ours = stored["director"].as_text(_director_url) == _director_url;
    return is_ours && !text_of(stored, "sessionToken").empty() ? stored : Value();
}

bool RealmRecords::save_session(const PlayerAccount& account) const {
    return _place("session.json", "tev_session").write_json(account.to_record(_director_url));
}

void RealmRecords::forget_session() const { _place("session.json", "tev_session").write(""); }

Value::Array RealmRecords::logins() const {
    Value::Array logins = _place("session_history.json", "tev_session_history").read_json().items();
    std::erase_if(logins, [](const Value& login) { return text_of(login, "accountId").empty(); });
    return logins;
}

// A copy for showing, with its own choice of keys; the realm's address is left out.
Value::Array RealmRecords::get_remembered_logins() const {
    Value::Array shown;
    for (const Value& login : logins())
        shown.push_back(Value::object({
            {"accountId", text_of(login, "accountId")},
            {"displayName", text_of(login, "displayName")},
            {"characterSeed", text_of(login, "characterSeed")},
            {"appearance", PlayerAccount::appearance_of(login["appearance"])},
            {"provider", text_of(login, "provider")},
            {"email", text_of(login, "email")},
            {"can_forget", text_of(login, "provider") == "email"},
        }));
    return shown;
}

// The account's older entry goes out before the new one enters at the front, so the list has the
// newest first and each account once. Beyond HISTORY_MAX the oldest fall off the end.
bool RealmRecords::remember_login(const PlayerAccount& account) const {
    Value::Array list = logins();
    std::erase_if(list, [&](const Value& login) { return text_of(login, "accountId") == account.id; });
    list.insert(list.begin(), Value::object({
                                  {"accountId", account.id},
                                  {"displayName", account.display_name},
                                  {"characterSeed", account.character_seed},
                                  {"appearance", account.appearance},
                                  {"provider", account.login_provider},
                                  {"email", account.login_identity_email},
                                  {"realm", _director_url},
                              }));
    list.resize(std::min(list.size(), HISTORY_MAX));
    return _place("session_history.json", "tev_session_history").write_json(std::move(list));
}

bool RealmRecords::drop_login(const AccountId& account) const {
    Value::Array list = logins();
    const auto dropped =
        std::erase_if(list, [&](const Value& login) { return text_of(login, "accountId") == account; });
    // With nothing dropped there is nothing to write, and that counts as success.
    return !dropped || _place("session_history.json", "tev_session_history").write_json(std::move(list));
}

void RealmRecords::forget_remembered_login(const AccountId& account) const {
    // Logins through anything but e-mail stay, which matches can_forget in get_remembered_logins.
    for (const Value& login : logins())
        if (text_of(login, "accountId") == account && text_of(login, "provider") != "email") return;
    drop_login(account);
}

// There is one place for this, so a later session replaces an earlier one, and left_session_of
// then gives an empty token for the earlier account.
void RealmRecords::keep_left_session(const PlayerAccount& account) const {
    _place("left_session.json", "tev_left_session")
        .write_json(Value::object({{"accountId", account.id}, {"sessionToken", account.session_token}}));
}

std::string RealmRecords::left_session_of(const AccountId& account) const {
    const Value left = _place("left_session.json", "tev_left_session").read_json();
    return text_of(left, "accountId") == account ? text_of(left, "sessionToken") : "";
}

bool RealmRecords::is_signed_out() const { return !_place("signed_out", "").read().empty(); }
void RealmRecords::set_signed_out(bool on) const { _place("signed_out", "").write(on ? "1" : ""); }

std::string RealmRecords::pending_invite() const {
    // The web key always has a suffix here, "tev_invite:live" on the live realm, unlike those from
    // _place. Reading and writing must build it alike.
    const DeviceText place{_place("invite.txt", "").file, "tev_invite:" + (_key.empty() ? "live" : _key)};
    return Text::trim(place.read());
}

void RealmRecords::set_pending_invite(const std::string& code) const {
    DeviceText{_place("invite.txt", "").file, "tev_invite:" + (_key.empty() ? "live" : _key)}.write(code);
}
