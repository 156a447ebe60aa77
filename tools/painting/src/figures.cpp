/*
 * Draws five figures on a SignBrush that the caller provides: a narwhal, a tower, a bush, a
 * crystal and a book. Each function works from back to front, first the large figures, then parts
 * and flat details on top of them, so the order of the calls decides what hides what. Nothing is
 * kept between calls; the tower and the crystal take their colour from the caller.
 */
#include "figures.h"

#include <cmath>

using namespace Shape2D;

// It looks to the right, with its horn up.
void Figures::narwhal(SignBrush& on) {
    const Colour skin = hex("6fb4ea"), belly = hex("e6f6ff");
    // The horn comes before the body, which then covers its root.
    on.figure(polygon({{0.2f, 0.2f}, {0.42f, 0.12f}, {0.8f, 0.86f}}), hex("ffe9a8"), 0.07f);
    for (const float at : {0.3f, 0.52f, 0.72f}) {
        // Rings at three shares of the way from the middle of the horn's root to its tip. Their
        // half width shrinks with the horn, from 0.063 at the first to about 0.025 at the last.
        const glm::vec2 middle = glm::mix(glm::vec2(0.31f, 0.16f), glm::vec2(0.8f, 0.86f), at);
        on.flat(stroke(middle - glm::vec2(0.09f, 0) * (1 - at), middle, middle + glm::vec2(0.09f, -0.07f) * (1 - at),
                       0.035f, 0.035f),
                hex("c08a3a"));
    }
    const Shape tail =
        both(stroke({-0.4f, -0.12f}, {-0.72f, -0.12f}, {-0.78f, 0.24f}, 0.42f, 0.13f),
             both(oval({-0.92f, 0.34f}, {0.2f, 0.1f}, -0.55f), oval({-0.6f, 0.38f}, {0.2f, 0.1f}, 0.45f)));
    const Shape body = both(oval({-0.04f, -0.12f}, {0.58f, 0.42f}), tail);
    on.figure(body, skin, 0.07f);
    // The overlap with a slightly smaller body keeps the belly from spilling over the outline.
    on.part(overlap(oval({0.1f, -0.46f}, {0.56f, 0.32f}), grown(body, -0.01f)), belly);
    on.part(oval({-0.1f, -0.4f}, {0.2f, 0.09f}, 0.7f), hex("4a8fd0"));
    on.eye({0.24f, -0.04f}, 0.085f, {0.4f, 0.2f});
    on.flat(oval({0.14f, -0.2f}, {0.08f, 0.05f}), hex("ff9ab0").with_alpha(0.8f));
    on.flat(stroke({0.3f, -0.22f}, {0.36f, -0.28f}, {0.44f, -0.21f}, 0.04f, 0.04f), SignBrush::INK);
}

void Figures::tower(SignBrush& on, const Colour& stone, bool broad) {
    const float half = broad ? 0.44f : 0.32f, top = broad ? 0.2f : 0.26f;
    const Shape wall = polygon({{-half, top}, {half, top}, {half + 0.08f, -0.72f}, {-half - 0.08f, -0.72f}}, 0.02f);
    Shape crown =
        polygon({{-half - 0.12f, top}, {half + 0.12f, top}, {half + 0.12f, top + 0.2f}, {-half - 0.12f, top + 0.2f}});
    // The crown is divided into five equal steps: three battlements with two gaps between them.
    // For the narrow tower a step is 0.88 / 5 = 0.176, so they begin at -0.44, -0.088 and 0.264,
    // and the last ends flush at 0.44. They start within the band below, which joins them into one
    // outline.
    const float step = (half + 0.12f) * 2 / 5;
    for (int i = 0; i < 3; ++i) {
        const float left = -half - 0.12f + step * 2 * static_cast<float>(i);
        crown = both(
            crown,
            polygon({{left, top + 0.1f}, {left + step, top + 0.1f}, {left + step, top + 0.42f}, {left, top + 0.42f}}));
    }
    on.figure(wall, stone, 0.07f);
    on.figure(crown, stone, 0.07f);
    const Colour joint = stone.mixed(SignBrush::INK, 0.45f);
    // These places do not depend on broad. They reach 0.3 to each side and so fit the narrow wall,
    // which is 0.32 wide to each side at its top.
    const glm::vec2 joints[] = {{-0.2f, 0.02f}, {0.14f, -0.1f}, {-0.22f, -0.5f}, {0.22f, -0.42f}};
    for (const glm::vec2& at : joints)
        on.flat(stroke(at - glm::vec2(0.08f, 0), at, at + glm::vec2(0.08f, 0), 0.045f, 0.045f), joint);
    on.flat(both(oval({0, -0.42f}, {0.13f, 0.16f}),
                 polygon({{-0.13f, -0.42f}, {0.13f, -0.42f}, {0.13f, -0.72f}, {-0.13f, -0.72f}})),
            SignBrush::INK);
}

