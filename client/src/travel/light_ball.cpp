#include "client/travel/light_ball.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/glm.hpp>
#include <utility>

#include "client/ground/ground_look.h"
#include "client/theme/tev_ui.h"
#include "scene/shapes.h"

namespace {

constexpr float BALL_RADIUS = 0.22f, HALO_RADIUS = 0.44f, GLOW_RADIUS = 0.9f;
constexpr float BURST_SCALE = 3.2f, LEAST_SIZE = 0.001f;
constexpr float RING_HALF_SIZE = 2.2f;
constexpr Colour BALL_COLOUR{1.0f, 0.97f, 0.82f}, GOLD{1.0f, 0.86f, 0.45f};
constexpr Colour BEAT_RING{0.961f, 0.851f, 0.541f};
constexpr float HALO_ALPHA = 0.3f, GLOW_ALPHA = 0.12f;

// How many places behind the ball each bead of the trail lies.
constexpr std::array<std::size_t, 7> BEADS = {3, 5, 8, 11, 13, 16, 19};
constexpr std::size_t LONGEST_WAY = 21;
constexpr float APART = 0.05f, FARTHEST = 0.15f;  // from place to place

std::shared_ptr<ShaderMaterial> shell_paint(int priority) {
    static const auto shader = Shader::load("shaders/light_shell.glsl", Shader::Kind::UNLIT);
    const auto paint = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    paint->priority = priority;
    paint->hazed = false;
    paint->values.set("beat_tint", TevUI::GOLD);
    paint->values.set("beat", 1);
    paint->values.set("beat_rise", OpeningRules::BEAT.rise);
    paint->values.set("beat_fall", OpeningRules::BEAT.fall);
    return paint;
}

std::shared_ptr<Mesh> ball_of(float radius, int segments, int rings) {
    return Shapes::sphere(radius, 2 * radius, segments, rings);
}

}  // namespace

LightBall::LightBall() : Node3D("LightBall"), _light(make<Node3D>("light")) {
    set_visible(false);
    const auto white = PlainMaterial::unlit(BALL_COLOUR);
    white->next_pass = GroundLook::glow_mask_material();
    _core = &_light.make<MeshNode>(ball_of(BALL_RADIUS, 12, 6), white);
    _light.make<MeshNode>(ball_of(HALO_RADIUS, 24, 12), _halo = shell_paint(1));
    _light.make<MeshNode>(ball_of(GLOW_RADIUS, 24, 12), _glow = shell_paint(2));

    _ring_paint =
        std::make_shared<ShaderMaterial>(Shader::load("shaders/beat_ring.glsl", Shader::Kind::UNLIT), Blending::ALPHA);
    _ring_paint->priority = 3;
    _ring_paint->facing = Facing::CAMERA;
    _ring_paint->hazed = false;
    _ring_paint->values.set("colour", BEAT_RING);
    _ring_paint->values.set("half_size", RING_HALF_SIZE);
    _ring = &_light.make<MeshNode>(Shapes::quad(glm::vec2(2 * RING_HALF_SIZE)), _ring_paint);
    _ring->set_visible(false);

    const auto bead = PlainMaterial::unlit(GOLD, Blending::ADD);
    bead->priority = 1;
    bead->hazed = false;
    _trail = &make<MeshSwarm>(ball_of(BALL_RADIUS, 8, 4), BEADS.size(), bead);
    for (std::size_t i = 0; i < BEADS.size(); ++i)
        _trail->set_colour(i, Colour{}.with_alpha(HALO_ALPHA * (1 - static_cast<float>(i) / BEADS.size())));
    _fade(1);
}

// --- Where it is ---

void LightBall::show(const glm::vec3& at) {
    if (_bursting) _bursting->stop();
    be_still();
    _core->set_visible(true);
    grow(1);
    move_to(at);
    _way.clear();
    _lay_trail();
    set_visible(true);
}

void LightBall::hide() {
    if (_bursting) _bursting->stop();
    be_still();
    set_visible(false);
}

