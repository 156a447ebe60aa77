// What this device remembers of a realm: who is signed in there, who was, and an invite. Nothing of it ever reaches
// another realm.
#pragma once

#include <string>

#include "client/session/device_text.h"
#include "client/session/player_account.h"

class RealmRecords {
public:
    static constexpr std::size_t HISTORY_MAX = 6;

    explicit RealmRecords(std::string director_url);

    // The stored session. Null when there is none with a token of this director.
    Value session() const;
    bool save_session(const PlayerAccount& account) const;
    void forget_session() const;

    // Those who signed out here, newest first. No record holds a token.
    Value::Array logins() const;
    Value::Array get_remembered_logins() const;  // as a screen shows them, each with `can_forget`
    bool remember_login(const PlayerAccount& account) const;
    bool drop_login(const AccountId& account) const;
    void forget_remembered_login(const AccountId& account) const;  // as the player asks: of e-mail logins alone

    // Whoever has no login can come back only with the session that they left. The last one is kept.
    void keep_left_session(const PlayerAccount& account) const;
    std::string left_session_of(const AccountId& account) const;  // "" when there is none

    // Somebody has signed out here: nobody is signed in without being asked.
    bool is_signed_out() const;
    void set_signed_out(bool on) const;

    // Rides on every sign-in here, until one succeeds.
    std::string pending_invite() const;
    void set_pending_invite(const std::string& code) const;

private:
    DeviceText _place(const std::string& file, const std::string& web_key) const;

    std::string _director_url;
    std::string _key;
};
