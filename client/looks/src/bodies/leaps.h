// How small creatures get about and pass their time: one leap for each move, a hop in place now and then, and a croak.
#pragma once

#include "core/random.h"
#include "scene/space.h"

namespace Leap {

inline constexpr float HEIGHT = 0.3f;  // over one cell

float arc(float share);        // from 0 over 1 to 0
float height_for(float span);  // of a leap so long, in the world
}  // namespace Leap

class Leaps {
public:
    explicit Leaps(Random& chance) : _chance(chance) {}

    void aim(float gap);  // at a new place so far away; in the air the leap is stretched to it
    void forget() { _span = _done = 0; }
    void leap_on();  // one cell more, when the last leap is done: whoever rides it goes on

    void step(float seconds, bool moves, float moved, bool may_hop);

    bool has_landed() const { return _rise <= 0 && _pitch == 0 && _landed < 0; }
    float rise() const { return _rise; }
    float pitch() const { return _pitch; }  // 1: its nose is up, −1: down
    glm::vec3 squash() const;               // as it lands
    void pose(float share);                 // for a still

private:
    Random& _chance;
    float _span = 0, _done = 0;
    float _rise = 0, _pitch = 0;
    float _landed = -1;            // seconds since it touched down; below 0: it is over
    float _hop = -1, _hop_in = 3;  // the hop in place, and the wait for the next one
};

class Croaks {
public:
    static constexpr float RISE = 0.25f, HOLD = 0.15f, FALL = 0.35f, SECONDS = RISE + HOLD + FALL;
    static float envelope(float seconds);  // from 0 over 1 to 0

    explicit Croaks(Random& chance);
    void start();
    void step(float seconds, bool in_the_air);
    bool sounds() const { return _at >= 0; }
    float swell() const { return _swell; }
    void pose(float seconds);

private:
    Random& _chance;
    float _at = -1, _in = 0, _swell = 0;
};
