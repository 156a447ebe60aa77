// How fast the game draws, at the lower left. A tap there stops the water or lets it move, a long press changes the
// sky.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "ui/label.h"

class PerformanceLine final : public Label {
public:
    static constexpr std::int64_t PERF_LONG_PRESS_MS = 600;

    PerformanceLine();

    Signal<> perf_toggle_requested;
    Signal<> sky_toggle_requested;
    std::function<std::string()> sky_word_source;  // "" when there is nothing to say of the sky
    void set_ground_animation_state(bool moves) { _water_moves = moves; }

protected:
    void on_step(double seconds) override;
    void on_hear(ScreenEvent& event) override;

private:
    double _since = 0;
    int _frames = 0;
    bool _water_moves = true;
    std::int64_t _down_ms = -1;
};
