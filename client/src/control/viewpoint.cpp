#include "client/control/viewpoint.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "core/numbers.h"

namespace {

double share_of_way(double haste, double seconds) {
    return haste == CameraPose::AT_ONCE ? 1 : 1 - std::exp(-haste * std::max(seconds, 0.0));
}

}  // namespace

void Viewpoint::take(Owner who, const Lifetime& life, Pose pose, double seconds) {
    Taker& taker = _takers[who];
    taker.life = life.watch();
    taker.pose = std::move(pose);
    taker.wants_it = true;
    taker.seconds = seconds;
}

void Viewpoint::give_back(Owner who, double seconds) {
    Taker& taker = _takers[who];
    taker.wants_it = false;
    taker.seconds = seconds;
    if (seconds <= 0) taker = {};
}

bool Viewpoint::is_players() const {
    for (int who = PLAYER + 1; who < OWNERS; ++who)
        if (has(static_cast<Owner>(who))) return false;
    return true;
}

void Viewpoint::recentre() {
    if (!has(FLIGHT)) _place(0, true);
}
void Viewpoint::frame(double seconds) { _place(seconds, false); }

void Viewpoint::_place(double seconds, bool at_once) {
    std::optional<CameraPose> wanted;
    double share = 0;  // of the way there
    for (Taker& taker : _takers) {
        if (taker.life.ended()) taker = {};
        const double step = taker.seconds > 0 ? seconds / taker.seconds : 1;
        taker.weight = Numbers::toward(taker.weight, taker.wants_it ? 1.0 : 0.0, step);
        const auto ask = taker.pose;  // who is asked may give the camera back
        const auto pose = taker.weight > 0 ? ask() : std::nullopt;
        if (!pose) continue;
        const double weight = wanted ? Numbers::smooth_step(0, 1, taker.weight) : 1;
        wanted = wanted ? wanted->toward(*pose, static_cast<float>(weight)) : *pose;
        share = Numbers::mix(share, share_of_way(pose->haste, seconds), weight);
    }
    if (!wanted) return;
    Camera& camera = _client.scene->camera();
    const CameraPose now{.focus = wanted->focus, .place = camera.position()};
    camera.set_position(now.toward(*wanted, at_once ? 1 : static_cast<float>(share)).place);
    camera.look_at(wanted->focus);
    camera.fov = wanted->fov;
    camera.off_centre = wanted->off_centre;
}
