// A village with all that players built there: how many draw calls it takes, and what its coming costs.
#include <algorithm>
#include <cstdio>
#include <optional>
#include <thread>

#include "client/area/arrival.h"
#include "client/area/world_scene.h"
#include "client/link/test_realm.cpp"
#include "client/models/models.h"
#include "core/memory.h"
#include "core/random.h"
#include "processor_time.h"
#include "render/renderer.h"
#include "scene/scene.h"

namespace {

constexpr int SIDE = 48, THINGS = 200, HOUSES = 30, LIT = 10;
constexpr const char* COMMON[] = {"large-tree", "round-bush",      "bushberry-bush", "lamp",
                                  "fern-clump", "heart-leaf-bush", "signpost",       "ingredient-patch"};
constexpr const char* RARE[] = {"moon-well",       "table",
                                "campfire",        "pigeon-roost",
                                "chest",           "crumbling-outcrop",
                                "rug-golden-sun",  "rug-teal-lattice",
                                "bazaar-tent",     "workshop-hut",
                                "lightning-tower", "oba-bench",
                                "kitchen-table",   "lounge-chair",
                                "rug-rose-prayer", "boulder"};

Value village(const std::string& id, bool is_built) {
    Random chance(3);
    Value placed = Value::array(), houses = Value::array(), ground = Value::array();
    for (int i = 0; i < SIDE * SIDE; ++i) ground.push(2);
    for (int i = 0; is_built && i < THINGS; ++i)
        placed.push(Value::object({{"entityId", Text::format("%s-thing-%d", id, i)},
                                   {"kind", i % 5 ? COMMON[i % 8] : RARE[i / 5 % 16]},
                                   {"x", chance.whole(0, SIDE - 1)},
                                   {"y", chance.whole(0, SIDE - 1)},
                                   {"layer", 0}}));
    for (int i = 0; is_built && i < HOUSES; ++i)
        houses.push(Value::object({{"x", 2 + i % 10 * 4},
                                   {"y", 4 + i / 10 * 8},
                                   {"owner", Value::object({{"name", Text::format("Owner %d", i)},
                                                            {"seed", Text::format("seed-%d", i)},
                                                            {"online", i % (HOUSES / LIT) == 0}})}}));
    return Value::object({{"entityId", "me"},
                          {"x", SIDE / 2},
                          {"y", SIDE / 2},
                          {"layer", 0},
                          {"placed", placed},
                          {"houses", houses},
                          {"area", Value::object({{"areaId", id},
                                                  {"name", id},
                                                  {"width", SIDE},
                                                  {"height", SIDE},
                                                  {"groundLive", true},
                                                  {"portals", Value::array()},
                                                  {"ground", ground}})}});
}

class Visit {
public:
    Visit() {
        scene.set_drawer(&renderer);
        scene.root().set_size(1280, 720);
        Models::make_ahead(scene.root());
        while (Models::are_being_made()) scene.frame(0.016);
        realm.is_silent = true;
        realm.answers["hello"] = [](const Value&) { return Reply::silence(); };
        realm.sign_in();
        realm.enter();
        realm.client->scene->show_in(scene.root());
        for (int i = 0; i < 20; ++i) _frame();
        realm.client->scene->show_names(false);
        // All of it is in sight.
        scene.camera_due.connect(_life, [this](double) {
            Camera& above = realm.client->scene->camera();
            above.set_position({SIDE / 2.0f, 60, SIDE / 2.0f + 20});
            above.look_at({SIDE / 2.0f, 0, SIDE / 2.0f});
        });
    }

    struct Cost {
        double longest = 0;
        int calls = 0;
    };
    Cost arrive(bool is_built) {
        const std::string ack =
            Protocol::encode("hello_ack", "news", village(Text::format("area-%d", ++_areas), is_built));
        if (_areas > 1) realm.client->forget_area();
        realm.tell_raw(ack);
        Cost cost;
        const WorldScene& world = *realm.client->scene;
        for (int rest = 30; rest > 0;) {
            cost.longest = std::max(cost.longest, _frame());
            if (world.shows_area() && world.view()->settled() && realm.client->arrival->jobs.empty()) --rest;
        }
        cost.calls = renderer.counts().draw_calls;
        return cost;
    }

private:
    double _frame() {
        const double start = processor_ms();
        realm.frame();
        scene.frame(TestRealm::FRAME_MS / 1000.0);
        const double spent = processor_ms() - start;
        std::this_thread::sleep_for(std::chrono::milliseconds(4));
        return spent;
    }

    Renderer renderer{Device::open_nothing()};
    Scene scene;
    TestRealm realm;
    Lifetime _life;
    int _areas = 0;
};

}  // namespace

int main() {
    keep_freed_memory();
    static std::optional<Clock::ByHand> hand(std::in_place);  // the realm's, which only starts the client
    Visit visit;
    hand.reset();
    visit.arrive(false);
    const Visit::Cost first = visit.arrive(true), bare = visit.arrive(false);
    std::vector<double> longest;
    for (int i = 0; i < 9; ++i) longest.push_back(visit.arrive(true).longest);
    std::sort(longest.begin(), longest.end());
    std::printf("%d things and %d houses, %d of them lit\n", THINGS, HOUSES, LIT);
    std::printf("  draw calls more than bare ground (goal: 80)  %7d\n", first.calls - bare.calls);
    std::printf("  the first arrival, longest frame (goal: 4)   %7.2f ms\n", first.longest);
    std::printf("  that of bare ground                          %7.2f ms\n", bare.longest);
    std::printf("  later ones, in the middle                    %7.2f ms\n", longest[longest.size() / 2]);
}
