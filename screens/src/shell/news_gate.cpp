/*
 * Counts holds on two sorts of news, FOUND and QUESTS; each Hold takes its own count off, and a
 * sort is signalled only when may_show() flips.
 */
#include "screens/shell/news_gate.h"

Hold NewsGate::hold_back() {
    _count(FOUND, 1);
    _count(QUESTS, 1);
    return {_life, [this] {
                _count(FOUND, -1);
                _count(QUESTS, -1);
            }};
}

Hold NewsGate::hold_back(What what) {
    _count(what, 1);
    return {_life, [this, what] { _count(what, -1); }};
}

void NewsGate::_count(What what, int by) {
    const bool might = may_show(what);
    _holds[what] += by;
    if (may_show(what) != might) changed(what);
}
