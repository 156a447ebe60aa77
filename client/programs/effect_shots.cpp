// Lets people walk, run and swim at the village's pond, and saves what their steps leave there, and the marks for what
// a player is about to do:
//   effect_shots --to=folder --size=1280x720
#include <cmath>
#include <limits>

#include "client/area/arrival.h"
#include "client/area/ground_effects.h"
#include "client/area/world_scene.h"
#include "client/bodies/entity_node.h"
#include "client/client_main.h"
#include "client/control/go_marks.h"
#include "client/control/place_marks.h"
#include "client/models/face_catalogue.h"
#include "client/session/account_session.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "core/arguments.h"
#include "rules/world/mud_rules.h"

namespace {

constexpr int FRAMES_A_SECOND = 60;

// Somebody who goes cell by cell.
struct Walker {
    std::string_view id;
    Cell from;
    Step way;
    int ms = 200;  // for each cell
    int cells = std::numeric_limits<int>::max();

    Cell at(std::int64_t now_ms) const {
        const int gone = std::min(static_cast<int>(now_ms / ms), cells);
        return from + way * gone;
    }
};

class Pond {
public:
    explicit Pond(ShotDevice& device) : _scene(device) {
        _client.scene->show_in(_scene.world);
        _scene.scene.sockets_due.connect([this] { _client.frame(ShotScene::FRAME); });
        _client.me.id = "me";
        _client.me.cell = {33, 12};
        _client.game.messages.tell("hello_ack", _hello());
        pass(3);
    }

    void pass(double seconds, const std::vector<Walker>& walkers = {}) {
        if (!walkers.empty() && _since_ms < 0) _since_ms = Clock::now_ms();
        for (int i = 0; i < std::lround(seconds * FRAMES_A_SECOND); ++i) {
            if (!walkers.empty() && i % (FRAMES_A_SECOND / 10) == 0) _tell(walkers, Clock::now_ms() - _since_ms);
            _scene.frame(ShotScene::FRAME, false);
        }
    }
    void mark() {
        AreaView& view = *_client.scene->view();
        view.make<PlaceMarks>(view.grid())
            .show_place_patch({{27, 12}, {28, 12}, {29, 12}, {28, 11}, {28, 13}}, {{30, 13}});
        view.make<PlaceMarks>(view.grid()).show_place_marker({31, 11});
        auto& way = view.make<GoMarks>(view.grid());
        way.show_goal({33, 11});
        way.refuse({31, 14});
    }
    Picture shoot(const Cell& cell, float zoom, float yaw = 0) {
        if (!_camera) _camera = ShotRigs::chase_camera(_client.scene->world(), {});
        ShotRigs::chase(*_camera, {cell.x, 0, cell.y}, zoom, glm::radians(yaw));
        _camera->make_current();
        return _scene.shoot(ShotScene::FRAME);
    }

private:
    static int _mud() {
        int kw = 1;
        while (!MudRules::is_muddy(kw)) ++kw;
        return kw;
    }
    static Value _hello() {
        const auto area = ShotRigs::ground_grid_of("village-of-tev");
        if (!area) ShotRun::end();
        // The village's sand, but wet.
        const auto in_mud = [](int kw) { return kw && GroundTypes::lower_of(kw) == Trigram::WIND ? _mud() : kw; };
        Value ground = Value::array();
        for (const int kw : area->ground) ground.push(in_mud(kw));
        Value items = Value::array();
        for (int i = 0; i < 6; ++i)
            items.push(Value::object({{"id", Text::format("g%d", i)}, {"kw", 3 + 7 * i}, {"x", 30 + i}, {"y", 17}}));
        return Value::object({{"entityId", "me"},
                              {"area", Value::object({{"areaId", "village-of-tev"},
                                                      {"width", area->width},
                                                      {"height", area->height},
                                                      {"ground", ground},
                                                      {"groundItems", items}})}});
    }
    void _tell(const std::vector<Walker>& walkers, std::int64_t now_ms) {
        Value rows = Value::array();
        int which = 0;
        for (const Walker& walker : walkers) {
            const auto pick = [which](std::string_view group) {
                const auto ids = FaceCatalogue::ids(group);
                return ids[static_cast<std::size_t>(which) % ids.size()];
            };
            ++which;
            const Cell cell = walker.at(now_ms);
            rows.push(Value::object({{"entityId", walker.id},
                                     {"x", cell.x},
                                     {"y", cell.y},
                                     {"layer", 0},
                                     {"kind", "player"},
                                     {"seed", walker.id},
                                     {"appearance", Value::object({{"eyes", pick("eyes")},
                                                                   {"hair", pick("hair")},
                                                                   {"shirt", pick("shirt")},
                                                                   {"pants", pick("pants")}})}}));
        }
        _client.game.messages.tell("area_update", Value::object({{"entities", rows}}));
    }

    ShotScene _scene;
    AccountSession _session;
    ClientMain _client{_session};
    Handle<Camera> _camera;
    std::int64_t _since_ms = -1;  // that they walk
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = ShotRun::folder("--to", arguments.get("to"));
    const auto size = ShotRun::wholes("--size", Text::replace(arguments.get("size", "1280x720"), "x", ","), 2, 2);
    ShotDevice device(size[0], size[1], false);
    Pond pond(device);
    const auto save = [&](const std::string& name, const Picture& picture) {
        ShotRun::save(folder + "/" + name + ".png", picture);
    };

    const std::vector<Walker> walkers = {
        {"runner", {20, 14}, {1, 0}, 125, 16}, {"wader", {37, 11}, {-1, 1}, 220, 4},
        {"muddy", {47, 15}, {-1, 0}, 240, 8},  {"printer", {38, 14}, {1, 0}, 210, 8},
        {"swimmer", {29, 18}, {1, 0}, 270, 7}, {"diver", {34, 13}, {0, 2}, 1300, 1},
    };
    pond.pass(1.45, walkers);
    save("pond", pond.shoot({33, 15}, 0.8f));
    save("mud-near", pond.shoot({41, 15}, 0.25f));
    save("runner-near", pond.shoot({31, 14}, 0.25f));
    save("wader-near", pond.shoot({34, 14}, 0.25f));
    save("swimmer-near", pond.shoot({33, 18}, 0.3f));
    pond.pass(0.25, walkers);
    save("diver-near", pond.shoot({34, 15}, 0.3f));
    pond.pass(1, walkers);
    save("prints", pond.shoot({42, 14}, 0.8f));
    save("prints-near", pond.shoot({42, 14}, 0.3f));
    pond.mark();
    save("marks", pond.shoot({30, 13}, 0.5f));
}
