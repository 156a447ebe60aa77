// What players do, as it comes from the window: in the order in which it happened.
#pragma once

#include <cstdint>
#include <string>

#include "scene/space.h"

// Physical keys, by where they lie on a US keyboard.
enum class Key : std::uint16_t {
    NONE,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    DIGIT_0,
    DIGIT_1,
    DIGIT_2,
    DIGIT_3,
    DIGIT_4,
    DIGIT_5,
    DIGIT_6,
    DIGIT_7,
    DIGIT_8,
    DIGIT_9,
    KEYPAD_0,  // the keypad's while Num Lock is on; without it they are the arrows that are printed there
    KEYPAD_1,
    KEYPAD_2,
    KEYPAD_3,
    KEYPAD_4,
    KEYPAD_5,
    KEYPAD_6,
    KEYPAD_7,
    KEYPAD_8,
    KEYPAD_9,
    ENTER,
    ESCAPE,
    BACKSPACE,
    TAB,
    SPACE,
    MINUS,
    EQUALS,
    BRACKET_LEFT,
    BRACKET_RIGHT,
    BACKSLASH,
    SEMICOLON,
    QUOTE,
    BACKQUOTE,
    COMMA,
    PERIOD,
    SLASH,
    CAPS_LOCK,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    INSERT,
    HOME,
    PAGE_UP,
    DELETE,
    END,
    PAGE_DOWN,
    RIGHT,
    LEFT,
    DOWN,
    UP,
    SHIFT_LEFT,
    SHIFT_RIGHT,
    CONTROL_LEFT,
    CONTROL_RIGHT,
    ALT_LEFT,
    ALT_RIGHT,
    META_LEFT,
    META_RIGHT,
    BACK,  // the phone's
    COUNT,
};

enum class PointerButton : std::uint8_t { NONE, LEFT, RIGHT, MIDDLE };

struct InputEvent {
    enum class Type : std::uint8_t {
        TOUCH_DOWN,
        TOUCH_MOVE,
        TOUCH_UP,
        TOUCH_CANCEL,  // `finger`
        POINTER_DOWN,
        POINTER_MOVE,
        POINTER_UP,  // `button`
        WHEEL,       // `by`: one notch is 1, up and right are above 0
        KEY_DOWN,
        KEY_UP,    // `key`, `repeat`
        TEXT,      // what was typed
        COMPOSED,  // what an input method has of it so far, each time anew
    };

    Type type;
    glm::vec2 at{0};  // in pixels of the window, from the top left
    glm::vec2 by{0};  // since the last of its kind
    int finger = 0;   // the first is 0
    PointerButton button = PointerButton::NONE;
    Key key = Key::NONE;
    bool repeat = false;
    bool shift = false, control = false, alt = false, meta = false;
    std::string text{};
};
