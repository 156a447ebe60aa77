#include "client/area/portals.h"

#include <utility>

#include "client/ground/ground_surface.h"

void Portals::build() {
    for (PortalNode* door : std::exchange(_doors, {})) door->free_later();
    for (const auto& [cell, portal] : _grid->portals) {
        PortalNode& door = make<PortalNode>(PortalNode::Look{.dest_name = portal.dest_name});
        door.stand_on(cell, GroundMesh::surface_height(*_grid, cell));
        _doors.push_back(&door);
    }
}

void Portals::reseat(const CellRect& changed) {
    for (PortalNode* door : _doors)
        if (changed.holds(door->cell())) door->stand_on(door->cell(), GroundMesh::surface_height(*_grid, door->cell()));
}
