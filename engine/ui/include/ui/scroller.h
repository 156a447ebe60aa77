// A window on something taller, moved by the wheel, by a finger and by its bar.
#pragma once

#include "ui/layouts.h"

class Scroller : public Panel {
public:
    Scroller();

    // How far its top lies above the window, in whole pixels. It keeps within what there is.
    void set_offset(int offset);
    int offset() const;
    int farthest() const;
    Signal<int> scrolled;
    void bring_into_view(const Control& control);
    static void reveal(const Control& control);  // in every window that it stands in

    void set_bar(float width, const BoxStyle& track, const BoxStyle& grip);
    float bar_width() const;  // 0 while all fits, and no bar shows

protected:
    float measure_height(float width) const override;
    void arrange(const Rect& room) override;
    void paint(Pen& pen) override;
    void on_hear(ScreenEvent& event) override;
    bool hears_through() const override { return true; }

private:
    static constexpr int NOBODY = -2, POINTER = -1;

    Rect _window() const;
    Rect _grip() const;
    void _drag(ScreenEvent& event);
    void _throw(double seconds_since_move);

    float _bar_width = 6;
    BoxStyle _track, _grip_box;
    float _height = 0;  // of what it holds
    int _offset = 0;
    float _turned = 0;     // by the wheel, and less than a pixel
    int _finger = NOBODY;  // that moves it, or may do so
    bool _is_dragged = false;
    bool _by_grip = false;
    glm::vec2 _from{0};
    float _speed = 0;
    int _from_offset = 0;
    std::int64_t _moved_ms = 0;
};
