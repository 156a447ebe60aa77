/*
 * Steers a watcher through a fight, from the arena's edge to the sand and off again. StepIns sets
 * it to APPROACH, and walk brings it to its goal and then into _step_in. _begin switches it to
 * FIGHT, where think checks whether the fight is over, builds a view, decides and carries the
 * decision out. When _is_over finds the end it sets LEAVE, and walk leads the body out. All of
 * this progress is kept in the Watcher.
 */
#include "server/people/arena_fights.h"

#include <set>

#include "core/clock.h"
#include "rules/creatures/npc_rules.h"
#include "rules/people/watcher_rules.h"
#include "rules/spells/spells.h"
#include "server/area_server.h"
#include "server/creatures/creatures.h"
#include "server/people/villager_brain.h"
#include "server/people/watch_ground.h"
#include "server/people/watchers.h"
#include "server/rounds/arenas.h"
#include "server/spells/battle_casts.h"
#include "server/spells/payments.h"
#include "server/spells/spell_desk.h"
#include "server/things/gathering.h"
#include "server/things/ground_items.h"

namespace {

constexpr double SHORT_LOOK = 0.2;  // after each way into a fight or out of it

}  // namespace

// Serves both the way in and the way out, told apart by mode. watcher.goal must be set, as it is
// dereferenced at once.
void ArenaFights::walk(ComplexItem& body, Watcher& watcher) {
    constexpr int GIVES_UP = 18;
    const Cell &at = body.grid_position, &goal = *watcher.goal;
    const bool leaves = watcher.mode == Watcher::LEAVE;
    if (at == goal) return leaves ? _watchers.look(body, watcher, SHORT_LOOK) : _step_in(body, watcher);
    const Occupancy& occupied = _area.creatures->occupied();
    Way way = WatcherRules::step_toward(_area.grid, at, goal, occupied, _watchers.ground().arena,
                                        WatcherRules::Ring::MAY_CROSS);
    // Only a leaving watcher falls back on the plain NPC path, so that it isn't held on the sand
    // when the watchers' own rules find no way.
    if (leaves && way == Way::NONE) way = NpcRules::step_toward(_area.grid, at, goal, occupied);
    // stuck is read after the step has failed. At 17 it keeps trying, at 18 it gives up and goes
    // back to looking.
    if (!_watchers.step(body, watcher, way) && watcher.stuck >= GIVES_UP) _watchers.look(body, watcher, SHORT_LOOK);
}

// A duel is asked for, as by players. Into a free-for-all one simply walks.
void ArenaFights::_step_in(ComplexItem& body, Watcher& watcher) {
    constexpr int GIVES_UP = 6;
    if (!_watchers.ground().is_free_for_all) {
        // A true result from commit means no duel, and the watcher goes back to looking. Otherwise
        // the fight begins against the enemy chosen when it was sent.
        if (_area.arenas->commit(body, _watchers.ground().region, watcher.entry))
            return _watchers.look(body, watcher, SHORT_LOOK);
        return _begin(watcher, watcher.enemy);
    }
    // The enemy is picked after the step, so distances are measured from the cell on the sand.
    if (_watchers.step(body, watcher, way_of(watcher.entry - body.grid_position)))
        _begin(watcher, _nearest_enemy(body));
    else if (watcher.stuck >= GIVES_UP)
        _watchers.look(body, watcher, SHORT_LOOK);
}

// enemy may refer to watcher.enemy itself, as it does for a duel, so that field must not be
// cleared before the assignment. The start delay holds back the first decision.
void ArenaFights::_begin(Watcher& watcher, const EntityId& enemy) {
    watcher.mode = Watcher::FIGHT;
    watcher.enemy = enemy;
    watcher.goal.reset();
    watcher.thinks_ms = Clock::now_ms() + Watchers::skill_of(watcher).start_delay_ms;
}

