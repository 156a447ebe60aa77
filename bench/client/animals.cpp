// What creatures with clips of their own cost: to read them first, and then in each frame, while they all move about.
#include <cstdio>
#include <cstdlib>

#include "../allocations.h"
#include "client/bodies/entity_models.h"
#include "core/clock.h"
#include "render/renderer.h"
#include "scene/scene.h"

namespace {

// Puts fifteen creatures of each of four kinds into one scene and prints how long it takes until
// the first of a kind stands there, with whatever reading of its model that needs. Then all of
// them walk before a renderer whose device draws nothing. Some uncounted frames come first, and
// after them time and requests for memory are averaged over FRAMES.
constexpr int EACH = 15, FRAMES = 600;

}  // namespace

int main() {
    Scene scene;
    std::vector<EntityNode*> all;
    for (const char* const kind : {"pigeon", "cat", "ram", "little-dragon"}) {
        const std::int64_t start = Clock::now_us();
        for (int i = 0; i < EACH; ++i) {
            EntityLook look;
            look.id = kind + std::to_string(i);
            look.kind = kind;
            all.push_back(&scene.root().add(EntityModels::make(look)));
            all.back()->snap_to_cell({i, static_cast<int>(all.size()) / EACH});
            if (i == 0)
                std::printf("the first %-37s %7.2f ms\n", kind, static_cast<double>(Clock::now_us() - start) / 1000);
        }
    }
    Camera& camera = scene.root().make<Camera>();
    camera.set_position({EACH / 2.0f, 12, 14});
    camera.look_at({EACH / 2.0f, 0, 0});
    Renderer renderer(Device::open_nothing());
    scene.set_drawer(&renderer);

    // All go up and down at one pace, so that none begins another clip meanwhile.
    const auto walk = [&](int frames) {
        // Static, so that the second walk goes on where the first one stopped. The row changes by
        // one every 18 frames, from 8 down to 0 and up again: 18 gives |1 - 8| = 7, 144 gives 0
        // and 162 gives 1.
        static int at = 0;
        for (int i = 0; i < frames; ++i, ++at) {
            for (std::size_t one = 0; one < all.size(); ++one)
                if (at % 18 == 0) all[one]->set_target_cell({static_cast<int>(one) % EACH, std::abs(at / 18 % 16 - 8)});
            scene.frame(1.0 / 60);
        }
    };
    // These frames stay uncounted, so that what the first steps and pictures set up is not in the
    // mean.
    walk(120);
    const std::size_t before = allocations;
    const std::int64_t start = Clock::now_us();
    walk(FRAMES);
    std::printf("%d of them in a frame, drawn to nothing         %7.2f ms\n", EACH * 4,
                static_cast<double>(Clock::now_us() - start) / 1000 / FRAMES);
    std::printf("  asks for memory                              %7.2f\n",
                static_cast<double>(allocations - before) / FRAMES);
    std::printf("  draw calls                                   %7d\n", renderer.counts().draw_calls);
}
