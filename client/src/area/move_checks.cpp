#include "client/area/move_checks.h"

#include <algorithm>

bool MoveChecks::forbid(const MoveRules::Move& move) const {
    return std::any_of(_checks.begin(), _checks.end(),
                       [&](const Forbids& forbids) { return forbids && forbids(move); });
}
