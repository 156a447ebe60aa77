// The dark that falls over everything when the player dies. Nothing below it hears a press.
#pragma once

#include "ui/control.h"

class DarkVeil final : public Control {
public:
    DarkVeil();
    void darken(double delay, double seconds);
    void brighten(double seconds);
};
