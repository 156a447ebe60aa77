/*
 * Lays optional extras over a base star sky: a second star layer, planets, shooting stars and a
 * twinkle, each switched on by an object row in the hour table. The constructor reads those rows,
 * apply() hands goals for one SkyState to the shared Glides, and step() runs what has a clock of
 * its own, the twinkle and a flight. The near star quad belongs to the caller, yet its picture is
 * reused here and its own_alpha is written here. After still(), an apply() must come before step()
 * does anything.
 */
#include "client/sky/finer_sky.h"

#include <cmath>

#include "core/numbers.h"

namespace {

// The streak brightens from a clear tail at 0 to full white at 0.93, then falls to nothing at 1,
// so the tip in front has a soft edge.
const std::shared_ptr<Texture>& shooting_picture() {
    static const auto picture = SkyQuad::keep(linear_gradient(
        64, 4, {{0, {1, 1, 1, 0}}, {0.7f, {0.85f, 0.9f, 1, 0.4f}}, {0.93f, {1, 1, 1, 1}}, {1, {1, 1, 1, 0}}}));
    return picture;
}

const std::shared_ptr<Texture>& planet_picture() {
    static const auto picture = SkyQuad::keep(radial_gradient(
        16, 16, {{0, {1, 1, 1, 1}}, {0.35f, {1, 1, 1, 1}}, {0.6f, {1, 1, 1, 0.35f}}, {1, {1, 1, 1, 0}}}));
    return picture;
}

// Only a list of exactly two entries counts as a span; with any other length the fallback is
// taken.
FinerSky::Between span_of(const Value& pair, FinerSky::Between otherwise) {
    const Value::Array& ends = pair.items();
    return ends.size() == 2 ? FinerSky::Between{ends[0].as_real(), ends[1].as_real()} : otherwise;
}

}  // namespace

// Lays a tiled quad so that it covers the view at any drift, and returns the fraction to be passed
// as last next time. Two spare tiles in width suffice because the left edge rests between one and
// two tiles outside the view. When the fraction wraps, say from 0.9 to 0.1, the quad first jumps
// from -1.9 to -0.9 tiles and then glides to -1.1, a short move onward instead of a long one back.
float drift_tiles(SkyQuad& quad, Glides& glides, double tile, double drift, float last, const glm::vec2& offset,
                  const glm::vec2& view, double glide) {
    const auto side = static_cast<float>(tile);
    const auto fraction = static_cast<float>(Numbers::positive_modulo(drift + offset.x, 1.0));
    quad.tile = side;
    quad.size[0] = view.x + 2 * side;
    quad.size[1] = view.y + (offset.y > 0 ? side : 0);
    if (glide > 0 && fraction < last - 0.5f) quad.at[0] += side;  // a whole tile further looks the same
    glides.put(quad.at[0], -(1 + fraction) * side, glide);
    glides.put(quad.at[1], -offset.y * side, glide);
    return fraction;
}

// The near quad must have its picture before this runs, since the far layer takes the same one.
FinerSky::FinerSky(const Value& hour_table, SkyQuad& near) : _near(near) {
    using SkyExtras::piece;
    if (const Value& row = piece(hour_table, "farStars"); row.is_object()) {
        const FinerSky::Between offset = span_of(row["offset"], {0, 0});
        far = {real_of(row, "tilePx", 380), real_of(row, "opacity", 0.21), real_of(row, "driftRatio", 0.45),
               glm::vec2(offset.low, offset.high)};
    }
    if (const Value& row = piece(hour_table, "twinkle"); row.is_object()) {
        _twinkles = true;
        _period = std::max(real_of(row, "periodSec", 9), 1.0);
        _depth = Numbers::hold_between(real_of(row, "depth", 0.3), 0.0, 1.0);
        // It needs a second layer: the nearer one once more, half a tile aside.
        if (!far) far = {STARS_TILE_PX, STARS_OPACITY, 1, glm::vec2(0.5f)};
    }
    if (far) far_stars.picture = near.picture;
    if (const Value& row = piece(hour_table, "planets"); row.is_object()) {
        _planets_above = real_of(row, "aboveY", 0.6);
        _planet_px = real_of(row, "sizePx", 6);
        _planet_opacity = real_of(row, "opacity", 0.75);
        for (const Value& body : row["bodies"].items()) {
            if (!body.is_object()) continue;
            Planet& planet = planets.emplace_back();
            planet.way = SkyExtras::Planet::read(body);
            const Value::Array& colour = body["colour"].items();
            // A colour with fewer than three parts leaves the planet's default as it is.
            for (int i = 0; i < 3 && colour.size() >= 3; ++i)
                planet.colour[i] = static_cast<float>(colour[static_cast<std::size_t>(i)].as_real());
            planet.dot.picture = planet_picture();
        }
    }
    if (const Value& row = piece(hour_table, "shootingStars"); row.is_object()) {
        _shoots = true;
        _rules = SkyExtras::ShootingStars::read(row);
        _flights = {span_of(row["band"], {0.66, 0.95}), span_of(row["angleDeg"], {16, 38}),
                    real_of(row, "travelPx", 230),      real_of(row, "lengthPx", 90),
                    real_of(row, "durationSec", 0.4),   real_of(row, "opacity", 0.75)};
        shooting.picture = shooting_picture();
    }
    still();
}

