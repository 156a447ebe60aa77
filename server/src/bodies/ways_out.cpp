#include "server/bodies/ways_out.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "rules/bodies/escape_rules.h"
#include "rules/bodies/flight_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/rounds/duel_rules.h"
#include "rules/world/free_cells.h"
#include "rules/world/ground_reach.h"
#include "server/area_server.h"
#include "server/bodies/resting.h"
#include "server/bodies/steps.h"
#include "server/bodies/waking.h"
#include "server/ground/live_ground.h"
#include "server/things/covered_cells.h"
#include "server/things/floats.h"

using GroundEditRules::Context;
using GroundEditRules::ReachLabels;

namespace {

// All ground that is joined to a door; where there is none, to where people come in.
struct Outside {
    Outside(const AreaGrid& of_area, const Context& place, std::shared_ptr<const ReachLabels> its_labels)
        : grid(of_area),
          labels(std::move(its_labels)),
          out(GroundEditRules::labels_of(grid, *labels, place.doors.empty() ? place.ways_in : place.doors)) {}

    bool holds(const Cell& cell) const { return out.contains(GroundEditRules::label_at(grid, *labels, cell)); }
    std::size_t size() const {
        return static_cast<std::size_t>(std::ranges::count_if(*labels, [&](int label) { return out.contains(label); }));
    }

    const AreaGrid& grid;
    std::shared_ptr<const ReachLabels> labels;
    GroundEditRules::LabelSet out;
};

}  // namespace

WaysOut::WaysOut(AreaServer& area) : _area(area) {
    area.from_players.on("way_out_ask", [this](Peer& peer, const Value&) {
        const ComplexItem* body = _area.body_of(peer);
        if (body && _is_stuck(*body)) _area.outbox.to_peer(peer, "no_way_out", Value::object());
    });
    area.from_players.on("help_out", [this](Peer& peer, const Value&) {
        if (ComplexItem* body = _area.body_of(peer)) lead_out(*body);
    });
}

bool WaysOut::is_shut_in(const ComplexItem& body, const Cell& cell) const {
    const Region* ring = _area.region_at(cell);
    if (ring && DuelRules::is_duel(*ring)) return false;
    const Context place = _area.live_ground->place_on(cell.layer);
    if (Outside(_area.grid, place, place.before_labels).holds(cell)) return false;

    const bool is_owner = LandRules::is_owner(_area.config.land_of, body.account_id);
    const AreaGrid grid = GroundEditRules::without_things(
        _area.grid, is_owner ? CoveredCells::all(_area, cell.layer) : SpotSet(), cell.layer);
    const Outside outside(
        grid, place,
        std::make_shared<const ReachLabels>(GroundEditRules::reach_labels(grid, cell.layer, place.starts())));
    const Statuses none;
    const bool leaps = _area.steps->may_jump_here(body);
    return !EscapeRules::gets_away(
        {.cell = cell, .can_run = true, .may_jump = leaps, .statuses = none},
        leaps && FlightRules::form_flies(body.form), {grid, _area.floats->decks(), {}},
        [&](const Cell& to) { return outside.holds(to); }, outside.size());
}

// Who flies or rests has a way of his own.
bool WaysOut::_is_stuck(const ComplexItem& body) const {
    return !_area.doing(body.id).flight_level && !_area.resting->sat_down_from(body.id) &&
           is_shut_in(body, body.grid_position);
}

void WaysOut::lead_out(ComplexItem& body) {
    if (_is_stuck(body)) _area.waking->stand_up_here(body, Rise::NO, free_cell_near(body.grid_position));
}

std::function<bool(const Cell&)> WaysOut::free_ground(int layer) {
    const Context place = _area.live_ground->place_on(layer);
    return [&grid = _area.grid, outside = Outside(_area.grid, place, place.before_labels),
            occupied = _area.occupied_cells(), covered = CoveredCells::big(_area, layer)](const Cell& cell) {
        return FreeCells::can_place(grid, cell, occupied) && !grid.is_liquid(cell) && !covered.contains(cell) &&
               outside.holds(cell);
    };
}

Cell WaysOut::free_cell_near(const Cell& cell) {
    if (const auto free = FreeCells::nearest(_area.grid, cell, free_ground(cell.layer))) return *free;
    return FreeCells::free_cell_near(_area.grid, cell, _area.occupied_cells()).value_or(cell);
}
