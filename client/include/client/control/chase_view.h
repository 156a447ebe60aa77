// The camera behind the player: it follows the body, and turns, tilts and zooms as the player asks.
#pragma once

#include <cstdint>
#include <optional>

#include <glm/vec2.hpp>

#include "client/control/octants.h"
#include "rules/world/cell.h"

class ClientMain;

class ChaseView {
public:
    explicit ChaseView(ClientMain& client);

    bool turns = false;                              // whether the player may turn it
    bool is_held = false;                            // a drag turns it right now
    double yaw() const { return turns ? _yaw : 0; }  // as it was asked for: the stick and the keys go by it
    double drawn_yaw() const;                        // what the screen shows: taps go by it
    float zoom() const { return _zoom; }
    float tilt() const { return static_cast<float>(_tilt); }

    void turn_by(const glm::vec2& drag);
    void zoom_by(float factor);  // above 1 it goes farther away
    void face_north();           // at once
    void recentre();             // behind the body, without a way there

    // The grid's point under a point of the screen, on the plane where the body stands.
    std::optional<glm::vec2> point_under(const glm::vec2& at) const;
    // The cell that is drawn there, high or low.
    std::optional<Cell> ground_under(const glm::vec2& at) const;

    void frame(double seconds);

private:
    void _swing(double seconds);

    ClientMain& _client;
    float _zoom = 1;
    double _yaw = 0;
    double _tilt = 0;
    double _yaw_rate = 0;
    int _travel = Octants::NONE;  // the way of the last step
    std::int64_t _travel_ms = 0;
    std::int64_t _turned_ms = 0;  // when a drag last turned it; 0: never
};
