#include "client/area/ground_effects.h"

#include <algorithm>

#include "client/area/footing.h"
#include "client/area/ground_items.h"
#include "client/area/rafts.h"
#include "client/area/world_scene.h"
#include "client/bodies/body_numbers.h"
#include "client/bodies/person_node.h"
#include "client/client_main.h"
#include "client/ground/ground_heights.h"
#include "client/units.h"
#include "rules/bodies/stamina_rules.h"
#include "rules/things/kinds.h"

namespace {

constexpr float SWIM_SPEED = Bodies::MOVE_SPEED * static_cast<float>(SwimRules::PACE);
constexpr double LANDS_AFTER = 0.9 * StaminaRules::JUMP_SECONDS;
constexpr float ASIDE = 0.1f;  // of the ripple behind each foot

// One cell's worth along each axis.
glm::vec3 heading_of(const BodyStep& step) {
    const Step way = *step.now.cell - *step.before.cell;
    const auto cells = static_cast<float>(std::max({std::abs(way.dx), std::abs(way.dy), 1}));
    return glm::vec3(way.dx, 0, way.dy) / cells;
}

// The body glides after its cell: until it is there.
double seconds_to(const BodyStep& step, const glm::vec3& place, float speed, double at_most) {
    const glm::vec3 way = place - step.body.position();
    return std::min<double>(glm::length(glm::vec2(way.x, way.z)) / speed, at_most);
}

}  // namespace

GroundEffects::GroundEffects(ClientMain& client) : _client(client) {
    const auto ring = [this](const glm::vec3& at, float size, bool last) {
        if (_clock && _is_seen(at)) _water->float_ring(at, size, last);
    };
    client.rafts->ringing.connect(ring);
    client.ground_items->ringing.connect(ring);
    client.ground_items->dropped_in.connect([this](const glm::vec3& at) {
        if (_clock) _water->plop(at);
    });
    client.footing->swim_ring.connect([this](const glm::vec3& at) {
        if (_clock && _is_seen(at)) _water->body_ring(at);
    });
    client.footing->stepped.connect([this](const BodyStep& step) { _hear_step(step); });
    client.footing->left_print.connect([this](const MudPrint& print) { _print(print); });
}

void GroundEffects::lie_in(AreaView& view, EffectClock& clock) {
    _clock = clock;
    _water.emplace(clock, view.pictures());
    _prints.emplace(clock);
}

// As long as the last area is seen, what floats there still tells of its rings: they don't belong to the next one.
bool GroundEffects::_is_seen(const glm::vec3& at) const {
    const Camera& camera = _client.scene->camera();
    return _client.scene->shows_area() && (!camera.in_scene() || camera.sees(at));
}

glm::vec3 GroundEffects::_surface(const Cell& cell) const {
    return Units::cell_to_world(cell, GroundMesh::surface_height(*_client.area.grid, cell));
}

void GroundEffects::_print(const MudPrint& print) {
    if (!_clock) return;
    if (print.toward == glm::vec3(0))
        _prints->leave_dot(print.at, Footprints::DOT_STRENGTH, print.in_seconds);
    else
        _prints->leave(print.at, print.toward, print.mud, print.foot, print.in_seconds);
}

// --- Steps through water and mud ---

void GroundEffects::_hear_step(const BodyStep& step) {
    if (!_clock || step.kind.flies || !_is_seen(step.body.position())) return;
    const Tread &before = step.before, &now = step.now;
    const bool gets_in_deep = now.swims && !before.swims;
    if (before.cell->same_spot(*now.cell)) {  // what it stood on went under, or became water
        if (gets_in_deep) _water->splash(_surface(*now.cell), false);
        return;
    }
    const int cells = chebyshev(*before.cell, *now.cell);
    if (cells > WaterSteps::FARTHEST) return;
    const auto* const person = dynamic_cast<const PersonNode*>(&step.body);
    const bool leaps = person && person->in_flight();
    const bool big = leaps || (person && person->running() && !gets_in_deep);

    const WaterSteps::Effect effect = WaterSteps::effect_of(before.wet, now.wet, cells);
    if (effect == WaterSteps::Effect::SPLASH || gets_in_deep) {
        _splash_in(step, big);
        if (before.wet == WaterSteps::Wet::WATER && !leaps) _ripple_behind(step, false);
    } else if (effect == WaterSteps::Effect::RIPPLE) {
        if (!before.swims) return _ripple_behind(step, big);
        if (now.swims) return _go_on_swimming(step);
        _climb_out(step);
    }
}

void GroundEffects::_splash_in(const BodyStep& step, bool big) {
    const auto* const person = dynamic_cast<const PersonNode*>(&step.body);
    const glm::vec3 at = _surface(*step.now.cell);
    const float speed = Bodies::MOVE_SPEED * (big ? static_cast<float>(StaminaRules::RUN_FACTOR) : 1);
    const double delay = person && person->in_flight() ? LANDS_AFTER : seconds_to(step, at, speed, 0.5);
    _water->splash(at, big, step.now.wet == WaterSteps::Wet::MUD, delay, heading_of(step));
}

void GroundEffects::_go_on_swimming(const BodyStep& step) {
    const glm::vec3 at = _surface(*step.now.cell);
    _water->ripple(at, false, seconds_to(step, at, SWIM_SPEED, 0.6));
}

// At the edge that it shares with the cell before.
void GroundEffects::_climb_out(const BodyStep& step) {
    const glm::vec3 heading = heading_of(step);
    glm::vec3 edge = Units::cell_to_world(*step.now.cell, 0) - 0.5f * Units::CELL_3D * heading;
    edge.y = _surface(*step.before.cell).y;
    const double delay = seconds_to(step, edge, SWIM_SPEED, 0.5);
    _water->ripple(edge, false, delay);
    _water->drip(edge, delay, heading);
}

// Behind the gliding body; one that hasn't got to the water yet leaves it there when it comes.
void GroundEffects::_ripple_behind(const BodyStep& step, bool big) {
    const glm::vec3 heading = heading_of(step), edge = _surface(*step.before.cell), &body = step.body.position();
    const bool is_there = _client.area.grid->is_liquid(Units::cell_of(body));
    const glm::vec3 at = is_there ? glm::vec3(body.x, edge.y, body.z) : edge;
    const glm::vec3 aside = glm::normalize(glm::vec3(heading.z, 0, -heading.x)) * ASIDE * Units::CELL_3D;
    _water->ripple(at + aside * static_cast<float>(step.now.foot), big,
                   is_there ? 0 : seconds_to(step, edge, Bodies::MOVE_SPEED, 0.5), heading);
}
