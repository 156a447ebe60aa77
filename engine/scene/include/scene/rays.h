// What a ray meets, and how far ahead: in lengths of its `along`, whatever that is. Nothing when it misses.
#pragma once

#include <optional>

#include "scene/mesh.h"

std::optional<float> meets(const Ray& ray, const Box& box);  // at once from within
std::optional<float> meets(const Ray& ray, const Surface& surface);
