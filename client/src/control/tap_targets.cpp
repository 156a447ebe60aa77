#include "client/control/tap_targets.h"

#include <algorithm>

bool TapTargets::any_under(const glm::vec2& at) const {
    return std::any_of(_targets.begin(), _targets.end(),
                       [&](const Target& target) { return target.is_under && target.is_under(at); });
}

bool TapTargets::take(const glm::vec2& at) const {
    return std::any_of(_targets.begin(), _targets.end(),
                       [&](const Target& target) { return target.take && target.take(at); });
}
