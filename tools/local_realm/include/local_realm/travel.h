// The ways into the areas: joins, and doors from one area to the next.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "core/task.h"
#include "core/value.h"
#include "local_realm/answer.h"
#include "local_realm/records.h"

class LocalRealm;

class Travel {
public:
    explicit Travel(LocalRealm& realm);

private:
    struct Place {
        std::string area_id;
        std::optional<Cell> at;  // where it is entered, when a door says so
    };

    Task<Answer> _join(AccountId who, std::string area_id, std::string answer_type);
    Task<Answer> _resume(AccountId who, Value payload);
    Task<> _go_through_door(std::string from, Value request);
    static Place _behind_door(const Value& request);

    // The body comes first, then its player with the grant that this gives. Null when the area doesn't open.
    Task<Value> _let_in(AccountId who, Place to, Value body, Value companions);
    Value _grant_for(const Account& account, const std::string& grant, const std::string& area_id) const;
    void _take_body_out(const std::string& area_id, const AccountId& who);

    LocalRealm& _realm;
    std::set<std::string> _open_grants;  // their area knows them
    std::set<std::string> _under_way;    // transfers, which areas may ask for twice
    TaskOwner _tasks;
};
