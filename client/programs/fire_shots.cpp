// Saves pictures of what burns, moment by moment: near, and as players see it.
//   fire_shots --to=folder --only=death,burn,apart,loot,eruption,hurt
#include <functional>

#include "client/bodies/entity_models.h"
#include "client/bodies/held_thing.h"
#include "client/bodies/person_node.h"
#include "client/control/chase_camera.h"
#include "client/effects/burn_effect.h"
#include "client/effects/flames.h"
#include "client/effects/hurt_fx.h"
#include "client/ground/area_view.h"
#include "client/ground/ground_heights.h"
#include "client/models/models.h"
#include "client/world_look.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"

namespace {

constexpr int WIDTH = 1280, HEIGHT = 720, SIDE = 30;
constexpr int MEADOW = 2, LAVA = 30, VOLCANO = 56;
constexpr Cell SHORE(15, 15);  // the last cell of the lake, with the meadow to its west
constexpr Cell MOUNTAIN(18, 11);

// A lake of lava in a meadow, and a volcano behind it.
class Lakeside {
public:
    explicit Lakeside(Renderer& renderer) : _screen(_scene) {
        _scene.set_drawer(&renderer);
        _scene.root().set_size(WIDTH, HEIGHT);
        _screen.draw_with(renderer);
        WorldLook::surround(_scene.root());
        WorldLook::add_sun(_scene.root());
        const auto grid = std::make_shared<AreaGrid>(AreaGrid::build_for_area(SIDE, SIDE, 1));
        std::vector<int> ground;
        for (int y = 0; y < SIDE; ++y)
            for (int x = 0; x < SIDE; ++x) {
                const bool lake = x >= SHORE.x && x < SHORE.x + 7 && y > SHORE.y - 2 && y < SHORE.y + 6;
                const bool mountain = chebyshev({x, y}, MOUNTAIN) <= 1;
                ground.push_back(mountain ? VOLCANO : lake ? LAVA : MEADOW);
            }
        grid->apply_ground(ground);
        AreaView::threads_override = false;
        _view.build(grid);
    }

    glm::vec3 at(const Cell& cell) const { return {cell.x, GroundMesh::surface_height(*_view.grid(), cell), cell.y}; }
    AreaView& view() { return _view; }
    Node& world() { return _scene.root(); }

    PersonNode& player(const Cell& cell, float yaw) {
        EntityLook look;
        look.id = "shot";
        look.seed = "seed-3";
        look.display_name = "Ada";
        auto& body = static_cast<PersonNode&>(world().add(EntityModels::make(look)));
        body.snap_to_cell(cell, GroundMesh::standing_height(*_view.grid(), cell));
        body.look_toward(yaw);
        return body;
    }
    void pass(double seconds) {
        constexpr double FRAME = 1.0 / 60;
        _scene.draws = false;
        for (; seconds > 0; seconds -= FRAME) _scene.frame(FRAME);
        _scene.draws = true;
    }
    Picture shoot(const glm::vec3& focus, float zoom) {
        Camera& camera = WorldLook::add_camera(_scene.root());
        const glm::vec3 to = focus + ChaseCamera::focus_lift(zoom);
        camera.set_position(to + ChaseCamera::offset(zoom));
        camera.look_at(to);
        _scene.root().set_camera(camera);
        _scene.frame(0);
        Picture picture = _scene.root().read();
        camera.free_now();
        return picture;
    }

private:
    Scene _scene;
    Screen _screen;
    AreaView& _view = _scene.root().make<AreaView>();
};

struct Shot {
    const char* name;
    std::vector<double> moments;  // seconds between the pictures
    std::function<glm::vec3(Lakeside&)> begin;
};

const Shot SHOTS[] = {
    {"death",
     {0.15, 0.2, 0.3},
     [](Lakeside& place) {
         place.player(SHORE, -1).lie_down(false, 0.2f);
         const glm::vec3 middle = place.at(SHORE) + glm::vec3(0.4f, 0.1f, -0.3f);
         place.view().add(death_burst()).set_position(middle);
         return middle;
     }},
    {"burn",
     {0.3, 0.4, 0.5},
     [](Lakeside& place) {
         place.view().make<BurnEffect>(HeldThing::scene_of("chest")).set_position(place.at(SHORE));
         return place.at(SHORE);
     }},
    {"apart",
     {0.3, 0.4, 0.3},
     [](Lakeside& place) {
         const Cell cell(SHORE.x - 2, SHORE.y);
         place.view().make<BurnEffect>(HeldThing::scene_of("chest"), false).set_position(place.at(cell));
         return place.at(cell);
     }},
    {"loot",
     {0.2, 0.4, 0.4},
     [](Lakeside& place) {
         int kw = 2;
         for (const Cell& cell : {SHORE, SHORE + Step{1, 1}, SHORE + Step{0, 2}}) {
             place.view()
                 .make<BurnEffect>(Models::of_element(kw), true, BurnEffect::LOOT_SCALE)
                 .set_position(place.at(cell));
             kw += 25;
         }
         return place.at(SHORE + Step{0, 1});
     }},
    {"eruption",
     {0.15, 0.25, 0.3},
     [](Lakeside& place) {
         const glm::vec3 crater = place.view().thrown_from(MOUNTAIN);
         place.view().add(eruption_sparks()).set_position(crater + glm::vec3(0, 0.1f, 0));
         return crater;
     }},
    {"hurt",
     {0, 0.1, 0.1},
     [](Lakeside& place) {
         place.player(SHORE, 1).set_burning(true);
         HurtFx& hurt = place.world().make<HurtFx>();
         hurt.hurt(1000);
         hurt.pose(1060);
         place.pass(0.6);
         return place.at(SHORE);
     }},
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const auto gl = WindowlessGl::open(WIDTH, HEIGHT);
    if (!gl) return 1;
    Renderer renderer(Device::open_gl());
    const std::string only = "," + arguments.get("only", "death,burn,apart,loot,eruption,hurt") + ",";
    for (const Shot& shot : SHOTS) {
        if (only.find("," + std::string(shot.name) + ",") == std::string::npos) continue;
        Lakeside place(renderer);
        const glm::vec3 focus = shot.begin(place);
        int moment = 0;
        for (const double wait : shot.moments) {
            place.pass(wait);
            ++moment;
            for (const auto& [how, zoom] : {std::pair("near", 0.16f), std::pair("game", 0.5f)}) {
                const std::string file =
                    Text::format("%s/%s-%d-%s.png", arguments.get("to", "."), shot.name, moment, how);
                if (!NativeFiles::write(file, place.shoot(focus, zoom).to_png())) Log::error("can't write %s", file);
            }
        }
    }
    return 0;
}
