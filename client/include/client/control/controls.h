// How the player's touches, keys and stick become moves, and who hears of each.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/client_feature.h"
#include "client/control/approach.h"
#include "client/control/chase_view.h"
#include "client/control/gestures.h"
#include "client/control/scripted_moves.h"
#include "client/control/steering.h"
#include "client/control/tap_walk.h"
#include "core/lifetime.h"

class ClientMain;
class Screen;
struct ScreenEvent;

class Controls final : public ClientFeature {
public:
    explicit Controls(ClientMain& client);

    void listen_to(Screen& screen);  // once
    void set_mode(std::string_view mode);
    const std::string& mode() const { return _mode; }
    static bool uses_stick(std::string_view mode);

    // What stands in the world and answers a tap, in the order in which it is asked.
    struct TapTarget {
        std::function<bool(const glm::vec2&)> is_under;
        std::function<bool(const glm::vec2&)> take;  // whether it did
    };
    std::vector<TapTarget> tap_targets;
    bool is_thing_under(const glm::vec2& at) const;
    void tap_world(const glm::vec2& at);  // a tap that the stick let through

    void request_jump();
    void let_go();  // of all that is held: the window lost the focus, a talk begins

    // While anybody holds it back, nothing new is taken in.
    bool is_held_back = false;

    ChaseView view;
    Approach approach;
    TapWalk tap_walk;
    Gestures gestures;
    Steering steering;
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

    ClientMain& _client;
    Screen* _screen = nullptr;
    std::string _mode;
    Lifetime _life;
};
