// A clear picture on which shapes are laid over each other, like cut paper.
#pragma once

#include <functional>
#include <vector>

#include "core/colour.h"
#include "scene/picture.h"
#include "scene/space.h"

// Below 0 within the shape; elsewhere about how far away it is. Places have y up.
using Shape = std::function<float(const glm::vec2&)>;

namespace Shape2D {

Shape oval(const glm::vec2& centre, const glm::vec2& radii, float turn = 0);
// A brush mark along a bend, from one width to another; both ends are round.
Shape stroke(const glm::vec2& from, const glm::vec2& bend, const glm::vec2& to, float from_width, float to_width);
Shape polygon(std::vector<glm::vec2> corners, float round = 0);

Shape both(Shape a, Shape b);     // where either is
Shape overlap(Shape a, Shape b);  // where both are
Shape without(Shape a, Shape b);
Shape grown(Shape a, float by);
Shape mirrored(Shape a);  // the same again on the other side of x = 0

}  // namespace Shape2D

class Cutout {
public:
    // So many units of the places along the whole picture, around a point.
    Cutout(const glm::vec2& centre, const glm::vec2& size, int pixels_across);

    void lay(const Shape& shape, const Colour& colour);
    void lay(const Shape& shape, const std::function<Colour(const glm::vec2&)>& paint);
    // On what is there already, and nowhere else.
    void shade(const Shape& shape, const Colour& colour, float softness = 0);
    void clear(const Shape& shape);

    Picture finish() const;

private:
    static constexpr int FINE = 4;  // painted so much finer, along each side
    glm::vec2 _place(int x, int y) const;

    glm::vec2 _centre, _size;
    int _width, _height;
    std::vector<Colour> _dots;
};