// Also a swift ball has a tail without gaps, however few frames there are.
void LightBall::fly_to(const glm::vec3& at) {
    move_to(at);
    const glm::vec3 from = _way.empty() ? at : _way.front();
    const float way = glm::distance(from, at);
    const int places = way > APART ? static_cast<int>(std::ceil(way / FARTHEST)) : _way.empty();
    for (int i = 1; i <= places; ++i)
        _way.push_front(glm::mix(from, at, static_cast<float>(i) / static_cast<float>(places)));
    if (_way.size() > LONGEST_WAY) _way.resize(LONGEST_WAY);
    _lay_trail();
}

void LightBall::shift(const glm::vec3& by) {
    move_to(at() + by);
    for (glm::vec3& place : _way) place += by;
    _lay_trail();
}

void LightBall::_lay_trail() {
    for (std::size_t i = 0; i < BEADS.size(); ++i) {
        const bool lies = BEADS[i] < _way.size();
        _trail->place(i, lies ? _way[BEADS[i]] : at(), lies ? 1.1f - 0.1f * static_cast<float>(i) : 0);
    }
}

void LightBall::grow(float share) {
    _light.set_scale(std::max(share, LEAST_SIZE));
    _fade(share);
}

void LightBall::_fade(float alpha) {
    _halo->values.set("colour", GOLD.with_alpha(HALO_ALPHA * alpha));
    _glow->values.set("colour", GOLD.with_alpha(GLOW_ALPHA * alpha));
}

// --- Its end ---

void LightBall::burst(double seconds) {
    be_still();
    _bursting = tween();
    _bursting->run([this](float share) { show_burst(share); }, seconds).at_end([this] { hide(); });
}

void LightBall::show_burst(float share) {
    _core->set_visible(false);
    _way.clear();
    _lay_trail();
    _light.set_scale(1 + (BURST_SCALE - 1) * share);
    _fade(1 - share);
}

// --- Its heart ---

void LightBall::beat(const OpeningRules::Beat& beat, double delay) {
    be_still();
    _beats = true;
    _period = beat.period;
    for (const auto& shell : {_halo, _glow}) {
        shell->values.set("beat_rise", beat.rise);
        shell->values.set("beat_fall", beat.fall);
    }
    _halo->values.set("flash", beat.flash_halo);
    _halo->values.set("swell", beat.swell_halo);
    _glow->values.set("flash", beat.flash);
    _glow->values.set("swell", beat.swell);
    _ring_paint->values.set("ring_delay", beat.ring_delay);
    _ring_paint->values.set("ring_life", beat.ring_life);
    _ring_paint->values.set("ring_from", beat.ring_from);
    _ring_paint->values.set("ring_to", std::min(beat.ring_to, RING_HALF_SIZE - 3 * beat.ring_width));
    _ring_paint->values.set("ring_alpha", beat.ring_alpha);
    _ring_paint->values.set("ring_width", beat.ring_width);
    _ring->set_visible(true);

    // The delay is a part of the first round: however long frames are, no beat comes later for it.
    const auto first = static_cast<float>(std::clamp(delay / _period, 0.0, 1.0));
    _beating = tween();
    _beating
        ->run(
            [this, first, waits = true](float share) mutable {
                if (waits && share < first) return;
                waits = false;
                _set_phase(share < first ? share - first + 1 : share - first);
            },
            _period)
        .loop();
}

void LightBall::end_beat() {
    if (!std::exchange(_beats, false)) return;
    _beating->stop();
    _beating = tween();
    const double left = std::max((1 - _phase) * _period, 0.01);
    _beating->run([this, from = _phase](float share) { _set_phase(from + (1 - from) * share); }, left).at_end([this] {
        _ring->set_visible(false);
    });
}

void LightBall::be_still() {
    _beats = false;
    if (_beating) _beating->stop();
    _set_phase(1);
    _ring->set_visible(false);
}

void LightBall::_set_phase(float phase) {
    _phase = phase;
    for (const auto& paint : {_halo, _glow, _ring_paint}) paint->values.set("beat", phase);
}
