// When a watcher steps into the arena, and which one: for a player who waits there alone, after a while.
#pragma once

#include <cstdint>
#include <optional>

#include "server/entity_table.h"

class AreaServer;
class Watchers;

class StepIns {
public:
    StepIns(AreaServer& area, Watchers& watchers) : _area(area), _watchers(watchers) {}

    void decide(std::int64_t now_ms);

private:
    void _for_a_duel(std::int64_t now_ms);
    void _for_a_free_for_all(std::int64_t now_ms);
    std::int64_t _window_ms();
    EntityId _send(const EntityId& enemy);  // the nearest who has anything to cast

    struct Plan {
        std::int64_t since_ms = 0, after_ms = 0;
        EntityId who = {};  // empty until somebody is sent
    };

    AreaServer& _area;
    Watchers& _watchers;
    std::optional<Plan> _duel;
    EntityTable<Plan> _inside{_area};  // players in a free-for-all
};
