#include "screens/hud/performance_line.h"

#include <cmath>

#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/text.h"

namespace {

TextStyle letters() {
    TextStyle style = TevUI::label_settings(TevUI::pixel_font(), 12, TevUI::GOLD_LABEL);
    style.outline = 4;  // sand is as pale as they are
    style.outline_colour = TevUI::PLUM;
    return style;
}

}  // namespace

PerformanceLine::PerformanceLine() : Label("…", letters()) {
    set_name("PerformanceLine");
    pin({0, 1}, {8, -6});
    set_opacity(0.75f);
    set_pointer(Pointer::STOPS);
    set_stepping(true);
}

void PerformanceLine::on_step(double seconds) {
    constexpr double EVERY_SEC = 0.5;
    _since += seconds;
    ++_frames;
    if (_since < EVERY_SEC) return;
    const std::string sky = sky_word_source ? sky_word_source() : "";
    const auto tenths = static_cast<int>(std::lround(_since / _frames * 10'000));
    set_text(Text::format("%d.%d ms · %d fps · water %s (tap)%s%s", tenths / 10, tenths % 10,
                          static_cast<int>(std::lround(_frames / _since)), _water_moves ? "moving" : "still",
                          sky.empty() ? "" : " · ", sky));
    _since = 0;
    _frames = 0;
}

void PerformanceLine::on_hear(ScreenEvent& event) {
    if (event.echo) return;
    if (event.presses()) _down_ms = Clock::now_ms();
    const bool ends = event.type == InputEvent::Type::TOUCH_UP || event.type == InputEvent::Type::POINTER_UP;
    if (!ends || _down_ms < 0) return;
    const std::int64_t held_ms = Clock::now_ms() - std::exchange(_down_ms, -1);
    held_ms >= PERF_LONG_PRESS_MS ? sky_toggle_requested() : perf_toggle_requested();
}
