// The page's canvas: what happens there reaches the scene, in order.
#include <emscripten.h>
#include <gmock/gmock.h>

#include "app/app.h"

TEST(Window, KnowsWhatANotchCovers) {
    EM_ASM(document.body.style.padding = "10px 0 5px 30px");
    const App app({.title = "Test"});
    const Platform& here = Platform::current();
    const PixelRect window = here.window(), safe = here.safe_area();
    EXPECT_EQ(safe, (PixelRect{30, 10, window.width - 30, window.height - 15}));
    EM_ASM(document.body.style.padding = "");
}

TEST(Window, TellsWhatPlayersDo) {
    App app({.title = "Test"});
    ASSERT_TRUE(app.has_window());
    EXPECT_GT(app.scene.root().width(), 100);

    std::vector<InputEvent> heard;
    app.scene.input.connect([&](const InputEvent& input) { heard.push_back(input); });
    // clang-format off
    EM_ASM({
        const canvas = document.getElementById("canvas");
        const key = function(code, key) { window.dispatchEvent(new KeyboardEvent("keydown", {code: code, key: key})); };
        key("KeyW", "w");
        key("ShiftLeft", "Shift");
        key("Numpad7", "7");
        const touch = function(type, id, x) {
            const point = new Touch({identifier: id, target: canvas, clientX: x, clientY: 10});
            canvas.dispatchEvent(new TouchEvent(type, {touches: [point], changedTouches: [point], cancelable: true}));
        };
        touch("touchstart", 70, 20);
        touch("touchstart", 80, 30);
        touch("touchend", 70, 20);
        touch("touchstart", 90, 40);
        touch("touchmove", 80, 50);
    });
    // clang-format on
    app.loop.step();

    ASSERT_THAT(heard, testing::SizeIs(10));
    EXPECT_EQ(heard[0].key, Key::W);
    EXPECT_EQ(heard[1].text, "w");
    EXPECT_EQ(heard[2].key, Key::SHIFT_LEFT);
    EXPECT_EQ(heard[3].key, Key::DIGIT_7);
    std::vector<int> fingers;
    for (std::size_t i = 5; i < heard.size(); ++i) fingers.push_back(heard[i].finger);
    EXPECT_THAT(fingers, testing::ElementsAre(0, 1, 0, 0, 1));
    EXPECT_GT(heard[9].at.x, heard[8].at.x);
}

TEST(Window, TellsHowFarAWheelTurned) {
    App app({.title = "Test"});
    float turned = 0;
    app.scene.input.connect([&](const InputEvent& input) { turned += input.by.y; });
    // As a trackpad sends it.
    EM_ASM(for (let i = 0; i < 25; ++i) document.getElementById("canvas").dispatchEvent(
        new WheelEvent("wheel", {deltaY : -4})));
    app.loop.step();
    EXPECT_NEAR(turned, 1, 1e-4);
}
