// Creatures and goals for load tests and staging, as the settings ask for them.
#pragma once

class AreaServer;

namespace LoadPopulation {
void settle(AreaServer& area);
}
