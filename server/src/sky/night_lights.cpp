/*
 * Gives each player who sees the night sky lights of his own. The message "sky_seen" makes or
 * removes a watcher, step moves his lights and brings new ones while it is night, and catch_at
 * takes those on the cell of his body. Whenever his lights change, _tell sends him the whole list.
 * Watchers are kept by peer id and have to go when the peer does.
 */
#include "server/sky/night_lights.h"

#include <algorithm>

#include "core/clock.h"
#include "core/text.h"
#include "rules/wire/row_writer.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"
#include "server/sky/realm_sky.h"
#include "server/things/gathering.h"

namespace {

// The place of a kind in this list is also its place in a watcher's due_ms, so both must have the
// same length and order.
constexpr std::array KINDS = {SkyRules::LightKind::FIREFLY, SkyRules::LightKind::WISP};

constexpr std::string_view rule_of(SkyRules::LightKind kind) {
    return kind == SkyRules::LightKind::WISP ? "marsh-wisps" : "fireflies";
}

}  // namespace

NightLights::NightLights(AreaServer& area) : _area(area) {
    area.from_players.on("sky_seen", [this](Peer& peer, const Value& payload) {
        if (_area.body_of(peer)) _hear_seen(peer, flag_of(payload, "night"));
    });
}

void NightLights::add_to_welcome(const ComplexItem& /*body*/, RowWriter& welcome) const {
    if (_area.realm_sky->wants_night()) welcome.add("skySeen", true);
}

// step looks up the peer of each watcher and uses it without a test, so a watcher may not outlast
// his peer.
void NightLights::peer_gone(const Peer& peer) { _watchers.erase(peer.id); }

void NightLights::_hear_seen(const Peer& peer, bool sees_night) {
    Watcher* known = _watchers.find(peer.id);
    if (!sees_night || !_area.realm_sky->wants_night()) {
        // Read before the erase, since known points into _watchers. The empty list is sent only to
        // somebody who had lights to lose.
        const bool had_lights = known && !known->lights.empty();
        _watchers.erase(peer.id);
        if (had_lights) _tell(*_area.channel->peers.find(peer.id), {});
        return;
    }
    if (!known) {
        known = &_watchers.set(peer.id, {});
        // Each kind starts with a full wait, so the first light doesn't come at once. A repeated
        // "sky_seen" skips this: it keeps the lights and clocks, and just sends the list again.
        for (std::size_t i = 0; i < KINDS.size(); ++i)
            known->due_ms[i] = Clock::now_ms() + SkyRules::roll_ms(_random, SkyRules::row_of(KINDS[i]).every_sec);
    }
    _tell(*_area.channel->peers.find(peer.id), *known);
}

const ComplexItem* NightLights::_present_body(const Peer& peer) const {
    const ComplexItem* body = peer.is_bound() ? _area.find(peer.body) : nullptr;
    return body && AreaServer::is_present(*body) && !_area.doing(body->id).dying ? body : nullptr;
}

// True when at least one watcher has a present body and it is night. RealmSky passes this on to
// the falling stars.
bool NightLights::step(bool is_night, std::int64_t now_ms) {
    bool is_watched = false;
    for (auto& [id, watcher] : _watchers) {
        Peer& peer = *_area.channel->peers.find(id);
        const ComplexItem* body = _present_body(peer);
        // By day, or without a present body, the lights go out once and are told once. The watcher
        // himself stays, so the next night needs no new "sky_seen".
        if (!body || !is_night) {
            if (watcher.lights.empty()) continue;
            watcher.lights.clear();
            _tell(peer, watcher);
            continue;
        }
        is_watched = true;
        // Both have to run, so they are called here and not within the condition, where || would
        // skip _gather after a move.
        const bool moved = _move(watcher, body->grid_position), came = _gather(watcher, body->grid_position, now_ms);
        if (moved || came) _tell(peer, watcher);
    }
    return is_watched;
}

