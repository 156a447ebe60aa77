// Saves pictures of what burns, moment by moment: near, and as players see it.
//   fire_shots --to=folder --only=death,burn,apart,loot,eruption,hurt
#include <functional>

#include "client/bodies/held_thing.h"
#include "client/bodies/person_node.h"
#include "client/effects/burn_effect.h"
#include "client/effects/flames.h"
#include "client/effects/hurt_fx.h"
#include "client/ground/area_view.h"
#include "client/ground/ground_heights.h"
#include "client/models/models.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "core/arguments.h"

namespace {

constexpr int SIDE = 30;
constexpr int MEADOW = 2, LAVA = 30, VOLCANO = 56;
constexpr Cell SHORE(15, 15);  // the last cell of the lake, with the meadow to its west
constexpr Cell MOUNTAIN(18, 11);

// A lake of lava in a meadow, and a volcano behind it.
class Lakeside {
public:
    explicit Lakeside(ShotDevice& device) : _scene(device) {
        std::vector<int> ground;
        for (int y = 0; y < SIDE; ++y)
            for (int x = 0; x < SIDE; ++x) {
                const bool lake = x >= SHORE.x && x < SHORE.x + 7 && y > SHORE.y - 2 && y < SHORE.y + 6;
                const bool mountain = chebyshev({x, y}, MOUNTAIN) <= 1;
                ground.push_back(mountain ? VOLCANO : lake ? LAVA : MEADOW);
            }
        _grid->apply_ground(ground);
        _view = &ShotRigs::area_view(_root, _grid);
    }

    glm::vec3 at(const Cell& cell) const { return {cell.x, GroundMesh::surface_height(*_grid, cell), cell.y}; }
    AreaView& view() { return *_view; }
    Node& world() { return _root; }

    PersonNode& player(const Cell& cell, float yaw) {
        EntityLook look;
        look.id = "shot";
        look.seed = "seed-3";
        look.display_name = "Ada";
        auto& body =
            static_cast<PersonNode&>(ShotRigs::stand(_root, std::move(look), cell, ShotRigs::standing_y(*_grid, cell)));
        body.look_toward(yaw);
        return body;
    }
    void pass(double seconds) { _scene.pass(seconds); }
    Picture shoot(const glm::vec3& focus, float zoom) {
        ShotRigs::chase(_camera, focus, zoom);
        return _scene.shoot();
    }

private:
    ShotScene _scene;
    Node3D& _root = ShotRigs::world_root(_scene.world);
    Camera& _camera = ShotRigs::chase_camera(_root, {});
    const std::shared_ptr<AreaGrid> _grid = std::make_shared<AreaGrid>(AreaGrid::build_for_area(SIDE, SIDE));
    AreaView* _view;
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
    const std::string folder = ShotRun::folder("--to", arguments.get("to"));
    ShotDevice device(1280, 720);
    const std::string only = "," + arguments.get("only", "death,burn,apart,loot,eruption,hurt") + ",";
    for (const Shot& shot : SHOTS) {
        if (only.find("," + std::string(shot.name) + ",") == std::string::npos) continue;
        Lakeside place(device);
        const glm::vec3 focus = shot.begin(place);
        int moment = 0;
        for (const double wait : shot.moments) {
            place.pass(wait);
            ++moment;
            for (const auto& [how, zoom] : {std::pair("near", 0.16f), std::pair("game", 0.5f)})
                ShotRun::save(Text::format("%s/%s-%d-%s.png", folder, shot.name, moment, how),
                              place.shoot(focus, zoom));
        }
    }
    return 0;
}
