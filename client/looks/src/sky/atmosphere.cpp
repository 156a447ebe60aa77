/*
 * Works out how sky and light look at the present hour and carries that to the screen grade, haze,
 * fireflies, ground lights and backdrop. A timer and most setters lead to _update, which finds the
 * wanted look and sets each value gliding toward it; on_step moves the glides and _show writes
 * where they stand. Clock, pose, zone and indoor state are shared by all of this. set_mood goes
 * before set_place, which reads what it stored and then updates.
 */
#include "client/sky/atmosphere.h"

#include <algorithm>
#include <cmath>

#include "client/effects/ground_light.h"
#include "core/clock.h"
#include "core/numbers.h"
#include "scene/shapes.h"

namespace {

constexpr double FAR_SHARE = 0.95;  // of what the camera sees
constexpr float ENDLESS = 16384;    // the grade covers the view, wherever that is

// A missing colour becomes an even grey: 1 leaves a tint without effect, 0 gives black haze.
glm::vec3 rgb(const std::optional<HourFrame::Colour>& colour, float otherwise) {
    return colour ? glm::vec3((*colour)[0], (*colour)[1], (*colour)[2]) : glm::vec3(otherwise);
}

SkyState::Lamp lamp_at(const HourTable& table, double position) {
    return {SkyClock::position_at(table, position), SkyClock::light_at(table, position)};
}

}  // namespace

// A rate below 0.5 counts as 0.5, so a step is at most 2 seconds and a rate of zero does no harm.
Atmosphere::Atmosphere(const HourTable& table)
    : Node3D("Atmosphere"),
      _table(table),
      _cycle(SkyClock::cycle_sec(table)),
      _epoch_ms(table.epoch_ms),
      _step(1 / std::max(table.update_hz, 0.5)),
      _fly_look(Fireflies::Look::read(table.drawing["fireflies"])) {
    set_stepping(true);
}

void Atmosphere::on_enter() {
    every(_step, [this] { tick(); });
}

void Atmosphere::setup(View& view, Camera& camera, SkyBackdrop* backdrop) {
    static const auto shader = Shader::load("shaders/sky_grade.glsl", Shader::Kind::UNLIT);
    _view = view;
    _backdrop = backdrop;
    // Multiplied onto the picture, so a white tint changes nothing.
    _grade_paint = std::make_shared<ShaderMaterial>(shader, Blending::MULTIPLY);
    _grade_paint->priority = GRADE_PRIORITY;
    _grade_paint->hazed = false;
    _grade_paint->faces = Faces::BOTH;
    _grade_paint->depth_test = DepthTest::FARTHER;
    _grade_paint->stencil = {Stencil::NOT_WHERE};
    // With a far plane of 200 this is 190.
    _grade_paint->values.set("far_dist", camera.far_plane * FAR_SHARE);
    // A child of the camera, so it stays in front of the view wherever that turns.
    MeshNode& grade = camera.make<MeshNode>(Shapes::quad({1, 1}), _grade_paint);
    grade.set_name("HourGrade");
    grade.set_position({0, 0, -1});
    // By its own small bounds the quad could be left out of the drawing.
    grade.widen_bounds(ENDLESS);
    // Hidden until _apply_grade finds something to grade.
    grade.set_visible(false);
    _grade = grade;
    _update(true);
}

void Atmosphere::warm_up(SceneDrawer& drawer) {
    // Made here if need be, and used again by _install_fireflies, so that the material warmed up
    // is the one drawn.
    if (!_fly_paint) _fly_paint = Fireflies::material(_fly_look.colour);
    if (_grade_paint) drawer.warm_up(*_grade_paint);
    drawer.warm_up(*_fly_paint);
}

// --- Where the hour comes from ---

