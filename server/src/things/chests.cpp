/*
 * Lets players look into standing containers and move things between chest and bag. The contents
 * stay with the director: this code checks what a player asks, passes it on and relays the answer.
 * _viewers lists the peers looking into each chest. A good answer to chest_open adds a peer;
 * closing, leaving or the end of the chest removes it. Only a viewer may move things, and the
 * other viewers are shown the result.
 */
#include "server/things/chests.h"

#include <algorithm>

#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/things/carry_result.h"
#include "server/things/carryables.h"
#include "server/view/wire_row.h"

namespace {

Value asked_by(const ComplexItem& body, const EntityId& chest) {
    return Value::object(
        {{"accountId", body.account_id}, {"entityId", body.id}, {"carryableId", Carryables::carryable_of(chest)}});
}

}  // namespace

Chests::Chests(AreaServer& area) : _area(area) {
    area.from_players.on("chest_open", [this](Peer& peer, const Value& payload) {
        _handle_chest_open(peer, text_of(payload, "entityId"));
    });
    area.from_players.on("chest_move", [this](Peer& peer, const Value& payload) { _handle_chest_move(peer, payload); });
    // Closing is allowed while dying too, and without a chest id it closes whatever the peer has
    // open.
    area.from_players.on("chest_close", {.while_dying = true}, [this](Peer& peer, const Value& payload) {
        const EntityId& chest = text_of(payload, "entityId");
        if (chest.empty()) return close_for(peer.id);
        _close(peer.id, chest);
    });
    area.from_director.on("chest_contents", [this](const Value& payload) { _relay_contents(payload); });
    area.from_director.on("chest_move_result", [this](const Value& payload) { _relay_move(payload); });
}

void Chests::_handle_chest_open(Peer& peer, const EntityId& chest_id) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const ComplexItem* chest = _area.carryables->standing(chest_id);
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body->id, "open", reason, message);
    };

    // The order matters: a visitor hears the same refusal whatever id was sent, and the maker is
    // looked up only once the chest is known to stand, because carryable_of relies on the prefix.
    if (HouseRules::is_visitor(_area.config.home_of, body->account_id))
        return refuse("VISITOR", HouseRules::VISITOR_MESSAGE);
    if (!chest) return refuse("NOT_HERE", "That doesn't open");
    const AccountId& maker = _area.carryables->maker_of(Carryables::carryable_of(chest_id));
    if (!LandRules::may_open(_area.config.land_of, body->account_id, maker))
        return refuse("NOT_YOURS", LandRules::NOT_YOURS_MESSAGE);
    if (!Carryables::is_beside(*body, *chest)) return refuse("NOT_BESIDE", CarryResult::NOT_BESIDE_MESSAGE);
    if (!Kinds::row(chest->kind).container) return refuse("NOT_A_CHEST", "That doesn't open");

    // Nothing is open yet; the peer becomes a viewer in _relay_contents when the answer is good.
    _area.outbox.to_director("chest_open", asked_by(*body, chest_id));
}

void Chests::_relay_contents(const Value& payload) {
    Peer* peer = _area.channel->driver_of(text_of(payload, "entityId"));
    if (!peer) return;
    const EntityId chest = Carryables::thing_of(text_of(payload, "carryableId"));
    // The chest can vanish while the director answers. Then a yes is passed on as a no, and nobody
    // is recorded as looking into a chest that isn't there.
    const bool ok = flag_of(payload, "ok") && _area.find(chest);
    if (ok) _viewers[chest].insert(peer->id);
    Value contents = Value::object({{"entityId", chest}, {"ok", ok}, {"items", payload["items"].items()}});
    // Left out when the director sent no bag, so a client can tell that from an empty one.
    if (payload.has("bag")) contents.set("bag", payload["bag"]);
    _area.outbox.to_peer(*peer, "chest_contents", contents);
}

