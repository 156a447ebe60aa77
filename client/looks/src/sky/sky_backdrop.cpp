/*
 * Draws the sky behind the world: a still set before any hour is known, then the cast of the hour,
 * or a painted panorama, or the backdrop of a room. apply_sky() keeps the state and turns it into
 * goals for the shared _glides, on_step() moves the quads towards them, and paint() draws what is
 * there. Whatever changes the kind of sky stops the glides first and then calls _lay_out(), which
 * places everything anew from the kept state.
 */
#include "client/sky/sky_backdrop.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "rules/things/kinds.h"
#include "scene/scene.h"

namespace {

constexpr int BEHIND_THE_WORLD = -1;
constexpr float REF_WIDTH = 1080;  // of the view for which all sizes are told
constexpr float STARS_TILE_PX = FinerSky::STARS_TILE_PX, STARS_OPACITY = FinerSky::STARS_OPACITY;
constexpr float MOON_DIAMETER_PX = 230, MOON_TOP_PX = -70, MOON_RIGHT_PX = 120;
constexpr float HALO_SCALE = 2, HALO_OPACITY = 0.22f;
constexpr glm::vec3 ECLIPSE_DISC{0.17f, 0.13f, 0.34f};
// Below zero, so Glides::put() takes it as at once, while callers can still tell it from a glide
// of 0 seconds.
constexpr double ROSE = -1;  // it has just come up: it stands at its place at once

constexpr Colour STILL_HAZE{0.33f, 0.27f, 0.50f, 0.5f};
constexpr Colour ROOM_TOP{0.118f, 0.063f, 0.055f}, ROOM_FLOOR{0.220f, 0.098f, 0.102f};
constexpr Colour ROOM_GLOW{0.91f, 0.63f, 0.34f, 0.11f};

const std::shared_ptr<Texture>& warm_picture() {
    static const auto picture = SkyQuad::keep(radial_gradient(128, 128,
                                                              {{0, {1, 0.99f, 0.93f, 1}},
                                                               {0.55f, {1, 0.92f, 0.7f, 1}},
                                                               {0.86f, {1, 0.84f, 0.52f, 1}},
                                                               {0.93f, {1, 0.8f, 0.45f, 0.55f}},
                                                               {1, {1, 0.8f, 0.45f, 0}}}));
    return picture;
}

const std::shared_ptr<Texture>& comet_picture() {
    static const auto picture =
        SkyQuad::keep(linear_gradient(128, 4, {{0, {1, 1, 1, 0}}, {0.8f, {0.85f, 0.9f, 1, 0.45f}}, {1, {1, 1, 1, 1}}}));
    return picture;
}

glm::vec3 colour_of(const Value& row, const glm::vec3& otherwise) {
    const Value::Array& parts = row.items();
    if (parts.size() < 3) return otherwise;
    return {parts[0].as_real(), parts[1].as_real(), parts[2].as_real()};
}

// No colour means white, which leaves the night colours unchanged when they are multiplied by it.
glm::vec3 rgb(const std::optional<HourFrame::Colour>& colour) {
    return colour ? glm::vec3((*colour)[0], (*colour)[1], (*colour)[2]) : glm::vec3(1);
}

}  // namespace

// The star picture is loaded before _finer is made, because _finer copies it and keeps a reference
// to _stars.
SkyBackdrop::SkyBackdrop(const HourTable& table) : Layer(BEHIND_THE_WORLD, "SkyBackdrop"), _table(table) {
    static const auto shader = Shader::load("shaders/sky_gradient.glsl", Shader::Kind::FLAT);
    _gradient_paint = std::make_shared<ShaderMaterial>(shader);
    _gradient.picture = Texture::white();
    _gradient.material = _gradient_paint;
    _band.picture = SkyQuad::load("nebula_band.png");
    _stars.picture = SkyQuad::load("stars_tile.png");
    _comet.picture = comet_picture();
    _wanderer.picture = _cold.disc.picture = SkyQuad::load("moon.png");
    _warm.disc.picture = warm_picture();
    _warm.halo.picture = _cold.halo.picture = SkyQuad::load("moon_halo.png");

    // Only the top and bottom pixels of the first column are read; the shader gets these two
    // colours. If the picture can't be loaded, the colours keep their defaults.
    if (const auto night = SkyQuad::load("sky_gradient_witching_hour.png")) {
        const Colour high = night->picture().colour(0, 0), low = night->picture().colour(0, night->height() - 1);
        _night_high = {high.r, high.g, high.b};
        _night_low = {low.r, low.g, low.b};
    }

    const auto read_lamp = [&](std::string_view name) {
        const Value& row = _table.drawing["lamps"][name];
        return LampLook{real_of(row, "sizePx", 200), real_of(row, "haloOpacity", HALO_OPACITY),
                        colour_of(row["colour"], glm::vec3(1))};
    };
    _warm.look = read_lamp("warm");
    _cold.look = read_lamp("cold");
    const Value& extras = _table.drawing;
    // Without any of these rows there is no _finer at all, hence the check before each use.
    if (const auto is_on = [&](std::string_view name) { return SkyExtras::piece(extras, name).is_object(); };
        is_on("farStars") || is_on("shootingStars") || is_on("planets") || is_on("twinkle"))
        _finer.emplace(extras, _stars);
    _show_still_set();
    set_stepping(true);
}

