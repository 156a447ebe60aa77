#include "server/spells/brewed_spells.h"

#include <utility>

#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"

BrewedSpells::BrewedSpells(AreaServer& area) : _area(area) {
    area.from_players.on("cauldron_keep",
                         [this](Peer& peer, const Value& payload) { _handle_keep(peer, text_of(payload, "spellId")); });
    area.from_players.on("cauldron_decline", [this](Peer& peer, const Value& payload) {
        const Brewed* const brewed = _last.find(peer.body);
        if (brewed && brewed->spell == text_of(payload, "spellId")) _last.erase(peer.body);
    });
}

void BrewedSpells::note(const EntityId& brewer, Brewed brewed) {
    if (_area.find(brewer)) _last.set(brewer, std::move(brewed));
}

// What came of the brew, or the wish to keep it, can have been lost with the line.
void BrewedSpells::welcomed(Peer& peer, ComplexItem& body) {
    const Brewed* const brewed = _last.find(body.id);
    if (!brewed || peer.account.knows(brewed->spell)) return;
    _area.outbox.to_peer(peer, "brew_offer",
                         Value::object({{"spellId", brewed->spell}, {"fills", SpellRecipes::wire_of(brewed->fills)}}));
}

void BrewedSpells::_handle_keep(Peer& peer, const std::string& spell) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const Brewed* const brewed = _last.find(body->id);
    if (!brewed || brewed->spell != spell)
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
    if (!brewed->fills.empty()) wish.set("fills", SpellRecipes::wire_of(brewed->fills));
    _area.director->ask("spell_grant", std::move(wish));
}
