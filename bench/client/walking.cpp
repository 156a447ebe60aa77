// How the body answers to keys: how fast it goes at each frame rate, and how many frames pass until it is seen to obey.
#include <algorithm>
#include <cstdio>
#include <glm/glm.hpp>

#include "client/control/meadow.h"
#include "client/link/test_realm.cpp"

namespace {

// The first second is run-up and is left out, so that the start from standing does not lower the
// speed. D moves the body along x, so the difference in x is the way it went: at 12 frames a
// second, 12 frames of run-up, then 36 that are measured and divided by 3.
double cells_a_second(int rate, bool runs) {
    constexpr int SECONDS = 3;
    Meadow meadow(rate);
    if (runs) meadow.press({Key::SHIFT_LEFT});
    meadow.press({Key::D});
    meadow.frames(rate);
    const float from = meadow.place().x;
    meadow.frames(rate * SECONDS);
    return (meadow.place().x - from) / SECONDS;
}

// The mean over the moments tried, and the worst of them.
struct Frames {
    double usual = 0;
    int most = 0;
};
// Until it goes another way than before, wherever between two cells it is when the key is pressed.
Frames frames_until_it_turns(std::initializer_list<Key> from, Key to) {
    constexpr int RATE = 60, MOMENTS = 24;
    Frames all;
    // Each moment gets a new meadow and walks one frame longer before the press, so the press
    // meets the body at another place between cells.
    for (int moment = 0; moment < MOMENTS; ++moment) {
        Meadow meadow(RATE);
        // Plays one frame with each call, so asking costs a frame. A move under 0.01 becomes
        // exactly zero, which the loop below can compare with, and which keeps normalize from a
        // vector without length.
        const auto way = [&] {
            const glm::vec3 before = meadow.place();
            meadow.frames(1);
            const glm::vec3 moved = meadow.place() - before;
            return glm::length(moved) < 0.01f ? glm::vec3(0) : glm::normalize(moved);
        };
        meadow.press(from);
        meadow.frames(RATE + moment);
        const glm::vec3 was = way();
        meadow.let_go(from);
        meadow.press({to});
        // Starts at 1 because the loop's first way() already plays a frame: a body that obeys at
        // once counts as 1. Standing still or keeping the old way goes on counting, up to 60,
        // where the loop gives up.
        int frames = 1;
        for (glm::vec3 now = way(); frames < RATE && (now == glm::vec3(0) || glm::distance(now, was) < 0.1f); ++frames)
            now = way();
        all.usual += static_cast<double>(frames) / MOMENTS;
        all.most = std::max(all.most, frames);
    }
    return all;
}

}  // namespace

int main() {
    std::printf("cells a second at            walking (goal: 5)   running (goal: 8)\n");
    for (const int rate : {12, 15, 20, 30, 60})
        std::printf("  %2d frames a second %16.2f   %17.2f\n", rate, cells_a_second(rate, false),
                    cells_a_second(rate, true));
    const std::pair<const char*, Frames> answers[] = {
        {"a step", frames_until_it_turns({}, Key::S)},
        {"a turn, while walking", frames_until_it_turns({Key::D}, Key::S)},
        {"a turn back", frames_until_it_turns({Key::S}, Key::W)},
        {"a turn, while walking aslant", frames_until_it_turns({Key::D, Key::S}, Key::W)},
    };
    std::printf("frames from a press until it is seen (goal: 1)   usually   at most\n");
    for (const auto& [what, frames] : answers) std::printf("  %-44s %7.1f   %7d\n", what, frames.usual, frames.most);
}
