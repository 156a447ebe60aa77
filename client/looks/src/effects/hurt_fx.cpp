/*
 * Flashes a vignette over the screen when health drops. saw_health compares each reading with the
 * last and calls hurt on a loss, which notes the time, the level to start from and the peak. From
 * these level_now works out the brightness for a given moment, so on_step only has to pass the
 * clock's time on and to hide the layer when the flash is over.
 */
#include "client/effects/hurt_fx.h"

#include <algorithm>

#include "scene/material.h"
#include "scene/shader.h"
#include "ui/images.h"

namespace {

constexpr double SECONDS = 0.45, RISE = 0.06;
constexpr float FIRST_PEAK = 1, AGAIN_PEAK = 0.45f;
constexpr float HOLD = 0.25f;
constexpr double HOLD_FOR = 0.6, FADE_OUT = 0.6;

}  // namespace

bool HurtFx::is_hit(int hp_before, int hp_max_before, int hp, int hp_max) {
    // A changed maximum is no hit: 100 of 100 to 80 of 80 does not count, to 80 of 100 does. A
    // negative hp_before never counts either.
    return hp_before >= 0 && hp_max > 0 && hp_max == hp_max_before && hp < hp_before;
}

float HurtFx::peak_after(std::int64_t since_ms) {
    return since_ms >= 0 && since_ms < STREAK_MS ? AGAIN_PEAK : FIRST_PEAK;
}

// Rises in a straight line for 0.06 s, then falls as a square. From 0 to a peak of 1, the level is
// 0.5 at 0.03 s, 1 at 0.06 s and 0.25 at 0.255 s.
float HurtFx::level_at(double seconds, float from, float peak, bool held) {
    if (seconds < 0) return 0;
    const auto share = [](double part, double whole) { return static_cast<float>(std::clamp(part / whole, 0.0, 1.0)); };
    const float left = 1 - share(seconds - RISE, SECONDS - RISE);
    const float flash = seconds < RISE ? from + (peak - from) * share(seconds, RISE) : peak * left * left;
    // When held, the level does not sink below 0.25 until 0.6 s, and that floor then fades to 0 at
    // 1.2 s.
    return held ? std::max(flash, HOLD * (1 - share(seconds - HOLD_FOR, FADE_OUT))) : flash;
}

double HurtFx::lasts(bool held) { return held ? HOLD_FOR + FADE_OUT : SECONDS; }

HurtFx::HurtFx() : Layer(LAYER, "HurtFx") {
    set_deaf(true);
    set_visible(false);
}

bool HurtFx::saw_health(int hp, int hp_max) {
    const bool hit = is_hit(_hp, _hp_max, hp, hp_max);
    _hp = hp;
    _hp_max = hp_max;
    if (hit) hurt();
    return hit;
}

void HurtFx::hurt(std::int64_t now_ms) {
    const std::int64_t since_ms = _hit_ms < 0 ? -1 : now_ms - _hit_ms;
    // Must be read before _hit_ms and _peak are overwritten, as it is the level the former flash
    // has reached by now.
    _from = level_now(now_ms);
    _again = since_ms >= 0 && since_ms < STREAK_MS;
    // A further hit in a streak has a lower peak, but must not dim a flash that is still brighter:
    // from 0.8 it stays at 0.8 and not 0.45.
    _peak = std::max(_from, peak_after(since_ms));
    _hit_ms = now_ms;
    if (!_vignette) {
        const auto look =
            std::make_shared<ShaderMaterial>(Shader::load("shaders/hurt_vignette.glsl", Shader::Kind::FLAT));
        look->values.set("tint", glm::vec4(RED.r, RED.g, RED.b, 1));
        _vignette = &make<ShaderBox>(look);
        _vignette->set_name("HurtVignette");
        _vignette->fill();
    }
    set_visible(true);
    set_stepping(true);
    _show(now_ms);
}

float HurtFx::level_now(std::int64_t now_ms) const {
    return _hit_ms < 0 ? 0 : level_at(static_cast<double>(now_ms - _hit_ms) / 1000, _from, _peak, _again);
}

void HurtFx::pose(std::int64_t now_ms) {
    // Without this the next step would replace the posed moment with the clock's.
    set_stepping(false);
    _show(now_ms);
}

void HurtFx::on_step(double) {
    const std::int64_t now_ms = Clock::now_ms();
    _show(now_ms);
    if (static_cast<double>(now_ms - _hit_ms) < lasts(_again) * 1000) return;
    _level = 0;
    set_visible(false);
    set_stepping(false);
}

void HurtFx::_show(std::int64_t now_ms) {
    _level = level_now(now_ms);
    if (_vignette) _vignette->material()->values.set("intensity", _level);
}
