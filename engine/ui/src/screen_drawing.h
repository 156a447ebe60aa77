// Puts together what the controls of a root have drawn.
#pragma once

#include "screen_root.h"

class ScreenDrawing {
public:
    ScreenDrawing(Screen::Root& root, const glm::vec2& pixels, float scale);
    // Whether it has to be put together again in the next frame, since something has not come to rest.
    bool run();

private:
    struct Placed {
        glm::vec2 x, y, at;  // from a control's own points to pixels
    };
    struct Clip {
        glm::vec2 low, high;
    };

    void _draw(Control& control, const Placed& above, const Colour& tint, const Clip& clip);
    void _append(const Sketch& sketch, const Placed& placed, const Colour& tint, const Clip& clip);

    Screen::Root& _root;
    glm::vec2 _pixels;
    float _scale;
    bool _restless = false;
};
