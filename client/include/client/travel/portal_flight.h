// One flight of the light ball. Every place follows from the time, so it can be posed at any moment.
#pragma once

#include "client/travel/flight_path.h"

class PortalFlight {
public:
    enum class State : unsigned char { IDLE, OUTBOUND, INBOUND, BURST };

    void begin(const glm::vec3& from, FlightAim aim);
    void arrive_at(const glm::vec3& feet);  // the next area stands, and that is where
    void turn_back(const glm::vec3& feet);  // the door has shut
    void shift(const glm::vec3& by);        // with the world around it
    void end() { _state = State::IDLE; }

    void seek(double elapsed);
    void step(double seconds) { seek(_elapsed + seconds); }

    State state() const { return _state; }
    bool is_flying() const { return _state != State::IDLE; }
    bool awaits_arrival() const { return _state == State::OUTBOUND; }
    bool is_circling() const;
    double elapsed() const { return _elapsed; }
    const glm::vec3& ball() const { return _ball; }
    double burst_share() const;
    const FlightAim& aim() const { return _aim; }

private:
    struct Leg {
        glm::vec3 from{0}, to{0};
        float rise = 0;
        double start = 0, seconds = 1;
        glm::vec3 nudge{0};  // how far beside its end the landing is, and when it was heard of
        double nudge_from = 1;
    };
    glm::vec3 _place() const;
    void _go_down(const glm::vec3& to, float rise, double seconds);

    State _state = State::IDLE;
    double _elapsed = 0;
    double _burst_at = 0;
    FlightAim _aim;
    Leg _leg;
    glm::vec3 _ball{0};
};
