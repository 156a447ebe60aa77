#include "map_signs.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"
#include "core/numbers.h"

using namespace TevUI;

namespace {

// Where the way from the middle to the point leaves the box.
glm::vec2 leaves(const Rect& rect, const glm::vec2& toward) {
    const glm::vec2 way = toward - rect.centre(), half = rect.size / 2.0f;
    float share = 1;
    for (int axis = 0; axis < 2; ++axis)
        if (std::abs(way[axis]) > 1e-4f) share = std::min(share, half[axis] / std::abs(way[axis]));
    return rect.centre() + way * share;
}

}  // namespace

glm::vec2 MapSigns::shore(const MapArea& area, const Rect& rect, const glm::vec2& seen_from) {
    const glm::vec2 edge = leaves(rect, seen_from);
    if (!area.shape) return edge;
    const glm::ivec2 cells = area.shape->cells;
    const glm::vec2 cell = rect.size / glm::vec2(cells), way = rect.centre() - edge;
    const float length = glm::length(way), step = std::min(cell.x, cell.y) / 2;
    if (length < 1e-3f || step <= 0) return edge;
    for (float gone = 0; gone <= length; gone += step) {
        const glm::vec2 at = edge + way * (gone / length);
        const glm::ivec2 on = glm::clamp(glm::ivec2((at - rect.at) / cell), glm::ivec2(0), cells - 1);
        if (area.shape->is_solid(on)) return at;
    }
    return edge;
}

glm::vec2 MapSigns::badge_at(const Rect& area) { return {area.end().x - 2, area.at.y + 2}; }

void MapSigns::swords(Pen& pen, const glm::vec2& at, const Colour& ground) {
    constexpr float RADIUS = 9.5f, R = 0.6f * RADIUS;
    pen.disc(at, BADGE_REACH, PLUM);
    pen.disc(at, RADIUS, ground);
    for (const float side : {-1.0f, 1.0f}) {
        const glm::vec2 tip = at + glm::vec2(R * side, -R), end = at + glm::vec2(-R * side, R);
        const glm::vec2 along = glm::normalize(tip - end), across(-along.y, along.x);
        const glm::vec2 guard = end + along * (0.62f * R);
        pen.line(guard, tip, CREAM, 2.2f);
        pen.line(end, guard, CREAM, 2.6f);
        pen.line(guard - across * 3.2f, guard + across * 3.2f, CREAM, 2.2f);
        pen.disc(end, 1.6f, CREAM);
    }
}

void MapSigns::padlock(Pen& pen, const Rect& area) {
    const float size = Numbers::hold_between(0.38f * std::min(area.size.x, area.size.y), 12.0f, 40.0f);
    const glm::vec2 middle = area.centre();
    const Rect body{{middle.x - size / 2, middle.y - 0.05f * size}, {size, 0.6f * size}};
    pen.rect(body, UNKNOWN_LINE);
    pen.arc({middle.x, body.at.y}, 0.28f * size, PI, 2 * PI, UNKNOWN_LINE, std::max(0.12f * size, 2.0f));
    pen.disc({middle.x, body.at.y + 0.45f * body.size.y}, std::max(0.08f * size, 1.5f), PLUM);
}

void MapSigns::arrowhead(Pen& pen, const glm::vec2& from, const glm::vec2& to) {
    constexpr float SHORT = 6, LENGTH = 10, SPREAD = 0.4f;
    if (glm::distance(from, to) < 1) return;
    const glm::vec2 along = glm::normalize(to - from), tip = to - along * SHORT;
    const auto corner = [&](float turn) {
        const float across = std::sin(turn), straight = std::cos(turn);
        return tip - LENGTH * glm::vec2(along.x * straight - along.y * across, along.x * across + along.y * straight);
    };
    pen.polygon({tip, corner(SPREAD), corner(-SPREAD)}, GOLD_OUTLINE);
}

void MapSigns::house(Pen& pen, const glm::vec2& at) {
    const Pen::Points roof = {at + glm::vec2(-9, -3), at + glm::vec2(9, -3), at + glm::vec2(0, -11)};
    pen.polygon(roof, PLUM);
    pen.polyline(roof, GOLD, 1.5f, true);
    const Rect body{at + glm::vec2(-7, -3), {14, 9}};
    pen.rect(body, GOLD);
    pen.frame(body, PLUM, 1.5f);
    pen.rect({at + glm::vec2(-2, 1), {4, 5}}, PLUM);
}

void MapSigns::bubble(Pen& pen, const Rect& box, const glm::vec2& points_at, float radius) {
    const float root = Numbers::hold_between(points_at.x, box.at.x + 8, box.end().x - 8), half = radius - 2;
    const float edge = points_at.y > box.at.y ? box.end().y - 2 : box.at.y + 2;
    pen.polygon({{root - half, edge}, {root + half, edge}, points_at}, PLUM);
    pen.box(box, TevUI::box(PLUM, GOLD, 2, radius));
}
