// The ways into the areas: joins, and doors from one area to the next.
#pragma once

#include <cstdint>
#include <map>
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

    void bring_home(const Value& pet);
    void send_pets_again(const std::string& area_id);                             // a cut link can have lost them
    bool is_leaving(const AccountId& who) const { return _calls.contains(who); }  // to begin elsewhere

private:
    struct Goal {
        std::string area_id;
        std::optional<Cell> at = {};  // where it is entered, when a door says so
        bool beside = false;          // a portal stands there
        Place doorstep = {};          // where one comes out of it again
    };

    std::optional<Answer> _refusal_for(const AccountId& who) const;  // when nobody else gets in
    Task<Answer> _join(AccountId who, Goal to, std::string answer_type);
    Task<Value> _call_over(AccountId who, Goal to);
    void _fetch_pet(const std::string& from, const AccountId& who, const Goal& to);
    Task<Answer> _resume(AccountId who, Value payload);
    Task<Answer> _go_through_door(std::string from, Value request);
    Goal _start_of(const Account& who) const;
    Goal _out_of_land(const Account& who, const AccountId& owner) const;
    Goal _through_portal(const Account& who, const std::string& portal, bool leads_out) const;
    Goal _behind_door(const std::string& from, const Account& who, const Value& request) const;

    // Sends the body in ahead, and gives the grant for its player once the area knows it; "" when it doesn't open.
    Task<std::string> _open_way(AccountId who, Goal to, Value body);
    // From now on they are there.
    Value _take_way(const AccountId& who, const Goal& to, const std::string& grant, const Value& body);
    void _turn_back(const AccountId& who, const std::string& area_id);
    bool _is_full(const std::string& area_id) const;  // with those who are on their way there

    Value _at(const Goal& goal, Value entity) const;
    Value _send_in(const Goal& goal, const Value& entity);
    void _send_pet(const Goal& goal, const Value& pet);
    Value _grant_for(const Account& account, const std::string& grant, const std::string& area_id) const;
    void _take_body_out(const std::string& area_id, const AccountId& who);

    LocalRealm& _realm;
    std::set<std::string> _open_grants;  // their area knows them
    struct Way {
        std::string area_id;
        std::int64_t until_ms = 0;
    };
    std::map<AccountId, Way> _ways;  // the last of each
    struct Call {
        Goal to;
        bool is_coming = false;  // the area that he leaves has asked for the way
        Value way = {};          // once it is taken
    };
    std::map<AccountId, Call> _calls;
    struct SentPet {
        std::string area_id, token;
        Value arrival;
    };
    std::map<std::string, SentPet> _sent_pets;  // by their ids, until their area has them
};
