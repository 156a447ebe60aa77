// The stick and the keys as the camera sees them, and the drags that turn it.
#pragma once

#include <limits>

#include <glm/mat3x3.hpp>
#include <glm/vec2.hpp>

#include "client/control/octants.h"

namespace CameraFollow {

inline constexpr double STICKY_DEG = 7;  // a held way holds this far past its edge
inline constexpr bool SWINGS = false;    // the camera turns by itself behind the walk
inline constexpr double SWING_RATE = 0.9;
inline constexpr double SWING_EASE = 4;
inline constexpr double FOREVER = std::numeric_limits<double>::infinity();

int octant(const glm::vec2& stick, double yaw, int previous = Octants::NONE, double sticky_deg = STICKY_DEG);
int turned(int screen_octant, double yaw);
int lean(const glm::vec2& stick, double yaw, int held);

// How fast the camera would like to turn, in radians a second.
double auto_turn(int travel, double yaw, double since_pan_sec = FOREVER, bool swings = SWINGS);
double travel_across(int travel, double yaw);  // 0 is straight away from the camera, above 0 to its right
double swing_rate(int travel, double yaw, double since_pan_sec = FOREVER);

bool on_stick_side(float x, float view_width);
bool in_pan_area(const glm::vec2& at, const glm::vec2& view);
bool is_pan(const glm::vec2& from, const glm::vec2& at);
double yaw_after_pan(double yaw, float dx);
double tilt_after_pan(double tilt, float dy);
double wrap_yaw(double yaw);
double yaw_of(const glm::mat3& orientation);  // 0 for a camera that looks straight up or down

}  // namespace CameraFollow
