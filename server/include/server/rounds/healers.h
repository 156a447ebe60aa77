// Creatures that mend whoever is hurt around them, but for the hostile ones.
#pragma once

#include <cstdint>

class AreaServer;

namespace Healers {

void mend(AreaServer& area, std::int64_t now_ms);

}  // namespace Healers
