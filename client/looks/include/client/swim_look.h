// How things look in the water: one set of rules for all that swims, wades and floats. Lengths grow with the body's
// scale, unless they are said to be of the water.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/world/cell.h"
#include "scene/space.h"

namespace SwimLook {

inline constexpr float SURFACE = 0.25f;  // of deep water, above the feet
float surface_above_feet(double wade, double sink);

// How a body comes into the water, or out of it.
enum Way : std::uint8_t {
    AT_ONCE,  // it was there when it came into view
    GO_IN,
    DROPPED  // what it stood on went under
};
inline constexpr float IN_SECONDS = 0.32f;
inline constexpr float OUT_SECONDS = 0.3f;
inline constexpr float CLIMB = 0.18f;          // the height of the arc on the way out
inline constexpr float CREATURE_SINK = 0.35f;  // share of a wading creature's height that is under water

// First it sinks, then it tips. How much of either is done at that share of the way in.
float sink_part(float share);
float tip_part(float share);

// A swimmer's own rings.
inline constexpr float FIRST_RING_SECONDS = 0.4f;
float body_ring_gap(double phase);

// --- A body whose limbs turn on pivots ---
inline constexpr float SIMPLE_TILT = 1.0821041f;  // 62°
inline constexpr float SIMPLE_PIVOT = 1.05f;      // the height about which it tips
inline constexpr float SIMPLE_BELOW = 0.2f;       // how far that point is under water
inline constexpr float SIMPLE_STROKE = 7;         // radians a second
inline constexpr float SIMPLE_KICK = 0.35f;
inline constexpr float STILL_TILT = 0.55f;    // share of the tilt without a move
inline constexpr float STILL_STROKE = 0.45f;  // and of the stroke

// --- A body with a skeleton: `still` goes from 0, stroking, to 1, upright ---
inline constexpr float TIP_FROM = 0.4f;  // share of the way in from which it tips and strokes
inline constexpr float SETTLE_SECONDS = 0.3f;
inline constexpr float STILL_RATE = 4;
inline constexpr float STILL_POSE = 0;  // who treads water keeps the pose of the stroke
inline constexpr float STROKE_SPEED = 1.8f;
inline constexpr float CROSS_IN = 0.2f;
inline constexpr float CROSS_OUT = 0.24f;
glm::mat4 pose(float still, float scale, float surface);                           // of the model in its node
glm::mat4 blend(float share, float still, float scale, float surface, float arc);  // part of the way in

// --- Floating things: lengths of the water ---
inline constexpr float DECK_ABOVE = 0.16f;  // of the top that bodies stand on, over the surface
constexpr float deck_top(float surface_height) { return surface_height + DECK_ABOVE; }

inline constexpr double BOB_SECONDS = 2.6;
inline constexpr double BOB = 0.035;
inline constexpr double BOB_ROLL = 0.0349065850398866;  // 2°
struct Bob {
    double rise = 0, roll = 0;
};
Bob bob_at(double seconds, double phase);
double phase_of(std::string_view id);  // from 0 to 1, so that no two bob alike

inline constexpr double SETTLE_LAST = 4;  // seconds before it sinks
inline constexpr double SETTLE_DEPTH = 0.06;
double settle_at(double seconds, double sink_in);  // how much lower it lies; `sink_in` below 0: it never sinks

inline constexpr double THING_FIRST_RING = 0.15;
double ring_gap(double phase, int rings);  // the wait after so many rings

inline constexpr float SINK_SECONDS = 0.8f;
inline constexpr float SINK_DEPTH = 0.9f;
inline constexpr double SINK_DROP_SECONDS = 0.35;  // until the bodies on it drop into the water

// Of a thing that went under unseen: how it lay, from the cells that it covered.
::Way facing_from_cells(std::string_view kind, const std::vector<Cell>& cells);
Cell anchor_of(const std::vector<Cell>& cells, const Cell& otherwise);

// --- Loot and rugs on the water ---
inline constexpr double LOOT_BOB = 0.7;
inline constexpr double LOOT_SIT = 0.04;
inline constexpr double LOOT_RING = 0.35;
inline constexpr double LOOT_RING_SECONDS = 1.5;
inline constexpr double LOOT_SINK_SECONDS = 0.7;
inline constexpr double LOOT_SINK_DEPTH = 0.5;
inline constexpr double RUG_SINK_SECONDS = 0.4;
inline constexpr double RUG_AHEAD = 0.45;

inline constexpr std::string_view NO_ROOM = "There's no room in the water for that";

// Swims without being at home in the water: it wades, and only sinks in.
bool creature_wades(std::string_view kind);

}  // namespace SwimLook
