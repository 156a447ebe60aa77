#include "server/realm/recipe_choices.h"

#include <algorithm>

#include "core/lists.h"
#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/spells/payments.h"

RecipeChoices::RecipeChoices(AreaServer& area) : _area(area) {
    area.from_players.on("set_spell_fill",
                         [this](Peer& peer, const Value& payload) { _handle_set_spell_fill(peer, payload); });
    area.from_director.on("spell_fills", [this](const Value& payload) { _relay_spell_fills(payload); });
}

void RecipeChoices::_handle_set_spell_fill(Peer& peer, const Value& payload) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const bool is_whole = payload["spellId"].is_text() && payload["at"].whole() && payload["kw"].whole();
    if (!is_whole)
        return _area.outbox.refuse(peer, "BAD_PAYLOAD", "set_spell_fill needs a spellId string and numbers at and kw");

    const std::string& spell = text_of(payload, "spellId");
    const int at = int_of<int>(payload, "at"), kw = int_of<int>(payload, "kw");
    const Value& held = peer.account.spell_fills[spell];
    const SpellFills fills = SpellFills::read(held);
    const bool may_change = peer.account.knows(spell) && SpellRecipes::may_use(spell, fills, at, kw) &&
                            SpellRecipes::use_at(spell, fills, at) != kw && !_area.settings.standalone() &&
                            !_area.payments->is_waiting(body->account_id);  // what is given back is what was paid
    if (!may_change)
        return void(_area.outbox.to_peer(peer, "spell_update",
                                         Value::object({{"spellId", spell}, {"fills", held}, {"recipe", nullptr}})));
    _area.outbox.to_director(
        "spell_fill_set", Value::object({{"accountId", body->account_id}, {"spellId", spell}, {"at", at}, {"kw", kw}}));
}

void RecipeChoices::learn(const EntityId& brewer, const std::string& spell, const WildFills& brewed) {
    const Peer* peer = _area.channel->driver_of(brewer);
    if (!peer || !peer->account.knows(spell)) return;
    const SpellFills fills = SpellFills::read(peer->account.spell_fills[spell]);
    const bool teaches = std::ranges::any_of(brewed, [&](const auto& fill) {
        const auto& [at, kw] = fill;
        return !SpellRecipes::is_figured(spell, fills, at) && !holds(SpellRecipes::known_at(spell, fills, at), kw);
    });
    if (teaches)
        _area.outbox.to_director("spell_recipe", Value::object({{"accountId", peer->account.id},
                                                                {"spellId", spell},
                                                                {"fills", SpellRecipes::wire_of(brewed)}}));
}

void RecipeChoices::_relay_spell_fills(const Value& payload) {
    Peer* peer = _area.channel->peer_of(text_of(payload, "accountId"));
    const std::string& spell = text_of(payload, "spellId");
    if (!peer || spell.empty()) return;
    peer->account.keep_fills(spell, payload["fills"]);
    const auto record = [&](std::string_view key) { return payload[key].is_object() ? payload[key] : Value(); };
    _area.outbox.to_peer(*peer, "spell_update",
                         Value::object({{"spellId", spell}, {"fills", record("fills")}, {"recipe", record("recipe")}}));
}
