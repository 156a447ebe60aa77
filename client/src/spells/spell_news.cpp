#include "client/spells/spell_news.h"

#include "client/area/ground_items.h"
#include "client/client_main.h"

SpellNews::SpellNews(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("spell_update", [this](const Value& payload) { _handle_spell_update(payload); });
    messages.on("cast_result", [this](const Value& payload) {
        cast_resolved(flag_of(payload, "ok"), text_of(payload, "spellId"), text_of(payload, "reason"),
                      text_of(payload, "message"));
    });
    messages.on("spell_cast", [this](const Value& payload) { battle_spell_cast(payload); });
    messages.on("spell_landed", [this](const Value& payload) { battle_spell_landed(payload); });
}

// The fills come first, so that a card of the new spell shows them.
void SpellNews::_handle_spell_update(const Value& payload) {
    const std::string& spell = text_of(payload, "spellId");
    if (payload.has("fills")) spell_fills_updated(spell, payload["fills"], payload["recipe"]);
    if (!payload.has("first")) return;
    _client.ground_items->drop_scroll(spell);  // it lies there for those who don't know it
    if (text_of(payload, "source") == "cauldron") brewed_spell_added(spell);
    spell_slotted(spell, int_of<int>(payload, "slot", -2));
    spell_learned(spell, flag_of(payload, "first"));
}