// Then it leaves the sand, or is off it already.
bool ArenaFights::_is_over(ComplexItem& body, Watcher& watcher) {
    const WatchGround& ground = _watchers.ground();
    if (ground.is_free_for_all) {
        const ComplexItem* enemy = _area.find(watcher.enemy);
        // An enemy who has left, died or stepped off the sand is replaced by the nearest one. The
        // free-for-all is over for this watcher only when nobody is left to fight or it is off the
        // sand itself.
        if (!enemy || !_is_enemy(body, *enemy)) watcher.enemy = _nearest_enemy(body);
        // A duel goes on while its boundary is up and the arena still admits this account.
        if (ground.arena.holds(body.grid_position) && !watcher.enemy.empty()) return false;
    } else if (DuelRules::boundary_up(_area.arenas->state_of(ground.region)) &&
               _area.arenas->admits(ground.region, body.account_id)) {
        return false;
    }
    if (!ground.arena.holds(body.grid_position)) return _watchers.look(body, watcher, SHORT_LOOK), true;
    watcher.mode = Watcher::LEAVE;
    watcher.goal = WatcherRules::way_out(ground.arena, body.grid_position);
    // Steps that failed earlier must not count against the way out, where walk gives up at 18.
    watcher.stuck = 0;
    return true;
}

// --- Whom they fight ---

// Players who are there, and no body that somebody has left behind.
bool ArenaFights::_is_enemy(const ComplexItem& body, const ComplexItem& other) const {
    // Villagers are never enemies here, so watchers in a free-for-all don't fight each other.
    // Invisibility isn't asked about: an enemy who vanishes stays the chosen one, though
    // _nearest_enemy would not newly pick them.
    return !other.account_id.empty() && !_area.villagers->is_villager(other.account_id) &&
           AreaServer::is_present(other) && other.is_alive() && !_area.doing(other.id).dying &&
           other.grid_position.layer == body.grid_position.layer && _watchers.ground().arena.holds(other.grid_position);
}

EntityId ArenaFights::_nearest_enemy(const ComplexItem& body) const {
    const ComplexItem* nearest = nullptr;
    // Ranks by distance, then by id, so a tie doesn't depend on the order of the entities: of "b"
    // and "a", both 3 cells away, "a" is taken.
    const auto rank = [&](const ComplexItem& other) {
        return std::pair(chebyshev(other.grid_position, body.grid_position), std::string_view(other.id));
    };
    for (const auto& [id, other] : _area.entities)
        if (_is_enemy(body, other) && !_area.doing(id).statuses.holds(Statuses::INVISIBLE) &&
            (!nearest || rank(other) < rank(*nearest)))
            nearest = &other;
    return nearest ? nearest->id : EntityId();
}

const ComplexItem* ArenaFights::_enemy_of(const ComplexItem& body, const Watcher& watcher) const {
    const ComplexItem* enemy = _area.find(watcher.enemy);
    // Where the arena has a ring, its other fighter replaces watcher.enemy, even with null if that
    // fighter has no body. Without a ring watcher.enemy stands.
    if (const Arenas::Ring* ring = _area.arenas->rings.find(_watchers.ground().region))
        for (const Arenas::Fighter& fighter : ring->fighters)
            if (fighter.account != body.account_id) enemy = _area.body_of(fighter.account);
    return enemy && !_area.doing(enemy->id).dying ? enemy : nullptr;
}

// --- Their decisions ---

void ArenaFights::think(ComplexItem& body, Watcher& watcher, std::int64_t now_ms) {
    // Checked before the pauses below, so a fight's end is noticed even while the watcher rests.
    if (_is_over(body, watcher) || _area.arenas->holds_still(body)) return;
    // Two separate pauses: one by the clock, set after a decision, and one by the tick count.
    if (now_ms < watcher.thinks_ms || _area.ticks < watcher.next_tick) return;
    const FighterRules::Skill& skill = Watchers::skill_of(watcher);
    const FighterRules::View view = _view(body, watcher, now_ms);
    watcher.last_choice = FighterRules::decide(view, skill, _watchers.random);
    const FighterRules::Decision choice = watcher.last_choice;
    // Closing in lasts over several decisions: _view reports it as is_closing until a cast clears
    // it or the enemy changes. Other choices leave it alone.
    if (choice.is_closing)
        watcher.closes_in_on = watcher.enemy;
    else if (choice.what == FighterRules::Decision::CAST)
        watcher.closes_in_on.clear();
    watcher.orbit = choice.orbit.value_or(watcher.orbit);

    const bool has_moved = _carry_out(body, watcher, choice, view.wanted);
    const auto rest_ms = static_cast<double>(has_moved ? skill.step_think_ms : skill.think_ms);
    // The rest varies by 15 percent either way, so 400 ms becomes 340 to 460 ms.
    watcher.thinks_ms = now_ms + static_cast<std::int64_t>(rest_ms * _watchers.random.real(0.85, 1.15));
}

