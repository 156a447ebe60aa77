// A run that takes a set of pictures of the game, without a realm. What it is to picture, the environment says. Each
// set stands beside what it shows, and is a row of its room's table.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/sky/atmosphere.h"
#include "client/stage/film_stage.h"
#include "client/stage/shot_scene.h"
#include "client/stage/told_world.h"

class WorldShots {
    const std::string _folder;
    const std::vector<std::string> _picked;
    const double _settle;

public:
    WorldShots();  // ends the run without a folder for its pictures

    // Seconds. Several come side by side in one picture, each with what is in its middle.
    using Moments = std::vector<double>;

    // A film's stage, with whoever the plan puts there.
    void film(const std::string& name, const std::function<void(FilmStage& stage)>& plan, const Moments& at = {0.7});
    // The game's own client in an area, which is told what happens.
    void tell(const std::string& name, std::string_view area, const Cell& at,
              const std::function<void(ToldWorld& world)>& plan, const Moments& moments = {0.7});

    // What a player sees who stands there.
    struct Spot {
        std::string_view area;
        Cell at;
        float zoom = 1;
        float yaw = 0;                               // degrees
        std::optional<Atmosphere::Pose> lamps = {};  // of the hour; else it is day
    };
    void spot(const std::string& name, const Spot& spot);

    // Any other picture. Nothing of it is made where others are picked: TEV_SHOTS_PICK=walk,run.
    void take(const std::string& name, const std::function<Picture()>& picture);

    ShotDevice device;

protected:
    double settle_seconds() const { return _settle; }
    bool has_taken() const { return _has_taken; }

private:
    template <class Stage>
    Picture _play(ShotScene& scene, Stage& stage, const Moments& at) const;

    bool _has_taken = false;
};

// Where the game's own camera is for somebody who stands there.
FilmScript::Look players_look(const glm::vec3& feet, float zoom = 1, float yaw_deg = 0);

struct WorldSet {
    std::string_view name;
    std::function<void(WorldShots& shots)> take;
};
using WorldSets = std::vector<WorldSet>;

namespace ShotSets {

// By the room that they picture.
WorldSets ground();
WorldSets sky();
WorldSets people();
WorldSets creatures();
WorldSets things();
WorldSets homes();
WorldSets spells();
WorldSets travel();
WorldSets control();

}  // namespace ShotSets
