/*
 * Converts colour channels between the stored sRGB curve and linear light; the overloads for whole
 * colours run r, g and b through the scalar ones and pass alpha through unchanged.
 */
#include "scene/linear.h"

#include <cmath>

float to_linear(float stored) {
    return stored <= 0.04045f ? stored / 12.92f : std::pow((stored + 0.055f) / 1.055f, 2.4f);
}

float to_stored(float linear) {
    return linear <= 0.0031308f ? linear * 12.92f : 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f;
}

glm::vec4 to_linear(const Colour& colour) {
    return {to_linear(colour.r), to_linear(colour.g), to_linear(colour.b), colour.a};
}

Colour to_stored(const glm::vec4& light) {
    return {to_stored(light.r), to_stored(light.g), to_stored(light.b), light.a};
}
