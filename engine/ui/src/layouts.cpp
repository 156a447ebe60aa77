#include "ui/layouts.h"

#include <algorithm>

#include "shared_room.h"

// --- Panel ---

Panel::Panel(const BoxStyle& box) {
    if (box != BoxStyle()) set_box(box);
}

void Panel::set_margins(const Sides& margins) {
    if (margins == _margins) return;
    _margins = margins;
    remeasure();
}

Sides Panel::room_around() const { return Control::room_around() + _margins; }

float Panel::measure_width() const {
    float widest = 0;
    for (const Control* const control : inside())
        if (is_arranged(*control)) widest = std::max(widest, control->least_width());
    return widest;
}

float Panel::measure_height(float width) const {
    float highest = 0;
    for (const Control* const control : inside())
        if (is_arranged(*control)) highest = std::max(highest, control->least_height(width_within(*control, width)));
    return highest;
}

void Panel::arrange(const Rect& room) {
    for (Control* const control : inside()) {
        if (has_own_place(*control))
            place_by_edges(*control);
        else
            place(*control, room);
    }
}

// --- Row ---

Row::Row(float gap) : _gap(gap) {}

void Row::set_gap(float gap) {
    _gap = gap;
    remeasure();
}

void Row::set_packed(Align where) {
    _packed = where;
    remeasure();
}

float Row::measure_width() const {
    float width = -_gap;
    for (const Control* const control : inside())
        if (control->visible()) width += control->least_width() + _gap;
    return std::max(width, 0.0f);
}

std::vector<float> Row::_widths(float width) const {
    SharedRoom shares;
    for (const Control* const control : inside())
        if (control->visible()) shares.add(control->least_width(), stretch_of(*control));
    return shares.divide(width, _gap);
}

float Row::measure_height(float width) const {
    const std::vector<float> widths = _widths(width);
    float highest = 0;
    std::size_t i = 0;
    for (const Control* const control : inside())
        if (control->visible()) highest = std::max(highest, control->least_height(width_within(*control, widths[i++])));
    return highest;
}

void Row::arrange(const Rect& room) {
    const std::vector<float> widths = _widths(room.size.x);
    float x = room.at.x + SharedRoom::start(widths, room.size.x, _gap, _packed);
    std::size_t i = 0;
    for (Control* const control : inside()) {
        if (!control->visible()) continue;
        place(*control, {{x, room.at.y}, {widths[i], room.size.y}});
        x += widths[i++] + _gap;
    }
}

// --- Column ---

Column::Column(float gap) : _gap(gap) {}

void Column::set_gap(float gap) {
    _gap = gap;
    remeasure();
}

void Column::set_packed(Align where) {
    _packed = where;
    remeasure();
}

float Column::measure_width() const {
    float widest = 0;
    for (const Control* const control : inside())
        if (control->visible()) widest = std::max(widest, control->least_width());
    return widest;
}

float Column::measure_height(float width) const {
    float height = -_gap;
    for (const Control* const control : inside())
        if (control->visible()) height += control->least_height(width_within(*control, width)) + _gap;
    return std::max(height, 0.0f);
}

void Column::arrange(const Rect& room) {
    SharedRoom shares;
    for (const Control* const control : inside())
        if (control->visible())
            shares.add(control->least_height(width_within(*control, room.size.x)), stretch_of(*control));
    const std::vector<float> heights = shares.divide(room.size.y, _gap);
    float y = room.at.y + SharedRoom::start(heights, room.size.y, _gap, _packed);
    std::size_t i = 0;
    for (Control* const control : inside()) {
        if (!control->visible()) continue;
        place(*control, {{room.at.x, y}, {room.size.x, heights[i]}});
        y += heights[i++] + _gap;
    }
}

// --- Grid ---

Grid::Grid(int columns, const glm::vec2& gaps) : _columns(std::max(columns, 1)), _gaps(gaps) {}

void Grid::set_columns(int columns) {
    _columns = std::max(columns, 1);
    remeasure();
}

std::vector<float> Grid::_widths(float width) const {
    const auto count = static_cast<std::size_t>(_columns);
    std::vector<float> least(count), stretch(count);
    std::size_t i = 0;
    for (const Control* const control : inside()) {
        if (!control->visible()) continue;
        const std::size_t column = i++ % count;
        least[column] = std::max(least[column], control->least_width());
        stretch[column] = std::max(stretch[column], stretch_of(*control));
    }
    SharedRoom shares;
    for (std::size_t column = 0; column < std::min(count, i); ++column) shares.add(least[column], stretch[column]);
    return shares.divide(width, _gaps.x);
}

std::vector<float> Grid::_heights(const std::vector<float>& widths) const {
    std::vector<float> heights;
    std::size_t i = 0;
    for (const Control* const control : inside()) {
        if (!control->visible()) continue;
        const std::size_t column = i++ % widths.size();
        if (column == 0) heights.push_back(0);
        heights.back() = std::max(heights.back(), control->least_height(width_within(*control, widths[column])));
    }
    return heights;
}

float Grid::measure_width() const { return SharedRoom::sum(_widths(0), _gaps.x); }
float Grid::measure_height(float width) const { return SharedRoom::sum(_heights(_widths(width)), _gaps.y); }

void Grid::arrange(const Rect& room) {
    const std::vector<float> widths = _widths(room.size.x), heights = _heights(widths);
    glm::vec2 at = room.at;
    std::size_t i = 0;
    for (Control* const control : inside()) {
        if (!control->visible()) continue;
        const std::size_t column = i % widths.size(), row = i / widths.size();
        if (column == 0) {
            at.x = room.at.x;
            if (row > 0) at.y += heights[row - 1] + _gaps.y;
        }
        place(*control, {at, {widths[column], heights[row]}});
        at.x += widths[column] + _gaps.x;
        ++i;
    }
}

// --- Centre and proportions ---

void Centre::arrange(const Rect& room) {
    for (Control* const control : inside()) {
        const float width = control->least_width();
        const glm::vec2 size(width, control->least_height(width));
        place_exactly(*control, {room.at + (room.size - size) * 0.5f, size});
    }
}
