// What the player can unfold over an area at any time: the quests and the world map. One of each, and both go with the
// area.
#pragma once

#include <string>

#include "core/lifetime.h"
#include "core/task.h"
#include "screens/map/world_map_screen.h"
#include "screens/quests/quests_panel.h"

class ClientMain;

class PaperHost {
public:
    PaperHost(ClientMain& client, PlayerState& state, Control& over);
    ~PaperHost() { close(); }

    void open_quests(const std::string& only = {});  // one of them, or the list
    void open_map();
    void close();

private:
    void _hold_back();

    ClientMain& _client;
    PlayerState& _state;
    Control& _over;
    Handle<QuestsPanel> _quests;
    Handle<WorldMapScreen> _map;
    Lifetime _life;
    TaskOwner _questions;
};
