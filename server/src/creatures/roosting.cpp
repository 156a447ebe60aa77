#include "creatures/roosting.h"

#include "core/clock.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/things/shedding.h"

std::unique_ptr<Mind> Roosting::if_it_does(AreaServer& area, const ComplexItem& creature) {
    const Value& roams = Kinds::row(creature.kind).roams;
    const auto roost = RoostRules::Roost::read(roams);
    return roost ? std::make_unique<Roosting>(area, RoamRules::Ways::read(roams), *roost) : nullptr;
}

Roosting::Roosting(AreaServer& area, const RoamRules::Ways& hops, const RoostRules::Roost& roost)
    : _area(area),
      _hops(hops),
      _roost(roost),
      _rests_until_ms(area.creatures->after_pause(Clock::now_ms(), RoamRules::ROAM_PAUSE_SEC)) {}

void Roosting::act(ComplexItem& creature, std::int64_t now_ms) {
    constexpr int TRIES = 4;
    if (now_ms < _rests_until_ms) return;
    const std::optional<Cell> home = _home(creature);
    for (int i = 0; i < TRIES; ++i) {
        if ((!_goal || *_goal == creature.grid_position) && !_choose(creature, home, now_ms)) return;
        if (_goal && _area.creatures->step_toward(creature, *_goal, !Kinds::row(creature.kind).flies))
            return _lose_feather(creature);
        const Cell at = creature.grid_position;
        if (std::exchange(_is_homing, false)) _route = _circuit(at, home.value_or(at), {1, 1});
        _goal.reset();
    }
    _rests_until_ms = _area.creatures->after_pause(now_ms, _hops.pause_sec);
}

// The nearest that lets out its kind, for as long as that stands.
std::optional<Cell> Roosting::_home(const ComplexItem& creature) {
    const Cell& at = creature.grid_position;
    const ComplexItem* den = _area.find(_den);
    if (!den || den->grid_position.layer != at.layer) {
        den = nullptr;
        for (const auto& [id, thing] : _area.entities)
            if (Kinds::row(thing.kind).spawns == creature.kind && thing.grid_position.layer == at.layer &&
                (!den || chebyshev(thing.grid_position, at) < chebyshev(den->grid_position, at)))
                den = &thing;
        _den = den ? den->id : EntityId();
    }
    return den ? std::optional(den->grid_position) : std::nullopt;
}

// False when it sits down.
bool Roosting::_choose(const ComplexItem& creature, const std::optional<Cell>& home, std::int64_t now_ms) {
    Creatures& creatures = *_area.creatures;
    const Cell& at = creature.grid_position;
    if (_route.empty() && home) {
        const auto seat = RoostRules::roost_seat(_area.grid, *home, at, creatures.occupied(), creatures.random);
        if (seat == at) return _sit(at, *home, now_ms), false;
        if (seat) {
            _is_homing = true;
            _goal = seat;
            return true;
        }
    }
    if (_route.empty()) _route = _circuit(at, home.value_or(at), _roost.legs);
    if (_route.empty()) {
        _goal = RoamRules::roam_goal(_area.grid, at, true, creatures.occupied(), creatures.random);
    } else {
        _goal = _route.front();
        _route.erase(_route.begin());
    }
    return true;
}

void Roosting::_sit(const Cell& seat, const Cell& home, std::int64_t now_ms) {
    Random& random = _area.creatures->random;
    _is_homing = false;
    _goal.reset();
    _route = _circuit(seat, home, _roost.legs);
    _flown = 0;
    _feathers.clear();
    if (_roost.feathers)
        _feathers = RoostRules::trip_feathers(*_roost.feathers, RoostRules::trip_length(seat, _route, home), random);
    _rests_until_ms = now_ms + Clock::ms_of(random.real(_roost.sit_low_sec, _roost.sit_high_sec));
}

RoostRules::Route Roosting::_circuit(const Cell& from, const Cell& home, const RoostRules::Span& legs) {
    Random& random = _area.creatures->random;
    const int count = legs.roll(random);
    return RoostRules::roost_trip(_area.grid, from, home, _hops, count, random);
}

void Roosting::_lose_feather(const ComplexItem& creature) {
    ++_flown;
    const auto to_seat = _is_homing ? std::optional(chebyshev(creature.grid_position, *_goal)) : std::nullopt;
    if (!RoostRules::feather_due(_flown, _feathers, to_seat)) return;
    const Shedding::Shed shed = _area.shedding->shed_from(creature, _roost.feathers->kw, _roost.feathers->max);
    if (shed != Shedding::Shed::WAITS) _feathers.erase(_feathers.begin());
}
