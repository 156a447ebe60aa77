// What bodies of every sort do besides walking: they crawl out of the ground, flop about on dry land, strike, pale when
// they are struck, and wait for news of their next step.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "client/bodies/body_mover.h"
#include "scene/node_3d.h"

class Timer;

// Out of the ground at one place, and up to the body's own.
class Emergence {
public:
    static constexpr float DEPTH = 1.6f;        // in which a grown person begins
    static constexpr double UP_AT_ONCE = 0.15;  // seconds, for who dies on the way

    void begin(const glm::vec3& from);
    void end() { _passed = SECONDS; }
    bool lasts() const { return _passed < SECONDS; }
    // Both give the share of the body that is still in the ground.
    float step(glm::vec3& position, const glm::vec3& to, double seconds);
    float step(BodyMover& mover, double seconds);  // which looks where it goes

private:
    static constexpr double SECONDS = 1.5;

    double _passed = SECONDS;
    glm::vec3 _from{0};
};

// On its side, in leaps, until it is told to stop.
struct Flopping {
    glm::vec3 lies_at{0.32f, 0.18f, 0};
    float hop = 0.2f;
};
void flop(Node3D& body, bool on, float size, const Flopping& how = {});

// It turns the body the way that it goes.
class Blow {
public:
    void begin(double seconds, const glm::vec3& toward);  // no way: straight ahead
    void end() { _left = 0; }
    void pass(double seconds) { _left -= seconds; }
    bool lasts() const { return _left > 0; }
    float share() const { return static_cast<float>(1 - _left / _whole); }  // of it that has passed
    std::optional<float> yaw() const { return lasts() ? _yaw : std::nullopt; }

private:
    double _whole = 1, _left = 0;
    std::optional<float> _yaw;
};

// Of who is struck, for a moment.
class Pallor {
public:
    void begin(Node& body, std::int64_t ms, const std::function<void(bool pale)>& paint);

private:
    std::shared_ptr<Timer> _ends;
};

// News of others come unevenly: a stop that is over at once is none, and their legs wait for the next step.
class Stride {
public:
    bool goes_on(bool moves, double seconds);

private:
    static constexpr double STOPS_AFTER = 0.2;

    double _stood = STOPS_AFTER;
};
