// A button that does one thing when it is tapped, and another when it is held.
#pragma once

#include <memory>

#include "core/signal.h"

class Button;
class Timer;

class LongPress {
public:
    void listen_to(Button& button, double seconds);

    Signal<> tapped;
    Signal<> held;
    Signal<> ended;  // by whatever: the finger has gone, or off the button

private:
    std::shared_ptr<Timer> _beat;
    int _beats_left = 0;
    bool _was_held = false;
};
