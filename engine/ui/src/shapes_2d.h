// Triangles for flat shapes with smooth edges, in pixels of the device.
#pragma once

#include <array>
#include <vector>

#include "sketch.h"
#include "ui/box_style.h"

namespace Shapes2D {

void quad(Sketch& sketch, const glm::vec2& from, const glm::vec2& to, const std::array<Colour, 4>& colours);
// `colours`: one, or one for each point.
void stroke(Sketch& sketch, const std::vector<glm::vec2>& points, const std::vector<Colour>& colours, float width,
            bool closed);
void polygon(Sketch& sketch, const std::vector<glm::vec2>& points, const std::vector<Colour>& colours);

void round_box(Sketch& sketch, const glm::vec2& from, const glm::vec2& to, const BoxStyle::Corners& radius,
               const Sides& border, const Colour& colour, Sketch::Kind kind);
void box(Sketch& sketch, const glm::vec2& from, const glm::vec2& to, const BoxStyle& style, float scale);

}  // namespace Shapes2D
