#include "scene/curve.h"

#include <cmath>

namespace {

constexpr float BACK = 1.70158f;  // overshoots by a tenth

float in(Curve curve, float t) {
    switch (curve) {
        case Curve::QUAD_IN:
            return t * t;
        case Curve::CUBIC_IN:
            return t * t * t;
        case Curve::SINE_IN:
            return 1 - std::cos(t * 1.57079633f);
        case Curve::BACK_IN:
            return t * t * ((BACK + 1) * t - BACK);
        default:
            return t;
    }
}

float in_out(Curve curve, float t) { return t < 0.5f ? in(curve, t * 2) * 0.5f : 1 - in(curve, 2 - t * 2) * 0.5f; }

}  // namespace

float eased(Curve curve, float share) {
    if (share <= 0) return 0;
    if (share >= 1) return 1;
    switch (curve) {
        case Curve::LINEAR:
            return share;
        case Curve::QUAD_IN:
        case Curve::CUBIC_IN:
        case Curve::SINE_IN:
        case Curve::BACK_IN:
            return in(curve, share);
        case Curve::QUAD_OUT:
            return 1 - in(Curve::QUAD_IN, 1 - share);
        case Curve::CUBIC_OUT:
            return 1 - in(Curve::CUBIC_IN, 1 - share);
        case Curve::SINE_OUT:
            return 1 - in(Curve::SINE_IN, 1 - share);
        case Curve::BACK_OUT:
            return 1 - in(Curve::BACK_IN, 1 - share);
        case Curve::QUAD_IN_OUT:
            return in_out(Curve::QUAD_IN, share);
        case Curve::CUBIC_IN_OUT:
            return in_out(Curve::CUBIC_IN, share);
        case Curve::SINE_IN_OUT:
            return in_out(Curve::SINE_IN, share);
        case Curve::BACK_IN_OUT:
            return in_out(Curve::BACK_IN, share);
        case Curve::EXPO_OUT:
            return 1 - std::exp2(-10 * share);
    }
    return share;
}
