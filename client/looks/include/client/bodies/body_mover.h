// How a person gets about: it glides after its target, turns to where it goes, jumps and swims. Plain numbers, which
// every sort of body draws in its own way.
#pragma once

#include <cstdint>
#include <optional>

#include "client/bodies/body_numbers.h"
#include "client/swim_look.h"
#include "scene/space.h"

class BodyMover {
public:
    explicit BodyMover(const BodyNumbers& numbers) : _numbers(numbers) {}

    // As others set it, at any time.
    float speed = Bodies::MOVE_SPEED;  // cells a second
    float status_pace = 1;
    bool running = false;
    bool wades = false;      // the water doesn't slow it
    bool treadmill = false;  // its legs go, and it stays
    bool follows = false;    // news of a body elsewhere: it keeps an even pace a little behind them

    glm::vec3 position{0};
    glm::vec3 target{0};
    float yaw = 0;                    // 0 looks toward +z
    std::optional<float> faces = {};  // while it stands; without, it goes on looking to where it went

    void snap() { position = target; }

    void jump();                     // from where it is to its target
    void play_jump(double seconds);  // on the spot, for the limbs alone
    bool in_flight() const;
    float jump_share() const { return _jump_share; }  // as of the last step; below 0 without a jump
    float jump_rise() const;                          // of the model over the feet
    void end_jump() { _jump_at_ms = -1, _jump_share = -1; }

    // Whether that is a change. What the body looks like in between, `swim_share` tells.
    bool set_swimming(bool on, float surface, SwimLook::Way way);
    bool swimming() const { return _swimming; }
    float surface() const { return _surface; }        // of the water, above the feet
    float swim_share() const { return _swim_share; }  // from 0, dry, to 1, all in
    float swim_arc() const { return _swim_arc; }      // the height that it climbs on its way out
    void end_swim_pose() { _swim_share = 0; }         // it goes in again from the beginning

    void slide(double seconds);  // to its target: whoever falls on the way comes to lie there
    void step(double seconds);
    bool moved() const { return _moved; }                                         // in the last step
    bool walking() const { return _moved || treadmill; }                          // as its legs see it
    void turn_toward(float to, double seconds, float rate = Bodies::TURN_SPEED);  // by the shorter way

private:
    void _fly(double seconds);
    void _walk(const glm::vec3& way, float distance, double seconds);

    const BodyNumbers& _numbers;
    bool _moved = false;
    float _behind = 0;  // in cells, on the average of the last moments

    std::int64_t _jump_at_ms = -1;
    double _jump_seconds = 0;
    bool _jump_lifts = false;
    float _jump_share = -1;
    glm::vec3 _jump_from{0}, _jump_to{0};

    bool _swimming = false;
    float _surface = 0.25f;
    float _swim_share = 0;
    float _swim_arc = 0;
};
