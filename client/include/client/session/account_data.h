// What belongs to the account and is changed or read on the way: its look, and what its player has seen.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "client/session/director_answer.h"
#include "core/task.h"
#include "rules/wire/ids.h"

class AccountSession;

class AccountData {
public:
    explicit AccountData(AccountSession& session) : _session(session) {}

    Task<DirectorAnswer> set_appearance(Value look);
    static Value appearance_payload(const Value& look);  // all seven keys

    // Marks of what the player has seen, such as "world-map".
    bool has_seen(const std::string& what) const;
    bool send_seen(const std::string& what);  // false when the realm didn't hear of it; it holds for this run
    bool seen_known() const { return _seen_known; }
    void take_seen(const AccountId& account, const Value& answer);

private:
    Task<DirectorAnswer> _set_appearance(Value look);

    AccountSession& _session;
    std::vector<std::string> _seen;
    std::set<std::pair<AccountId, std::string>> _seen_this_run;
    bool _seen_known = false;  // the realm has told
};
