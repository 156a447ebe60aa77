// Things that can be carried: where each stands or whose arms hold it, and what lies in the chests.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "core/value.h"
#include "local_realm/records.h"
#include "rules/things/carry_rules.h"

class LocalRealm;
struct Answer;
struct SavedWords;

class Carrying {
public:
    explicit Carrying(LocalRealm& realm);

    Carryable& make(Carryable thing);  // gives it its id
    Value standing_in(const std::string& area_id) const;
    Value held_by(const AccountId& account, const std::string& in_area) const;  // null for empty arms
    void forget(const AccountId& account);  // with all that is theirs; what is others' goes home to them
    void bring_back(Carryable& thing, const Place& to);
    void tell_again(const std::string& area_id) const;  // what has come there as it started or had no link

private:
    Answer _pick_up(const std::string& area_id, const Account& account, const Value& payload);
    Answer _put_down(const std::string& area_id, const Account& account, const Value& payload);
    Answer _make_into_arms(const Account& account, const Value& payload);
    Answer _look_inside(const std::string& area_id, const Account& account, const Value& payload);
    Answer _move(const std::string& area_id, Account& account, const Value& payload);

    void _lose(Carryable& thing);
    void _give_others_theirs(Carryable& chest);
    void _save(Carryable& chest, const AccountId& bearer, const SavedWords& words);
    void _bring_home(Carryable& thing, const AccountId& whose);
    CarryRules::PutDown _room_for(std::string_view kind, const Place& place) const;
    void _vanish(const Carryable& thing) const;  // from where it stands
    const Carryable* _in_arms_of(const AccountId& account) const;
    static AccountId _whose(const Carryable& thing, const std::string& in_area);
    Value _row_of(const Carryable& thing, const std::string& in_area) const;
    Value _place_of(const Carryable& thing) const;  // with its row
    void _tell_arms_of(const Account& account) const;
    // What the payload names, when that account holds it or it stands in that area.
    Carryable* _at_hand(const std::string& area_id, const Value& payload);

    LocalRealm& _realm;
    OrderedMap<std::string, Carryable>& _things;
    std::map<std::string, std::string> _made;  // by cast, for an area that asks again
};
