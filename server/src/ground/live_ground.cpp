#include "server/ground/live_ground.h"

#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"
#include "rules/wire/row_writer.h"
#include "rules/world/ground_place.h"
#include "rules/world/ground_settling.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/creatures/herd.h"
#include "server/door/peer.h"
#include "server/ground/settling.h"
#include "server/realm/snapshots.h"
#include "server/spells/cast.h"
#include "server/spells/cast_places.h"
#include "server/spells/giving_way.h"
#include "server/things/covered_cells.h"
#include "server/things/growing.h"

using GroundEditRules::Context;
using GroundEditRules::Plan;

namespace {

constexpr std::string_view EDITS = "groundEdits";

void push(Value& list, std::initializer_list<int> numbers) {
    for (const int number : numbers) list.push(number);
}

SpellGround ground_in(const Value& payload) {
    const Value& block = payload["ground"];
    SpellGround ground;
    ground.side = int_of<int>(payload, "side", 1);
    ground.to = block["to"].whole<int>();
    ground.step = block["step"].whole<int>();
    ground.ladder = block["ladder"].as_text(ground.ladder);
    for (const auto& [kw, to] : block["over"].entries())
        if (const auto from = Text::to_int(kw); from && GroundTypes::is_kw(*from))
            ground.over[static_cast<int>(*from)] = to.as_int<int>();
    return ground;
}

}  // namespace

LiveGround::LiveGround(AreaServer& area) : _area(area) {
    area.from_director.on("ground_reset", [this](const Value&) { reset(); });
}

template <class See>
void LiveGround::_each_edit(See&& see) const {
    const AreaGrid& grid = _area.grid;
    std::size_t at = 0;
    for (Cell cell; cell.layer < grid.layers; ++cell.layer)
        for (cell.y = 0; cell.y < grid.height; ++cell.y)
            for (cell.x = 0; cell.x < grid.width; ++cell.x, ++at)
                if (grid.ground[at] != _area.authored_ground[at]) see(cell, grid.ground[at], _area.authored_ground[at]);
}

// --- What changes it ---

Context LiveGround::place_on(int layer) {
    Context place = GroundEditRules::place_in(_area.grid, layer);
    for (const Cell& way : _area.ways_in(layer)) GroundEditRules::add_way_in(place, way);
    for (const auto& [id, thing] : _area.entities) {
        const Doing& doing = _area.doing(id);
        if (!doing.flight_level && !doing.afloat)
            GroundEditRules::add_thing(place, thing, AreaServer::is_present(thing) && !doing.dying);
    }
    for (const Cell& cell : CoveredCells::kept_free(_area))
        if (cell.layer == layer) place.protected_cells.insert(cell);
    place.allowed = [this](const Cell& cell) { return CastPlaces::may_shape_at(_area, cell); };

    std::vector<Cell> starts = place.starts();
    Reach& reach = _reach[layer];
    if (!reach.labels || reach.version != _area.grid.version || reach.starts != starts) {
        reach.labels = std::make_shared<const GroundEditRules::ReachLabels>(
            GroundEditRules::reach_labels(_area.grid, layer, starts));
        reach.version = _area.grid.version;
        reach.starts = std::move(starts);
    }
    place.before_labels = reach.labels;
    return place;
}

Plan LiveGround::plan(const GroundEditRules::Want& want, int layer) {
    Plan plan = GroundEditRules::plan(place_on(layer), want);
    if (plan.ok() && _fill_bucket() < static_cast<double>(plan.cells.size())) plan.reason = "BUSY";
    return plan;
}

double LiveGround::_fill_bucket() {
    const std::int64_t now_ms = Clock::now_ms(), before_ms = std::exchange(_bucket_ms, now_ms);
    if (before_ms > 0) _bucket = GroundEditRules::bucket_after(_bucket, now_ms - before_ms);
    return _bucket;
}

Plan LiveGround::change(const Plan& planned) {
    const Context place = place_on(planned.layer);
    Plan plan = GroundEditRules::judge_again(place, planned);
    if (!plan.ok()) return plan;
    // Two plans can have been made before either was carried out: then it owes some.
    _bucket = _fill_bucket() - static_cast<double>(plan.cells.size());
    _lay(place, plan);
    Value cells = Value::array();
    for (const auto& [cell, kw, from] : plan.cells) push(cells, {cell.layer, cell.x, cell.y, kw});
    _area.outbox.to_all("ground_changed", Value::object({{"cells", std::move(cells)}}));
    Log::line("[world %s] ground changed: %d cell(s), %d body/bodies moved", _area.settings.area_id, plan.cells.size(),
              plan.moves.size());
    return plan;
}

