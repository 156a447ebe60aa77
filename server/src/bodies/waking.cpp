#include "server/bodies/waking.h"

#include <vector>

#include "core/log.h"
#include "rules/bodies/death_rules.h"
#include "rules/rounds/duel_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/resting.h"
#include "server/bodies/ways_out.h"
#include "server/door/transfers.h"
#include "server/people/watchers.h"
#include "server/rounds/arena_edges.h"
#include "server/things/covered_cells.h"

bool Waking::may_stand_again(const ComplexItem& body) const {
    const Cell& cell = body.grid_position;
    if (_area.grid.is_lava(cell) && !_area.health->burns(body.id)) return false;  // it came while nobody was there
    return _area.resting->sat_down_from(body.id) || _has_room(cell);
}

bool Waking::_has_room(const Cell& cell) const {
    return DeathRules::may_stand(_area.grid, cell) && !CoveredCells::big(_area, cell.layer).contains(cell);
}

void Waking::wake(ComplexItem& body) {
    body.hp = body.hp_max;
    if (!body.account_id.empty() && _area.config.home_of == body.account_id) return stand_up_here(body, Rise::YES);
    std::optional<Cell> cell = _cell_outside_arena(body);
    if (!cell && _area.config.rise_here) cell = _rise_here_cell(body.grid_position.layer);
    if (!cell) return send_home(body, "death");
    _area.arrivals->put(body, *cell, Rise::YES);
    ArenaEdges::keep_out(_area, body);
    Log::line("[world %s] %s stands up again at %d,%d", _area.settings.area_id, body.id, cell->x, cell->y);
}

// Nothing when it did not fall in one, or where the dead go home from it.
std::optional<Cell> Waking::_cell_outside_arena(const ComplexItem& body) const {
    const int region = RegionRules::index_at(_area.regions, body.grid_position);
    if (region < 0) return std::nullopt;
    const Region& arena = _area.regions[static_cast<std::size_t>(region)];
    if (text_of(arena.arena, "respawn") != "outside") return std::nullopt;
    return DuelRules::outside_cell(_area.grid, arena, body.grid_position, _area.occupied_cells(), _area.regions);
}

std::optional<Cell> Waking::_rise_here_cell(int layer) {
    const auto is_free = _area.ways_out->free_ground(layer);
    std::vector<Cell> free;
    for (int y = 0; y < _area.grid.height; ++y)
        for (int x = 0; x < _area.grid.width; ++x)
            if (is_free({x, y, layer})) free.emplace_back(x, y, layer);
    if (free.empty()) return std::nullopt;
    return _random.pick(free);
}

Cell Waking::free_cell_for(const ComplexItem& body) {
    const Cell& cell = body.grid_position;
    return _has_room(cell) && !_area.ways_out->is_shut_in(body, cell) ? cell : _area.ways_out->free_cell_near(cell);
}

void Waking::stand_up_here(ComplexItem& body, Rise rise, const std::optional<Cell>& where) {
    Cell cell = where.value_or(_area.entry_cell());
    cell.layer = body.grid_position.layer;
    Occupancy occupied = _area.occupied_cells();
    if (AreaServer::is_present(body)) occupied.leave(body.grid_position, body.cell_slot, Kinds::row(body.kind).big);
    if (!DeathRules::may_stand(_area.grid, cell) || _area.grid.is_portal(cell) || occupied.anyone_at(cell) ||
        _area.ways_out->is_shut_in(body, cell))
        cell = _area.ways_out->free_cell_near(cell);
    _area.arrivals->put(body, cell, rise);
    ArenaEdges::keep_out(_area, body);
    Log::line("[world %s] %s stands up again at %d,%d", _area.settings.area_id, body.id, cell.x, cell.y);
}

// Watchers have no home but their ground.
void Waking::send_home(ComplexItem& body, std::string_view reason) {
    if (_area.watchers->is_one(body.account_id)) return stand_up_here(body, Rise::YES, _area.watchers->wake_cell());
    Portal home;
    home.dest_special = "home_area";
    _area.transfers->begin(body.id, {.from = {}, .door = Transfers::Door{home, {}, {}}, .reason = std::string(reason)});
}
