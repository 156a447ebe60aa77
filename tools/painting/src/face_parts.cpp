#include "painting/face_parts.h"

#include <cmath>

#include "painting/canvas.h"
#include "painting/cutout.h"

using namespace Shape2D;

namespace {

const Colour INK = hex("33233f"), WHITE = hex("fffdf8"), SHADE = hex("b56f55");

// --- Eyes: large and dark, since they are looked at from far away ---

constexpr glm::vec2 EYES{0, 0.03f};
constexpr float EYES_WIDTH = 0.9f, EYES_HEIGHT = 0.56f, APART = 0.245f;

struct Gaze {
    const char* id;
    glm::vec2 radii;
    Colour iris;
    float lid = -1;  // share of the eye that it covers; below 0: none
    float lid_turn = 0;
    float brow = 0.215f;  // over the eye
    float brow_turn = 0;
};

void paint_eye(Cutout& on, const Gaze& gaze, float side) {
    const glm::vec2 middle = EYES + glm::vec2(side * APART, 0);
    const Shape whole = oval(middle, gaze.radii);
    const Shape open = gaze.lid < 0 ? whole
                                    : overlap(
                                          whole,
                                          [=, &gaze](const glm::vec2& at) {
                                              const float top = middle.y + gaze.radii.y * (1 - 2 * gaze.lid);
                                              return at.y - top - (at.x - middle.x) * side * gaze.lid_turn;
                                          });
    on.lay(open, INK);
    const Shape iris = overlap(open, oval(middle - glm::vec2(0, gaze.radii.y * 0.42f), gaze.radii * 0.74f));
    on.lay(iris, [&](const glm::vec2& at) {
        return INK.mixed(gaze.iris, std::clamp((middle.y - at.y) / gaze.radii.y * 1.1f + 0.15f, 0.0f, 1.0f));
    });
    on.lay(overlap(open, oval(middle + gaze.radii * glm::vec2(-0.3f, 0.38f), gaze.radii * 0.36f)), WHITE);
    on.lay(overlap(open, oval(middle + gaze.radii * glm::vec2(0.38f, -0.42f), gaze.radii * 0.17f)),
           WHITE.with_alpha(0.85f));
    if (gaze.lid >= 0) {
        const float top = middle.y + gaze.radii.y * (1 - 2 * gaze.lid), wide = gaze.radii.x * 1.12f;
        const glm::vec2 slope(0, gaze.lid_turn * side * wide);
        on.lay(stroke(glm::vec2(middle.x - wide, top) - slope, {middle.x, top + 0.03f},
                      glm::vec2(middle.x + wide, top) + slope, 0.035f, 0.035f),
               INK);
    }
    const glm::vec2 brow = middle + glm::vec2(side * 0.01f, gaze.brow);
    const glm::vec2 lean(0.085f, gaze.brow_turn * side * 0.085f);
    on.lay(stroke(brow - lean, brow + glm::vec2(0, 0.035f), brow + lean, 0.03f, 0.03f), INK.with_alpha(0.75f));
}

FacePart eyes(const Gaze& gaze, const std::function<void(Cutout&)>& more = {}) {
    Cutout on(EYES, {EYES_WIDTH, EYES_HEIGHT}, 256);
    for (const float side : {-1.0f, 1.0f}) paint_eye(on, gaze, side);
    if (more) more(on);
    return {"eyes", gaze.id, EYES, EYES_WIDTH, on.finish()};
}

void add_eyes(std::vector<FacePart>& all) {
    const glm::vec2 round(0.108f, 0.145f);
    all.push_back(eyes({"round", round, hex("8a5a3c")}));
    all.push_back(eyes({"gentle", {0.11f, 0.135f}, hex("4f8f6a"), 0.14f, -0.25f, 0.2f, -0.25f}));
    all.push_back(eyes({"keen", {0.108f, 0.138f}, hex("4a78c8"), 0.2f, 0.3f, 0.165f, 0.4f}));
    all.push_back(eyes({"sleepy", {0.112f, 0.138f}, hex("7a62b0"), 0.42f, 0, 0.2f, -0.1f}));
    all.push_back(eyes({"starry", {0.118f, 0.158f}, hex("c06ad0"), -1, 0, 0.215f, -0.15f}, [](Cutout& on) {
        for (const float side : {-1.0f, 1.0f})
            for (int ray = 0; ray < 2; ++ray) {
                const glm::vec2 at = EYES + glm::vec2(side * APART - 0.035f, 0.055f);
                const glm::vec2 way = ray ? glm::vec2(0.062f, 0) : glm::vec2(0, 0.062f);
                on.lay(polygon({at - way, at + glm::vec2(way.y, way.x) * 0.22f, at + way,
                                at - glm::vec2(way.y, way.x) * 0.22f}),
                       WHITE);
            }
    }));
    all.push_back(eyes({"teary", {0.114f, 0.148f}, hex("5aa8d8"), -1, 0, 0.2f, -0.75f}, [](Cutout& on) {
        for (const float side : {-1.0f, 1.0f}) {
            const glm::vec2 at = EYES + glm::vec2(side * (APART + 0.03f), -0.135f);
            on.lay(both(oval(at, {0.04f, 0.038f}), polygon({at + glm::vec2(-0.03f, 0.01f), at + glm::vec2(0, 0.075f),
                                                            at + glm::vec2(0.03f, 0.01f)})),
                   hex("bfe8ff"));
            on.lay(oval(at + glm::vec2(-0.012f, 0.008f), glm::vec2(0.012f)), WHITE);
        }
    }));
    all.push_back(eyes({"spectacled", {0.096f, 0.125f}, hex("8a5a3c"), -1, 0, 0.2f, 0}, [](Cutout& on) {
        const Colour gold = hex("d8a23c");
        for (const float side : {-1.0f, 1.0f}) {
            const Shape glass = oval(EYES + glm::vec2(side * APART, -0.005f), {0.158f, 0.162f});
            on.lay(glass, hex("e8f6ff").with_alpha(0.16f));
            on.lay(without(glass, grown(glass, -0.028f)), gold);
            on.lay(stroke(EYES + glm::vec2(side * 0.385f, 0.02f), EYES + glm::vec2(side * 0.4f, 0.03f),
                          EYES + glm::vec2(side * 0.425f, 0.03f), 0.026f, 0.026f),
                   gold);
        }
        on.lay(stroke(EYES + glm::vec2(-0.085f, 0.01f), EYES + glm::vec2(0, 0.05f), EYES + glm::vec2(0.085f, 0.01f),
                      0.026f, 0.026f),
               gold);
    }));
}

// --- Noses ---

void add_noses(std::vector<FacePart>& all) {
    const glm::vec2 at(0, -0.13f);
    const auto nose = [&](const char* id, float width, const std::function<void(Cutout&)>& paint) {
        Cutout on(at, {width, 0.24f}, width > 0.5f ? 256 : 96);
        paint(on);
        all.push_back({"noses", id, at, width, on.finish()});
    };
    const auto button = [&](Cutout& on, const glm::vec2& radii, const Colour& colour) {
        on.lay(oval(at, radii), colour.with_alpha(0.55f));
        on.lay(oval(at + radii * glm::vec2(-0.25f, 0.35f), radii * 0.4f), WHITE.with_alpha(0.5f));
    };
    nose("plain", 0.24f, [&](Cutout& on) {
        on.lay(stroke(at + glm::vec2(-0.03f, -0.012f), at + glm::vec2(0, -0.04f), at + glm::vec2(0.03f, -0.012f),
                      0.024f, 0.024f),
               SHADE.with_alpha(0.8f));
    });
    nose("button", 0.24f, [&](Cutout& on) { button(on, {0.052f, 0.042f}, hex("d87860")); });
    nose("rosy", 0.24f, [&](Cutout& on) { button(on, {0.072f, 0.06f}, hex("e05a50")); });
    nose("freckled", 0.92f, [&](Cutout& on) {
        on.lay(stroke(at + glm::vec2(-0.03f, -0.012f), at + glm::vec2(0, -0.04f), at + glm::vec2(0.03f, -0.012f),
                      0.024f, 0.024f),
               SHADE.with_alpha(0.8f));
        const glm::vec2 dots[] = {{0.24f, 0.01f}, {0.31f, -0.025f}, {0.29f, 0.045f}, {0.37f, 0.02f}, {0.2f, -0.04f}};
        for (const glm::vec2& dot : dots)
            on.lay(mirrored(oval({dot.x, at.y + dot.y}, glm::vec2(0.014f))), hex("b06a48").with_alpha(0.75f));
    });
    nose("long", 0.24f, [&](Cutout& on) {
        on.lay(stroke(at + glm::vec2(0.012f, 0.1f), at + glm::vec2(0.05f, 0), at + glm::vec2(0.03f, -0.055f), 0.02f,
                      0.034f),
               SHADE.with_alpha(0.75f));
        on.lay(stroke(at + glm::vec2(0.03f, -0.06f), at + glm::vec2(0, -0.085f), at + glm::vec2(-0.035f, -0.055f),
                      0.028f, 0.02f),
               SHADE.with_alpha(0.75f));
    });
}

// --- Mouths ---

void add_mouths(std::vector<FacePart>& all) {
    const glm::vec2 at(0, -0.275f);
    const Colour lip = hex("7a3038"), deep = hex("6a2434"), tongue = hex("e8707a");
    const auto mouth = [&](const char* id, const std::function<void(Cutout&)>& paint) {
        Cutout on(at, {0.5f, 0.26f}, 160);
        paint(on);
        all.push_back({"mouths", id, at, 0.5f, on.finish()});
    };
    const auto line = [&](glm::vec2 from, glm::vec2 bend, glm::vec2 to, float width = 0.026f) {
        return stroke(at + from, at + bend, at + to, width, width);
    };
    mouth("smile", [&](Cutout& on) { on.lay(line({-0.1f, 0.025f}, {0, -0.075f}, {0.1f, 0.025f}), lip); });
    mouth("grin", [&](Cutout& on) {
        const Shape open = overlap(oval(at + glm::vec2(0, 0.045f), {0.13f, 0.125f}),
                                   [&](const glm::vec2& p) { return p.y - at.y - 0.045f; });
        on.lay(open, deep);
        on.lay(overlap(open, oval(at + glm::vec2(0, -0.085f), {0.07f, 0.045f})), tongue);
        on.lay(overlap(open, [&](const glm::vec2& p) { return at.y + 0.012f - p.y; }), WHITE);
        on.lay(without(grown(open, 0.008f), grown(open, -0.008f)), lip);
    });
    mouth("calm", [&](Cutout& on) { on.lay(line({-0.065f, 0}, {0, -0.012f}, {0.065f, 0}), lip); });
    mouth("crooked", [&](Cutout& on) { on.lay(line({-0.08f, -0.02f}, {0.04f, -0.07f}, {0.11f, 0.035f}), lip); });
    mouth("amazed", [&](Cutout& on) {
        on.lay(oval(at + glm::vec2(0, -0.01f), {0.05f, 0.062f}), deep);
        on.lay(oval(at + glm::vec2(0, -0.042f), {0.03f, 0.022f}), tongue);
    });
    mouth("cheeky", [&](Cutout& on) {
        on.lay(both(oval(at + glm::vec2(0.035f, -0.055f), {0.034f, 0.04f}),
                    polygon({at + glm::vec2(0.001f, -0.02f), at + glm::vec2(0.069f, -0.01f),
                             at + glm::vec2(0.069f, -0.055f), at + glm::vec2(0.001f, -0.055f)})),
               tongue);
        on.lay(line({-0.1f, 0.015f}, {0, -0.06f}, {0.1f, 0.025f}), lip);
    });
}

// --- Hair: seen from the front, with the face left open ---

// The head itself, as it is drawn here.
constexpr glm::vec2 HEAD{0.614f, 0.534f};
constexpr float LARGER = 1.11f;  // is the one that the pictures are for

struct Locks {
    Colour colour;
    std::uint64_t seed = 1;
    int strands = 22;
};

// Strands that fall from the crown.
void comb(Cutout& on, const Locks& locks, const glm::vec2& crown) {
    Random chance(locks.seed);
    for (int i = 0; i < locks.strands; ++i) {
        const float angle = static_cast<float>(chance.real(-3.3, 0.16));
        const glm::vec2 way(std::cos(angle), std::sin(angle));
        const glm::vec2 from = crown + way * static_cast<float>(chance.real(0.05, 0.3));
        const glm::vec2 to = crown + way * glm::vec2(0.72f, 1.1f) * static_cast<float>(chance.real(0.7, 1.15));
        const bool light = chance.chance(0.45);
        const Colour tone = light ? warmer(lighter(locks.colour, 0.13f), 0.02f) : lighter(locks.colour, -0.1f);
        on.shade(stroke(from, glm::mix(from, to, 0.5f) + glm::vec2(way.x * 0.1f, 0.1f), to, 0.035f, 0.008f),
                 tone.with_alpha(0.7f));
    }
}

// A cap of hair with a face cut out of it.
Shape cap(float over) { return oval({0, 0.015f}, HEAD + glm::vec2(over, over + 0.02f)); }
Shape face(float top, float width, float low = -0.75f) {
    return both(oval({0, top - 0.26f}, {width, 0.26f}),
                polygon({{-width, top - 0.26f}, {width, top - 0.26f}, {width * 0.92f, low}, {-width * 0.92f, low}}));
}
Shape above(float y) {
    return [y](const glm::vec2& at) { return y - at.y; };
}

void add_hairs(std::vector<FacePart>& all) {
    const auto hair = [&](const char* id, glm::vec2 centre, glm::vec2 size, const Shape& shape, const Locks& locks,
                          const std::function<void(Cutout&)>& more = {}) {
        Cutout on(centre, size, 320);
        on.lay(shape, locks.colour);
        comb(on, locks, {0.04f, 0.42f});
        on.shade(without(shape, grown(shape, -0.03f)), lighter(locks.colour, -0.14f).with_alpha(0.6f), 0.04f);
        if (more) more(on);
        all.push_back({"hairs", id, centre, size.x, on.finish()});
    };

    const Shape fringe = without(cap(0.06f), face(0.35f, 0.48f));
    {
        const Locks brown{hex("7a4a2c"), 3};
        const Shape knot = oval({0.01f, 0.66f}, {0.23f, 0.21f});
        hair("bun", {0, 0.25f}, {1.42f, 1.36f}, both(overlap(fringe, above(-0.2f)), knot), brown, [&](Cutout& on) {
            on.shade(stroke({-0.15f, 0.54f}, {0.01f, 0.47f}, {0.17f, 0.54f}, 0.06f, 0.06f), hex("e05a78"));
            on.shade(without(oval({0, 0.69f}, {0.14f, 0.12f}), oval({0.01f, 0.68f}, {0.11f, 0.09f})),
                     lighter(brown.colour, 0.14f));
        });
    }
    {
        std::vector<glm::vec2> spikes;
        for (int i = 0; i <= 14; ++i) {
            const float angle = -0.25f + 3.64f * static_cast<float>(i) / 14;
            const float reach = i % 2 ? 1.42f + 0.08f * std::sin(static_cast<float>(i) * 2.1f) : 1.02f;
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
        hair("spiky", {0, 0.22f}, {1.8f, 1.3f},
             both(overlap(without(both(polygon(spikes, 0.02f), cap(0.07f)), face(0.38f, 0.5f)), above(-0.16f)), front),
             {hex("3a4a86"), 7});
    }
    {
        const Shape fall =
            polygon({{-0.62f, 0.1f}, {-0.74f, -0.78f}, {-0.5f, -0.9f}, {-0.3f, -0.8f}, {-0.42f, 0.1f}}, 0.05f);
        const Shape parted = without(both(cap(0.07f), mirrored(fall)),
                                     both(face(0.3f, 0.46f, -1.1f), oval({-0.12f, 0.15f}, {0.34f, 0.2f})));
        hair("long", {0, -0.14f}, {1.66f, 1.72f}, parted, {hex("c8582c"), 5, 30});
    }
    {
        const Shape bob = both(cap(0.09f), mirrored(oval({0.56f, -0.22f}, {0.2f, 0.34f})));
        Shape straight = without(bob, polygon({{-0.45f, 0.2f}, {0.45f, 0.2f}, {0.42f, -0.9f}, {-0.42f, -0.9f}}, 0.04f));
        hair("bob", {0, 0.02f}, {1.6f, 1.3f}, straight, {hex("e8b84a"), 11, 26});
    }
    {
        Shape curls = overlap(fringe, above(0.0f));
        for (int i = 0; i < 15; ++i) {
            const float angle = -0.45f + 4.04f * static_cast<float>(i) / 14;
            curls = both(curls, oval(glm::vec2(std::cos(angle) * 0.64f, 0.06f + std::sin(angle) * 0.56f),
                                     glm::vec2(0.17f + 0.02f * static_cast<float>(i % 3))));
        }
        for (int i = 0; i < 6; ++i)
            curls = both(curls, oval({-0.4f + 0.16f * static_cast<float>(i), 0.36f + 0.03f * static_cast<float>(i % 2)},
                                     glm::vec2(0.13f)));
        hair("curly", {0, 0.14f}, {1.74f, 1.5f}, curls, {hex("4a2c28"), 13, 0}, [](Cutout& on) {
            Random chance(4);
            for (int i = 0; i < 60; ++i) {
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
        for (int i = 1; i < 5; ++i)
            tails = both(tails, oval({0.68f + 0.012f * static_cast<float>(i), -0.18f - 0.15f * static_cast<float>(i)},
                                     {0.105f - 0.008f * static_cast<float>(i), 0.1f}));
        const Shape middle =
            without(cap(0.06f), both(face(0.2f, 0.46f), polygon({{-0.3f, 0.1f}, {0, 0.42f}, {0.3f, 0.1f}}, 0.03f)));
        hair("braids", {0, -0.12f}, {1.72f, 1.6f}, both(overlap(middle, above(-0.22f)), mirrored(tails)), black,
             [&](Cutout& on) {
                 on.shade(mirrored(oval({0.725f, -0.745f}, {0.09f, 0.035f})), hex("f0b429"));
                 for (int i = 1; i < 5; ++i) {
                     const float y = -0.1f - 0.15f * static_cast<float>(i);
                     on.shade(mirrored(stroke({0.58f, y}, {0.67f, y - 0.05f}, {0.8f, y + 0.01f}, 0.02f, 0.02f)),
                              hex("554c6c"));
                 }
             });
    }
    {
        const Shape swept = both(overlap(without(cap(0.05f), face(0.38f, 0.5f)), above(-0.1f)),
                                 both(stroke({-0.42f, 0.34f}, {0.1f, 0.62f}, {0.5f, 0.16f}, 0.16f, 0.1f),
                                      stroke({-0.08f, 0.5f}, {0.12f, 0.72f}, {0.3f, 0.7f}, 0.26f, 0.06f)));
        hair("swept", {0, 0.2f}, {1.42f, 1.16f}, swept, {hex("a86a34"), 19});
    }
    {
        const Shape mane = both(
            cap(0.08f),
            mirrored(polygon({{0.42f, 0.2f}, {0.68f, 0.1f}, {0.78f, -0.6f}, {0.6f, -0.86f}, {0.42f, -0.62f}}, 0.06f)));
        hair("silver", {0, -0.12f}, {1.74f, 1.64f}, without(mane, face(0.36f, 0.47f, -1)), {hex("d0d4e4"), 23, 30});
    }
}

}  // namespace

std::vector<FacePart> paint_face_parts() {
    std::vector<FacePart> all;
    add_eyes(all);
    add_noses(all);
    add_mouths(all);
    add_hairs(all);
    for (FacePart& part : all) part.centre *= LARGER, part.width *= LARGER;
    return all;
}
