/*
 * Puts a body back on its feet, either in this area or by starting a transfer to its home area.
 * Standing up here picks a cell, claims a slot in it, tells the players and then reads the signs
 * beside the body. The new position must therefore be set before those last two steps.
 */
#include "server/waking.h"

#include <algorithm>

#include "core/log.h"
#include "rules/death_rules.h"
#include "rules/kinds.h"
#include "rules/mini_game.h"
#include "rules/placement_rules.h"
#include "server/area_server.h"
#include "server/sign_quests.h"
#include "server/transfers.h"

bool Waking::may_stand_again(const ComplexItem& body) const {
    const Cell& cell = body.grid_position;
    if (!DeathRules::may_stand(_area.grid, cell)) return false;
    for (const auto& [id, thing] : _area.entities) {
        // Small and absent things do not block. The body itself is skipped, or a big one would be
        // stopped by the cells it covers.
        if (&thing == &body || !Kinds::row(thing.kind).big || !AreaServer::is_present(thing)) continue;
        const auto covered = PlacementRules::cells_facing(thing.kind, thing.grid_position, thing.facing);
        if (std::ranges::find(covered, cell) != covered.end()) return false;
    }
    return true;
}

void Waking::stand_up_here(ComplexItem& body, bool rise, std::optional<Cell> where) {
    Cell cell = where.value_or(_area.entry_cell());
    cell.layer = body.grid_position.layer;
    Occupancy occupied = _area.occupied_cells();
    const bool big = Kinds::row(body.kind).big;
    // A present body gives up its old slot first, or it would be in its own way when it rises
    // where it lies.
    if (AreaServer::is_present(body)) occupied.leave(body.grid_position, body.cell_slot, big);
    // When no neighbour is free either, the wanted cell is taken after all, so the body gets a
    // place in any case.
    if (!DeathRules::may_stand(_area.grid, cell) || _area.grid.is_portal(cell) || occupied.anyone_at(cell))
        cell = MiniGame::free_neighbour(_area.grid, cell, occupied).value_or(cell);
    body.grid_position = cell;
    body.cell_slot = occupied.take(cell, 0, big);
    _area.outbox.to_all("player_revived", Value::object({{"entityId", body.id},
                                                         {"x", cell.x},
                                                         {"y", cell.y},
                                                         {"layer", cell.layer},
                                                         {"slot", body.cell_slot},
                                                         {"rise", rise}}));
    Log::line("[world %s] %s stands up again at %d,%d", _area.settings.area_id, body.id, cell.x, cell.y);
    _area.sign_quests->read_beside(body);
}

void Waking::send_home(const ComplexItem& body, std::string_view reason) {
    Portal home;
    home.dest_special = "home_area";
    _area.transfers->begin(body.id, {.from = {}, .door = Transfers::Door{home, {}, {}}, .reason = std::string(reason)});
}
