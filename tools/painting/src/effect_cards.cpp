/*
 * Paints sixteen small effect pictures in greys and joins them into one sheet, four to a row. Each
 * painter lays shapes on a Cutout from back to front: the soft ones work out light and alpha for
 * each point, while emblems lay one shape dark and a shrunken copy of it lighter.
 * paint_effect_cards gives each painter a fresh Cutout and copies the result to the square that
 * its place in the list decides. Points lie around the middle of a card, with y pointing up.
 */
#include "painting/effect_cards.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "painting/emblems.h"

using namespace Shape2D;

namespace {

constexpr int ACROSS = 4, SIDE = 128;

// From black over the card's own colour to white.
Colour grey(float light, float alpha = 1) {
    // The clamp lets painters add highlights freely: the brightest spot of the ball comes to about
    // 1.07 and ends as plain white.
    light = std::clamp(light, 0.0f, 1.0f);
    return {light, light, light, alpha};
}

constexpr float OWN = 0.5f, DARK = 0.2f;

// A smooth step from 0 at from to 1 at to. If from is the larger one, the value falls as at grows:
// soft(0.42, 0.02, 0.22) has a share of -0.2 / -0.4 and gives 0.5. The two must differ, since
// their difference is the divisor.
float soft(float from, float to, float at) {
    const float share = std::clamp((at - from) / (to - from), 0.0f, 1.0f);
    return share * share * (3 - 2 * share);
}

using Paint = std::function<void(Cutout&)>;
// A Shape is negative inside, so this one covers the whole card and leaves the outline to the
// alpha of what is laid on it.
const Shape EVERYWHERE = [](const glm::vec2&) { return -1.0f; };

// A dark edge, its own colour, and a light that falls on it from above: read on any ground.
Paint emblem(const Shape& shape, float light = 0.62f, float edge = 0.09f) {
    // Captured by value, because the painter is called after emblem has returned.
    return [=](Cutout& on) {
        on.lay(shape, grey(DARK));
        const Shape inner = grown(shape, -edge);
        on.lay(inner, [light](const glm::vec2& at) { return grey(light + 0.16f * at.y); });
    };
}

void ball(Cutout& on) {
    on.lay(EVERYWHERE, [](const glm::vec2& at) {
        const float away = glm::length(at), lit = glm::length(at - glm::vec2(-0.28f, 0.34f));
        return grey(OWN + 0.5f * soft(0.42f, 0.02f, lit) + 0.12f * (1 - away), soft(0.98f, 0.78f, away));
    });
}

void bubble(Cutout& on) {
    on.lay(EVERYWHERE, [](const glm::vec2& at) {
        const float away = glm::length(at), rim = soft(0.6f, 0.9f, away);
        return grey(OWN + 0.3f * rim, (0.2f + 0.75f * rim) * soft(0.98f, 0.93f, away));
    });
    on.lay(stroke({-0.62f, 0.14f}, {-0.56f, 0.56f}, {-0.14f, 0.64f}, 0.06f, 0.17f), grey(1, 0.9f));
    on.lay(oval({0.44f, -0.46f}, {0.09f, 0.07f}, 0.8f), grey(1, 0.7f));
}

// A small cloud, light above and in its own shade below.
void puff(Cutout& on) {
    const Shape cloud = both(both(oval({0, -0.1f}, {0.62f, 0.58f}), oval({-0.42f, 0.16f}, {0.42f, 0.42f})),
                             both(oval({0.36f, 0.24f}, {0.46f, 0.46f}), oval({0.02f, 0.44f}, {0.42f, 0.4f})));
    on.lay(EVERYWHERE, [&](const glm::vec2& at) {
        const float away = cloud(at), lumps = std::min({glm::length(at - glm::vec2(-0.36f, 0.3f)),
                                                        glm::length(at - glm::vec2(0.4f, 0.38f)),
                                                        glm::length(at - glm::vec2(0.02f, -0.02f))});
        return grey(0.42f + 0.16f * at.y + 0.2f * soft(0.5f, 0.05f, lumps), soft(0.06f, -0.12f, away));
    });
}

void glow(Cutout& on) {
    on.lay(EVERYWHERE, [](const glm::vec2& at) {
        // Without the floor of 0 the squares would bring the glow back in the corners: 1.2 from
        // the middle, left would be -0.2 and the alpha 0.136.
        const float left = std::max(1 - glm::length(at), 0.0f);
        return grey(OWN + 0.35f * left * left, left * left * (3 - 2 * left));
    });
}

void spark(Cutout& on) {
    on.lay(EVERYWHERE, [](const glm::vec2& at) {
        const glm::vec2 off = glm::abs(at);
        // Roots bend the outline inwards to four points: it reaches 1 along the axes but only
        // 0.25, 0.25 on the diagonal.
        const float ray = std::sqrt(off.x) + std::sqrt(off.y), heart = glm::length(at);
        return grey(OWN + 0.5f * soft(0.5f, 0.1f, heart),
                    std::max(soft(1, 0.72f, ray), 0.8f * soft(0.4f, 0.1f, heart)));
    });
}

void flame(Cutout& on) {
    const Shape shape = Emblems::flame();
    on.lay(EVERYWHERE, [&](const glm::vec2& at) {
        const float inside = -shape(at), heart = glm::length((at - glm::vec2(0, -0.38f)) * glm::vec2(1.35f, 0.9f));
        return grey(OWN + 0.5f * soft(0.56f, 0.1f, heart), soft(-0.03f, 0.07f, inside));
    });
}

void drop(Cutout& on) {
    emblem(Emblems::drop(), 0.56f)(on);
    on.lay(stroke({-0.3f, -0.3f}, {-0.3f, -0.02f}, {-0.12f, 0.2f}, 0.14f, 0.07f), grey(1));
}

void chip(Cutout& on) {
    const Shape stone =
        polygon({{-0.66f, -0.3f}, {-0.42f, 0.48f}, {0.22f, 0.72f}, {0.7f, 0.18f}, {0.44f, -0.56f}, {-0.2f, -0.7f}});
    on.lay(stone, grey(DARK));
    const Shape inner = grown(stone, -0.08f);
    on.lay(inner, grey(0.46f));
    // The facets reach past the stone, and the overlap with inner trims them so that the dark edge
    // stays whole.
    on.lay(overlap(inner, polygon({{-0.5f, 0.6f}, {0.3f, 0.8f}, {0.8f, 0.2f}, {0.06f, 0.12f}})), grey(0.74f));
    on.lay(overlap(inner, polygon({{0.06f, 0.12f}, {0.8f, 0.2f}, {0.5f, -0.7f}, {-0.1f, -0.8f}})), grey(0.36f));
}

void leaf(Cutout& on) {
    emblem(Emblems::leaf(), 0.55f, 0.07f)(on);
    on.lay(stroke({0, -0.55f}, {0.03f, 0}, {0, 0.55f}, 0.07f, 0.03f), grey(0.3f));
}

void heart(Cutout& on) {
    emblem(Emblems::heart())(on);
    on.lay(oval({-0.4f, 0.4f}, {0.15f, 0.1f}, 0.6f), grey(1));
}

void shield(Cutout& on) {
    const Shape whole = Emblems::shield();
    emblem(whole, 0.78f)(on);
    // at.x is negative, and so inside, on the left half. Shrinking by 0.19 against the emblem's
    // edge of 0.09 leaves a light rim about 0.1 wide.
    on.lay(overlap(grown(whole, -0.19f), [](const glm::vec2& at) { return at.x; }), grey(0.5f));
    on.lay(overlap(grown(whole, -0.19f), [](const glm::vec2& at) { return -at.x; }), grey(0.4f));
}

}  // namespace

