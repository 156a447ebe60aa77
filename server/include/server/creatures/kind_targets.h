// Ways to the things that creatures walk to: one target for each such kind.
#pragma once

#include <string_view>

class AreaServer;
struct ComplexItem;

namespace KindTargets {
void keep(AreaServer& area);  // again whenever such a thing has come or gone
// Where they go: the first that lives and that nobody owns.
ComplexItem* first_of(AreaServer& area, std::string_view kind);
}  // namespace KindTargets
