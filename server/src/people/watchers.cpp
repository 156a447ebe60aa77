#include "server/people/watchers.h"

#include <algorithm>

#include "core/clock.h"
#include "core/lists.h"
#include "rules/creatures/npc_rules.h"
#include "rules/people/watcher_rules.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/creatures/creatures.h"
#include "server/people/arena_fights.h"
#include "server/people/step_ins.h"
#include "server/people/villager_brain.h"
#include "server/people/watch_ground.h"
#include "server/view/wire_row.h"

Watchers::Watchers(AreaServer& area)
    : all(area),
      _area(area),
      _fights(std::make_unique<ArenaFights>(area, *this)),
      _step_ins(std::make_unique<StepIns>(area, *this)) {}

Watchers::~Watchers() = default;

void Watchers::name(const Value& rows) {
    _keys.clear();
    for (const Value& row : rows.items())
        if (const std::string& key = text_of(row, "key"); WatcherRules::table().watchers.contains(key))
            _keys[text_of(row, "accountId")] = key;
    _keys.erase("");
}

WatchGround& Watchers::ground() {
    if (!_ground) _ground = std::make_unique<WatchGround>(_area);
    return *_ground;
}

const WatcherTable::Watcher& Watchers::row_of(const Watcher& watcher) {
    return *WatcherRules::table().watchers.find(watcher.key);
}

const FighterRules::Skill& Watchers::skill_of(const Watcher& watcher) {
    return WatcherRules::table().skills.at(row_of(watcher).skill);
}

void Watchers::stand(ComplexItem& body, bool wakes) {
    if (all.contains(body.id) && !wakes) return;
    body.away_at_unix_ms = 0;
    body.hp = body.hp_max;  // he may have fallen just before the area closed
    const std::vector<Cell>& cells = ground().cells;
    if (!cells.empty() && (wakes || !holds(cells, body.grid_position))) {
        constexpr int TRIES = 24;
        const Occupancy occupied = _area.occupied_cells();
        for (int i = 0; i < TRIES; ++i) {
            const Cell& cell = random.pick(cells);
            if (occupied.anyone_at(cell)) continue;
            body.grid_position = cell;
            body.cell_slot = 0;
            break;
        }
    }
    const std::string& key = _keys.at(body.account_id);
    look(body, all.set(body.id, {.key = key, .bag = WatcherRules::table().watchers.find(key)->bag}), 0.3);
}

std::optional<Cell> Watchers::wake_cell() {
    constexpr int TRIES = 32;
    const Occupancy occupied = _area.occupied_cells();
    std::optional<Cell> free;
    for (int i = 0; i < TRIES && !ground().cells.empty(); ++i) {
        const Cell& cell = random.pick(ground().cells);
        if (occupied.anyone_at(cell)) continue;
        if (ground().is_stand(cell)) return cell;
        if (!free) free = cell;
    }
    return free;
}

// --- Their turns ---

// Without anybody to see them they stand as they are, but for those who are in a fight.
void Watchers::tick() {
    constexpr int STEP_IN_EVERY = 5;  // ticks
    if (all.empty()) return;
    const std::int64_t now_ms = Clock::now_ms();
    const bool are_seen = _area.villagers->is_player_here();
    for (auto& [id, watcher] : all)
        if (are_seen || (watcher.mode != Watcher::WATCH && watcher.mode != Watcher::STROLL))
            _act(*_area.find(id), watcher, now_ms);
    if (are_seen && _area.ticks % STEP_IN_EVERY == 0) _step_ins->decide(now_ms);
}

void Watchers::_act(ComplexItem& body, Watcher& watcher, std::int64_t now_ms) {
    if (_area.doing(body.id).dying) return void(watcher.is_dead = true);
    if (watcher.is_dead) {
        watcher.is_dead = false;
        watcher.bag = row_of(watcher).bag;  // the realm has filled it again
        watcher.enemy.clear();
        look(body, watcher, 0.3);
    }
    if (watcher.mode == Watcher::FIGHT) return _fights->think(body, watcher, now_ms);
    if (_area.doing(body.id).statuses.holds(Statuses::FROZEN)) return;
    if (watcher.mode == Watcher::WATCH) return _watch(body, watcher, now_ms);
    if (_area.ticks < watcher.next_tick) return;
    watcher.mode == Watcher::STROLL ? _stroll(body, watcher) : _fights->walk(body, watcher);
}