Picture paint_effect_cards() {
    // The array has sixteen places. With fewer entries the rest would be empty functions, and
    // calling one throws.
    const Paint cards[ACROSS * ACROSS] = {ball,
                                          bubble,
                                          puff,
                                          glow,  // soft ones
                                          spark,
                                          flame,
                                          emblem(Emblems::flake(), 0.88f, 0.045f),
                                          drop,  // what natures throw
                                          chip,
                                          leaf,
                                          heart,
                                          emblem(Emblems::cross(), 0.8f),  // and what helps
                                          emblem(Emblems::curl(), 0.8f, 0.035f),
                                          emblem(Emblems::bolt(), 0.7f),
                                          shield,
                                          emblem(Emblems::hook(), 0.74f, 0.07f)};
    Picture sheet(ACROSS * SIDE, ACROSS * SIDE);
    for (int i = 0; i < ACROSS * ACROSS; ++i) {
        Cutout on({0, 0}, {2.12f, 2.12f}, SIDE);  // clear of its neighbours
        cards[i](on);
        const Picture card = on.finish();
        // Division and remainder come before the product: card 6, the flake, has column 2 and row
        // 1, so its corner is at 256, 128.
        for (int y = 0; y < SIDE; ++y)
            for (int x = 0; x < SIDE; ++x)
                sheet.set_colour(i % ACROSS * SIDE + x, i / ACROSS * SIDE + y, card.colour(x, y));
    }
    return sheet;
}
