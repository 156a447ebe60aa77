// Joins the HUD to the area that it lies over: the thumbs to the player's controls, and what the area tells to whatever
// shows it. Where two hear one thing, they do so in the order written here.
#pragma once

#include <functional>
#include <string>

#include "core/lifetime.h"
#include "core/task.h"
#include "scene/handle.h"

class ClientMain;
class Control;
class Hud;
class PlayerState;
struct Cell;

class HudBinding {
public:
    HudBinding(ClientMain& client, const PlayerState& state, Hud& hud);
    ~HudBinding();

    void learned(const std::string& spell);  // which may be what helps here

private:
    void _join_thumbs();
    void _join_hands();
    void _join_news();
    void _tell_death(std::string place, bool in_lava, bool left_things);
    Task<> _brighten();
    void _join_readouts();
    void _join_tag();
    void _ask_to_leave_tag(const std::string& where_to, const Cell& door);
    // Whether to do so, or to stay.
    void _ask(const std::string& words, const char* yes, const std::function<void(bool)>& answered);
    void _forget_question();
    void _join_casts();
    void _show_hint(const std::string& spell);
    void _show_jump();
    void _refuse_cast(const std::string& spell, const std::string& reason, const std::string& message);

    ClientMain& _client;
    const PlayerState& _state;
    Hud& _hud;
    Handle<Control> _question;
    std::string _said_of_round;
    bool _is_sent_home = false;  // and will read why
    Lifetime _life;
    TaskOwner _tasks;
};
