#include "server/rounds/arenas.h"

#include <algorithm>

#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/homes/house_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/world/movement.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/dying.h"
#include "server/bodies/intents.h"
#include "server/bodies/resting.h"
#include "server/door/player_channel.h"
#include "server/realm/game_results.h"
#include "server/rounds/arena_edges.h"
#include "server/rounds/made_in_rings.h"

namespace {

constexpr Arenas::Refusal GONE{"GONE"};

std::int64_t ms_of(const std::optional<double>& set_sec, double usual_sec) {
    return Clock::ms_of(set_sec.value_or(usual_sec));
}

bool knows_an_attack(const PeerAccount& account) {
    return std::ranges::any_of(account.spells.items(),
                               [](const Value& spell) { return Spells::is_attack(spell.as_text()); });
}

}  // namespace

Arenas::Arenas(AreaServer& area) : _area(area) {
    area.from_players.on("arena_enter",
                         [this](Peer& peer, const Value& payload) { _handle_arena_enter(peer, payload); });
}

void Arenas::_handle_arena_enter(Peer& peer, const Value& payload) {
    ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    if (!payload["x"].real() || !payload["y"].real())
        return _area.outbox.refuse(peer, "BAD_PAYLOAD", "arena_enter needs regionId, x and y");
    const std::string& region = text_of(payload, "regionId");
    const Cell cell{int_of<int>(payload, "x", -1), int_of<int>(payload, "y", -1), body->grid_position.layer};
    const auto refusal = commit(*body, region, cell);
    if (!refusal) return;
    Value told = Value::object({{"regionId", region}, {"reason", refusal->reason}});
    if (refusal->reopens_unix_ms) told.set("endsAt", refusal->reopens_unix_ms);
    _area.outbox.to_peer(peer, "arena_refused", told);
}

std::optional<Arenas::Refusal> Arenas::commit(ComplexItem& body, const std::string& region, const Cell& cell) {
    const Region* place = _ring_named(region);
    if (!place || body.account_id.empty()) return GONE;
    if (const Ring* ring = rings.find(region)) {
        if (DuelRules::boundary_up(ring->state)) return Refusal{"DUEL_UNDER_WAY"};
        if (ring->state == State::OVER) return Refusal{"CLOSED", ring->ends->unix_ms};
    }
    if (!_may_enter(body, *place, cell)) return GONE;
    const Peer* player = _area.channel->driver_of(body.id);
    if (player && !knows_an_attack(player->account)) return Refusal{"NO_ATTACK_SPELL"};
    if (!_step_in(body, cell)) return GONE;
    _admit(region, body);
    return std::nullopt;
}

const Region* Arenas::_ring_named(const std::string& region) const {
    const auto named = std::ranges::find(_area.regions, region, &Region::id);
    return named != _area.regions.end() && DuelRules::is_duel(*named) ? &*named : nullptr;
}

bool Arenas::_may_enter(const ComplexItem& body, const Region& region, const Cell& cell) const {
    const Doing& doing = _area.doing(body.id);
    return !doing.dying && body.is_alive() && !HouseRules::is_visitor(_area.config.home_of, body.account_id) &&
           !is_frozen(doing.statuses, Clock::now_ms()) && !region.rect.holds(body.grid_position) &&
           region.rect.holds(cell) && chebyshev(cell, body.grid_position) == 1;
}

// Who gets up from a chair for it may then be too far away.
bool Arenas::_step_in(ComplexItem& body, const Cell& cell) {
    _area.resting->get_up(body);
    const Way way = way_of(cell - body.grid_position);
    Occupancy occupied = _area.occupied_cells();
    const bool is_big = Kinds::row(body.kind).big;
    const auto step = Movement::judge(body.grid_position, way, is_big, _area.grid, occupied);
    if (way == Way::NONE || step.result != Movement::OK) return false;
    _area.doings[body.id].facing = way;
    _area.arrivals->put(body, cell, Rise::NO);
    return true;
}

void Arenas::_admit(const std::string& region, const ComplexItem& body) {
    const bool has_player = _area.channel->driver_of(body.id);
    Ring& ring = rings[region];
    ring.fighters.push_back({.account = body.account_id, .body = body.id, .has_player = has_player});
    if (ring.fighters.size() == 1)
        _turn(ring, State::WAITING, std::nullopt);
    else
        _turn(ring, State::INTRO, ms_of(_area.settings.arena_intro_sec, DuelRules::timings().intro_sec));
    _tell(region);
    if (ring.state == State::INTRO) _tell_versus(region, ring);
    Log::line("[world %s] %s committed to arena %s (%s)%s", _area.settings.area_id, body.id, region,
              DuelRules::word_of(ring.state), has_player ? "" : " — no peer");
}

