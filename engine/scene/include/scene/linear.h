// Stored colours (sRGB) and linear light.
#pragma once

#include "core/colour.h"
#include "scene/space.h"

float to_linear(float stored);
float to_stored(float linear);
glm::vec4 to_linear(const Colour& colour);  // the alpha as it is
Colour to_stored(const glm::vec4& light);
