// The end of whatever has no health left.
#pragma once

#include <string_view>

class AreaServer;
struct ComplexItem;

namespace Kills {

// Players die and wake again. All else is gone.
void kill(AreaServer& area, ComplexItem& victim, std::string_view cause);

}  // namespace Kills
