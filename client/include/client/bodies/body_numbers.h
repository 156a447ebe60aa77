// How long and how far the bodies' small motions go, for each sort of node: the one table of what differs.
#pragma once

#include <cstdint>

struct BodyNumbers {
    float snap_cells = 0;       // a place farther away than this is reached at once
    float jump_peak = 0;        // of the model over the feet, in the middle of a jump
    std::int64_t flash_ms = 0;  // how long a blow shows
};

namespace Bodies {

inline constexpr BodyNumbers PERSON{4, 0.6f, 140};
inline constexpr BodyNumbers CREATURE{6, 0.3f, 120};  // the peak of a hop over one cell
inline constexpr BodyNumbers THING{0, 0, 140};        // it doesn't glide

// Of all people.
inline constexpr float MOVE_SPEED = 5;  // cells a second
inline constexpr float CATCH_UP_CELLS = 1.5f;
inline constexpr float TURN_SPEED = 12;  // share of the way round, for each second
inline constexpr float ATTACK_SECONDS = 0.45f;
inline constexpr float LIE_SECONDS = 0.5f;
inline constexpr float RISE_SECONDS = 0.9f;

}  // namespace Bodies
