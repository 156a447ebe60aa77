// Puts talks on the screen: one view from the first word to the last. It brings what the player answers to the area.
#pragma once

#include "core/lifetime.h"
#include "core/signal.h"
#include "core/value.h"
#include "scene/handle.h"
#include "screens/shell/hud_gate.h"
#include "screens/talk/dialogue_view.h"

class ClientMain;
class PlayerState;

class TalkHost {
public:
    TalkHost(ClientMain& client, const PlayerState& state, Control& over, HudGate& gate);
    ~TalkHost();

    Signal<bool> open_changed;  // whatever else lies over the world makes room

private:
    void _open();
    void _close();

    ClientMain& _client;
    const PlayerState& _state;
    Control& _over;
    HudGate& _gate;
    HudGate::Hold _hides_hud;
    Handle<DialogueView> _view;
    Lifetime _life;
};
