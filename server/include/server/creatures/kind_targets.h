// Ways to the things that creatures walk to: one target for each such kind.
#pragma once

class AreaServer;

namespace KindTargets {
void keep(AreaServer& area);  // again whenever such a thing has come or gone
}