void Chests::_handle_chest_move(Peer& peer, const Value& payload) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const EntityId& chest_id = text_of(payload, "entityId");
    const ComplexItem* chest = _area.carryables->standing(chest_id);
    // Both come from the client and may be missing or not whole numbers; such a move is refused
    // below.
    const auto kw = payload["kw"].whole(), count = payload["n"].whole();
    const std::string& to = text_of(payload, "to");
    const auto refuse = [&](std::string_view reason) {
        _area.outbox.to_peer(peer, "chest_moved",
                             Value::object({{"entityId", chest_id}, {"ok", false}, {"reason", reason}}));
    };

    if (HouseRules::is_visitor(_area.config.home_of, body->account_id)) return refuse("VISITOR");
    // Being beside it is tested again for each move, since a player can walk off with the chest
    // still open.
    const bool is_open = chest && Carryables::is_beside(*body, *chest) && _looks_into(peer.id, chest_id);
    if (!is_open || !kw || !count || (to != "chest" && to != "bag")) return refuse("NOT_OPEN");

    Value move = asked_by(*body, chest_id);
    // Numbers out of range are pulled in and not refused: an n of 5000 goes out as 999, and 0 or
    // -3 as 1.
    move.set("kw", std::clamp<std::int64_t>(*kw, 1, 64));
    move.set("n", std::clamp<std::int64_t>(*count, 1, 999));
    move.set("to", to);
    _area.outbox.to_director("chest_move", std::move(move));
}

void Chests::_relay_move(const Value& payload) {
    Peer* mover = _area.channel->driver_of(text_of(payload, "entityId"));
    const EntityId chest = Carryables::thing_of(text_of(payload, "carryableId"));
    const Value items = payload["chest"].items();
    // The mover hears of failures too, with the reason. If he has left meanwhile, the other
    // viewers are still told of a move that worked.
    if (mover)
        _area.outbox.to_peer(*mover, "chest_moved",
                             Value::object({{"entityId", chest},
                                            {"ok", flag_of(payload, "ok")},
                                            {"kw", int_of(payload, "kw")},
                                            {"moved", int_of(payload, "moved")},
                                            {"bag", int_of(payload, "bag", -1)},
                                            {"items", items},
                                            {"reason", text_of(payload, "refusal")}}));
    const auto viewers = _viewers.find(chest);
    if (!flag_of(payload, "ok") || viewers == _viewers.end()) return;
    // The mover is passed over, having got the same items with chest_moved.
    for (const PeerId id : viewers->second)
        if (Peer* peer = _area.channel->peers.find(id); peer && peer != mover)
            _area.outbox.to_peer(*peer, "chest_contents",
                                 Value::object({{"entityId", chest}, {"ok", true}, {"items", items}}));
}

bool Chests::_looks_into(PeerId peer, const EntityId& chest) const {
    const auto viewers = _viewers.find(chest);
    return viewers != _viewers.end() && viewers->second.contains(peer);
}

void Chests::_close(PeerId peer, const EntityId& chest) {
    const auto viewers = _viewers.find(chest);
    if (viewers == _viewers.end()) return;
    viewers->second.erase(peer);
    // An empty set can't stay: add_to_row shows a chest as open as soon as it has an entry.
    if (viewers->second.empty()) _viewers.erase(viewers);
}

void Chests::close_for(PeerId peer) {
    for (auto& [chest, viewers] : _viewers) viewers.erase(peer);
    // A second pass, because erasing entries inside the loop above would invalidate its iterator.
    std::erase_if(_viewers, [](const auto& entry) { return entry.second.empty(); });
}

void Chests::add_to_row(const ComplexItem& thing, WireRow& row) const {
    if (_viewers.contains(thing.id)) row.add("open", true);
}

// Serves both sides. When a body goes, its driver stops looking into chests; when a chest goes,
// its viewers are told that it closed.
void Chests::entity_gone(const ComplexItem& thing) {
    if (const Peer* driver = thing.account_id.empty() ? nullptr : _area.channel->driver_of(thing.id))
        close_for(driver->id);
    // Taken out before anybody is told, so the chest has no viewers left by then.
    const auto viewers = _viewers.extract(thing.id);
    if (!viewers) return;
    for (const PeerId id : viewers.mapped())
        if (Peer* peer = _area.channel->peers.find(id))
            _area.outbox.to_peer(*peer, "chest_closed", Value::object({{"entityId", thing.id}}));
}

void Chests::peer_gone(const Peer& peer) { close_for(peer.id); }
