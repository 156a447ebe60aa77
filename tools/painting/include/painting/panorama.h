// Panoramas: all that can be seen around and below a place high up in the air.
#pragma once

#include <cstdint>
#include <functional>

#include "scene/picture.h"
#include "scene/space.h"

// The colour in a direction, as stored; north is −z. `apart` is how far two neighbouring looks stand apart, in radians.
using Seen = std::function<glm::vec3(const glm::vec3& way, float apart)>;

// All bearings across, with north in the middle, and the elevations down its height.
Picture paint_panorama(int width, float top_deg, float bottom_deg, const Seen& seen);

// Noise without an end, around 0 and mostly within −1 and 1. What is finer than `finest` is left out.
float rough(const glm::vec2& at, std::uint32_t seed);
float rough(glm::vec2 at, int octaves, float finest, std::uint32_t seed);
float lumpy(glm::vec2 at, int octaves, float finest, std::uint32_t seed);   // round heads with creases between, from 0
float heaped(glm::vec2 at, int octaves, float finest, std::uint32_t seed);  // round heads on round heads, up to 1
