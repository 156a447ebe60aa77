// A step in which the player meets the own character: what is said, the character beside it, and the way on. Where the
// screen is narrow, the character stands between the words and the way on.
#pragma once

#include "ui/layouts.h"

class CharacterView : public Panel {
public:
    CharacterView();

    Column& words;
    Column& way_on;
    Column& character;

protected:
    float measure_width() const override { return 0; }
    float measure_height(float) const override { return 0; }
    void arrange(const Rect& room) override;
};
