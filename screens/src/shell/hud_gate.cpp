#include "screens/shell/hud_gate.h"

HudGate::Hold HudGate::hide(Why why) {
    _count(why, 1);
    const auto let_go = [this, why, life = _life.watch()](void*) {
        if (!life.ended()) _count(why, -1);
    };
    return Hold(std::shared_ptr<void>(this, let_go));
}

void HudGate::_count(Why why, int by) {
    const bool showed = shows();
    _counts[why] += by;
    _holds += by;
    if (shows() != showed) changed(shows(), why);
}
