// The frame of the screens that take the whole window: plum with a gold edge, knots in three of its corners, and the
// way out in the fourth. On an upright screen all of it is larger.
#pragma once

#include "core/signal.h"
#include "ui/button.h"

class CornerKnotwork final : public Control {
public:
    static constexpr Colour GOLD_FAINT{0.86f, 0.71f, 0.31f, 0.35f};
    static constexpr float RING_R = 13;
    static constexpr float OFFSET = 22;  // of a knot's middle from both edges

protected:
    void paint(Pen& pen) override;
};

class FramedScreen : public Control {
public:
    static constexpr float FRAME_INSET = 10;
    static constexpr float CORNER_CLEARANCE = 46;  // from the frame to what stands in it

    explicit FramedScreen(std::string name);

    Signal<> closed;

    Panel& board;          // the frame with all that belongs to it; questions lie over the screen itself
    Panel& content;        // what stands in it fills it
    Button& close_button;  // hidden where the only way leads on

    bool is_upright() const { return size().y > size().x; }

protected:
    void on_enter() override;
    void on_resize() override;

private:
    void _begin_tab();
};