void Arenas::_tell_versus(const std::string& region, const Ring& ring) {
    const Value told = Value::object({{"regionId", region},
                                      {"a", _id_of(ring.fighters[0])},
                                      {"b", _id_of(ring.fighters[1])},
                                      {"endsAt", ring.ends->unix_ms}});
    for (const Fighter& fighter : ring.fighters) {
        _area.intents->refuse_waiting(_id_of(fighter), "ARENA");
        _area.outbox.to_driver_of(_id_of(fighter), "arena_versus", told);
    }
}

void Arenas::_turn(Ring& ring, State state, std::optional<std::int64_t> lasts_ms) {
    ring.state = state;
    ring.since = {Clock::now_ms(), Clock::wall_ms()};
    ring.ends.reset();
    if (lasts_ms) ring.ends = {ring.since.ms + *lasts_ms, ring.since.unix_ms + *lasts_ms};
}

void Arenas::tick() {
    ArenaEdges::hold(_area);
    for (auto& [region, ring] : rings) {
        _look_for_missing(region, ring);
        if (!rings.contains(region)) continue;
        const bool is_due = ring.ends && Clock::now_ms() >= ring.ends->ms;
        if (ring.state == State::INTRO && is_due) {
            const std::int64_t limit_ms = DuelRules::timeout_ms(*_ring_named(region));
            _turn(ring, State::FIGHTING, limit_ms > 0 ? std::optional(limit_ms) : std::nullopt);
            _tell(region);
        } else if (ring.state == State::FIGHTING && is_due) {
            ring.is_tie = true;
            _end(region, ring, {});
        }
        if (ring.state != State::OVER) continue;
        if (!ring.is_told) _tell_result(region, ring);
        if (Clock::now_ms() >= ring.ends->ms) _reset(region, ring);
    }
}

// Who has left the area loses at once; who has lost the connection, after a while.
void Arenas::_look_for_missing(const std::string& region, Ring& ring) {
    if (ring.state == State::OVER) return;
    for (Fighter& fighter : ring.fighters) {
        ComplexItem* body = _area.body_of(fighter.account);
        if (!body) return ring.state == State::WAITING ? _empty(region) : _end(region, ring, fighter.account);
        if (!_is_away(fighter) || ring.state == State::WAITING) {
            fighter.away_since_ms.reset();
            continue;
        }
        const std::int64_t now_ms = Clock::now_ms();
        if (!fighter.away_since_ms) fighter.away_since_ms = now_ms;
        const std::int64_t away_ms = now_ms - *fighter.away_since_ms;
        if (away_ms < ms_of(_area.settings.arena_forfeit_sec, DuelRules::timings().forfeit_sec)) continue;
        Log::line("[world %s] %s forfeits arena %s — gone %d ms", _area.settings.area_id, body->id, region, away_ms);
        return _area.dying->die(*body, "forfeit");
    }
}

// It can have got its account's own id since it came in.
const EntityId& Arenas::_id_of(const Fighter& fighter) const {
    const ComplexItem* body = _area.body_of(fighter.account);
    return body ? body->id : fighter.body;
}

bool Arenas::_is_away(const Fighter& fighter) const {
    const ComplexItem* body = _area.body_of(fighter.account);
    return fighter.has_player && !(body && _area.channel->driver_of(body->id));
}

bool Arenas::_is_up(const AccountId& fighter) const {
    const ComplexItem* body = _area.body_of(fighter);
    return body && body->is_alive() && !_area.doing(body->id).dying;
}

// Both may still fall in this tick: the director hears of it when that is settled.
void Arenas::_end(const std::string& region, Ring& ring, const AccountId& loser) {
    for (const Fighter& fighter : ring.fighters)
        if (!ring.is_tie && fighter.account != loser && _is_up(fighter.account)) ring.winner = fighter.account;
    _turn(ring, State::OVER, ms_of(_area.settings.arena_over_sec, DuelRules::timings().over_sec));
    _tell(region);
}

void Arenas::_tell_result(const std::string& region, Ring& ring) {
    ring.is_told = true;
    std::vector<AccountId> fighters;
    for (const Fighter& fighter : ring.fighters) fighters.push_back(fighter.account);
    GameResults::tell_duel(_area, region, fighters, ring.winner);
}

void Arenas::has_died(const ComplexItem& body) {
    for (auto& [region, ring] : rings) {
        if (!admits(region, body.account_id)) continue;
        if (ring.state == State::WAITING) return _empty(region);
        if (ring.state != State::OVER) return _end(region, ring, body.account_id);
        if (ring.is_told) return;
        ring.winner.clear();
        return _tell(region);
    }
}

