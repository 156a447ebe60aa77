#include "rules/sky/sky_clock.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/numbers.h"
#include "rules/world/ground_types.h"

namespace {

constexpr int PHASES = HourTable::PHASES;

// Looks, lights and places belong to the middles of the phases: which two a position lies between, and how far on.
struct Between {
    explicit Between(double position) {
        const double from_middle = position - 0.5, whole = std::floor(from_middle);
        before = static_cast<int>(Numbers::positive_modulo(whole, PHASES));
        after = (before + 1) % PHASES;
        share = from_middle - whole;
    }
    int before, after;
    double share;
};

const HourTable::Phase& phase_row(const HourTable& table, int phase) {
    return table.phases[static_cast<std::size_t>((phase + PHASES) % PHASES)];
}

const HourFrame& pairing(const HourTable& table, int warm_phase, int cold_phase) {
    return table.pairings[static_cast<std::size_t>(warm_phase * PHASES + cold_phase)];
}

HourFrame::Colour blend(HourFrame::Colour colour, const HourFrame::Colour& to, double share) {
    for (std::size_t i = 0; i < colour.size(); ++i) colour[i] = Numbers::mix(colour[i], to[i], share);
    return colour;
}

// In phases a second.
double speed_of(const HourTable& table, SkyClock::Lamp lamp, double cycle) {
    return PHASES / SkyClock::period_sec(table, lamp, cycle);
}
// How fast the warm lamp catches up with the cold one.
double closing_speed(const HourTable& table, double cycle) {
    return speed_of(table, SkyClock::Lamp::WARM, cycle) - speed_of(table, SkyClock::Lamp::COLD, cycle);
}

constexpr HourFrame::Colour WHITE{1, 1, 1, 1}, NO_HAZE{0, 0, 0, 0};

}  // namespace

double SkyClock::cycle_sec(const HourTable& table, std::optional<double> wire_cycle) {
    return wire_cycle && *wire_cycle > 0 ? *wire_cycle : table.cycle_sec;
}

double SkyClock::period_sec(const HourTable& table, Lamp lamp, double cycle) {
    return cycle * (lamp == Lamp::WARM ? table.warm : table.cold).period_cycles;
}

double SkyClock::lamp_at(const HourTable& table, Lamp lamp, double elapsed_sec, double cycle) {
    const double turns =
        elapsed_sec / period_sec(table, lamp, cycle) + (lamp == Lamp::WARM ? table.warm : table.cold).offset_cycles;
    return Numbers::positive_modulo(turns, 1.0) * PHASES;
}

int SkyClock::phase_of(double position) {
    return static_cast<int>(Numbers::positive_modulo(std::floor(position), PHASES));
}

int SkyClock::hexagram(const HourTable& table, int warm_phase, int cold_phase) {
    return GroundTypes::kw_of(phase_row(table, warm_phase).trigram, phase_row(table, cold_phase).trigram);
}

double SkyClock::light_at(const HourTable& table, double position) {
    const Between at(position);
    return Numbers::mix(phase_row(table, at.before).light, phase_row(table, at.after).light, at.share);
}

// A smooth way through the places of all phases.
Offset SkyClock::position_at(const HourTable& table, double position) {
    const Between at(position);
    const double f = at.share, f2 = f * f, f3 = f2 * f;
    const auto along = [&](double Offset::* axis) {
        const auto p = [&](int way) { return phase_row(table, at.before + way).place.*axis; };
        return 0.5 * (2 * p(0) + (p(1) - p(-1)) * f + (2 * p(-1) - 5 * p(0) + 4 * p(1) - p(2)) * f2 +
                      (3 * p(0) - p(-1) - 3 * p(1) + p(2)) * f3);
    };
    return {along(&Offset::x), along(&Offset::y)};
}

HourFrame SkyClock::lerp_frame(const HourFrame& a, const HourFrame& b, double share) {
    HourFrame blended = a;
    for (const auto& [key, member] : HourFrames::NUMBER_KEYS) {
        const std::optional<double>& to = b.*member;
        std::optional<double>& part = blended.*member;
        part = part && to ? Numbers::mix(*part, *to, share) : part ? part : to;
    }
    for (const auto& [key, member] : HourFrames::COLOUR_KEYS) {
        const std::optional<HourFrame::Colour>& to = b.*member;
        std::optional<HourFrame::Colour>& part = blended.*member;
        part = part && to ? blend(*part, *to, share) : part ? part : to;
    }
    return blended;
}

HourFrame SkyClock::corner_blend(const HourTable& table, double warm_light, double cold_light) {
    const HourFrame up = lerp_frame(table.skies.blue, table.skies.day, warm_light);
    const HourFrame down = lerp_frame(table.skies.night, table.skies.gold, warm_light);
    return lerp_frame(down, up, cold_light);
}

HourFrame SkyClock::frame_at(const HourTable& table, double warm, double cold) {
    const Between w(warm), c(cold);
    const auto with_cold = [&](int phase) {
        return lerp_frame(pairing(table, w.before, phase), pairing(table, w.after, phase), w.share);
    };
    return lerp_frame(with_cold(c.before), with_cold(c.after), c.share);
}

