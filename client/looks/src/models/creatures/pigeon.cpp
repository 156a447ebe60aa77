#include "pigeon.h"

#include <algorithm>
#include <cmath>

#include "../objects/pigeon_roost.h"
#include "core/numbers.h"
#include "scene/scene.h"

namespace {

constexpr float SCALE = 2.2f;
constexpr float FLY_LO = 2.5f, FLY_HI = 3.4f, FLY_Y = (FLY_LO + FLY_HI) / 2;
constexpr float SETTLE_SEC = 0.8f, CLIMB = 2.2f, ROOST_NEAR = 1.8f, TURN_SPEED = 6;
constexpr float SINKS = 0.4f;  // in a second
constexpr float FLUTTER_Y = 0.12f, FLUTTER_SEC = 0.15f, SIT_HEIGHT = 0.55f;
constexpr float BLEND = 0.25f, FLY_BEAT = 1.4f;
constexpr float AT_PERCH = 0.02f, STILL = 0.001f;
constexpr std::string_view FLY = "Fly", SIT = "Sit";

float yaw_in_world(const Node3D& node) {
    const glm::vec3 ahead(node.world_transform()[2]);
    return yaw_toward(ahead.x, ahead.z);
}

}  // namespace

Pigeon::Pigeon(ModelFile file, const Colour& coat) : Animal(std::move(file), coat), _flies_at(FLY_Y) {
    _body.set_scale(SCALE);
    _body.set_position({0, FLY_Y, 0});
    _play_from_anywhere(SIT);
    set_stepping(true);
}

void Pigeon::on_enter() {
    if (!_holds_still()) return;
    _body.set_position({0, 0, 0});
    _pose(-65);
}

float Pigeon::height() const { return _held_at ? *_held_at + SIT_HEIGHT : FLY_HI + 0.4f; }

void Pigeon::set_aloft(float height) {
    const bool is_first = !_held_at;
    _held_at = std::max(height, 0.0f);
    _perch.reset();
    _is_new = false;
    _body.set_yaw(0);
    if (is_first) _body.set_position({0, *_held_at, 0});
}

void Pigeon::on_step(double frame) {
    const auto seconds = static_cast<float>(frame);
    const bool moved = glm::length(_moved()) > STILL;
    _rests = moved ? 0 : _rests + seconds;
    if (_held_at) return _hover(seconds);

    if (moved) {
        if (_perch) _flies_at = static_cast<float>(_chance().real(FLY_LO, FLY_HI));
        _perch.reset();
    } else if (!_perch && (_is_new || _rests >= SETTLE_SEC)) {
        _settle();
    }
    _is_new = false;

    // Until it knows where to sit it sinks a little: nothing hangs still in the air.
    const glm::vec3 place = _perch ? to_own(_perch->at) : glm::vec3(0, _flies_at - SINKS * _rests, 0);
    _go_to(place, seconds);
    _show(_perch && glm::distance(_body.position(), place) < AT_PERCH);
    _turn_to(_perch ? _perch->yaw - yaw_in_world(*this) : 0, TURN_SPEED * seconds);
}

// Whoever comes into sight beside a roost sits there already.
void Pigeon::_settle() {
    const glm::vec3 own = world_position();
    float nearest = ROOST_NEAR;
    for (Node* const node : scene()->group(Roost::GROUP)) {
        const auto* const roost = node->offers<ModelParts::Perches>();
        if (!roost) continue;
        const glm::vec3 way = dynamic_cast<const Node3D&>(*node).world_position() - own;
        if (std::hypot(way.x, way.z) > nearest) continue;
        nearest = std::hypot(way.x, way.z);
        const glm::vec3 at = roost->perch_for(own, static_cast<std::int64_t>(parent()->id()));
        _perch = Perch{at, roost->outward_yaw(at), true};
    }
    if (_perch && _is_new) _body.set_position(to_own(_perch->at));
    if (!_perch && !_is_new) _perch = Perch{own, yaw_in_world(*this)};
}

void Pigeon::_hover(float seconds) {
    const bool on_wing = *_held_at > 2 * FLUTTER_Y, sits = !on_wing && _rests >= FLUTTER_SEC;
    const float up = on_wing ? *_held_at : sits ? 0 : FLUTTER_Y;
    _body.set_position({0, Numbers::toward(_body.position().y, up, CLIMB * seconds), 0});
    _show(sits);
}

void Pigeon::_go_to(const glm::vec3& place, float seconds) {
    const glm::vec3 way = place - _body.position();
    const float far = glm::length(way), step = CLIMB * seconds;
    _body.set_position(far <= step ? place : _body.position() + way * (step / far));
}

void Pigeon::_turn_to(float yaw, float share) {
    const float around = std::remainder(yaw - _body.turn().y, 2 * PI);
    _body.set_yaw(_body.turn().y + around * std::min(share, 1.0f));
}

void Pigeon::_show(bool sits) {
    _play(sits ? SIT : FLY, BLEND, sits ? 1 : FLY_BEAT);
    // On a ledge its shadow would lie on the ground below it.
    if (auto* const shadow = parent()->child<Node3D>("shadow"))
        shadow->set_visible(!sits || !_perch || !_perch->on_roost);
}
