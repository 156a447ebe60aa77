// Lines up the things of the kinds' table and saves a picture of them.
//   thing_shots --out=things.png [--kinds=bed,chest] [--columns=10] [--zoom=1] [--facing=east] [--outlined=1]
// Where a body can rest, somebody does.

#include "client/bodies/entity_models.h"
#include "client/bodies/person_node.h"
#include "client/bodies/thing_node.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/rest_rules.h"
#include "scene/scene.h"
#include "scene/shapes.h"

namespace {

constexpr int SPACING = 3;  // cells from one to the next

std::vector<std::string> chosen_kinds(const Arguments& arguments) {
    if (const std::string* named = arguments.find("kinds")) return Text::split(*named, ",");
    std::vector<std::string> things;
    for (const std::string& kind : Kinds::all_kinds())
        if (Kinds::row(kind).family != Family::CREATURE) things.push_back(kind);
    return things;
}

void rest_on(View& world, EntityLook look, const Cell& cell) {
    const std::string kind = std::exchange(look.kind, "player");
    const auto [x, height, z] = RestRules::seat_offset(kind, look.facing);
    look.id += "-guest";
    auto& guest = dynamic_cast<PersonNode&>(world.add(EntityModels::make(look)));
    guest.snap_to_cell(cell);
    guest.set_pose(Kinds::row(kind).rest, {cell.x + x, height, cell.y + z},
                   static_cast<float>(PlacementRules::yaw_of(kind, look.facing)));
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const auto number = [&](std::string_view key, double otherwise) {
        return static_cast<float>(Text::to_real(arguments.get(key)).value_or(otherwise));
    };
    const auto gl = WindowlessGl::open(1280, 720, true);
    if (!gl) return 1;
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    View& world = scene.root();
    world.set_size(1280, 720);
    world.surroundings.colour = {0.61f, 0.78f, 0.92f};
    world.surroundings.ambient = {1, 1, 1};
    world.surroundings.ambient_strength = 0.45f;
    auto& sun = world.make<DirectionalLight>("sun");
    sun.set_turn({glm::radians(-55.0f), glm::radians(-35.0f), 0});
    sun.strength = 0.9f;

    const std::vector<std::string> kinds = chosen_kinds(arguments);
    const int columns = static_cast<int>(number("columns", 10));
    const int rows = (static_cast<int>(kinds.size()) + columns - 1) / columns;
    const glm::vec3 middle(static_cast<float>((columns - 1) * SPACING) / 2, 0,
                           static_cast<float>((rows - 1) * SPACING) / 2);
    world.make<MeshNode>(Shapes::plane({200, 200}), PlainMaterial::lit({0.45f, 0.66f, 0.3f}));
    for (int i = 0; i < static_cast<int>(kinds.size()); ++i) {
        EntityLook look;
        look.id = "thing-" + std::to_string(i);
        look.kind = kinds[static_cast<std::size_t>(i)];
        look.show_health_bar = false;
        look.facing = way_named(arguments.get("facing", "south"));
        look.label = "Somebody's land";
        look.sheds = 1 + i % 64;
        const Cell cell(i % columns * SPACING, i / columns * SPACING);
        EntityNode& node = world.add(EntityModels::make(look));
        node.snap_to_cell(cell);
        dynamic_cast<ThingNode&>(node).set_words("Welcome to the Grove", "Every sign here is a spell");
        node.set_outlined(arguments.find("outlined") != nullptr);
        if (!Kinds::row(look.kind).rest.empty()) rest_on(world, look, cell);
    }

    auto& camera = world.make<Camera>("camera");
    camera.fov = glm::radians(number("fov", 40));
    camera.set_position(middle + glm::vec3(0, number("up", 9), 7) * number("zoom", 2.6));
    camera.look_at(middle);
    for (int i = 0; i < 120; ++i) scene.frame(1.0 / 60);
    const std::string out = arguments.get("out", "things.png");
    if (!NativeFiles::write(out, world.read().to_png())) return 1;
    Log::line("%s: %d calls for %d things", out, renderer.counts().draw_calls, renderer.counts().visuals);
    return 0;
}
