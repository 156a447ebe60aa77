// One control that stands in no other, and the drawing of it with all that it holds.
#pragma once

#include "render/flat_drawing.h"
#include "ui/screen.h"

struct Screen::Root {
    explicit Root(Control& control) : control(control) {}

    Control& control;
    int order = 0;
    FlatDrawing drawing;
    std::vector<Handle<View>> views;  // that it shows
    std::vector<std::pair<Handle<Control>, std::shared_ptr<Texture>>> awaited;
    bool old = true;
};