// The factor from told sizes to pixels: 1 for a view 1080 wide, 0.5 for 540.
float SkyBackdrop::width_share() const { return size().x / REF_WIDTH; }

// Turns a place in shares of the view, with y counted from the bottom, into pixels from the top.
glm::vec2 SkyBackdrop::_on_screen(const Offset& at) const { return glm::vec2(at.x, 1 - at.y) * size(); }

void SkyBackdrop::on_enter() {
    _lay_out();
    // The camera has followed the player by then.
    scene()->draw_due.connect(*this, [this] { _follow_camera(); });
}

void SkyBackdrop::on_resize() { _lay_out(); }

void SkyBackdrop::on_step(double seconds) {
    bool moved = _glides.step(seconds);
    // A setting quad is counted down for as long as its glide lasts, so it vanishes when it has
    // arrived.
    for (Hiding& hiding : _hiding)
        if ((hiding.left -= seconds) <= 0) hiding.quad->shown = false;
    std::erase_if(_hiding, [](const Hiding& hiding) { return hiding.left <= 0; });
    // The step is taken even if moved is already true; a short-circuiting "or" would halt the
    // twinkle and the flights while anything glides.
    if (_finer && _draws_hours()) moved |= _finer->step(seconds);
    if (moved) redraw();
}

void SkyBackdrop::paint(Pen& pen) {
    // Inside a room the sky is painted only during the crossing, beneath the room's quads, which
    // gain alpha as _sky_left falls.
    if (_room_kind.empty() || _sky_left > 0) _paint_sky(pen);
    if (_room_kind.empty()) return;
    for (SkyQuad* const quad : {&_room_gradient, &_room_glow}) {
        quad->own_alpha = 1 - _sky_left;
        quad->draw(pen);
    }
}

void SkyBackdrop::_paint_sky(Pen& pen) {
    const Rect all{{0, 0}, pen.size()};
    if (!_painted_id.empty()) {
        // Plain air fills the view until the panorama is there and fully faded in.
        if (!_panorama || _panorama_share < 1) pen.rect(all, air());
        if (_panorama) pen.shader(_painted, all, Colour().with_alpha(_panorama_share));
        return;
    }
    // The tint glides in the quad's colour, so the shader's values are worked out again at each
    // paint.
    const glm::vec3 hour(_gradient.colour[0], _gradient.colour[1], _gradient.colour[2]);
    _gradient_paint->values.set("high", _night_high * hour);
    _gradient_paint->values.set("low", _night_low * hour);
    _gradient_paint->values.set("haze", glm::vec4(_haze[0], _haze[1], _haze[2], _haze[3]));
    _gradient.draw(pen);
    _band.draw(pen);
    if (_finer) _finer->draw(pen);
    // This is the order from back to front: each halo lies under its own disc, and the near stars
    // lie over the finer sky.
    for (const SkyQuad* quad : {&_stars, &_comet, &_wanderer, &_warm.halo, &_warm.disc, &_cold.halo, &_cold.disc})
        quad->draw(pen);
}

// --- The still sky ---

