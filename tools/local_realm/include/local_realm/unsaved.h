// What areas were told and have not saved yet. One that starts again from an older state would otherwise have back what
// somebody took from it, and lack what somebody brought.
#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "local_realm/records.h"

class LocalRealm;

class Unsaved {
public:
    explicit Unsaved(LocalRealm& realm) : _realm(realm) {}

    // The area is told within the same turn.
    void note(Change change);
    // What this account has paid there for that spell, cast or brewed, is paid: the realm itself keeps what came of it.
    void keep_price(const std::string& area_id, const AccountId& account, const std::string& spell);

    bool any_in(const std::string& area_id) const;
    std::int64_t latest() const;  // the number of the last change
    // That area has saved all that it was told up to there.
    void settle(const std::string& area_id, std::int64_t up_to);
    // Brings what was saved of an area up to what the realm knows. False when that can't be kept.
    bool make_up_for(const std::string& area_id, Value& state);

private:
    LocalRealm& _realm;
};