// Callers stop their glides first, because a running one would go on writing the alphas cleared
// here. With _shown false, the next apply() puts things in place without a glide, and the near
// stars get back the full alpha that the twinkle may have lowered.
void FinerSky::still() {
    _shown = false;
    far_stars.alpha() = shooting.alpha() = 0;
    for (Planet& planet : planets) planet.dot.alpha() = 0, planet.dot.shown = false;
    shooting.shown = false;
    _near.own_alpha = 1;
    _flown = next_shot = -1;
}

void FinerSky::apply(const SkyState& state, const glm::vec2& view, float width, Glides& glides, double glide,
                     double fade) {
    // The first call after still() has no earlier places to glide from, but the fade is kept, so
    // the extras come up softly.
    if (!std::exchange(_shown, true)) {
        glide = 0;
        _twinkled = 0;
    }
    const double stars = state.frame.stars.value_or(1);
    if (far) {
        const auto alpha = static_cast<float>(Numbers::hold_between(far->opacity * stars, 0.0, 1.0));
        glides.put(far_stars.alpha(), alpha, fade);
        _far_fraction = drift_tiles(far_stars, glides, std::max(far->tile_px * width, 1.0),
                                    state.star_drift * far->drift_ratio, _far_fraction, far->offset, view, glide);
    }
    _apply_planets(state, view, width, glides, glide, fade);
    if (!_shoots) return;
    const SkyExtras::Planned plan =
        SkyExtras::shooting_step(_rules, state.elapsed, next_shot, state.to_eclipse, stars, _random.real());
    // The new time is kept before the comet is looked at, so a shot that falls due while the comet
    // crosses is dropped.
    next_shot = plan.next;
    const bool comet_crosses = state.comet >= 0 && state.comet <= 1;
    if (plan.fire && !comet_crosses) shoot(view, width);
}

void FinerSky::_apply_planets(const SkyState& state, const glm::vec2& view, float width, Glides& glides, double glide,
                              double fade) {
    const auto size = static_cast<float>(std::max(_planet_px * width, 2.0));
    // With the default opacity of 0.75, a star value of 1 gives 0.5, and the full 0.75 is reached
    // at 1.5.
    const auto alpha =
        static_cast<float>(_planet_opacity * Numbers::hold_between(state.frame.stars.value_or(1) / 1.5, 0.0, 1.0));
    for (Planet& planet : planets) {
        SkyQuad& dot = planet.dot;
        // A dot whose goal is dark stays shown while its present alpha can still be seen, so it
        // fades out before it is skipped.
        const bool was_shown = std::exchange(dot.shown, alpha > 0.004f || dot.alpha() > 0.004f);
        if (!dot.shown) continue;
        const Offset at = SkyExtras::planet_at(planet.way, _planets_above, state.elapsed, std::max(state.cycle, 1.0));
        // Sky places count y upwards and the screen counts it downwards. Half the size is taken
        // off because the quad is placed by its corner.
        const glm::vec2 corner = glm::vec2(at.x, 1 - at.y) * view - size / 2;
        glides.put(dot.size, glm::vec2(size), 0);
        glides.put(dot.at, corner, was_shown ? glide : 0);
        glides.put(dot.colour, glm::vec4(planet.colour, alpha), fade);
    }
}