void Figures::bush(SignBrush& on) {
    const Colour leaf = hex("63b04e");
    const glm::vec2 clumps[] = {{-0.5f, -0.2f}, {0.5f, -0.22f}, {-0.3f, 0.22f}, {0.32f, 0.2f}, {0, 0.38f}, {0, -0.3f}};
    Shape all = oval({0, -0.05f}, {0.55f, 0.45f});
    // All clumps join into one shape, so that the edge runs around the whole bush and not around
    // each clump.
    for (const glm::vec2& at : clumps) all = both(all, oval(at, {0.34f, 0.32f}));
    on.figure(all, leaf.mixed(SignBrush::INK, 0.2f), 0.07f);
    // Each clump is 0.04 smaller than its part of the dark shape below, which leaves shade around
    // it.
    for (const glm::vec2& at : clumps) on.part(oval(at, {0.3f, 0.28f}), leaf);
    const glm::vec2 leaves[] = {{-0.46f, -0.14f}, {-0.22f, 0.3f}, {0.2f, 0.42f},
                                {0.46f, 0.1f},    {0.52f, -0.3f}, {-0.1f, -0.42f}};
    // Each leaf is turned 0.9 further than the last, so no two lie the same way.
    for (int i = 0; const glm::vec2& at : leaves)
        on.flat(oval(at, {0.09f, 0.045f}, 0.5f + static_cast<float>(i++) * 0.9f), hex("b4e67c"));
}

void Figures::crystal(SignBrush& on, const Colour& colour) {
    on.figure(polygon({{-0.52f, 0.05f}, {-0.36f, 0.34f}, {-0.12f, -0.6f}, {-0.3f, -0.62f}}, 0.02f),
              colour.mixed(SignBrush::INK, 0.2f), 0.08f);
    on.figure(polygon({{0.52f, -0.05f}, {0.4f, 0.26f}, {0.12f, -0.6f}, {0.34f, -0.62f}}, 0.02f),
              colour.mixed(SignBrush::INK, 0.25f), 0.08f);
    // The large crystal comes last and hides the inner feet of the two beside it.
    on.figure(polygon({{-0.28f, 0.4f}, {0, 0.86f}, {0.28f, 0.4f}, {0.22f, -0.68f}, {-0.22f, -0.68f}}, 0.02f), colour,
              0.08f);
    on.flat(polygon({{-0.2f, 0.38f}, {0, 0.72f}, {0.02f, 0.34f}, {-0.04f, -0.6f}, {-0.16f, -0.6f}}),
            SignBrush::WHITE.with_alpha(0.45f));
}

void Figures::book(SignBrush& on) {
    on.figure(polygon({{-0.88f, 0.52f}, {0.88f, 0.52f}, {0.88f, -0.62f}, {-0.88f, -0.62f}}, 0.05f), hex("8a4a2c"),
              0.06f);
    for (const float side : {-1.0f, 1.0f}) {
        const auto x = [side](float at) { return side * at; };
        std::vector<glm::vec2> page;
        // The page's outline runs along the upper edge away from the fold, then back along the
        // lower one, so the second loop has to count down. Both edges are arched by the same sine:
        // the upper one rises from 0.46 to 0.6 halfway, above the cover's edge at 0.52. On the
        // left side x mirrors the page, which also reverses the direction of its outline.
        for (int i = 0; i <= 12; ++i) {
            const float t = static_cast<float>(i) / 12;
            page.emplace_back(x(0.02f + 0.76f * t), 0.46f + 0.16f * std::sin(t * PI) - 0.04f * t);
        }
        for (int i = 12; i >= 0; --i) {
            const float t = static_cast<float>(i) / 12;
            page.emplace_back(x(0.02f + 0.76f * t), -0.54f + 0.16f * std::sin(t * PI) - 0.02f * t);
        }
        on.part(polygon(page, 0.01f), hex("fbf3df"));
        for (const float down : {0.24f, 0.06f, -0.12f})
            on.flat(stroke({x(0.16f), down + 0.06f}, {x(0.4f), down + 0.18f}, {x(0.64f), down + 0.05f}, 0.05f, 0.05f),
                    hex("c9a878"));
    }
    on.flat(stroke({0, 0.44f}, {0, 0}, {0, -0.56f}, 0.05f, 0.05f), hex("6b3520"));
    // The ribbon starts above the page's edge, and its middle corner at 0.22 cuts the notch into
    // its end.
    on.figure(polygon({{0.42f, 0.66f}, {0.6f, 0.66f}, {0.6f, 0.12f}, {0.51f, 0.22f}, {0.42f, 0.12f}}), hex("d4548c"),
              0.045f);
}
