/*
 * Runs a set of particles for a node and turns them into mesh copies to draw. start() only raises
 * flags; the work is done in settle(), which Scene calls in the last of its animation passes: it
 * lays out the set when needed, moves it by one step and rebuilds the copies. A negative age means
 * that a particle still waits to be sent, and minus infinity that it has no further turn.
 */
#include "scene/particles.h"

#include <algorithm>
#include <cmath>

#include "scene/linear.h"
#include "scene/shapes.h"

namespace {

// Each emitter takes the next number, so two made alike do not scatter alike.
std::uint64_t next_seed = 1;

const std::shared_ptr<Mesh>& card() {
    static const std::shared_ptr<Mesh> card = Shapes::quad({1, 1});
    return card;
}

std::shared_ptr<Material> facing(std::shared_ptr<Texture> picture) {
    auto material = PlainMaterial::unlit({}, Blending::ALPHA);
    material->texture = std::move(picture);
    material->facing = Facing::CAMERA;
    return material;
}

}  // namespace

Particles::Particles(std::shared_ptr<Texture> picture) : Particles(card(), facing(std::move(picture))) {}

Particles::Particles(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material) : _random(next_seed++) {
    set_mesh(std::move(mesh));
    set_material(std::move(material));
    set_growth({});
    set_colours({});
    _draw_many(_copies);
}

// Samples the curve at STEPS + 1 even points, so that _show() needs no search. Stops must come in
// rising order of `at`; before the first and after the last, the size stays level. Between two it
// eases in and out: from size 1 to 3, a quarter of the way gives 1 + 2 * 0.15625 = 1.3125.
void Particles::set_growth(const std::vector<Stop>& stops) {
    _growth.assign(STEPS + 1, stops.empty() ? 1 : stops.back().size);
    for (std::size_t i = 0; i <= STEPS; ++i) {
        const float at = static_cast<float>(i) / STEPS;
        const auto next = std::find_if(stops.begin(), stops.end(), [at](const Stop& stop) { return stop.at >= at; });
        if (next == stops.end()) break;
        const Stop& from = next == stops.begin() ? *next : *(next - 1);
        const float way = next->at > from.at ? (at - from.at) / (next->at - from.at) : 1;
        _growth[i] = from.size + (next->size - from.size) * way * way * (3 - 2 * way);
    }
}

void Particles::set_colours(const std::vector<ColourStop>& stops) {
    _colours.resize(STEPS + 1);
    // Made linear before they are stored, so that _show() mixes neighbouring entries in linear
    // light.
    for (std::size_t i = 0; i <= STEPS; ++i) _colours[i] = to_linear(colour_at(stops, static_cast<float>(i) / STEPS));
}

void Particles::start() {
    _emitting = true;
    _fresh = true;
}

// Those in flight live out their time, while those still waiting are dropped. If settle() has not
// yet acted on start(), the old set goes at once.
void Particles::stop() {
    _emitting = false;
    if (_fresh) _all.clear();
    for (One& one : _all)
        if (!one.flies) one.age = -INFINITY;
}

void Particles::carry(const glm::vec3& by) {
    if (with_node || _copies.empty()) return;
    for (One& one : _all) one.at += by;
    _show();
}

void Particles::_scene_changed(Scene* was) {
    if (was) was->remove(*this);
    if (scene()) scene()->add(*this);
}

void Particles::settle(double seconds) {
    if (frozen()) return;
    if (_emitting && (_fresh || static_cast<int>(_all.size()) != count)) _set_out();
    if (_all.empty()) return;
    _step(static_cast<float>(seconds));
    _show();
    const bool over =
        std::none_of(_all.begin(), _all.end(), [](const One& one) { return one.flies || one.age > -INFINITY; });
    if (!over) return;
    _all.clear();
    _emitting = false;
    // Comes after the flags are cleared, so that a start() called from here is not undone.
    ended();
}

// Spaces the sends over one life by negative ages: with life 2, burst 0 and count 4 they are 0,
// -0.5, -1 and -1.5, while a burst of 1 makes them all 0. The head start is played in short steps,
// since damping and gravity are worked out step by step.
void Particles::_set_out() {
    _fresh = false;
    _all.assign(static_cast<std::size_t>(std::max(count, 0)), {});
    const float apart = life * (1 - burst) / static_cast<float>(std::max(count, 1));
    for (std::size_t i = 0; i < _all.size(); ++i) _all[i].age = -apart * static_cast<float>(i);
    constexpr float STEP = 0.05f;
    for (float left = head_start; left > 0; left -= STEP) _step(std::min(left, STEP));
}