void SkyBackdrop::_show_still_set() {
    for (SkyQuad* quad : {&_band, &_comet, &_wanderer, &_warm.halo, &_warm.disc}) quad->shown = false;
    for (SkyQuad* quad : {&_gradient, &_stars, &_cold.halo, &_cold.disc}) {
        quad->shown = true;
        std::fill_n(quad->colour, 4, 1.0f);
    }
    // Copies four floats starting at r, so it relies on r, g, b and a lying next to each other in
    // Colour.
    std::copy_n(&STILL_HAZE.r, 4, _haze);
    // Must come after the fill above, which has set every alpha to 1.
    _stars.alpha() = STARS_OPACITY;
    _cold.halo.alpha() = HALO_OPACITY;
    // With all flags down, the next hour treats what is up as newly risen and fades it in.
    _warm.up = _cold.up = _band_up = _wanderer_up = _comet_up = false;
    // A leftover entry would later hide a quad that has just been shown.
    _hiding.clear();
}

// The state goes first, because _lay_out() sets the still moon and stars only when there is none.
void SkyBackdrop::show_still_sky() {
    if (!_state) return;
    _state.reset();
    _glides.stop();
    if (_finer) _finer->still();
    _show_still_set();
    _lay_out();
}

// The middle and the diameter are both told in shares of the view's width, even for y. In a view
// 1080 wide, 0.2 across gives a disc of 216 pixels and a halo of 432. Zero or less hides both. The
// place isn't kept: the next _lay_out() under a still sky puts the moon back at its usual spot.
void SkyBackdrop::place_moon(const glm::vec2& middle, float across) {
    _cold.disc.shown = _cold.halo.shown = across > 0;
    std::fill_n(_cold.disc.size, 2, across * size().x);
    std::fill_n(_cold.halo.size, 2, 2 * across * size().x);
    _cold.disc.centre(middle * size().x);
    _cold.halo.centre(middle * size().x);
    redraw();
}

void SkyBackdrop::_lay_out() {
    const glm::vec2 view = size();
    const float share = width_share();
    const auto cover = [&](SkyQuad& quad) { quad.size[0] = view.x, quad.size[1] = view.y; };
    cover(_gradient);
    cover(_room_gradient);
    _room_glow.size[0] = 0.9f * view.x;
    _room_glow.size[1] = 1.1f * view.y;
    _room_glow.centre(view * 0.5f);
    if (_state && _draws_hours()) {
        // Goals still under way were reckoned for the old layout, so they are dropped and the cast
        // is set at once, without glide or fade.
        _glides.stop();
        _place_cast(*_state, 0, 0);
    } else if (!_state) {
        cover(_stars);
        _stars.at[0] = _stars.at[1] = 0;
        _stars.tile = std::max(STARS_TILE_PX * share, 1.0f);
        const float across = MOON_DIAMETER_PX * share;
        // In a view 1080 wide the middle is at x 1080 - 120 - 115 = 845 and y -70 + 115 = 45, so
        // the top of the disc is cut off by the edge.
        const glm::vec2 middle(view.x - MOON_RIGHT_PX * share - across / 2, MOON_TOP_PX * share + across / 2);
        std::fill_n(_cold.disc.size, 2, across);
        std::fill_n(_cold.halo.size, 2, across * HALO_SCALE);
        _cold.disc.centre(middle);
        _cold.halo.centre(middle);
    }
    redraw();
}

// --- The hour ---

void SkyBackdrop::apply_sky(const SkyState& state) {
    const bool was_still = !_state;
    // Kept even when the hours aren't drawn, so that _lay_out() can place the right hour as soon
    // as they are again.
    _state = state;
    if (!_draws_hours()) return;
    _glides.stop();
    // Coming from the still sky, the cast is placed at once but its colours still fade.
    _place_cast(*_state, was_still ? 0 : state.glide, state.fade);
    redraw();
}

// Gives the seconds for its place. What comes up stands there at once, and fades in.
double SkyBackdrop::_rise_or_set(std::initializer_list<SkyQuad*> quads, bool& up_before, bool up, double glide) {
    // The first quad speaks for the group. Something that comes up again while it is still setting
    // has its flag down already, so it counts as new and starts from alpha 0.
    const bool was = std::exchange(up_before, up) && (*quads.begin())->shown;
    // Without this, a quad that has come up again would vanish when its old countdown ran out.
    for (SkyQuad* const quad : quads) std::erase_if(_hiding, [quad](const Hiding& one) { return one.quad == quad; });
    if (up) {
        for (SkyQuad* const quad : quads) {
            quad->shown = true;
            if (!was) quad->alpha() = 0;
        }
        return was ? glide : ROSE;
    }
    // What sets stays shown for the length of the glide, so callers still give it a goal and it
    // can be seen to sink. If another state comes before that, was is false and the quads are
    // hidden at once.
    if (was && glide > 0 && in_scene()) {
        for (SkyQuad* const quad : quads) _hiding.push_back({quad, glide});
        return glide;
    }
    for (SkyQuad* const quad : quads) quad->shown = false;
    return 0;
}

