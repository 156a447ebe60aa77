/*
 * Builds the outlines of simple emblems as Shapes that a painter can colour, grow or cut further.
 * Each one joins ovals, strokes and polygons, or computes the corners of a single polygon. They
 * are centred near 0, 0, stay within about one unit of it and have y pointing up, so they can be
 * exchanged for one another on a card. The functions share no state.
 */
#include "painting/emblems.h"

#include <cmath>

using namespace Shape2D;

Shape Emblems::flame() {
    // A round foot, and a tongue that licks to one side.
    const Shape body = both(oval({0, -0.32f}, {0.56f, 0.56f}),
                            polygon({{-0.55f, -0.2f}, {-0.38f, 0.25f}, {-0.02f, 0.9f}, {0.2f, 0.42f}, {0.55f, -0.2f}}));
    const Shape side = polygon({{0.1f, 0}, {0.46f, 0.42f}, {0.56f, -0.2f}}, 0.02f);
    // The oval bites into the upper left side, which makes the tongue lean to the right.
    return without(both(body, side), oval({-0.62f, 0.52f}, {0.3f, 0.5f}, 0.25f));
}

Shape Emblems::drop() {
    // The polygon starts just inside the circle, so no notch shows where they join: at y = -0.1
    // the circle is 0.53 wide to each side and the polygon 0.52.
    return both(oval({0, -0.28f}, {0.56f, 0.56f}),
                polygon({{-0.52f, -0.1f}, {-0.22f, 0.4f}, {0, 0.88f}, {0.22f, 0.4f}, {0.52f, -0.1f}}));
}

Shape Emblems::leaf() {
    // Two circles of radius 0.86, set 0.42 to each side, share a lens that is 0.44 wide to each
    // side and ends at about y = -0.7. The stalk reaches up to -0.5 and so is rooted in it.
    return both(overlap(oval({-0.42f, 0.05f}, {0.86f, 0.86f}), oval({0.42f, 0.05f}, {0.86f, 0.86f})),
                stroke({0, -0.9f}, {0.04f, -0.7f}, {0, -0.5f}, 0.09f, 0.12f));
}

Shape Emblems::heart() {
    return both(both(oval({-0.36f, 0.3f}, {0.42f, 0.42f}), oval({0.36f, 0.3f}, {0.42f, 0.42f})),
                polygon({{-0.72f, 0.08f}, {0, -0.82f}, {0.72f, 0.08f}, {0, 0.45f}}));
}

Shape Emblems::cross() {
    constexpr float IN = 0.25f, OUT = 0.72f;
    return both(polygon({{-IN, -OUT}, {IN, -OUT}, {IN, OUT}, {-IN, OUT}}, 0.08f),
                polygon({{-OUT, -IN}, {OUT, -IN}, {OUT, IN}, {-OUT, IN}}, 0.08f));
}

Shape Emblems::bolt() {
    return polygon({{0.18f, 0.88f}, {-0.5f, -0.08f}, {-0.08f, -0.08f}, {-0.22f, -0.88f}, {0.5f, 0.14f}, {0.08f, 0.14f}},
                   0.02f);
}

Shape Emblems::shield() {
    std::vector<glm::vec2> right, outline = {{0, 0.82f}};
    for (int i = 0; i <= 10; ++i) {
        const float t = static_cast<float>(i) / 10;
        // Mixing the mixes gives a quadratic curve from the shoulder to the tip, with 0.72, -0.42
        // as its control point. Halfway it is at 0.525, -0.265.
        right.push_back(glm::mix(glm::mix(glm::vec2(0.66f, 0.66f), glm::vec2(0.72f, -0.42f), t),
                                 glm::mix(glm::vec2(0.72f, -0.42f), glm::vec2(0, -0.88f), t), t));
    }
    outline.insert(outline.end(), right.begin(), right.end());
    // The left side is the right one mirrored and walked back upwards. It starts one after the
    // tip, which lies on the axis and would otherwise come twice.
    for (auto at = right.rbegin() + 1; at != right.rend(); ++at) outline.emplace_back(-at->x, at->y);
    return polygon(std::move(outline));
}

