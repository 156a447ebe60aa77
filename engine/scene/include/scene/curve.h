// How a change runs through its time.
#pragma once

enum class Curve : unsigned char {
    LINEAR,
    QUAD_IN,
    QUAD_OUT,
    QUAD_IN_OUT,
    CUBIC_IN,
    CUBIC_OUT,
    CUBIC_IN_OUT,
    SINE_IN,
    SINE_OUT,
    SINE_IN_OUT,
    BACK_IN,  // draws back first; out overshoots
    BACK_OUT,
    BACK_IN_OUT,
    EXPO_OUT,
};

float eased(Curve curve, float share);  // from 0 to 1
