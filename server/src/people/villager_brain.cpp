#include "server/people/villager_brain.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/numbers.h"
#include "rules/people/villager_rules.h"
#include "rules/things/complex_item.h"
#include "server/area_server.h"
#include "server/creatures/creatures.h"
#include "server/door/player_channel.h"
#include "server/people/watchers.h"
#include "server/realm/snapshots.h"
#include "server/view/wire_row.h"

namespace {

std::set<std::string> words_of(const Value& list) {
    std::set<std::string> words;
    for (const Value& word : list.items()) words.insert(word.as_text());
    words.erase("");
    return words;
}

}  // namespace

VillagerBrain::VillagerBrain(AreaServer& area) : _area(area) {
    area.from_director.on("villagers", [this](const Value& payload) { _configure(payload); });
    area.from_director.on("villager_go_home", [this](const Value& payload) { _go_home(payload); });
    area.from_director.on("villager_door_result", [this](const Value& payload) { _hear_at_door(payload); });
    area.snapshots->held.connect([this] { _gone_home.clear(); });
}

bool VillagerBrain::is_player_here() const {
    for (const auto& [id, peer] : _area.channel->peers)
        if (const ComplexItem* body = _area.body_of(peer); body && !is_villager(body->account_id)) return true;
    return false;
}

// --- What the realm says ---

void VillagerBrain::_configure(const Value& payload) {
    _accounts = words_of(payload["accounts"]);
    _doors_to = words_of(payload["doorsTo"]);
    _door_chance = Numbers::hold_between(real_of(payload, "doorChance", _door_chance), 0.0, 1.0);
    if (const Value::Array& pause = payload["pauseSec"].items(); pause.size() == 2) {
        _least_pause_sec = std::max(0.0, pause[0].as_real());
        _most_pause_sec = std::max(_least_pause_sec, pause[1].as_real());
    }
    _area.watchers->name(payload["watchers"]);

    const std::set<std::string> out = words_of(payload["out"]);
    const bool wakes = flag_of(payload, "wake");
    for (auto& [id, body] : _area.entities) {
        if (!is_villager(body.account_id)) continue;
        if (!out.contains(body.account_id))
            _area.remove(body.id);
        else if (_area.watchers->is_one(body.account_id))
            _area.watchers->stand(body, wakes);
        else if (wakes || !_minds.contains(id))
            _stand_up(body, wakes ? Where::SOMEWHERE_NEW : Where::HERE);
    }
}

void VillagerBrain::arrived(ComplexItem& body) {
    if (!is_villager(body.account_id)) return;
    std::erase(_gone_home, body.account_id);
    if (_area.watchers->is_one(body.account_id)) return _area.watchers->stand(body);
    _stand_up(body, Where::HERE).just_arrived = true;
}

void VillagerBrain::_go_home(const Value& payload) {
    const AccountId& account = text_of(payload, "accountId");
    const ComplexItem* body = _area.body_of(account);
    const bool watches = body && _area.watchers->is_one(account);
    Villager* mind = body ? _minds.find(body->id) : nullptr;
    if (watches) _area.remove(body->id);
    if (!mind) return _is_home(account);
    const Value& doorstep = payload["doorstep"];
    mind->mode = doorstep.is_object() ? Mode::HOME : Mode::LEAVE;
    mind->goal = doorstep.is_object()
                     ? Cell(int_of<int>(doorstep, "x"), int_of<int>(doorstep, "y"), body->grid_position.layer)
                     : VillagerRules::nearest_door(_area.grid, body->grid_position);
    mind->stuck = 0;
    _look_for_way(*body, *mind);
}

// A late yes holds as well: the realm has moved him, and here he would stand twice.
void VillagerBrain::_hear_at_door(const Value& payload) {
    const ComplexItem* body = _area.body_of(text_of(payload, "accountId"));
    Villager* mind = body ? _minds.find(body->id) : nullptr;
    if (!mind) return;
    if (flag_of(payload, "go")) return _area.remove(body->id);
    if (mind->mode == Mode::AT_DOOR) _pause(*mind, 0.5);
}

// The realm answers nothing. Once it holds a state without him, it has heard that he is home, too.
void VillagerBrain::_is_home(const AccountId& account) {
    add_once(_gone_home, account);
    _area.outbox.to_director("villager_home", Value::object({{"accountId", account}}));
    _area.snapshots->take_soon();
}

void VillagerBrain::registered_again() {
    for (const AccountId& account : _gone_home)
        _area.outbox.to_director("villager_home", Value::object({{"accountId", account}}));
}

// --- Who is about ---

VillagerBrain::Villager& VillagerBrain::_stand_up(ComplexItem& body, Where where) {
    body.away_at_unix_ms = 0;
    body.hp = body.hp_max;
    const auto cell = where == Where::SOMEWHERE_NEW ? VillagerRules::wake_cell(_area.grid, body.grid_position.layer,
                                                                               _area.occupied_cells(), _random)
                                                    : std::nullopt;
    if (cell) {
        body.grid_position = *cell;
        body.cell_slot = 0;
    }
    Villager& mind = _minds.set(body.id, {});
    _pause(mind, 0.4);
    return mind;
}

