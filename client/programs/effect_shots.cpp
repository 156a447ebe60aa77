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
#include "client/control/chase_camera.h"
#include "client/control/go_marks.h"
#include "client/control/place_marks.h"
#include "client/models/face_catalogue.h"
#include "client/session/account_session.h"
#include "core/arguments.h"
#include "core/clock.h"
#include "core/deferred.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "rules/world/mud_rules.h"
#include "scene/scene.h"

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
    Pond(Renderer& renderer, int width, int height) {
        _scene.set_drawer(&renderer);
        _scene.root().set_size(width, height);
        _client.scene->show_in(_scene.root());
        AreaView::threads_override = false;
        _client.me.id = "me";
        _client.me.cell = {33, 12};
        _client.game.messages.tell("hello_ack", _hello());
        pass(3);
    }

    void pass(double seconds, const std::vector<Walker>& walkers = {}) {
        _scene.draws = false;
        if (!walkers.empty() && _since_ms < 0) _since_ms = Clock::now_ms();
        for (int i = 0; i < std::lround(seconds * FRAMES_A_SECOND); ++i) {
            if (!walkers.empty() && i % (FRAMES_A_SECOND / 10) == 0) _tell(walkers, Clock::now_ms() - _since_ms);
            _frame();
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
        if (!_camera) _camera = _client.scene->world().make<Camera>();
        _camera->fov = glm::radians(ChaseCamera::FOV_DEG);
        const glm::vec3 focus = glm::vec3(cell.x, 0, cell.y) + ChaseCamera::focus_lift(zoom);
        _camera->set_position(focus + ChaseCamera::offset(zoom, glm::radians(yaw)));
        _camera->look_at(focus);
        _camera->make_current();
        _scene.draws = true;
        _frame();
        return _scene.root().read();
    }

private:
    static int _mud() {
        int kw = 1;
        while (!MudRules::is_muddy(kw)) ++kw;
        return kw;
    }
    static Value _hello() {
        const Value area = Json::read(NativeFiles::read("content/areas/village-of-tev.ground.json").content).value();
        // The village's sand, but wet.
        const auto in_mud = [](int kw) { return GroundTypes::lower_of(kw) == Trigram::WIND ? _mud() : kw; };
        Value ground = Value::array();
        for (const Value& row : area["rows"].items())
            for (const std::string& kw : Text::split(row.as_text(), " "))
                if (!kw.empty()) ground.push(in_mud(static_cast<int>(Text::to_int(kw).value_or(0))));
        Value items = Value::array();
        for (int i = 0; i < 6; ++i)
            items.push(Value::object({{"id", Text::format("g%d", i)}, {"kw", 3 + 7 * i}, {"x", 30 + i}, {"y", 17}}));
        return Value::object({{"entityId", "me"},
                              {"area", Value::object({{"areaId", "village-of-tev"},
                                                      {"width", area["width"]},
                                                      {"height", area["height"]},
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
    void _frame() {
        constexpr double SECONDS = 1.0 / FRAMES_A_SECOND;
        _clock.advance_us(1000000 / FRAMES_A_SECOND);
        _client.frame(SECONDS);
        _scene.frame(SECONDS);
        Deferred::run();
    }

    Clock::ByHand _clock;
    Scene _scene;
    AccountSession _session;
    ClientMain _client{_session};
    Handle<Camera> _camera;
    std::int64_t _since_ms = -1;  // that they walk
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const auto size = Text::split(arguments.get("size", "1280x720"), "x");
    const int width = static_cast<int>(Text::to_int(size.front()).value_or(1280)),
              height = static_cast<int>(Text::to_int(size.back()).value_or(720));
    const auto gl = WindowlessGl::open(width, height);
    if (!gl) return 1;
    Renderer renderer(Device::open_gl());
    Pond pond(renderer, width, height);
    const auto save = [&](const std::string& name, const Picture& picture) {
        const std::string file = arguments.get("to", ".") + "/" + name + ".png";
        if (!NativeFiles::write(file, picture.to_png())) Log::error("can't write %s", file);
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
