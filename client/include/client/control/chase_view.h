// The player's own view: from behind the body, turned, tilted and zoomed as the player asks.
#pragma once

#include <cstdint>
#include <optional>

#include <glm/vec2.hpp>

#include "client/control/camera_pose.h"
#include "client/control/octants.h"
#include "client/control/overlook.h"
#include "core/lifetime.h"

class ClientMain;
class Viewpoint;
struct ControlMode;

class ChaseView {
public:
    ChaseView(ClientMain& client, const ControlMode& mode, Viewpoint& viewpoint);

    bool is_dragged = false;   // right now
    double yaw() const;        // as it was asked for: the stick and the keys go by it
    double drawn_yaw() const;  // what the screen shows: taps go by it
    float zoom() const { return _zoom; }
    float tilt() const { return static_cast<float>(_tilt); }
    glm::vec3 offset() const;  // of the camera from what it looks at

    void turn_by(const glm::vec2& drag);  // not while somebody else has the camera
    void zoom_by(float factor);           // above 1 it goes farther away; not over a cauldron
    void face_north();                    // at once

    void frame(double seconds);  // turns on by itself, after the walk or back to the north

private:
    std::optional<CameraPose> _pose();

    ClientMain& _client;
    const ControlMode& _mode;
    const Viewpoint& _viewpoint;
    Overlook _overlook;
    float _zoom = 1;
    double _yaw = 0;
    double _tilt = 0;
    double _yaw_rate = 0;
    int _travel = Octants::NONE;  // the way of the last step
    std::int64_t _travel_ms = 0;
    std::int64_t _turned_ms = 0;  // when a drag last turned it; 0: never
    Lifetime _life;
};
