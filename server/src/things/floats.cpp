/*
 * Handles carryables that end up in water: some float for a while as an entity to stand on, others
 * sink at once. _floats holds the end time, cells and carryable of each float, and _decks says
 * which float lies on a cell, for the swim rules to consult. sink and lift share _end, which tells
 * the clients and removes the entity. The two maps are cleared in entity_gone, after which whoever
 * stood on the float may have to swim.
 */
#include "server/things/floats.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"
#include "server/things/carry_result.h"
#include "server/things/carryables.h"
#include "server/things/held_creatures.h"
#include "server/things/wet_piles.h"
#include "server/view/wire_row.h"

void Floats::drift() {
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, afloat] : _floats) {
        // A float is due when its time is up, or earlier when one of its cells is no longer water
        // to swim in.
        const bool is_due = now_ms >= afloat.until_ms || !std::ranges::all_of(afloat.cells, [&](const Cell& cell) {
                                return _area.grid.is_swim(cell);
                            });
        // An open request about the thing, such as a pick-up, holds the sinking back until it is
        // settled or given up.
        if (is_due && !_area.carry_requests->concerns(afloat.carryable)) sink(id);
    }
}

bool Floats::swims(const ComplexItem& body) const {
    // Whoever flies never swims; for others the decks count along with the grid.
    return !_area.doing(body.id).flight_level && SwimRules::swims_at(_area.grid, body.grid_position, _decks);
}

SwimRules::CarriedFate Floats::fate_in_front(const ComplexItem& carrier, Way facing) const {
    const Carried* held = _area.arms->held_by(carrier.account_id);
    // Empty hands give the default fate.
    if (!held) return {};
    SwimRules::CarriedFate fate =
        SwimRules::carried_into(_area.grid, carrier.grid_position, facing, held->kind, _decks);
    const bool is_lost = fate.fate == SwimRules::FLOAT || fate.fate == SwimRules::SINK;
    if (is_lost && LandRules::is_portal_kind(held->kind)) fate.fate = SwimRules::NONE;  // never given to the water
    return fate;
}

void Floats::into_water(const ComplexItem& carrier, const SwimRules::CarriedFate& fate) {
    // The arms are emptied first, so a second call for the same fall finds nothing and stops.
    const std::optional<Carried> thing = _area.arms->empty(carrier.account_id);
    if (!thing) return;
    const std::string& area_id = _area.settings.area_id;
    const Cell& cell = fate.cell;
    const bool floats = fate.fate == SwimRules::FLOAT;
    if (floats) {
        const EntityId id = float_thing(thing->kind, fate, thing->id);
        Log::line("[world %s] %s's %s went into the water at %d,%d and floats (%s)", area_id, carrier.account_id,
                  thing->id, cell.x, cell.y, id);
    } else {
        _area.outbox.to_all("sank", Value::object({{"x", cell.x},
                                                   {"y", cell.y},
                                                   {"layer", cell.layer},
                                                   {"kind", thing->kind},
                                                   {"from", carrier.id},
                                                   {"atOnce", true}}));
        Log::line("[world %s] %s's %s sank at %d,%d", area_id, carrier.account_id, thing->id, cell.x, cell.y);
    }
    // The news of the loss is spared to someone dying.
    if (!_area.doing(carrier.id).dying) CarryResult::tell(_area, carrier.id, floats ? "float" : "sink", thing->kind);
    // Asked after the fact, as the area has already acted. While this waits, puts_away keeps an
    // older grant from putting the thing back into the arms.
    if (floats)
        _area.carry_requests->put_down(carrier, thing->id, cell, fate.facing, true);
    else
        _area.carry_requests->burn(carrier, thing->id);
}

void Floats::now_swimming(const ComplexItem& body) {
    _area.held_creatures->let_swim(body);
    const Carried* held = _area.arms->held_by(body.account_id);
    if (!held || LandRules::is_portal_kind(held->kind)) return;  // never given to the water
    // With a request still open it isn't settled who has the thing, so it is left alone.
    if (!swims(body) || _area.carry_requests->is_waiting(body.account_id)) return;
    // No cells are listed, because something that sinks leaves no deck.
    into_water(body, {SwimRules::SINK, body.grid_position, Way::NONE, {}});
}