// Sets the goals for everything the hour shows. The glide is the time for places, the fade the
// time for colours. Callers have stopped the old glides, so each goal starts from where the thing
// stands now.
void SkyBackdrop::_place_cast(const SkyState& state, double glide, double fade) {
    const glm::vec2 view = size();
    const float share = width_share();
    const HourFrame& frame = state.frame;
    _glides.put(_gradient.colour, glm::vec4(rgb(frame.sky), 1), fade);
    const HourFrame::Colour haze = frame.haze.value_or(HourFrame::Colour{0, 0, 0, 0});
    _glides.put(_haze, haze, fade);
    const auto stars = static_cast<float>(Numbers::hold_between(STARS_OPACITY * frame.stars.value_or(1), 0.0, 1.0));
    _glides.put(_stars.colour, glm::vec4(1, 1, 1, stars), fade);
    _star_fraction = drift_tiles(_stars, _glides, std::max(STARS_TILE_PX * share, 1.0f), state.star_drift,
                                 _star_fraction, {0, 0}, view, glide);
    if (_finer) _finer->apply(state, view, share, _glides, glide, fade);

    _place_band(state, glide, fade);
    const double glow = frame.lamp_halo.value_or(1);
    // Only a dark eclipse counts here. Its weight goes to one lamp as silhouette and to the other
    // as corona.
    const double dark = state.eclipse.kind == SkyClock::EclipseKind::DARK ? state.eclipse.weight : 0;
    _place_lamp(_warm, state.warm, glow, {0, dark}, glide, fade);
    _place_lamp(_cold, state.cold, glow, {dark, 0}, glide, fade);
    _place_wanderer(state, glide, fade);
    _place_comet(state, glide);
}

void SkyBackdrop::_place_band(const SkyState& state, double glide, double fade) {
    const Value& row = _table.drawing["band"];
    const auto alpha = static_cast<float>(real_of(row, "opacity", 0.32) * state.frame.band.value_or(0));
    const glm::vec3 tint = colour_of(row["tint"], {0.78f, 0.7f, 1});
    // The band comes and goes by its alpha, not by its place, so the fade is passed as the time
    // after which it is hidden.
    const double rise = _rise_or_set({&_band}, _band_up, alpha > 0.004f, fade);
    if (!_band.shown) return;
    const float diagonal = glm::length(size());
    _glides.put(_band.size, glm::vec2(1.7f, 0.42f) * diagonal, 0);
    // Half the size, so the band turns about its own middle.
    _glides.put(_band.pivot, glm::vec2(0.85f, 0.21f) * diagonal, 0);
    _band.centre(glm::vec2(0.5f, 0.06f) * size());  // it stretches down over the whole sky
    const auto turn = static_cast<float>(2 * PI * Numbers::positive_modulo(state.band_turn, 1) + 0.35);
    // For a goal of 0.4 and a band at 6.2, the band is first set to about -0.08 and then turns
    // 0.48 onward instead of 5.8 back.
    _band.turn = turn - std::remainder(turn - _band.turn, 2 * PI);  // from where that is nearest, which looks the same
    _glides.put(_band.turn, turn, rise == ROSE ? 0 : glide);
    // A band that has just appeared takes its tint at once, so that only the alpha fades.
    if (rise == ROSE) _glides.put(_band.colour, glm::vec4(tint, 0), 0);
    _glides.put(_band.colour, glm::vec4(tint, alpha), fade);
}

