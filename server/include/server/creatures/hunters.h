// Which creatures go after players by themselves.
#pragma once

struct ComplexItem;

namespace Hunters {

bool hunts_players(const ComplexItem& creature);

}  // namespace Hunters
