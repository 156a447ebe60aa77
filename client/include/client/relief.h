// What a slow device is spared of the picture, found out from how long its frames take: costly paint first, which
// nobody misses, then pixels of the 3D world. It may just have been busy, so now and then it is given more again, and
// more seldom after each time that was wrong; paint only once, or the picture would go back and forth.
#pragma once

class Relief {
public:
    static constexpr double SLOW_TO_PAINT_SEC = 0.022, SLOW_SEC = 0.04;
    static constexpr double SPAN_SEC = 3;  // it judges by so many seconds at a time
    static constexpr int MOST = 3;

    explicit Relief(int least = 0) : _least(least), _step(least) {}

    bool frame(double seconds);  // whether it is another step now
    int step() const { return _step; }
    bool spares_paint() const { return _step > 0; }
    bool will_spare_paint() const { return _step == 0 && _is_warned; }  // perhaps, after the next span
    bool spares_pixels() const { return detail() < 1; }
    float detail() const;  // how many pixels the world has for each that it could have, along a side

private:
    bool _judge(bool slow, bool quick);

    int _least;
    int _step;
    double _span = 0;
    int _frames = 0, _over_paint = 0, _over_pixels = 0;  // that took longer than either
    int _quick_spans = 0, _patience = 20;
    bool _is_warned = false, _was_given_more = false;
};
