// Draws an area from its content files, and saves what the chase camera sees at each of some cells:
//   area_shots --area=village-of-tev --at=24,24/33,19 --zoom=0.7 --save=pictures
#include <cmath>

#include "client/ground/area_view.h"
#include "client/ground/ground_surface.h"
#include "client/ground/walls.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"

namespace {

constexpr glm::vec3 CAMERA_OFFSET{0, 9, 7};
constexpr float CAMERA_FOV = 75;

std::shared_ptr<AreaGrid> read_grid(const std::string& path) {
    const auto file = NativeFiles::read(path);
    const Value area = Json::read(file.content).value_or(Value());
    std::vector<int> ground;
    for (const Value& row : area["rows"].items())
        for (const std::string& kw : Text::split(row.as_text(), " "))
            if (!kw.empty()) ground.push_back(static_cast<int>(Text::to_int(kw).value_or(0)));
    const auto grid = std::make_shared<AreaGrid>(
        AreaGrid::build_for_area(int_of(area, "width"), int_of(area, "height"), int_of(area, "layers", 1)));
    return grid->apply_ground(ground) ? grid : nullptr;
}

void light(View& world) {
    world.surroundings.colour = hex("9cc8ec");
    world.surroundings.ambient_strength = 0.45f;
    DirectionalLight& sun = world.make<DirectionalLight>("sun");
    sun.strength = 0.9f;
    sun.set_turn({glm::radians(-55.0f), glm::radians(-35.0f), 0});
}

class Shots {
public:
    explicit Shots(const Arguments& arguments)
        : _arguments(arguments),
          _width(static_cast<int>(_number("width", 1280))),
          _height(static_cast<int>(_number("height", 720))) {}

    int save() {
        const std::string area = _arguments.get("area", "village-of-tev"), folder = _arguments.get("save", ".");
        const auto gl = WindowlessGl::open(_width, _height, true);
        const auto grid = read_grid(_arguments.get("content", "content") + "/areas/" + area + ".ground.json");
        if (!gl || !grid) {
            Log::error(gl ? "there is no area %s" : "there is nothing to draw %s with", area);
            return 1;
        }
        Renderer renderer(Device::open_gl());
        Scene scene;
        scene.set_drawer(&renderer);
        scene.root().set_size(_width, _height);
        light(scene.root());
        AreaView::threads_override = false;
        AreaView& view = scene.root().make<AreaView>();
        view.ground_live = !_arguments.get("live").empty();
        view.make<Walls>(grid);
        view.build(grid);
        Camera& camera = scene.root().make<Camera>();
        camera.fov = glm::radians(CAMERA_FOV);
        camera.near_plane = 0.3f;
        camera.far_plane = 600;

        const std::string middle = Text::format("%d,%d", grid->width / 2, grid->height / 2);
        for (const std::string& place : Text::split(_arguments.get("at", middle), "/")) {
            const auto parts = Text::split(place, ",");
            const Cell cell(static_cast<int>(Text::to_int(parts.front()).value_or(0)),
                            static_cast<int>(Text::to_int(parts.back()).value_or(0)));
            _look_at(camera, {cell.x, GroundMesh::standing_height(*grid, cell), cell.y});
            scene.frame(_number("seconds", 1));
            const std::string file = Text::format("%s/%s-%d-%d.png", folder, area, cell.x, cell.y);
            if (!NativeFiles::write(file, scene.root().read().to_png())) {
                Log::error("can't write %s", file);
                return 1;
            }
            Log::line("%s: %d calls", file, renderer.counts().draw_calls);
        }
        return 0;
    }

private:
    double _number(std::string_view key, double otherwise) const {
        return Text::to_real(_arguments.get(key)).value_or(otherwise);
    }

    void _look_at(Camera& camera, const glm::vec3& focus) const {
        const float yaw = glm::radians(static_cast<float>(_number("yaw", 0)));
        const glm::vec3 offset = CAMERA_OFFSET * static_cast<float>(_number("zoom", 1));
        camera.set_position(focus + glm::vec3(std::sin(yaw) * offset.z, offset.y, std::cos(yaw) * offset.z));
        camera.look_at(focus);
    }

    const Arguments& _arguments;
    const int _width, _height;
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    return Shots(arguments).save();
}
