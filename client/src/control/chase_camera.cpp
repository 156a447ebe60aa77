#include "client/control/chase_camera.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>

namespace {

constexpr float CLOSE_PITCH = glm::radians(28.0f);
constexpr float LOW_PITCH = glm::radians(8.0f);  // no tilt goes below it
constexpr float TILT_CEILING = glm::radians(78.0f);
constexpr float CLOSE_LIFT = 0.6f;
constexpr float LOW_LIFT = 1.3f;
constexpr float LOW_REACH = 0.24f;  // below the close zoom the camera comes in only a little

}  // namespace

float ChaseCamera::closeness(float zoom) { return std::clamp((1 - zoom) / (1 - CLOSE_ZOOM), 0.0f, 1.0f); }

float ChaseCamera::lowness(float zoom) { return std::clamp((CLOSE_ZOOM - zoom) / (CLOSE_ZOOM - ZOOM_MIN), 0.0f, 1.0f); }

float ChaseCamera::pitch(float zoom, float tilt) {
    const float close = glm::mix(std::atan2(OFFSET.y, OFFSET.z), CLOSE_PITCH, closeness(zoom));
    const float look = glm::mix(close, LOW_PITCH, lowness(zoom));
    return tilt == 0 ? look : std::clamp(look + tilt, LOW_PITCH, TILT_CEILING);
}

float ChaseCamera::reach(float zoom) { return glm::mix(std::max(zoom, CLOSE_ZOOM), LOW_REACH, lowness(zoom)); }

glm::vec3 ChaseCamera::offset(float zoom, float yaw, float tilt) {
    const float distance = glm::length(OFFSET) * reach(zoom), look = pitch(zoom, tilt);
    const float back = distance * std::cos(look), up = distance * std::sin(look);
    return yaw == 0 ? glm::vec3(0, up, back) : glm::vec3(-std::sin(yaw) * back, up, std::cos(yaw) * back);
}

glm::vec3 ChaseCamera::focus_lift(float zoom) {
    return {0, glm::mix(CLOSE_LIFT * closeness(zoom), LOW_LIFT, lowness(zoom)), 0};
}

float ChaseCamera::rise_rows(float height, float zoom, float tilt) { return height / std::tan(pitch(zoom, tilt)); }

float ChaseCamera::horizon_on_screen(float zoom, float fov_deg) {
    return 0.5f - std::tan(pitch(zoom)) / (2 * std::tan(glm::radians(fov_deg) / 2));
}
