// The small drawings on the map, and where roads meet the ground.
#pragma once

#include "screens/map/world_map.h"
#include "ui/pen.h"

namespace MapSigns {

inline constexpr float BADGE_REACH = 11;  // of the crossed swords, with their rim

// The first ground on the way from the area's edge to its middle, as seen from there.
glm::vec2 shore(const MapArea& area, const Rect& rect, const glm::vec2& seen_from);

glm::vec2 badge_at(const Rect& area);  // in its upper right corner
void swords(Pen& pen, const glm::vec2& at, const Colour& ground);
void padlock(Pen& pen, const Rect& area);
void arrowhead(Pen& pen, const glm::vec2& from, const glm::vec2& to);
void house(Pen& pen, const glm::vec2& at);
void bubble(Pen& pen, const Rect& box, const glm::vec2& points_at, float radius);

}  // namespace MapSigns
