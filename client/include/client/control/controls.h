// How the player's touches, keys and stick become moves, and who hears of each.
#pragma once

#include <cstdint>
#include <string_view>

#include <glm/vec2.hpp>

#include "client/client_feature.h"
#include "client/control/approach.h"
#include "client/control/chase_view.h"
#include "client/control/control_mode.h"
#include "client/control/errand.h"
#include "client/control/gestures.h"
#include "client/control/help_out.h"
#include "client/control/outlined.h"
#include "client/control/scripted_moves.h"
#include "client/control/steering.h"
#include "client/control/tap_targets.h"
#include "client/control/tap_walk.h"
#include "client/control/viewpoint.h"
#include "core/lifetime.h"

class ClientMain;
class Screen;
struct ScreenEvent;

class Controls final : public ClientFeature {
public:
    explicit Controls(ClientMain& client);

    void listen_to(Screen& screen);  // once
    void set_mode(const ControlMode& mode);
    const ControlMode& mode() const { return _mode; }

    // Who holds input back, each for itself: nothing new is taken in until nobody does. What was held is let go.
    enum HeldBy : std::uint8_t { OPENING = 1, TALK = 2, COVER = 4, FILM = 8, ARENA = 16, QUESTION = 32, OFFER = 64 };
    void hold_back(HeldBy why, bool on);
    bool is_held_back() const { return _held_by != 0; }

    TapTargets taps;
    Outlined outlined;
    void tap_world(const glm::vec2& at);                 // a tap that the stick let through
    bool tap_lands_on_thing(const glm::vec2& at) const;  // a press there may be one

    void request_jump();
    void let_go();  // of all that is held

    Viewpoint viewpoint;
    ChaseView view;
    Approach approach;
    Errand errand;
    TapWalk tap_walk;
    Gestures gestures;
    Steering steering;
    HelpOut help_out;
    ScriptedMoves script;

    void frame(double seconds);
    void area_forgotten() override;

private:
    void _connect_gestures();
    void _hear(ScreenEvent& event);
    void _hear_key(ScreenEvent& event);
    void _watch(const ScreenEvent& event);
    int _way_of_keys() const;
    void _read_held_keys();
    bool _take_tap(const glm::vec2& at, std::string_view path);
    void _log_dropped_tap(std::string_view which) const;

    ClientMain& _client;
    Screen* _screen = nullptr;
    ControlMode _mode;
    std::uint8_t _held_by = 0;
    glm::vec2 _last_pressed{0};  // on each axis of the screen: the way of the last key
    Lifetime _life;
};
