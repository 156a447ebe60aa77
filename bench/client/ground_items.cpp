// What it costs that things lie about: an arrival among thousands, another hello, and every frame in which some float.
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <functional>

#include "client/area/arrival.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/models/models.h"
#include "client/session/account_session.h"
#include "client/stage/shot_scene.h"
#include "client/stage/told_world.h"
#include "core/deferred.h"
#include "core/log.h"
#include "core/random.h"
#include "processor_time.h"
#include "rules/bodies/death_rules.h"
#include "scene/scene.h"

namespace {

// Measures what lying things cost a client, in processor time. Shore keeps one client and sends it
// one hello after another, with more and more things, and gives the longest frame of the arrival
// or the middle one afterwards. Apart from that, drawn_frame_ms builds a told world with a spilled
// bag and times real pictures of it. The order in main matters, since each measurement starts from
// what the last hello left behind.
constexpr int SIDE = 64, POND = 19, GRASS = 2;

// The western half is deep water.
Value hello(int items) {
    // The seed is fixed, so a smaller hello holds the first things of a larger one. With 5000
    // things on 64 x 64 = 4096 cells, some must share a cell.
    Random chance(7);
    Value ground = Value::array(), rows = Value::array();
    for (int i = 0; i < SIDE * SIDE; ++i) ground.push(i % SIDE < SIDE / 2 ? POND : GRASS);
    for (int i = 0; i < items; ++i)
        rows.push(Value::object({{"id", Text::format("g%d", i)},
                                 {"kw", 1 + i % 64},
                                 {"x", chance.whole(0, SIDE - 1)},
                                 {"y", chance.whole(0, SIDE - 1)},
                                 {"layer", 0}}));
    return Value::object({{"entityId", "me"},
                          {"area", Value::object({{"areaId", Text::format("shore-%d", items)},
                                                  {"width", SIDE},
                                                  {"height", SIDE},
                                                  {"ground", ground},
                                                  {"groundItems", rows}})}});
}

class Shore {
public:
    Shore() {
        _scene.draws = false;
        _client.scene->show_in(_scene.root());
    }

    // The longest frame until all of them lie there, beginning with the one that brings the news.
    double arrive(const Value& ack) {
        double longest = frame([&] { _client.game.messages.tell("hello_ack", ack); });
        while (!_client.arrival->jobs.empty()) longest = std::max(longest, frame());
        return longest;
    }
    // What is passed in runs within the measured time, as does the work put off until the end of
    // the frame. By itself a frame begins with nothing extra.
    double frame(const std::function<void()>& first = [] {}) {
        const double start = processor_ms();
        first();
        _client.arrival->frame(0.016, Clock::now_us());
        _scene.frame(0.016);
        Deferred::run();
        return processor_ms() - start;
    }
    // Makes sense only after arrive, when no job is left that would make some of the frames
    // longer.
    double middle_frame() {
        std::vector<double> times;
        for (int i = 0; i < 400; ++i) times.push_back(frame());
        std::nth_element(times.begin(), times.begin() + 200, times.end());
        return times[200];
    }

private:
    Scene _scene;
    // Before _client, which is built on it and has to be gone first.
    AccountSession _session;
    ClientMain _client{_session};
};

// Drawn by the processor, where somebody has died with so many things in the bag.
double drawn_frame_ms(int items) {
    constexpr int FRAMES = 20;
    constexpr Cell DEATH{14, 43};
    ShotDevice device(1280, 720);
    ShotScene picture(device);
    ToldWorld world(picture, "ember-wilds", DEATH);
    Value rows = Value::array();
    // The kinds are spread evenly over the spill, in order: of 5000 things number 78 has kind 1,
    // number 79 has 1 + 5056 / 5000 = 2, and the last has 64. With no items there must be no cell
    // either, since the kind is found by dividing by their number.
    for (const Cell& cell : DeathRules::spill_cells(*world.client().area.grid, DEATH, items)) {
        const int i = static_cast<int>(rows.size());
        rows.push(
            Value::object({{"id", Text::format("g%d", i)}, {"kw", 1 + i * 64 / items}, {"x", cell.x}, {"y", cell.y}}));
    }
    world.tell("mini_game_reset", Value::object({{"groundItems", rows}}));
    // Lets the told world come to rest, so that the clock sees just the frames after it.
    world.settle();
    const std::clock_t start = std::clock();
    for (int i = 0; i < FRAMES; ++i) picture.frame(ShotScene::FRAME, true);
    return 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / FRAMES;
}

}  // namespace

int main() {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    for (int kw = 1; kw <= 64; ++kw) Models::of_element(kw);  // which the game does while the player signs in
    Shore shore;
    // Not printed: this first arrival takes upon itself what a client sets up only once.
    shore.arrive(hello(0));
    // A single thing stands for none. The hello is made before arrive begins to measure, and the
    // middle frame is that of the area just entered.
    const double empty = shore.arrive(hello(1)), bare = shore.middle_frame();
    const double first = shore.arrive(hello(500)), afloat = shore.middle_frame();
    const Value full = hello(5000);
    // The second telling finds all 5000 things already lying there.
    const double longest = shore.arrive(full), again = shore.arrive(full);
    std::printf("an arrival by itself, longest frame            %7.2f ms\n", empty);
    std::printf("an arrival among 500, longest frame            %7.2f ms\n", first);
    std::printf("an arrival among 5000, longest frame (goal: 4) %7.2f ms\n", longest);
    std::printf("the same hello again                           %7.2f ms\n", again);
    // The frame with hardly a thing is taken off, which leaves the cost of the things themselves.
    std::printf("a frame with 500, half of them afloat (goal: 1)%7.2f ms\n", afloat - bare);
    const double rich = drawn_frame_ms(5000), poor = drawn_frame_ms(0);
    std::printf("a drawn frame after a rich player's death      %7.2f ms, %.2f times one without\n", rich, rich / poor);
}
