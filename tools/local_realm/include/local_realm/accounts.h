// Accounts and their sessions: signing up, in and out, and what people say of themselves.
#pragma once

#include <string>

#include "core/random.h"
#include "local_realm/player_desk.h"
#include "local_realm/records.h"

class LocalRealm;

class Accounts {
public:
    explicit Accounts(LocalRealm& realm);

    Account* of_session(const std::string& token);
    // A session of somebody who plays on this machine, counted from 0. It outlives the realm, as all do.
    const std::string& resident_session(std::size_t player = 0);

private:
    Answer _sign_up(const Value& payload);
    Answer _log_in(const Value& payload);
    Answer _delete(const Account& account);
    Answer _set_name(Account& account, const std::string& name);
    Answer _set_appearance(Account& account, const Value& picks);
    Answer _set_age(Account& account, const Value& payload);

    static void _keep_session(Account& account, const std::string& token);
    Account& _new_account(const std::string& name, const std::string& seed);
    Account* _of_email(const std::string& email);
    bool _is_taken(const std::string& name, const AccountId& by_other_than = {}) const;
    static Answer _welcome(Account& account, bool is_new);
    void _tell_area_of(const Account& account, std::string_view type, std::string_view key, const Value& value);

    LocalRealm& _realm;
    std::vector<std::string> _resident_sessions;
    Random _random = Random::from_entropy();
};