void Atmosphere::set_clock(const Value& clock) {
    // Compared again below: a new mode, epoch or cycle can throw the lamps far across the sky, and
    // the next glide is then skipped.
    const auto before = std::tuple(_mode, _epoch_ms, _cycle);
    if (clock.is_object()) {
        _epoch_ms = int_of<std::int64_t>(clock, "epochMs", _epoch_ms);
        _cycle = SkyClock::cycle_sec(_table, clock["cycleSec"].real());
        _mode = clock.has("mode") ? text_of(clock, "mode") : "cycle";
        // The sender's time less ours: 5000 against 3000 gives 2000, which is added to each later
        // reading.
        if (const auto now_ms = clock["nowMs"].whole()) _clock_offset_ms = *now_ms - Clock::wall_ms();
    } else {
        // Anything but an object means there is no clock, which _update shows as a plain day.
        _mode = "absent";
    }
    _clock_changed = std::tuple(_mode, _epoch_ms, _cycle) != before;
    _update(false);
}

Value Atmosphere::clock() const {
    // Only the modes "cycle" and "day" count as a clock to pass on.
    if (sky_source() == "none") return {};
    return Value::object({{"epochMs", _epoch_ms},
                          {"cycleSec", _cycle},
                          {"mode", _mode},
                          {"nowMs", Clock::wall_ms() + _clock_offset_ms}});
}

std::string Atmosphere::sky_source() const { return _mode == "cycle" || _mode == "day" ? _mode : "none"; }

double Atmosphere::elapsed_now() const {
    // In seconds: a wall time of 3000, an offset of 2000 and an epoch of 1000 give 4.
    return static_cast<double>(Clock::wall_ms() + _clock_offset_ms - _epoch_ms) / 1000;
}

void Atmosphere::set_enabled(bool on) {
    _enabled = on;
    _update(true);
}

// Holds the lamps and the elapsed time in place of the clock's until it is called with nothing.
void Atmosphere::pose(const std::optional<Pose>& lamps) {
    _pose = lamps;
    _update(true);
}

SkyClock::Hour Atmosphere::_hour(bool plain, double elapsed) const {
    // A plain day takes the table's day frame and looks at neither clock nor pose.
    if (plain) {
        SkyClock::Hour day;
        day.frame = _table.skies.day;
        return day;
    }
    return _pose ? SkyClock::hour_of(_table, _pose->warm, _pose->cold, _cycle)
                 : SkyClock::hour(_table, elapsed, _cycle);
}

// --- Where it is shown ---

void Atmosphere::set_mood(std::string_view area_slug, bool indoor) {
    _zone = SkyClock::zone_for(_table, area_slug);
    _indoor = indoor;
}

void Atmosphere::set_place(const std::shared_ptr<const AreaGrid>& grid, std::string_view area_key, AreaView* parent) {
    _placed = true;
    // Finding spots takes time on another thread; a result whose number is no longer the latest
    // belongs to a place already left and is dropped.
    const int serial = ++_place_serial;
    if (_flies) _flies->free_later();
    _flies = nullptr;
    if (!_indoor && grid && parent) {
        // Works on its own copies, so that the other thread shares no grid with this one.
        const auto spots = [copy = std::make_shared<const AreaGrid>(*grid), key = std::string(area_key),
                            look = _fly_look] { return Fireflies::spots(*copy, key, look.cells_each, look.most); };
        // The parent may be gone when the spots arrive, hence the handle.
        const auto install = [this, serial, key = std::string(area_key),
                              parent = Handle<AreaView>(parent)](const std::vector<glm::vec3>& places) {
            if (serial == _place_serial && parent) _install_fireflies(places, key, *parent);
        };
        parent->off_thread<std::vector<glm::vec3>>(spots, install);
    }
    _update(false);
}

void Atmosphere::_install_fireflies(const std::vector<glm::vec3>& spots, std::string_view area_key, AreaView& parent) {
    if (spots.empty()) return;
    if (!_fly_paint) _fly_paint = Fireflies::material(_fly_look.colour);
    MeshSwarm& flies = parent.add(Fireflies::swarm(spots, area_key, _fly_look.size, _fly_paint));
    // Hidden until the update below has set their strength.
    flies.set_visible(false);
    _flies = flies;
    _fresh_flies = true;
    _update(false);
}

// --- The update ---

void Atmosphere::tick() { _update(false); }

bool Atmosphere::fading() const { return Clock::now_ms() < _fade_end_ms; }

