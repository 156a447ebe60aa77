#include "server/spells/brewed_spells.h"

#include <utility>

#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"

BrewedSpells::BrewedSpells(AreaServer& area) : _area(area) {
    area.from_players.on("cauldron_keep",
                         [this](Peer& peer, const Value& payload) { _handle_keep(peer, text_of(payload, "spellId")); });
}

void BrewedSpells::note(const EntityId& brewer, Brewed brewed) {
    if (const Peer* peer = _area.channel->driver_of(brewer)) _last[peer->id] = std::move(brewed);
}

void BrewedSpells::forget(const EntityId& brewer) {
    if (const Peer* peer = _area.channel->driver_of(brewer)) _last.erase(peer->id);
}

void BrewedSpells::peer_gone(const Peer& peer) { _last.erase(peer.id); }

void BrewedSpells::_handle_keep(Peer& peer, const std::string& spell) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const auto brewed = _last.find(peer.id);
    if (brewed == _last.end() || brewed->second.spell != spell)
        return void(_area.outbox.to_peer(peer, "cauldron_keep_result",
                                         Value::object({{"ok", false},
                                                        {"spellId", spell},
                                                        {"reason", "NOT_BREWED"},
                                                        {"message", "That isn't the spell you just brewed"}})));
    if (peer.account.knows(spell))
        return void(_area.outbox.to_peer(peer, "cauldron_keep_result",
                                         Value::object({{"ok", true}, {"spellId", spell}, {"known", true}})));

    Value wish = Value::object(
        {{"accountId", body->account_id}, {"entityId", body->id}, {"spellId", spell}, {"source", "cauldron"}});
    if (!brewed->second.fills.empty()) wish.set("fills", SpellRecipes::wire_of(brewed->second.fills));
    _area.director->ask("spell_grant", std::move(wish));
}
