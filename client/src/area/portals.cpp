#include "client/area/portals.h"

#include <utility>

#include "client/models/great_door.h"

void Portals::build() {
    for (Node3D* door : std::exchange(_doors, {})) door->free_later();
    for (const auto& [cell, portal] : grid().portals) {
        const PortalNode::Look look{.dest_name = portal.dest_name};
        Node3D* const door =
            portal.look == "great" ? static_cast<Node3D*>(&make<GreatDoor>(look)) : &make<PortalNode>(look);
        lay_on(cell, *door);
        _doors.push_back(door);
    }
}
