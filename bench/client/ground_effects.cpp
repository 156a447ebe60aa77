// What it costs in each frame that 100 bodies walk through water and mud, among 500 things that lie about or float.
#include <algorithm>
#include <cstdio>

#include "allocations.h"
#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/ground_effects.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/models/models.h"
#include "client/session/account_session.h"
#include "core/deferred.h"
#include "core/log.h"
#include "core/random.h"
#include "processor_time.h"
#include "rules/bodies/mud_rules.h"
#include "scene/scene.h"

namespace {

// Measures the same 100 walking bodies twice, on a dry meadow and on a shore with water, mud and
// 500 things, and prints the difference as the cost of the effects. For each, measure builds a
// client, says hello, waits until everything is there and then runs frames. Those in which the
// bodies get new cells are kept apart from the others, since they cost more than a middle over all
// frames would show.
constexpr int SIDE = 64, BODIES = 100, FRAMES_A_ROW = 6;
constexpr int GRASS = 2, LAKE = 19;
constexpr const char* LAST = "body-99";

// The lowest number that the rules call muddy, so this bench needs no number of its own for mud.
// The loop relies on there being one.
int mud() {
    int kw = 1;
    while (!MudRules::is_muddy(kw)) ++kw;
    return kw;
}

// One half is deep water. The other is crossed by strips of water and mud, or dry.
Value hello(bool wet) {
    Random chance(7);
    Value ground = Value::array(), rows = Value::array();
    const int strips[] = {GRASS, mud(), GRASS, LAKE};
    // Row by row. In the eastern half a strip is two rows high and the pattern repeats after
    // eight: row 11 gives 11 / 2 % 4 = 1, which is mud.
    for (int i = 0; i < SIDE * SIDE; ++i)
        ground.push(i % SIDE < SIDE / 2 && wet ? LAKE : wet ? strips[i / SIDE / 2 % 4] : GRASS);
    // Even things lie in the west, x 0 to 31, where all is deep water, and odd ones in the east, x
    // 32 to 63. So half of them float for certain.
    for (int i = 0; i < 500; ++i)
        rows.push(Value::object({{"id", Text::format("g%d", i)},
                                 {"kw", 1 + i % 64},
                                 {"x", i % 2 * SIDE / 2 + chance.whole(0, SIDE / 2 - 1)},
                                 {"y", chance.whole(0, SIDE - 1)},
                                 {"layer", 0}}));
    return Value::object({{"entityId", "me"},
                          {"area", Value::object({{"areaId", wet ? "shore" : "meadow"},
                                                  {"width", SIDE},
                                                  {"height", SIDE},
                                                  {"ground", ground},
                                                  {"groundItems", wet ? rows : Value::array()}})}});
}

Value news(int step) {
    Value rows = Value::array();
    for (int i = 0; i < BODIES; ++i) {
        // Each body goes up and down its column, and does not stop at the ends: way 63 is y = 63,
        // 64 is y = 62, 125 is y = 1, and then 0 follows. Halving the step makes two news in a row
        // say the same, so the bodies move with every second one.
        const int way = (step / 2 + i) % (2 * SIDE - 2), y = way < SIDE ? way : 2 * SIDE - 2 - way;
        rows.push(Value::object({{"entityId", Text::format("body-%d", i)},
                                 {"x", SIDE / 2 + i % (SIDE / 2)},
                                 {"y", y},
                                 {"layer", 0},
                                 {"kind", "player"},
                                 {"seed", "5eed"}}));
    }
    return Value::object({{"entities", rows}});
}

struct Cost {  // of the middle frame, and of the middle one of those in which everybody steps
    double ms = 0, stepping_ms = 0;
    std::size_t allocations = 0, stepping_allocations = 0;
};

// Reorders the caller's list, which must not be empty. A full sort isn't needed for one entry.
template <class Number>
Number middle_of(std::vector<Number>& all) {
    std::nth_element(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(all.size() / 2), all.end());
    return all[all.size() / 2];
}

// The news themselves don't count.
Cost measure(bool wet) {
    Scene scene;
    scene.draws = false;
    AccountSession session;
    ClientMain client(session);
    client.scene->show_in(scene.root());
    client.me.id = "me";
    client.me.cell = {SIDE / 2, SIDE / 2};
    client.game.messages.tell("hello_ack", hello(wet));
    // The same first news is told until the last body has a node and the arrival has no job left.
    // LAST must name body BODIES - 1, or this waits for the wrong one or for nobody.
    while (!client.arrival->jobs.empty() || !client.entities->node_of(LAST)) {
        client.game.messages.tell("area_update", news(0));
        client.frame(1.0 / 60);
        scene.frame(1.0 / 60);
        Deferred::run();
    }
    std::vector<double> times, stepping;
    std::vector<std::size_t> made, made_stepping;
    // Room for all 1200 counted frames, so that none of these lists has to grow between them.
    for (auto* const all : {&times, &stepping}) all->reserve(1200);
    for (auto* const all : {&made, &made_stepping}) all->reserve(1200);
    for (int i = 0; i < 2400; ++i) {
        // Told before the clock and the counter are read, which keeps the reading of the news out
        // of both.
        if (i % FRAMES_A_ROW == 0) client.game.messages.tell("area_update", news(i / FRAMES_A_ROW));
        const std::size_t before = allocations;
        const double start = processor_ms();
        client.frame(1.0 / 60);
        scene.frame(1.0 / 60);
        Deferred::run();
        if (i < 1200) continue;  // until all have come
        const double passed = processor_ms() - start;
        const std::size_t now = allocations;
        // True when the news just told has moved the bodies. Frame 1200 tells step 200, and 200 /
        // 2 = 100 is new; frame 1206 tells 201, which halves to 100 again. So 100 frames go to the
        // stepping lists and 1100 to the others.
        const bool all_step = i % (2 * FRAMES_A_ROW) == 0;
        (all_step ? stepping : times).push_back(passed);
        (all_step ? made_stepping : made).push_back(now - before);
    }
    const WaterFx& water = *client.ground_effects->water();
    if (wet) std::printf("%zu rings and %zu drops were seen\n", water.rings()->made(), water.drops()->made());
    return {middle_of(times), middle_of(stepping), middle_of(made), middle_of(made_stepping)};
}

}  // namespace

int main() {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    // Reads all models beforehand. Otherwise the first of the two measurements would pay for both.
    for (int kw = 1; kw <= 64; ++kw) Models::of_element(kw);
    const Cost dry = measure(false), wet = measure(true);
    const auto tell = [](const char* what, const Cost& cost) {
        std::printf("%-46s %6.3f ms, %zu allocations; when all step %6.3f ms, %zu allocations\n", what, cost.ms,
                    cost.allocations, cost.stepping_ms, cost.stepping_allocations);
    };
    tell("100 bodies on a bare meadow", dry);
    tell("the same in water and mud, among 500 things", wet);
    // What both have in common, the bodies and their walk, drops out of the difference.
    std::printf("which costs (goal: 1) %31.3f ms; when all step %6.3f ms\n", wet.ms - dry.ms,
                wet.stepping_ms - dry.stepping_ms);
}
