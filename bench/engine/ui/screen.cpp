// How long a frame of a busy 2D screen takes: 500 controls with 200 texts, on a device that draws nothing.
#include "ui/screen.h"
#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"
#include "render/renderer.h"
#include "ui/button.h"
#include "ui/label.h"

namespace {

// Plays 20 frames before the clock starts, then counts from 0 again. The change is timed together
// with the frame that has to show it. The slowest frame is told beside the mean, which would hide
// it: one of 50 ms among 500 adds just 0.1 ms to the mean.
template <class Change>
void measure(const char* what, Scene& scene, Change change) {
    constexpr int FRAMES = 500;
    for (int i = 0; i < 20; ++i) {
        change(i);
        scene.frame(1.0 / 60);
    }
    std::int64_t slowest = 0;
    const std::int64_t start = Clock::now_us();
    for (int i = 0; i < FRAMES; ++i) {
        const std::int64_t begun = Clock::now_us();
        change(i);
        scene.frame(1.0 / 60);
        slowest = std::max(slowest, Clock::now_us() - begun);
    }
    Log::line("%-24s %6.3f ms a frame, at most %6.3f", what,
              static_cast<double>(Clock::now_us() - start) / FRAMES / 1000, static_cast<double>(slowest) / 1000);
}

}  // namespace

int main() {
    Renderer renderer(Device::open_nothing());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(1280, 800);
    Screen screen(scene);
    screen.draw_with(renderer);

    BoxStyle box;
    box.fill = {0.16f, 0.13f, 0.2f, 1};
    box.border = {0.94f, 0.7f, 0.16f, 1};
    box.border_width = 2;
    box.radius = 8;
    box.margins = {6, 3};
    // Points to labels that the grid's cards own, so it is good while the scene stands. Card n has
    // its title at 2n and its count at 2n + 1.
    std::vector<Label*> labels;
    Grid& grid = scene.root().make<Layer>(10).make<Grid>(10, glm::vec2(4, 4));
    // Panel, column, label, bar and label: 100 cards give the 500 controls and 200 texts.
    for (int i = 0; i < 100; ++i) {  // five controls each, two of them texts
        Panel& card = grid.make<Panel>(box);
        Column& column = card.make<Column>(2);
        labels.push_back(&column.make<Label>("Lightning Tower", TextStyle{.size = 11}));
        column.make<Control>().set_box(BoxStyle{.fill = {1, 1, 1, 0.2f}, .radius = 3});
        labels.push_back(&column.make<Label>("12 of 40 gathered", TextStyle{.size = 9}));
    }

    // The four cases share one scene and run in this order, each starting with what the one before
    // has left.
    measure("unchanged", scene, [](int) {});
    // The first number grows with the frame, so no text is set to what it already was: label 7 in
    // frame 10 says 17 of 41 gathered.
    measure("every text changed", scene, [&labels](int frame) {
        for (std::size_t i = 0; i < labels.size(); ++i)
            labels[i]->set_text(Text::format("%d of %d gathered", frame + static_cast<int>(i), 40 + frame % 9));
    });
    // Label 7 is the lower text of the fourth card; the other 199 stay as they are.
    measure("one text changed", scene,
            [&labels](int frame) { labels[7]->set_text(Text::format("%d gathered", frame)); });
    // Moves the grid alone, and what is in it goes along. The position differs from one frame to
    // the next, also where x falls from 49 back to 0.
    measure("all of it moving", scene, [&grid](int frame) { grid.set_position({static_cast<float>(frame % 50), 0}); });
    Log::line("%d calls", renderer.counts().draw_calls);
}
