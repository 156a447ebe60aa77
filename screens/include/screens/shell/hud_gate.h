// Whether the HUD shows: while nobody hides it. Each does so for itself, for as long as its hold lives.
#pragma once

#include <array>

#include "core/signal.h"
#include "screens/shell/hold.h"

class HudGate {
public:
    enum Why : unsigned char { OPENING, DOOR, ARENA, TALK, CAULDRON, WHYS };

    Hold hide(Why why);  // several may for the same reason
    bool shows() const { return _holds == 0; }
    bool is_hidden_by(Why why) const { return _counts[why] > 0; }

    Signal<bool, Why> changed;  // whether it shows now, and for what reason it came or went

private:
    void _count(Why why, int by);

    std::array<int, WHYS> _counts{};
    int _holds = 0;
    Lifetime _life;
};
