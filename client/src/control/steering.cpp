#include "client/control/steering.h"

#include <cmath>
#include <glm/glm.hpp>
#include <utility>

#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/camera_follow.h"
#include "client/control/chase_view.h"
#include "client/control/control_mode.h"
#include "client/travel/travel.h"
#include "client/units.h"

namespace {

constexpr float DEAD_ZONE_PX = 28;  // a finger this close to the body shows no way

}  // namespace

void Steering::press_keys(int octant) {
    _through_door.reset();
    _pressed = octant;
    _waited = BLOCKED_SEC;
}

void Steering::push_stick(const glm::vec2& offset) {
    if (!_mode.turns) return;
    _stick = offset;
    _aim_stick();
}

void Steering::hold_stick(Way way) {
    if (!_mode.turns) _stick_way = Octants::octant_of(way);
    if (way == Way::NONE) _stick = {}, _stick_way = Octants::NONE;
}

// Also a stick at rest under a turning camera leads elsewhere.
void Steering::_aim_stick() {
    if (_mode.turns) _stick_way = CameraFollow::octant(_stick, _view.yaw(), _stick_way);
}

void Steering::let_go() {
    _keys = _pressed = _stick_way = Octants::NONE;
    _stick = {};
    _finger.reset();
}

Steering::Push Steering::_push() const {
    const int keys = _pressed != Octants::NONE ? _pressed : _keys;
    if (keys != Octants::NONE) return {static_cast<double>(keys), {}};
    if (_stick != glm::vec2(0)) return {Octants::exact(_stick), {}};
    if (_stick_way != Octants::NONE) return {static_cast<double>(_stick_way), {}};
    return {Octants::NONE, _finger};
}

// But for the trembling of a hand.
bool Steering::_is_the_same(const Push& push, const Push& was) {
    if (push.finger && was.finger) return glm::distance(*push.finger, *was.finger) < DEAD_ZONE_PX;
    return !push.finger && !was.finger && push.octant != Octants::NONE && was.octant != Octants::NONE &&
           std::abs(Octants::apart(push.octant, was.octant)) <= 1;
}

void Steering::_mind_doors() {
    if (_client.travel->holds_body()) {
        _through_door = _push();
        _steps_on = 0;
    } else if (_through_door && (_steps_on >= STEPS_PAST_DOORS || !_is_the_same(_push(), *_through_door))) {
        _through_door.reset();
    }
}

std::optional<Steering::Held> Steering::_finger_way() const {
    const PersonNode* const body = _client.body->node();
    if (!_finger || !body) return std::nullopt;
    const glm::vec2 way = *_finger - _client.scene->camera().to_screen(body->position());
    if (glm::length(way) < DEAD_ZONE_PX) return std::nullopt;
    const double exact = Octants::exact(way);
    const int octant = Octants::nearest(exact);
    return Held{octant, Octants::lean(exact, octant)};
}

std::optional<Steering::Held> Steering::_held_way() const {
    const int keys = _pressed != Octants::NONE ? _pressed : _keys;
    if (keys != Octants::NONE) return Held{CameraFollow::turned(keys, _view.yaw()), 1};
    if (_mode.stick && _stick_way != Octants::NONE)
        return Held{_stick_way, CameraFollow::lean(_stick, _view.yaw(), _stick_way)};
    return _finger_way();
}

Way Steering::jump_way() const {
    const auto way = _held_way();
    return way ? Octants::way_at(way->octant) : _client.body->facing;
}

float Steering::lead(const ClientMain& client) {
    const PersonNode* const body = client.body->node();
    if (!body || !body->pose().empty()) return 0;  // who rests gets up at once
    const ComplexItem& record = client.body->record;
    const glm::vec3 way = Units::cell_to_world(record.grid_position, 0, record.cell_slot) - body->position();
    return glm::length(glm::vec2(way.x, way.z));
}

void Steering::frame(double seconds) {
    _aim_stick();
    _mind_doors();
    const auto way = _held_way();
    const int octant = way ? way->octant : Octants::NONE;
    if (std::exchange(_octant, octant) != octant) _moved = true;  // what was in the way is so no more
    if (!way || !_client.body->node()) return;
    _waited += seconds;
    const float most = LEAD_CELLS + (_pressed != Octants::NONE ? PRESSED_SOONER_CELLS : 0);
    if (_waited < (_moved ? STEP_SEC : BLOCKED_SEC) || lead(_client) > most) return;
    const Way next = _free_way(*way);
    if (next != Way::NONE && !_client.body->affords_step(next)) return;  // in a moment it does
    _waited = 0;
    _pressed = Octants::NONE;
    _moved = next != Way::NONE && _step(next);
}

// Straight on, or else past what is in the way, by one eighth of a turn at most.
Way Steering::_free_way(const Held& held) const {
    const LocalBody& body = *_client.body;
    for (const int turn : {0, held.lean, -held.lean}) {
        const Way way = Octants::way_at(held.octant + turn);
        if (!body.could_step(way)) continue;
        if (_through_door && _client.travel->is_door(body.record.grid_position + step_of(way))) continue;
        return way;
    }
    return Way::NONE;
}

bool Steering::_step(Way way) {
    LocalBody& body = *_client.body;
    const Cell from = body.record.grid_position;
    body.step(way);
    if (body.record.grid_position == from) return false;
    ++_steps_on;
    return true;
}
