#include "server/homes/land_portals.h"

#include "rules/homes/land_rules.h"
#include "server/area_server.h"

void LandPortals::note(const ComplexItem& thing) {
    if (LandRules::is_portal_kind(thing.kind)) _standing.set(thing.id, thing.grid_position);
}

const ComplexItem* LandPortals::at(const Cell& cell) const {
    for (const auto& [id, place] : _standing)
        if (place == cell) return _area.find(id);
    return nullptr;
}

SpotSet LandPortals::spots_on(int layer) const {
    SpotSet spots;
    for (const auto& [id, place] : _standing)
        if (place.layer == layer) spots.insert(place);
    return spots;
}