// Tells whether the sky must be drawn again.
bool FinerSky::step(double seconds) {
    if (!_shown) return false;
    if (_twinkles) {
        _twinkled = std::fmod(_twinkled + seconds, _period);
        // The two layers swing against each other. With a depth of 0.3 and a period of 9 seconds,
        // near and far stand at 1 and 0.7 at the start, and at 0.7 and 1 after 4.5 seconds.
        const double share = 0.5 - 0.5 * std::cos(2 * PI * _twinkled / _period);
        _near.own_alpha = static_cast<float>(1 - _depth * share);
        far_stars.own_alpha = static_cast<float>(1 - _depth * (1 - share));
    }
    if (_flown >= 0) {
        _flown += seconds;
        const double share = _flown / std::max(_flights.sec, 0.05);
        if (share >= 1)
            _flown = -1, shooting.shown = false;
        else
            _fly(static_cast<float>(share));
        // This also holds for the step that ends the flight, so the hidden streak is wiped from
        // the screen.
        return true;
    }
    return _twinkles && _near.alpha() > 0;
}

void FinerSky::draw(Pen& pen) const {
    far_stars.draw(pen);
    for (const Planet& planet : planets) planet.dot.draw(pen);
    shooting.draw(pen);
}

// --- Shooting stars ---

glm::vec2 FinerSky::_lay_flight(const glm::vec2& view, float width) {
    // The order of the random draws is part of the result: pose_shooting() seeds them to get the
    // same flight again. A band of 0.66 to 0.95 above the bottom becomes 0.34 to 0.05 below the
    // top.
    const double x = _random.real(0.12, 0.88), y = 1 - _random.real(_flights.band.low, _flights.band.high);
    const double angle = glm::radians(_random.real(_flights.angle_deg.low, _flights.angle_deg.high));
    const double side = _random.real() < 0.5 ? -1 : 1;
    // The y part is positive for angles between 0 and 180 degrees, which is downwards on the
    // screen, so only the side is left to chance.
    const glm::vec2 way(side * std::cos(angle), std::sin(angle));
    const auto length = std::max(static_cast<float>(_flights.length_px) * width, 4.0f);
    shooting.size[0] = shooting.pivot[0] = length;  // its head is at the right end
    shooting.size[1] = std::max(2.4f * width, 1.5f);
    shooting.pivot[1] = shooting.size[1] / 2;
    shooting.turn = std::atan2(way.y, way.x);
    _path = way * static_cast<float>(_flights.travel_px) * width;
    return glm::vec2(x, y) * view;
}

void FinerSky::_fly(float share) {
    for (int i = 0; i < 2; ++i) shooting.at[i] = _head[i] + _path[i] * share - shooting.pivot[i];
    // The light rises over the first 0.3 of the way and sinks over the rest: half the opacity at
    // 0.15, all of it at 0.3, half again at 0.65.
    shooting.alpha() = static_cast<float>(_flights.opacity) * (share < 0.3f ? share / 0.3f : (1 - share) / 0.7f);
}

// Starts a flight at once and replaces one still under way. It moves on only through step().
void FinerSky::shoot(const glm::vec2& view, float width) {
    if (!_shoots) return;
    _head = _lay_flight(view, width);
    _flown = 0;
    shooting.shown = true;
    _fly(0);
}

// Holds one flight still at the given share, at full opacity. The same number, view and width give
// the same flight. The result is the head's place in pixels, or (-1, -1) if nothing is shown.
glm::vec2 FinerSky::pose_shooting(float share, std::uint64_t which, const glm::vec2& view, float width) {
    _flown = -1;
    shooting.shown = _shoots && share >= 0;
    if (!shooting.shown) return {-1, -1};
    _random = Random(which);
    _head = _lay_flight(view, width);
    _fly(share);
    shooting.alpha() = static_cast<float>(_flights.opacity);
    return _head + _path * share;
}