void Atmosphere::_update(bool snap) {
    if (_table.is_empty) return;
    // A pose lifts the plain day only in the mode "unknown"; a disabled sky, "day" and "absent"
    // stay plain even with one.
    const bool plain = !_enabled || _mode == "day" || _mode == "absent" || (_mode == "unknown" && !_pose);
    const double elapsed = _pose ? _pose->elapsed : elapsed_now();
    Last now{_hour(plain, elapsed), {}, false};
    now.look = !plain && _zone ? SkyClock::with_zone(now.hour.frame, *_zone) : now.hour.frame;
    // Nothing is graded indoors, nor when the look is that of a plain day.
    now.grading = !_indoor && !SkyClock::is_plain_day(now.look);
    const SkyClock::ShownLook shown = SkyClock::shown_look(now.look, now.grading, _indoor);

    const std::int64_t now_ms = Clock::now_ms();
    // A snap ends any fade. A big change of look starts one, but only after a first place has been
    // set.
    if (snap)
        _fade_end_ms = 0;
    else if (_placed && SkyClock::big_step(_shown, shown))
        _fade_end_ms = now_ms + Clock::ms_of(FADE_SEC);
    // What remains of the fade, but at least one step: 2.4 seconds left stay 2.4, while 0.2 become
    // 0.5 with a step of 0.5.
    const double fade = snap ? 0 : std::max(_step, static_cast<double>(_fade_end_ms - now_ms) / 1000);
    const double glide = snap || std::exchange(_clock_changed, false) ? 0 : _step;
    // Before the first place there is nothing to fade from, so the values jump.
    const double ground = _placed ? fade : 0;
    _shown = shown;

    // Old glides must go before new targets are set for the same values.
    _glides.stop();
    _apply_grade(now.look, now.grading, ground);
    // Outside a fade the haze is set at once.
    _apply_haze(now.look, fading() ? ground : 0);
    _apply_fireflies(now.look, ground);
    _apply_lights(now, ground);
    if (_backdrop && plain)
        _backdrop->show_still_sky();
    else if (_backdrop)
        _apply_backdrop(now, elapsed, glide, fade);
    _show();
    last = now;
    look_changed(last->look, last->grading);
}

void Atmosphere::_apply_grade(const HourFrame& look, bool grading, double seconds) {
    if (!_grade) return;
    const glm::vec3 tint = grading ? glm::min(rgb(look.tint, 1), 1.0f) : glm::vec3(1);
    const double vignette = grading ? Numbers::hold_between(look.vignette.value_or(0), 0.0, 0.9) : 0;
    // Coming out of hiding it starts from no effect, not from the values it last had.
    if (grading && !_grade->visible()) {
        std::fill_n(_tint, 3, 1.0f);
        _vignette = 0;
    }
    // Without a fade, a grade that ends does so at once.
    if (!in_scene() || (!grading && !fading())) seconds = 0;
    _glides.put(_tint, tint, seconds);
    _glides.put(_vignette, static_cast<float>(vignette), seconds);
    // It stays visible while it glides back to neutral, and on_step hides it at the end.
    _grade_ends = !grading;
    _grade->set_visible(grading || (_grade->visible() && seconds > 0));
}

void Atmosphere::_apply_haze(const HourFrame& look, double seconds) {
    if (!in_scene()) seconds = 0;
    const double amount = _indoor || !look.haze ? 0 : Numbers::hold_between((*look.haze)[3], 0.0, 1.0);
    const double near = look.haze_near.value_or(16);
    _glides.put(_haze, glm::vec4(rgb(look.haze, 0), amount), seconds);
    // The far end is kept at least 1 beyond the near one: a near of 80 with the default 70 gives
    // 81.
    _glides.put(_haze_range, glm::vec2(near, std::max(look.haze_far.value_or(70), near + 1)), seconds);
}

void Atmosphere::_apply_fireflies(const HourFrame& look, double seconds) {
    if (!_flies) return;
    const auto strength = static_cast<float>(Numbers::hold_between(look.fireflies.value_or(0), 0.0, 1.5));
    // New fireflies have nothing to fade from, so they take their strength at once unless a fade
    // is running.
    if (std::exchange(_fresh_flies, false) && !fading()) seconds = 0;
    // Still drawn while they fade out, though the wanted strength is already zero.
    _flies->set_visible(strength > 0.01f || (_strength > 0.01f && seconds > 0));
    _glides.put(_strength, strength, seconds);
}

