// What fire costs in each frame: 100 people stand in lava, and 64 things burn up at once.
#include <algorithm>
#include <cstdio>
#include <functional>
#include <vector>

#include "client/effects/burn_effect.h"
#include "client/effects/flames.h"
#include "client/models/models.h"
#include "core/clock.h"
#include "scene/scene.h"

namespace {

constexpr int PEOPLE = 100, THINGS = 64, FRAMES = 60;

// The middle one of a second's frames, once it burns well.
double frame_ms(const std::function<void(Node& world)>& light) {
    Scene scene;
    scene.draws = false;
    light(scene.root());
    std::vector<std::int64_t> times;
    for (int i = 0; i < 2 * FRAMES; ++i) {
        const std::int64_t start_us = Clock::now_us();
        scene.frame(1.0 / 120);
        if (i >= FRAMES) times.push_back(Clock::now_us() - start_us);
    }
    std::nth_element(times.begin(), times.begin() + FRAMES / 2, times.end());
    return static_cast<double>(times[FRAMES / 2]) / 1000;
}

}  // namespace

int main() {
    for (int kw = 1; kw <= THINGS; ++kw) Models::of_element(kw);
    std::printf("%d people in flames  %6.3f ms\n", PEOPLE, frame_ms([](Node& world) {
                    for (int i = 0; i < PEOPLE; ++i) world.add(looping_flames());
                }));
    std::printf("%d things burn up    %6.3f ms\n", THINGS, frame_ms([](Node& world) {
                    for (int kw = 1; kw <= THINGS; ++kw)
                        world.make<BurnEffect>(Models::of_element(kw), true, BurnEffect::LOOT_SCALE);
                }));
    return 0;
}
