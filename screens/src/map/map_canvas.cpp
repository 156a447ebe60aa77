#include "screens/map/map_canvas.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"
#include "core/lists.h"
#include "core/numbers.h"
#include "map_signs.h"
#include "screens/map/map_labels.h"

using namespace TevUI;

namespace {

constexpr float LABEL_LINE_H = 15, LABEL_MAX_W = 84;
constexpr glm::vec2 LABEL_PAD{4, 1};
constexpr float PILL_LINE_H = 14, PILL_H = 22, PILL_MAX_W = 110, PILL_PAD = 20;
constexpr float RING_OUTSET = 4, RING_WIDTH = 4, CHOSEN_RING = 6;
constexpr float BUBBLE_REACH = 16, MIN_TAP = 44, SLOP = 4;
constexpr Colour FIGHTS = rgb(0xff3b3b);
constexpr const char *LOCKED = "Locked realm", *YOUR_LAND = "(yours)", *HERE = "You are here",
                     *HOUSE = "Your house is here", *WARNING = "Players can hurt each other here.";

TextStyle letters(float size, const Colour& colour = PANEL_TEXT) { return label_settings(pixel_font(), size, colour); }

const TextStyle& name_letters() {
    static const TextStyle style = [] {
        TextStyle made = letters(13);
        made.outline = 4;
        made.outline_colour = PLUM;
        return made;
    }();
    return style;
}

struct Pill {
    std::vector<std::string> lines = MapLabels::label_lines(WARNING, letters(12), PILL_MAX_W);
    glm::vec2 size{0, PILL_H + PILL_LINE_H* static_cast<float>(lines.size() - 1)};
    Pill() {
        for (const std::string& line : lines) size.x = std::max(size.x, letters(12).width(line) + PILL_PAD);
    }
};
const Pill& pill() {
    static const Pill made;
    return made;
}

Colour ring_colour(const MapArea& area) {
    if (area.is_fogged) return UNKNOWN_LINE;
    if (area.hurts) return FIGHTS;
    if (area.is_land) return area.is_yours ? PINK : TAB_INACTIVE;
    return area.type == "home" ? PINK : area.type == "shared" ? LEAF_DEEP : area.type == "mini_game" ? CINNABAR : GOLD;
}

// Within the window, as far as it is wide enough.
float held(float at, float size, float room) {
    return Numbers::hold_between(at, 4.0f, std::max(4.0f, room - size - 4));
}

// As high as both.
void reach_over(Rect& box, const Rect& bubble) {
    if (bubble.empty()) return;
    const float top = std::min(box.at.y, bubble.at.y), foot = std::max(box.end().y, bubble.end().y);
    box = {{box.at.x, top}, {box.size.x, foot - top}};
}

}  // namespace

MapCanvas::MapCanvas() : Control("MapCanvas") { set_pointer(Pointer::STOPS); }

void MapCanvas::show(WorldMap map, const Value& player_info) {
    _map = std::move(map);
    _player = _map.find_player(player_info);
    _names.clear();
    for (const MapArea& area : _map.areas) {
        Name name{MapLabels::label_lines(area.is_fogged ? LOCKED : area.name, letters(13), LABEL_MAX_W)};
        if (area.is_yours) name.lines.emplace_back(YOUR_LAND);
        for (const std::string& line : name.lines) name.width = std::max(name.width, letters(13).width(line));
        _names.push_back(std::move(name));
    }
    recentre();
}

void MapCanvas::recentre() {
    _view = MapView::home(_map, size(), _player ? _player->area : -1);
    redraw();
}

// --- Names ---

