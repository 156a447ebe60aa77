// Where people live. Whoever is new moves into a free house, and areas hear who lives in theirs and whose home they
// are.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/value.h"
#include "local_realm/records.h"

class LocalRealm;

class Homes {
public:
    explicit Homes(LocalRealm& realm) : _realm(realm) {}

    void look_after();
    void tell_again(const std::string& area_id) { _told.erase(area_id); }  // it may have missed something

    Value houses_in(const std::string& area_id) const;
    Value owner_of(const std::string& area_id) const;  // for the colours of a home; no entries elsewhere
    const Account* who_lives_at(const std::string& area_id, const Cell& house) const;
    bool is_online(const AccountId& who) const;
    std::string name_of(const AccountId& owner) const;  // his home's
    static Place doorstep_of(const Account& owner);

    bool has(const std::string& area_id) const;  // an area of the world's, or somebody's own
    // Into a home only its owner comes by himself. Whoever was let in and loses the line comes back to it.
    static bool may_enter(const Account& who, const std::string& area_id);

private:
    void _see_who_plays();
    void _house_newcomers();
    std::vector<Place> _sites() const;

    LocalRealm& _realm;
    std::int64_t _looks_ms = 0;  // when it next does
    std::map<AccountId, std::int64_t> _seen_ms;
    std::map<std::string, Value> _told;  // by area
};
