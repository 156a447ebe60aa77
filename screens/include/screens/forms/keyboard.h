// How texts get into forms on this device, and how much of the screen its keyboard takes.
#pragma once

#include "ui/screen.h"

namespace Keyboard {

enum Mode {
    INLINE,     // straight into the fields
    WEB_TOUCH,  // into a field of the page's own: see `WebKeyboard`
    SHEET       // into a bar at the top of the screen, above the keyboard: see `TextEntrySheet`
};

// Takes the place of the device's keyboard.
struct Fake {
    Mode mode_value = SHEET;
    float height = 0;
};
inline const Fake* override = nullptr;

Mode mode();
float height_logical(const Screen& screen);
float safe_top_logical(const Screen& screen);  // what notches and system bars cover there

}  // namespace Keyboard
