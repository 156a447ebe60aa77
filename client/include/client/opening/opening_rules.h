// How the game opens: the title dissolves over a ball of light that hangs over an empty sky, and beats; once the area
// stands, the ball comes down on a beat and bursts into the player's body; then comes the HUD, piece by piece.
#pragma once

#include <cstdint>

#include "client/control/camera_pose.h"
#include "core/clock.h"
#include "core/colour.h"

// Times are in seconds. Whoever comes through a door has all of it twice as fast.
namespace OpeningRules {

enum class Phase : unsigned char { DISSOLVE, HOLD, DESCENT, LAND, HUD, DONE };
const char* name_of(Phase phase);

inline constexpr double DISSOLVE = 1.5, MIN_HOLD = 0.5, DESCENT = 1.6, BURST = 0.18;
inline constexpr double HUD_GAP = 0.15, HUD_FADE = 0.25, HUD_OUT = 0.4;
inline constexpr double WORD_AFTER = 5;  // while the ball hangs there, it says enough by itself
constexpr double seconds(double time, bool door) { return door ? time / 2 : time; }

struct Shown {
    bool world, ball, body, hud;
    bool camera;  // the opening has it
    bool input;   // the player's counts
};
Shown shown(Phase phase);

// --- The heartbeat ---

struct Beat {
    double period = 1.2;
    double rise = 0.1, fall = 0.65;  // shares of it
    float flash = 0.8f, swell = 0.3f, flash_halo = 0.3f, swell_halo = 0.06f;
    double ring_delay = 0.08, ring_life = 0.7;
    float ring_from = 0.3f, ring_to = 1.5f, ring_alpha = 0.6f, ring_width = 0.14f;
};
inline constexpr Beat BEAT;
inline constexpr double BEAT_CATCH = 0.08;  // so late after a beat one still goes on it
inline constexpr double FIRST_BEAT = 0.8;   // so that the earliest descent falls on one

double beat_wait(double since_start);  // until a beat to go down on
bool may_descend(Phase phase, double since_start, bool world_ready);
Phase step(Phase phase, double in_phase, bool leaves);  // what comes next; the hold lasts until the ball leaves

// --- The HUD's stages, and the word about the way ---

inline constexpr int HUD_STAGES = 3;
double hud_stage_delay(int stage, bool door = false);
double hud_seconds(bool door = false);
constexpr std::int64_t word_after_ms(bool holding, std::int64_t otherwise) {
    return holding ? Clock::ms_of(WORD_AFTER) : otherwise;
}

// --- Where the ball hangs, and the camera ---

inline constexpr glm::vec3 HOLD_LOOK{0, 1.3f, 8.5f};  // the camera's place, from the ball
inline constexpr float HEAD_Y = 1.62f;                // where the ball ends, over the feet
inline constexpr float HOLD_MIN_HEIGHT = 24;

float hold_height(int arrival_row, float fov);  // so high that nothing of the area is in the picture
glm::vec3 hold_ball(const glm::vec3& feet, float height);
CameraPose hold_pose(const glm::vec3& ball);
glm::vec3 descent_mid_ball(const glm::vec3& ball, const glm::vec3& feet);
CameraPose descent_mid_pose(const glm::vec3& ball, const glm::vec3& feet, float zoom);
CameraPose chase_pose(const glm::vec3& feet, float zoom);
bool below_frame(const CameraPose& pose, const glm::vec3& point);

}  // namespace OpeningRules
