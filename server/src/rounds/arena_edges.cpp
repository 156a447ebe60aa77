#include "server/rounds/arena_edges.h"

#include "core/log.h"
#include "rules/rounds/duel_rules.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/rounds/arenas.h"

bool ArenaEdges::bars(const AreaServer& area, const ComplexItem& body, const Cell& from, const Cell& to) {
    if (area.regions.empty()) return false;
    if (area.arenas->holds_still(body)) return true;
    const Region *left = area.region_at(from), *entered = area.region_at(to);
    if (left == entered) return false;
    const auto holds = [&](const Region* ring, bool entering) {
        return ring && DuelRules::is_duel(*ring) &&
               !DuelRules::may_cross(area.arenas->state_of(ring->id),
                                     {.entering = entering,
                                      .is_body = !body.account_id.empty(),
                                      .admitted = area.arenas->admits(ring->id, body.account_id)});
    };
    return holds(left, false) || holds(entered, true);
}

void ArenaEdges::keep_out(AreaServer& area, ComplexItem& body) {
    const Region* ring = area.region_at(body.grid_position);
    if (body.account_id.empty() || !ring || !DuelRules::is_duel(*ring)) return;
    if (area.arenas->admits(ring->id, body.account_id)) return;
    const auto cell =
        DuelRules::outside_cell(area.grid, *ring, body.grid_position, area.occupied_cells(), area.regions);
    if (!cell) return;
    Log::line("[world %s] %s stood in arena %s unadmitted — moved out to %d,%d", area.settings.area_id, body.id,
              ring->id, cell->x, cell->y);
    area.arrivals->put(body, *cell, Rise::NO);
}
