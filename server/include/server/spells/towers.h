// Towers that spells made: each stands for its time.
#pragma once

class AreaServer;

namespace Towers {

void fall_when_due(AreaServer& area);

}  // namespace Towers
