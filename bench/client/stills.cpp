// A first look into the bag: what the pictures of all elements, asked for at once, cost a machine without a graphics
// card.
#include <algorithm>
#include <cstdio>
#include <vector>

#include "client/stage/model_still.h"
#include "client/theme/element_db.h"
#include "core/clock.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"

namespace {

constexpr int ROUNDS = 9;  // of each frame the fastest counts, since a machine has other work as well
constexpr int PX = 96;
constexpr double FRAME_MS = 1000.0 / 60;

double frame(Scene& scene) {
    const std::int64_t start = Clock::now_us();
    scene.frame(1.0 / 60);
    scene.root().read();  // waits for all that was drawn
    return static_cast<double>(Clock::now_us() - start) / 1000;
}

// The milliseconds of each frame until all are there. The first is one without pictures.
std::vector<double> look_into_the_bag(int round) {
    const auto gl = WindowlessGl::open(844, 390);
    if (!gl) return {};
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(844, 390);
    const auto ask = [&](const Element& element, float tint) {
        return ModelStill::request(scene.root(), element.model, hex(element.colour).mixed({}, tint), PX);
    };
    ask(*ElementDB::by_kw(1), 1);  // begins the shaders
    std::vector<double> times;
    for (int i = 0; i < 30; ++i) times.push_back(frame(scene));
    times = {*std::min_element(times.begin(), times.end())};

    // In other colours each time, so that the models are made anew too.
    for (const Element* const element : ElementDB::grid_elements()) ask(*element, static_cast<float>(round) / 100);
    while (ModelStill::awaited(scene.root())) times.push_back(frame(scene));
    return times;
}

}  // namespace

int main() {
    std::vector<double> fastest = look_into_the_bag(0);
    if (fastest.empty()) return 1;
    for (int round = 1; round < ROUNDS; ++round) {
        const std::vector<double> times = look_into_the_bag(round);
        for (std::size_t i = 0; i < std::min(fastest.size(), times.size()); ++i)
            fastest[i] = std::min(fastest[i], times[i]);
    }
    double longest = 0, all = 0;
    for (std::size_t i = 1; i < fastest.size(); ++i) {
        longest = std::max(longest, fastest[i] - fastest[0]);
        all += std::max(fastest[i], FRAME_MS);
    }
    std::printf("64 pictures in %zu frames\n", fastest.size() - 1);
    std::printf("  the longest takes %.1f ms more than one without them (goal: 8)\n", longest);
    std::printf("  all are there after %.0f ms (goal: 1000)\n", all);
}
