// What areas were told and have not saved yet. One that starts again from an older state would otherwise have back what
// somebody took from it, and lack what somebody brought. So each kind of change is undone, or done once more:
//   price    goes back into the bag, as long as the realm holds nothing for it
//   return   is struck from what the saved area still owes, or from the price
//   spill    goes back into the bag, but for what was lifted of it
//   lift     is struck from the saved ground, or from the spill
//   reward   is lifted from what is left of it
//   pet      leaves the saved area, or comes into it
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/value.h"
#include "local_realm/records.h"

class LocalRealm;

class Unsaved {
public:
    explicit Unsaved(LocalRealm& realm) : _realm(realm) {}

    // The area is told within the same turn.
    void note(Change change);

    bool any_in(const std::string& area_id) const;
    std::int64_t latest() const;  // the number of the last change
    // That area has saved all that it was told up to there.
    void settle(const std::string& area_id, std::int64_t up_to);
    // Brings what was saved of an area up to what the realm knows. False when that can't be kept.
    bool make_up_for(const std::string& area_id, Value& state);

private:
    class Saved;
    static void _keep_price(Change& kept, Saved& saved, const std::vector<Change*>& before);
    void _reckon(const std::string& area_id, Saved& saved);

    LocalRealm& _realm;
};
