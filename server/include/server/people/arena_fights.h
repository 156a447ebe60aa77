// Watchers who fight: into the arena, from one decision to the next, and out again.
#pragma once

#include <cstdint>

#include "rules/people/fighter_rules.h"
#include "server/names.h"

class AreaServer;
class Watchers;
struct ComplexItem;
struct Watcher;

class ArenaFights {
public:
    ArenaFights(AreaServer& area, Watchers& watchers) : _area(area), _watchers(watchers) {}

    void walk(ComplexItem& body, Watcher& watcher);  // onto the ring, or off the sand
    void think(ComplexItem& body, Watcher& watcher, std::int64_t now_ms);

private:
    void _step_in(ComplexItem& body, Watcher& watcher);
    void _begin(Watcher& watcher, const EntityId& enemy);
    bool _is_over(ComplexItem& body, Watcher& watcher);

    bool _is_enemy(const ComplexItem& body, const ComplexItem& other) const;  // in a free-for-all
    EntityId _nearest_enemy(const ComplexItem& body) const;
    const ComplexItem* _enemy_of(const ComplexItem& body, const Watcher& watcher) const;
    FighterRules::View _view(const ComplexItem& body, const Watcher& watcher, std::int64_t now_ms) const;
    SpotSet _wanted_near(const ComplexItem& body, const Watcher& watcher) const;
    bool _carry_out(ComplexItem& body, Watcher& watcher, const FighterRules::Decision& choice, const SpotSet& wanted);

    AreaServer& _area;
    Watchers& _watchers;
};