// Those nearest to the player go first; three are always there.
std::vector<MapCanvas::Label> MapCanvas::_labels() const {
    std::vector<std::size_t> areas;  // those with a place
    std::vector<MapLabels::Wish> wishes;
    for (std::size_t i = 0; i < _map.areas.size(); ++i) {
        const MapArea& area = _map.areas[i];
        if (!area.box) continue;
        const Name& name = _names[i];
        MapLabels::Wish wish;
        wish.name_width = name.width + 2 * LABEL_PAD.x;
        wish.size = {wish.name_width, LABEL_LINE_H * static_cast<float>(name.lines.size()) + 2 * LABEL_PAD.y};
        if (static_cast<int>(i) == _selected && area.hurts)
            wish.size = {std::max(wish.size.x, pill().size.x), wish.size.y + MapLabels::LABEL_GAP + pill().size.y};
        const Rect rect = _rect_of(area);
        wish.box = rect.grown(RING_OUTSET);
        if (area.hurts) {
            const Rect badge = Rect{MapSigns::badge_at(rect), {0, 0}}.grown(MapSigns::BADGE_REACH);
            const glm::vec2 at = glm::min(wish.box.at, badge.at);
            wish.box = {at, glm::max(wish.box.end(), badge.end()) - at};
        }
        // Its name stands beyond what is said there: beside it, it would name the next island.
        if (_player && _player->area == static_cast<int>(i)) reach_over(wish.box, _bubble_rect());
        if (_map.house && _map.house->area == static_cast<int>(i)) reach_over(wish.box, _house_bubble_rect());
        areas.push_back(i);
        wishes.push_back(wish);
    }

    std::vector<std::size_t> order;
    const auto place_of = [&areas](int area) {
        const auto found = std::find(areas.begin(), areas.end(), static_cast<std::size_t>(area));
        return static_cast<std::size_t>(found - areas.begin());
    };
    for (const int always : {_selected, _player ? _player->area : -1, _map.own_land()})
        if (always >= 0) add_once(order, place_of(always));
    const std::size_t must = order.size();
    if (_player) {
        const glm::vec2 here = _area(_player->area).box->centre();
        const auto away = [&](std::size_t one) {
            const glm::vec2 way = _map.areas[areas[one]].box->centre() - here;
            return way.x * way.x + way.y * way.y;
        };
        for (std::size_t one = 0; one < areas.size(); ++one) add_once(order, one);
        std::sort(order.begin() + static_cast<std::ptrdiff_t>(must), order.end(),
                  [&](std::size_t a, std::size_t b) { return std::pair(away(a), a) < std::pair(away(b), b); });
    }

    std::vector<Label> labels;
    const std::vector<Rect> places = MapLabels::place_labels(wishes, order, must, bubbles());
    for (std::size_t one = 0; one < places.size(); ++one)
        if (!places[one].empty())
            labels.push_back(
                {areas[one], places[one], static_cast<int>(areas[one]) == _selected && _map.areas[areas[one]].hurts});
    return labels;
}

std::vector<Rect> MapCanvas::names() const {
    std::vector<Rect> names;
    for (const Label& label : _labels()) names.push_back(label.rect);
    return names;
}

std::vector<Rect> MapCanvas::bubbles() const { return {_bubble_rect(), _house_bubble_rect()}; }

Rect MapCanvas::_bubble_rect() const {
    if (!_player || !_says_here) return {};
    const glm::vec2 at = _view.to_screen(_map, *_player), box(letters(15).width(HERE) + 24, 26);
    return {{held(at.x - box.x / 2, box.x, size().x), std::max(at.y - box.y - 14, 4.0f)}, box};
}

Rect MapCanvas::_house_bubble_rect() const {
    if (!_map.house || !_area(_map.house->area).box || !_says_house) return {};
    const glm::vec2 at = _view.to_screen(_map, *_map.house), box(letters(13).width(HOUSE) + 20, 22);
    return {{held(at.x - box.x / 2, box.x, size().x), std::min(at.y + 18, std::max(4.0f, size().y - box.y - 4))}, box};
}

// --- Drawing ---

void MapCanvas::paint(Pen& pen) {
    if (_map.areas.empty()) return;
    const Rect window{{0, 0}, pen.size()};
    for (const MapRoad& road : _map.roads) _paint_road(pen, road);
    for (std::size_t i = 0; i < _map.areas.size(); ++i)
        if (_map.areas[i].box && _rect_of(_map.areas[i]).grown(MapSigns::BADGE_REACH).meets(window))
            _paint_area(pen, _map.areas[i], static_cast<int>(i) == _selected);

    std::vector<Label> labels = _labels();
    std::erase_if(labels, [&window](const Label& label) { return !label.rect.meets(window); });
    for (const Label& label : labels) {  // all tiles first: none covers a letter
        const Name& name = _names[label.area];
        const float width = name.width + 2 * LABEL_PAD.x;
        const glm::vec2 at(label.rect.centre().x - width / 2, label.rect.at.y);
        pen.box({at, {width, LABEL_LINE_H * static_cast<float>(name.lines.size()) + 2 * LABEL_PAD.y}},
                TevUI::box(PLUM.with_alpha(0.94f), {}, 0, 6));
    }
    for (const Label& label : labels) _paint_label(pen, label);
    _paint_house(pen);
    _paint_player(pen);
}

