/*
 * Counts the reasons for hiding the HUD, each taken off by its Hold, and signals only when shows()
 * flips.
 */
#include "screens/shell/hud_gate.h"

Hold HudGate::hide(Why why) {
    _count(why, 1);
    return {_life, [this, why] { _count(why, -1); }};
}

void HudGate::_count(Why why, int by) {
    const bool showed = shows();
    _counts[why] += by;
    _holds += by;
    if (shows() != showed) changed(shows(), why);
}
