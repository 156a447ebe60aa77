// What a frame of the run costs beside its drawing.
#include <cstdio>
#include <ctime>

#include "../allocations.h"
#include "render/renderer.h"
#include "rules/wire/content.h"
#include "screens/runner/offline_runner.h"
#include "ui/screen.h"

namespace {

// Plays 3600 steps of an OfflineRunner, a minute at 60 a second, and takes the thread's processor
// time and the count of allocations around advance() alone. The runner is paused before its first
// frame and then moved by hand; the scene gets no frame after the first 30, so no drawing gets
// into the times.
double spent_ms() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) / 1e6;
}

}  // namespace

int main() {
    Content::load();
    Renderer renderer{Device::open_nothing()};
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(1688, 780);
    Screen screen{scene};
    screen.draw_with(renderer);
    OfflineRunner& runner = scene.root().make<Layer>(10).make<OfflineRunner>();
    runner.paused = true;
    for (int i = 0; i < 30; ++i) scene.frame(1.0 / 60);

    runner.sim.tap();
    constexpr int FRAMES = 60 * 60;
    double all = 0, longest = 0;
    std::size_t asked = 0;
    for (int i = 0; i < FRAMES; ++i) {
        // Decided before both readings, so neither its time nor its memory is counted.
        if (runner.sim.is_on_ground() && RunnerSim::policy_jumps(runner.sim.nearest_group())) runner.sim.tap();
        const std::size_t before = allocations;
        const double start = spent_ms();
        runner.advance(1.0 / 60);
        const double took = spent_ms() - start;
        // Adds up requests, not frames: 1800 over the 3600 frames print as 0.500.
        asked += allocations - before;
        all += took;
        longest = std::max(longest, took);
    }
    std::printf("a frame of the run takes %.4f ms, %.3f at most (goal: 0.2), and asks for memory %.3f times\n",
                all / FRAMES, longest, static_cast<double>(asked) / FRAMES);
}
