#include "client/opening/opening_rules.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "client/control/chase_camera.h"

namespace {

using Phase = OpeningRules::Phase;

constexpr double SOONEST = OpeningRules::DISSOLVE + OpeningRules::MIN_HOLD;

constexpr float TALLEST = 9;  // that stands on an area
constexpr float HOLD_MARGIN = 4;

}  // namespace

const char* OpeningRules::name_of(Phase phase) {
    constexpr const char* NAMES[] = {"dissolve", "hold", "descent", "land", "hud", "done"};
    return NAMES[static_cast<int>(phase)];
}

OpeningRules::Shown OpeningRules::shown(Phase phase) {
    switch (phase) {
        case Phase::DISSOLVE:
        case Phase::HOLD:
            return {.world = false, .ball = true, .body = false, .hud = false, .camera = true, .input = false};
        case Phase::DESCENT:
            return {.world = true, .ball = true, .body = false, .hud = false, .camera = true, .input = false};
        case Phase::LAND:
            return {.world = true, .ball = true, .body = true, .hud = false, .camera = false, .input = true};
        case Phase::HUD:
        case Phase::DONE:
            break;
    }
    return {.world = true, .ball = false, .body = true, .hud = true, .camera = false, .input = true};
}

// --- The heartbeat ---

double OpeningRules::beat_wait(double since_start) {
    const double into = since_start - FIRST_BEAT;
    if (into < 0) return -into;
    const double since_last = std::fmod(into, BEAT.period);
    return since_last <= BEAT_CATCH ? 0 : BEAT.period - since_last;
}

bool OpeningRules::may_descend(Phase phase, double since_start, bool world_ready) {
    return (phase == Phase::HOLD || phase == Phase::DISSOLVE) && world_ready && since_start >= SOONEST;
}

Phase OpeningRules::step(Phase phase, double in_phase, bool leaves) {
    switch (phase) {
        case Phase::DISSOLVE:
            return leaves ? Phase::DESCENT : in_phase >= DISSOLVE ? Phase::HOLD : phase;
        case Phase::HOLD:
            return leaves ? Phase::DESCENT : phase;
        case Phase::DESCENT:
            return in_phase >= DESCENT ? Phase::LAND : phase;
        case Phase::LAND:
            return in_phase >= BURST ? Phase::HUD : phase;
        case Phase::HUD:
            return in_phase >= hud_seconds() ? Phase::DONE : phase;
        case Phase::DONE:
            break;
    }
    return phase;
}

double OpeningRules::hud_stage_delay(int stage, bool door) {
    return std::clamp(stage, 0, HUD_STAGES - 1) * seconds(HUD_GAP, door);
}

double OpeningRules::hud_seconds(bool door) { return hud_stage_delay(HUD_STAGES - 1, door) + seconds(HUD_FADE, door); }

// --- Where the ball hangs, and the camera ---

// What lies nearer is steeper below the camera, so the far edge decides.
float OpeningRules::hold_height(int arrival_row, float fov) {
    const float lower_edge = std::atan2(HOLD_LOOK.y, HOLD_LOOK.z) + fov / 2;
    const float ahead = static_cast<float>(arrival_row) + 0.5f + HOLD_LOOK.z;
    return std::max(HOLD_MIN_HEIGHT, ahead * std::tan(lower_edge) + TALLEST - HOLD_LOOK.y + HOLD_MARGIN);
}

glm::vec3 OpeningRules::hold_ball(const glm::vec3& feet, float height) { return feet + glm::vec3(0, height, 0); }

CameraPose OpeningRules::hold_pose(const glm::vec3& ball) { return {.focus = ball, .place = ball + HOLD_LOOK}; }

CameraPose OpeningRules::chase_pose(const glm::vec3& feet, float zoom) {
    const glm::vec3 focus = feet + ChaseCamera::focus_lift(zoom);
    return {.focus = focus, .place = focus + ChaseCamera::offset(zoom)};
}

glm::vec3 OpeningRules::descent_mid_ball(const glm::vec3& ball, const glm::vec3& feet) {
    return (ball + feet + glm::vec3(0, HEAD_Y, 0)) / 2.0f;
}

// Both the ball and the place where it will land are in the picture.
CameraPose OpeningRules::descent_mid_pose(const glm::vec3& ball, const glm::vec3& feet, float zoom) {
    const glm::vec3 place = (hold_pose(ball).place + chase_pose(feet, zoom).place) / 2.0f;
    const auto below = [&place](const glm::vec3& point) { return std::atan2(place.y - point.y, place.z - point.z); };
    const float pitch = (below(descent_mid_ball(ball, feet)) + below(feet)) / 2;
    return {.focus = place + glm::vec3(0, -std::sin(pitch), -std::cos(pitch)), .place = place};
}

bool OpeningRules::below_frame(const CameraPose& pose, const glm::vec3& point) {
    const glm::vec3 seen = glm::lookAt(pose.place, pose.focus, glm::vec3(0, 1, 0)) * glm::vec4(point, 1);
    return -seen.z <= 0 || -seen.y > -seen.z * std::tan(pose.fov / 2);
}
