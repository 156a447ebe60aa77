// What the ground costs on one core: a whole floor, an edit, and the frames of an arrival; and what the flames around
// an arena add to its picture.
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <thread>

#include "client/control/chase_camera.h"
#include "client/ground/area_view.h"
#include "client/ground/floor_arrays.h"
#include "client/ground/ground_look.h"
#include "client/rounds/arena_boundary.h"
#include "client/world_look.h"
#include "core/clock.h"
#include "core/memory.h"
#include "core/random.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"

namespace {

// Times the ground at several levels: the making of a floor alone, single edits of a view that is
// already built, whole pictures drawn by the processor, and the frames in which an area arrives.
// The first two run through measure, which prints the middle of many rounds. Arrivals build a new
// scene in each round, and pictures are counted in processor time. Two static switches, for
// threads and for the simple look, are shared by all of it, so whoever sets one has to put it back
// before the next part.
template <class Work>
double milliseconds(const Work& work) {
    const std::int64_t start = Clock::now_us();
    work();
    return static_cast<double>(Clock::now_us() - start) / 1000;
}

// The middle of many rounds, since other programs run beside this one.
template <class Work>
void measure(const char* what, int rounds, const Work& work) {
    std::vector<double> times;
    for (int i = 0; i < rounds; ++i) times.push_back(milliseconds([&] { work(i); }));
    std::sort(times.begin(), times.end());
    std::printf("%-52s %7.2f ms\n", what, times[times.size() / 2]);
}

// Meadows with lakes, plateaus, ranges and a volcano.
AreaGrid wild_area() {
    AreaGrid grid(64, 64);
    Random random(3);
    // Eleven squares of 13 x 13, in this order, the later ones over the earlier. The last possible
    // start is 48, and 48 + 12 = 60 is still inside the 64 cells.
    for (const int kw : {19, 26, 52, 15, 19, 52, 26, 52, 7, 52, 56}) {
        const int x = static_cast<int>(random.whole(2, 48)), y = static_cast<int>(random.whole(2, 48));
        for (int dy = 0; dy < 13; ++dy)
            for (int dx = 0; dx < 13; ++dx) grid.set_ground({x + dx, y + dy}, kw);
    }
    return grid;
}

double longest_frame(bool live) {
    Renderer renderer(Device::open_nothing());
    Scene scene;
    scene.set_drawer(&renderer);
    Camera& camera = scene.root().make<Camera>();
    camera.set_position({32, 60, 60});
    camera.look_at({32, 0, 32});
    AreaView& view = scene.root().make<AreaView>();
    view.ground_live = live;
    view.arrival_cell = {32, 32};
    const auto grid = std::make_shared<AreaGrid>(wild_area());
    // The result is thrown away. This first call keeps whatever a floor sets up just once out of
    // the frames that are timed below.
    GroundMesh::floor_work(*grid);
    double longest = milliseconds([&] { view.begin(grid, {.threaded = true}); });
    const auto stages = view.deferred_stages();
    // One stage of the work goes into each frame, together with the frame itself, as a player
    // would feel it. With three stages the frames 0 to 2 do one each, and from then on frames
    // merely run until the view has settled.
    for (std::size_t i = 0; i < stages.size() || !view.settled(); ++i) {
        longest = std::max(longest, milliseconds([&] {
                               if (i < stages.size()) stages[i]();
                               scene.frame(0.016);
                           }));
        // Outside the measurement: it gives the view's threads time to get on, as the pause
        // between two frames does in the game.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return longest;
}

void measure_arrival(const char* what, bool live) {
    std::vector<double> times;
    for (int i = 0; i < 15; ++i) times.push_back(longest_frame(live));
    std::sort(times.begin(), times.end());
    std::printf("%-52s %7.2f ms\n", what, times[times.size() / 2]);
}

// Of a device without a graphics card, where all of it is the processor's.
void measure_picture() {
    // Without such a context there is no picture to measure, and this part is left out. It is
    // opened before the renderer and so outlives it.
    const auto gl = WindowlessGl::open(16, 16);
    if (!gl) return;
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    View& world = scene.root().make<View>("world", 1280, 720);
    world.samples = 0;
    WorldLook::surround(world);
    WorldLook::add_sun(world);
    Camera& camera = WorldLook::add_camera(world);
    camera.set_position(glm::vec3(32, 0, 32) + ChaseCamera::offset(1));
    camera.look_at({32, 0, 32});
    // The frame and the reading before the clock starts get earlier work out of the way. The
    // reading at the end is inside, so that drawing which is still waiting gets done and counted.
    // std::clock gives processor time for the whole process, hence threads of the driver count as
    // well.
    const auto picture_ms = [&] {
        scene.frame(0.016);
        world.read();
        constexpr int FRAMES = 20;
        const std::clock_t start = std::clock();
        for (int i = 0; i < FRAMES; ++i) scene.frame(0.016);
        world.read();
        return static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC / FRAMES;
    };
    // Sky, light and camera without any ground, to be taken off the meadow's time further down.
    const double bare_ms = picture_ms();
    for (const bool simple : {false, true}) {
        GroundLook::simple = simple;
        AreaView& view = world.make<AreaView>();
        view.build(std::make_shared<AreaGrid>(wild_area()));
        std::printf(
            "%-52s %7.2f ms\n",
            simple ? "a picture of 1280 x 720 by the processor, simple" : "a picture of 1280 x 720 by the processor",
            picture_ms());
        // Freed at once, or the next picture would hold this ground too.
        view.free_now();
    }
    // The switch is static, and the meadow below is to be measured in the full look.
    GroundLook::simple = false;

    const auto meadow = std::make_shared<AreaGrid>(64, 64);
    AreaView& view = world.make<AreaView>();
    view.build(meadow);
    const double ground_ms = picture_ms() - bare_ms;
    Region ring;
    ring.rect = {28, 28, 9, 7};
    ArenaBoundary& flames = view.make<ArenaBoundary>(ring, meadow);
    flames.hold(1, 1);
    constexpr int ROUNDS = 4;
    double flames_ms = 0;
    for (int i = 0; i < 2 * ROUNDS; ++i) {  // in turns, since other programs run beside this one
        flames.set_visible(i % 2 == 0);
        // Turns with flames are added and turns without are taken away, four of each. With 5 ms
        // and 4.6 ms that makes 4 x 5 / 4 - 4 x 4.6 / 4 = 0.4 ms for the flames alone.
        flames_ms += (i % 2 == 0 ? picture_ms() : -picture_ms()) / ROUNDS;
    }
    std::printf("%-52s %7.2f\n", "an arena's flames, of what a meadow takes (0.1)", flames_ms / ground_ms);
}

}  // namespace

int main() {
    keep_freed_memory();  // as the game does
    const AreaGrid grid = wild_area();
    std::size_t corners = 0;
    measure("the floor of 64 x 64 with mountains (goal: 12)", 60,
            [&](int) { corners = GroundMesh::floor_work(grid).arrays.indices.size(); });
    std::printf("%-52s %7zu\n", "  its triangles", corners / 3);

    Scene scene;
    // Set before the view is built, so that the work of an edit is done within the call that is
    // timed and not on another thread.
    AreaView::threads_override = false;
    AreaView& view = scene.root().make<AreaView>();
    view.ground_live = true;
    view.build(std::make_shared<AreaGrid>(grid));
    // Two rounds share a cell: the even one sets 20 and the odd one 2, so an edit never finds its
    // own value there. Rounds 0 and 1 take y = 8, rounds 2 and 3 take y = 9, and after y = 55 it
    // starts over.
    measure("an edit of one cell, drawn (goal: 2)", 400,
            [&](int i) { view.apply_ground_changes({0, 31, 8 + i / 2 % 48, i % 2 ? 2 : 20}); });
    measure("a mountain raised or levelled, drawn (goal: 2)", 400,
            [&](int i) { view.apply_ground_changes({0, 31, 8 + i / 2 % 48, i % 2 ? 2 : 52}); });
    measure_picture();
    // Arrivals are to be measured with their threads, as they ask for them themselves.
    AreaView::threads_override.reset();

    measure_arrival("longest frame of an arrival (goal: 4)", false);
    measure_arrival("longest frame of an arrival on live ground (goal: 4)", true);
}
