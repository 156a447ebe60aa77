// What lies on a body for a while, such as "frozen" or "slowed": by its word, since one that nobody here knows is
// carried along all the same.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

struct Status {
    std::string id;
    std::int64_t ends_ms = 0;  // by the monotonic clock
    double amount = 0;         // what it means depends on the status
    Value data;                // null when there is none
    friend bool operator==(const Status&, const Status&) = default;
};

// Those of one body, in the order in which they came. It holds each at most once.
class Statuses {
public:
    // Those that are asked for by name. The others stand in the table alone.
    static constexpr std::string_view FROZEN = "frozen", SLOWED = "slowed", HEARTY = "hearty", SHIELDED = "shielded",
                                      REBOUND = "rebound", INVISIBLE = "invisible", TINTED = "tinted",
                                      DISGUISED = "disguised", STRANDED = "stranded";

    bool empty() const { return _all.empty(); }
    auto begin() const { return _all.begin(); }
    auto end() const { return _all.end(); }
    const Status* find(std::string_view id) const;
    Status* find(std::string_view id);
    bool holds(std::string_view id) const { return find(id) != nullptr; }

    void put(Status status);  // in place of one with its id
    bool erase(std::string_view id);

    // The `statuses` of an entity's row, which tell the time that is left.
    static Statuses read(const Value& rows, std::int64_t now_ms);

    friend bool operator==(const Statuses&, const Statuses&) = default;

private:
    std::vector<Status> _all;
};

bool spells_give(std::string_view status);

// What they make of a body's pace, and of the stamina that a run costs.
double pace_of(const Statuses& statuses);
double drain_of(const Statuses& statuses);
// The ice melts on time: a player's program waits no longer than that, and may not be refused then.
bool is_frozen(const Statuses& statuses, std::int64_t now_ms);