void VillagerBrain::_pause(Villager& mind, double share) {
    mind.mode = Mode::PAUSE;
    mind.goal.reset();
    mind.detour.reset();
    const double sec = share * _random.real(_least_pause_sec, _most_pause_sec);
    mind.until_ms = Clock::now_ms() + Clock::ms_of(sec);
}

void VillagerBrain::add_to_row(const ComplexItem& thing, WireRow& row) const {
    if (is_villager(thing.account_id)) row.add("villager", true);
}

// --- Their ways ---

void VillagerBrain::tick() {
    const auto readable = _minds.keep_erased();
    const std::int64_t now_ms = Clock::now_ms();
    for (auto& [id, mind] : _minds) {
        const Doing& doing = _area.doing(id);
        if (_area.ticks < mind.next_tick || doing.dying || doing.statuses.holds(Statuses::FROZEN)) continue;
        ComplexItem& body = *_area.find(id);
        const bool waits = mind.mode == Mode::PAUSE || mind.mode == Mode::AT_DOOR;
        if (!waits)
            _walk(body, mind);
        else if (now_ms >= mind.until_ms)
            mind.mode == Mode::PAUSE ? _next_errand(body, mind) : _pause(mind, 0.5);
    }
}

void VillagerBrain::_next_errand(const ComplexItem& body, Villager& mind) {
    const Cell& at = body.grid_position;
    const bool may_leave = !std::exchange(mind.just_arrived, false) && !_doors_to.empty();
    mind.stuck = 0;
    mind.mode = Mode::DOOR;
    mind.goal.reset();
    if (may_leave && _random.chance(_door_chance))
        mind.goal = VillagerRules::door_goal(_area.grid, at, _doors_to, _random);
    if (mind.goal) return;
    mind.mode = Mode::ERRAND;
    mind.goal = VillagerRules::errand_goal(_area.grid, at, _area.creatures->occupied(), _random);
    if (!mind.goal) _pause(mind, 1);
}

void VillagerBrain::_look_for_way(const ComplexItem& body, Villager& mind) {
    if (mind.goal) mind.detour = VillagerRules::detour(_area.grid, body.grid_position, *mind.goal);
}

void VillagerBrain::_walk(ComplexItem& body, Villager& mind) {
    if (mind.detour == body.grid_position) _look_for_way(body, mind);
    const bool seeks_door = mind.mode == Mode::DOOR || mind.mode == Mode::LEAVE;
    if (mind.goal == body.grid_position) return _arrive(body, mind);
    if (!mind.goal || !_step(body, mind)) return _get_stuck(body, mind);
    mind.stuck = 0;
    if (seeks_door && mind.goal == body.grid_position) _arrive(body, mind);
}

// Nobody steps onto a door on the way to somewhere else.
bool VillagerBrain::_step(ComplexItem& body, Villager& mind) {
    Creatures& creatures = *_area.creatures;
    const Cell from = body.grid_position, to = mind.detour.value_or(*mind.goal);
    const Way onto_door = _area.grid.is_portal(to) ? VillagerRules::step_onto(from, to) : Way::NONE;
    const bool has_moved = onto_door != Way::NONE ? creatures.step(body, onto_door) : creatures.step_toward(body, to);
    if (has_moved) mind.next_tick = _area.ticks + creatures.ticks_for(body, (body.grid_position - from).diagonal());
    return has_moved;
}

void VillagerBrain::_arrive(const ComplexItem& body, Villager& mind) {
    if (mind.mode == Mode::ERRAND) return _pause(mind, 1);
    if (mind.mode != Mode::HOME) return _wait_at_door(body, mind);
    _area.remove(body.id);
    _is_home(body.account_id);
}

// Whoever was sent away gets there in the end, even from where no way leads on.
void VillagerBrain::_get_stuck(const ComplexItem& body, Villager& mind) {
    constexpr int GIVES_UP = 6, IS_FETCHED = 60;
    mind.next_tick = _area.ticks + _area.creatures->ticks_for(body);
    ++mind.stuck;
    if (mind.mode == Mode::ERRAND || mind.mode == Mode::DOOR) {
        if (mind.stuck >= GIVES_UP) _pause(mind, 0.3);
    } else if (mind.stuck >= IS_FETCHED) {
        _area.remove(body.id);
        _is_home(body.account_id);
    } else if (mind.stuck % GIVES_UP == 0) {
        _look_for_way(body, mind);
    }
}

void VillagerBrain::_wait_at_door(const ComplexItem& body, Villager& mind) {
    constexpr std::int64_t PATIENCE_MS = 15'000;
    const Portal* found = _area.grid.get_portal(body.grid_position);
    const Portal door = found ? *found : Portal();
    const bool is_leaving = mind.mode == Mode::LEAVE;
    mind.mode = Mode::AT_DOOR;
    mind.until_ms = Clock::now_ms() + PATIENCE_MS;
    _area.outbox.to_director(
        "villager_at_door",
        Value::object({{"accountId", body.account_id},
                       {"entity", body.to_dict()},
                       {"destAreaId", door.dest_area_id.empty() ? Value() : Value(door.dest_area_id)},
                       {"destX", door.dest.x},
                       {"destY", door.dest.y},
                       {"destLayer", door.dest.layer},
                       {"leaving", is_leaving}}));
}