void SkyBackdrop::_place_lamp(Lamp& lamp, const SkyState::Lamp& at, double glow, const Covering& covering, double glide,
                              double fade) {
    // A lamp counts as up until it is a quarter of the view's height below the bottom edge, so its
    // disc and halo can sink out of sight first.
    const double way = _rise_or_set({&lamp.disc, &lamp.halo}, lamp.up, at.at.y > -0.25, glide);
    if (!lamp.disc.shown) return;
    const glm::vec2 middle = _on_screen(at.at);
    const float across = static_cast<float>(lamp.look.size_px) * width_share();
    _glides.put(lamp.disc.size, glm::vec2(across), 0);
    _glides.put(lamp.disc.at, middle - across / 2, way);
    const auto silhouette = static_cast<float>(covering.silhouette);
    // Even without light a lamp keeps 0.35 of its shine. At a light of 0.25 it has 0.675, and from
    // 0.5 on it has all of it.
    const auto shine = static_cast<float>(0.35 + 0.65 * Numbers::smooth_step(0, 0.5, at.light));
    // The larger of the two is taken as alpha, so a full silhouette stays solid even when the lamp
    // has little light.
    _glides.put(lamp.disc.colour,
                glm::vec4(glm::mix(lamp.look.colour, ECLIPSE_DISC, silhouette), std::max(shine, silhouette)), fade);

    // A full corona makes the halo 2.6 times as wide: for a disc of 200 pixels it grows from 400
    // to 1040.
    const float halo = across * HALO_SCALE * static_cast<float>(1 + 1.6 * covering.corona);
    // The size takes the same time as the place below, so the halo grows around its middle and not
    // out of its corner.
    _glides.put(lamp.halo.size, glm::vec2(halo), way);
    _glides.put(lamp.halo.at, middle - halo / 2, way);
    const double alpha = Numbers::hold_between(lamp.look.halo_opacity * glow * shine, 0.0, 1.0);
    _glides.put(lamp.halo.colour, glm::vec4(lamp.look.colour, alpha), fade);
}

void SkyBackdrop::_place_wanderer(const SkyState& state, double glide, double fade) {
    const Value& row = _table.drawing["wanderer"];
    const double way = _rise_or_set({&_wanderer}, _wanderer_up, state.wanderer.y > -0.1, glide);
    if (!_wanderer.shown) return;
    const float across = static_cast<float>(real_of(row, "sizePx", 54)) * width_share();
    _glides.put(_wanderer.size, glm::vec2(across), 0);
    // Like the lamps, it is placed by its corner, half its width up and left of the middle.
    _glides.put(_wanderer.at, _on_screen(state.wanderer) - across / 2, way);
    _glides.put(_wanderer.colour, glm::vec4(colour_of(row["colour"], {0.92f, 0.9f, 1}), real_of(row, "opacity", 0.9)),
                fade);
}

void SkyBackdrop::_place_comet(const SkyState& state, double glide) {
    constexpr Offset FROM{0.1, 0.92}, TO{0.88, 0.6};
    const Value& row = _table.drawing["comet"];
    const double share = state.comet;
    // The comet needs a dark sky: nothing at a star value of 0.8, 0.4 of its light at 1, all of it
    // from 1.3 on.
    const double darkness = Numbers::hold_between((state.frame.stars.value_or(1) - 0.8) / 0.5, 0.0, 1.0);
    // A share outside 0 to 1 means that no comet is crossing.
    const double way = _rise_or_set({&_comet}, _comet_up, share >= 0 && share <= 1 && darkness > 0, glide);
    if (!_comet.shown) return;
    const glm::vec2 from = _on_screen(FROM), path = _on_screen(TO) - from;
    const float length = static_cast<float>(real_of(row, "lengthPx", 260)) * width_share();
    const float thick = std::max(5 * width_share(), 2.0f);
    // The pivot is the right end of the streak, at half its thickness. The head therefore rides on
    // the path, and the tail trails behind it when the quad is turned.
    const glm::vec2 head(length, thick / 2);
    _glides.put(_comet.size, glm::vec2(length, thick), 0);
    _glides.put(_comet.pivot, head, 0);
    _glides.put(_comet.at, from + path * static_cast<float>(share) - head, way);
    _glides.put(_comet.turn, std::atan2(path.y, path.x), way);
    // The sine lets it brighten and fade along the way. Halfway, with the default opacity and a
    // darkness of 0.4, the alpha is 0.34.
    const double alpha = real_of(row, "opacity", 0.85) * std::sin(PI * share) * darkness;
    // While the comet sets, its share may lie past 1, where the sine is negative; the alpha is
    // then held at 0.
    _glides.put(_comet.colour, glm::vec4(1, 1, 1, std::max(alpha, 0.0)), way);
}

// The one colour that stands for the sky: the painted sky's own air if its row is found, else the
// present haze made opaque.
Colour SkyBackdrop::air() const {
    if (const SkyPainted::Row* const row = SkyPainted::row_of(_painted_id)) return row->air;
    return {_haze[0], _haze[1], _haze[2], 1};
}

// --- Rooms ---