// The winner who still stands there waits for the next one.
void Arenas::_reset(const std::string& region, Ring& ring) {
    const Region& place = *_ring_named(region);
    const auto winner = std::ranges::find(ring.fighters, ring.winner, &Fighter::account);
    if (winner != ring.fighters.end() && _is_up(winner->account) && !_is_away(*winner) &&
        place.rect.holds(_area.body_of(winner->account)->grid_position)) {
        _area.made_in_rings->clear(region);
        ring = {.fighters = {*winner}};
        _turn(ring, State::WAITING, std::nullopt);
        return _tell(region);
    }
    ring.winner.clear();
    for (auto& [id, body] : _area.entities)
        if (!body.account_id.empty() && place.rect.holds(body.grid_position) && !_area.doing(id).dying)
            ArenaEdges::keep_out(_area, body);
    _empty(region);
}

void Arenas::_empty(const std::string& region) {
    const auto readable = rings.keep_erased();  // the name can be the ring's own
    rings.erase(region);
    _area.made_in_rings->clear(region);
    _emptied_unix_ms[region] = Clock::wall_ms();
    _tell(region);
}

void Arenas::has_stepped(const ComplexItem& body) {
    if (body.account_id.empty()) return;
    for (const auto& [region, ring] : rings)
        if (ring.state == State::WAITING && admits(region, body.account_id) &&
            !_ring_named(region)->rect.holds(body.grid_position))
            return _empty(region);
}

void Arenas::peer_gone(const Peer& peer) {
    ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    for (const auto& [region, ring] : rings) {
        if (ring.state != State::WAITING || !admits(region, body->account_id)) continue;
        _empty(region);
        return ArenaEdges::keep_out(_area, *body);
    }
}

void Arenas::welcomed(Peer& peer, ComplexItem& /*body*/) {
    for (const Region& region : _area.regions)
        if (DuelRules::is_duel(region)) _area.outbox.to_peer(peer, "arena_state", wire(region.id));
}

Arenas::State Arenas::state_of(const std::string& region) const {
    const Ring* ring = rings.find(region);
    return ring ? ring->state : State::EMPTY;
}

bool Arenas::admits(const std::string& region, const AccountId& account) const {
    const Ring* ring = rings.find(region);
    if (!ring || account.empty()) return false;
    if (ring->state == State::OVER) return ring->winner == account;
    return std::ranges::find(ring->fighters, account, &Fighter::account) != ring->fighters.end();
}

bool Arenas::holds_still(const ComplexItem& body) const {
    for (const auto& [region, ring] : rings)
        if (ring.state == State::INTRO && admits(region, body.account_id)) return true;
    return false;
}

std::optional<Arenas::Duel> Arenas::duel_of(const Side& side) const {
    if (side.whose != Side::PLAYERS) return std::nullopt;
    for (const auto& [region, ring] : rings) {
        if (ring.state != State::FIGHTING || !admits(region, side.account)) continue;
        for (const Fighter& fighter : ring.fighters)
            if (fighter.account != side.account) return Duel{region, Side::of_player(fighter.account)};
    }
    return std::nullopt;
}

bool Arenas::any_duel() const {
    for (const auto& [region, ring] : rings)
        if (ring.state == State::FIGHTING) return true;
    return false;
}

Value Arenas::wire(const std::string& region) const {
    const Ring* ring = rings.find(region);
    const std::int64_t* emptied = _emptied_unix_ms.find(region);
    Value fighters = Value::array();
    if (ring)
        for (const Fighter& fighter : ring->fighters)
            if (admits(region, fighter.account)) fighters.push(_id_of(fighter));
    Value told = Value::object({{"regionId", region},
                                {"state", DuelRules::word_of(state_of(region))},
                                {"fighters", fighters},
                                {"since", ring      ? ring->since.unix_ms
                                          : emptied ? *emptied
                                                    : 0}});
    if (!ring) return told;
    if (ring->ends) {
        told.set("endsAt", ring->ends->unix_ms);
        told.set("left", std::max<std::int64_t>(0, ring->ends->ms - Clock::now_ms()));
    }
    if (ring->state == State::OVER) told.set("winnerId", fighters.size() > 0 ? fighters.items().front() : Value(""));
    if (ring->is_tie) told.set("tie", true);
    return told;
}

void Arenas::_tell(const std::string& region) {
    const Value told = wire(region);
    _area.outbox.to_all("arena_state", told);
    Log::line("[world %s] arena %s: %s %s", _area.settings.area_id, region, text_of(told, "state"),
              Json::write(told["fighters"]));
}