void Atmosphere::_apply_lights(const Last& now, double seconds) {
    const double halos = now.grading ? now.look.halos.value_or(0) : 0;
    // Full indoors; outside they follow the look's halos and are off without grading.
    _glides.put(_lights, static_cast<float>(_indoor ? 1 : Numbers::hold_between(halos, 0.0, 1.0)), seconds);
}

void Atmosphere::_apply_backdrop(const Last& now, double elapsed, double glide, double fade) {
    const Value& drawing = _table.drawing;
    const Value &wanderer = drawing["wanderer"], &comet = drawing["comet"];
    SkyState state;
    state.frame = now.look;
    state.warm = lamp_at(_table, now.hour.warm);
    state.cold = lamp_at(_table, now.hour.cold);
    // One turn takes periodCycles cycles: at 0.21 and a cycle of 1000 seconds, 210 seconds. The
    // floor prevents a division by zero.
    const double angle = 2 * PI * elapsed / (_cycle * std::max(real_of(wanderer, "periodCycles", 0.21), 1e-6));
    state.wanderer = {real_of(wanderer, "cx", 0.5) + real_of(wanderer, "rx", 0.6) * std::cos(angle),
                      real_of(wanderer, "cy", 0.4) + real_of(wanderer, "ry", 0.6) * std::sin(angle)};
    // Counted from atSec and wrapped, also for times before it, so that it is never negative.
    const double crossing = Numbers::positive_modulo(elapsed - real_of(comet, "atSec", 0),
                                                     std::max(real_of(comet, "everySec", 216000), 1.0));
    const double duration = real_of(comet, "durationSec", 150);
    // By default, 75 seconds in gives 0.5; from 150 on it is -1, for no comet.
    state.comet = crossing < duration ? crossing / duration : -1;
    state.band_turn = elapsed / (_cycle * std::max(real_of(drawing["band"], "turnCycles", 6), 1e-6));
    state.star_drift = elapsed / _cycle * real_of(drawing["stars"], "driftTilesPerCycle", 0.35);
    state.eclipse = now.hour.eclipse;
    state.elapsed = elapsed;
    state.cycle = _cycle;
    state.to_eclipse = SkyClock::seconds_to_eclipse_start(_table, now.hour.warm, now.hour.cold, _cycle);
    state.glide = glide;
    state.fade = fade;
    _backdrop->apply_sky(state);
}

void Atmosphere::on_step(double seconds) {
    if (!_glides.step(seconds)) return;
    // Hidden only now that the tint has reached neutral, so that no jump is seen.
    if (!_glides.running() && _grade_ends && _grade) _grade->set_visible(false);
    _show();
}

void Atmosphere::_show() {
    // Each part is skipped while it doesn't exist, so this may run before setup.
    if (_grade_paint) {
        _grade_paint->values.set("tint", glm::vec3(_tint[0], _tint[1], _tint[2]));
        _grade_paint->values.set("vignette", _vignette);
    }
    if (_fly_paint) _fly_paint->values.set("strength", _strength);
    if (!_view) return;
    if (Camera* const camera = _view->camera()) GroundLight::set_strength(*camera, _lights);
    Surroundings& around = _view->surroundings;
    // Set before far is read from it just below.
    if (_backdrop && _backdrop->visible()) around.colour = _backdrop->air();
    // What is far away fades into the sky behind it, whichever that is.
    const Colour far = _backdrop ? around.colour : Colour{_haze[0], _haze[1], _haze[2], 1};
    around.haze = {far, _haze[3], _haze_range[0], _haze_range[1]};
}

std::shared_ptr<PlainMaterial> Atmosphere::halo_material(const Colour& colour) {
    auto halo = PlainMaterial::unlit({}, Blending::ADD);
    halo->vertex_colours = true;
    halo->facing = Facing::CAMERA;
    halo->hazed = false;
    // The colour is part of the texture, so each colour needs its own material. Alpha falls to
    // zero at the rim, which hides the square's edges.
    halo->texture = Texture::make(radial_gradient(
        64, 64,
        {{0, colour}, {0.2f, colour.with_alpha(0.75f)}, {0.5f, colour.with_alpha(0.18f)}, {1, colour.with_alpha(0)}}));
    return halo;
}