// One who can't get off the sand any more is helped out: there he would keep the others from stepping in.
void Watchers::look(ComplexItem& body, Watcher& watcher, double share) {
    const WatcherTable::Span& span = WatcherRules::table().looks;
    if (ground().arena.holds(body.grid_position) && !_area.doing(body.id).dying)
        if (const auto cell = wake_cell()) _area.arrivals->put(body, *cell, Rise::NO);
    watcher.mode = Watcher::WATCH;
    watcher.goal.reset();
    watcher.via.reset();
    watcher.closes_in_on.clear();
    const double sec = share * random.real(span.low_sec, span.high_sec);
    watcher.looks_until_ms = Clock::now_ms() + Clock::ms_of(sec);
    watcher.focus = ground().focus();
    face(body, NpcRules::heading(body.grid_position, *watcher.focus));
}

// Something behind its back draws it along sooner.
void Watchers::_watch(ComplexItem& body, Watcher& watcher, std::int64_t now_ms) {
    if (const Cell& focus = ground().focus(); watcher.focus != focus) {
        watcher.focus = focus;
        const Way way = NpcRules::heading(body.grid_position, focus);
        const Step was = step_of(_area.doing(body.id).facing), is = step_of(way);
        face(body, way);
        if (way != Way::NONE && was.dx * is.dx + was.dy * is.dy <= 0)
            watcher.looks_until_ms = std::min(watcher.looks_until_ms, now_ms + random.whole(300, 900));
    }
    if (now_ms >= watcher.looks_until_ms) _start_stroll(body, watcher);
}

void Watchers::_start_stroll(ComplexItem& body, Watcher& watcher) {
    const Occupancy& occupied = _area.creatures->occupied();
    const auto goal = WatcherRules::stroll_goal(ground().cells, body.grid_position, occupied, random);
    if (!goal) return look(body, watcher, 0.5);
    const Cell via = WatcherRules::approach_cell(_area.grid, *goal, ground().focus(), ground().arena, occupied);
    watcher.mode = Watcher::STROLL;
    watcher.goal = goal;
    watcher.via = via == *goal ? std::nullopt : std::optional(via);
    watcher.stuck = 0;
}

void Watchers::_stroll(ComplexItem& body, Watcher& watcher) {
    constexpr int GIVES_UP = 6;
    if (watcher.goal == body.grid_position) return look(body, watcher, 1);
    if (watcher.via == body.grid_position) watcher.via.reset();
    const Way way =
        WatcherRules::step_toward(_area.grid, body.grid_position, watcher.via ? *watcher.via : *watcher.goal,
                                  _area.creatures->occupied(), ground().arena);
    if (!step(body, watcher, way)) {
        if (watcher.stuck >= GIVES_UP) look(body, watcher, 0.5);
    } else if (watcher.goal == body.grid_position) {
        look(body, watcher, 1);
    }
}

bool Watchers::step(ComplexItem& body, Watcher& watcher, Way way) {
    const bool has_moved = way != Way::NONE && _area.creatures->step(body, way);
    watcher.next_tick = _area.ticks + _area.creatures->ticks_for(body, has_moved && step_of(way).diagonal());
    watcher.stuck = has_moved ? 0 : watcher.stuck + 1;
    if (has_moved) face(body, way);
    return has_moved;
}

void Watchers::face(const ComplexItem& body, Way way) {
    if (way != Way::NONE) _area.doings[body.id].facing = way;
}

// --- Their casts ---

Watcher* Watchers::_of(const AccountId& account) {
    const ComplexItem* body = _area.body_of(account);
    return body ? all.find(body->id) : nullptr;
}

bool Watchers::knows(const AccountId& account, const std::string& spell) const {
    const auto key = _keys.find(account);
    return key != _keys.end() && holds(WatcherRules::table().watchers.find(key->second)->spells, spell);
}

void Watchers::hear_result(const AccountId& account, const Value& cast_result) {
    constexpr std::int64_t CAST_EVERY_MS = 1000;
    Watcher* watcher = _of(account);
    if (!watcher) return;
    watcher->last_result = cast_result;
    if (!flag_of(cast_result, "ok")) return;
    const std::int64_t now_ms = Clock::now_ms();
    watcher->last_cast_ms[text_of(cast_result, "spellId")] = now_ms;
    watcher->may_cast_ms = now_ms + CAST_EVERY_MS;
}

void Watchers::hear_counts(const AccountId& account, const Value& items) {
    Watcher* watcher = _of(account);
    if (!watcher) return;
    for (const Value& item : items.items())
        if (item.is_object()) watcher->bag[int_of<int>(item, "kw")] = int_of<int>(item, "quantity");
}

// --- What others see of them ---

void Watchers::add_to_row(const ComplexItem& thing, WireRow& row) const {
    if (is_one(thing.account_id)) row.add("watcher", true).add("facing", word_of(_area.doing(thing.id).facing));
}

bool Watchers::keeps_awake() const {
    for (const auto& [id, watcher] : all)
        if (watcher.mode == Watcher::FIGHT) return true;
    return false;
}
