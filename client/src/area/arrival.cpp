/*
 * Turns the hello_ack message into the area the client stands in. The handler fills in the current
 * area and then hands the rest of the message to the other parts of the client, ending with the
 * placed entities. What was last built is remembered in _shown and _doors, so that a message about
 * the same area changes only the ground edits and the doors, while a different one replaces the
 * facts and the grid and rebuilds the scene. Jobs put in the queue meanwhile are worked off a
 * little in each frame.
 */
#include "client/area/arrival.h"

#include <algorithm>
#include <utility>

#include "client/area/belongings.h"
#include "client/area/deaths.h"
#include "client/area/entities.h"
#include "client/area/ground_edits.h"
#include "client/area/ground_items.h"
#include "client/area/land_view.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/ground/floor_cache.h"
#include "client/opening/opening.h"
#include "client/rounds/rounds.h"
#include "client/session/account_session.h"
#include "client/travel/travel.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"

namespace {

// Whatever isn't a list, a missing value included, counts as an empty one.
Value list_or_empty(const Value& value) { return value.is_array() ? value : Value::array(); }

// Gives back a reference to one of its arguments, so a temporary passed in must be copied from
// within the same statement, as is done for the home's owner.
const Value& object_of(const Value& first, const Value& second) { return first.is_object() ? first : second; }

}  // namespace

Arrival::Arrival(ClientMain& client) : _client(client) {
    client.game.messages.on("hello_ack", [this](const Value& payload) { _handle_hello_ack(payload); });
    client.game.messages.on("portals_update", [this](const Value& payload) {
        const Value& doors = payload["portals"];
        // Null means that no doors are left, and other values that aren't lists are passed over.
        // Until an area has been applied there is no grid from here to put doors into.
        if (_seen && (doors.is_array() || doors.is_null())) _replace_doors(list_or_empty(doors));
    });
}

// Reading what the area has just told counts as well. Where a frame takes long anyway, the area is to stand soon all
// the same.
void Arrival::frame(double seconds, std::int64_t began_us) {
    if (jobs.empty()) return;
    // An eighth of the frame, in microseconds: a frame of 0.1 s gives 12500.
    const auto share_us = static_cast<std::int64_t>(seconds * 1e6 / 8);
    // The time already spent since began_us is taken off, which may leave less than nothing. The
    // queue still takes one job then, so the area gets done however slow the frames are.
    jobs.run(std::max(share_us, ArrivalQueue::BUDGET_US) - (Clock::now_us() - began_us));
}

// With _shown emptied, the next area told no longer matches and is built anew, even if it is the
// one just left.
void Arrival::area_forgotten() {
    jobs.clear();
    _shown = {};
}

void Arrival::_handle_hello_ack(const Value& payload) {
    _client.opening->mark("hello_ack");
    OwnBody& me = _client.me;
    CurrentArea& area = _client.area;
    const Value& told = payload["area"];
    Kinds::learn(payload["kinds"]);  // so that whoever comes with this message can be drawn
    _client.entities->remove(me.id, false);

    // The area's own word goes before the one beside it in the message, and with neither there is
    // an empty object.
    area.home_owner = object_of(object_of(told["homeOwner"], payload["homeOwner"]), Value::object());
    area.land_of = told["landOf"].is_text() ? text_of(told, "landOf") : text_of(payload, "landOf");
    // What has to be added to the wall clock here to get the sender's time: told 10500 at 10000,
    // it is 500. Without a number the clocks count as equal.
    area.clock_ahead_ms = payload["nowMs"].is_number() ? int_of(payload, "nowMs") - Clock::wall_ms() : 0;
    area.has_tag = flag_of(told, "tag", true);
    // A message without an area leaves the grid, the facts and the scene as they are, but the
    // steps after this still run.
    if (told.size() > 0) _apply_area(told);
    _client.ground_items->arrive(told["groundItems"], told["spells"]);

    if (payload["unlocks"].is_array()) _client.belongings->take_unlocks(payload["unlocks"]);
    _client.events.arrived();
    tag_here_changed(area.has_tag);
    _client.rounds->arrive(told["miniGame"]);

    _client.body->arrive(payload);
    _client.deaths->arrive();
    _client.entities->take_placed(payload["placed"]);
    _client.opening->mark("hello_ack_applied");
    _client.log("CLIENT_EVENT type=hello_ack entity=%s x=%d y=%d layer=%d split=%s", me.id, me.cell.x, me.cell.y,
                me.cell.layer, payload["placed"].is_array());
}

// --- The area ---

