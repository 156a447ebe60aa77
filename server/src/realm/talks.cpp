#include "server/realm/talks.h"

#include <utility>

#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/door/transfers.h"

namespace {

Value ending(std::string_view character, const EntityId& thing, std::string_view exit_line = {}) {
    return Value::object({{"characterId", character}, {"entityId", thing}, {"exitLine", exit_line}});
}

Value about(const ComplexItem& body) { return Value::object({{"accountId", body.account_id}, {"entityId", body.id}}); }

}  // namespace

Talks::Talks(AreaServer& area) : _area(area) {
    area.from_players.on(
        "talk_intent", [this](Peer& peer, const Value& payload) { _handle_talk(peer, text_of(payload, "entityId")); });
    area.from_players.on("dialogue_choose",
                         [this](Peer& peer, const Value& payload) { _handle_choice(peer, payload); });
    area.from_players.on("dialogue_advance", [this](Peer& peer, const Value&) { _forward(peer, "dialogue_advance"); });
    area.from_players.on("dialogue_leave", {.while_dying = true},
                         [this](Peer& peer, const Value&) { _forward(peer, "dialogue_leave"); });
    area.from_director.on("dialogue_line", [this](const Value& payload) { _relay_line(payload); });
    area.from_director.on("dialogue_end", [this](const Value& payload) { _relay_end(payload); });
}

const std::string& Talks::_character_of(const ComplexItem& thing) const {
    const std::string* own = _characters.find(thing.id);
    return own ? *own : Kinds::row(thing.kind).dialogue;
}

void Talks::_handle_talk(Peer& peer, const EntityId& asked_id) {
    const ComplexItem* body = _area.body_of(peer);
    const ComplexItem* thing = _area.find(asked_id);
    const std::string character = thing ? _character_of(*thing) : "";
    if (!body && !_area.transfers->is_waiting(peer.id))
        return _area.outbox.refuse(peer, "NOT_HELLO", "send hello before talk_intent");
    if (!body || character.empty() || thing == body)
        return void(_area.outbox.to_peer(peer, "dialogue_end", ending("", asked_id)));
    if (chebyshev(body->grid_position, thing->grid_position) > REACH || _area.settings.standalone())
        return void(_area.outbox.to_peer(peer, "dialogue_end", ending(character, asked_id)));

    _talks.set(body->id, {asked_id, character});
    Value start = about(*body);
    start.set("npcEntityId", asked_id);
    start.set("characterId", character);
    _area.outbox.to_director("dialogue_start", std::move(start));
}

void Talks::_handle_choice(Peer& peer, const Value& payload) {
    const auto index = payload["index"].whole(), pick = payload["pick"].whole();
    if (!index) return _area.outbox.refuse(peer, "BAD_PAYLOAD", "dialogue_choose needs an index");
    Value choice = Value::object({{"index", *index}});
    if (pick && GroundTypes::is_kw(*pick)) choice.set("pick", *pick);
    _forward(peer, "dialogue_choose", std::move(choice));
}

void Talks::_forward(Peer& peer, std::string_view type, Value more) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const bool leaves = type == "dialogue_leave";
    if (!_talks.contains(body->id)) {
        if (!leaves) _area.outbox.to_peer(peer, "dialogue_end", ending("", ""));
        return;
    }
    Value message = about(*body);
    for (auto& [key, value] : more.entries()) message.set(key, std::move(value));
    _area.outbox.to_director(type, std::move(message));
    if (leaves) _talks.erase(body->id);
}

void Talks::_relay_line(const Value& payload) {
    const EntityId& body = text_of(payload, "entityId");
    const Talk* talk = _talks.find(body);
    _area.outbox.to_driver_of(body, "dialogue_line",
                              Value::object({{"characterId", text_of(payload, "characterId")},
                                             {"entityId", talk ? talk->with : ""},
                                             {"speaker", payload["speaker"].entries()},
                                             {"text", text_of(payload, "text")},
                                             {"choices", payload["choices"].items()},
                                             {"canLeave", true},
                                             {"byeLabel", text_of(payload, "byeLabel")}}));
}

void Talks::_relay_end(const Value& payload) {
    const EntityId& body = text_of(payload, "entityId");
    const std::string& character = text_of(payload, "characterId");
    const Talk* talk = _talks.find(body);
    if (talk && !character.empty() && talk->character != character) return;  // the next one talks already
    _area.outbox.to_driver_of(body, "dialogue_end",
                              ending(character, talk ? talk->with : "", text_of(payload, "exitLine")));
    _talks.erase(body);
}

std::unordered_set<EntityId> Talks::engaged() const {
    std::unordered_set<EntityId> things;
    for (const auto& [body, talk] : _talks) things.insert(talk.with);
    return things;
}

// By a new line, which knows nothing of the talk: the director's goodbye would reach it out of the blue.
void Talks::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* grant) {
    if (grant) _talks.erase(body.id);
}

void Talks::peer_gone(const Peer& peer) {
    const ComplexItem* body = _area.body_of(peer);
    if (body && _talks.erase(body->id)) _area.outbox.to_director("dialogue_leave", about(*body));
}