EntityId Floats::float_thing(std::string_view kind, const SwimRules::CarriedFate& where, const std::string& carryable) {
    const EntityId id = _area.free_id("float");
    ComplexItem thing = ComplexItem::thing(id, where.cell, std::string(kind));
    thing.facing = where.facing;
    thing.blocks = false;
    // The float and its afloat mark are recorded before the entity is added, so whoever looks at
    // the new entity finds both.
    _floats.set(id, {Clock::now_ms() + LASTS_MS, where.cells, carryable});
    _area.doings[id].afloat = true;
    _area.add(std::move(thing));
    for (const Cell& cell : where.cells) {
        // A newer float takes over a cell that an older one still covers.
        _decks[cell] = id;
        _area.wet_piles->forget(cell);
    }
    return id;
}

void Floats::sink(const EntityId& id) {
    // A copy is needed: _end removes the entity, and the record that carryable_of refers to goes
    // with it.
    const std::string carryable = carryable_of(id);
    _end(id, "sank");
    // A disowned float has no carryable, so there is nothing to have destroyed.
    if (!carryable.empty()) _area.carryables->destroy(carryable, "sink");
}

void Floats::lift(const EntityId& id) { _end(id, "lifted"); }

void Floats::_end(const EntityId& id, std::string_view how) {
    const Float* afloat = _floats.find(id);
    if (!afloat) return;
    // Relies on every entry in _floats having its entity in the area; find is not tested for null.
    const ComplexItem& thing = *_area.find(id);
    const Cell& at = thing.grid_position;
    Value cells = Value::array();
    for (const Cell& cell : afloat->cells) cells.push(Value::array({cell.x, cell.y}));
    _area.outbox.to_all(
        how, Value::object(
                 {{"x", at.x}, {"y", at.y}, {"layer", at.layer}, {"kind", thing.kind}, {"cells", cells}, {"id", id}}));
    Log::line("[world %s] %s %s at %d,%d", _area.settings.area_id, id,
              how == "sank" ? "sank" : "lifted out of the water", at.x, at.y);
    // Must come last, as the message and the log read from the entity and the float.
    _area.remove(id);
}

// Whoever stood on it swims.
void Floats::entity_gone(const ComplexItem& thing) {
    const Float* afloat = _floats.find(thing.id);
    if (!afloat) return;
    // Copied because the next line destroys the record, and the cells are needed to the end.
    const std::vector<Cell> cells = afloat->cells;
    _floats.erase(thing.id);
    for (const Cell& cell : cells) {
        const auto deck = _decks.find(cell);
        // Another float may have taken over the cell since; its deck has to stay.
        if (deck != _decks.end() && deck->second == thing.id) _decks.erase(deck);
        _area.wet_piles->check(cell);
    }
    // Runs after the decks are gone, otherwise swims would still find these bodies standing on the
    // float.
    for (const auto& [id, body] : _area.entities)
        if (!body.account_id.empty() && !_area.doing(id).dying && ::holds(cells, body.grid_position))
            now_swimming(body);
}

void Floats::disown(const EntityId& id) {
    // The float stays, but sinking it no longer destroys a carryable, float_of no longer finds it
    // and its row offers no rescue.
    if (Float* afloat = _floats.find(id)) afloat->carryable.clear();
}

const std::string& Floats::carryable_of(const EntityId& id) const {
    static const std::string NOTHING;
    const Float* afloat = _floats.find(id);
    return afloat ? afloat->carryable : NOTHING;
}

EntityId Floats::float_of(const std::string& carryable) const {
    // An empty name must not match, or it would find the first disowned float.
    for (const auto& [id, afloat] : _floats)
        if (!carryable.empty() && afloat.carryable == carryable) return id;
    return {};
}

void Floats::add_to_row(const ComplexItem& thing, WireRow& row) const {
    if (_floats.empty()) return;
    const Float* afloat = _floats.find(thing.id);
    if (!afloat) return;
    row.add("afloat", true);
    // Held at 0, since a float can outlast its time while a request holds back the sinking.
    row.add_countdown("sinkInMs", std::max<std::int64_t>(0, afloat->until_ms - Clock::now_ms()));
    if (!afloat->carryable.empty()) row.add("rescue", true);
}
