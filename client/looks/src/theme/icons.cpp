/*
 * Draws two icons from plain strokes, sized to whatever room the pen gives, so no image files are
 * needed. The TevUI makers choose how each is laid out: the cross fills its parent, while the
 * share icon asks for a least size.
 */
#include "client/theme/icons.h"

#include "scene/platform.h"

XIcon::XIcon(const Colour& colour, float thickness) : _colour(colour), _thickness(thickness) {}

void XIcon::paint(Pen& pen) {
    const glm::vec2 size = pen.size();
    if (size.x <= 0 || size.y <= 0) return;
    // The shorter side sets the margin for both directions, so it is even all round in a long box
    // too.
    const float margin = std::min(size.x, size.y) * MARGIN_RATIO;
    const glm::vec2 low(margin), high = size - margin;
    pen.line(low, high, _colour, _thickness);
    pen.line({high.x, low.y}, {low.x, high.y}, _colour, _thickness);
}

ShareIcon::ShareIcon(const Colour& colour, bool apple) : _colour(colour), _apple(apple) {}

void ShareIcon::paint(Pen& pen) {
    const float size = std::min(pen.size().x, pen.size().y);
    if (size <= 0) return;
    // The icon is drawn in a centred square. In a 40 by 20 box it starts at (10, 0), and the point
    // (0.5, 0.5) lands on (20, 10).
    const glm::vec2 from = (pen.size() - size) / 2.0f;
    // Below about 14 units the stroke stops shrinking, so that it stays visible.
    const float width = std::max(0.11f * size, 1.5f);
    const auto at = [&](float x, float y) { return from + glm::vec2(x, y) * size; };
    if (_apple) {
        pen.polyline({at(0.36f, 0.42f), at(0.18f, 0.42f), at(0.18f, 0.96f), at(0.82f, 0.96f), at(0.82f, 0.42f),
                      at(0.64f, 0.42f)},
                     _colour, width);
        pen.line(at(0.5f, 0.66f), at(0.5f, 0.06f), _colour, width);
        pen.polyline({at(0.3f, 0.25f), at(0.5f, 0.05f), at(0.7f, 0.25f)}, _colour, width);
        return;
    }
    const glm::vec2 left = at(0.2f, 0.5f), top = at(0.78f, 0.18f), bottom = at(0.78f, 0.82f);
    pen.polyline({top, left, bottom}, _colour, width);
    for (const glm::vec2& dot : {left, top, bottom}) pen.disc(dot, 0.17f * size, _colour);
}

std::unique_ptr<XIcon> TevUI::x_icon(const Colour& colour, float thickness) {
    auto icon = std::make_unique<XIcon>(colour, thickness);
    icon->fill();
    return icon;
}

std::unique_ptr<ShareIcon> TevUI::share_icon(const Colour& colour, float size) {
    // The platform decides the shape here; the longer form lets the caller decide.
    return share_icon(colour, size, Platform::current().has_feature("ios"));
}

std::unique_ptr<ShareIcon> TevUI::share_icon(const Colour& colour, float size, bool apple) {
    auto icon = std::make_unique<ShareIcon>(colour, apple);
    icon->set_least_size({size, size});
    return icon;
}
