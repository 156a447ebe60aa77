// What few controls have.
#pragma once

#include "ui/control.h"

struct Control::Extras {
    Signal<ScreenEvent&> heard;
    Signal<> resized;
    // Both functions start out empty, and calling an empty one throws std::bad_function_call.
    std::function<void(Pen&)> drawing;
    std::function<bool(const glm::vec2&)> shape;
    std::string tip;
    Colour own_tint;
};
