// The panel of the chest that the player looks into, from the area's word that it is open to its end.
#pragma once

#include "core/lifetime.h"
#include "scene/handle.h"
#include "screens/panels/chest_panel.h"

class ClientMain;

class ChestHost {
public:
    ChestHost(ClientMain& client, PlayerState& state, Control& over);
    ~ChestHost() { _close(); }

private:
    void _open(const EntityId& chest, const ChestPanel::Piles& items);
    void _close();
    ChestPanel* _panel_of(const EntityId& chest) const;

    ClientMain& _client;
    PlayerState& _state;
    Control& _over;
    Handle<ChestPanel> _panel;
    Lifetime _life;
};
