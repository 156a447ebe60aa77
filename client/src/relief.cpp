#include "client/relief.h"

#include <iterator>
#include <utility>

bool Relief::frame(double seconds) {
    _span += seconds;
    ++_frames;
    _slow_frames += seconds > SLOW_SEC;
    if (_span < SPAN_SEC) return false;
    _span = 0;
    const int frames = std::exchange(_frames, 0), slow = std::exchange(_slow_frames, 0);
    return _judge(slow * 4 > frames * 3, slow * 10 < frames);
}

bool Relief::_judge(bool slow, bool quick) {
    if (slow && _step < MOST) {
        if (std::exchange(_was_given_more, false)) _patience *= 2;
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
