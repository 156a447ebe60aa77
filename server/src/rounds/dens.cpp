#include "server/rounds/dens.h"

#include <algorithm>

#include "core/clock.h"
#include "rules/things/kinds.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"
#include "server/rounds/game_round.h"
#include "server/things/placements.h"

namespace {

constexpr double LEAST_GAP_SEC = 0.25;

bool is_wild_den(const ComplexItem& thing) {
    return thing.owner_account_id.empty() && !Kinds::row(thing.kind).spawns.empty();
}

}  // namespace

void Dens::tick(std::int64_t elapsed_us) {
    if (!_cadence.beats(elapsed_us) || _area.game_round->is_decided()) return;
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, thing] : _area.entities) {
        if (!is_wild_den(thing)) continue;
        Den& den = _dens[id];
        const Pace pace = _pace_of(thing, den);
        if (den.next_ms == 0) {
            den.next_ms = now_ms + Clock::ms_of(pace.first_sec > 0 ? pace.first_sec : pace.now.every_sec);
        } else if (now_ms >= den.next_ms) {
            den.next_ms = now_ms + Clock::ms_of(std::max(LEAST_GAP_SEC, pace.now.every_sec));
            _let_out(thing, den, pace.now);
        }
    }
}

// As its placement says, or else its kind. Only rounds have waves.
Dens::Pace Dens::_pace_of(const ComplexItem& thing, const Den& den) const {
    const KindRow& kind = Kinds::row(thing.kind);
    const Value& own = _area.placements->own(thing.id);
    const MiniGame::Pace base{real_of(own, "everySec", kind.every_sec), 1,
                              int_of<int>(own, "maxAlive", kind.max_alive)};
    const Value& waves = own.has("waves") ? own["waves"] : kind.waves;
    return {_area.game_round->has_goal() ? MiniGame::wave_for(waves, den.let_out, base) : base,
            real_of(own, "firstSec", kind.first_sec)};
}

bool Dens::_has_budget(const Den& den) const {
    return !_area.game_round->has_goal() ||
           MiniGame::spawn_budget_left(den.let_out, _area.game_round->budget_of_a_den());
}

void Dens::_let_out(const ComplexItem& thing, Den& den, const MiniGame::Pace& pace) {
    const std::string& brood = Kinds::row(thing.kind).spawns;
    for (int left = std::max(1, pace.batch); left > 0; --left) {
        if (!_has_budget(den) || !MiniGame::may_spawn(_alive(brood), pace.max_alive)) return;
        const auto cell = FreeCells::free_cell_near(_area.grid, thing.grid_position, _area.occupied_cells());
        if (!cell) return;
        ++den.let_out;
        _area.beginnings->let_out(_area.add(ComplexItem::creature(_area.free_id(brood), *cell, brood)), thing);
    }
}

int Dens::_alive(const std::string& kind) const {
    int alive = 0;
    for (const auto& [id, creature] : _area.entities)
        alive += creature.kind == kind && creature.owner_account_id.empty() && creature.is_alive();
    return alive;
}

void Dens::give_back(const ComplexItem& lost) {
    for (auto& [id, den] : _dens)
        if (den.let_out > 0 && Kinds::row(_area.find(id)->kind).spawns == lost.kind) return void(--den.let_out);
}

Value Dens::tallies() const {
    Value tallies = Value::object();
    for (const auto& [id, den] : _dens)
        if (den.let_out > 0) tallies.set(id, den.let_out);
    return tallies;
}

void Dens::hydrate(const Value& tallies) {
    for (const auto& [id, let_out] : tallies.entries())
        if (_area.find(id)) _dens[id].let_out = std::max(0, let_out.as_int<int>());
}
