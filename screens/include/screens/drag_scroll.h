// A list in a window that may be lower than it is. The mouse drags it as fingers do, and its edges show where there is
// more.
#pragma once

#include "ui/scroller.h"

class DragScroll final : public Control {
public:
    static constexpr float DRAG_SLOP = 10;  // a press that goes no farther means what lies there

    explicit DragScroll(const Colour& fade);  // that of the ground behind it

    Scroller& scroller;
    Panel& content;

    bool dragged() const { return _dragged; }  // the last press has moved the list
    bool more_above() const { return _above; }
    bool more_below() const { return _below; }

protected:
    void on_enter() override;
    void on_shown(bool) override { _refresh(); }

private:
    void _hear(const ScreenEvent& event);
    void _refresh();
    void _paint_edges(Pen& pen) const;

    const Colour _fade;
    Control& _edges;
    bool _above = false, _below = false;
    bool _is_held = false, _dragged = false;
    float _from_y = 0;
    int _from_offset = 0;
};
