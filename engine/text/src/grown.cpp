/*
 * Turns the coverage of a letter into distances from its edge. A grid with room around the letter
 * starts with squared distances where the edge is known; one pass over the columns and one over
 * the rows carry them everywhere. The same is done for the letter and for what surrounds it. The
 * first alone gives a thicker letter, the difference of both a signed field.
 */
#include "grown.h"

#include <algorithm>
#include <cmath>

namespace {

// Stands for no distance yet. It is finite because two of them are subtracted below, and
// infinities would give no number.
constexpr float FAR = 1e12f;

// The lower hull of parabolas over a row of squared distances, after Felzenszwalb and Huttenlocher.
struct Row {
    // One border more than there are parabolas, as each has one on either side.
    explicit Row(std::size_t longest) : values(longest), centres(longest), borders(longest + 1) {}
    std::vector<float> values;
    std::vector<std::size_t> centres;
    std::vector<float> borders;

    // Each pixel i is a parabola, (x - i)² plus its value, and the new value at x is the lowest of
    // them. The values are copied first because the results go back into the same places.
    void run(float* from, std::size_t count, std::size_t step) {
        for (std::size_t i = 0; i < count; ++i) values[i] = from[i * step];
        std::size_t last = 0;
        centres[0] = 0;
        borders[0] = -FAR;
        borders[1] = FAR;
        for (std::size_t i = 1; i < count; ++i) {
            float meet;
            while (true) {
                const std::size_t centre = centres[last];
                const auto a = static_cast<float>(i), b = static_cast<float>(centre);
                // Where the two parabolas cross: one at 0 with the value 0 and one at 3 with the
                // value 3 meet at 2, where both are 4.
                meet = (values[i] - values[centre] + a * a - b * b) / (2 * (a - b));
                // If the new one is lower from where the last one begins, the last is the lowest
                // nowhere and goes. The first has none before it, so the search ends there.
                if (meet > borders[last] || last == 0) break;
                --last;
            }
            if (meet <= borders[last]) {
                centres[last] = i;
            } else {
                centres[++last] = i;
                borders[last] = meet;
            }
            borders[last + 1] = FAR;
        }
        // The borders rise, so `at` only moves forward and a row takes time in proportion to its
        // length.
        for (std::size_t i = 0, at = 0; i < count; ++i) {
            while (borders[at + 1] < static_cast<float>(i)) ++at;
            const float away = static_cast<float>(i) - static_cast<float>(centres[at]);
            from[i * step] = away * away + values[centres[at]];
        }
    }
};

// From the squared distances of those pixels that have one, the distances of all.
void spread(std::vector<float>& squares, std::size_t width, std::size_t height) {
    Row row(std::max(width, height));
    // Squares add up over the two passes, so the root waits for the end. Four rows and three
    // columns from the only covered pixel, the columns leave 16, the rows make it 25, and the
    // distance is 5.
    for (std::size_t x = 0; x < width; ++x) row.run(&squares[x], height, width);
    for (std::size_t y = 0; y < height; ++y) row.run(&squares[y * width], width, 1);
    for (float& square : squares) square = std::sqrt(square);
}

// Of each pixel to the letter, or from within it to what is outside. Half covered pixels lie on the edge itself.
std::vector<float> distances_to(const Shade& letter, int room, bool outside) {
    const auto width = static_cast<std::size_t>(letter.width + room * 2),
               height = static_cast<std::size_t>(letter.height + room * 2);
    // The room around the letter is already outside, so it starts at 0 when that is what is
    // measured to.
    std::vector<float> away(width * height, outside ? 0 : FAR);
    for (int y = 0; y < letter.height; ++y) {
        for (int x = 0; x < letter.width; ++x) {
            float cover = static_cast<float>(letter.bytes[static_cast<std::size_t>(y * letter.width + x)]) / 255;
            if (outside) cover = 1 - cover;
            // A pixel covered by a quarter lies 0.25 from the edge; from one half on it is 0.
            // Untouched pixels get their distance from others.
            const float off = std::max(0.5f - cover, 0.0f);
            away[static_cast<std::size_t>(y + room) * width + static_cast<std::size_t>(x + room)] =
                cover > 0 ? off * off : FAR;
        }
    }
    spread(away, width, height);
    return away;
}

}  // namespace

std::vector<float> distances(const Shade& letter, int room) {
    std::vector<float> away = distances_to(letter, room, false);
    const std::vector<float> within = distances_to(letter, room, true);
    for (std::size_t i = 0; i < away.size(); ++i) away[i] -= within[i];
    return away;
}

Shade grown(const Shade& letter, float reach) {
    if (letter.bytes.empty()) return letter;
    // The fading edge ends half a pixel beyond the reach, so the room is a pixel more than the
    // rounded reach.
    const int room = static_cast<int>(std::ceil(reach)) + 1;
    Shade made{letter.left - room, letter.top - room, letter.width + room * 2, letter.height + room * 2, {}};
    const std::vector<float> away = distances_to(letter, room, false);
    made.bytes.resize(away.size());
    // Full up to half a pixel before the reach, gone half a pixel after it: for a reach of 2,
    // distances of 1.5, 2 and 2.5 give 255, 127 and 0.
    for (std::size_t i = 0; i < away.size(); ++i)
        made.bytes[i] = static_cast<std::uint8_t>(std::clamp(reach + 0.5f - away[i], 0.0f, 1.0f) * 255);
    return made;
}
