#include "screens/map/map_view.h"

#include <algorithm>
#include <cmath>

#include "core/lists.h"
#include "core/numbers.h"

namespace {

constexpr float OUTLIER_FACTOR = 3;            // times as lonely as others: the first view does without it
constexpr float FIT_MARGIN = 36, CHROME = 50;  // the latter at the top and the bottom, for the buttons
constexpr float YOURS_BLOCK_PX = 61;           // below one's own land, for its name
constexpr float NAME_WIDTH = 92, RING_ROOM = 4;

const Rect& box_of(const WorldMap& map, int area) { return *map.areas[static_cast<std::size_t>(area)].box; }

Rect together(const Rect& a, const Rect& b) {
    const glm::vec2 at = glm::min(a.at, b.at);
    return {at, glm::max(a.end(), b.end()) - at};
}

std::vector<int> main_areas(const WorldMap& map) {
    std::vector<int> all;
    for (int i = 0; i < static_cast<int>(map.areas.size()); ++i)
        if (map.areas[static_cast<std::size_t>(i)].box) all.push_back(i);
    if (all.size() < 3) return all;
    std::vector<float> apart;
    for (const int area : all) {
        float nearest = 1e9f;
        for (const int other : all)
            if (other != area)
                nearest = std::min(nearest, glm::distance(box_of(map, area).centre(), box_of(map, other).centre()));
        apart.push_back(nearest);
    }
    std::vector<float> sorted = apart;
    std::sort(sorted.begin(), sorted.end());
    std::vector<int> near;
    for (std::size_t i = 0; i < all.size(); ++i)
        if (apart[i] <= OUTLIER_FACTOR * sorted[sorted.size() / 2]) near.push_back(all[i]);
    return near;
}

// By how much it must move to lie within; its upper left corner goes before the rest.
glm::vec2 way_into(const Rect& room, const Rect& box) {
    const auto along = [](float low, float high, float from, float to) {
        return from < low ? low - from : to > high ? std::max(high - to, low - from) : 0;
    };
    return {along(room.at.x, room.end().x, box.at.x, box.end().x),
            along(room.at.y, room.end().y, box.at.y, box.end().y)};
}

}  // namespace

glm::vec2 MapView::to_screen(const WorldMap& map, const WorldMap::Spot& spot) const {
    const Rect box = to_screen(box_of(map, spot.area));
    return box.at + box.size * spot.share;
}

void MapView::zoom_about(float wanted, const glm::vec2& focus) {
    const float next = Numbers::hold_between(wanted, fit * ZOOM_OUT_MAX, fit * ZOOM_IN_MAX);
    pan = focus - (focus - pan) * (next / zoom);
    zoom = next;
}

MapView MapView::home(const WorldMap& map, const glm::vec2& window, int player_area) {
    const glm::vec2 size = std::min(window.x, window.y) < 1 ? DESIGN_SIZE : window;
    const int land = map.own_land();
    std::vector<int> shown = main_areas(map);
    if (land >= 0) {
        add_once(shown, land);
        if (player_area >= 0) add_once(shown, player_area);  // else one of them would push the other out
    }
    if (shown.empty()) return {};

    const glm::vec2 usable = glm::max(size - 2 * FIT_MARGIN - glm::vec2(0, 2 * CHROME), 1.0f);
    const auto fit_of = [&usable](const Rect& bounds) {
        const glm::vec2 zooms = usable / glm::max(bounds.size, 1.0f);
        return std::min(zooms.x, zooms.y);
    };
    Rect bounds = box_of(map, shown.front());
    for (const int area : shown) bounds = together(bounds, box_of(map, area));
    MapView view;
    view.fit = fit_of(bounds);
    if (land >= 0) {
        const float unit = 1 / std::max(view.fit, 1e-4f);  // a pixel on the map, for the name
        const Rect box = box_of(map, land);
        const float wider = std::max(NAME_WIDTH * unit - box.size.x, 0.0f);
        bounds =
            together(bounds, {box.at - glm::vec2(wider / 2, 0), box.size + glm::vec2(wider, YOURS_BLOCK_PX * unit)});
        view.fit = fit_of(bounds);
    }
    view.zoom = view.fit;
    const auto centre_on = [&](const glm::vec2& point) { view.pan = size / 2.0f - point * view.zoom; };
    centre_on(player_area >= 0 ? box_of(map, player_area).centre() : bounds.centre());
    if (land < 0) return view;

    const Rect safe = Rect{{0, 0}, size}.without({FIT_MARGIN, CHROME + FIT_MARGIN / 2});
    const auto bring_land_in = [&] {
        const Rect box = view.to_screen(box_of(map, land));
        const float half = std::max(box.size.x, NAME_WIDTH) / 2;
        view.pan += way_into(
            safe, {{box.centre().x - half, box.at.y - RING_ROOM}, {2 * half, box.size.y + RING_ROOM + YOURS_BLOCK_PX}});
    };
    bring_land_in();
    if (player_area >= 0 && !safe.holds(view.to_screen(box_of(map, player_area)).centre())) {
        centre_on(bounds.centre());
        bring_land_in();
    }
    return view;
}
