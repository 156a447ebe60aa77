/*
 * Carries out what follows when a body comes to a cell: things are picked up, the ground is felt,
 * signs are read and doors entered. step() serves a body that has moved there and land() one that
 * has come down from the air, while put() sets a body down outright and tells everyone. slot_for()
 * works out which place within its cell a body would get.
 */
#include "server/bodies/arrivals.h"

#include "core/clock.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/intents.h"
#include "server/bodies/spot.h"
#include "server/creatures/prey_list.h"
#include "server/door/doors.h"
#include "server/realm/sign_quests.h"
#include "server/sky/night_lights.h"
#include "server/spells/scrolls.h"
#include "server/things/gathering.h"
#include "server/view/entity_rows.h"

void Arrivals::step(ComplexItem& body, const Cell& from) {
    _area.prey->has_acted(body.id);
    // In the air a body touches neither things nor ground; signs and doors work on it all the
    // same.
    if (!_area.doing(body.id).flight_level) {
        _area.gathering->pick_up(body);
        _area.scrolls->take(body);
        _area.night_lights->catch_at(body);
        _area.gathering->wade_out(body, from);
        _area.health->touch_ground(body);
    }
    _area.sign_quests->read_beside(body);
    _area.doors->step_onto(body, from);
}

void Arrivals::land(ComplexItem& body) {
    _area.gathering->pick_up(body);
    _area.scrolls->take(body);
    _area.night_lights->catch_at(body);
    _area.health->touch_ground(body);
}

int Arrivals::slot_for(const ComplexItem& body, int wanted) {
    const Cell& cell = body.grid_position;
    const bool big = Kinds::row(body.kind).big;
    Occupancy taken = _area.occupied_cells();
    // The body's own place is given back first, or it would stand in its own way. A copy that
    // isn't the area's own entity has no place to give back.
    if (_area.find(body.id) == &body && AreaServer::is_present(body)) taken.leave(cell, body.cell_slot, big);
    // Two tallies: seen also counts bodies that are away but still shown. If that leaves no room,
    // taken decides alone, so those who are away don't keep an arriving body out.
    Occupancy seen = taken;
    const std::int64_t now_unix_ms = Clock::wall_ms();
    for (const auto& [id, other] : _area.entities)
        if (id != body.id && other.grid_position == cell && !AreaServer::is_present(other) &&
            EntityRows::is_seen(_area, other, now_unix_ms))
            seen.take(cell, other.cell_slot);
    return (seen.has_room(cell) ? seen : taken).take(cell, wanted, big);
}

void Arrivals::put(ComplexItem& body, const Cell& cell, Rise rise) {
    Occupancy occupied = _area.occupied_cells();
    const bool big = Kinds::row(body.kind).big;
    // The old place has to be freed before the position and slot below are overwritten, as leave()
    // needs both.
    if (AreaServer::is_present(body)) occupied.leave(body.grid_position, body.cell_slot, big);
    body.grid_position = cell;
    body.cell_slot = occupied.take(cell, 0, big);
    _area.intents->forget(body.id);
    Value told = whereabouts(body);
    told.set("rise", rise == Rise::YES);
    _area.outbox.to_all("player_revived", told);
    _area.sign_quests->read_beside(body);
}
