// The page's canvas: what happens there reaches the scene, in order.
#include <emscripten.h>
#include <gmock/gmock.h>

#include "app/app.h"
#include "core/text.h"

TEST(Window, KnowsWhatANotchCovers) {
    // Body padding stands in for the covered edges of a screen, in the CSS order top, right,
    // bottom, left: 10, 0, 5 and 30. So x is 30, y is 10, the width loses 30 and the height loses
    // 10 + 5 = 15.
    EM_ASM(document.body.style.padding = "10px 0 5px 30px");
    App app({.title = "Test"});
    const Platform& here = Platform::current();
    const PixelRect window = here.window(), safe = here.safe_area();
    EXPECT_EQ(safe, (PixelRect{30, 10, window.width - 30, window.height - 15}));

    // After half a turn it is on the other side, and all else as it was.
    int layouts = 0;
    app.screen.resized.connect([&] { ++layouts; });
    // The event goes out while the old padding still stands, so a rectangle read right in its
    // handler would keep the 30 pixels on the left. The new one has to be picked up later, for
    // which the three steps leave room, and be told with a single resized signal.
    EM_ASM({
        window.dispatchEvent(new Event("orientationchange"));
        document.body.style.padding = "10px 30px 5px 0";
    });
    for (int i = 0; i < 3; ++i) app.loop.step();
    EXPECT_EQ(here.safe_area(), (PixelRect{0, 10, window.width - 30, window.height - 15}));
    EXPECT_EQ(layouts, 1);
    // The padding belongs to the page, which outlives this App, and would otherwise shift what a
    // later test measures.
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

    // KeyW makes two events, the key and its text, Shift makes one and Numpad7 two again, which
    // fills 0 to 4. The five touches follow from index 5 on.
    ASSERT_THAT(heard, testing::SizeIs(10));
    EXPECT_EQ(heard[0].key, Key::W);
    EXPECT_EQ(heard[1].text, "w");
    EXPECT_EQ(heard[2].key, Key::SHIFT_LEFT);
    EXPECT_EQ(heard[3].key, Key::KEYPAD_7);
    std::vector<int> fingers;
    // The browser's identifiers become small finger numbers: 70 gets 0 and 80 gets 1. Once 70 has
    // lifted, 90 takes the free 0, while 80 keeps its 1 for the move.
    for (std::size_t i = 5; i < heard.size(); ++i) fingers.push_back(heard[i].finger);
    EXPECT_THAT(fingers, testing::ElementsAre(0, 1, 0, 0, 1));
    // The last event is the move of finger 80 to 50, the one before it the start of finger 90 at
    // 40.
    EXPECT_GT(heard[9].at.x, heard[8].at.x);
}

TEST(Window, LetsGoOfWhatNobodyTells) {
    App app({.title = "Test"});
    std::vector<std::pair<InputEvent::Type, Key>> heard;
    app.scene.input.connect([&](const InputEvent& input) {
        // W and D bring text besides their key, which would only blur the order of downs and ups
        // compared below.
        if (input.type != InputEvent::Type::TEXT) heard.emplace_back(input.type, input.key);
    });
    // clang-format off
    EM_ASM({
        const key = function(type, code, key) { window.dispatchEvent(new KeyboardEvent(type, {code: code, key: key})); };
        key("keydown", "Numpad8", "ArrowUp");
        key("keyup", "Numpad8", "8");  // Num Lock was pressed meanwhile
        key("keydown", "KeyW", "w");
        key("keydown", "MetaLeft", "Meta");
        key("keyup", "MetaLeft", "Meta");  // a Mac tells no more, though W was let go before
        key("keydown", "KeyD", "d");
        window.dispatchEvent(new FocusEvent("blur"));  // before the next frame
        key("keydown", "KeyD", "d");  // a late repeat
    });
    // clang-format on
    app.loop.step();
    using enum InputEvent::Type;
    // Numpad8 is released as UP although its keyup says "8", so a release goes by what the press
    // was taken for. W comes up right after Meta without a keyup of its own. The blur releases D
    // within the same step, and the repeat that follows it must not press D again.
    EXPECT_THAT(heard, testing::ElementsAre(std::pair(KEY_DOWN, Key::UP), std::pair(KEY_UP, Key::UP),
                                            std::pair(KEY_DOWN, Key::W), std::pair(KEY_DOWN, Key::META_LEFT),
                                            std::pair(KEY_UP, Key::META_LEFT), std::pair(KEY_UP, Key::W),
                                            std::pair(KEY_DOWN, Key::D), std::pair(KEY_UP, Key::D)));
}

TEST(Window, LeavesShortcutsToTheBrowser) {
    const App app({.title = "Test"});
    // dispatchEvent returns false once a handler has called preventDefault, which has an effect on
    // cancelable events alone. So 0 means that the app took the key, and 1 that the browser may
    // still act on it.
    const auto is_left = [](const char* more) {
        return emscripten_run_script_int(Text::format("window.dispatchEvent(new KeyboardEvent('keydown', "
                                                      "{code: 'ArrowLeft', cancelable: true%s}))",
                                                      more)
                                             .c_str()) != 0;
    };
    EXPECT_FALSE(is_left(""));
    EXPECT_TRUE(is_left(", altKey: true"));
}

TEST(Window, TellsHowFarAWheelTurned) {
    App app({.title = "Test"});
    float turned = 0;
    // The 25 events of 4 pixels add up to 100, which count as one turn, with the sign reversed. A
    // single event is worth 0.04 and must not be rounded away; the tolerance is for the sum of
    // floats.
    app.scene.input.connect([&](const InputEvent& input) { turned += input.by.y; });
    // As a trackpad sends it.
    EM_ASM(for (let i = 0; i < 25; ++i) document.getElementById("canvas").dispatchEvent(
        new WheelEvent("wheel", {deltaY : -4})));
    app.loop.step();
    EXPECT_NEAR(turned, 1, 1e-4);
}
