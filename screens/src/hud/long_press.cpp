#include "screens/hud/long_press.h"

#include <utility>

#include "ui/button.h"

// Counted in beats, of which a frame can hold one: a slow frame keeps back that the finger has long gone.
void LongPress::listen_to(Button& button, double seconds) {
    constexpr int BEATS = 5;
    _beat = button.timer([this] {
        if (--_beats_left > 0) return;
        _beat->stop();
        _was_held = true;
        held();
    });
    button.pressed_down.connect([this, seconds] {
        _was_held = false;
        _beats_left = BEATS;
        _beat->start(seconds / BEATS, true);
    });
    for (Signal<>* const end : {&button.let_go, &button.left})
        end->connect([this] {
            _beat->stop();
            ended();
        });
    button.pressed.connect([this] {
        if (!std::exchange(_was_held, false)) tapped();
    });
}
