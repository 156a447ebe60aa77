/*
 * Moves a body in ways that its clips don't: up out of a hole, flopping on its side, turning to
 * strike, paling for a moment. Emergence, Blow and Stride count the seconds that their owner
 * passes in, while flop and Pallor run by themselves on a tween and a timer of the body.
 */
#include "client/rigged/odd_moves.h"

#include <algorithm>

#include "scene/tween.h"

namespace {

constexpr float ROLL = 1.57f, ROLL_BACK = 0.35f;
constexpr double UP_SECONDS = 0.16, REST_SECONDS = 0.45;

}  // namespace

void Emergence::begin(const glm::vec3& from) {
    _passed = 0;
    _from = from;
}

float Emergence::step(glm::vec3& position, const glm::vec3& to, double seconds) {
    _passed = std::min(_passed + seconds, SECONDS);
    // Quick at first and slow at the end: after half the time 0.25 of the depth is left and three
    // quarters of the way are done.
    const auto left = static_cast<float>(1 - _passed / SECONDS), deep = left * left;
    position = _from + (to - _from) * (1 - deep);
    return deep;
}

float Emergence::step(BodyMover& mover, double seconds) {
    const glm::vec3 way = mover.target - _from;
    if (glm::length(way) > 0.01f) mover.turn_toward(yaw_toward(way.x, way.z), seconds);
    return step(mover.position, mover.target, seconds);
}

void flop(Node3D& body, bool on, float size, const Flopping& how) {
    const std::shared_ptr<Tween> flops = body.tween("flop");
    body.set_turn({0, 0, on ? ROLL : 0});
    body.set_position(on ? how.lies_at * size : glm::vec3(0));
    if (!on) return;
    const float lift = how.lies_at.y * size;
    const auto height = Drive::position(body, Drive::Axis::Y), roll = Drive::turn(body, Drive::Axis::Z);
    // One round takes 0.77 seconds: 0.16 up while it rolls back to 1.22, 0.16 down again, and 0.45
    // at rest.
    flops->to(height, lift + how.hop, UP_SECONDS, Curve::SINE_OUT)
        .to(roll, ROLL - ROLL_BACK, UP_SECONDS)
        .then()
        .to(height, lift, UP_SECONDS, Curve::QUAD_IN)
        .to(roll, ROLL, UP_SECONDS)
        .then()
        .to(height, lift, REST_SECONDS)
        .loop();
}

void Blow::begin(double seconds, const glm::vec3& toward) {
    _whole = _left = seconds;
    _yaw.reset();
    if (glm::dot(toward, toward) > 1e-4f) _yaw = yaw_toward(toward.x, toward.z);
}

void Pallor::begin(Node& body, std::int64_t ms, const std::function<void(bool)>& paint) {
    // The timer is made once and keeps the paint of the first call; later calls only start it
    // again.
    if (!_ends) _ends = body.timer([paint] { paint(false); });
    paint(true);
    _ends->start(static_cast<double>(ms) / 1000);
}

bool Stride::goes_on(bool moves, double seconds) {
    // Time spent standing adds up until it moves again, so a short halt between two cells doesn't
    // break off the walk.
    _stood = moves ? 0 : _stood + seconds;
    return _stood < STOPS_AFTER;
}
