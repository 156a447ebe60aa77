#include "server/realm/player_news.h"

#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"

PlayerNews::PlayerNews(AreaServer& area) : _area(area) {
    area.director->on_answer("spell_grant_result", "spell_grant",
                             [this](const Question*, const Value& payload) { _relay_spell(payload); });
    area.from_director.on("unlock_update", [this](const Value& payload) { _relay_unlock(payload); });
    area.from_director.on("quest_update", [this](const Value& payload) { _relay_quest(payload); });
}

void PlayerNews::_relay_spell(const Value& payload) {
    Peer* peer = _area.channel->driver_of(text_of(payload, "entityId"));
    if (!peer) return;
    const std::string& spell = text_of(payload, "spellId");
    Value update = Value::object({{"spellId", spell}, {"first", flag_of(payload, "first")}});
    if (payload["slot"].is_number()) update.set("slot", int_of(payload, "slot"));
    if (!text_of(payload, "source").empty()) update.set("source", payload["source"]);
    if (!spell.empty()) {
        peer->account.learn(spell);
        if (payload.has("fills")) {
            peer->account.keep_fills(spell, payload["fills"]);
            update.set("fills", payload["fills"].is_object() ? payload["fills"] : Value());
        }
    }
    _area.outbox.to_peer(*peer, "spell_update", update);
}

void PlayerNews::_relay_unlock(const Value& payload) {
    Peer* peer = _area.channel->driver_of(text_of(payload, "entityId"));
    const std::string& key = text_of(payload, "key");
    if (!peer || key.empty()) return;
    if (!peer->account.may(key)) peer->account.unlocks.push(key);
    _area.outbox.to_peer(*peer, "unlock_update", Value::object({{"key", key}}));
}

void PlayerNews::_relay_quest(const Value& payload) {
    Peer* peer = _area.channel->driver_of(text_of(payload, "entityId"));
    if (!peer) peer = _area.channel->peer_of(text_of(payload, "accountId"));
    if (!peer) return;
    Value update = Value::object({{"questId", payload["questId"]},
                                  {"state", payload["state"].as_text("active")},
                                  {"isNew", flag_of(payload, "isNew")}});
    if (payload.has("main")) update.set("main", payload["main"]);
    _area.outbox.to_peer(*peer, "quest_update", update);
}
