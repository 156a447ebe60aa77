// The hand that paints all signs: figures with a dark edge, lit from the top left, on a disc with a ring.
#pragma once

#include "painting/cutout.h"

// Places run from −1 to 1 across and up.
class SignBrush {
public:
    static constexpr int SIDE = 256, MARK_SIDE = 128;
    inline static const Colour INK = hex("2a2135"), WHITE = hex("fffdf4");

    // A disc in a ring of its kind's colour.
    static Picture disc(const Colour& ring, const Colour& ground, const std::function<void(SignBrush&)>& paint);
    // What rides on a sign, or stands alone.
    static Picture clear(const std::function<void(SignBrush&)>& paint, int side = MARK_SIDE,
                         const glm::vec2& size = {2, 2});

    // What is painted within it stands elsewhere, turned to the left and scaled.
    void placed(const glm::vec2& at, float scale, float turn, const std::function<void()>& paint);

    void figure(const Shape& shape, const Colour& colour, float edge = 0.06f);  // with its edge
    void part(const Shape& shape, const Colour& colour);                        // rounded like one, without an edge
    void flat(const Shape& shape, const Colour& colour);
    void glow(const glm::vec2& at, float radius, const Colour& colour);
    void sparkle(const glm::vec2& at, float size, const Colour& colour = WHITE);
    // With a glint, looking somewhere.
    void eye(const glm::vec2& at, float radius, const glm::vec2& looks = {0, 0}, const Colour& white = WHITE);

private:
    explicit SignBrush(Cutout& on) : _on(on) {}
    Shape _moved(const Shape& shape) const;

    Cutout& _on;
    glm::vec2 _at{0};
    float _scale = 1, _turn = 0;
};

// A line that winds inward.
Shape coil(const glm::vec2& centre, float radius, float turns, float width);
