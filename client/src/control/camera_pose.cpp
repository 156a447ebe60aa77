/*
 * Blends two camera poses by swinging round the focus instead of cutting straight across, so that
 * the camera doesn't dive towards what it looks at.
 */
#include "client/control/camera_pose.h"

#include <cmath>
#include <glm/glm.hpp>

#include "client/control/camera_follow.h"

CameraPose CameraPose::toward(const CameraPose& other, float share) const {
    // The end is met exactly, and a share above 1 doesn't overshoot.
    if (share >= 1) return other;
    const auto bearing_of = [](const glm::vec3& way) { return std::atan2(way.x, way.z); };
    const glm::vec3 from = place - focus, to = other.place - other.focus;
    const float from_far = glm::length(glm::vec2(from.x, from.z)), to_far = glm::length(glm::vec2(to.x, to.z));
    // Wrapped to take the short way round: from 170 to -170 degrees is a turn of 20, not of -340.
    const auto around = static_cast<float>(CameraFollow::wrap_yaw(bearing_of(to) - bearing_of(from)));
    const float bearing = bearing_of(from) + around * share, far = glm::mix(from_far, to_far, share);

    CameraPose pose = *this;
    pose.focus = glm::mix(focus, other.focus, share);
    pose.place =
        pose.focus + glm::vec3(std::sin(bearing) * far, glm::mix(from.y, to.y, share), std::cos(bearing) * far);
    pose.fov = glm::mix(fov, other.fov, share);
    pose.off_centre = glm::mix(off_centre, other.off_centre, share);
    return pose;
}
