#include "server/door/doors.h"

#include <optional>

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/bodies/intents.h"
#include "server/door/tag_doors.h"
#include "server/door/transfers.h"
#include "server/homes/land_portals.h"
#include "server/things/carryables.h"

namespace {

// The director knows where it leads.
Transfers::Door door_of(const ComplexItem& land_portal) {
    Portal to;
    to.dest_special = LandRules::is_inside(land_portal.kind) ? "land_out" : "land";
    return {to, {}, Carryables::carryable_of(land_portal.id)};
}

}  // namespace

void Doors::step_onto(ComplexItem& body, const Cell& from) {
    if (_area.doing(body.id).dying || _area.tag_doors->turns_back(body, from)) return;
    std::optional<Transfers::Door> door;
    if (const Portal* portal = _area.grid.get_portal(body.grid_position)) {
        door = Transfers::Door{*portal, {}, {}};
    } else if (const ComplexItem* standing = _area.land_portals->at(body.grid_position)) {
        Log::line("[world %s] %s steps on to the %s %s", _area.settings.area_id, body.id, standing->kind, standing->id);
        door = door_of(*standing);
    }
    if (!door) return;
    _area.intents->refuse_waiting(body.id, "PORTAL_IN_PROGRESS");
    _area.transfers->begin(body.id, {.from = from, .door = std::move(door), .reason = {}});
}
