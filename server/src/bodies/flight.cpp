/*
 * Takes bodies into the air and back down. A body flies as long as its doing has a flight_level;
 * on taking off it gives up its slot in the cell, and on landing it takes one again. apply()
 * serves the player's own wish and may refuse it, while end() brings a body down in any case: on
 * the spot, on a free neighbouring cell or at home. For bodies noted in _falls that waits until
 * welcomed().
 */
#include "server/bodies/flight.h"

#include "rules/bodies/flight_rules.h"
#include "rules/things/kinds.h"
#include "rules/wire/row_writer.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/intents.h"
#include "server/bodies/spot.h"
#include "server/bodies/steps.h"
#include "server/bodies/waking.h"
#include "server/things/arms.h"
#include "server/things/floats.h"

void Flight::apply(ComplexItem& body, const Intent& intent, Occupancy& occupied) {
    // A reference, so the answer below reads the level as it is after the change, while is_up
    // keeps what it was before.
    const auto& level = _area.doings[body.id].flight_level;
    const bool is_up = level.has_value(), goes_up = intent.what == Intent::TAKE_OFF;
    const bool changes = is_up != goes_up;
    // Asking for the state the body is in already is answered like a success but changes nothing.
    if (changes && !(goes_up ? _take_off(body, intent, occupied) : _land(body, intent, occupied))) return;

    Value ack = whereabouts(body);
    ack.set("seq", intent.seq);
    ack.set("flying", goes_up);
    if (level) ack.set("flyLevel", *level);
    _area.outbox.to_driver_of(body.id, "intent_ack", ack);
    // Comes after the answer, as the ground can hurt or even kill the body.
    if (changes && !goes_up) _area.arrivals->land(body);
}

bool Flight::_take_off(ComplexItem& body, const Intent& intent, Occupancy& occupied) {
    const Cell& cell = body.grid_position;
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        _area.intents->refuse(body.id, intent.seq, reason, message);
        return false;
    };
    if (!FlightRules::form_flies(body.form)) return refuse("NO_FLY", "You have no wings");
    if (!_area.steps->may_jump_here(body)) return refuse("NO_JUMP", "You can't fly here");
    if (!FlightRules::can_take_off(_area.grid, cell, _area.floats->decks()))
        return refuse("CANT_TAKE_OFF", "You can't take off from here");

    // The tally belongs to the whole pass over the queues, so the place is free at once for bodies
    // whose turn comes later.
    occupied.leave(cell, body.cell_slot, Kinds::row(body.kind).big);
    body.cell_slot = 0;
    _area.doings[body.id].flight_level = FlightRules::fly_level_at(_area.grid, cell);
    return true;
}

bool Flight::_land(ComplexItem& body, const Intent& intent, Occupancy& occupied) {
    const Cell& cell = body.grid_position;
    const bool big = Kinds::row(body.kind).big;
    const auto refuse = [&](std::string_view message) {
        _area.intents->refuse(body.id, intent.seq, "CANT_LAND", message);
        return false;
    };
    if (_would_swim_with_full_arms(body)) return refuse("You can't land in deep water with your arms full");
    // A negative slot means that there is no landing here.
    const int slot = FlightRules::land_slot(_area.grid, cell, occupied, big);
    if (slot < 0) return refuse("You can't land here");
    _area.doings[body.id].flight_level.reset();
    body.cell_slot = occupied.take(cell, slot, big);
    return true;
}

// Swimming and carrying don't go together, so both ways of coming down ask this first.
bool Flight::_would_swim_with_full_arms(const ComplexItem& body) const {
    return _area.arms->are_full(body) && SwimRules::swims_at(_area.grid, body.grid_position, _area.floats->decks());
}

void Flight::end(ComplexItem& body) {
    std::optional<int>& level = _area.doings[body.id].flight_level;
    if (!level) return;
    // Counted while the body is still flying, before its level is reset.
    const Occupancy occupied = _area.occupied_cells();
    level.reset();
    std::optional<Cell> down;
    if (FlightRules::can_land(_area.grid, body.grid_position, occupied, Kinds::row(body.kind).big) &&
        !_would_swim_with_full_arms(body))
        down = body.grid_position;
    else
        down = FreeCells::free_neighbour(_area.grid, body.grid_position, occupied);
    // No ground to be had, so the body goes home, already without its flight level.
    if (!down) return _area.waking->send_home(body, "moved");
    // First the new place, then what lies there: land() picks up and burns at the position that
    // put() has set.
    _area.arrivals->put(body, *down, Rise::NO);
    _area.arrivals->land(body);
}

void Flight::add_to_welcome(const ComplexItem& body, RowWriter& welcome) const {
    const auto& level = _area.doing(body.id).flight_level;
    // A body in _falls is about to be brought down by welcomed(), so its player isn't told that it
    // flies.
    if (level && !_falls.contains(body.id)) welcome.add("flying", true).add("flyLevel", *level);
}

void Flight::welcomed(Peer& /*peer*/, ComplexItem& body) {
    if (_falls.erase(body.id)) end(body);
}
