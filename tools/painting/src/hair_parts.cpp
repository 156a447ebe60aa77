// Hair, seen from the front, with the face left open.
#include "painting/hair_parts.h"

#include <cmath>

#include "painting/canvas.h"
#include "painting/cutout.h"

using namespace Shape2D;

namespace {

// The head itself, as it is drawn here.
constexpr glm::vec2 HEAD{0.614f, 0.534f};

// What a style needs besides its outline. The seed fixes where the strands fall, so a style comes
// out alike on every run. With strands at 0 comb draws nothing, which suits styles that add rings
// or streaks of their own. Styles fill the fields by position, so their order matters.
struct Locks {
    Colour colour;
    std::uint64_t seed = 1;
    int strands = 22;
};

// Strands that fall from the crown.
void comb(Cutout& on, const Locks& locks, const glm::vec2& crown) {
    // Each strand takes its draws in a fixed order: angle, start, end, tone. One more draw, or two
    // swapped, would move the strands that follow.
    Random chance(locks.seed);
    for (int i = 0; i < locks.strands; ++i) {
        // The range runs from a little above level on the left, through straight down, to a little
        // above level on the right.
        const float angle = static_cast<float>(chance.real(-3.3, 0.16));
        const glm::vec2 way(std::cos(angle), std::sin(angle));
        const glm::vec2 from = crown + way * static_cast<float>(chance.real(0.05, 0.3));
        // The ends spread over an ellipse taller than it is wide, as hair falls further than it
        // spreads. Straight down with a draw of 1, a strand ends at 0.42 - 1.1 = -0.68.
        const glm::vec2 to = crown + way * glm::vec2(0.72f, 1.1f) * static_cast<float>(chance.real(0.7, 1.15));
        const bool light = chance.chance(0.45);
        const Colour tone = light ? warmer(lighter(locks.colour, 0.13f), 0.02f) : lighter(locks.colour, -0.1f);
        // The middle point is raised by 0.1 and pushed outwards by up to 0.1, so the strand bows
        // instead of running straight.
        on.shade(stroke(from, glm::mix(from, to, 0.5f) + glm::vec2(way.x * 0.1f, 0.1f), to, 0.035f, 0.008f),
                 tone.with_alpha(0.7f));
    }
}

// A cap of hair with a face cut out of it.
Shape cap(float over) { return oval({0, 0.015f}, HEAD + glm::vec2(over, over + 0.02f)); }
// The opening to take out of the hair: an arch that peaks at top, standing on a polygon that
// narrows to 0.92 of the width at low. For top 0.35 and width 0.48 the oval is centred at 0.09,
// and the polygon starts there at the same width, so the sides have no step. Hair that hangs lower
// than low would close again beneath the face, so long styles pass a lower value.
Shape face(float top, float width, float low = -0.75f) {
    return both(oval({0, top - 0.26f}, {width, 0.26f}),
                polygon({{-width, top - 0.26f}, {width, top - 0.26f}, {width * 0.92f, low}, {-width * 0.92f, low}}));
}
Shape above(float y) {
    // Shapes are negative inside, so this is the half-plane over y: with y at 0, a point at 0.2
    // gives -0.2. Overlapping hair with it trims whatever hangs lower.
    return [y](const glm::vec2& at) { return y - at.y; };
}

// Layers go on in order: flat colour, strands, dark rim, then more, so that bands and rings lie
// over the hair. The callback runs before this returns, so it may hold its caller's locals by
// reference. It may also be left empty.
FacePart paint_hair(const char* id, const glm::vec2& centre, const glm::vec2& size, const Shape& shape,
                    const Locks& locks, const std::function<void(Cutout&)>& more = {}) {
    Cutout on(centre, size, 320);
    on.lay(shape, locks.colour);
    comb(on, locks, {0.04f, 0.42f});
    // Taking the shape shrunk by 0.03 from itself leaves a narrow band just inside the outline,
    // which is darkened.
    on.shade(without(shape, grown(shape, -0.03f)), lighter(locks.colour, -0.14f).with_alpha(0.6f), 0.04f);
    if (more) more(on);
    return {"hairs", id, centre, size.x, on.finish()};
}

// Built during static initialisation, so add_hairs must not be called from the static initialisers
// of another source file. The cap peaks at 0.015 + 0.614 = 0.629 and the face at 0.35, which
// leaves the hair between them over the forehead.
const Shape fringe = without(cap(0.06f), face(0.35f, 0.48f));

// Rings all over, where they meet the hair.
void curl(Cutout& on, const Colour& tone, const glm::vec2& middle, const glm::vec2& reach, int count,
          std::uint64_t seed) {
    Random chance(seed);
    for (int i = 0; i < count; ++i) {
        // The share is drawn evenly along the radius, not over the area, so rings crowd towards
        // the middle. The floor of 0.2 keeps their centres off the middle itself.
        const auto angle = static_cast<float>(chance.real(0, 6.283)), share = static_cast<float>(chance.real(0.2, 1));
        const glm::vec2 at = middle + reach * share * glm::vec2(std::cos(angle), std::sin(angle));
        const Shape ring = oval(at, glm::vec2(0.075f));
        // The first part is a hollow ring 0.022 thick. The second oval sits up and to the left and
        // does not reach the ring's lower right, so an open curl is left instead of a closed
        // circle.
        on.shade(overlap(without(ring, grown(ring, -0.022f)), oval(at + glm::vec2(-0.03f, 0.04f), glm::vec2(0.085f))),
                 tone.with_alpha(0.8f));
    }
}

// Of three strands, from one place to another.
Shape plait(const glm::vec2& from, const glm::vec2& to, float from_width, float to_width, int knots) {
    // The oval at the start comes on top of the knots counted below, so 6 knots give 7 ovals, and
    // 0 knots still give a shape.
    Shape all = oval(from, glm::vec2(from_width));
    for (int i = 1; i <= knots; ++i) {
        // The last share is exactly 1, which puts the final oval on the far end. Going from 0.14
        // to 0.09 in 6 knots, the third has share 0.5 and radius 0.115. Knots further apart than
        // their radii together would leave gaps.
        const float share = static_cast<float>(i) / static_cast<float>(knots);
        all = both(all, oval(glm::mix(from, to, share), glm::vec2(glm::mix(from_width, to_width, share))));
    }
    return all;
}

void add_first(std::vector<FacePart>& all) {
    const auto hair = [&](const char* id, glm::vec2 centre, glm::vec2 size, const Shape& shape, const Locks& locks,
                          const std::function<void(Cutout&)>& more = {}) {
        all.push_back(paint_hair(id, centre, size, shape, locks, more));
    };
    {
        const Locks brown{hex("7a4a2c"), 3};
        // It reaches down to 0.45, well under the cap's peak at 0.629, so the two join without a
        // gap.
        const Shape knot = oval({0.01f, 0.66f}, {0.23f, 0.21f});
        hair("bun", {0, 0.25f}, {1.42f, 1.36f}, both(overlap(fringe, above(-0.2f)), knot), brown, [&](Cutout& on) {
            on.shade(stroke({-0.15f, 0.54f}, {0.01f, 0.47f}, {0.17f, 0.54f}, 0.06f, 0.06f), hex("e05a78"));
            // The inner oval is shifted right and down, so the ring is 0.04 thick at the left and
            // top but 0.02 at the right and bottom, like a highlight.
            on.shade(without(oval({0, 0.69f}, {0.14f, 0.12f}), oval({0.01f, 0.68f}, {0.11f, 0.09f})),
                     lighter(brown.colour, 0.14f));
        });
    }
    {
        std::vector<glm::vec2> spikes;
        // Fifteen points pass over the head from just below level on the right to just below level
        // on the left. Even ones are the hollows, close to the head, and odd ones the tips, so
        // both ends of the row are hollows.
        for (int i = 0; i <= 14; ++i) {
            const float angle = -0.25f + 3.64f * static_cast<float>(i) / 14;
            // The sine varies the tips between 1.34 and 1.5 of the head without a random draw.
            const float reach = i % 2 ? 1.42f + 0.08f * std::sin(static_cast<float>(i) * 2.1f) : 1.02f;
            // Tips are turned a further 0.08 radians than the hollows, so the spikes lean instead
            // of pointing straight out.
            spikes.push_back(glm::vec2(std::cos(angle + (i % 2 ? 0.08f : 0)), std::sin(angle + (i % 2 ? 0.08f : 0))) *
                             HEAD * reach);
        }
        Shape front = polygon({{-0.5f, 0.36f},
                               {-0.34f, 0.13f},
                               {-0.2f, 0.3f},
                               {-0.02f, 0.1f},
                               {0.14f, 0.3f},
                               {0.34f, 0.16f},
                               {0.5f, 0.36f},
                               {0, 0.5f}},
                              0.012f);
        // The front locks join last. Their tips reach down to 0.1, inside the face opening that
        // peaks at 0.38, and would be cut away if they were added before it.
        hair("spiky", {0, 0.22f}, {1.8f, 1.3f},
             both(overlap(without(both(polygon(spikes, 0.02f), cap(0.07f)), face(0.38f, 0.5f)), above(-0.16f)), front),
             {hex("3a4a86"), 7});
    }
    {
        const Shape fall =
            polygon({{-0.62f, 0.1f}, {-0.74f, -0.78f}, {-0.5f, -0.9f}, {-0.3f, -0.8f}, {-0.42f, 0.1f}}, 0.05f);
        // The opening runs to -1.1, past the lowest corner of the hair at -0.9, so the sides stay
        // apart all the way down. The oval, off to the left, lifts the hairline there from about
        // 0.29 to 0.35 and makes an uneven parting.
        const Shape parted = without(both(cap(0.07f), mirrored(fall)),
                                     both(face(0.3f, 0.46f, -1.1f), oval({-0.12f, 0.15f}, {0.34f, 0.2f})));
        hair("long", {0, -0.14f}, {1.66f, 1.72f}, parted, {hex("c8582c"), 5, 30});
    }
    {
        const Shape bob = both(cap(0.09f), mirrored(oval({0.56f, -0.22f}, {0.2f, 0.34f})));
        // A polygon takes the place of the arched face here, which gives a level fringe at 0.2.
        Shape straight = without(bob, polygon({{-0.45f, 0.2f}, {0.45f, 0.2f}, {0.42f, -0.9f}, {-0.42f, -0.9f}}, 0.04f));
        hair("bob", {0, 0.02f}, {1.6f, 1.3f}, straight, {hex("e8b84a"), 11, 26});
    }
    {
        Shape curls = overlap(fringe, above(0.0f));
        // Centres are about 0.16 to 0.18 apart and the radii go round 0.17, 0.19 and 0.21, so
        // neighbours overlap and the outline is bumpy but unbroken.
        for (int i = 0; i < 15; ++i) {
            const float angle = -0.45f + 4.04f * static_cast<float>(i) / 14;
            curls = both(curls, oval(glm::vec2(std::cos(angle) * 0.64f, 0.06f + std::sin(angle) * 0.56f),
                                     glm::vec2(0.17f + 0.02f * static_cast<float>(i % 3))));
        }
        // A second row crosses the forehead and hangs to about 0.23, below the fringe's own edge
        // at 0.35.
        for (int i = 0; i < 6; ++i)
            curls = both(curls, oval({-0.4f + 0.16f * static_cast<float>(i), 0.36f + 0.03f * static_cast<float>(i % 2)},
                                     glm::vec2(0.13f)));
        hair("curly", {0, 0.14f}, {1.74f, 1.5f}, curls, {hex("4a2c28"), 13, 0}, [](Cutout& on) {
            Random chance(4);
            for (int i = 0; i < 60; ++i) {
                // Unlike curl, this keeps to the arch over the head and leaves out the angles
                // below the face.
                const float angle = static_cast<float>(chance.real(-0.5, 3.64)),
                            reach = static_cast<float>(chance.real(0.5, 1.2));
                const glm::vec2 at(std::cos(angle) * 0.66f * reach, 0.08f + std::sin(angle) * 0.58f * reach);
                const Shape ring = oval(at, glm::vec2(0.07f));
                on.shade(
                    overlap(without(ring, grown(ring, -0.022f)), oval(at + glm::vec2(-0.03f, 0.04f), glm::vec2(0.08f))),
                    hex("7a4c40").with_alpha(0.8f));
            }
        });
    }
    {
        const Locks black{hex("2f2a3a"), 17, 24};
        Shape tails = polygon({{0, 0}}, 0);
        tails = oval({0.66f, -0.18f}, {0.1f, 0.1f});
        // Starts at 1 because the top knot is already there. Each further one is 0.15 lower,
        // slightly further out and narrower: the last is at (0.728, -0.78) with half-width 0.073.
        for (int i = 1; i < 5; ++i)
            tails = both(tails, oval({0.68f + 0.012f * static_cast<float>(i), -0.18f - 0.15f * static_cast<float>(i)},
                                     {0.105f - 0.008f * static_cast<float>(i), 0.1f}));
        // The triangle peaks at 0.42, over the face's 0.2, and opens a middle parting.
        const Shape middle =
            without(cap(0.06f), both(face(0.2f, 0.46f), polygon({{-0.3f, 0.1f}, {0, 0.42f}, {0.3f, 0.1f}}, 0.03f)));
        // The tails join after the trim at -0.22, which would otherwise cut them off.
        hair("braids", {0, -0.12f}, {1.72f, 1.6f}, both(overlap(middle, above(-0.22f)), mirrored(tails)), black,
             [&](Cutout& on) {
                 on.shade(mirrored(oval({0.725f, -0.745f}, {0.09f, 0.035f})), hex("f0b429"));
                 for (int i = 1; i < 5; ++i) {
                     // Halfway between knots: the first crease is at -0.25, between knots at -0.18
                     // and -0.33. Change the spacing here together with that of the tails.
                     const float y = -0.1f - 0.15f * static_cast<float>(i);
                     on.shade(mirrored(stroke({0.58f, y}, {0.67f, y - 0.05f}, {0.8f, y + 0.01f}, 0.02f, 0.02f)),
                              hex("554c6c"));
                 }
             });
    }
    {
        // The two strokes join after the face is cut, so the longer one can sweep across the
        // forehead down to 0.16.
        const Shape swept = both(overlap(without(cap(0.05f), face(0.38f, 0.5f)), above(-0.1f)),
                                 both(stroke({-0.42f, 0.34f}, {0.1f, 0.62f}, {0.5f, 0.16f}, 0.16f, 0.1f),
                                      stroke({-0.08f, 0.5f}, {0.12f, 0.72f}, {0.3f, 0.7f}, 0.26f, 0.06f)));
        hair("swept", {0, 0.2f}, {1.42f, 1.16f}, swept, {hex("a86a34"), 19});
    }
    {
        // The inner corners at 0.42 lie inside the face opening, so the cut below, not this
        // polygon, decides the inner edge.
        const Shape mane = both(
            cap(0.08f),
            mirrored(polygon({{0.42f, 0.2f}, {0.68f, 0.1f}, {0.78f, -0.6f}, {0.6f, -0.86f}, {0.42f, -0.62f}}, 0.06f)));
        hair("silver", {0, -0.12f}, {1.74f, 1.64f}, without(mane, face(0.36f, 0.47f, -1)), {hex("d0d4e4"), 23, 30});
    }
}

void add_short(std::vector<FacePart>& all) {
    {
        const Locks black{hex("3a3032"), 31, 30};
        // Its top edge at 0.17 makes the fringe level, and the trim at -0.1 ends the sides level
        // too.
        const Shape straight = polygon({{-0.56f, 0.17f}, {0.56f, 0.17f}, {0.5f, -0.9f}, {-0.5f, -0.9f}}, 0.03f);
        all.push_back(
            paint_hair("bowl", {0, 0.2f}, {1.56f, 1.1f}, overlap(without(cap(0.09f), straight), above(-0.1f)), black));
    }
    all.push_back(paint_hair("cropped", {0, 0.24f}, {1.4f, 0.9f},
                             overlap(without(cap(0.03f), face(0.42f, 0.53f)), above(0)), {hex("6a4430"), 37, 34}));
    {
        const Locks sand{hex("d9a95c"), 41, 26};
        Shape tousled = overlap(without(cap(0.1f), face(0.4f, 0.5f)), above(-0.14f));
        Random chance(5);
        for (int i = 0; i < 13; ++i) {  // tufts every way, and some into the face
            // Tufts are about 0.29 apart and shift by at most 0.1, so two neighbours can draw
            // closer but cannot change places.
            const float angle = -0.2f + 3.5f * static_cast<float>(i) / 12 + static_cast<float>(chance.real(-0.1, 0.1));
            const glm::vec2 way(std::cos(angle), std::sin(angle));
            // Roots start at 0.9 of the head, under the cap, so that tufts grow out of it. The
            // offsets to the right grow towards the tip and make them lean one way.
            tousled = both(tousled, stroke(way * HEAD * 0.9f, way * HEAD * 1.16f + glm::vec2(0.05f, 0),
                                           way * HEAD * 1.3f + glm::vec2(0.12f, 0.02f), 0.2f, 0.02f));
        }
        // The first element names its type so that the type of the list can be deduced; the others
        // can then be bare braces.
        for (const glm::vec2& tip : {glm::vec2(-0.36f, 0.12f), {-0.14f, 0.2f}, {0.1f, 0.14f}, {0.32f, 0.2f}})
            tousled = both(tousled, stroke({tip.x + 0.08f, 0.46f}, {tip.x + 0.1f, 0.3f}, tip, 0.22f, 0.02f));
        all.push_back(paint_hair("tousled", {0, 0.2f}, {1.86f, 1.3f}, tousled, sand));
    }
    {
        const Locks teal{hex("2fae98"), 43, 0};
        const Shape sides = overlap(without(cap(0.015f), face(0.42f, 0.53f)), above(0.04f));
        Shape crest = stroke({0, 0.3f}, {0, 0.5f}, {0, 0.86f}, 0.3f, 0.12f);
        // Five spikes fan out from close roots. The middle tip is at (0, 1.02) and the outer ones
        // at (±0.26, 0.92).
        for (int i = -2; i <= 2; ++i)
            crest = both(crest, stroke({0.05f * static_cast<float>(i), 0.4f}, {0.08f * static_cast<float>(i), 0.66f},
                                       {0.13f * static_cast<float>(i), 1.02f - 0.05f * std::abs(static_cast<float>(i))},
                                       0.18f, 0.02f));
        all.push_back(paint_hair("crest", {0, 0.46f}, {1.4f, 1.3f}, both(sides, crest), teal, [&](Cutout& on) {
            // Growing the crest by 0.02 before taking it away keeps this tone off its edge.
            on.shade(without(sides, grown(crest, 0.02f)), hex("3c4a52").with_alpha(0.85f));  // shorn
            // Odd streaks are lighter and even ones darker. For negative i the remainder is -1,
            // which still counts as true, so both sides match.
            for (int i = -3; i <= 3; ++i)
                on.shade(stroke({0.03f * static_cast<float>(i), 0.34f}, {0.06f * static_cast<float>(i), 0.6f},
                                {0.1f * static_cast<float>(i), 0.96f}, 0.03f, 0.01f),
                         lighter(teal.colour, i % 2 ? 0.14f : -0.1f).with_alpha(0.8f));
        }));
    }
}

void add_tied(std::vector<FacePart>& all) {
    // The base for the four styles below, trimmed before the tails and knots join so that these
    // can hang lower.
    const Shape tied = overlap(fringe, above(-0.14f));
    {
        const Locks auburn{hex("a8452e"), 47, 24};
        // The second stroke starts just inside the end of the first and at the same width, which
        // hides the join.
        const Shape tail = both(stroke({0.2f, 0.6f}, {0.86f, 0.92f}, {0.86f, 0.2f}, 0.2f, 0.26f),
                                stroke({0.86f, 0.24f}, {0.9f, -0.2f}, {0.74f, -0.6f}, 0.26f, 0.03f));
        // The frame's centre is moved right by 0.12 because the tail hangs on that side alone.
        all.push_back(paint_hair("ponytail", {0.12f, 0.08f}, {1.86f, 1.5f}, both(tied, tail), auburn, [](Cutout& on) {
            on.shade(stroke({0.36f, 0.76f}, {0.42f, 0.66f}, {0.42f, 0.56f}, 0.07f, 0.07f), hex("58c0c8"));
        }));
    }
    {
        const Locks rose{hex("f090b0"), 53, 22};
        const Shape bunches = mirrored(both(oval({0.8f, 0.2f}, {0.19f, 0.26f}), oval({0.84f, -0.08f}, {0.13f, 0.22f})));
        all.push_back(paint_hair("bunches", {0, 0.16f}, {2.1f, 1.2f}, both(tied, bunches), rose, [](Cutout& on) {
            on.shade(mirrored(oval({0.64f, 0.3f}, {0.045f, 0.08f})), hex("fff2c8"));
        }));
    }
    {
        const Locks violet{hex("8a62c8"), 59, 24};
        const Shape knots = mirrored(oval({0.42f, 0.62f}, {0.2f, 0.19f}));
        all.push_back(paint_hair("knots", {0, 0.26f}, {1.5f, 1.3f}, both(tied, knots), violet, [&](Cutout& on) {
            on.shade(mirrored(without(oval({0.43f, 0.64f}, {0.12f, 0.11f}), oval({0.44f, 0.63f}, {0.09f, 0.08f}))),
                     lighter(violet.colour, 0.16f));
            on.shade(mirrored(stroke({0.25f, 0.5f}, {0.36f, 0.43f}, {0.5f, 0.44f}, 0.045f, 0.045f)), hex("f0b429"));
        }));
    }
    {
        const Locks copper{hex("d9772e"), 61, 26};
        // The outline, the band and the creases are all placed from these two points, so they move
        // together.
        const glm::vec2 from(0.62f, -0.12f), to(0.5f, -0.95f);
        all.push_back(paint_hair("plait", {0, -0.16f}, {1.56f, 1.76f}, both(tied, plait(from, to, 0.14f, 0.09f, 6)),
                                 copper, [&](Cutout& on) {
                                     on.shade(oval(glm::mix(from, to, 0.93f), {0.1f, 0.035f}), hex("6fb65a"));
                                     for (int i = 0; i < 6; ++i) {
                                         // Dividing by 6.4 instead of 6 puts the last crease at
                                         // 0.86 of the way, clear of the band at 0.93.
                                         const glm::vec2 at = glm::mix(from, to, (static_cast<float>(i) + 0.5f) / 6.4f);
                                         on.shade(stroke(at + glm::vec2(-0.12f, 0.03f), at - glm::vec2(0, 0.04f),
                                                         at + glm::vec2(0.12f, 0.04f), 0.02f, 0.02f),
                                                  lighter(copper.colour, -0.16f));
                                     }
                                 }));
    }
}

void add_loose(std::vector<FacePart>& all) {
    {
        const Locks white{hex("f0ece4"), 67, 30};
        const Shape parting =
            polygon({{0, 0.48f}, {0.44f, 0.04f}, {0.4f, -0.95f}, {-0.4f, -0.95f}, {-0.44f, 0.04f}}, 0.03f);
        const Shape sides =
            mirrored(polygon({{0.4f, 0.2f}, {0.68f, 0.1f}, {0.7f, -0.34f}, {0.6f, -0.5f}, {0.42f, -0.44f}}, 0.05f));
        // The parting is taken from cap and sides together, so it also shapes the inner edge of
        // the sides.
        all.push_back(
            paint_hair("curtain", {0, 0.04f}, {1.6f, 1.3f}, without(both(cap(0.07f), sides), parting), white));
    }
    {
        const Locks chestnut{hex("6e3c28"), 71, 34};
        Shape waves = cap(0.08f);
        // The bulges step in and out by about 0.1 for a wavy edge, and are close enough in height
        // to overlap.
        for (const glm::vec2& at : {glm::vec2(0.58f, 0.02f), {0.68f, -0.24f}, {0.6f, -0.48f}, {0.7f, -0.74f}})
            waves = both(waves, mirrored(oval(at, {0.18f, 0.2f})));
        all.push_back(paint_hair("waves", {0, -0.12f}, {1.86f, 1.7f},
                                 without(waves, both(face(0.32f, 0.46f, -1.2f), oval({0.14f, 0.17f}, {0.32f, 0.18f}))),
                                 chestnut));
    }
    {
        const Locks raven{hex("3a2a30"), 73, 0};
        // The lambda is the reverse of above: negative under -0.36, so taking it away gives the
        // cloud a flat bottom.
        const Shape cloud = without(oval({0, 0.2f}, {0.92f, 0.78f}),
                                    both(face(0.3f, 0.48f), [](const glm::vec2& at) { return at.y + 0.36f; }));
        all.push_back(paint_hair("cloud", {0, 0.28f}, {2, 1.5f}, cloud, raven,
                                 [](Cutout& on) { curl(on, hex("6a4a50"), {0, 0.24f}, {0.86f, 0.74f}, 130, 6); }));
    }
    {
        const Locks gold{hex("f2c858"), 79, 0};
        Shape ringlets = both(cap(0.1f), oval({0, 0.3f}, {0.66f, 0.34f}));
        for (int i = 0; i < 5; ++i) {
            const auto down = static_cast<float>(i);
            // Rolls are 0.17 apart and 0.26 tall, so they overlap, while every other one sits 0.05
            // further out.
            ringlets =
                both(ringlets,
                     mirrored(oval({0.62f + 0.05f * static_cast<float>(i % 2), 0.06f - 0.17f * down}, {0.17f, 0.13f})));
        }
        all.push_back(paint_hair(
            "ringlets", {0, -0.02f}, {1.8f, 1.5f}, without(ringlets, face(0.3f, 0.46f, -1.1f)), gold,
            [&](Cutout& on) { curl(on, lighter(gold.colour, -0.22f), {0, 0.05f}, {0.86f, 0.76f}, 120, 8); }));
    }
}

}  // namespace

// Appends twenty parts in a fixed order and leaves what is already in the list. Reordering the
// calls changes the position of each style.
void add_hairs(std::vector<FacePart>& all) {
    add_first(all);
    add_short(all);
    add_tied(all);
    add_loose(all);
}
