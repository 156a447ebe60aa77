// A faint pattern that fills what is left of a page. Who holds it for long knows why.
#pragma once

#include "core/signal.h"
#include "ui/control.h"

class SepiaKnotworkPlaceholder final : public Control {
public:
    static constexpr std::int64_t HOLD_MS = 1200;
    static constexpr float HOLD_SLOP_PX = 12;  // a finger that goes farther scrolls

    SepiaKnotworkPlaceholder();

    Signal<> held;

protected:
    void paint(Pen& pen) override;
    void on_hear(ScreenEvent& event) override;

private:
    const std::shared_ptr<Timer> _hold;
    glm::vec2 _from{0};
};
