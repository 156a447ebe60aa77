#include "server/realm/player_news.h"

#include "core/clock.h"
#include "core/log.h"
#include "rules/things/pickup_rules.h"
#include "rules/world/ground_types.h"
#include "rules/world/mud_rules.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"
#include "server/things/ground_items.h"
#include "server/view/area_payload.h"

PlayerNews::PlayerNews(AreaServer& area) : _area(area) {
    area.director->on_answer("inventory_grant_result", "inventory_grant",
                             [this](const Question*, const Value& payload) { _relay_inventory(payload); });
    area.from_director.on("spell_grant_result", [this](const Value& payload) { _relay_spell(payload); });
    area.from_director.on("unlock_update", [this](const Value& payload) { _relay_unlock(payload); });
    area.from_director.on("quest_update", [this](const Value& payload) { _relay_quest(payload); });
    area.from_director.on("knock_gone", [this](const Value& payload) {
        if (Peer* peer = _area.channel->peer_of(text_of(payload, "accountId")))
            _area.outbox.to_peer(*peer, "knock_gone", Value::object({{"knockId", payload["knockId"]}}));
    });
    area.from_director.on("set_appearance", [this](const Value& payload) {
        ComplexItem* body = _area.body_of(text_of(payload, "accountId"));
        if (!body) return;
        body->appearance.read(payload["appearance"]);
        Log::line("[world %s] account %s changed their appearance", _area.settings.area_id, body->account_id);
    });
    area.from_director.on("set_display_name", [this](const Value& payload) {
        ComplexItem* body = _area.body_of(text_of(payload, "accountId"));
        const std::string& name = text_of(payload, "displayName");
        if (body && !name.empty()) body->display_name = name;
    });
    area.from_director.on("hidden_portals", [this](const Value& payload) { _hide_portals(payload); });
}

void PlayerNews::_hide_portals(const Value& payload) {
    const AccountId& account = text_of(payload, "accountId");
    if (account.empty()) return;
    for (auto& [id, peer] : _area.channel->peers) {
        if (peer.account.id != account) continue;
        peer.account.hidden_portals = payload["cells"].items();
        _area.outbox.to_peer(peer, "portals_update",
                             Value::object({{"portals", AreaPayload::portals_for(_area, peer)}}));
    }
}

void PlayerNews::_relay_inventory(const Value& payload) {
    _put_back(payload);
    _area.outbox.to_driver_of(text_of(payload, "entityId"), "inventory_update",
                              Value::object({{"kw", int_of(payload, "kw")},
                                             {"quantity", int_of(payload, "quantity")},
                                             {"first", flag_of(payload, "first")}}));
}

// What did not fit into the bag falls back to where it was picked up.
void PlayerNews::_put_back(const Value& payload) {
    const Value& from = payload["from"];
    const std::int64_t delta = int_of(payload, "delta");
    const int left = PickupRules::left_over(delta, int_of(payload, "taken", delta));
    const Cell cell{int_of<int>(from, "x", -1), int_of<int>(from, "y", -1), int_of<int>(from, "layer")};
    const int kw = int_of<int>(payload, "kw");
    if (!from.is_object() || !_area.grid.in_bounds(cell) || !GroundTypes::is_kw(kw)) return;
    for (int i = 0; i < left; ++i) _area.ground_items->lay(cell, kw, {.thrown_from = {}, .fell = true});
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

void PlayerNews::leave_mud(const ComplexItem& body, const Cell& from) {
    if (body.account_id.empty() || _area.settings.standalone() || !_area.grid.in_bounds(from)) return;
    const int mud = _area.grid.ground_at(from);
    if (!MudRules::leaving_mud(mud, _area.grid.ground_at(body.grid_position))) return;
    const std::int64_t now_ms = Clock::now_ms();
    std::erase_if(_mud_granted_ms, [&](const auto& last) { return MudRules::may_grant_again(now_ms, last.second); });
    if (!_mud_granted_ms.emplace(body.account_id, now_ms).second) return;
    _area.director->ask("inventory_grant",
                        Value::object({{"accountId", body.account_id},
                                       {"entityId", body.id},
                                       {"kw", mud},
                                       {"delta", _random.whole(MudRules::EXIT_MIN, MudRules::EXIT_MAX)}}));
}
