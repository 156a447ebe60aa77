#include "rules/sky/sky_extras.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/numbers.h"

const Value& SkyExtras::piece(const Value& hour_table, std::string_view name) {
    static const Value OFF;
    const Value& extras = hour_table["extras"];
    return flag_of(extras, "enabled") && flag_of(extras[name], "enabled") ? extras[name] : OFF;
}

SkyExtras::ShootingStars SkyExtras::ShootingStars::read(const Value& piece) {
    ShootingStars rules;
    rules.min_sec = real_of(piece, "minSec", rules.min_sec);
    rules.max_sec = std::max(rules.min_sec, real_of(piece, "maxSec", rules.max_sec));
    rules.stars_above = real_of(piece, "starsAbove", rules.stars_above);
    if (const Value& row = piece["flurry"]; flag_of(row, "enabled")) {
        Flurry flurry;
        flurry.prelude_sec = real_of(row, "preludeSec", flurry.prelude_sec);
        flurry.gap_min_sec = real_of(row, "gapMinSec", flurry.gap_min_sec);
        flurry.gap_max_sec = std::max(flurry.gap_min_sec, real_of(row, "gapMaxSec", flurry.gap_max_sec));
        flurry.stars_above = real_of(row, "starsAbove", flurry.stars_above);
        rules.flurry = flurry;
    }
    return rules;
}

bool SkyExtras::ShootingStars::in_prelude(double to_eclipse_start_sec) const {
    return flurry && to_eclipse_start_sec > 0 && to_eclipse_start_sec <= flurry->prelude_sec;
}

SkyExtras::Planned SkyExtras::shooting_step(const ShootingStars& rules, double now, double next,
                                            double to_eclipse_start_sec, double stars, double draw) {
    const bool prelude = rules.in_prelude(to_eclipse_start_sec);
    const double ordinary = now + Numbers::mix(rules.min_sec, rules.max_sec, draw);
    const bool clock_moved_back = next > now + rules.max_sec + 1;
    if (next < 0 || clock_moved_back) return {false, prelude ? now : ordinary};
    if (prelude && next > now + rules.flurry->gap_max_sec) next = now;
    if (now < next) return {false, next};
    if (!prelude) return {stars >= rules.stars_above, ordinary};
    return {stars >= rules.flurry->stars_above,
            now + Numbers::mix(rules.flurry->gap_min_sec, rules.flurry->gap_max_sec, draw)};
}

SkyExtras::Planet SkyExtras::Planet::read(const Value& row) {
    Planet planet;
    planet.centre = {real_of(row, "cx", planet.centre.x), real_of(row, "cy", planet.centre.y)};
    planet.radius = {real_of(row, "rx", planet.radius.x), real_of(row, "ry", planet.radius.y)};
    planet.period_cycles = real_of(row, "periodCycles", planet.period_cycles);
    planet.offset_cycles = real_of(row, "offsetCycles", planet.offset_cycles);
    return planet;
}

Offset SkyExtras::planet_at(const Planet& planet, double above_y, double elapsed_sec, double cycle_sec) {
    const double period = std::max(cycle_sec * planet.period_cycles, 1.0);
    const double angle = 2 * std::numbers::pi * (elapsed_sec / period + planet.offset_cycles);
    const double centre = std::max(planet.centre.y, above_y);
    const double rise = Numbers::hold_between(planet.radius.y, 0.0, centre - above_y);
    return {planet.centre.x + planet.radius.x * std::cos(angle), centre + rise * std::sin(angle)};
}
