/*
 * Walks the control tree of a root and gathers the recorded sketches into one drawing in pixels.
 * run() empties the lists of the root and starts _draw, which hands place, tint and clip down from
 * parent to child and records a sketch anew where the old one no longer serves. _append then
 * copies the corners of a sketch into the drawing, moved, tinted and clipped. Children come after
 * their parent and so lie above it. The result of run() tells whether some sketch is still shown
 * stretched.
 */
#include "screen_drawing.h"

#include <cmath>

#include "sketch.h"

ScreenDrawing::ScreenDrawing(Screen::Root& root, const glm::vec2& pixels, float scale)
    : _root(root), _pixels(pixels), _scale(scale) {}

bool ScreenDrawing::run() {
    _root.drawing.clear();
    _root.drawing.size = _pixels;
    _root.views.clear();
    _root.awaited.clear();
    _draw(_root.control, {{_scale, 0}, {0, _scale}, {0, 0}}, {}, {{0, 0}, _pixels});
    return _restless;
}

void ScreenDrawing::_draw(Control& control, const Placed& above, const Colour& inherited, const Clip& outer) {
    if (!control.visible()) return;
    const Colour& own = control._tint;
    const Colour tint{inherited.r * own.r, inherited.g * own.g, inherited.b * own.b, inherited.a * own.a};
    // Tints multiply on the way down, so a wholly clear control hides its children too; 0.5 within
    // 0.5 leaves an alpha of 0.25.
    if (tint.a <= 0) return;
    // Has to come before the recursion below, which reads the rects of the children.
    control._arrange_inside();

    const glm::vec2& at = control._rect.at;
    Placed placed{above.x, above.y, above.at + above.x * at.x + above.y * at.y};
    if (control._turned) {
        const glm::mat3 placement = control._placement();
        const auto turned = [&above](const glm::vec3& by) { return above.x * by.x + above.y * by.y; };
        placed = {turned(placement[0]), turned(placement[1]), above.at + turned(placement[2])};
    }
    // The root of the determinant is the mean scale, which a turn leaves alone: axes {0, 2} and
    // {-2, 0} give the root of 4, so 2. A control squeezed to nothing ends here, before a sketch
    // could be recorded at scale 0.
    const float size = std::sqrt(std::abs(placed.x.x * placed.y.y - placed.x.y * placed.y.x));
    if (size <= 0) return;

    Clip clip = outer;
    if (control._clips) {
        // The clip is the upright box around all four corners, so a turned control cuts more
        // loosely than its own outline.
        const glm::vec2 across = placed.x * control._rect.size.x, down = placed.y * control._rect.size.y;
        glm::vec2 low = placed.at, high = low;
        for (const glm::vec2& corner : {placed.at + across, placed.at + down, placed.at + across + down}) {
            low = glm::min(low, corner);
            high = glm::max(high, corner);
        }
        clip = {glm::max(outer.low, glm::round(low)), glm::min(outer.high, glm::round(high))};
        if (clip.low.x >= clip.high.x || clip.low.y >= clip.high.y) return;
    }

    // While a control grows or shrinks its old drawing is stretched; it gets a sharp one as soon as it rests.
    Sketch* const known = control._sketch.get();
    const bool rests = size == _scale || (known && known->wanted_scale == size);
    const bool is_old = control._sketch_old || !known || known->screen_scale != _scale ||
                        known->sheet_version != LetterSheet::shared().version();
    // At a screen scale of 1, a control that jumps to 1.5 first shows its old sketch stretched and
    // notes 1.5 as wanted. In the next frame the size is the same, so it rests and is recorded at
    // 1.5. What changes during the growth is recorded at the scale of the old sketch.
    if (is_old || (rests && known->scale != size && !known->corners.empty()))
        control._record(rests ? size : known && known->screen_scale == _scale ? known->scale : _scale);
    control._sketch->wanted_scale = size;
    control._sketch->screen_scale = _scale;
    const Sketch& sketch = *control._sketch;
    _restless |= sketch.scale != size && !sketch.corners.empty();

    if (!sketch.corners.empty()) {
        Colour colour = tint;
        // This tint is for the control's own drawing alone; the children below get the tint
        // without it.
        if (control._extras) {
            const Colour alone = control.own_tint();
            colour = {tint.r * alone.r, tint.g * alone.g, tint.b * alone.b, tint.a * alone.a};
        }
        if (colour.a > 0) _append(sketch, placed, colour, clip);
        for (const Handle<View>& view : sketch.views) _root.views.push_back(view);
    }
    for (const auto& texture : sketch.awaited) _root.awaited.emplace_back(control, texture);
    for (Control* const inside : control.inside()) _draw(*inside, placed, tint, clip);
}

void ScreenDrawing::_append(const Sketch& sketch, const Placed& given, const Colour& tint, const Clip& clip) {
    // The corners of a sketch are already multiplied by its scale, so that is taken out of the
    // axes first.
    Placed placed{given.x / sketch.scale, given.y / sketch.scale, given.at};
    const bool is_plain = std::abs(placed.x.x - 1) < 1e-4f && std::abs(placed.y.y - 1) < 1e-4f &&
                          std::abs(placed.x.y) < 1e-4f && std::abs(placed.y.x) < 1e-4f;
    // Snapping to whole pixels keeps an unscaled, unturned sketch as sharp as it was recorded.
    if (is_plain) placed = {{1, 0}, {0, 1}, glm::round(given.at)};

    glm::vec2 low(1e9f), high(-1e9f);
    for (const glm::vec2& corner :
         {sketch.low, sketch.high, {sketch.low.x, sketch.high.y}, {sketch.high.x, sketch.low.y}}) {
        const glm::vec2 at = placed.at + placed.x * corner.x + placed.y * corner.y;
        low = glm::min(low, at);
        high = glm::max(high, at);
    }
    if (low.x >= clip.high.x || low.y >= clip.high.y || high.x <= clip.low.x || high.y <= clip.low.y) return;
    const bool is_whole = low.x >= clip.low.x && low.y >= clip.low.y && high.x <= clip.high.x && high.y <= clip.high.y;
    const bool is_screen = clip.low == glm::vec2(0) && clip.high == _pixels;
    const glm::ivec2 from(clip.low), to(clip.high);
    _root.drawing.clip(is_whole || is_screen ? PixelRect() : PixelRect{from.x, from.y, to.x - from.x, to.y - from.y});

    const auto shares = to_bytes(tint);
    const bool is_tinted = tint != Colour();
    for (const Sketch::Run& run : sketch.runs) {
        _root.drawing.use(run.texture, run.material);
        FlatCorner* corner =
            _root.drawing.add(run.corner_count, sketch.indices.data() + run.first_index, run.index_count);
        const FlatCorner* from_corner = sketch.corners.data() + run.first_corner;
        for (std::uint32_t i = 0; i < run.corner_count; ++i, ++corner, ++from_corner) {
            *corner = *from_corner;
            corner->at = is_plain ? placed.at + from_corner->at
                                  : placed.at + placed.x * from_corner->at.x + placed.y * from_corner->at.y;
            if (!is_tinted) continue;
            // Adding 127 rounds to the nearest value: a share of 255 leaves 200 at 200, and a
            // share of 128 makes it 100.
            for (std::size_t c = 0; c < 4; ++c)
                corner->colour[c] = static_cast<std::uint8_t>((corner->colour[c] * shares[c] + 127) / 255);
        }
    }
}