void LiveGround::_lay(const Context& place, const Plan& plan) {
    for (const GroundEditRules::Change& change : plan.cells) _area.grid.set_ground(change.cell, change.kw);
    _reach[plan.layer] = {_area.grid.version, place.starts(), plan.after_labels};
    _area.flow_fields.forget_ground();
    _area.herd->forget_ground();
    _area.growing->ground_changed();
    _area.settling->after(plan);
    _area.snapshots->take_within_a_second();
}

void LiveGround::reset() {
    std::vector<std::vector<GroundEditRules::Change>> layers(static_cast<std::size_t>(_area.grid.layers));
    int count = 0;
    _each_edit([&](const Cell& cell, int kw, int was) {
        layers[static_cast<std::size_t>(cell.layer)].push_back({cell, was, kw});
        ++count;
    });
    for (std::vector<GroundEditRules::Change>& changes : layers) {
        if (changes.empty()) continue;
        Context place = place_on(changes.front().cell.layer);
        place.force = true;
        _lay(place, GroundEditRules::plan_cells(place, std::move(changes)));
    }
    GivingWay::to_ways(_area);
    _area.outbox.to_all("ground_changed", Value::object({{"reset", true}}));
    Log::line("[world %s] ground reset: %d edit(s) dropped, the authored ground is back", _area.settings.area_id,
              count);
    _area.snapshots->take_soon();
}

void LiveGround::_handle_debug_edit(Peer& peer, const Value& payload) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const Aim aim = Aim::read(payload, body->grid_position.layer);
    const Cell centre = aim.told == Aim::CELL ? aim.cell : Cell(-1, -1);
    Plan done = plan({centre, ground_in(payload), {}}, body->grid_position.layer);
    if (done.ok()) done = change(done);
    Value result = Value::object({{"ok", done.ok()}});
    if (done.ok()) {
        result.set("cells", done.cells.size());
    } else {
        result.set("reason", done.reason);
        result.set("message", GroundEditRules::refusal_message(done.reason));
    }
    _area.outbox.to_peer(peer, "ground_edit_result", result);
}

// --- What is kept of it ---

// Where people fight, the ground is whole again whenever the area opens.
bool LiveGround::_outlives_sleep(const Cell& cell) const {
    const Region* region = _area.region_at(cell);
    return !region || region->type != "arena";
}

void LiveGround::hydrate(const Value& saved) {
    if (_area.settings.debug_ground_edits)
        _area.from_players.on("debug_ground_edit",
                              [this](Peer& peer, const Value& payload) { _handle_debug_edit(peer, payload); });

    AreaGrid& grid = _area.grid;
    const Value::Array& numbers = saved[EDITS].items();
    int kept = 0, dropped = 0;
    for (std::size_t i = 0; i + 5 <= numbers.size(); i += 5) {
        const auto number = [&](std::size_t at) { return numbers[i + at].as_int<int>(-1); };
        const Cell cell{number(1), number(2), number(0)};
        const int kw = number(3), was = number(4);
        // What its makers have painted anew since stays as they want it.
        const bool holds = grid.in_bounds(cell) && _area.authored_ground[grid.index_of(cell)] == was && kw != was &&
                           _outlives_sleep(cell) && grid.set_ground(cell, kw);
        ++(holds ? kept : dropped);
    }
    if (kept + dropped > 0)
        Log::line("[world %s] ground edits: %d kept, %d dropped (off the grid, or the cell repainted since)",
                  _area.settings.area_id, kept, dropped);
}

void LiveGround::give_way() {
    if (_area.grid.ground == _area.authored_ground) return;
    std::vector<SpotSet> kept;
    for (int layer = 0; layer < _area.grid.layers; ++layer) kept.push_back(place_on(layer).protected_cells);
    int dropped = 0;
    _each_edit([&](const Cell& cell, int, int was) {
        if (kept[static_cast<std::size_t>(cell.layer)].contains(cell)) dropped += _area.grid.set_ground(cell, was);
    });
    if (dropped == 0) return;
    Log::line("[world %s] ground edits: %d dropped on protected cells", _area.settings.area_id, dropped);
    _area.flow_fields.forget_ground();
}

void LiveGround::settle() {
    CellSet edited;
    _each_edit([&](const Cell& cell, int, int) { edited.insert(cell); });
    if (!edited.empty()) _area.settling->wake(edited);
}

void LiveGround::save(Value& state) const {
    Value edits = Value::array();
    _each_edit([&](const Cell& cell, int kw, int was) {
        if (_outlives_sleep(cell)) push(edits, {cell.layer, cell.x, cell.y, kw, was});
    });
    state.set(EDITS, std::move(edits));
}

void LiveGround::add_to_area(RowWriter& area) const {
    Value edits = Value::array();
    _each_edit([&](const Cell& cell, int kw, int) { push(edits, {cell.layer, cell.x, cell.y, kw}); });
    area.add("groundLive", edits.size() > 0 || CastPlaces::may_shape_somewhere(_area));
    area.add(EDITS, edits);
}
