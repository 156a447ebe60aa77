// Rounds in which new bodies are judged: a build that has one lines them up in the village, and can light them by a
// plain day. No other shows any of it.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"
#include "scene/light.h"
#include "scene/view.h"

class SkyBackdrop;

namespace Lookdev {

inline constexpr float THIN_GROW = 0.035f, MEDIUM_GROW = 0.07f;
inline constexpr Colour INK{0.13f, 0.09f, 0.11f};
inline constexpr Colour DAY_SKY{0.56f, 0.78f, 0.96f}, DAY_AMBIENT{1, 0.98f, 0.94f}, DAY_SUN{1, 0.96f, 0.88f};
inline constexpr float DAY_AMBIENT_ENERGY = 0.7f, DAY_SUN_ENERGY = 1.1f;
inline constexpr glm::vec3 DAY_SUN_ANGLE{-62, -30, 0};

const std::string& round_name();  // empty: none
inline bool active() { return !round_name().empty(); }

// A body to judge.
struct Option {
    std::string slug;    // of its set, and its character's seed
    std::string letter;  // over its head
    bool mask = false;   // it wears colours of the line-up
    std::string holds;
};
std::vector<Option> options();

bool daylight();
void set_daylight(bool on);  // for the worlds to come
void apply_daylight(Surroundings& around, DirectionalLight& sun, SkyBackdrop* sky);

}  // namespace Lookdev
