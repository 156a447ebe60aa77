// How long and how far the bodies' small motions go, for each sort of node: the one table of what differs.
#pragma once

#include <cstdint>

struct BodyNumbers {
    float snap_cells = 0;       // a place farther away than this is reached at once
    float jump_peak = 0;        // of the model over the feet, in the middle of a jump
    std::int64_t flash_ms = 0;  // how long a blow shows

    // Of people who rest, in a grown person's size.
    struct Rest {
        float seat_down = 0, seat_ahead = 0;  // from the seat to the feet
        float bed_up = 0;                     // from the bed to them
        float lies_up = 0;                    // from the ground to the middle of who lies there
        float name_up = 0, name_back = 0;     // from the feet to a sleeper's name
    } rest = {};
};

namespace Bodies {

inline constexpr BodyNumbers PERSON{4, 0.6f, 140, {0.45f, 0.05f, -0.08f, 0.2f, 0.65f, 0.8f}};
inline constexpr BodyNumbers RIGGED{4, 0.3f, 140, {0.5f, 0.3f, 0.09f, 0, 0.55f, 0.6f}};  // with bones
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
