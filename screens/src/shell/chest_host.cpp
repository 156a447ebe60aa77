#include "screens/shell/chest_host.h"

#include "client/client_main.h"
#include "client/control/covers.h"
#include "client/things/chests.h"
#include "client/things/handling.h"
#include "screens/player_state.h"

ChestHost::ChestHost(ClientMain& client, PlayerState& state, Control& over)
    : _client(client), _state(state), _over(over) {
    using Piles = ChestPanel::Piles;
    Chests& chests = *client.chests;
    chests.chest_opened.connect(_life, [this](const EntityId& chest, const Piles& items, const Piles& bag) {
        if (!bag.empty()) _state.set_inventory(bag);
        _open(chest, items);
    });
    chests.chest_contents_changed.connect(_life, [this](const EntityId& chest, const Piles& items) {
        if (ChestPanel* const panel = _panel_of(chest)) panel->set_items(items);
    });
    chests.chest_moved.connect(_life, [this](const EntityId& chest, bool ok, int kw, int in_bag, const Piles& items) {
        if (ChestPanel* const panel = _panel_of(chest)) return panel->apply_move(ok, kw, in_bag, items);
        if (ok && in_bag >= 0) _state.set_inventory_one(kw, in_bag);  // the player has shut it meanwhile
    });
    chests.chest_closed.connect(_life, [this](const EntityId& chest) {
        if (_panel_of(chest)) _close();
    });
}

ChestPanel* ChestHost::_panel_of(const EntityId& chest) const {
    return _panel && _panel->entity_id == chest ? _panel.get() : nullptr;
}

void ChestHost::_open(const EntityId& chest, const ChestPanel::Piles& items) {
    _close();
    const auto shut = [this] {
        _close();
        _client.chests->close_chest();
    };
    if (!_client.covers->open(Covers::CHEST, shut)) return _client.chests->close_chest();
    _client.handling->dismiss_carryable();
    ChestPanel& panel = _over.make<ChestPanel>(_state, chest, items);
    _panel = panel;
    panel.closed.connect(_life, shut);
    panel.move_requested.connect(_life, [this, chest](int kw, int count, const std::string& to) {
        _client.chests->chest_move(chest, kw, count, to);
    });
}

void ChestHost::_close() {
    if (!_panel) return;
    _panel->free_later();
    _panel = nullptr;
    _client.covers->closed(Covers::CHEST);
}
