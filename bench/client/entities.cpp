// What the client's picture of a full area costs: the news ten times a second, and every body's place in each frame.
#include <algorithm>
#include <cstdio>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/session/account_session.h"
#include "core/deferred.h"
#include "core/log.h"
#include "core/random.h"
#include "rules/wire/protocol.h"
#include "scene/scene.h"

namespace {

// Feeds a client with made-up news of 700 bodies and times three parts of its work apart from each
// other: reading the news, finding each body's place, and the steps of the scene. The client first
// gets a hello, so that it has an area for the bodies. Then 600 frames run, and every sixth one
// begins with news. Nothing is drawn.
constexpr int PEOPLE = 200, THINGS = 500, SIDE = 64;
constexpr const char* KINDS[] = {"chest", "kitchen-chair", "lamp", "round-bush", "rug-golden-sun"};

// Everybody takes a step.
Value news(std::vector<Cell>& cells, Random& chance) {
    // Changes the caller's cells, which must be PEOPLE + THINGS of them, so that the next news
    // goes on from here. A step is -1, 0 or 1 in each direction and stops at the edge: 63 + 1
    // stays 63.
    Value rows = Value::array();
    const auto step = [&](int from) { return std::clamp(from + static_cast<int>(chance.whole(-1, 1)), 0, SIDE - 1); };
    for (int i = 0; i < PEOPLE + THINGS; ++i) {
        Cell& cell = cells[static_cast<std::size_t>(i)];
        cell = {step(cell.x), step(cell.y)};
        rows.push(Value::object({{"entityId", "body-" + std::to_string(i)},
                                 {"x", cell.x},
                                 {"y", cell.y},
                                 {"layer", 0},
                                 {"kind", i < PEOPLE ? "player" : KINDS[i % 5]},
                                 {"seed", "5eed"},
                                 {"displayName", "Somebody"}}));
    }
    return Value::object({{"tick", 1}, {"entities", rows}});
}

class Times {
public:
    template <class Work>
    void measure(Work&& work) {
        const std::int64_t start = Clock::now_us();
        work();
        _times.push_back(static_cast<double>(Clock::now_us() - start) / 1000);
    }
    // Sorts what has been measured and takes the middle, so something must have been measured
    // before.
    double middle() {
        std::sort(_times.begin(), _times.end());
        return _times[_times.size() / 2];
    }

private:
    std::vector<double> _times;
};

}  // namespace

int main() {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    Scene scene;
    scene.draws = false;
    AccountSession session;
    ClientMain client(session);
    client.scene->show_in(scene.root());
    // The same id as in the hello below, by which the client knows its own player.
    client.me.id = "me";
    client.game.messages.tell(
        "hello_ack", Value::object({{"entityId", "me"},
                                    {"area", Value::object({{"areaId", "full"}, {"width", SIDE}, {"height", SIDE}})}}));
    // Does what the hello has put off, before the first measurement begins.
    Deferred::run();

    Random chance(7);
    std::vector<Cell> cells(PEOPLE + THINGS);
    for (Cell& cell : cells)
        cell = {static_cast<int>(chance.whole(0, SIDE - 1)), static_cast<int>(chance.whole(0, SIDE - 1))};
    Times reading, placing, stepping;
    for (int i = 0; i < 600; ++i) {
        if (i % 6 == 0) {
            const std::string wire = Protocol::encode("area_update", "1", news(cells, chance));
            // The wire text is made outside the clock, as that is the server's part. Decoding it
            // is the client's and counts. Of 600 frames 100 come here, so this middle is of 100
            // times and the other two are of 600.
            reading.measure([&] { client.game.messages.tell("area_update", Protocol::decode(wire).payload); });
        }
        placing.measure([&] {
            client.entities->frame();
            client.body->frame();
        });
        stepping.measure([&] { scene.frame(1.0 / 60); });
    }
    std::printf("%d people and %d things, all moving, in each frame\n", PEOPLE, THINGS);
    std::printf("  their places                                 %7.2f ms\n", placing.middle());
    // The goal is meant for this line and the one before it together.
    std::printf("  their steps (goal: 3 with their places)      %7.2f ms\n", stepping.middle());
    std::printf("ten times a second, to read what has changed   %7.2f ms\n", reading.middle());
}
