// What the cards of a fight cost: how soon one slides in, and its dearest frame, the drawing of its pictures included.
#include <algorithm>
#include <cstdio>

#include "client/bodies/entity_models.h"
#include "processor_time.h"
#include "render/renderer.h"
#include "rules/wire/content.h"
#include "scene/scene.h"
#include "screens/arena/result_card.h"
#include "screens/arena/versus_card.h"
#include "ui/screen.h"

namespace {

constexpr double FRAME_SEC = 1.0 / 60;

Fighter fighter_named(const char* name) {
    EntityLook look;
    look.display_name = look.seed = name;
    return ArenaCards::fighter(name, &look);
}

// Each card gets a renderer and a scene of its own, so what it finds ready is what the process
// keeps and not what another card's scene held. The loop plays frames until the card is gone.
template <class Card, class Fight>
void measure(const char* what, const Fight& fight) {
    Renderer renderer{Device::open_nothing()};  // what the graphics card does is not the question here
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(844, 390);
    Screen screen{scene};
    screen.draw_with(renderer);
    Layer& layer = scene.root().make<Layer>(10);
    // Half a second for the empty scene to settle, so that its first frames are not charged to the
    // card.
    for (int i = 0; i < 30; ++i) scene.frame(FRAME_SEC);

    double longest = 0, slides_sec = 0;
    const double start = processor_ms();
    // The handle turns false once the card is gone, which ends the loop below.
    Handle<Card> card = layer.make<Card>(fight, 1500);
    // Begins before the card was made, so the making counts toward the first frame.
    double before = start;
    const auto* const slab = card->template first<FighterSlab>();
    glm::vec2 away(0);
    for (int i = 0; card; ++i) {
        scene.frame(FRAME_SEC);
        const double now = processor_ms();
        longest = std::max(longest, now - before);
        before = now;
        // Where the slab waits after the first frame. The first later frame that finds it
        // elsewhere gives the time: frame 21 is 21 / 60 = 0.35 s.
        if (i == 0) away = slab->position();
        // Asks for the card again, since the frame just played may have removed it, and the slab
        // with it. The time counts frames and not the clock, so a slow machine does not change it.
        if (slides_sec == 0 && card && slab->position() != away) slides_sec = i * FRAME_SEC;
    }
    std::printf("%-14s slides in after %.2f s (goal: 0.35); %6.2f ms at most in one frame (goal: 4)\n", what,
                slides_sec, longest);
}

}  // namespace

int main() {
    Content::load();
    const Fighter ann = fighter_named("Ann"), ben = fighter_named("Ben");
    {
        // Shows both models for half a second and drops them with this scene, so that their first
        // making is not charged to the first card.
        Scene scene;  // who fights has been seen before
        for (const Fighter* const one : {&ann, &ben}) scene.root().add(EntityModels::make(one->look));
        for (int i = 0; i < 30; ++i) scene.frame(FRAME_SEC);
    }
    // The second round measures the same cards again, with whatever the first has left ready in
    // the process.
    for (const char* const round : {"the first", "a later"}) {
        std::printf("%s\n", round);
        measure<VersusCard>("  versus card", VersusFight{ann, ben});
        measure<ResultCard>("  result card", FightResult{.winner = ann, .is_left = true});
    }
}
