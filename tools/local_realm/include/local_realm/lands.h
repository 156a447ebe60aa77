// Lands of people's own, and the two portals of each: the way in, which its owner carries to where friends pass, and
// the way out, which stays.
#pragma once

#include <string>
#include <string_view>

#include "local_realm/records.h"

class LocalRealm;
struct WorldArea;

class Lands {
public:
    explicit Lands(LocalRealm& realm) : _realm(realm) {}

    // Somebody's own area is about to start: its portal stands there, or where its owner has taken it.
    void keep_open(const std::string& area_id, const WorldArea& area);

    const Carryable* way_in_to(const AccountId& owner) const { return _portal_of(owner, WAY_IN); }
    const Carryable* way_out_of(const AccountId& owner) const { return _portal_of(owner, WAY_OUT); }
    std::string name_of(const AccountId& owner) const;
    std::string label_of(const Carryable& thing) const;  // where it leads; "" for what is no portal

private:
    static constexpr std::string_view WAY_IN = "land-portal", WAY_OUT = "land-portal-inside";

    Carryable* _portal_of(const AccountId& owner, std::string_view kind) const;
    bool _is_out_of_place(const Carryable& portal) const;
    bool _gets_to(const AccountId& who, std::string area_id) const;

    LocalRealm& _realm;
};