SkyClock::Eclipse SkyClock::eclipse_at(const HourTable& table, double warm, double cold, double cycle) {
    const double closing = closing_speed(table, cycle), half_width = table.eclipse_sec / 2 * std::abs(closing);
    const double gap = Numbers::positive_modulo(warm - cold + PHASES / 2.0, PHASES) - PHASES / 2.0;
    Eclipse eclipse;
    eclipse.at = Numbers::positive_modulo(cold + gap / 2, PHASES);
    if (half_width <= 0) return eclipse;  // they never meet
    eclipse.weight = Numbers::smooth_step(0, 1, 1 - std::abs(gap) / half_width);
    if (eclipse.weight > 0) {
        // The place is the same all through it, so that no eclipse changes over in its middle.
        const double meeting = warm - gap / closing * speed_of(table, Lamp::WARM, cycle);
        eclipse.kind = light_at(table, meeting) >= table.dark_above ? EclipseKind::DARK : EclipseKind::FLARE;
    }
    return eclipse;
}

double SkyClock::seconds_to_eclipse(const HourTable& table, double warm, double cold, double cycle) {
    constexpr double STANDING = 0.00001;
    const double speed = closing_speed(table, cycle);
    if (std::abs(speed) < STANDING) return std::numeric_limits<double>::infinity();
    return Numbers::positive_modulo(speed > 0 ? cold - warm : warm - cold, PHASES) / std::abs(speed);
}

double SkyClock::seconds_to_eclipse_start(const HourTable& table, double warm, double cold, double cycle) {
    return seconds_to_eclipse(table, warm, cold, cycle) - table.eclipse_sec / 2;
}

SkyClock::Hour SkyClock::hour(const HourTable& table, double elapsed_sec, double cycle) {
    return hour_of(table, lamp_at(table, Lamp::WARM, elapsed_sec, cycle),
                   lamp_at(table, Lamp::COLD, elapsed_sec, cycle), cycle);
}

SkyClock::Hour SkyClock::hour_of(const HourTable& table, double warm, double cold, double cycle) {
    Hour hour;
    hour.warm = warm;
    hour.cold = cold;
    hour.warm_phase = phase_of(warm);
    hour.cold_phase = phase_of(cold);
    hour.hexagram = hexagram(table, hour.warm_phase, hour.cold_phase);
    hour.frame = frame_at(table, warm, cold);
    hour.eclipse = eclipse_at(table, warm, cold, cycle);
    if (hour.eclipse.weight > 0) {
        const bool is_dark = hour.eclipse.kind == EclipseKind::DARK;
        hour.frame =
            lerp_frame(hour.frame, is_dark ? table.skies.eclipse_dark : table.skies.eclipse_flare, hour.eclipse.weight);
    }
    return hour;
}

const HourFrame* SkyClock::zone_for(const HourTable& table, std::string_view area_slug) {
    const auto zone = table.zones.find(area_slug);
    return zone == table.zones.end() ? nullptr : &zone->second;
}

HourFrame SkyClock::with_zone(HourFrame frame, const HourFrame& zone) {
    if (zone.tint) {
        HourFrame::Colour tint = frame.tint.value_or(WHITE);
        for (std::size_t i = 0; i < tint.size(); ++i) tint[i] *= (*zone.tint)[i];
        frame.tint = tint;
    }
    // Two hazes mix by their amounts.
    const HourFrame::Colour here = zone.haze.value_or(NO_HAZE), of_hour = frame.haze.value_or(NO_HAZE);
    if (const double sum = of_hour[3] + here[3]; zone.haze && sum > 0) {
        frame.haze = blend(of_hour, here, here[3] / sum);
        frame.haze->back() = std::min(sum, 1.0);
    }
    for (const auto member : {&HourFrame::haze_near, &HourFrame::haze_far, &HourFrame::fireflies})
        if (frame.*member && zone.*member) *(frame.*member) *= *(zone.*member);
    if (zone.vignette) frame.vignette = frame.vignette.value_or(0) + *zone.vignette;
    return frame;
}

bool SkyClock::is_plain_day(const HourFrame& frame) {
    const HourFrame::Colour tint = frame.tint.value_or(WHITE);
    return std::min({tint[0], tint[1], tint[2]}) >= 0.999 && frame.vignette.value_or(0) <= 0.001;
}

SkyClock::ShownLook SkyClock::shown_look(const HourFrame& frame, bool grading, bool indoor) {
    ShownLook shown;
    if (grading) {
        const HourFrame::Colour tint = frame.tint.value_or(WHITE);
        for (std::size_t i = 0; i < 3; ++i) shown.tint[i] = std::min(tint[i], 1.0);
        shown.vignette = frame.vignette.value_or(0);
    }
    if (!indoor) shown.haze = frame.haze.value_or(NO_HAZE).back();
    return shown;
}

bool SkyClock::big_step(const ShownLook& a, const ShownLook& b) {
    double largest = std::max(std::abs(a.vignette - b.vignette), std::abs(a.haze - b.haze));
    for (std::size_t i = 0; i < 3; ++i) largest = std::max(largest, std::abs(a.tint[i] - b.tint[i]));
    return largest > BIG_STEP;
}

double SkyClock::elapsed_sec(std::int64_t epoch_ms, std::int64_t server_now_ms, std::int64_t local_at_receipt_ms,
                             std::int64_t local_now_ms) {
    return static_cast<double>(local_now_ms + (server_now_ms - local_at_receipt_ms) - epoch_ms) / 1000.0;
}
