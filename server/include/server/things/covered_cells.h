// Which cells of a layer are under what stands or lies there.
#pragma once

#include "rules/world/spot.h"

class AreaServer;

namespace CoveredCells {

SpotSet all(const AreaServer& area, int layer);      // by anybody and anything
SpotSet big(const AreaServer& area, int layer);      // by things that need their cells for themselves
SpotSet solid(const AreaServer& area, int layer);    // by whatever closes a way, though the grid may not know it
SpotSet flat(const AreaServer& area, int layer);     // by rugs and the like
SpotSet passing(const AreaServer& area, int layer);  // by what goes away again
SpotSet carried(const AreaServer& area, int layer);  // by what closes a way until somebody lifts it
// On all layers, by doors, scrolls and the sites of houses: things of players leave these cells free.
CellSet kept_free(const AreaServer& area);

}  // namespace CoveredCells