void Particles::_step(float seconds) {
    for (One& one : _all) {
        float passed = seconds;
        one.age += seconds;
        if (one.flies && one.age >= life) {
            one.flies = false;
            // Each comes back at its own time, so that they stay apart.
            one.age = _emitting && endless ? std::fmod(one.age, std::max(life, 1e-3f)) : -INFINITY;
        }
        if (one.age < 0) continue;
        // One sent partway through a step moves only for its own age: from -0.3, a step of 0.5
        // leaves it 0.2 to travel.
        if (!one.flies) {
            _send(one);
            passed = one.age;
        }
        const glm::vec3 before = one.speed;
        const float fast = glm::length(one.speed);
        if (one.damping > 0 && fast > 0) one.speed *= std::max(1 - one.damping * passed / fast, 0.0f);
        one.speed += gravity * passed;
        // Uses the mean of the speeds before and after, which is exact under steady gravity.
        one.at += (before + one.speed) * (0.5f * passed);
    }
}

void Particles::_send(One& one) {
    const auto within = [this](float from, float to) { return static_cast<float>(_random.real(from, to)); };
    one.flies = true;
    one.at = {within(-box.x, box.x), within(-box.y, box.y), within(-box.z, box.z)};
    // A direction off an axis: evenly over the cap of a ball, which is the whole ball for half a turn.
    const auto off = [&](const glm::vec3& axis, float by) {
        const float along = within(std::cos(by), 1), round = within(0, 2 * glm::pi<float>());
        const float aside = std::sqrt(std::max(1 - along * along, 0.0f));
        const glm::vec3 x =
            glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0)));
        return axis * along + (x * std::cos(round) + glm::cross(axis, x) * std::sin(round)) * aside;
    };
    // The cube root fills the ball evenly: a draw of 0.125 gives half the radius, which encloses
    // an eighth of the volume.
    if (ball > 0) one.at += off({0, 1, 0}, glm::pi<float>()) * (ball * std::cbrt(within(0, 1)));
    const float straight = glm::length(direction);
    one.speed = straight > 0 ? off(direction / straight, spread) * within(speed.from, speed.to) : glm::vec3(0);
    one.damping = within(damping.from, damping.to);
    one.size = within(size.from, size.to);
    if (with_node) return;
    // For particles in world space the node's place counts only at this moment, so its later moves
    // do not drag them. Their size takes the scale of the node's y axis.
    const glm::mat4& here = world_transform();
    one.at = glm::vec3(here * glm::vec4(one.at, 1));
    one.speed = glm::mat3(here) * one.speed;
    one.size *= glm::length(glm::vec3(here[1]));
}

void Particles::_show() {
    _copies.clear();
    _box = Box();
    const float reach =
        mesh() ? glm::length(glm::max(glm::abs(mesh()->bounds().low), glm::abs(mesh()->bounds().high))) : 0;
    float widest = 0;
    for (const One& one : _all) {
        if (!one.flies) continue;
        const float step = std::min(one.age / life, 1.0f) * STEPS;
        // Held to STEPS - 1 so that entry i + 1 exists even at the end of life, where `on` reaches
        // 1.
        const auto i = std::min(static_cast<std::size_t>(step), STEPS - 1);
        const float on = step - static_cast<float>(i);
        const float wide = one.size * (_growth[i] + (_growth[i + 1] - _growth[i]) * on);
        MeshCopy& copy = _copies.emplace_back();
        copy.rows[0] = {wide, 0, 0, one.at.x};
        copy.rows[1] = {0, wide, 0, one.at.y};
        copy.rows[2] = {0, 0, wide, one.at.z};
        copy.colour = _colours[i] + (_colours[i + 1] - _colours[i]) * on;
        copy.custom = {one.age / life, 0, 0, 0};
        _box.add(one.at);
        widest = std::max(widest, std::abs(wide));
    }
    _box = _box.widened(widest * reach);
    _draw_in_world(!with_node);
    _bounds_changed();
}
