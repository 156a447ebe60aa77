// The opening into the village with a hundred bodies: what the longest frame from Start to the first step takes of
// processor time, beside its drawing.
#include <cstdio>
#include <optional>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/control/controls.h"
#include "client/opening/opening.h"
#include "client/played_client.h"
#include "client/stage/material_warmup.h"
#include "client/stage/shot_rigs.h"
#include "core/memory.h"
#include "core/random.h"
#include "core/text.h"

namespace {

constexpr int PEOPLE = 100;
constexpr Cell ARRIVAL{24, 40};

std::string village() {
    const auto area = ShotRigs::ground_grid_of("village-of-tev");
    const Value things = ShotRigs::placed_in("village-of-tev").value();
    Value placed = Value::array();
    for (const Value& thing : things["placements"].items())
        placed.push(Value::object({{"entityId", Text::format("thing-%d", placed.size())},
                                   {"kind", thing["objectKind"]},
                                   {"x", thing["x"]},
                                   {"y", thing["y"]},
                                   {"layer", 0}}));
    return Protocol::encode("hello_ack", "news",
                            Value::object({{"entityId", "me"},
                                           {"x", ARRIVAL.x},
                                           {"y", ARRIVAL.y},
                                           {"layer", 0},
                                           {"placed", placed},
                                           {"area", Value::object({{"areaId", "village-of-tev"},
                                                                   {"name", "The Village of Tev"},
                                                                   {"width", area->width},
                                                                   {"height", area->height},
                                                                   {"portals", Value::array()},
                                                                   {"ground", Value::array(area->ground)}})}}));
}

std::string people() {
    Random chance(5);
    Value rows = Value::array();
    for (int i = 0; i < PEOPLE; ++i)
        rows.push(Value::object({{"entityId", Text::format("person-%d", i)},
                                 {"kind", "player"},
                                 {"seed", Text::format("seed-%d", i)},
                                 {"x", chance.whole(8, 40)},
                                 {"y", chance.whole(8, 44)},
                                 {"layer", 0}}));
    return Protocol::encode("area_update", "news", Value::object({{"entities", rows}}));
}

Value islands() {
    Value all = Value::array();
    int x = -96;
    for (const char* const area : {"ember-wilds", "the-grove", "the-storm-peak", "the-sand-ring"}) {
        const auto ground = ShotRigs::ground_grid_of(area);
        all.push(Value::object({{"areaId", area},
                                {"name", area},
                                {"digest", area},
                                {"gridWidth", ground->width},
                                {"gridHeight", ground->height},
                                {"mapX", x += 48},
                                {"mapY", -80},
                                {"ground", Value::array(ground->ground)}}));
    }
    return Value::object({{"areaId", "village-of-tev"}, {"mapX", 0}, {"mapY", 0}, {"neighbours", all}});
}

class Newcomer {
public:
    Newcomer() { _wait_on_title(); }

    void play() {
        const std::string ack = village(), others = people();
        const double start = processor_ms();
        _played.realm.enter();
        ClientMain& client = *_played.realm.client;
        client.scene->show_in(_played.scene.root());
        client.opening->begin();
        std::printf("%-44s %7.2f ms\n", "Start itself", processor_ms() - start);
        client.opening->hud_wanted.connect([&] { _stands = true; });
        double longest = 0, at = 0, passed = 0;
        int frames = 0;
        const auto tell = [&](const char* what) {
            std::printf("%-44s %7.2f ms  (%.2f s after Start)\n", what, longest, at);
            longest = 0;
        };
        const auto until = [&](const char* what, const auto& so) {
            while (!so()) {
                if (++frames == 24) _played.realm.tell_raw(others);
                const PlayedClient::Cost cost = _played.frame(8);
                const double spent = cost.all - cost.drawing;
                passed += TestRealm::FRAME_MS / 1000.0;
                if (spent > longest) longest = spent, at = passed;
            }
            tell(what);
        };
        until("until the area answers", [&] { return _played.realm.heard.size() > 0 && passed > 0.4; });
        _played.realm.tell_raw(ack);
        until("while the ball hangs there, longest frame (goal: 4)", [&] { return !client.opening->hides_world(); });
        until("on the way down (goal: 4)", [&] { return !client.opening->opening_running(); });
        until("until the HUD comes (goal: 4)", [&] { return _stands; });
        client.body->step(Way::SOUTH);
        until("the first steps (goal: 4)", [&, end = passed + 1] { return passed > end; });
        int standing = 0;
        for (const auto& [id, entity] : client.entities->all) standing += bool(entity.node);
        std::printf("%d of %zu bodies and things stand there, %.1f s after Start\n", standing,
                    client.entities->all.size(), passed);
    }

private:
    void _wait_on_title() {
        FloorCache& floors = *_played.realm.session.floors;
        const auto area = ShotRigs::ground_grid_of("village-of-tev");
        floors.prepare("village", area->width, area->height, 1, {area->ground.begin(), area->ground.end()});
        MaterialWarmup& things = _played.scene.root().make<MaterialWarmup>(MaterialWarmup::Player{"seed", "Ada", {}});
        while (!things.done() || !floors.poll()) _played.scene.frame(0.016);
    }

    PlayedClient _played{[told = islands()]() mutable { return std::move(told); }};  // asked for once, in a frame
    bool _stands = false;
};

}  // namespace

int main() {
    keep_freed_memory();                                      // as the game does
    static std::optional<Clock::ByHand> hand(std::in_place);  // the realm's, which only starts the client
    Newcomer ada;
    hand.reset();
    ada.play();
}
