#include "client/travel/flight_path.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "core/text.h"

namespace {

constexpr float ORBIT_RADIUS = 1.1f, HOVER_RADIUS = 0.8f;
constexpr double ORBIT_SPEED = 1.6, HOVER_SPEED = 1.2;
constexpr double CIRCLE_RAMP_SEC = 0.6;

double circles_from(bool is_exact) {
    using namespace FlightPath;
    return is_exact ? MIN_FLIGHT_SEC : MIN_FLIGHT_SEC * OUTBOUND_CAP + ORBIT_AFTER_SEC;
}

std::string key_of(std::string_view name) {
    std::string key = Text::lower(name);
    std::erase(key, ' ');
    return key;
}

}  // namespace

glm::vec3 FlightPath::arc_point(const glm::vec3& from, const glm::vec3& to, float rise, double share) {
    const auto u = static_cast<float>(std::clamp(share, 0.0, 1.0));
    return glm::mix(from, to, u) + glm::vec3(0, rise * 4 * u * (1 - u), 0);
}

double FlightPath::outbound_progress(double elapsed, bool is_exact) {
    return std::min(elapsed / MIN_FLIGHT_SEC, is_exact ? 1.0 : OUTBOUND_CAP);
}

double FlightPath::inbound_seconds(double elapsed) { return std::max(MIN_FLIGHT_SEC - elapsed, MIN_BEND_SEC); }

bool FlightPath::is_circling(double elapsed, bool is_exact) { return elapsed > circles_from(is_exact); }

// It spirals out from where the ball is, and sways.
glm::vec3 FlightPath::circle_offset(double elapsed, bool is_exact) {
    const double seconds = std::max(elapsed - circles_from(is_exact), 0.0);
    const double angle = seconds * (is_exact ? HOVER_SPEED : ORBIT_SPEED);
    const double radius = (is_exact ? HOVER_RADIUS : ORBIT_RADIUS) * Numbers::smooth_step(0, CIRCLE_RAMP_SEC, seconds);
    return glm::dvec3(radius * std::cos(angle), radius * 0.25 * std::sin(angle / 2), radius * std::sin(angle));
}

double FlightPath::nudge_blend(double share, double from) {
    return from >= 1 ? 1 : Numbers::smooth_step(from, 1, share);
}

FlightAim FlightPath::aim_at_sky(const glm::vec3& feet) {
    return {.to = feet + glm::vec3(SKY_OUT, SKY_HEIGHT, -SKY_OUT)};
}

Cell FlightPath::home_arrival_cell(const glm::ivec2& size) { return {size.x / 2, 1}; }

bool FlightPath::is_same_place(std::string_view name, std::string_view other) {
    const std::string key = key_of(name);
    return !key.empty() && key == key_of(other);
}
