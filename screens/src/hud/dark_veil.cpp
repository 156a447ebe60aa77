#include "screens/hud/dark_veil.h"

DarkVeil::DarkVeil() : Control("DarkVeil") {
    fill();
    set_box({.fill = {0, 0, 0, 1}});
    set_pointer(Pointer::STOPS);
    set_opacity(0);
    set_visible(false);
}

void DarkVeil::darken(double delay, double seconds) {
    set_visible(true);
    tween("veil")->to(Drive::opacity(*this), 1.f, seconds, Curve::LINEAR, delay);
}

void DarkVeil::brighten(double seconds) {
    if (!visible()) return;
    tween("veil")->to(Drive::opacity(*this), 0.f, seconds).then().call([this] { set_visible(false); });
}
