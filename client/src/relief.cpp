#include "client/relief.h"

#include <iterator>
#include <utility>

bool Relief::frame(double seconds) {
    _span += seconds;
    ++_frames;
    _over_paint += seconds > SLOW_TO_PAINT_SEC;
    _over_pixels += seconds > SLOW_SEC;
    if (_span < SPAN_SEC) return false;
    _span = 0;
    const int frames = std::exchange(_frames, 0), over_paint = std::exchange(_over_paint, 0),
              over_pixels = std::exchange(_over_pixels, 0);
    return _judge((_step == 0 ? over_paint : over_pixels) * 4 > frames * 3,
                  (_step == 1 ? over_paint : over_pixels) * 10 < frames);
}

bool Relief::_judge(bool slow, bool quick) {
    const bool was_warned = std::exchange(_is_warned, slow);
    if (slow && _step < MOST) {
        if (_step == 0 && !was_warned) return false;
        if (std::exchange(_was_given_more, false)) {
            _patience *= 2;
            if (_step == 0) _least = 1;
        }
        _quick_spans = 0;
        ++_step;
        return true;
    }
    if (!quick || _step == _least || ++_quick_spans < _patience) return false;
    _quick_spans = 0;
    _was_given_more = true;
    --_step;
    return true;
}

float Relief::detail() const {
    constexpr float DETAILS[] = {1, 1, 0.85f, 0.7f};
    static_assert(std::size(DETAILS) == MOST + 1);
    return DETAILS[_step];
}
