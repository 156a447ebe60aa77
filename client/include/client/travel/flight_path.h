// The way of the light ball from a door to the next area, as plain numbers. The firefly roads follow it, too.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "client/opening/opening_rules.h"
#include "rules/world/cell.h"
#include "scene/space.h"

// Where a door leads, as far as players are told.
struct WayOut {
    std::string name = {};
    bool is_room = false;
    bool is_home = false;
    std::optional<Cell> arrival = {};
};

// Where a flight goes before anybody has said where it ends.
struct FlightAim {
    glm::vec3 to{0};
    std::string island = {};  // none in sight: it flies into the sky
    glm::vec3 origin{0};      // of the island
    bool is_exact = false;    // it ends over the arrival itself
};

namespace FlightPath {

inline constexpr double MIN_FLIGHT_SEC = 0.9;  // of the way out: nobody lands sooner
inline constexpr double MIN_BEND_SEC = 0.3;    // of every other way
inline constexpr double MAX_FLIGHT_SEC = 12;   // then it ends wherever it is
inline constexpr double OUTBOUND_CAP = 0.72;   // so far it flies without knowing where to land
inline constexpr double ORBIT_AFTER_SEC = 0.35;

inline constexpr float HEAD_Y = OpeningRules::HEAD_Y;  // of the ball, over the feet
inline constexpr float OUTBOUND_RISE = 8, INBOUND_RISE = 2.5f;
inline constexpr float SKY_HEIGHT = 14, SKY_OUT = 10;  // of the place in the sky, as seen from the door

// It climbs first, and stands that much above the straight line in its middle.
glm::vec3 arc_point(const glm::vec3& from, const glm::vec3& to, float rise, double share);
double outbound_progress(double elapsed, bool is_exact = false);
double inbound_seconds(double elapsed);

// While nobody answers, it circles: over the landing, or where it has got to.
bool is_circling(double elapsed, bool is_exact);
glm::vec3 circle_offset(double elapsed, bool is_exact);
// How much of a late correction counts, which was heard of at `from`.
double nudge_blend(double share, double from);

FlightAim aim_at_sky(const glm::vec3& feet);
Cell home_arrival_cell(const glm::ivec2& size);  // inside the door in the middle of its northern wall
bool is_same_place(std::string_view name, std::string_view other);  // as people write them

}  // namespace FlightPath
