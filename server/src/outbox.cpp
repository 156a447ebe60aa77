/*
 * Encodes outgoing messages and hands them to the players' channel or the director's link.
 * Everything for players ends in send, which keeps the traffic counts for the peer and the whole
 * area; messages to the director bypass it.
 */
#include "server/outbox.h"

#include <memory>
#include <utility>

#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/door/transfers.h"
#include "server/realm/control_link.h"
#include "server/tick_report.h"

std::string Outbox::next_id() {
    // Built at the first call, so the area id must be in the settings by then.
    if (!_ids) _ids.emplace(_area.settings.area_id);
    return _ids->next(Clock::now_ms());
}

SharedText Outbox::frame(std::string_view type, std::string_view payload_json) {
    auto text = std::make_shared<std::string>();
    // Leaves 128 bytes for the envelope: a payload of 1000 reserves 1128. The payload is then
    // written raw, so it must already be valid JSON.
    text->reserve(payload_json.size() + 128);
    Protocol::encode_into(*text, type, next_id(), [&](JsonWriter& json) { json.raw(payload_json); });
    return text;
}

bool Outbox::to_peer(Peer& peer, std::string_view type, const Value& payload) {
    return send(peer, std::make_shared<const std::string>(Protocol::encode(type, next_id(), payload)));
}

bool Outbox::to_driver_of(const EntityId& body, std::string_view type, const Value& payload) {
    Peer* peer = _area.channel->driver_of(body);
    return peer && to_peer(*peer, type, payload);
}

int Outbox::to_all(std::string_view type, const Value& payload) {
    // Encoded once and shared, so all who hear it get the same message id.
    const SharedText text = frame(type, Json::write(payload));
    ++_told_to_all;
    int reached = 0;
    for (auto& [id, peer] : _area.channel->peers)
        if (hears_all(peer) && send(peer, text)) ++reached;
    return reached;
}

bool Outbox::hears_all(const Peer& peer) const { return peer.is_bound() || _area.transfers->is_waiting(peer.id); }

Value Outbox::signed_by_area(Value payload) const {
    // Values the caller has already set are kept.
    if (!payload.has("areaId")) payload.set("areaId", _area.settings.area_id);
    if (!payload.has("spawnToken")) payload.set("spawnToken", _area.settings.spawn_token);
    return payload;
}

bool Outbox::to_director(std::string_view type, Value payload) {
    return _area.director->send(Protocol::encode(type, next_id(), signed_by_area(std::move(payload))));
}

bool Outbox::acknowledge(std::string_view type, Value payload) {
    // Unlike signed_by_area, this overwrites areaId and adds no spawnToken.
    payload.set("areaId", _area.settings.area_id);
    return _area.director->send(Protocol::encode(type, next_id(), payload));
}

bool Outbox::send(Peer& peer, const SharedText& frame) {
    // A closed channel returns early and counts no lost frame.
    if (!_area.channel->is_open()) return false;
    const Net::Error error = _area.channel->send(peer.id, frame);
    TickReport::Traffic& all = _area.report->traffic;
    if (error == Net::Error::NONE) {
        const auto bytes = static_cast<std::int64_t>(frame->size());
        ++peer.traffic.frames_sent, peer.traffic.bytes_sent += bytes;
        ++all.frames_sent, all.bytes_sent += bytes;
        peer.traffic.loss_logged = false;
        return true;
    }
    ++peer.traffic.frames_lost, ++all.frames_lost;
    // exchange sets the flag and gives its old value, so a run of losses is logged once. A
    // successful send clears it: fail, fail, success, fail makes two log lines.
    if (!std::exchange(peer.traffic.loss_logged, true))
        Log::line("[world %s] peer %d: put_packet failed (%d) — frames to this peer are being lost",
                  _area.settings.area_id, peer.id, error);
    return false;
}
