// Puts talks on the screen: one view from the first word to the last. It brings what the player answers to the area.
#pragma once

#include "core/lifetime.h"
#include "core/value.h"
#include "scene/handle.h"
#include "screens/shell/hud_gate.h"
#include "screens/shell/news_gate.h"
#include "screens/talk/dialogue_view.h"

class ClientMain;
class PlayerState;

class TalkHost {
public:
    TalkHost(ClientMain& client, const PlayerState& state, Control& over, HudGate& gate, NewsGate& news);
    ~TalkHost();

private:
    void _open();
    void _close();

    ClientMain& _client;
    const PlayerState& _state;
    Control& _over;
    HudGate& _gate;
    NewsGate& _news;
    Hold _hides_hud, _is_quiet;
    Handle<DialogueView> _view;
    Lifetime _life;
};