Shape Emblems::hook() {
    constexpr float OUT = 0.62f, IN = 0.26f, UP = 0.2f;
    std::vector<glm::vec2> outline;
    const auto bend = [&](float radius, float from, float to) {
        for (int i = 0; i <= 12; ++i) {
            const float angle = PI * glm::mix(from, to, static_cast<float>(i) / 12);
            outline.emplace_back(std::cos(angle) * radius, UP + std::sin(angle) * radius);
        }
    };
    // The outline is one closed walk: over the outer arc from left to right, down the right leg,
    // back over the inner arc, then around the arrowhead. The arcs must run in opposite
    // directions, or the outline would cross itself.
    bend(OUT, 1, 0);
    outline.insert(outline.end(), {{OUT, -0.72f}, {IN, -0.72f}});
    bend(IN, 0, 1);
    outline.insert(outline.end(), {{-IN, -0.18f}, {0.04f, -0.18f}, {-0.44f, -0.86f}, {-0.92f, -0.18f}, {-OUT, -0.18f}});
    return polygon(std::move(outline));
}

Shape Emblems::curl() {
    const auto line = [](const glm::vec2& from, const glm::vec2& bend, const glm::vec2& to, float wide, float wider) {
        return stroke(from, bend, to, wide, wider);
    };
    // Each stroke starts a little before the end of the last one and with the same width there, so
    // the bends show no gap or step.
    const Shape long_one = both(line({-0.84f, 0.08f}, {0.1f, 0.16f}, {0.42f, 0.12f}, 0.1f, 0.26f),
                                both(line({0.38f, 0.12f}, {0.86f, 0.16f}, {0.7f, 0.5f}, 0.26f, 0.24f),
                                     line({0.7f, 0.48f}, {0.46f, 0.84f}, {0.24f, 0.54f}, 0.24f, 0.12f)));
    const Shape short_one = both(line({-0.6f, -0.34f}, {0, -0.26f}, {0.24f, -0.32f}, 0.1f, 0.22f),
                                 line({0.2f, -0.32f}, {0.62f, -0.38f}, {0.42f, -0.72f}, 0.22f, 0.12f));
    return both(long_one, short_one);
}

Shape Emblems::flake() {
    Shape all = oval({0, 0}, {0.2f, 0.2f});
    for (int i = 0; i < 6; ++i) {
        const float angle = static_cast<float>(i) * PI / 3 + PI / 2;
        const glm::vec2 way(std::cos(angle), std::sin(angle)), side(-way.y, way.x);
        // Joins the stroke to all instead of returning it, so each call adds to the flake.
        const auto line = [&](const glm::vec2& from, const glm::vec2& to, float wide) {
            all = both(all, stroke(from, (from + to) / 2.0f, to, wide, wide * 0.8f));
        };
        line({0, 0}, way * 0.84f, 0.2f);
        for (const float aside : {-1.0f, 1.0f}) line(way * 0.48f, way * 0.72f + side * aside * 0.24f, 0.16f);
    }
    return all;
}

Shape Emblems::star(int points, float inner) {
    std::vector<glm::vec2> corners;
    // Corners alternate between the outer radius 0.92 and inner, beginning with a point at the
    // top. Five points make ten corners, 36 degrees apart.
    for (int i = 0; i < 2 * points; ++i) {
        const float angle = static_cast<float>(i) * PI / static_cast<float>(points) + PI / 2;
        corners.push_back(glm::vec2(std::cos(angle), std::sin(angle)) * (i % 2 ? inner : 0.92f));
    }
    return polygon(std::move(corners));
}

Shape Emblems::mountain() {
    return polygon({{-0.84f, -0.62f}, {-0.3f, 0.34f}, {-0.12f, 0.08f}, {0.18f, 0.72f}, {0.84f, -0.62f}}, 0.06f);
}
