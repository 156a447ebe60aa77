#include "client/things/chests.h"

#include <utility>

#include "client/area/deaths.h"
#include "client/area/entities.h"
#include "client/client_main.h"
#include "client/things/carrying.h"

namespace {

Chests::Piles piles_of(const Value& items) {
    Chests::Piles piles;
    for (const Value& item : items.items()) piles.push_back({int_of<int>(item, "kw"), int_of<int>(item, "quantity")});
    return piles;
}

}  // namespace

Chests::Chests(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("chest_contents", [this](const Value& payload) { _hear_contents(payload); });
    messages.on("chest_moved", [this](const Value& payload) {
        chest_moved(text_of(payload, "entityId"), flag_of(payload, "ok"), int_of<int>(payload, "kw"),
                    int_of<int>(payload, "bag", -1), piles_of(payload["items"]));
    });
    messages.on("chest_closed", [this](const Value& payload) {
        if (text_of(payload, "entityId") == _open) _lose();
    });
    // The area no longer counts the player among those who look in.
    client.deaths->local_died.connect([this](bool) { _lose(); });
    client.game.lost.connect([this](GameLink::Loss) { _lose(); });
}

bool Chests::open_chest(const EntityId& chest) {
    _asked = chest;
    return _client.game.send("chest_open", Value::object({{"entityId", chest}}));
}

bool Chests::chest_move(const EntityId& chest, int kw, int count, std::string_view to) {
    return _client.game.send("chest_move",
                             Value::object({{"entityId", chest}, {"kw", kw}, {"n", count}, {"to", std::string(to)}}));
}

void Chests::close_chest() {
    if (!_open.empty()) _tell_closed(std::exchange(_open, {}));
}

void Chests::_tell_closed(const EntityId& chest) {
    _client.game.send("chest_close", Value::object({{"entityId", chest}}));
}

void Chests::_lose() {
    _asked.clear();
    if (const EntityId lost = std::exchange(_open, {}); !lost.empty()) chest_closed(lost);
}

bool Chests::_is_beside(const EntityId& chest) const {
    const Entity* const thing = _client.entities->all.find(chest);
    return thing && chebyshev(thing->cell, _client.me.cell) <= 1;
}

void Chests::_hear_contents(const Value& told) {
    const EntityId& chest = text_of(told, "entityId");
    const bool was_asked = chest == _asked;
    if (was_asked) _asked.clear();
    if (!flag_of(told, "ok")) return _client.carrying->carry_resolved(false, "open", "That doesn't open");
    if (chest == _open) return chest_contents_changed(chest, piles_of(told["items"]));

    if (!was_asked || !_is_beside(chest)) return _tell_closed(chest);  // the player has shut it already, or gone on
    close_chest();
    _open = chest;
    chest_opened(chest, piles_of(told["items"]), piles_of(told["bag"]));
}

void Chests::frame() {
    if (_open.empty() || beside_open_chest()) return;
    const EntityId left = _open;
    close_chest();
    chest_closed(left);
}
