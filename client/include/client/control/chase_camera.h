// Where the chase camera stands: behind and above the body that it follows, for a zoom, a yaw and a tilt.
#pragma once

#include <glm/vec3.hpp>

// Yaws are bearings: 0 looks north, a quarter turn looks east. A tilt above 0 looks further down.
namespace ChaseCamera {

inline constexpr glm::vec3 OFFSET{0, 9, 7};  // from its focus, at zoom 1
inline constexpr float CLOSE_ZOOM = 0.28f;
inline constexpr float ZOOM_MIN = 0.16f;
inline constexpr float ZOOM_MAX = 2.4f;

float closeness(float zoom);  // from 0 at zoom 1 to 1 at the close zoom
float lowness(float zoom);    // from 0 at the close zoom to 1 at the smallest

float pitch(float zoom, float tilt = 0);  // of the look, below the horizontal
float reach(float zoom);                  // times the distance at zoom 1
glm::vec3 offset(float zoom, float yaw = 0, float tilt = 0);
glm::vec3 focus_lift(float zoom);

// How many rows of ground a body of that height covers up the screen, beyond its own cell.
float rise_rows(float height, float zoom, float tilt = 0);
// A share of the screen's height from its top edge; below 0 there is no sky in view.
float horizon_on_screen(float zoom, float fov_deg);

}  // namespace ChaseCamera