void MapCanvas::_paint_road(Pen& pen, const MapRoad& road) const {
    constexpr float WIDTH = 3;
    const MapArea &from_area = _area(road.from), &to_area = _area(road.to);
    const Rect from_rect = _rect_of(from_area), to_rect = _rect_of(to_area);
    if (road.leads_home) {
        const glm::vec2 corner(from_rect.at.x, from_rect.end().y);
        return pen.dashes(corner, corner + glm::vec2(-22, 16), PINK, WIDTH, 5);
    }
    const glm::vec2 from = MapSigns::shore(from_area, from_rect, to_rect.centre());
    const glm::vec2 to = MapSigns::shore(to_area, to_rect, from_rect.centre());
    if (road.is_private)
        pen.dashes(from, to, PINK, WIDTH, 6);
    else
        pen.line(from, to, GOLD_OUTLINE, WIDTH);
    if (road.is_one_way) MapSigns::arrowhead(pen, from, to);
    if (!road.is_gated) return;
    pen.disc((from + to) / 2.0f, 4, CARD_BG);
    pen.circle((from + to) / 2.0f, 4, GOLD_OUTLINE, 1.5f);
}

void MapCanvas::_paint_area(Pen& pen, const MapArea& area, bool is_selected) const {
    const Rect rect = _rect_of(area);
    const Colour fill = PLUM.with_alpha(0.55f), ring = ring_colour(area);
    const float width = (is_selected ? CHOSEN_RING : RING_WIDTH) + (area.hurts ? 1 : 0);
    const glm::vec2 cell = area.shape ? rect.size / glm::vec2(area.shape->cells) : glm::vec2(0);
    if (area.ground) {
        pen.picture(area.ground, rect);
    } else if (area.shape) {
        for (const Rect& run : area.shape->runs) pen.rect({rect.at + run.at * cell, run.size * cell}, fill);
    } else {
        pen.rect(rect, fill);
    }

    if (area.shape) {
        for (const MapShape::Edge& edge : area.shape->edges) {
            const glm::vec2 from = rect.at + edge.from * cell, to = rect.at + edge.to * cell;
            pen.rect(Rect{from, to - from}.grown(width / 2), ring);  // they run along the rows and columns
        }
    } else if (area.is_fogged && !area.ground) {
        const glm::vec2 corners[] = {rect.at, {rect.end().x, rect.at.y}, rect.end(), {rect.at.x, rect.end().y}};
        for (std::size_t i = 0; i < 4; ++i) pen.dashes(corners[i], corners[(i + 1) % 4], ring, width, 6);
        MapSigns::padlock(pen, rect);
    } else {
        pen.frame(rect.grown(width / 2), ring, width);
    }
    if (area.hurts) MapSigns::swords(pen, MapSigns::badge_at(rect), FIGHTS);
}

void MapCanvas::_paint_label(Pen& pen, const Label& label) const {
    const auto write = [&pen](const std::vector<std::string>& lines, const glm::vec2& first, float step,
                              const TextStyle& style) {
        glm::vec2 at = first;
        for (const std::string& line : lines) {
            pen.text({at.x - style.width(line) / 2, at.y}, line, style);
            at.y += step;
        }
    };
    const TextStyle& style = name_letters();
    const float middle = label.rect.centre().x;
    write(_names[label.area].lines, {middle, label.rect.at.y + LABEL_PAD.y + style.face().ascent(style.size)},
          LABEL_LINE_H, style);
    if (!label.warns) return;
    const Rect box{{middle - pill().size.x / 2, label.rect.end().y - pill().size.y}, pill().size};
    pen.box(box, TevUI::box(PLUM, FIGHTS, 2, 9));
    write(pill().lines, {middle, box.at.y + 15.5f}, PILL_LINE_H, letters(12));
}

