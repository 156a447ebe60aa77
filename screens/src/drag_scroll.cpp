/*
 * Lets a mouse drag scrolling content, and marks with a fade and an arrow each edge beyond which
 * there is more. Presses and moves heard by the content set the scroller's offset; every scroll or
 * change of size then goes through _refresh, which decides what the edge layer shows. _dragged
 * outlives the release until the next press, so a drag can still be told from a click.
 */
#include "screens/drag_scroll.h"

#include <cmath>

#include "client/theme/tev_ui.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr float CUE_WIDTH = 33, CUE_DROP = 10;  // of the arrows, which stand half beyond the edge
constexpr float FADE_HEIGHT = 16;

}  // namespace

DragScroll::DragScroll(const Colour& fade)
    : scroller(make<Scroller>()), content(scroller.make<Panel>()), _fade(fade), _edges(make<Control>("ScrollEdges")) {
    set_pointer(Pointer::STOPS);
    scroller.fill();
    content.set_pointer(Pointer::PASSES);
    content.heard().connect([this](const ScreenEvent& event) { _hear(event); });
    _edges.set_drawing([this](Pen& pen) { _paint_edges(pen); });
    scroller.scrolled.connect(*this, [this](int) { _refresh(); });
    content.resized().connect(*this, [this] { _refresh(); });
    resized().connect(*this, [this] { _refresh(); });
    _refresh();
}

// What was pressed may be gone by the end, and nothing else hears that then.
void DragScroll::on_enter() {
    screen()->watched.connect(*this, [this](const ScreenEvent& event) {
        if (event.type == InputEvent::Type::POINTER_UP && event.button == PointerButton::LEFT) _is_held = false;
    });
}

// Fingers are the scroller's.
void DragScroll::_hear(const ScreenEvent& event) {
    using enum InputEvent::Type;
    // Comes before the return below, so a finger's press clears the mark of an earlier drag as
    // well.
    if (event.presses()) _dragged = false;
    if (event.type == TOUCH_CANCEL) _is_held = false;  // it tells of the pointer, too
    if (event.echo || event.is_touch()) return;
    // Measured against the scroller, which stands still; the content moves under the pointer as it
    // is dragged.
    const float y = scroller.from_screen(event.at).y;
    if (event.presses()) {
        _is_held = true;
        _from_y = y;
        _from_offset = scroller.offset();
    }
    if (event.type != POINTER_MOVE || !_is_held) return;
    // Once past the slop it stays a drag, even if the pointer comes back to where it started.
    _dragged |= std::abs(y - _from_y) > DRAG_SLOP;
    // Counted from the press, not from the last move: pressed at 200 with an offset of 50 and
    // moved to 160, it gives 90.
    if (_dragged) scroller.set_offset(_from_offset - static_cast<int>(y - _from_y));
}

void DragScroll::_refresh() {
    const int offset = shown() ? scroller.offset() : 0, farthest = shown() ? scroller.farthest() : 0;
    // One unit at either end is let pass, so an arrow doesn't stay for a rest too small to see.
    const bool above = offset > 1, below = offset < farthest - 1;
    // Stands before the early return, because the bar's width can change while the arrows don't.
    // The layer reaches beyond the scroller at top and foot, as the arrows do.
    _edges.fill({0, -CUE_DROP, scroller.bar_width(), -CUE_DROP});
    _edges.set_visible(above || below);
    if (above == _above && below == _below) return;
    _above = above;
    _below = below;
    _edges.redraw();
}

void DragScroll::_paint_edges(Pen& pen) const {
    const Colour dim = _fade.with_alpha(0.92f), clear = _fade.with_alpha(0);
    const auto arrow = [&pen](float y, float out) {
        // The sign of out flips the arrow: with -1 the middle point lies 5 above the edge and the
        // ends 5 below, so it points up.
        const float middle = pen.size().x / 2, half = CUE_DROP / 2 * out;
        const Pen::Points points = {
            {middle - CUE_WIDTH / 2, y - half}, {middle, y + half}, {middle + CUE_WIDTH / 2, y - half}};
        pen.polyline(points, GOLD_OUTLINE, 8);
        pen.polyline(points, GOLD, 4.5f);
    };
    const float width = pen.size().x, top = CUE_DROP, foot = pen.size().y - CUE_DROP;
    if (_above) {
        pen.rect({{0, top}, {width, FADE_HEIGHT}}, dim, dim, clear, clear);
        arrow(top, -1);
    }
    if (_below) {
        pen.rect({{0, foot - FADE_HEIGHT}, {width, FADE_HEIGHT}}, clear, clear, dim, dim);
        arrow(foot, 1);
    }
}
