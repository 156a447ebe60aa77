#include "server/bodies/waking.h"

#include <vector>

#include "core/log.h"
#include "rules/bodies/death_rules.h"
#include "rules/bodies/flight_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/rounds/duel_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/free_cells.h"
#include "rules/world/ground_reach.h"
#include "rules/world/movement.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/resting.h"
#include "server/bodies/steps.h"
#include "server/door/transfers.h"
#include "server/ground/live_ground.h"
#include "server/people/watchers.h"
#include "server/rounds/arena_edges.h"
#include "server/things/covered_cells.h"

namespace {

bool leads_to_any(const AreaGrid& grid, const GroundEditRules::ReachLabels& labels, const Cell& from, bool leaps) {
    std::vector<Cell> reached = {from};
    CellSet known = {from};
    const auto reach = [&](const Movement::Verdict& end) {
        if (end.result == Movement::OK && known.insert(end.cell).second) reached.push_back(end.cell);
    };
    for (std::size_t next = 0; next < reached.size(); ++next) {
        const Cell cell = reached[next];
        if (GroundEditRules::label_at(grid, labels, cell) >= 0) return true;
        for (const Way way : WAYS) {
            reach(Movement::judge(cell, way, false, grid, {}));
            for (const bool running : {false, true})
                if (leaps) reach(Movement::judge_jump(cell, way, running, false, grid));
        }
    }
    return false;
}

}  // namespace

bool Waking::may_stand_again(const ComplexItem& body) const {
    const Cell& cell = body.grid_position;
    if (_area.grid.is_lava(cell) && !_area.health->burns(body.id)) return false;  // it came while nobody was there
    return _area.resting->sat_down_from(body.id) ||
           (DeathRules::may_stand(_area.grid, cell) && !CoveredCells::big(_area, cell.layer).contains(cell) &&
            !_is_shut_in(body));
}

// One can leap down to where no step leads up again. Towers fall, and owners clear their land.
bool Waking::_is_shut_in(const ComplexItem& body) const {
    const Cell& cell = body.grid_position;
    const GroundEditRules::Context place = _area.live_ground->place_on(cell.layer);
    if (GroundEditRules::label_at(_area.grid, *place.before_labels, cell) >= 0) return false;
    const bool leaps = _area.steps->may_jump_here(body);
    if (leaps && FlightRules::form_flies(body.form)) return false;

    const bool is_owner = LandRules::is_owner(_area.config.land_of, body.account_id);
    const AreaGrid grid = GroundEditRules::without_things(
        _area.grid, is_owner ? CoveredCells::all(_area, cell.layer) : place.passing, cell.layer);
    const std::vector<Cell> ends = place.starts();
    const GroundEditRules::ReachLabels labels = GroundEditRules::reach_labels(grid, cell.layer, ends);
    return !GroundEditRules::labels_of(grid, labels, ends).empty() && !leads_to_any(grid, labels, cell, leaps);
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
    const auto is_free = _free_ground(layer);
    std::vector<Cell> free;
    for (int y = 0; y < _area.grid.height; ++y)
        for (int x = 0; x < _area.grid.width; ++x)
            if (is_free({x, y, layer})) free.emplace_back(x, y, layer);
    if (free.empty()) return std::nullopt;
    return _random.pick(free);
}

// Anywhere dry and free from where one gets out again.
std::function<bool(const Cell&)> Waking::_free_ground(int layer) {
    const AreaGrid& grid = _area.grid;
    const GroundEditRules::Context place = _area.live_ground->place_on(layer);
    return [&grid, labels = place.before_labels, occupied = _area.occupied_cells(),
            covered = CoveredCells::big(_area, layer),
            reaching = GroundEditRules::labels_of(
                grid, *place.before_labels, place.doors.empty() ? place.ways_in : place.doors)](const Cell& cell) {
        return FreeCells::can_place(grid, cell, occupied) && !grid.is_liquid(cell) && !covered.contains(cell) &&
               reaching.contains(GroundEditRules::label_at(grid, *labels, cell));
    };
}

Cell Waking::free_cell_at(const Cell& cell) {
    const bool is_open =
        DeathRules::may_stand(_area.grid, cell) && !CoveredCells::big(_area, cell.layer).contains(cell);
    return is_open ? cell : _free_cell_near(cell);
}

Cell Waking::_free_cell_near(const Cell& cell) {
    if (const auto free = FreeCells::nearest(_area.grid, cell, _free_ground(cell.layer))) return *free;
    return FreeCells::free_cell_near(_area.grid, cell, _area.occupied_cells()).value_or(cell);
}

void Waking::stand_up_here(ComplexItem& body, Rise rise, const std::optional<Cell>& where) {
    Cell cell = where.value_or(_area.entry_cell());
    cell.layer = body.grid_position.layer;
    Occupancy occupied = _area.occupied_cells();
    if (AreaServer::is_present(body)) occupied.leave(body.grid_position, body.cell_slot, Kinds::row(body.kind).big);
    if (!DeathRules::may_stand(_area.grid, cell) || _area.grid.is_portal(cell) || occupied.anyone_at(cell))
        cell = _free_cell_near(cell);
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
