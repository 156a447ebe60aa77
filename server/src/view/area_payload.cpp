#include "server/view/area_payload.h"

#include <algorithm>

#include "core/lists.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"
#include "server/door/peer.h"
#include "server/things/ground_items.h"

namespace {

constexpr std::string_view SHAPING = "terraforming";

bool is_hidden(const Value& hidden, const Cell& cell) {
    return std::ranges::any_of(hidden.items(), [&](const Value& row) {
        return row.is_object() && int_of(row, "x", -1) == cell.x && int_of(row, "y", -1) == cell.y &&
               int_of(row, "layer") == cell.layer;
    });
}

Value portal_row(const AreaServer& area, const Cell& cell) {
    Value row = Value::object({{"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}});
    const Portal* portal = area.grid.get_portal(cell);  // none where something was built over the door
    const bool is_home = portal && portal->dest_special == "home_area";
    row.set("name", is_home ? "Your Home" : portal ? portal->dest_name : "");
    if (!portal) return row;
    if (area.config.tag && !portal->dest_tag) row.set("leavesTag", true);
    if (portal->dest_interior) row.set("interior", true);
    if (!portal->look.empty()) row.set("look", portal->look);
    if (is_home) {
        row.set("home", true);
    } else if (!portal->dest_area_id.empty()) {
        row.set("arriveX", portal->dest.x);
        row.set("arriveY", portal->dest.y);
    }
    return row;
}

// Whether its ground can change under the players' feet.
bool may_be_shaped(const AreaServer& area) {
    return area.config.may_cast(SHAPING) ||
           std::ranges::any_of(area.regions, [](const Region& region) { return holds(region.cast, SHAPING); });
}

}  // namespace

Value AreaPayload::portals_for(const AreaServer& area, const Peer& peer) {
    Value rows = Value::array();
    for (const auto& [cell, portal] : area.grid.portals)
        if (!is_hidden(peer.account.hidden_portals, cell)) rows.push(portal_row(area, cell));
    return rows;
}

Value AreaPayload::for_peer(const AreaServer& area, const Peer& peer) {
    const Value& told = area.config.told;
    const auto list = [&](std::string_view key) { return told[key].is_array() ? told[key] : Value::array(); };
    Value ground = Value::array();
    for (const std::uint8_t kw : area.authored_ground) ground.push(kw);
    return Value::object({{"areaId", area.settings.area_id},
                          {"slug", text_of(told, "slug")},
                          {"name", text_of(told, "name")},
                          {"areaType", told["areaType"].as_text("shared")},
                          {"rules", list("rules")},
                          {"tag", area.config.tag},
                          {"isInterior", flag_of(told, "isInterior")},
                          {"parentSlug", text_of(told, "parentSlug")},
                          {"parentCell", list("parentCell")},
                          {"enclosure", text_of(told, "enclosure")},
                          {"landOf", area.config.land_of},
                          {"map", area.settings.map},
                          {"width", area.grid.width},
                          {"height", area.grid.height},
                          {"layers", area.grid.layers},
                          {"portals", portals_for(area, peer)},
                          {"ground", ground},
                          {"groundEdits", Value::array()},
                          {"groundLive", may_be_shaped(area)},
                          {"groundItems", area.ground_items->wire()},
                          {"regions", RegionRules::to_wire(area.regions)},
                          {"spells", Value::array()},
                          {"miniGame", nullptr}});
}