void Arrival::_apply_area(const Value& payload) {
    CurrentArea& area = _client.area;
    // The marks by which an area is known again. Doors go in by their number only; which ones they
    // are is compared with _doors below.
    Shown shown{.area_id = text_of(payload, "areaId"),
                .width = int_of<int>(payload, "width"),
                .height = int_of<int>(payload, "height"),
                .doors = payload["portals"].size(),
                .live = flag_of(payload, "groundLive"),
                .ground = AreaGrid::decode_ground(payload["ground"])};
    // The same area told again keeps its grid and scene. Three doors that became three others are
    // exchanged here, while a fourth door makes the marks differ and leads to the full rebuild.
    if (_seen && shown == _shown) {
        _client.ground_edits->turn_into(payload["groundEdits"]);
        if (payload["portals"] != _doors) _replace_doors(payload["portals"]);
        return;
    }
    // Has to be set ahead of _make_grid, which looks for a ready grid by the size and ground kept
    // here.
    _shown = std::move(shown);
    _doors = payload["portals"];
    _seen = true;
    _read_facts(payload);
    // The facts and the grid are in place before the edits begin, the change is announced and the
    // scene is rebuilt, so none of these meets the area before.
    area.grid = _make_grid(payload);
    area.closed = {};
    _client.ground_edits->begin(payload["groundEdits"]);
    _client.entities->close_cells();
    _client.events.area_changed(area.name);
    _client.scene->rebuild();
    _client.log("CLIENT_EVENT type=area_applied area=%s name=%s size=%dx%d portals=%d", _shown.area_id, area.name,
                area.grid->width, area.grid->height, _shown.doors);
}

// It may have been made ready while the player was on the way.
std::shared_ptr<AreaGrid> Arrival::_make_grid(const Value& payload) const {
    if (payload.has("ground") && payload["map"].as_text() != "arena64") {
        const int layers = int_of(payload, "layers", 1);
        // A ready grid is asked for by size, layers and ground alone, so the doors of this message
        // are still to be laid on it. If there is none, the whole grid is made from the message.
        if (auto ready = _client.session.floors->take_grid(_shown.width, _shown.height, layers, _shown.ground)) {
            ready->apply_portal_list(payload["portals"]);
            return ready;
        }
    }
    return std::make_shared<AreaGrid>(AreaGrid::from_area_payload(payload));
}

void Arrival::_read_facts(const Value& payload) {
    // A reference into the client's current area, so each line below writes there directly.
    AreaFacts& facts = _client.area;
    const std::string& type = text_of(payload, "areaType");
    facts.name = text_of(payload, "name");
    facts.slug = text_of(payload, "slug");
    facts.is_home = type == "home";
    facts.is_mini_game = type == "mini_game";
    facts.is_interior = flag_of(payload, "isInterior");
    facts.enclosure = text_of(payload, "enclosure");
    facts.parent_slug = text_of(payload, "parentSlug");
    const Value::Array& at = payload["parentCell"].items();
    // Only a list of exactly two numbers is a cell; anything else gives (-1, -1). A number that
    // doesn't fit a whole one turns just its own side into -1.
    const bool is_cell = at.size() == 2 && at[0].is_number() && at[1].is_number();
    const auto side = [](const Value& number) { return Numbers::to_whole<int>(number.as_real()).value_or(-1); };
    facts.parent_cell = is_cell ? Cell(side(at[0]), side(at[1])) : Cell(-1, -1);
    facts.rules = list_or_empty(payload["rules"]);
    facts.regions = RegionRules::parse(payload["regions"]);
    facts.ground_live = flag_of(payload, "groundLive");
}

// The grid, _shown and _doors change together. If the number in _shown stayed behind, the next
// hello_ack for this area would no longer match and would rebuild everything.
void Arrival::_replace_doors(const Value& doors) {
    _client.area.grid->replace_portals(doors);
    _shown.doors = doors.size();
    _doors = doors;
    // The doors are drawn again only if the scene has them, and after the grid has changed.
    if (Portals* const drawn = _client.scene->portals()) drawn->build();
    _client.travel->lay_roads();
    _client.log("CLIENT_EVENT type=portals_updated portals=%d", _shown.doors);
}

Value Arrival::current_area_info() const {
    const CurrentArea& area = _client.area;
    // An empty object while the player isn't in an area. The name is set shortly before the grid,
    // so this also goes ahead of reading the grid's size.
    if (!_client.body->is_here() || area.name.empty()) return Value::object();
    const Cell& cell = _client.body->record.grid_position;
    return Value::object({{"name", area.name},
                          {"slug", area.slug},
                          {"isHome", area.is_home},
                          {"landId", area.land_of.empty() ? "" : LandView::map_id_of(_shown.area_id)},
                          {"cell", Value::array({cell.x, cell.y})},
                          {"width", area.grid->width},
                          {"height", area.grid->height},
                          {"parentSlug", area.parent_slug},
                          {"parentCell", Value::array({area.parent_cell.x, area.parent_cell.y})}});
}
