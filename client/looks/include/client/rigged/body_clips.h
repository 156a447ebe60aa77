// The clips of a body with bones: which of them it has, and which one plays while it does what it does.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "scene/clip.h"

enum class BodyClip : std::uint8_t { IDLE, WALK, RUN, JUMP, ATTACK, CRAWL, FALL, SIT, SIT_TALK, TALK, SWIM, TREAD };

// The clip of each sort, by its name in the clip player; empty: the body has none.
struct BodyClips {
    static constexpr std::size_t COUNT = 12;
    static constexpr std::string_view SHARED = "shared";  // the library that several sets play from

    std::array<std::string, COUNT> names;
    float walk_speed = 1.6f, run_speed = 1.25f;  // at which nobody's feet slide at a person's pace

    const std::string& name(BodyClip clip) const { return names[static_cast<std::size_t>(clip)]; }
    bool has(BodyClip clip) const { return !name(clip).empty(); }
    static bool loops(BodyClip clip);

    // As the set tells, out of its own clips; or out of the shared ones alone, where it plays from those.
    static BodyClips read(const Value& about, const ClipLibrary& clips, bool are_shared);
    // What names have in common that mean the same clip: "Run 02" and "run_2".
    static std::string matching(std::string_view name);
};

// What a body is doing in this frame.
struct Doing {
    bool acts = false;   // it strikes or leaps, which plays to its end
    float in_water = 0;  // how far it has got into it, or is still in it; who only wades isn't
    bool swims = false, treads = false;
    bool sits = false, talks = false;
    bool moves = false, runs = false;
    bool flies = false;
    float cadence = 1;  // of its steps, beside those of a grown person at his own pace
};

struct ClipChoice {
    static constexpr float BLEND = 0.12f;  // seconds

    BodyClip clip = BodyClip::IDLE;
    float speed = 1;
    float blend = BLEND;
    friend bool operator==(const ClipChoice&, const ClipChoice&) = default;
};
// Nothing: the clip that plays goes on.
std::optional<ClipChoice> clip_for(const Doing& doing, const BodyClips& clips);
