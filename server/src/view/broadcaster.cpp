#include "server/view/broadcaster.h"

#include <optional>
#include <unordered_map>
#include <utility>

#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "net/socket_client.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/rounds/game_round.h"
#include "server/tick_report.h"
#include "server/view/entity_rows.h"

namespace {

// Appends a row to those joined by commas. What it wrote; nothing for who is not to be seen.
std::string_view add_row(const AreaServer& area, const ComplexItem& thing, std::int64_t now_unix_ms, std::string& rows,
                         std::optional<std::string>& steady) {
    const std::size_t end = rows.size();
    if (end > 0) rows += ',';
    const std::size_t start = rows.size();
    EntityRows::Written written = EntityRows::write(area, thing, now_unix_ms, rows);
    if (!written.told) rows.resize(end);
    steady = std::move(written.steady);
    return written.told ? std::string_view(rows).substr(start) : std::string_view();
}

}  // namespace

bool Broadcaster::can_welcome() {
    constexpr std::size_t OWN = 16 * 1024;  // what a welcome tells of the player
    Peer anybody;
    std::string welcome;
    JsonWriter json(welcome);
    payload.write(anybody, json);
    json.raw(placed.for_hello(anybody));
    placed.put_away();
    const std::size_t size = welcome.size() + OWN, largest = SocketClient::Limits().inbound_bytes;
    if (size <= largest) return true;
    Log::error("[world %s] too large for anybody to come in: a welcome takes %d bytes, and can have %d",
               _area.settings.area_id, size, largest);
    return false;
}

void Broadcaster::tick(std::int64_t elapsed_us) {
    if (_cadence.beats(elapsed_us)) broadcast();
}

void Broadcaster::broadcast() {
    const std::int64_t start_us = Clock::now_us();
    if (_area.settings.interest_radius > 0)
        _tell_each_what_is_near();
    else if (!_area.channel->peers.empty())
        _tell_all();
    TickReport::Traffic& traffic = _area.report->traffic;
    ++traffic.broadcasts;
    traffic.broadcast_us += Clock::now_us() - start_us;
}

// Each update tells everything anew: over a thin line, the last ones come first, and the next one will do.
bool Broadcaster::_hears_updates(const Peer& peer) const { return peer.is_bound() && _area.channel->keeps_up(peer.id); }

void Broadcaster::_tell_all() {
    std::vector<Peer*> whole, apart, readers;  // of the book, some wait at a door
    for (auto& [id, peer] : _area.channel->peers) {
        if (_hears_updates(peer)) (peer.takes_placed_apart ? apart : whole).push_back(&peer);
        if (peer.takes_placed_apart && _area.outbox.hears_all(peer)) readers.push_back(&peer);
    }
    if (readers.empty()) placed.put_away();
    if (whole.empty() && readers.empty()) return;

    _rows.clear();
    _placed_rows.clear();
    const std::int64_t now_unix_ms = Clock::wall_ms();
    std::optional<std::string> steady;
    for (const auto& [id, thing] : _area.entities) {
        if (!PlacedBook::holds(thing)) {
            add_row(_area, thing, now_unix_ms, _rows, steady);
            continue;
        }
        const std::string_view row = add_row(_area, thing, now_unix_ms, _placed_rows, steady);
        if (!readers.empty()) placed.see(id, row, steady ? *steady : row);
    }
    if (!readers.empty()) placed.tell_changes(readers);
    _send_update(apart, _rows);
    _send_update(whole, _rows, _placed_rows);
}

// One frame for all of them.
void Broadcaster::_send_update(const std::vector<Peer*>& peers, std::string_view rows, std::string_view more_rows) {
    if (peers.empty()) return;
    std::string update = Text::format("{\"tick\":%d,\"entities\":[", _area.ticks);
    update.reserve(update.size() + rows.size() + more_rows.size() + 3);
    update += rows;
    if (!rows.empty() && !more_rows.empty()) update += ',';
    update += more_rows;
    update += ']';
    if (const Value round = _area.game_round->wire(); !round.is_null()) update += ",\"miniGame\":" + Json::write(round);
    update += '}';
    const SharedText frame = _area.outbox.frame("area_update", update);
    _area.report->traffic.broadcast_bytes = static_cast<std::int64_t>(frame->size());
    for (Peer* peer : peers) {
        _area.outbox.send(*peer, frame);
        _area.channel->mark(peer->id);
    }
}

void Broadcaster::_tell_each_what_is_near() {
    const int radius = _area.settings.interest_radius;
    const bool is_measured = _area.settings.load_test_ticks > 0;
    if (_area.channel->peers.empty() && !is_measured) return;
    _near.clear();
    for (const auto& [id, thing] : _area.entities) _near.insert(id, thing.grid_position.x, thing.grid_position.y);
    if (_area.channel->peers.empty()) {
        for (std::size_t i = 0; i < _area.flow_fields.target_ids().size(); ++i) _near.query_chebyshev(0, 0, radius);
        return;
    }

    const std::int64_t now_unix_ms = Clock::wall_ms();
    std::unordered_map<EntityId, std::string> written;  // by whoever is near to anybody
    std::string rows;
    for (auto& [id, peer] : _area.channel->peers) {
        if (!_hears_updates(peer)) continue;
        rows.clear();
        const ComplexItem* body = _area.body_of(peer);
        const auto near = body ? _near.query_chebyshev(body->grid_position.x, body->grid_position.y, radius)
                               : std::vector<EntityId>();
        for (const EntityId& other : near) {
            const auto [row, is_new] = written.try_emplace(other);
            if (is_new) EntityRows::write(_area, *_area.find(other), now_unix_ms, row->second);
            if (row->second.empty()) continue;
            if (!rows.empty()) rows += ',';
            rows += row->second;
        }
        _send_update({&peer}, rows);
    }
}

void Broadcaster::report_peers(std::int64_t elapsed_us) {
    if (!_peer_report.beats(elapsed_us) || _area.channel->peers.empty()) return;
    std::vector<std::string> lines;
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, peer] : _area.channel->peers)
        lines.push_back(Text::format("pid=%d entity=%s sent=%d failed=%d tx_b=%d rx_b=%d rx_age_ms=%d", id,
                                     peer.is_bound() ? peer.body : "-", peer.traffic.frames_sent,
                                     peer.traffic.frames_lost, peer.traffic.bytes_sent, peer.traffic.bytes_received,
                                     peer.heard_ms ? now_ms - peer.heard_ms : 0));
    Log::line("[world %s] peers: %s", _area.settings.area_id, Text::join(lines, " | "));
}
