#include "client/area/person_row.h"

#include "client/area/footing.h"
#include "client/bodies/person_node.h"
#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/units.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/placement_rules.h"

namespace {

constexpr std::string_view DRAWN = "rests";  // rows repeat themselves ten times a second

}  // namespace

void PersonRow::show(PersonNode& body, const Value& row, const ClientMain& client, bool may_rest) {
    if (client.session.account().plays_tag) body.set_tag(text_of(row, "tag"));
    body.set_facing(way_named(text_of(row, "facing")));
    body.set_carrying(text_of(row, "carrying"));
    body.set_carried_colour(text_of(row, "carryingColour"));
    if (may_rest) show_rest(body, row, client);
}

// Who rests when it is first told of has done so all along.
void PersonRow::show_rest(PersonNode& body, const Value& row, const ClientMain& client) {
    const bool is_first = !body.marks.has(DRAWN);
    const Value& on = row["poseOn"];
    const std::string pose = on.is_object() ? text_of(row, "pose") : "";
    const Value drawn = pose.empty() ? Value(false) : Value::array({pose, on});
    if (body.marks[DRAWN] == drawn) return;
    body.marks.set(DRAWN, drawn);
    if (pose.empty()) return is_first ? void() : body.set_pose({});

    const std::string& kind = text_of(on, "kind");
    const Way facing = way_named(text_of(on, "facing"));
    const Cell anchor{int_of<int>(on, "x"), int_of<int>(on, "y")};
    const auto [x, height, z] = RestRules::seat_offset(kind, facing);
    const float floor = client.footing->standing_y(RestRules::rest_cell(kind, anchor, facing));
    const glm::vec3 seat(anchor.x + x, floor + height, anchor.y + z);
    body.set_pose(pose, seat * Units::CELL_3D, static_cast<float>(PlacementRules::yaw_of(kind, facing)), is_first);
}

void PersonRow::fall(PersonNode& body) {
    body.marks.set(DRAWN, false);
    body.wake_now();
}

void PersonRow::stand_up(PersonNode& body) {
    if (body.pose().empty()) return;
    body.marks.set(DRAWN, false);
    body.set_pose({}, glm::vec3(0), 0, true);
}
