// Draws an area from its content files and saves pictures of it.
//   area_shots --area=village-of-tev --at=24,24 --zoom=1 --out=village.png
#include <cmath>

#include "client/ground/area_view.h"
#include "client/ground/ground_surface.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"

namespace {

std::shared_ptr<AreaGrid> read_grid(const std::string& path) {
    const auto file = NativeFiles::read(path);
    const auto json = Json::read(file.content);
    if (!file || !json) return nullptr;
    std::vector<int> ground;
    for (const Value& row : (*json)["rows"].items())
        for (const std::string& kw : Text::split(row.as_text(), " "))
            if (!kw.empty()) ground.push_back(static_cast<int>(Text::to_int(kw).value_or(0)));
    auto grid =
        std::make_shared<AreaGrid>(static_cast<int>(int_of(*json, "width")), static_cast<int>(int_of(*json, "height")));
    return grid->apply_ground(ground) ? grid : nullptr;
}

double number(const Arguments& arguments, std::string_view key, double otherwise) {
    return Text::to_real(arguments.get(key)).value_or(otherwise);
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const int width = static_cast<int>(number(arguments, "width", 1280)),
              height = static_cast<int>(number(arguments, "height", 720));
    const auto gl = WindowlessGl::open(width, height, true);
    const auto grid = read_grid(arguments.get("content", "content") + "/areas/" +
                                arguments.get("area", "village-of-tev") + ".ground.json");
    if (!gl || !grid) {
        Log::error("area_shots: there is nothing to draw with, or no such area");
        return 1;
    }
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    View& world = scene.root();
    world.set_size(width, height);
    world.surroundings.colour = *Colour::from_hex("9cc8ec");
    world.surroundings.ambient = {1, 1, 1};
    world.surroundings.ambient_strength = 0.45f;
    DirectionalLight& sun = world.make<DirectionalLight>("sun");
    sun.set_turn({glm::radians(-55.0f), glm::radians(-35.0f), 0});
    sun.strength = 0.9f;

    AreaView::threads_override = false;
    AreaView& view = world.make<AreaView>();
    view.ground_live = !arguments.get("live").empty();
    view.build(grid);

    const auto at = Text::split(arguments.get("at", "24,24"), ",");
    const Cell cell(static_cast<int>(Text::to_int(at[0]).value_or(0)),
                    static_cast<int>(Text::to_int(at.back()).value_or(0)));
    const glm::vec3 focus(cell.x, GroundMesh::standing_height(*grid, cell), cell.y);
    Camera& camera = world.make<Camera>("camera");
    camera.fov = glm::radians(static_cast<float>(number(arguments, "fov", 75)));
    camera.near_plane = 0.3f;
    camera.far_plane = 600;
    const auto zoom = static_cast<float>(number(arguments, "zoom", 1)),
               yaw = static_cast<float>(number(arguments, "yaw", 0));
    const float up = static_cast<float>(number(arguments, "up", 9)),
                back = static_cast<float>(number(arguments, "back", 7));
    camera.set_position(focus + zoom * glm::vec3(std::sin(yaw) * back, up, std::cos(yaw) * back));
    camera.look_at(focus);
    const double seconds = number(arguments, "seconds", 1);
    scene.draws = false;
    for (int i = static_cast<int>(seconds * 60); i > 0; --i) {
        scene.draws = i == 1;
        scene.frame(1.0 / 60);
    }
    const std::string out = arguments.get("out", "area.png");
    if (!NativeFiles::write(out, world.read().to_png())) return 1;
    Log::line("%s: %d calls for %d things", out, renderer.counts().draw_calls, renderer.counts().visuals);
    return 0;
}
