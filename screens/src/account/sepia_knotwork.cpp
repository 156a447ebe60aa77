#include "sepia_knotwork.h"

#include <algorithm>

SepiaKnotworkPlaceholder::SepiaKnotworkPlaceholder() : _hold(timer([this] { held(); })) {
    constexpr float LEAST = 70;
    set_least_size({0, LEAST});
    set_pointer(Pointer::PASSES);
}

void SepiaKnotworkPlaceholder::paint(Pen& pen) {
    constexpr Colour SEPIA{0.55f, 0.42f, 0.28f, 0.22f};
    constexpr int COLUMNS = 4, ROWS = 3;
    const glm::vec2 cell = pen.size() / glm::vec2(COLUMNS, ROWS);
    const float radius = 0.38f * std::min(cell.x, cell.y);
    for (int y = 0; y < ROWS; ++y)
        for (int x = 0; x < COLUMNS; ++x)
            for (const float side : {-0.5f, 0.5f})
                pen.circle(cell * (glm::vec2(x, y) + 0.5f) + glm::vec2(side * radius, 0), radius, SEPIA, 2);
}

void SepiaKnotworkPlaceholder::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    if (event.is_key() || event.echo || event.type == WHEEL) return;
    if (event.presses()) {
        _from = event.at;
        return _hold->start(static_cast<double>(HOLD_MS) / 1000);
    }
    const bool moves = event.type == TOUCH_MOVE || event.type == POINTER_MOVE;
    if (!moves || glm::distance(event.at, _from) > HOLD_SLOP_PX) _hold->stop();
}
