// Knocks at the doors of houses. Each finds the owner in whatever area he is, and waits a while for his answer.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "core/value.h"
#include "local_realm/records.h"

class LocalRealm;
struct Answer;

class Knocks {
public:
    explicit Knocks(LocalRealm& realm);

    void look_after();

private:
    struct Knock {
        std::string id;
        EntityId body;
        std::string area_id, area;  // where the house stands, and the process that asked
        Cell house;
        AccountId owner;
        std::int64_t until_ms = 0;
        std::string heard_by = {};  // the process of the area that has asked the owner
    };
    Answer _knock(const std::string& area_id, const Account& account, const Value& payload);
    void _answer(const std::string& area_id, const Account& owner, const Value& payload);
    void _ask_owner(const AccountId& who, Knock& knock);
    void _withdraw(const AccountId& who);
    Value _result(const AccountId& who, const Knock& knock, std::string_view result) const;

    LocalRealm& _realm;
    std::map<AccountId, Knock> _open;  // by who knocks
    std::map<std::pair<AccountId, AccountId>, std::int64_t>
        _rests_until;  // in ms, by who knocked and who kept them out
};
