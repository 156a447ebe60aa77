#include "client/area/portals.h"

#include <utility>

void Portals::build() {
    for (PortalNode* door : std::exchange(_doors, {})) door->free_later();
    for (const auto& [cell, portal] : grid().portals) {
        PortalNode& door = make<PortalNode>(PortalNode::Look{.dest_name = portal.dest_name});
        lay_on(cell, door);
        _doors.push_back(&door);
    }
}
