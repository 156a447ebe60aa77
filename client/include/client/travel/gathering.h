// The body on a door is drawn into the ball of light before anybody has said that the way is open, and given back out
// of it when it is shut.
#pragma once

#include "client/travel/light_ball.h"
#include "scene/handle.h"

class Gathering {
public:
    static constexpr double GATHER_SEC = 0.3, UNGATHER_SEC = 0.25;
    static constexpr double MAX_HOLD_SEC = 16;  // then the body comes back by itself

    explicit Gathering(LightBall& ball) : _ball(ball) {}

    void gather(Node3D& body);
    void give_back();  // wherever the body stands now
    void drop();       // the body is whole at once
    // A flight takes the ball along. A body that isn't all in it yet vanishes where it stands.
    bool take_off();

    bool holds_body() const { return _state == IN || _state == HELD; }
    bool is_gathered() const { return _state == HELD; }
    void step(double seconds);

    // By how far it is gathered, from 0 to 1.
    static float body_scale(double share);
    static float ball_scale(double share);
    static float ball_height(double share);  // over the feet

private:
    enum State : unsigned char { NONE, IN, HELD, OUT, TAKEN };
    void _draw();
    glm::vec3 _slip_now() const;
    void _end();

    LightBall& _ball;
    State _state = NONE;
    double _share = 0;
    double _held = 0;
    Handle<Node3D> _body;
    glm::vec3 _body_at{0};  // when it was last drawn
    // The ball stays where it is when the body is put elsewhere, and goes there by and by.
    glm::vec3 _slip{0};
    double _slip_at = 1;
};
