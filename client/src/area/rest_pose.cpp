#include "client/area/rest_pose.h"

#include "client/area/footing.h"
#include "client/bodies/person_node.h"
#include "client/units.h"
#include "rules/things/placement_rules.h"
#include "rules/things/rest_rules.h"

namespace {

constexpr std::string_view DRAWN = "rests";  // rows repeat themselves ten times a second

}  // namespace

void RestPose::show(PersonNode& body, const Value& row, const Footing& footing) {
    const Value& on = row["poseOn"];
    const std::string& pose = on.is_object() ? text_of(row, "pose") : text_of({}, "");
    const Value drawn = pose.empty() ? Value() : Value::array({pose, on});
    if (body.marks[DRAWN] == drawn) return;
    body.marks.set(DRAWN, drawn);
    if (pose.empty()) return body.set_pose({});

    const std::string& kind = text_of(on, "kind");
    const Way facing = way_named(text_of(on, "facing"));
    const Cell anchor{int_of<int>(on, "x"), int_of<int>(on, "y")};
    const auto [x, height, z] = RestRules::seat_offset(kind, facing);
    const float floor = footing.standing_y(RestRules::rest_cell(kind, anchor, facing));
    const glm::vec3 seat(anchor.x + x, floor + height, anchor.y + z);
    body.set_pose(pose, seat * Units::CELL_3D, static_cast<float>(PlacementRules::yaw_of(kind, facing)));
}
