#include "client/stage/world_shots.h"

#include <algorithm>
#include <cmath>

#include "client/control/chase_camera.h"
#include "client/stage/model_still.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/world_look.h"
#include "core/arguments.h"
#include "core/lists.h"

namespace {

constexpr int WIDTH = 1280, HEIGHT = 720, ACROSS = 3;
constexpr float PART = 0.46f;  // of each picture's width and height
constexpr double LARGEST = 8;

int scaled(int px) {
    const std::string told = environment("TEV_SHOTS_SCALE");
    const double scale = ShotRun::real("TEV_SHOTS_SCALE", told, 1);
    if (scale <= 0 || scale > LARGEST) ShotRun::give_up("TEV_SHOTS_SCALE: no picture is %s times as large", told);
    return std::max(1, static_cast<int>(px * scale));
}

// The middles of all, three in a row. Bodies stand on what the camera looks at, so there is more to see above that.
Picture side_by_side(const std::vector<Picture>& all) {
    if (all.size() == 1) return all.front();
    const int width = static_cast<int>(PART * static_cast<float>(all.front().width())),
              height = static_cast<int>(PART * static_cast<float>(all.front().height()));
    const int count = static_cast<int>(all.size());
    Picture whole(width * std::min(count, ACROSS), height * ((count + ACROSS - 1) / ACROSS));
    for (int i = 0; i < count; ++i) {
        const Picture& one = all[static_cast<std::size_t>(i)];
        whole.copy(one.part({(one.width() - width) / 2, (one.height() - height) / 3, width, height}),
                   i % ACROSS * width, i / ACROSS * height);
    }
    return whole;
}

}  // namespace

WorldShots::WorldShots()
    : _folder(ShotRun::folder("TEV_SHOTS_DIR", environment("TEV_SHOTS_DIR"))),
      _picked(Text::split(environment("TEV_SHOTS_PICK"), ",")),
      _settle(ShotRun::real("TEV_SHOTS_SETTLE_SEC", environment("TEV_SHOTS_SETTLE_SEC"), 0)),
      device(scaled(WIDTH), scaled(HEIGHT)) {}

void WorldShots::take(const std::string& name, const std::function<Picture()>& picture) {
    if (!_picked.front().empty() && !holds(_picked, name)) return;
    ShotRun::save(Text::format("%s/g-%s.png", _folder, name), picture());
    _has_taken = true;
    Log::line("SHOT g-%s", name);
}

template <class Stage>
Picture WorldShots::_play(ShotScene& scene, Stage& stage, const Moments& at) const {
    const Lifetime life;
    scene.scene.camera_due.connect(life, [&stage](double) { stage.place_camera(); });
    std::vector<Picture> pictures;
    double time = 0;
    for (const double moment : at) {
        for (; time < moment + _settle; time += ShotScene::FRAME) {
            stage.step(time);
            scene.frame(ShotScene::FRAME, false);
        }
        Picture picture = scene.shoot();
        while (ModelStill::awaited(scene.world)) picture = scene.shoot();
        pictures.push_back(std::move(picture));
    }
    return side_by_side(pictures);
}

void WorldShots::film(const std::string& name, const std::function<void(FilmStage&)>& plan, const Moments& at) {
    take(name, [&] {
        ShotScene scene(device);
        FilmStage stage(scene.world);
        plan(stage);
        return _play(scene, stage, at);
    });
}

void WorldShots::tell(const std::string& name, std::string_view area, const Cell& at,
                      const std::function<void(ToldWorld&)>& plan, const Moments& moments) {
    take(name, [&] {
        ShotScene scene(device);
        ToldWorld world(scene, area, at);
        plan(world);
        world.settle();
        return _play(scene, world, moments);
    });
}

void WorldShots::spot(const std::string& name, const Spot& spot) {
    film(name, [&spot](FilmStage& stage) {
        Film::Scenery scenery;
        scenery.houses = true;
        if (spot.lamps) scenery.sky = SkyPainted::NIGHT;
        stage.stage(std::string(spot.area), scenery);
        if (spot.lamps) ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, *spot.lamps);
        stage.fix_camera(players_look(stage.at(spot.at.x, spot.at.y), spot.zoom, spot.yaw));
    });
}

FilmScript::Look players_look(const glm::vec3& feet, float zoom, float yaw_deg) {
    const glm::vec3 aim = feet + ChaseCamera::focus_lift(zoom);
    return {aim + ChaseCamera::offset(zoom, glm::radians(yaw_deg)), aim, WorldLook::FOV_DEG};
}
