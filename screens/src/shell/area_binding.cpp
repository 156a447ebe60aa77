#include "screens/shell/area_binding.h"

#include <utility>

#include "client/area/belongings.h"
#include "client/area/deaths.h"
#include "client/area/local_body.h"
#include "client/area/quest_news.h"
#include "client/client_main.h"
#include "client/session/account_data.h"
#include "client/session/account_session.h"
#include "client/spells/spell_news.h"
#include "client/things/own_land.h"
#include "screens/player_state.h"
#include "screens/shell/quest_feed.h"
#include "screens/shell/reveals.h"

AreaBinding::AreaBinding(ClientMain& client, PlayerState& state, Reveals& reveals, QuestFeed& quests)
    : _state(state), _reveals(reveals) {
    Belongings& belongings = *client.belongings;
    belongings.inventory_item_updated.connect(_life, [this](int kw, int quantity, bool first) {
        const int before = _state.inventory_count(kw);
        _state.set_inventory_one(kw, quantity);
        if (first || quantity >= before) _reveals.gather(kw, first, quantity == before);
    });
    belongings.unlocks_loaded.connect(_life, [this](const Value& keys) { _state.set_account_unlocks(keys); });
    belongings.unlock_granted.connect(_life, [this](const std::string& key) { _state.unlock(key); });

    client.body->local_health_changed.connect(_life, [this](int now, int most) { _state.set_health(now, most); });
    client.deaths->local_hurt.connect(_life, [this](bool) { _reveals.was_hurt(); });
    client.body->gait.stamina_changed.connect(_life, [this](double share) { _state.set_stamina(share); });
    client.quests->quest_changed.connect(_life, [&quests](const std::string& quest, const std::string& now,
                                                          bool is_new) { quests.quest_changed(quest, now, is_new); });
    client.quests->main_quest_changed.connect(_life,
                                              [&quests](const Value& record) { quests.main_quest_changed(record); });
    // What the last area had to tell can have missed its player, at a door or on a lost link.
    client.events.arrived.connect(_life, [this, &client] {
        _tasks.start(client.session.data->get_quests());
        _tasks.start(client.session.data->get_inventory());
        _tasks.start(client.session.data->get_spells());
    });

    client.own_land->own_land_changed.connect(_life, [this](bool on) { _state.set_free_casting(on); });
    _hear_spells(client);
}

void AreaBinding::_hear_spells(ClientMain& client) {
    SpellNews& spells = *client.spells;
    spells.cast_resolved.connect(_life, [this](bool ok, const std::string&, const std::string&, const std::string&) {
        if (ok) _reveals.has_cast();
    });
    spells.spell_fills_updated.connect(_life, [this](const std::string& spell, const Value& fills, const Value&) {
        _state.set_spell_fills(spell, SpellFills::read(fills));
    });
    spells.brewed_spell_added.connect(_life, [this](const std::string& spell) {
        _state.mark_brewed(spell);
        _kept = spell;
    });
    spells.spell_slotted.connect(_life, [this](const std::string& spell, int slot) {
        const bool is_new = !_state.has_spell(spell);
        _state.learn_spell(spell, slot);
        if (is_new && SpellBarRules::needs_word(_state.bar_touched(), slot)) found_no_slot(spell);
    });
    spells.spell_learned.connect(_life, [this](const std::string& spell, bool first) {
        _state.add_spell(spell);
        if (std::exchange(_kept, "") == spell)
            _reveals.kept(spell);
        else if (first)
            _reveals.learned(spell);
    });
    _state.spell_fill_requested.connect(_life, [&client](const std::string& spell, int at, int kw) {
        client.game.send("set_spell_fill", Value::object({{"spellId", spell}, {"at", at}, {"kw", kw}}));
    });
}