void MapCanvas::_paint_house(Pen& pen) const {
    if (!_map.house || !_area(_map.house->area).box) return;
    const glm::vec2 at = _view.to_screen(_map, *_map.house);
    MapSigns::house(pen, at);
    const Rect box = _house_bubble_rect();
    if (box.empty()) return;
    MapSigns::bubble(pen, box, at + glm::vec2(0, 7), 8);
    pen.text(box.at + glm::vec2(10, 16), HOUSE, letters(13, GOLD_LABEL));
}

void MapCanvas::_paint_player(Pen& pen) const {
    if (!_player) return;
    const glm::vec2 at = _view.to_screen(_map, *_player);
    pen.disc(at, 7, PINK);
    pen.circle(at, 7, CARD_BG, 2);
    const Rect box = _bubble_rect();
    if (box.empty()) return;
    MapSigns::bubble(pen, box, at, 9);
    pen.text(box.at + glm::vec2(12, 19), HERE, letters(15, GOLD_LABEL));
}

// --- Fingers, the mouse and its wheel ---

void MapCanvas::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    constexpr float WHEEL_STEP = 1.12f;
    constexpr int MOUSE = -1;
    if (event.echo || event.is_key()) return;
    event.take();
    const int finger = event.is_touch() ? event.finger : MOUSE;
    if (event.type == WHEEL) {
        _view.zoom_about(_view.zoom * std::pow(WHEEL_STEP, event.by.y), event.local);
        redraw();
    } else if (event.presses()) {
        _press(finger, event.local);
    } else if (event.type == TOUCH_MOVE || event.type == POINTER_MOVE) {
        _move(finger, event.local);
    } else if (event.is_touch() || event.button == PointerButton::LEFT) {
        _let_go(finger, event.type != TOUCH_CANCEL);
    }
}

std::vector<MapCanvas::Finger>::iterator MapCanvas::_find(int finger) {
    return std::find_if(_fingers.begin(), _fingers.end(), [finger](const Finger& one) { return one.id == finger; });
}

void MapCanvas::_press(int finger, const glm::vec2& at) {
    std::erase_if(_fingers, [finger](const Finger& one) { return one.id == finger; });
    _fingers.push_back({finger, at});
    _is_drag = _is_tap = _fingers.size() == 1;
    _span = 0;
    _from = at;
    _pan_from = _view.pan;
}

// A finger that is left over from a pinch moves nothing.
void MapCanvas::_move(int finger, const glm::vec2& at) {
    const auto moved = _find(finger);
    if (moved == _fingers.end()) return;
    moved->at = at;
    if (_fingers.size() > 1) {
        const glm::vec2 first = _fingers[0].at, second = _fingers[1].at;
        const float span = glm::distance(first, second);
        if (span < 1) return;
        if (_span > 1) _view.zoom_about(_view.zoom * span / _span, (first + second) / 2.0f);
        _span = span;
    } else {
        if (!_is_drag || (_is_tap && glm::distance(at, _from) < SLOP)) return;
        _is_tap = false;
        _view.pan = _pan_from + at - _from;
    }
    redraw();
}

void MapCanvas::_let_go(int finger, bool may_tap) {
    const auto held_one = _find(finger);
    if (held_one == _fingers.end()) return;
    const glm::vec2 at = held_one->at;
    _fingers.erase(held_one);
    _span = 0;
    if (_is_tap && may_tap) _tap(at);
    _is_tap = false;
}

void MapCanvas::_tap(const glm::vec2& at) {
    const auto is_meant = [&at](const glm::vec2& sign, const Rect& bubble) {
        return glm::distance(at, sign) <= BUBBLE_REACH || bubble.holds(at);
    };
    if (_player && is_meant(_view.to_screen(_map, *_player), _bubble_rect())) {
        _says_here = !_says_here;
    } else if (_map.house && _area(_map.house->area).box &&
               is_meant(_view.to_screen(_map, *_map.house), _house_bubble_rect())) {
        _says_house = !_says_house;
    } else {
        const auto chosen = std::find_if(_map.areas.begin(), _map.areas.end(), [&](const MapArea& area) {
            if (!area.box) return false;
            const Rect rect = _rect_of(area);
            const glm::vec2 size = glm::max(rect.size, MIN_TAP);
            return Rect{rect.centre() - size / 2.0f, size}.holds(at);
        });
        if (chosen == _map.areas.end()) return;
        _selected = static_cast<int>(chosen - _map.areas.begin());
    }
    redraw();
}
