/*
 * Decides when a watcher leaves the onlookers and joins the arena. A player's wait is measured
 * against a random window, kept in _duel for a duel and per body in _inside for a free-for-all.
 * Once it has run out, _send picks a watcher and sets it to APPROACH, from where ArenaFights takes
 * over.
 */
#include "server/people/step_ins.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "rules/people/watcher_rules.h"
#include "server/area_server.h"
#include "server/people/villager_brain.h"
#include "server/people/watch_ground.h"
#include "server/people/watchers.h"
#include "server/rounds/arenas.h"

void StepIns::decide(std::int64_t now_ms) {
    _watchers.ground().is_free_for_all ? _for_a_free_for_all(now_ms) : _for_a_duel(now_ms);
}

void StepIns::_for_a_duel(std::int64_t now_ms) {
    const Arenas::Ring* ring = _area.arenas->rings.find(_watchers.ground().region);
    const bool is_lonely = ring && ring->state == Arenas::State::WAITING && ring->fighters.size() == 1 &&
                           !_area.villagers->is_villager(ring->fighters.front().account);
    Watcher* sent = _duel ? _watchers.all.find(_duel->who) : nullptr;
    if (!is_lonely) {
        // A watcher still on its way is called back, but one already fighting is left to finish.
        if (sent && sent->mode == Watcher::APPROACH) _watchers.look(*_area.find(_duel->who), *sent, 0.2);
        return _duel.reset();
    }
    // The start time tells one wait from another, so a new wait draws a new window and forgets who
    // was sent before.
    if (!_duel || _duel->since_ms != ring->since.ms) {
        _duel = {ring->since.ms, _window_ms()};
        sent = nullptr;
    }
    // If the one sent has given up, its mode has changed and another can go at once, since the
    // window has already run out.
    if (sent && (sent->mode == Watcher::APPROACH || sent->mode == Watcher::FIGHT)) return;
    const ComplexItem* waits = _area.body_of(ring->fighters.front().account);
    if (waits && now_ms - _duel->since_ms >= _duel->after_ms) _duel->who = _send(waits->id);
}

// As many of them as players have waited for long enough. Who goes and comes again begins to wait anew.
void StepIns::_for_a_free_for_all(std::int64_t now_ms) {
    const CellRect& arena = _watchers.ground().arena;
    int wanted = 0;
    for (const auto& [id, body] : _area.entities) {
        if (body.account_id.empty() || _area.villagers->is_villager(body.account_id)) continue;
        if (!AreaServer::is_present(body) || _area.doing(id).dying || !arena.holds(body.grid_position)) {
            // Forgetting the plan is what makes a returning player wait anew.
            _inside.erase(id);
            continue;
        }
        const Plan* plan = _inside.find(id);
        if (!plan) plan = &_inside.set(id, {now_ms, _window_ms()});
        wanted += now_ms - plan->since_ms >= plan->after_ms;
    }
    // Watchers already on their way or fighting are taken off. With three players who have waited
    // and one watcher fighting, two are wanted; one is sent per call, so the second goes on a
    // later call.
    for (const auto& [id, watcher] : _watchers.all)
        wanted -= watcher.mode == Watcher::APPROACH || watcher.mode == Watcher::FIGHT;
    if (wanted > 0) _send({});
}

std::int64_t StepIns::_window_ms() {
    const WatcherTable::Span& usual = WatcherRules::table().steps_in;
    const auto [low, high] = _area.settings.watcher_step_in_sec.value_or(std::pair(usual.low_sec, usual.high_sec));
    // max keeps the range in order: a low of 8 with a high of 5 gives exactly 8 seconds.
    return Clock::ms_of(_watchers.random.real(low, std::max(low, high)));
}

EntityId StepIns::_send(const EntityId& enemy) {
    const CellRect& arena = _watchers.ground().arena;
    const ComplexItem* nearest = nullptr;
    const auto away = [&](const ComplexItem& body) { return WatcherRules::cells_out(body.grid_position, arena); };
    for (const auto& [id, watcher] : _watchers.all) {
        const bool is_free = watcher.mode == Watcher::WATCH || watcher.mode == Watcher::STROLL;
        const ComplexItem& body = *_area.find(id);
        // A watcher just as near as the best so far is passed over, so the first one found wins a
        // tie.
        if (!is_free || _area.doing(id).dying || (nearest && away(body) >= away(*nearest))) continue;
        if (!FighterRules::affordable(Watchers::row_of(watcher).spells, watcher.bag).empty()) nearest = &body;
    }
    // The empty id matches no watcher, so the caller tries again on its next call.
    if (!nearest) return {};
    Watcher& watcher = *_watchers.all.find(nearest->id);
    // The watcher walks to the ring cell first and enters the sand cell from there, which is why
    // goal and entry differ.
    const auto [sand, ring] = WatcherRules::entry_for(arena, nearest->grid_position);
    watcher.mode = Watcher::APPROACH;
    watcher.enemy = enemy;
    watcher.entry = sand;
    watcher.goal = ring;
    watcher.stuck = 0;
    return nearest->id;
}
