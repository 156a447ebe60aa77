// When something may come up by itself. A talk, a flight or a duel holds back all of it, for as long as its hold lives.
// Afterwards comes what was found, and then the news of quests: each holds the other back while it shows.
#pragma once

#include <array>

#include "core/signal.h"
#include "screens/shell/hold.h"

class NewsGate {
public:
    enum What : unsigned char { FOUND, QUESTS, WHATS };

    Hold hold_back();
    Hold hold_back(What what);
    bool may_show(What what) const { return _holds[what] == 0; }

    Signal<What> changed;  // whether it may

private:
    void _count(What what, int by);

    std::array<int, WHATS> _holds{};
    Lifetime _life;
};
