// What a talk costs as it opens, and a drag over a map of sixty areas.
#include <algorithm>
#include <cstdio>

#include "client/bodies/entity_models.h"
#include "client/theme/tev_ui.h"
#include "processor_time.h"
#include "render/renderer.h"
#include "rules/wire/content.h"
#include "screens/manual/page.h"
#include "screens/map/world_map_screen.h"
#include "screens/talk/dialogue_view.h"
#include "ui/screen.h"

namespace {

// Measures two screens on a Stage2D, whose renderer opens no device. A talk and the map each get a
// new stage and 30 uncounted frames before the timers start, so what is left is the opening of the
// DialogueView or the dragging of the map. The talks run one after another in the same process,
// ahead of the map. Content has to be loaded before either.
struct Stage2D {
    Stage2D() {
        scene.set_drawer(&renderer);
        scene.root().set_size(1688, 780);
        screen.draw_with(renderer);
    }
    double frame() {
        const double start = processor_ms();
        scene.frame(1.0 / 60);
        return processor_ms() - start;
    }

    Renderer renderer{Device::open_nothing()};  // what the graphics card does is not the question here
    Scene scene;
    Screen screen{scene};
    Layer& layer = scene.root().make<Layer>(10);
};

void measure_talk(const char* kind) {
    Stage2D stage;
    EntityLook look;
    look.kind = kind;
    const auto speaker = EntityModels::make(look);  // they stand in the world already
    // Both fonts come into use in the uncounted frames, so their first use isn't charged to the
    // talk.
    for (const Font::Ptr& font : {TevUI::pixel_font(), Font::standard()})
        stage.layer.make<Label>("Hm?", TextStyle{font});
    for (int i = 0; i < 30; ++i) stage.frame();
    const Value line =
        Value::object({{"kind", kind},
                       {"text", "Oh good, hands! Hold this ladle. No, the other end."},
                       {"choices", Value::array({"What are you brewing?", "Why?", "I'm looking around."})}});
    double longest = 0;
    for (int i = 0; i < 120; ++i) {
        const double start = processor_ms();
        // Made inside the timer; the 119 frames after it count as well, so that work put off past
        // the first is still caught.
        if (i == 0) stage.layer.make<DialogueView>().show_line(line);
        stage.scene.frame(1.0 / 60);
        longest = std::max(longest, processor_ms() - start);
    }
    std::printf("a talk with the %-7s opens with %.2f ms at most in one frame (goal: 8)\n", kind, longest);
}

void measure_map() {
    Stage2D stage;
    stage.layer.make<WorldMapScreen>(Value::object({{"slug", "village"}})).show(many_areas("Esmeralda"));
    const auto touch = [&stage](InputEvent::Type type, const glm::vec2& at) {
        InputEvent event{.type = type};
        event.at = at;
        stage.scene.put_in(event);
    };
    for (int i = 0; i < 30; ++i) stage.frame();
    touch(InputEvent::Type::TOUCH_DOWN, {800, 400});
    constexpr int FRAMES = 300;
    double all = 0, longest = 0;
    for (int i = 0; i < FRAMES; ++i) {
        const double start = processor_ms();
        // x goes from 800 to 1196 in steps of 4 and y from 400 down to 223 in steps of 3, both
        // then leaping back; they meet at the start again after 300 frames, which is the whole
        // loop.
        touch(InputEvent::Type::TOUCH_MOVE, {800 + i % 100 * 4, 400 - i % 60 * 3});
        stage.scene.frame(1.0 / 60);
        const double took = processor_ms() - start;
        all += took;
        longest = std::max(longest, took);
    }
    std::printf("a drag over sixty areas takes %.2f ms a frame (goal: 2), at most %.2f\n", all / FRAMES, longest);
}

}  // namespace

int main() {
    Content::load();
    for (const char* kind : {"witch", "wizard", "oba"}) measure_talk(kind);
    measure_map();
}
