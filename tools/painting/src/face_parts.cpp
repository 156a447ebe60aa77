/*
 * Paints the eyes, noses and mouths that a face can be put together from, and collects them with
 * the hairs in one list. Each part is drawn in the coordinates of the whole face, on a Cutout
 * centred where the part belongs, and that centre and the width go into the FacePart with the
 * picture. The add functions only append to the list; paint_face_parts calls them in turn and then
 * scales the places and sizes of all parts together.
 */
#include "painting/face_parts.h"

#include <algorithm>
#include <cmath>

#include "painting/cutout.h"
#include "painting/hair_parts.h"

using namespace Shape2D;

namespace {

const Colour INK = hex("33233f"), WHITE = hex("fffdf8"), SHADE = hex("b56f55");

// --- Eyes: large and dark, since they are looked at from far away ---

constexpr glm::vec2 EYES{0, 0.03f};
constexpr float EYES_WIDTH = 0.9f, EYES_HEIGHT = 0.56f, APART = 0.245f;

// What sets one pair of eyes apart from another. Both turns are slopes that paint_eye multiplies
// by the side, so the eyes mirror each other: a positive turn lifts the outer end and lowers the
// inner one, as for keen, and a negative turn lets the outer end droop, as for gentle.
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
                                              // The lid's edge moves from the top of the eye at 0
                                              // to its bottom at 1. For sleepy, 0.42 puts it 0.16
                                              // of the radius above the middle. Only what lies
                                              // below this sloping line stays open.
                                              const float top = middle.y + gaze.radii.y * (1 - 2 * gaze.lid);
                                              return at.y - top - (at.x - middle.x) * side * gaze.lid_turn;
                                          });
    on.lay(open, INK);
    // The iris sits low and reaches 1.16 radii below the middle, past the eye, so the overlap has
    // to trim it. It trims the highlights too, which keeps them from showing on a lowered lid.
    const Shape iris = overlap(open, oval(middle - glm::vec2(0, gaze.radii.y * 0.42f), gaze.radii * 0.74f));
    on.lay(iris, [&](const glm::vec2& at) {
        // The upper part of the iris stays INK and so passes for the pupil. The colour has a share
        // of 0.15 at the middle of the eye and is full from about 0.77 radii below it.
        return INK.mixed(gaze.iris, std::clamp((middle.y - at.y) / gaze.radii.y * 1.1f + 0.15f, 0.0f, 1.0f));
    });
    // The highlights are not multiplied by side: both eyes catch the same light, from the upper
    // left.
    on.lay(overlap(open, oval(middle + gaze.radii * glm::vec2(-0.3f, 0.38f), gaze.radii * 0.36f)), WHITE);
    on.lay(overlap(open, oval(middle + gaze.radii * glm::vec2(0.38f, -0.42f), gaze.radii * 0.17f)),
           WHITE.with_alpha(0.85f));
    if (gaze.lid >= 0) {
        const float top = middle.y + gaze.radii.y * (1 - 2 * gaze.lid), wide = gaze.radii.x * 1.12f;
        // The same slope as the cut in open, carried to the ends of a stroke a little wider than
        // the eye, so the line covers the cut edge.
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
                // About the centre of the large highlight, which grows a thin upright and a thin
                // level ray here.
                const glm::vec2 at = EYES + glm::vec2(side * APART - 0.035f, 0.055f);
                const glm::vec2 way = ray ? glm::vec2(0.062f, 0) : glm::vec2(0, 0.062f);
                // Swapping x and y gives the direction across the ray only because each way lies
                // along an axis.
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
            // The glass ends 0.087 from the middle of the face and 0.403 at its outer side, so the
            // bridge, which ends at 0.085, and the side pieces, which run from 0.385 to 0.425,
            // meet its frame. Changing its radii means moving them too.
            const Shape glass = oval(EYES + glm::vec2(side * APART, -0.005f), {0.158f, 0.162f});
            on.lay(glass, hex("e8f6ff").with_alpha(0.16f));
            // The frame is the glass without a copy of itself that is 0.028 smaller.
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
    // Runs paint at once on a card around at and files the result. The width has to hold all that
    // paint draws: the outermost freckles reach 0.384 from the middle, and a card of 0.92 has room
    // for 0.46.
    const auto nose = [&](const char* id, float width, const std::function<void(Cutout&)>& paint) {
        Cutout on(at, {width, 0.24f}, width > 0.5f ? 256 : 96);
        paint(on);
        all.push_back({"noses", id, at, width, on.finish()});
    };
    // The shine is placed and sized in shares of the radii, so it keeps its place on a nose of any
    // size.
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
        // These are for one cheek, and mirrored repeats them on the other. x counts from the
        // middle of the face, y from the nose.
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
    // The points are offsets from the middle of the mouth, so moving at moves each mouth as a
    // whole.
    const auto line = [&](glm::vec2 from, glm::vec2 bend, glm::vec2 to, float width = 0.026f) {
        return stroke(at + from, at + bend, at + to, width, width);
    };
    mouth("smile", [&](Cutout& on) { on.lay(line({-0.1f, 0.025f}, {0, -0.075f}, {0.1f, 0.025f}), lip); });
    mouth("grin", [&](Cutout& on) {
        // The lower half of an oval: the second shape is negative, and so inside, below its
        // middle. The mouth is flat on top at 0.045 and 0.08 deep below at.
        const Shape open = overlap(oval(at + glm::vec2(0, 0.045f), {0.13f, 0.125f}),
                                   [&](const glm::vec2& p) { return p.y - at.y - 0.045f; });
        on.lay(open, deep);
        on.lay(overlap(open, oval(at + glm::vec2(0, -0.085f), {0.07f, 0.045f})), tongue);
        // Teeth fill the open mouth above 0.012, a band 0.033 high under its flat top.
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
        // The tongue goes first, so that the line of the lips crosses over its root. The polygon
        // is as wide as the oval and ends at its middle, which gives straight sides and a round
        // tip.
        on.lay(both(oval(at + glm::vec2(0.035f, -0.055f), {0.034f, 0.04f}),
                    polygon({at + glm::vec2(0.001f, -0.02f), at + glm::vec2(0.069f, -0.01f),
                             at + glm::vec2(0.069f, -0.055f), at + glm::vec2(0.001f, -0.055f)})),
               tongue);
        on.lay(line({-0.1f, 0.015f}, {0, -0.06f}, {0.1f, 0.025f}), lip);
    });
}

}  // namespace

// The head as it is drawn here is smaller than the one that the pictures are for.
std::vector<FacePart> paint_face_parts() {
    constexpr float LARGER = 1.11f;
    std::vector<FacePart> all;
    add_eyes(all);
    add_noses(all);
    add_mouths(all);
    add_hairs(all);
    // Only the place and the width change, not the pictures: a mouth goes from -0.275 to about
    // -0.305 and from 0.5 to 0.555 wide. This must come after the last add call, or the parts
    // added later would not fit the others.
    for (FacePart& part : all) part.centre *= LARGER, part.width *= LARGER;
    return all;
}
