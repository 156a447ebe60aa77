// After Start the player is a ball of light over an empty sky, until the area stands below it. Then the ball comes down
// and bursts into the body.
#pragma once

#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

#include "client/client_feature.h"
#include "client/opening/opening_script.h"
#include "core/lifetime.h"

class ClientMain;

class Opening final : public ClientFeature {
public:
    explicit Opening(ClientMain& client);

    // Before the area is joined. Without it, the player simply stands there.
    void begin();

    // The player's things over the world are wanted now.
    Signal<> hud_wanted;

    // While a film plays, the ball waits for its end.
    void hold_descent() { _held = true; }
    void release_descent() { _held = false; }
    bool opening_running() const { return _held || !_script.shows().input; }
    bool quiet_for_film() const;  // nor is the player on the way to another area

    // When each step of the way was first taken, in the clock's milliseconds. The log tells them at the end.
    std::vector<std::pair<std::string_view, std::int64_t>> opening_marks;
    void mark(std::string_view step);  // a name that stays; nothing once the player is there

    void place_over_arrival();  // whose ground begins to be built
    void frame(double seconds);
    void area_forgotten() override { _script.call_off(); }
    bool hides_world() const override { return _script.holding(); }

private:
    bool _world_is_ready() const;
    void _enter(OpeningScript::Phase phase);
    void _land();
    void _tell_marks() const;
    void _show() const;

    ClientMain& _client;
    OpeningScript _script;
    std::int64_t _began_ms = 0;
    bool _held = false;
    bool _beats = false;
    glm::vec3 _feet{0};  // where the body stands, or has stood last
    Lifetime _life;
};
