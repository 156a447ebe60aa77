// Which cells of a layer are under what stands or lies there.
#pragma once

#include "rules/world/cell.h"

class AreaServer;

namespace CoveredCells {

CellSet big(const AreaServer& area, int layer);    // by things that need their cells for themselves
CellSet solid(const AreaServer& area, int layer);  // by whatever closes a way, though the grid may not know it
CellSet flat(const AreaServer& area, int layer);   // by rugs and the like
CellSet doors(const AreaServer& area, int layer);  // by portals to lands

}  // namespace CoveredCells
