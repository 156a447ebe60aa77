// How the map lies under the window: zoomed and moved.
#pragma once

#include "screens/map/world_map.h"

struct MapView {
    static constexpr glm::vec2 DESIGN_SIZE{844, 390};
    static constexpr float ZOOM_OUT_MAX = 0.4f, ZOOM_IN_MAX = 4;  // times the first view's zoom

    float fit = 1;  // the first view's zoom
    float zoom = 1;
    glm::vec2 pan{0};

    glm::vec2 to_screen(const glm::vec2& point) const { return point * zoom + pan; }
    Rect to_screen(const Rect& box) const { return {to_screen(box.at), box.size * zoom}; }
    glm::vec2 to_screen(const WorldMap& map, const WorldMap::Spot& spot) const;

    void zoom_about(float wanted, const glm::vec2& focus);  // what lies there stays there

    // All that lies together, with the player in the middle, and the player's own land in view.
    static MapView home(const WorldMap& map, const glm::vec2& window, int player_area = -1);
};
