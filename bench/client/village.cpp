// What a frame of the village takes of a device without a graphics card: of the processor, on all its threads, while
// somebody stands there and looks.
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "client/area/world_scene.h"
#include "client/ground/area_view.h"
#include "client/stage/shot_scene.h"
#include "client/stage/told_world.h"

namespace {

constexpr int ROUNDS = 5, FRAMES = 8;

struct Spot {
    const char* name;
    Cell at;
};
constexpr Spot SPOTS[] = {{"on the square", {24, 26}},
                          {"at the pond", {33, 22}},
                          {"on the hill", {19, 19}},
                          {"by the brook", {31, 36}},
                          {"in the grove", {11, 33}}};

double frame_ms(ShotScene& picture) {
    picture.shoot(ShotScene::FRAME);  // what is painted for the first time
    const std::clock_t start = std::clock();
    for (int i = 1; i < FRAMES; ++i) picture.frame(ShotScene::FRAME, true);
    picture.shoot(ShotScene::FRAME);  // which waits for all of them
    return static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC / FRAMES;
}

}  // namespace

int main() {
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    ShotDevice device(1280, 720);
    double all[2] = {};
    std::printf("%-28s %8s %8s %13s %8s\n", "", "full", "simple", "triangles", "calls");
    for (const Spot& spot : SPOTS) {
        ShotScene picture(device);
        ToldWorld world(picture, "village-of-tev", spot.at);
        world.await_islands();
        world.settle();
        double ms[2] = {1e9, 1e9};
        for (int i = 0; i < 2 * ROUNDS; ++i) {  // in turns, and the least counts: other programs run beside this one
            GroundLook::simple = i % 2 == 1;
            world.client().scene->view()->repaint();
            ms[i % 2] = std::min(ms[i % 2], frame_ms(picture));
        }
        const Renderer::Counts& counts = device.renderer.counts();
        std::printf("%-28s %8.1f %8.1f ms %10llu %8d\n", spot.name, ms[0], ms[1],
                    static_cast<unsigned long long>(counts.triangles), counts.draw_calls);
        for (int i = 0; i < 2; ++i) all[i] += ms[i] / static_cast<double>(std::size(SPOTS));
    }
    std::printf("%-28s %8.1f %8.1f ms\n", "a frame (goals: 150, 125)", all[0], all[1]);
}
