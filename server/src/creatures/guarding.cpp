#include <algorithm>
#include <cmath>

#include "core/clock.h"
#include "creatures/minds.h"
#include "rules/creatures/hunt_rules.h"
#include "rules/creatures/npc_rules.h"
#include "rules/spells/spells.h"
#include "server/area_server.h"
#include "server/creatures/prey_list.h"
#include "server/rounds/combat.h"
#include "server/spells/flight_paths.h"
#include "server/spells/hits.h"
#include "server/spells/sides.h"

namespace {

class Guarding final : public Mind {
public:
    Guarding(AreaServer& area, const KindRow::Guards& guards, const Cell& home)
        : _area(area),
          _guards(guards),
          _home(home),
          _aggro(std::max(1, guards.aggro)),
          _leash(std::max(_aggro, guards.leash)) {}

    std::optional<ComplexItem*> quarry(const ComplexItem& /*creature*/) override { return _area.find(_quarry); }

    void hurt(const EntityId& by, std::int64_t now_ms) override {
        _calm_ms = now_ms;
        if (!by.empty()) _provoked_by = by;
    }

    void act(ComplexItem& creature, std::int64_t now_ms) override {
        _choose(creature, now_ms);
        _mend(creature, now_ms);
        if (const ComplexItem* quarry = _area.find(_quarry)) return _chase(creature, *quarry, now_ms);
        _amble(creature, now_ms);
    }

    // As a tower of the breath's type would strike.
    void breathe(ComplexItem& creature, std::int64_t now_ms) override {
        ComplexItem* quarry = _area.find(_quarry);
        if (now_ms < _breath_ready_ms || !_area.combat->is_ready(creature.id, now_ms) || !quarry) return;
        const bool is_there = quarry->is_alive() && AreaServer::is_present(*quarry) && !_area.doing(_quarry).dying &&
                              !_area.doing(_quarry).statuses.holds(Statuses::INVISIBLE) &&
                              quarry->grid_position.layer == creature.grid_position.layer;
        if (!is_there || !Sides::harm_at(_area, creature.grid_position) || !_can_breathe_at(creature, *quarry)) return;
        const KindRow::Breath& breath = *Kinds::row(creature.kind).breath;
        const auto& tower = Spells::spell_of(breath.type + "-tower").tower;
        const double every_sec = tower ? tower->every_sec.value_or(0) : 0;
        if (every_sec <= 0) return;

        _breath_ready_ms = now_ms + Clock::ms_of(every_sec);
        _area.combat->wait(creature.id, creature.attack_speed_sec, now_ms);
        _area.doings[creature.id].facing = NpcRules::heading(creature.grid_position, quarry->grid_position);
        SpellEffect strike = tower->strike.value_or(SpellEffect());
        strike.damage = breath.damage;
        const int damage = breath.damage > 0 ? ComplexItem::damage_of(breath.damage, quarry->defence) : 0;
        const Hit hit = Hits::hit(_area, *quarry, strike, {damage, creature.nature, "blow", creature.id});
        _area.combat->tell_bolt(creature.id, breath.type, hit, breath.size_times);
    }

private:
    void _choose(const ComplexItem& creature, std::int64_t now_ms) {
        const std::vector<Prey>& prey = _area.prey->now();
        const EntityId provoker = PetRules::stood_in_for(prey, std::exchange(_provoked_by, {}));
        const EntityId chosen =
            GuardRules::pick_quarry({creature.grid_position, creature.kind, _quarry, _ignored, now_ms},
                                    {_home, _aggro, _leash, provoker}, prey);
        if (chosen != _quarry) _chase_count = {};
        if (!chosen.empty()) _calm_ms = now_ms;
        _quarry = chosen;
    }

    // Once it has been left alone for a while.
    void _mend(ComplexItem& creature, std::int64_t now_ms) {
        const std::int64_t since_ms = std::max(_mended_ms, _calm_ms + Clock::ms_of(_guards.heal_after_sec));
        _mended_ms = now_ms;
        if (!_quarry.empty() || creature.hp <= 0 || creature.is_whole() || now_ms <= since_ms)
            return void(_mending = 0);
        _mending += _guards.heal_per_sec * static_cast<double>(now_ms - since_ms) / 1000;
        const double whole = std::floor(_mending);
        _mending -= whole;
        creature.hp = std::min(creature.hp_max, creature.hp + static_cast<int>(whole));
    }

    void _chase(ComplexItem& creature, const ComplexItem& quarry, std::int64_t now_ms) {
        _goal.reset();
        const Cell& to = quarry.grid_position;
        const int before = chebyshev(creature.grid_position, to);
        if (before <= 1) return void(_chase_count = {});
        _area.creatures->step_toward(creature, to, !Kinds::row(creature.kind).flies);
        _chase_count.step(before, chebyshev(creature.grid_position, to));
        if (_can_breathe_at(creature, quarry)) _chase_count = {};
        if (!_chase_count.gives_up()) return;
        _ignored.add(_quarry, now_ms);
        _quarry.clear();
        _chase_count = {};
        _calm_ms = now_ms;
    }

    bool _can_breathe_at(const ComplexItem& creature, const ComplexItem& quarry) const {
        const auto& breath = Kinds::row(creature.kind).breath;
        const Cell &from = creature.grid_position, &to = quarry.grid_position;
        if (!breath || !GuardRules::may_breathe(from, to, breath->range)) return false;
        const std::size_t way = FlightPaths::line(from, to).size(),
                          clear = FlightPaths::flight(_area.grid, from, to).size();
        return clear >= way || (clear + 1 == way && Kinds::row(quarry.kind).family == Family::TOWER);
    }

    void _amble(ComplexItem& creature, std::int64_t now_ms) {
        Creatures& creatures = *_area.creatures;
        const Cell& at = creature.grid_position;
        if (!GuardRules::at_home(at, _home)) {
            _goal = _home;
        } else if (now_ms < _rests_until_ms) {
            return;
        } else if (!_goal || *_goal == at) {
            _goal =
                NpcRules::wander_goal(_area.grid, _home, at, GuardRules::AMBLE, creatures.occupied(), creatures.random);
            _rests_until_ms = creatures.after_pause(now_ms, PAUSE_SEC);
            return;
        }
        if (creatures.step_toward(creature, *_goal, !Kinds::row(creature.kind).flies) && at != *_goal) return;
        _goal.reset();
        _rests_until_ms = creatures.after_pause(now_ms, PAUSE_SEC);
    }

    static constexpr double PAUSE_SEC = 5;

    AreaServer& _area;
    const KindRow::Guards _guards;
    const Cell _home;
    const int _aggro, _leash;
    EntityId _quarry, _provoked_by;
    Chase _chase_count;
    Ignored _ignored;
    std::optional<Cell> _goal;
    std::int64_t _rests_until_ms = 0, _breath_ready_ms = 0;
    std::int64_t _calm_ms = Clock::now_ms(), _mended_ms = _calm_ms;
    double _mending = 0;  // less than a point
};

}  // namespace

std::unique_ptr<Mind> Minds::guarding(AreaServer& area, const KindRow::Guards& guards, const Cell& home) {
    return std::make_unique<Guarding>(area, guards, home);
}
