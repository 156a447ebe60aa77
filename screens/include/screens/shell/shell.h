// The game, from the first title to the end: it owns what lasts for the whole run, in the order in which it is made.
// Whatever tends screens ends before the layer that they stand on, and that before the player's state, which they read.
#pragma once

#include "app/app.h"
#include "client/session/account_session.h"
#include "client/site/character_pack.h"
#include "core/arguments.h"
#include "screens/front/screen_flow.h"
#include "screens/player_state.h"
#include "screens/shell/area_host.h"
#include "screens/shell/session_binding.h"
#include "screens/shell/title_warmup.h"
#include "screens/shell/world_fetch.h"

class Shell {
public:
    Shell(App& app, const Arguments& arguments);
    ~Shell();
    Shell(const Shell&) = delete;
    Shell& operator=(const Shell&) = delete;

    AreaHost& area() { return _area; }

private:
    void _begin_session(const Arguments& arguments);
    void _frame();
    void _name_window();
    void _follow(AccountSession::SessionState state);
    void _go_back();
    void _quit_in_time();
    void _arm_probe();

    App& _app;
    const ClientSettings _settings;
    Layer& _layer;

    AccountSession _session;
    CharacterPack _people{_session.director};
    WorldFetch _fetch{_people};
    PlayerState _state;
    SessionBinding _binding{_session, _state};
    TitleWarmup _warmup;
    AreaHost _area;
    ScreenFlow _flow;

    double _last_time = 0;
    std::int64_t _started_ms = -1;  // when the player went in
    Lifetime _life;
    TaskOwner _tasks;
};
