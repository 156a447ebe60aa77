// Creatures that mend whoever is hurt around them, whatever their side.
#pragma once

#include <cstdint>

class AreaServer;

namespace Healers {

void mend(AreaServer& area, std::int64_t now_ms);

}  // namespace Healers
