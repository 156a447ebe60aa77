#include "client/rigged/odd_moves.h"

#include <algorithm>

#include "scene/tween.h"

namespace {

constexpr float DEPTH = 1.6f;

constexpr float ROLL = 1.57f, ROLL_BACK = 0.35f, HOP = 0.2f;
constexpr glm::vec3 ON_ITS_SIDE{0.32f, 0.18f, 0};
constexpr double UP_SECONDS = 0.16, REST_SECONDS = 0.45;

}  // namespace

void Emergence::begin(BodyMover& mover) {
    _passed = 0;
    _from = mover.position;
}

float Emergence::step(BodyMover& mover, double seconds) {
    _passed = std::min(_passed + seconds, SECONDS);
    const auto left = static_cast<float>(1 - _passed / SECONDS), deep = left * left;
    const glm::vec3 way = mover.target - _from;
    mover.position = _from + way * (1 - deep);
    if (glm::length(way) > 0.01f) mover.turn_toward(yaw_toward(way.x, way.z), seconds);
    return DEPTH * deep;
}

void flop(Node3D& body, bool on, float size) {
    const std::shared_ptr<Tween> flops = body.tween("flop");
    body.set_turn({0, 0, on ? ROLL : 0});
    body.set_position(on ? ON_ITS_SIDE * size : glm::vec3(0));
    if (!on) return;
    const float lift = ON_ITS_SIDE.y * size;
    const auto height = Drive::position(body, Drive::Axis::Y), roll = Drive::turn(body, Drive::Axis::Z);
    flops->to(height, lift + HOP, UP_SECONDS, Curve::SINE_OUT)
        .to(roll, ROLL - ROLL_BACK, UP_SECONDS)
        .then()
        .to(height, lift, UP_SECONDS, Curve::QUAD_IN)
        .to(roll, ROLL, UP_SECONDS)
        .then()
        .to(height, lift, REST_SECONDS)
        .loop();
}
