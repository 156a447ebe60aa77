// What the player can unfold over an area at any time: the quests and the world map. One of each, and both go with the
// area.
#pragma once

#include <string>

#include "client/control/covers.h"
#include "core/lifetime.h"
#include "core/task.h"
#include "screens/map/world_map_screen.h"
#include "screens/quests/quests_panel.h"

class ClientMain;

class PaperHost {
public:
    PaperHost(ClientMain& client, PlayerState& state, Control& over);
    ~PaperHost();

    void open_quests(const std::string& only = {});  // one of them, or the list
    void open_map();

private:
    template <class Paper>
    void _close(Handle<Paper>& paper, Covers::Who which);

    ClientMain& _client;
    PlayerState& _state;
    Control& _over;
    Handle<QuestsPanel> _quests;
    Handle<WorldMapScreen> _map;
    Lifetime _life;
    TaskOwner _questions;
};
