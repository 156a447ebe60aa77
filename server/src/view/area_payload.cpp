#include "server/view/area_payload.h"

#include <algorithm>

#include "rules/wire/row_writer.h"
#include "server/area_server.h"
#include "server/door/peer.h"
#include "server/feature.h"
#include "server/spells/scrolls.h"

namespace {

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

}  // namespace

Value AreaPayload::portals_for(const AreaServer& area, const Peer& peer) {
    Value rows = Value::array();
    for (const auto& [cell, portal] : area.grid.portals)
        if (!is_hidden(peer.account.hidden_portals, cell)) rows.push(portal_row(area, cell));
    return rows;
}

void AreaPayload::write(const Peer& peer, JsonWriter& json) {
    json.begin_object().raw(_same_for_all());
    json.key("portals").value(portals_for(_area, peer));
    json.key("spells").value(_area.scrolls->seen_by(peer));
    json.end_object();
}

// Whatever changes is told to everybody who is here already, so that the text holds until then; some of it counts the
// time, so that it holds for one tick at most.
const std::string& AreaPayload::_same_for_all() {
    if (_tick == _area.ticks && _news == _area.outbox.told_to_all()) return _text;
    _tick = _area.ticks;
    _news = _area.outbox.told_to_all();
    const Value& told = _area.config.told;
    const auto list = [&](std::string_view key) { return told[key].is_array() ? told[key] : Value::array(); };
    _text.clear();
    JsonWriter json(_text);
    RowWriter row(json);
    row.add("areaId", _area.settings.area_id)
        .add("slug", text_of(told, "slug"))
        .add("name", text_of(told, "name"))
        .add("areaType", told["areaType"].as_text("shared"))
        .add("rules", list("rules"))
        .add("tag", _area.config.tag)
        .add("isInterior", flag_of(told, "isInterior"))
        .add("parentSlug", text_of(told, "parentSlug"))
        .add("parentCell", list("parentCell"))
        .add("enclosure", text_of(told, "enclosure"))
        .add("landOf", _area.config.land_of)
        .add("map", _area.settings.map)
        .add("width", _area.grid.width)
        .add("height", _area.grid.height)
        .add("layers", _area.grid.layers)
        .add("regions", RegionRules::to_wire(_area.regions));
    json.key("ground").begin_array();
    for (const std::uint8_t kw : _area.authored_ground) json.value(kw);
    json.end_array();
    for (const Feature* feature : _area.features) feature->add_to_area(row);
    return _text;
}
