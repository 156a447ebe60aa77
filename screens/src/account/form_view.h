// A form, and beside it what else leads on; where the screen is narrow, that stands below. Alone it stands in the
// middle.
#pragma once

#include "ui/layouts.h"

class FormView : public Panel {
public:
    FormView();

    Column& form;
    Column& aside;  // keeps the room that is left

protected:
    float measure_width() const override { return 0; }
    float measure_height(float) const override { return 0; }
    void arrange(const Rect& room) override;
};
