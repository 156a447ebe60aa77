// Points the player to one spell for a while: its sign, and what it is good for now.
#pragma once

#include <string>

#include "ui/images.h"
#include "ui/label.h"
#include "ui/layouts.h"

class SpellBar;

class SpellTip final : public Panel {
public:
    static constexpr float TOP = 96;
    static constexpr double SECONDS = 9;

    explicit SpellTip(SpellBar& bar);

    // One that the player has is pointed out on the bar, too.
    void show(const std::string& spell, const std::string& message, bool owned = true, double seconds = SECONDS);

private:
    SpellBar& _bar;
    Image& _sign;
    Label& _words;
};
