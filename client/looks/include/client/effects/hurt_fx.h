// Red at the screen's edges when the player is hurt. Hurts that follow each other throb, and don't flicker.
#pragma once

#include <cstdint>

#include "core/clock.h"
#include "core/colour.h"
#include "ui/screen.h"

class ShaderBox;

class HurtFx final : public Layer {
public:
    static constexpr int LAYER = 5;  // over the world, under the screens
    static constexpr Colour RED{0.85f, 0.12f, 0.08f};
    static constexpr std::int64_t STREAK_MS = 1200;  // a hit so soon after another is one more of them

    // Whether it fell, of the same full health.
    static bool is_hit(int hp_before, int hp_max_before, int hp, int hp_max);
    static float peak_after(std::int64_t since_ms);  // the last hit; below 0: there was none
    // So many seconds after a hit, from where the red stood then. `held`: some of it stays for a while.
    static float level_at(double seconds, float from, float peak, bool held = false);
    static double lasts(bool held);

    HurtFx();

    bool saw_health(int hp, int hp_max);  // whether that was a hit; then it is seen already
    void hurt(std::int64_t now_ms = Clock::now_ms());
    float level_now(std::int64_t now_ms = Clock::now_ms()) const;
    void pose(std::int64_t now_ms);  // stands still as it is then

    bool again() const { return _again; }  // the last hit followed another
    float level() const { return _level; }

private:
    void on_step(double seconds) override;
    void _show(std::int64_t now_ms);

    int _hp = -1, _hp_max = -1;
    std::int64_t _hit_ms = -1;
    float _from = 0, _peak = 0, _level = 0;
    bool _again = false;
    ShaderBox* _vignette = nullptr;  // from the first hit on
};