FighterRules::View ArenaFights::_view(const ComplexItem& body, const Watcher& watcher, std::int64_t now_ms) const {
    const WatchGround& ground = _watchers.ground();
    const Doing& doing = _area.doing(body.id);
    FighterRules::View view{.occupied = _area.creatures->occupied(),
                            .walls = ground.walls,
                            .arena = ground.arena,
                            .at = body.grid_position,
                            .facing = doing.facing,
                            .is_frozen = doing.statuses.holds(Statuses::FROZEN),
                            .is_ready = now_ms >= watcher.may_cast_ms && !_area.battle_casts->must_wait(body) &&
                                        !_area.payments->is_waiting(body.account_id),
                            .known = Watchers::row_of(watcher).spells,
                            .bag = watcher.bag,
                            .last_cast_ms = watcher.last_cast_ms,
                            .now_ms = now_ms,
                            .is_free_for_all = ground.is_free_for_all,
                            .is_closing = !watcher.enemy.empty() && watcher.closes_in_on == watcher.enemy,
                            .orbit = watcher.orbit,
                            .last_way = watcher.last_way};
    // Without an enemy view.enemy stays unset, so whoever reads the view must allow for that.
    if (const ComplexItem* enemy = _enemy_of(body, watcher)) {
        const Doing& its = _area.doing(enemy->id);
        view.enemy = {enemy->grid_position, its.facing};
        for (const Status& status : its.statuses) view.enemy->statuses.insert(status.id);
    }
    // Items are looked for only when no known spell can be paid for from the bag. Otherwise wanted
    // stays empty, and _carry_out then picks nothing up.
    if (FighterRules::affordable(view.known, view.bag).empty()) view.wanted = _wanted_near(body, watcher);
    return view;
}

SpotSet ArenaFights::_wanted_near(const ComplexItem& body, const Watcher& watcher) const {
    constexpr int NEAR = 2;
    std::set<int> needed;
    for (const std::string& spell : Watchers::row_of(watcher).spells)
        for (const auto& [kw, count] : Spells::needs_of(spell)) needed.insert(kw);
    SpotSet wanted;
    // Covers a square of 5 by 5 cells around the body, less those outside the arena. An item
    // counts if any known spell needs its kw, even if the bag holds some already.
    for (int dy = -NEAR; dy <= NEAR; ++dy)
        for (int dx = -NEAR; dx <= NEAR; ++dx) {
            const Cell cell = body.grid_position + Step{dx, dy};
            if (!_watchers.ground().arena.holds(cell)) continue;
            for (const GroundItem& item : _area.ground_items->at(cell))
                if (needed.contains(item.kw)) wanted.insert(cell);
        }
    return wanted;
}

// Whether it moved. A refused cast is told within the call.
bool ArenaFights::_carry_out(ComplexItem& body, Watcher& watcher, const FighterRules::Decision& choice,
                             const SpotSet& wanted) {
    using Decision = FighterRules::Decision;
    // Turning comes before the cast, so the spell is cast facing the chosen way.
    if (choice.what == Decision::TURN || choice.what == Decision::CAST) _watchers.face(body, choice.way);
    if (choice.what == Decision::CAST) _area.spell_desk->cast(body, choice.spell);
    // A cast, a turn and a failed step all count as not moved, so think then rests for think_ms
    // rather than step_think_ms.
    if (choice.what != Decision::STEP || !_watchers.step(body, watcher, choice.way)) return false;
    watcher.last_way = choice.way;
    // The body has already moved, so this asks about the cell it has just reached.
    if (wanted.contains(body.grid_position))
        for (const int kw : _area.gathering->pick_up(body)) ++watcher.bag[kw];
    return true;
}
