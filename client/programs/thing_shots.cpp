// Lines up the things of the kinds' table and saves a picture of them.
//   thing_shots --out=things.png [--kinds=bed,chest] [--columns=10] [--zoom=1] [--facing=east] [--outlined=1]
// Where a body can rest, somebody does.

#include "client/bodies/person_node.h"
#include "client/bodies/thing_node.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "core/arguments.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/rest_rules.h"
#include "scene/shapes.h"

namespace {

constexpr int SPACING = 3;  // cells from one to the next

// Kinds named in --kinds are taken in the order given, creatures too if they are asked for.
// Without the key it is each kind of the table that isn't a creature.
std::vector<std::string> chosen_kinds(const Arguments& arguments) {
    if (const std::string* named = arguments.find("kinds")) return Text::split(*named, ",");
    std::vector<std::string> things;
    for (const std::string& kind : Kinds::all_kinds())
        if (Kinds::row(kind).family != Family::CREATURE) things.push_back(kind);
    return things;
}

// The look comes by value, since the guest's kind and id are written over the thing's own while
// the facing is kept.
void rest_on(Node& world, EntityLook look, const Cell& cell) {
    // The thing's kind is kept aside in the same step, because the seat, the pose and the turn
    // below are all looked up by it and not by "player".
    const std::string kind = std::exchange(look.kind, "player");
    const auto [x, height, z] = RestRules::seat_offset(kind, look.facing);
    look.id += "-guest";
    auto& guest = dynamic_cast<PersonNode&>(ShotRigs::stand(world, look, cell, 0));
    guest.set_pose(Kinds::row(kind).rest, {cell.x + x, height, cell.y + z},
                   static_cast<float>(PlacementRules::yaw_of(kind, look.facing)));
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const auto number = [&](const std::string& key, double otherwise) {
        return static_cast<float>(ShotRun::real("--" + key, arguments.get(key), otherwise));
    };
    const std::string out = arguments.get("out");
    // Asked before the device is made, so that a run without a file name ends early.
    if (out.empty()) ShotRun::give_up("--out is not set: it is the picture's file");
    ShotDevice device(1280, 720);
    ShotScene scene(device);
    Node3D& root = ShotRigs::world_root(scene.world);

    const std::vector<std::string> kinds = chosen_kinds(arguments);
    // At least one, since the rows and cells below divide by it.
    const int columns = std::max(1, ShotRun::whole("--columns", arguments.get("columns"), 10));
    // Rounded up, so that a row begun counts whole: 23 kinds in 10 columns give (23 + 9) / 10 = 3
    // rows.
    const int rows = (static_cast<int>(kinds.size()) + columns - 1) / columns;
    // Halfway between the first and the last cell. The product becomes a float before it is
    // halved, or 9 * 3 / 2 would lose its half and give 13 instead of 13.5.
    const glm::vec3 middle(static_cast<float>((columns - 1) * SPACING) / 2, 0,
                           static_cast<float>((rows - 1) * SPACING) / 2);
    root.make<MeshNode>(Shapes::plane({200, 200}), PlainMaterial::lit({0.45f, 0.66f, 0.3f}));
    for (int i = 0; i < static_cast<int>(kinds.size()); ++i) {
        EntityLook look;
        look.id = "thing-" + std::to_string(i);
        look.kind = kinds[static_cast<std::size_t>(i)];
        look.show_health_bar = false;
        look.facing = way_named(arguments.get("facing", "south"));
        look.label = "Somebody's land";
        // Runs from 1 to 64 and then begins again, so the 65th thing has 1 like the first.
        look.sheds = 1 + i % 64;
        // Fills row by row: with 10 columns, thing 23 stands in column 3 of row 2, which is cell
        // (9, 6).
        const Cell cell(i % columns * SPACING, i / columns * SPACING);
        EntityNode& node = ShotRigs::stand(root, look, cell, 0);
        // The cast throws for a node that is no ThingNode, so --kinds has to name kinds that are
        // drawn as one.
        dynamic_cast<ThingNode&>(node).set_words("Welcome to the Grove", "Every sign here is a spell");
        // Only the presence of the key counts, not its value.
        node.set_outlined(arguments.find("outlined") != nullptr);
        if (!Kinds::row(look.kind).rest.empty()) rest_on(root, look, cell);
    }

    auto& camera = root.make<Camera>("camera");
    camera.fov = glm::radians(number("fov", 40));
    // The zoom stretches the whole way from the middle to the camera, so a larger number shows
    // more and smaller things. By default the camera is 23.4 up and 18.2 along z.
    camera.set_position(middle + glm::vec3(0, number("up", 9), 7) * number("zoom", 2.6));
    camera.look_at(middle);
    scene.pass(2);
    ShotRun::save(out, scene.shoot());
    Log::line("%s: %d calls for %d things", out, device.renderer.counts().draw_calls, device.renderer.counts().visuals);
    return 0;
}