void SkyBackdrop::set_room(std::string_view kind, double seconds) {
    if (kind == _room_kind) return;
    // Only the way from the open sky into a room is faded. Going from room to room, or back out,
    // switches at once.
    _sky_left = _room_kind.empty() && seconds > 0 ? 1 : 0;
    const auto fading = tween("room");
    if (_sky_left > 0)
        fading->run(
            [this](float share) {
                _sky_left = 1 - share;
                redraw();
            },
            seconds, Curve::SINE_IN_OUT);
    // Set only now, because the choice of the fade above needs the old kind.
    _room_kind = kind;
    _glides.stop();
    if (_finer) _finer->still();
    if (!kind.empty()) {
        const Value& look = Kinds::row(kind).enclosure["backdrop"];
        const auto colour = [&](std::string_view key, const Colour& otherwise) {
            // A colour text that can't be read as hex gives the fallback.
            return Colour::from_hex(text_of(look, key)).value_or(otherwise);
        };
        const Colour glow =
            colour("glow", ROOM_GLOW).with_alpha(static_cast<float>(real_of(look, "glowAlpha", ROOM_GLOW.a)));
        _room_gradient.picture = SkyQuad::keep(
            linear_gradient(4, 128, {{0, colour("top", ROOM_TOP)}, {1, colour("floor", ROOM_FLOOR)}}, true));
        // The rim has the same colour as the middle with no alpha, so the glow thins out without a
        // change of hue.
        _room_glow.picture = SkyQuad::keep(radial_gradient(256, 256, {{0, glow}, {1, glow.with_alpha(0)}}));
    }
    _lay_out();
}

// --- Painted skies ---

void SkyBackdrop::set_painted(std::string_view id) {
    if (id == _painted_id) return;
    // Stored before _load_picture(), which asks for the picture by this id.
    _painted_id = id;
    _glides.stop();
    if (_finer) _finer->still();
    if (id.empty())
        _panorama.reset();
    else
        _load_picture();
    // The material takes the panorama as it is now: the last one while a new one is awaited, or
    // none when the id is empty.
    if (_painted) _painted->values.set("panorama", _panorama);
    _lay_out();
}

// The last picture stays until the new one is here.
void SkyBackdrop::_load_picture() {
    if (!_painted) _painted = SkyPainted::material();
    // Tells an answer given within request() from one that comes later: only a late one fades in.
    // It is shared because the callback may outlive this function.
    const auto is_late = std::make_shared<bool>(false);
    SkyPainted::request(*this, _painted_id, [this, is_late, id = _painted_id](std::shared_ptr<Texture> panorama) {
        // Another sky may have been chosen in the meantime; an answer for the old id is dropped.
        if (id != _painted_id) return;
        // If a picture is still up, the new one takes its place without a fade.
        if (!_panorama && *is_late) _let_panorama_come();
        _panorama = std::move(panorama);
        _painted->values.set("panorama", _panorama);
        redraw();
    });
    *is_late = true;
}

// Players look at plain air by then.
void SkyBackdrop::_let_panorama_come() {
    constexpr double SECONDS = 0.6;
    // Set before the tween begins, so the new picture isn't seen at full strength for a moment.
    _panorama_share = 0;
    tween("panorama")
        ->run(
            [this](float share) {
                _panorama_share = share;
                redraw();
            },
            SECONDS);
}

void SkyBackdrop::_follow_camera() {
    const Camera* const camera = scene() ? scene()->root().camera() : nullptr;
    // Only a panorama under the open sky depends on where the camera looks.
    if (!camera || !_panorama || !_room_kind.empty()) return;
    const glm::vec2 view = size();
    const auto rays = SkyPainted::corner_rays(view.x / std::max(view.y, 1.0f), camera->fov, camera->off_centre);
    // The mat3 drops the camera's position, so walking leaves the painted sky in place and only
    // turning moves it. Transposing a pure rotation inverts it, which gives the way from the
    // camera to the world.
    const glm::mat4 turn = glm::transpose(glm::mat4(glm::mat3(camera->view_matrix())));
    // The material is written only when the turn or the rays have changed.
    if (turn == _seen_turn && rays == _seen_rays) return;
    _seen_turn = turn;
    _seen_rays = rays;
    _painted->values.set("cam_basis", turn);
    _painted->values.set("ray_top_left", rays.top_left);
    _painted->values.set("ray_bottom_right", rays.bottom_right);
}
