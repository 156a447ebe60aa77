#include "screens/forms/keyboard.h"

#include "screens/forms/web_keyboard.h"

Keyboard::Mode Keyboard::mode() {
    if (override) return override->mode_value;
    if (Platform::current().has_feature("mobile")) return SHEET;
    return WebKeyboard::available() ? WEB_TOUCH : INLINE;
}

float Keyboard::height_logical(const Screen& screen) { return override ? override->height : screen.keyboard_height(); }

float Keyboard::safe_top_logical(const Screen& screen) { return override ? 0 : screen.safe_insets().top; }
