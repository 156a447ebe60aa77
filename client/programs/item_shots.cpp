// Saves pictures of what can be picked up: a sheet of all as they are seen on tiles, and how they lie on each ground
// before the game's own camera.
//   item_shots --to=folder --only=tiles,grass --px=96 --zoom=0.7
#include <algorithm>
#include <cmath>

#include "client/ground/area_view.h"
#include "client/ground/ground_heights.h"
#include "client/models/item_jitter.h"
#include "client/models/models.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "core/arguments.h"
#include "core/clock.h"
#include "rules/world/ground_types.h"
#include "scene/light.h"
#include "scene/visual.h"

namespace {

constexpr int COLUMNS = 11;  // of 65

std::vector<std::unique_ptr<Node3D>> all_items() {
    std::vector<std::unique_ptr<Node3D>> items;
    for (int kw = 1; kw <= 64; ++kw) items.push_back(Models::of_element(kw));
    items.push_back(Models::make("items/spell_scroll", hex("#c86ad8")));
    return items;
}

void tell_costs() {
    const std::int64_t start = Clock::now_us();
    const auto items = all_items();
    const std::int64_t took = Clock::now_us() - start;
    std::size_t all = 0, most = 0;
    for (const auto& item : items) {
        std::size_t corners = 0;
        for (const Surface& surface : static_cast<const MeshNode&>(*item).mesh()->surfaces())
            corners += surface.corner_count();
        all += corners / 3;
        most = std::max(most, corners / 3);
    }
    Log::line("%d models in %.1f ms; %d triangles each, %d at most", static_cast<int>(items.size()),
              static_cast<double>(took) / 1000, static_cast<int>(all / items.size()), static_cast<int>(most));
}

class Shots {
public:
    explicit Shots(const Arguments& arguments)
        : _arguments(arguments), _folder(ShotRun::folder("--to", arguments.get("to"))) {}

    void take() {
        const std::string only = _arguments.get("only", "tiles,grass,sand,snow,water");
        for (const std::string& name : Text::split(only, ",")) {
            const struct {
                std::string_view name;
                int kw;
            } grounds[] = {{"grass", 2}, {"sand", 57}, {"snow", 51}, {"water", 19}};
            if (name == "tiles") _tiles();
            for (const auto& ground : grounds)
                if (ground.name == name) _lying_on(name, ground.kw);
        }
    }

private:
    void _tiles() {
        const int px = ShotRun::whole("--px", _arguments.get("px"), 96);
        auto items = all_items();
        Picture sheet(px * COLUMNS, px * ((static_cast<int>(items.size()) - 1) / COLUMNS + 1));
        for (std::size_t i = 0; i < items.size(); ++i) {
            if (!items[i]) continue;
            const int kw = static_cast<int>(i) + 1;
            const Colour ground = kw <= 64 ? hex(GroundTypes::element_of(kw)->colour) : Colour{0.9f, 0.8f, 0.6f};
            const Picture tile = _tile(std::move(items[i]), px, ground.mixed({0.99f, 0.96f, 0.9f}, 0.5f));
            sheet.copy(tile, static_cast<int>(i) % COLUMNS * px, static_cast<int>(i) / COLUMNS * px);
        }
        _save("tiles", sheet);
    }

    void _lying_on(const std::string& name, int kw) {
        constexpr int ROWS = 6, MARGIN = 8;
        const auto grid =
            std::make_shared<AreaGrid>(AreaGrid::build_for_area(COLUMNS + 2 * MARGIN, ROWS + 2 * MARGIN, 1));
        std::vector<int> ground;
        for (int y = 0; y < grid->height; ++y)
            for (int x = 0; x < grid->width; ++x) {
                const bool shore = std::min({x, y, grid->width - 1 - x, grid->height - 1 - y}) < 4;
                ground.push_back(shore ? GroundTypes::DEFAULT_KW : kw);
            }
        grid->apply_ground(ground);
        ShotScene scene(_device);
        Node3D& root = ShotRigs::world_root(scene.world);
        ShotRigs::area_view(root, grid);
        int count = 0;
        for (auto& item : all_items()) {
            const Cell cell(MARGIN + count % COLUMNS, MARGIN + count / COLUMNS);
            ++count;
            if (!item) continue;
            Node3D& place = root.make<Node3D>();
            place.set_position({cell.x, GroundMesh::surface_height(*grid, cell), cell.y});
            place.add(std::move(item));
        }
        ShotRigs::chase_camera(root, {MARGIN + COLUMNS / 2, 0, MARGIN + ROWS / 2},
                               static_cast<float>(ShotRun::real("--zoom", _arguments.get("zoom"), 0.7)));
        _save(name, scene.shoot(1));
        Log::line("%s: %d calls", name, _device.renderer.counts().draw_calls);
    }

    // From the front, a little from above.
    Picture _tile(std::unique_ptr<Node3D> item, int px, const Colour& ground) {
        Scene scene;
        scene.set_drawer(&_device.renderer);
        View& world = scene.root().make<View>("tile", px, px);
        world.surroundings.colour = ground;
        world.surroundings.ambient = {1, 1, 1};
        world.surroundings.ambient_strength = 0.45f;
        world.make<DirectionalLight>().set_turn(glm::radians(glm::vec3(-40, -30, 0)));
        DirectionalLight& fill = world.make<DirectionalLight>();
        fill.set_turn(glm::radians(glm::vec3(-20, 150, 0)));
        fill.strength = 0.4f;
        item->marks.set(ItemJitter::HOLDS_STILL, true);
        const Box box = item->bounds();
        item->set_position(-box.centre());
        world.add(std::move(item));
        Camera& camera = world.make<Camera>();
        camera.fov = glm::radians(38.0f);
        const glm::vec3 size = box.size();
        const float tilt = std::atan2(0.45f, 0.9f);
        const float high = size.y * std::cos(tilt) + size.z * std::sin(tilt), wide = std::max(size.x, size.z);
        const float away = std::max(high, wide) / 2 / std::tan(camera.fov / 2) * 1.12f + size.z / 2;
        camera.set_position({0, away * 0.45f, away * 0.9f});
        camera.look_at({});
        scene.frame(0);
        return world.read();
    }

    void _save(const std::string& name, const Picture& picture) {
        ShotRun::save(_folder + "/" + name + ".png", picture);
    }

    const Arguments& _arguments;
    const std::string _folder;
    ShotDevice _device{1280, 720};
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    tell_costs();
    Shots(arguments).take();
    return 0;
}
