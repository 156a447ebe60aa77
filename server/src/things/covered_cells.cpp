/*
 * Gathers the cells that things cover on a layer, for code that must know where there is space.
 * The functions for a layer share the walk in under and differ only in the test they hand it.
 * kept_free is built from other sources and takes no layer. Each call collects a fresh set, so the
 * result is a snapshot that later moves don't change.
 */
#include "server/things/covered_cells.h"

#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/thing_ids.h"
#include "server/area_server.h"
#include "server/homes/houses.h"
#include "server/spells/scrolls.h"

namespace {

// Of all things on the layer that the test takes. What floats covers nothing.
template <class Test>
SpotSet under(const AreaServer& area, int layer, Test&& is_one) {
    SpotSet cells;
    for (const auto& [id, thing] : area.entities) {
        if (thing.grid_position.layer != layer || !is_one(thing, Kinds::row(thing.kind)) || area.doing(id).afloat)
            continue;
        // A thing can cover several cells; where two overlap, the set holds the cell once.
        for (const Cell& cell : PlacementRules::cells_under(thing)) cells.insert(cell);
    }
    return cells;
}

}  // namespace

SpotSet CoveredCells::all(const AreaServer& area, int layer) {
    return under(area, layer, [](const ComplexItem&, const KindRow&) { return true; });
}

SpotSet CoveredCells::big(const AreaServer& area, int layer) {
    // Bodies with an account never count here, however big their kind is.
    return under(area, layer,
                 [](const ComplexItem& thing, const KindRow& kind) { return thing.account_id.empty() && kind.big; });
}

SpotSet CoveredCells::solid(const AreaServer& area, int layer) {
    return under(area, layer, [](const ComplexItem& thing, const KindRow&) { return CarryRules::is_solid(thing); });
}

SpotSet CoveredCells::passing(const AreaServer& area, int layer) {
    return under(area, layer, [](const ComplexItem& thing, const KindRow&) { return CarryRules::is_passing(thing); });
}

SpotSet CoveredCells::carried(const AreaServer& area, int layer) {
    return under(area, layer, [](const ComplexItem& thing, const KindRow&) {
        // The prefix narrows the solid things to those put down from somebody's arms or restored
        // as such.
        return CarryRules::is_solid(thing) && thing.id.starts_with(ThingIds::CARRIED);
    });
}

CellSet CoveredCells::kept_free(const AreaServer& area) {
    // A copy of the reserved cells, to which the scrolls and the portal doors are added.
    CellSet cells = area.houses->reserved();
    for (const Cell& scroll : area.scrolls->cells()) cells.insert(scroll);
    for (const auto& [door, way] : area.grid.portals) cells.insert(door);
    return cells;
}

SpotSet CoveredCells::flat(const AreaServer& area, int layer) {
    return under(area, layer, [](const ComplexItem&, const KindRow& kind) { return kind.flat; });
}
