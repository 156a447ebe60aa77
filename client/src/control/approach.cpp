/*
 * Walks the player's body to a goal, along a field that names the next way for each cell. begin
 * lays this road, and step, called again and again with the time passed, follows it one cell at a
 * time. Two places count: the cell the area has confirmed decides arrival and stalling, while the
 * body's own runs ahead of it. step only reports ARRIVED or STUCK; _goal stays set, and the walk
 * with it, until give_up.
 */
#include "client/control/approach.h"

#include <algorithm>
#include <utility>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/control/steering.h"
#include "client/things/resting.h"
#include "rules/things/kinds.h"

namespace {

constexpr double STALL_SEC = 5;  // without a confirmed step

}  // namespace

FlowFieldManager::Mask Approach::mask(const AreaGrid& grid, const Cell& goal, const CellSet& big, Manner manner) {
    FlowFieldManager::Mask mask;
    if (!manner.swims) mask = FlowFieldManager::deep_mask(grid, 0);
    // For a swimmer the mask is still empty, and this fills it with zeros, all open; otherwise it
    // keeps what deep_mask closed.
    mask.resize(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height));
    const auto set = [&](const Cell& cell, std::uint8_t closed) {
        if (cell.layer == 0 && grid.in_bounds(cell)) mask[grid.index_of(cell)] = closed;
    };
    // The goal is opened after both loops, so that one on a portal, in lava or under a big thing
    // stays open; done earlier, they would close it again.
    for (const Cell& cell : big) set(cell, 1);
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x)
            if (grid.is_portal({x, y}) || grid.is_lava({x, y})) set({x, y}, 1);
    set(goal, 0);
    return mask;
}

CellSet Approach::cells_of_things(const std::optional<Cell>& spared) const {
    CellSet cells;
    for (const auto& [id, entity] : _client.entities->all) {
        if (entity.is_away || !entity.kind->big || entity.kind->flat) continue;
        const std::vector<Cell> covered = entity.cells();
        // A thing that covers the spared cell is left out whole, so the road may cross its other
        // cells too.
        if (!spared || std::find(covered.begin(), covered.end(), *spared) == covered.end())
            cells.insert(covered.begin(), covered.end());
    }
    return cells;
}

void Approach::_lay_road() {
    const AreaGrid& grid = *_client.area.grid;
    CellSet in_the_way = cells_of_things(_goal);
    for (const auto& [id, entity] : _client.entities->all)  // nobody walks through a door that somebody has put there
        if (entity.may_be_carried && !entity.kind->door.empty()) in_the_way.insert(entity.cell);
    FlowFieldManager::Mask closed = mask(grid, *_goal, in_the_way, _manner);
    // The way begins where the body is, be it a door or water.
    for (const Cell& own : {_client.me.cell, _client.body->record.grid_position})
        if (grid.in_bounds(own) && own.layer == 0) closed[grid.index_of(own)] = 0;
    _road = FlowFieldManager::compute(grid, *_goal, closed);
    _grid_version = grid.version;
    // Whoever must stand on the goal gets no road to a cell beside it.
    if (_manner.onto || can_reach()) return;
    if (const auto cell = _nearest_beside_goal(closed)) _road = FlowFieldManager::compute(grid, *cell, closed);
}

// That can be reached, since the goal itself may lie on a ledge or behind a wall.
std::optional<Cell> Approach::_nearest_beside_goal(const FlowFieldManager::Mask& closed) const {
    const AreaGrid& grid = *_client.area.grid;
    const Cell body = _client.resting->steps_from(), from{body.x, body.y};
    // One field laid out from the body answers for all the neighbours at once: a cell with a way
    // back to the body can be reached from it.
    const FlowFieldManager::Field ways_back = FlowFieldManager::compute(grid, from, closed);
    std::optional<Cell> nearest;
    for (const Way way : WAYS) {
        const Cell cell = *_goal + step_of(way);
        if (!grid.in_bounds(cell) || ways_back[grid.index_of(cell)] == Way::NONE) continue;
        if (!nearest || chebyshev(from, cell) < chebyshev(from, *nearest)) nearest = cell;
    }
    return nearest;
}

void Approach::begin(const Cell& goal, Manner manner, std::function<void()> ended) {
    // Comes first, so that the earlier walk's callback runs before the new one takes its place.
    give_up();
    _ended = std::move(ended);
    _goal = Cell{goal.x, goal.y};
    _manner = manner;
    // As if a step were already due, so the first call of step needn't wait.
    _since_step = Steering::STEP_SEC;
    _since_confirmed = 0;
    _last_confirmed = _client.me.cell;
    _lay_road();
}

void Approach::retarget(const Cell& goal) {
    // Does nothing unless a walk is on. The callback and the stall clock carry over, but the
    // manner falls back to its default.
    if (!_goal || _goal->same_spot(goal)) return;
    _goal = Cell{goal.x, goal.y};
    _manner = {};
    _lay_road();
}

void Approach::give_up() {
    _goal.reset();
    _road.clear();
    // Emptied before the call, so a callback that itself calls give_up or begin isn't run twice.
    if (const auto ended = std::exchange(_ended, nullptr)) ended();
}

Way Approach::_way_from(const Cell& at) const {
    const AreaGrid& grid = *_client.area.grid;
    const Cell cell{at.x, at.y};
    if (_road.empty() || !grid.in_bounds(cell)) return Way::NONE;
    return _road[grid.index_of(cell)];
}

bool Approach::_is_there(const Cell& at) const {
    return _manner.onto ? at.same_spot(*_goal) : chebyshev(at, *_goal) <= 1;
}

bool Approach::can_reach() const {
    if (!_goal || !_client.body->is_here()) return false;
    const Cell from = _client.resting->steps_from();
    return _is_there(_client.me.cell) || _is_there(from) || _way_from(from) != Way::NONE;
}

// The area's word counts: only a confirmed step has arrived.
Approach::Progress Approach::step(double seconds) {
    if (!_goal || !_client.body->is_here()) return Progress::NONE;
    const Cell confirmed = _client.me.cell;
    if (_is_there(confirmed)) return Progress::ARRIVED;
    // Stores the new cell and compares the old one in one go; any change sets the clock back to 0.
    _since_confirmed = std::exchange(_last_confirmed, confirmed) == confirmed ? _since_confirmed + seconds : 0;
    if (_since_confirmed > STALL_SEC) return Progress::STUCK;

    LocalBody& body = *_client.body;
    const Cell at = body.record.grid_position;
    _since_step += seconds;
    // Still WALKING while the body waits: for the area to confirm its arrival, for the next step
    // to fall due, or for the confirmed cell to catch up.
    if (_is_there(at) || _since_step < Steering::STEP_SEC || Steering::lead(_client) > Steering::LEAD_CELLS)
        return Progress::WALKING;
    _since_step = 0;
    if (_client.area.grid->version != _grid_version) _lay_road();
    const Cell from = _client.resting->steps_from();
    const Way way = _is_there(from) ? _client.resting->way_back() : _way_from(from);
    if (way == Way::NONE) return Progress::STUCK;
    if (body.could_step(way)) body.step(way);
    return Progress::WALKING;
}
