#include "client/control/octants.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/numbers.h"

int Octants::octant_of(Way way) {
    const auto* found = std::find(RING.begin(), RING.end(), way);
    return found == RING.end() ? NONE : static_cast<int>(found - RING.begin());
}

double Octants::exact(const glm::vec2& offset) {
    return std::atan2(static_cast<double>(offset.y), static_cast<double>(offset.x)) / (std::numbers::pi / 4);
}

int Octants::nearest(double exact) { return wrapped(static_cast<int>(Numbers::round_half_away(exact))); }

double Octants::apart(double exact, double octant) { return Numbers::positive_modulo(exact - octant + 4, 8.0) - 4; }

int Octants::lean(double exact, int octant) { return apart(exact, octant) >= 0 ? 1 : -1; }
