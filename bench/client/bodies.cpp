// What a full area costs in each frame: people and creatures on the move, and the drawing of them all.
#include <algorithm>
#include <cstdio>

#include "client/bodies/entity_models.h"
#include "core/clock.h"
#include "core/random.h"
#include "render/renderer.h"
#include "scene/scene.h"

namespace {

// Fills a scene with people and creatures that wander about at random, and times its frames twice:
// with drawing turned off, and then with a renderer that draws to nothing. The difference between
// the two is what drawing costs. Area keeps the bodies and their targets from one run to the next,
// so the second run goes on where the first one ended.
constexpr int PEOPLE = 200, OTHERS = 500, SIDE = 60;
constexpr const char* KINDS[] = {"frog", "cat", "pigeon", "mud-monster", "fire-hound"};

class Area {
public:
    Area() {
        for (int i = 0; i < PEOPLE + OTHERS; ++i) {
            EntityLook look;
            look.id = "body-" + std::to_string(i);
            look.kind = i < PEOPLE ? "player" : KINDS[i % 5];
            look.seed = look.id;
            _all.push_back(&scene.root().add(EntityModels::make(look)));
            _all.back()->snap_to_cell(_anywhere());
        }
        Camera& camera = scene.root().make<Camera>();
        camera.set_position({SIDE / 2.0f, 40, SIDE * 1.2f});
        camera.look_at({SIDE / 2.0f, 0, SIDE / 2.0f});
    }

    // Of so many frames the middle one, with news of every body ten times a second.
    double frame_ms(int frames) {
        std::vector<double> times;
        for (int i = 0; i < frames; ++i) {
            // At 60 frames a second every sixth one brings news. The targets are chosen before the
            // clock starts, from where a body is now: at x = 12.7 it gets something around 12.
            // Frame 0 brings news as well, so each body has a target before the first is read.
            if (i % 6 == 0)
                for (EntityNode* body : _all) {
                    const Cell from(static_cast<int>(body->position().x), static_cast<int>(body->position().z));
                    _targets[body] = {from.x + static_cast<int>(_chance.whole(-2, 2)),
                                      from.y + static_cast<int>(_chance.whole(-2, 2))};
                }
            const std::int64_t start = Clock::now_us();
            // Told in every frame, changed or not, so this cost is in all the times and not just
            // in those with news.
            for (EntityNode* body : _all) body->set_target_cell(_targets[body]);
            scene.frame(1.0 / 60);
            times.push_back(static_cast<double>(Clock::now_us() - start) / 1000);
        }
        std::sort(times.begin(), times.end());
        return times[times.size() / 2];
    }

    // Public, since main turns the drawing on and off. The pointers in _all lead to nodes of this
    // scene and are good only while it keeps them.
    Scene scene;

private:
    Cell _anywhere() { return {static_cast<int>(_chance.whole(0, SIDE)), static_cast<int>(_chance.whole(0, SIDE))}; }

    // A fixed seed, so that each run of the program chooses the same places and steps.
    Random _chance{7};
    std::vector<EntityNode*> _all;
    std::unordered_map<EntityNode*, Cell> _targets;
};

}  // namespace

int main() {
    const std::int64_t start = Clock::now_us();
    Area area;
    std::printf("making %d people and %d creatures          %7.2f ms\n", PEOPLE, OTHERS,
                static_cast<double>(Clock::now_us() - start) / 1000);
    // Without drawing, what remains is the targets and the steps of the bodies.
    area.scene.draws = false;
    std::printf("their steps in a frame (goal: 3)               %7.2f ms\n", area.frame_ms(600));
    Renderer renderer(Device::open_nothing());
    area.scene.set_drawer(&renderer);
    area.scene.draws = true;
    std::printf("with the drawing of all of them                %7.2f ms\n", area.frame_ms(600));
    std::printf("  in calls                                     %7d\n", renderer.counts().draw_calls);
}
