// What players do, as the 2D screen tells it.
#pragma once

#include "scene/input.h"

// In logical pixels. Fingers come as touches; the first finger's touches come again as pointer events, right after,
// that are marked as its echo.
struct ScreenEvent : InputEvent {
    ScreenEvent(const InputEvent& event) : InputEvent(event) {}

    glm::vec2 local{0};  // `at` from the top left of the control that hears it, turned and scaled as that is
    bool echo = false;
    bool taken = false;
    void take() { taken = true; }  // nobody else hears it

    bool is_touch() const { return type <= Type::TOUCH_CANCEL; }
    bool is_key() const { return type >= Type::KEY_DOWN; }

    // One press of a finger or of the pointer's left button, whichever it is; the echo does not count.
    bool presses() const {
        return type == Type::TOUCH_DOWN || (type == Type::POINTER_DOWN && button == PointerButton::LEFT && !echo);
    }
    bool key_pressed(Key which) const { return type == Type::KEY_DOWN && key == which; }
};
