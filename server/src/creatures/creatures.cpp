#include "server/creatures/creatures.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"
#include "rules/world/movement.h"
#include "rules/world/swim_rules.h"
#include "server/area_server.h"
#include "server/realm/talks.h"

void Creatures::give_mind(const ComplexItem& creature, std::unique_ptr<Mind> mind) {
    _lives.set(creature.id, {std::move(mind), _area.ticks + _ticks_for(creature)});
}

std::int64_t Creatures::_ticks_for(const ComplexItem& creature, bool diagonal) const {
    const double pace = pace_of(_area.doing(creature.id).statuses);
    const double usual = creature.speed > 0 ? AreaServer::AWAKE_HZ / creature.speed
                                            : static_cast<double>(_area.settings.creature_interval_ticks);
    const double ticks = std::max(1.0, Numbers::round_half_away(usual / pace));
    return static_cast<std::int64_t>(diagonal ? Numbers::round_half_away(ticks * 1.4) : ticks);
}

void Creatures::tick() {
    if (_lives.empty()) return;
    const auto readable = _lives.keep_erased();
    const std::int64_t now_ms = Clock::now_ms();
    const std::unordered_set<EntityId> engaged = _area.talks->engaged();
    _occupied.reset();
    for (auto& [id, life] : _lives) {
        if (_area.ticks < life.next_tick) continue;
        ComplexItem& creature = *_area.find(id);
        life.next_tick = _area.ticks + _ticks_for(creature);
        const bool is_held = engaged.contains(id) || _area.doing(id).statuses.holds(Statuses::FROZEN);
        if (!is_held && !life.mind->rests(creature, now_ms)) life.mind->act(creature, now_ms);
    }
}

bool Creatures::step(ComplexItem& creature, Way way) {
    if (!_occupied) _occupied = _area.occupied_cells();
    const Cell from = creature.grid_position;
    const int slot = creature.cell_slot;
    const bool big = Kinds::row(creature.kind).big;
    if (_area.grid.is_swim(from + step_of(way)) && !SwimRules::creature_may_enter(creature.kind)) return false;
    if (Movement::try_move(creature, way, _area.grid, *_occupied).result != Movement::OK) return false;
    _occupied->leave(from, slot, big);
    creature.cell_slot = _occupied->take(creature.grid_position, creature.cell_slot, big);
    if (Life* life = _lives.find(creature.id); life && step_of(way).diagonal())
        life->next_tick = _area.ticks + _ticks_for(creature, true);
    return true;
}

std::optional<ComplexItem*> Creatures::quarry_of(const ComplexItem& creature) const {
    const Life* life = _lives.find(creature.id);
    return life ? life->mind->quarry(creature) : std::nullopt;
}

EntityId Creatures::barrier_of(const ComplexItem& creature) const {
    const Life* life = _lives.find(creature.id);
    return life ? life->mind->barrier() : EntityId();
}

void Creatures::breathe(ComplexItem& creature, std::int64_t now_ms) {
    if (Life* life = _lives.find(creature.id)) life->mind->breathe(creature, now_ms);
}
