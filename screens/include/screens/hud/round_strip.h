// At the top middle: how the area's own game stands, against a brood or against one great foe.
#pragma once

#include <cstdint>
#include <limits>

#include "core/value.h"
#include "ui/label.h"
#include "ui/layouts.h"

class RoundStrip final : public Panel {
public:
    static constexpr float TOP = 12;

    RoundStrip();
    void show(const Value& round);  // as the area tells it; an empty object where there is none
    void set_room(float width);     // what is longer wraps

    static std::string count_words(const Value& round);

private:
    void _fit();
    void _show_hollow(const Value& round);
    void _show_boss(const Value& round);
    void _show_clock();
    void _set_bar(std::int64_t now, std::int64_t most, const Colour& colour);

    Row& _row;
    Label& _words;
    Label& _guard;
    Control& _track;
    Label& _number;
    float _room = std::numeric_limits<float>::max();
    float _share = 0;
    Colour _fill;
    std::int64_t _wakes_ms = -1;  // the foe; −1: no clock runs
};