std::vector<Cell> NightLights::Watcher::taken(const Cell& player) const {
    std::vector<Cell> cells{player};
    for (const Light& light : lights) cells.push_back(light.cell);
    return cells;
}

// Those that he has left behind leave, too.
bool NightLights::_move(Watcher& watcher, const Cell& player) {
    // Lights on another layer or too far off go first, so they neither drift nor block a cell for
    // the others.
    bool changed = std::erase_if(watcher.lights, [&](const Light& light) {
                       return light.cell.layer != player.layer || SkyRules::too_far(light.kind, light.cell, player);
                   }) > 0;
    for (Light& light : watcher.lights) {
        // The taken cells are gathered anew for each light, so a light knows where those before it
        // have just moved to.
        const Cell next = SkyRules::drift(_area.grid, light.cell, light.kind, _random, watcher.taken(player));
        changed = changed || next != light.cell;
        light.cell = next;
    }
    return changed;
}

bool NightLights::_gather(Watcher& watcher, const Cell& player, std::int64_t now_ms) {
    bool came = false;
    for (std::size_t i = 0; i < KINDS.size(); ++i) {
        const Kind kind = KINDS[i];
        std::int64_t& due_ms = watcher.due_ms[i];
        if (!_area.realm_sky->has(rule_of(kind)) || now_ms < due_ms) continue;
        const SkyThings::Light& row = SkyRules::row_of(kind);
        // A small delay is made up for, a long one is not. If the longest wait were 10 s and a
        // light was due at 100 s, a step at 103 s counts the next wait from 100 s, but a step at
        // 115 s counts it from 115 s. Otherwise the missed lights would come in a row after a
        // pause.
        const bool is_long_ago = static_cast<double>(now_ms - due_ms) >= row.every_sec.high * 1000;
        // The clock moves on before the checks for room and for a cell. A turn that finds neither
        // is spent, and isn't tried again at the next step.
        due_ms = (is_long_ago ? now_ms : due_ms) + SkyRules::roll_ms(_random, row.every_sec);

        const auto of_kind = [&](const Light& light) { return light.kind == kind; };
        if (std::ranges::count_if(watcher.lights, of_kind) >= row.max) continue;
        const auto cell = SkyRules::pick_light_cell(_area.grid, player, kind, _random, watcher.taken(player));
        if (!cell) continue;
        // One counter serves all watchers, so an id isn't given twice by this object.
        watcher.lights.push_back({Text::format("s%d", ++_last_number), kind, *cell});
        came = true;
    }
    return came;
}

// While nobody could keep it for him, it stays where it is.
void NightLights::catch_at(const ComplexItem& body) {
    Peer* peer = _area.channel->driver_of(body.id);
    Watcher* watcher = peer && !body.account_id.empty() ? _watchers.find(peer->id) : nullptr;
    if (!watcher || !_area.director->is_registered()) return;
    std::vector<std::string> caught;
    // The condition also does the work: it hands the thing over and notes the id, once for each
    // light on the body's cell.
    std::erase_if(watcher->lights, [&](const Light& light) {
        if (light.cell != body.grid_position) return false;
        _area.gathering->take(body, SkyRules::row_of(light.kind).kw);
        caught.push_back(light.id);
        return true;
    });
    if (!caught.empty()) _tell(*peer, *watcher, caught);
}

// Sends all the lights that are left rather than what changed, so an empty list means that none
// remain. "caught" is added only when there is something in it.
void NightLights::_tell(Peer& peer, const Watcher& watcher, const std::vector<std::string>& caught) {
    Value lights = Value::array();
    for (const Light& light : watcher.lights)
        lights.push(Value::object({{"id", light.id},
                                   {"kw", SkyRules::row_of(light.kind).kw},
                                   {"x", light.cell.x},
                                   {"y", light.cell.y},
                                   {"layer", light.cell.layer}}));
    Value told = Value::object({{"lights", std::move(lights)}});
    if (!caught.empty()) told.set("caught", Value::array(caught));
    _area.outbox.to_peer(peer, "sky_lights", told);
}
