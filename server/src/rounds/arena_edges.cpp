#include "server/rounds/arena_edges.h"

#include "core/log.h"
#include "rules/rounds/duel_rules.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/rounds/arenas.h"

namespace {

void put_back_in(AreaServer& area, ComplexItem& body, const Region& ring) {
    const Occupancy occupied = area.occupied_cells();
    const auto cell = FreeCells::nearest(area.grid, body.grid_position, [&](const Cell& free) {
        return ring.rect.holds(free) && FreeCells::can_place(area.grid, free, occupied);
    });
    if (cell) area.arrivals->put(body, *cell, Rise::NO);
}

}  // namespace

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

void ArenaEdges::hold(AreaServer& area) {
    for (const Region& ring : area.regions) {
        if (!DuelRules::is_duel(ring) || area.arenas->state_of(ring.id) == DuelRules::State::OVER) continue;
        for (auto& [id, body] : area.entities) {
            if (body.account_id.empty() || !body.is_alive() || area.doing(id).dying) continue;
            const bool is_inside = ring.rect.holds(body.grid_position);
            if (is_inside == area.arenas->admits(ring.id, body.account_id)) continue;
            if (is_inside)
                keep_out(area, body);
            else if (DuelRules::boundary_up(area.arenas->state_of(ring.id)))
                put_back_in(area, body, ring);
            else
                area.arenas->has_stepped(body);
        }
    }
}
