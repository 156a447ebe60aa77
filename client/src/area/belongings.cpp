/*
 * Passes on changes of the inventory as they are told and keeps the set of unlocked keys.
 */
#include "client/area/belongings.h"

#include "client/client_main.h"

Belongings::Belongings(ClientMain& client) {
    client.game.messages.on("inventory_update", [this](const Value& payload) {
        inventory_item_updated(int_of<int>(payload, "kw"), int_of<int>(payload, "quantity"), flag_of(payload, "first"));
    });
    client.game.messages.on("unlock_update", [this](const Value& payload) {
        const std::string& key = text_of(payload, "key");
        if (key.empty()) return;
        _unlocks.insert(key);
        unlock_granted(key);
    });
}

// The list replaces the whole set, so a key missing from it is gone, whereas unlock_update only
// adds one.
void Belongings::take_unlocks(const Value& keys) {
    _unlocks.clear();
    for (const Value& key : keys.items()) _unlocks.insert(key.as_text());
    unlocks_loaded(keys);
}
