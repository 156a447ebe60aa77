// The window: what happens there reaches the scene, in order.
#include <SDL2/SDL.h>
#include <gmock/gmock.h>

#include <cstring>

#include "app/app.h"
#include "render/windowless.h"
#include "ui/field.h"

namespace {

// The braces set the whole event to zero, so a field that a test leaves out, such as the key's
// locks, is 0.
SDL_Event event(Uint32 type) {
    SDL_Event made{};
    made.type = type;
    return made;
}

// This puts the key in SDL's queue, where it waits until the loop takes a step. Just the scancode
// is filled in, so the key has to be known by its place on the keyboard.
void press(SDL_Scancode code, Uint32 type = SDL_KEYDOWN, Uint16 locks = 0) {
    SDL_Event key = event(type);
    key.key.keysym.scancode = code;
    key.key.keysym.mod = locks;
    SDL_PushEvent(&key);
}

// SDL gives touches as shares of the window from 0 to 1, not in pixels.
void touch(Uint32 type, SDL_FingerID finger, float x, float y) {
    SDL_Event made = event(type);
    made.tfinger.fingerId = finger;
    made.tfinger.x = x;
    made.tfinger.y = y;
    SDL_PushEvent(&made);
}

}  // namespace

TEST(Window, TellsWhatPlayersDo) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    const auto keeps_driver = WindowlessGl::open(1, 1);  // SDL lets go of it before leaks are counted
    App app({.title = "Test", .width = 200, .height = 100});
    ASSERT_TRUE(app.has_window());
    EXPECT_EQ(app.scene.root().width(), 200);
    EXPECT_EQ(&Platform::current(), &app.window());
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());

    std::vector<InputEvent> heard;
    app.scene.input.connect([&](const InputEvent& input) { heard.push_back(input); });
    // Opening the window can cause events of its own. They are taken and dropped here, so that the
    // indices below start with the first key.
    app.loop.step();
    heard.clear();
    for (const SDL_Scancode code :
         {SDL_SCANCODE_W, SDL_SCANCODE_0, SDL_SCANCODE_F12, SDL_SCANCODE_DELETE, SDL_SCANCODE_UP})
        press(code);
    // Num Lock is pressed while one walks by the keypad.
    press(SDL_SCANCODE_KP_8);
    // The key went down as UP, so it has to be let go as UP even though Num Lock is on by now, or
    // UP would stay held. The next press is KEYPAD_8.
    press(SDL_SCANCODE_KP_8, SDL_KEYUP, KMOD_NUM);
    press(SDL_SCANCODE_KP_8, SDL_KEYDOWN, KMOD_NUM);
    // SDL's finger numbers become the lowest free ones: 70 gets 0 and 80 gets 1. Once 70 is
    // lifted, 90 takes over 0 while 80 keeps 1.
    touch(SDL_FINGERDOWN, 70, 0.5f, 0.5f);
    touch(SDL_FINGERDOWN, 80, 0.25f, 0.1f);
    touch(SDL_FINGERUP, 70, 0.5f, 0.5f);
    touch(SDL_FINGERDOWN, 90, 0, 0);
    touch(SDL_FINGERMOTION, 80, 0.3f, 0.1f);
    app.loop.step();

    std::vector<Key> keys;
    std::vector<int> fingers;
    for (const InputEvent& input : heard) {
        if (input.type == InputEvent::Type::KEY_DOWN || input.type == InputEvent::Type::KEY_UP)
            keys.push_back(input.key);
        else
            fingers.push_back(input.finger);
    }
    EXPECT_THAT(keys, testing::ElementsAre(Key::W, Key::DIGIT_0, Key::F12, Key::DELETE, Key::UP, Key::UP, Key::UP,
                                           Key::KEYPAD_8));
    EXPECT_THAT(fingers, testing::ElementsAre(0, 1, 0, 0, 1));
    // Eight key events come first, so index 9 is the second finger: 0.25 of 200 and 0.1 of 100
    // make (50, 10).
    EXPECT_EQ(heard[9].at, glm::vec2(50, 10));

    // An input method has its say only while somebody writes.
    EXPECT_FALSE(SDL_IsTextInputActive());
    Field& field = app.scene.root().make<Layer>(0).make<Field>("", TextStyle());
    field.edit();
    EXPECT_TRUE(SDL_IsTextInputActive());
    SDL_Event composed = event(SDL_TEXTEDITING);
    // The text is three bytes and its closing zero, which fits in the event's fixed array.
    std::strcpy(composed.edit.text, "き");
    SDL_PushEvent(&composed);
    app.loop.step();
    EXPECT_EQ(field.text(), "き");
    field.stop_editing();
    EXPECT_FALSE(SDL_IsTextInputActive());

    SDL_Event quit = event(SDL_QUIT);
    SDL_PushEvent(&quit);
    app.loop.step();
    EXPECT_TRUE(app.loop.quitting());
}

TEST(Window, StandsWhereOthersStayInSight) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    const auto keeps_driver = WindowlessGl::open(1, 1);
    SDL_Rect screen;
    glm::ivec2 at[2];
    for (const int others : {0, 1}) {
        // The app goes at the end of each round, so no second window is open. The number alone has
        // to move the new one.
        App app({.title = "Test", .of_screen = 0.5f, .others = others});
        ASSERT_EQ(SDL_GetDisplayUsableBounds(0, &screen), 0);
        EXPECT_EQ(app.scene.root().width(), screen.w / 2);
        // The position has to be read while the app lives, as the window is found through the
        // current GL context.
        SDL_GetWindowPosition(SDL_GL_GetCurrentWindow(), &at[others].x, &at[others].y);
    }
    // It has to move both right and down, so that the edges of a window below stay in sight.
    EXPECT_TRUE(glm::all(glm::greaterThan(at[1], at[0])));
}
