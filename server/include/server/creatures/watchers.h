// Watchers at the arenas, who cast by themselves: what they know, what they hold, and how their last cast went.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "server/names.h"

class AreaServer;

class Watchers {
public:
    static constexpr std::int64_t CAST_EVERY_MS = 1000;

    explicit Watchers(AreaServer& /*area*/) {}

    struct Watcher {
        std::vector<std::string> spells;
        std::map<int, int> bag;
        Value last_result;
        std::int64_t ready_ms = 0;
    };
    OrderedMap<AccountId, Watcher> all;

    bool knows(const AccountId& account, const std::string& spell) const;
    void hear_result(const AccountId& account, const Value& cast_result);
    void hear_counts(const AccountId& account, const Value& items);  // after something was paid
};
