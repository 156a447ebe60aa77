// The areas that run: one pool of them in a process of its own, started as players need them.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/task.h"
#include "local_realm/child.h"
#include "rules/wire/ids.h"

class LocalRealm;

struct RunningArea {
    std::string id;
    std::string token;  // by which the realm knows its own areas, and they the realm
    int port = 0;       // for players
    std::int64_t heard_of_ms = 0;
    std::vector<AccountId> players = {};
    std::int64_t used_ms = 0;  // when somebody was last there, or on the way
    bool is_leaving = false;
};

class Areas {
public:
    static constexpr int MOST_IN_ONE = 64;  // players

    explicit Areas(LocalRealm& realm);

    // Starts the pool, and starts it again when it has died. Areas that nobody needs end.
    void look_after();
    // Whether the area runs, for which it may have to be started.
    Task<bool> wake(std::string area_id);

    const RunningArea* find(std::string_view area_id) const;
    bool runs_on(std::string_view area_id, std::string_view token) const;  // and hasn't started anew
    int players() const;
    bool holds(const AccountId& who) const;
    std::vector<AccountId> who_is_out() const;  // where tag is played

private:
    static constexpr std::int64_t PATIENCE_MS = 12'000;   // with an area that starts
    static constexpr std::int64_t REST_MS = 1000;         // before the same area is started again
    static constexpr std::int64_t LONG_REST_MS = 60'000;  // of one that can't be
    static constexpr std::int64_t EMPTY_MS = 90'000;      // longer than anybody may take to come in

    void _start(const std::string& area_id);
    void _forget(const std::string& area_id);
    void _forget_silent();
    void _drop_empty();

    LocalRealm& _realm;
    std::optional<Child> _pool;
    std::map<std::string, RunningArea, std::less<>> _running;
    std::map<std::string, std::int64_t> _rests_until_ms;
};
