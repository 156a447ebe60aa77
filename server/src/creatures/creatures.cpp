#include "server/creatures/creatures.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "core/numbers.h"
#include "rules/bodies/swim_rules.h"
#include "rules/creatures/npc_rules.h"
#include "rules/rounds/mini_game.h"
#include "rules/things/kinds.h"
#include "rules/world/movement.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/door/join_desk.h"
#include "server/people/villager_brain.h"
#include "server/realm/talks.h"
#include "server/rounds/arena_edges.h"
#include "server/rounds/arenas.h"
#include "server/spells/targets.h"

void Creatures::give_mind(const ComplexItem& creature, std::unique_ptr<Mind> mind) {
    _lives.set(creature.id, {std::move(mind), _ticks + ticks_for(creature)});
}

void Creatures::act_in(const ComplexItem& creature, std::int64_t ticks) {
    if (Life* life = _lives.find(creature.id)) life->next_tick = _ticks + ticks;
}

std::int64_t Creatures::ticks_for(const ComplexItem& creature, bool diagonal) const {
    const double pace = pace_of(_area.doing(creature.id).statuses);
    const double usual = creature.speed > 0 ? AreaServer::AWAKE_HZ / creature.speed
                                            : static_cast<double>(_area.settings.creature_interval_ticks);
    const double ticks = std::max(1.0, Numbers::round_half_away(usual / pace));
    return static_cast<std::int64_t>(diagonal ? Numbers::round_half_away(ticks * 1.4) : ticks);
}

void Creatures::tick() {
    ++_ticks;
    _occupied.reset();
    _lead_to_players();
    _area.flow_fields.process(_area.settings.pathfind_budget_us);
    if (_lives.empty()) return;
    const auto readable = _lives.keep_erased();
    const std::int64_t now_ms = Clock::now_ms();
    const std::unordered_set<EntityId> engaged = _area.talks->engaged();
    for (auto& [id, life] : _lives) {
        if (_ticks < life.next_tick) continue;
        ComplexItem& creature = *_area.find(id);
        life.next_tick = _ticks + ticks_for(creature);
        if (!engaged.contains(id) && !_area.doing(id).statuses.holds(Statuses::FROZEN))
            life.mind->act(creature, now_ms);
    }
}

// Only as long as somebody hunts them.
void Creatures::_lead_to_players() {
    constexpr std::string_view PLAYER = "player-";
    bool sought = false;
    for (const auto& [id, life] : _lives) sought = sought || life.mind->hunts_players();
    if (!sought && !std::exchange(_players_are_sought, false)) return;
    _players_are_sought = sought;
    for (const std::string& target : _area.flow_fields.target_ids())
        if (target.starts_with(PLAYER) && !(sought && _area.find(target.substr(PLAYER.size()))))
            _area.flow_fields.remove_target(target);
    if (!sought) return;
    for (const auto& [id, body] : _area.entities)
        if (!body.account_id.empty() && !_area.villagers->is_villager(body.account_id))
            _area.flow_fields.set_target(std::string(PLAYER) + id, body.grid_position);
}

const Occupancy& Creatures::occupied() {
    if (!_occupied) _occupied = _area.occupied_cells();
    return *_occupied;
}

std::int64_t Creatures::after_pause(std::int64_t now_ms, double seconds) {
    return seconds > 0 ? now_ms + Clock::ms_of(seconds * random.real(0.5, 1.5)) : now_ms;
}

bool Creatures::step(ComplexItem& creature, Way way) {
    const KindRow& kind = Kinds::row(creature.kind);
    const Cell from = creature.grid_position, to = from + step_of(way);
    const int slot = creature.cell_slot;
    if (ArenaEdges::bars(_area, creature, from, to)) return false;
    if (_area.grid.is_swim(to) && !SwimRules::creature_may_enter(creature.kind)) return false;
    if (kind.flies && NpcRules::touches_hole(_area.grid, from, way)) {
        const int free = Movement::slot_for(to, occupied(), kind.big);
        if (free < 0 || !NpcRules::flier_step_ok(_area.grid, from, way)) return false;
        creature.grid_position = to;
        creature.cell_slot = free;
    } else if (Movement::try_move(creature, way, _area.grid, occupied()).result != Movement::OK) {
        return false;
    }
    _occupied->leave(from, slot, kind.big);
    creature.cell_slot = _occupied->take(to, creature.cell_slot, kind.big);
    if (Life* life = _lives.find(creature.id); life && step_of(way).diagonal())
        life->next_tick = _ticks + ticks_for(creature, true);
    _area.arenas->has_stepped(creature);
    return true;
}

// Small ones squeeze in beside somebody when nothing else brings them closer.
bool Creatures::step_toward(ComplexItem& creature, const Cell& goal, bool dry) {
    const KindRow& kind = Kinds::row(creature.kind);
    NpcRules::Footing footing = NpcRules::footing_of(kind, dry);
    const auto way = [&] {
        return NpcRules::step_toward(_area.grid, creature.grid_position, goal, occupied(), footing);
    };
    Way best = way();
    footing.share = true;
    if (best == Way::NONE && !kind.big) best = way();
    return best != Way::NONE && step(creature, best);
}

bool Creatures::chase_in_duel(ComplexItem& creature) {
    const ComplexItem* foe = Targets::duel_quarry(_area, creature);
    if (!foe) return false;
    if (!MiniGame::in_melee_reach(creature.grid_position, foe->grid_position))
        step_toward(creature, foe->grid_position, false);
    return true;
}

// Over the area's edge, and gone: that is no death.
void Creatures::fall_off(const ComplexItem& creature, Way way) {
    const Cell from = creature.grid_position;
    Log::line("[world %s] %s (%s) wandered off the edge at %d,%d and fell", _area.settings.area_id, creature.id,
              creature.kind, from.x, from.y);
    _area.outbox.to_all(
        "entity_fell",
        Value::object({{"entityId", creature.id}, {"from", spot(from)}, {"to", spot(from + step_of(way))}}));
    _area.remove(creature.id);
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

void Creatures::struck(const ComplexItem& victim, const EntityId& by) {
    if (Life* life = _lives.find(victim.id)) life->mind->hurt(by, Clock::now_ms());
}

void Creatures::came_in(const Peer& /*peer*/, ComplexItem& /*body*/, const JoinGrant* grant) {
    if (!grant || !grant->first_visit) return;
    int at_home = 0;
    for (auto& [id, life] : _lives) at_home += life.mind->receive(*_area.find(id), Clock::now_ms());
    if (at_home > 0)
        Log::line("[world %s] a first arrival: %d potterer(s) home and held", _area.settings.area_id, at_home);
}
