/*
 * Wraps a label wider than its room, then narrows it in steps of 8 while it grows no taller, which
 * evens out the lines.
 */
#include "wrap_within.h"

void wrap_within(float room, Label& words) {
    constexpr float STEP = 8;
    const TextLines lines(words.text(), words.style().face(), words.style().size);
    const bool wraps = lines.width() > room;
    if (wraps)
        for (const float height = lines.height(room); room > STEP && lines.height(room - STEP) <= height;) room -= STEP;
    words.set_wraps(wraps);
    words.set_least_size({wraps ? room : 0, 0});
}
