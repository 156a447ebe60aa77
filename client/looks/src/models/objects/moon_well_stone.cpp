// The stonework of the moon well. Every stone has its place in one picture, in rows as high as a course.
#include <array>
#include <cmath>

#include "moon_well.h"

namespace {

using MeshKit::Corner;

// The picture has ten full rows of 48 and a last one of 32, which holds the emblem: 10 * 48 + 32 =
// 512.
constexpr float ROW = 48, PICTURE = 512;  // pixels down
// Rows 0 to 5 have no names and are used by number for steps, courses and pillars, so the names
// begin at 6.
enum Row { FRIEZE = 6, COPING, VOUSSOIR, PAVING, EMBLEM };
constexpr glm::vec3 UP(0, 1, 0);
constexpr Colour WHITE{1, 1, 1};

// Turns a pixel within a row into the texture's v. Row 7, pixel 3 gives (336 + 3) / 512, about
// 0.662.
constexpr float down(int row, float pixel) { return (ROW * static_cast<float>(row) + pixel) / PICTURE; }
constexpr Colour blue_grey(float r, float g, float b) { return {r, g, b}; }

// --- Turned on a lathe ---

struct Ring {
    float radius, height;
    Colour colour;
};
// Which strip of the picture goes round a turned shape. Repeats must be a whole number, or the
// picture would not meet itself where the round closes.
struct Band {
    int row;
    float from = 0, to = ROW;  // pixels, from the first ring to the last
    float repeats = 3, offset = 0;
};

// Turns the profile about the y axis, one belt of quads for each pair of rings. The profile needs
// two rings or more, and they must not all coincide, as its length is divided by.
void lathe(MeshBuilder& on, const std::vector<Ring>& profile, int segments, const Band& band) {
    // The length of the profile up to each ring. Spacing v by it stretches the picture evenly,
    // however unequal the distances between rings are.
    std::vector<float> along = {0};
    for (std::size_t i = 1; i < profile.size(); ++i)
        along.push_back(along.back() + std::hypot(profile[i].radius - profile[i - 1].radius,
                                                  profile[i].height - profile[i - 1].height));
    for (std::size_t i = 1; i < profile.size(); ++i) {
        const Ring &low = profile[i - 1], &high = profile[i];
        // The order of the rings decides which way the belt faces: going up it faces outward,
        // going down it faces the axis, and going inward at one height it faces up. Belts do not
        // share normals, so the edges between them stay sharp.
        const glm::vec2 out = glm::normalize(glm::vec2(high.height - low.height, low.radius - high.radius));
        const auto v = [&](std::size_t ring) {
            return down(band.row, band.from + (band.to - band.from) * along[ring] / along.back());
        };
        for (int s = 0; s < segments; ++s) {
            const auto corner = [&](const Ring& ring, std::size_t place, int segment) {
                const float angle = MeshKit::turns(segment, segments);
                const float u = static_cast<float>(segment) / static_cast<float>(segments) * band.repeats + band.offset;
                return Corner{MoonWell::ring(angle, ring.radius, ring.height),
                              MoonWell::ring(angle, out.x, out.y),
                              {u, v(place)},
                              ring.colour};
            };
            MeshKit::quad(on, corner(low, i - 1, s), corner(low, i - 1, s + 1), corner(high, i, s + 1),
                          corner(high, i, s));
        }
    }
}

// --- Steps and boxes ---

void step(MeshBuilder& on, float radius, float foot, float top, float inner, int row, float offset) {
    constexpr int SIDES = 8;
    for (int i = 0; i < SIDES; ++i) {
        // Corners lie at odd sixteenths of a turn, so a flat side and not a corner faces each
        // axis. The last side runs from 337.5 to 382.5 degrees.
        const float from = MeshKit::turns(2 * i + 1, 2 * SIDES), to = MeshKit::turns(2 * i + 3, 2 * SIDES);
        const glm::vec3 out = MoonWell::ring((from + to) / 2, 1, 0);
        // The chord between two corners, which is 0.497 for a radius of 0.65. Used as the span of
        // u, it makes one length of the picture one unit long. The 0.71 gives neighbouring sides
        // different stones.
        const float width = 2 * radius * std::sin(PI / SIDES), u = 0.71f * static_cast<float>(i) + offset;
        // As many pixels as the height is worth at 48 to a course: a step of 0.1 takes 25.6, from
        // pixel 47 up to 21.4. A step must stay lower than a course, or it would run into the row
        // above.
        const float tall = (top - foot) / MoonWell::COURSE * ROW;
        constexpr Colour LOW = blue_grey(0.62f, 0.62f, 0.66f), HIGH = blue_grey(0.9f, 0.9f, 0.93f);
        MeshKit::quad(on, {MoonWell::ring(from, radius, foot), out, {u, down(row, 47)}, LOW},
                      {MoonWell::ring(to, radius, foot), out, {u + width, down(row, 47)}, LOW},
                      {MoonWell::ring(to, radius, top), out, {u + width, down(row, 47 - tall)}, HIGH},
                      {MoonWell::ring(from, radius, top), out, {u, down(row, 47 - tall)}, HIGH});
        constexpr Colour EDGE = blue_grey(0.96f, 0.96f, 0.98f), DEEP = blue_grey(0.8f, 0.8f, 0.84f);
        // The tread narrows toward the middle, so u is drawn in by a fifth at both inner corners
        // to keep the paving from skewing.
        MeshKit::quad(on, {MoonWell::ring(from, radius, top), UP, {u, down(PAVING, 46)}, EDGE},
                      {MoonWell::ring(to, radius, top), UP, {u + width, down(PAVING, 46)}, EDGE},
                      {MoonWell::ring(to, inner, top), UP, {u + 0.8f * width, down(PAVING, 2)}, DEEP},
                      {MoonWell::ring(from, inner, top), UP, {u + 0.2f * width, down(PAVING, 2)}, DEEP});
    }
}

// A box by its middle and half its size, with the row and the u where its picture begins. From and
// to are pixels within the row, for stones that use part of it.
struct Stone {
    glm::vec3 centre, half;
    int row;
    float u;
    Colour foot = WHITE, top = WHITE;
    float from = 0, to = ROW;
};

// Makes four sides and a top. There is no underside, so a box has to stand on something.
void stone_box(MeshBuilder& on, const Stone& stone) {
    const glm::vec3& half = stone.half;
    // The first corner comes again at the end, so that side i can always run from corner i to
    // corner i + 1.
    const std::array<glm::vec2, 5> corners = {
        {{-half.x, half.z}, {half.x, half.z}, {half.x, -half.z}, {-half.x, -half.z}, {-half.x, half.z}}};
    const auto at = [&](std::size_t i, float y) { return stone.centre + glm::vec3(corners[i].x, y, corners[i].y); };
    const Colour &foot = stone.foot, &top = stone.top;
    float u = stone.u;
    for (std::size_t i = 0; i < 4; ++i) {
        const glm::vec2 way = corners[i + 1] - corners[i];
        // A quarter turn of the side's direction. It points outward only because the corners go
        // round in this order: the first side runs along +x and gives +z.
        const glm::vec3 out = glm::normalize(glm::vec3(-way.y, 0, way.x));
        const float end = u + glm::length(way), low = down(stone.row, stone.to), high = down(stone.row, stone.from);
        MeshKit::quad(on, {at(i, -half.y), out, {u, low}, foot}, {at(i + 1, -half.y), out, {end, low}, foot},
                      {at(i + 1, half.y), out, {end, high}, top}, {at(i, half.y), out, {u, high}, top});
        // The next side goes on where this one ended, so the stone's pattern runs round the corner
        // without a break.
        u = end;
    }
    const float end = stone.u + 2 * half.x, low = down(stone.row, stone.to - 2), high = down(stone.row, stone.from + 2);
    MeshKit::quad(on, {at(0, half.y), UP, {stone.u, low}, top}, {at(1, half.y), UP, {end, low}, top},
                  {at(2, half.y), UP, {end, high}, top}, {at(3, half.y), UP, {stone.u, high}, top});
}

// Side is -1 or 1. It places the pillar and also shifts the pictures, so that the two pillars do
// not look alike.
void pillar(MeshBuilder& on, float side) {
    // One row of the picture for each course, with neighbours that differ. SPRING_Y counts on
    // seven courses above 0.22, so the number of entries must match it.
    constexpr std::array ROWS = {0, 3, 1, 5, 2, 4, 0};
    const float x = side * MoonWell::PILLAR_X, half = MoonWell::COURSE / 2;
    stone_box(on, {{x, 0.16f, 0}, {0.12f, 0.06f, 0.12f}, PAVING, 0.2f + 0.3f * side, blue_grey(0.7f, 0.7f, 0.74f)});
    for (std::size_t i = 0; i < ROWS.size(); ++i) {
        const auto number = static_cast<float>(i);
        stone_box(on, {{x, 0.22f + MoonWell::COURSE * number + half, 0},
                       {0.085f, half, 0.085f},
                       ROWS[i],
                       0.37f * number + 0.21f * side,
                       i == 0 ? blue_grey(0.84f, 0.85f, 0.89f) : blue_grey(0.97f, 0.97f, 0.99f)});
    }
    // The capital fills the last 0.1 between the courses and SPRING_Y, where the arch begins.
    stone_box(on, {{x, MoonWell::SPRING_Y - 0.05f, 0},
                   {0.115f, 0.05f, 0.115f},
                   COPING,
                   0.4f + 0.17f * side,
                   blue_grey(0.86f, 0.87f, 0.9f),
                   WHITE,
                   3,
                   30});
}

// --- The arch ---

constexpr int ARCH_STONES = 9, KEY = 4;
constexpr Colour SHADE = blue_grey(0.72f, 0.74f, 0.8f), JOINT = blue_grey(0.58f, 0.6f, 0.67f);

// Angle 0 is the right foot of the arch, PI / 2 its top and PI its left foot.
glm::vec3 on_arch(float angle, float radius, float z) {
    return {radius * std::cos(angle), MoonWell::SPRING_Y + radius * std::sin(angle), z};
}

// Builds one stone of the arch in three straight steps, with front, back, outer and inner sides,
// and closes both ends. Number runs from 0 at the right foot to 8 at the left. The keystone in the
// middle is taller and deeper than the others.
void arch_stone(MeshBuilder& on, int number) {
    constexpr int STEPS = 3;
    constexpr float INNER = 0.44f, GAP = 0.008f;
    const bool is_key = number == KEY;
    const float outer = is_key ? MoonWell::KEYSTONE : 0.6f, half = is_key ? 0.103f : 0.085f;
    // The joint's width as an angle, measured at the middle of the stone's height: 0.008 / 0.52,
    // or about 0.0154 for a plain stone.
    const float gap = GAP / ((INNER + outer) / 2);
    // Each neighbour gives up half of the joint. Stone 1 starts at PI / 9 + 0.0077. The two
    // outermost ends get no joint, so that they sit flat on the pillars.
    const float first = number == 0 ? 0 : PI * static_cast<float>(number) / ARCH_STONES + gap / 2;
    const float last = number == ARCH_STONES - 1 ? PI : PI * static_cast<float>(number + 1) / ARCH_STONES - gap / 2;
    // Picks one of eight columns, each 32 of 256 pixels wide. The order 0, 3, 6, 1, 4, 7, 2, 5, 0
    // keeps the same picture from appearing on neighbours.
    const float column = static_cast<float>(3 * number % 8) * 32 / 256;
    for (int i = 0; i < STEPS; ++i) {
        const float share = static_cast<float>(i) / STEPS, next = static_cast<float>(i + 1) / STEPS;
        const float a = glm::mix(first, last, share), b = glm::mix(first, last, next);
        // Uses pixels 3 to 29 of the column, which leaves a margin of three on both sides. The
        // angle grows from right to left as seen from the front, so u has to fall with it, or the
        // picture would be mirrored.
        const float ua = column + (3 + 26 * (1 - share)) / 256, ub = column + (3 + 26 * (1 - next)) / 256;
        for (const float side : {1.0f, -1.0f}) {
            // Only the front of the keystone carries the emblem, and it takes the full 32 by 32
            // pixels without a margin.
            const bool shows_emblem = is_key && side > 0;
            const float from = shows_emblem ? 32 * (1 - share) / 256 : ua,
                        to = shows_emblem ? 32 * (1 - next) / 256 : ub;
            const float low = shows_emblem ? down(EMBLEM, 32) : down(VOUSSOIR, 44),
                        high = shows_emblem ? down(EMBLEM, 0) : down(VOUSSOIR, 4);
            const glm::vec3 out(0, 0, side);
            MeshKit::quad(on, {on_arch(a, INNER, side * half), out, {from, low}, SHADE},
                          {on_arch(b, INNER, side * half), out, {to, low}, SHADE},
                          {on_arch(b, outer, side * half), out, {to, high}, WHITE},
                          {on_arch(a, outer, side * half), out, {from, high}, WHITE});
        }
        // The curved side at one radius, from front to back. With way at -1 the normals turn to
        // the arch's middle, as the inner side needs.
        const auto band = [&](float radius, float way, const Colour& colour) {
            const auto corner = [&](float angle, float u, float z) {
                return Corner{on_arch(angle, radius, z),
                              way * glm::vec3(std::cos(angle), std::sin(angle), 0),
                              {u, down(COPING, z > 0 ? 6 : 40)},
                              colour};
            };
            MeshKit::quad(on, corner(a, ua, half), corner(b, ub, half), corner(b, ub, -half), corner(a, ua, -half));
        };
        band(outer, 1, WHITE);
        band(INNER, -1, SHADE);
    }
    // Closes the two ends, which show in the joints. The way makes each normal point out of its
    // own stone: at both feet of the arch that is straight down.
    for (const auto& [angle, way] : {std::pair(first, 1.0f), std::pair(last, -1.0f)}) {
        const glm::vec3 out = way * glm::vec3(std::sin(angle), -std::cos(angle), 0);
        // A small patch in the emblem's row, well to the right of the emblem, which ends at u =
        // 0.125.
        MeshKit::quad(on, {on_arch(angle, INNER, half), out, {0.5f, down(EMBLEM, 10)}, JOINT},
                      {on_arch(angle, outer, half), out, {0.56f, down(EMBLEM, 10)}, JOINT},
                      {on_arch(angle, outer, -half), out, {0.56f, down(EMBLEM, 20)}, JOINT},
                      {on_arch(angle, INNER, -half), out, {0.5f, down(EMBLEM, 20)}, JOINT});
    }
}

}  // namespace

std::shared_ptr<Mesh> MoonWell::build_stone() {
    // The top of three courses. The loop below ends at the same height, so a fourth course would
    // also need a change here.
    constexpr float DRUM = 0.48f, STEP_LOW = 0.1f, STEP_HIGH = 0.19f, TOP = STEP_HIGH + 3 * COURSE;
    constexpr Colour PALE = blue_grey(0.95f, 0.96f, 0.98f), FOOT = blue_grey(0.92f, 0.93f, 0.96f);
    MeshBuilder on;
    // The tread reaches in to 0.535, under the second step with its corners at 0.575, so no gap
    // opens between them. The second step reaches under the drum in the same way.
    step(on, 0.65f, 0, STEP_LOW, 0.575f * 0.93f, 0, 0);
    step(on, 0.575f, STEP_LOW, STEP_HIGH, DRUM * 0.95f, 1, 0.37f);
    const struct {
        int row;
        float offset;
        Colour foot;
    } courses[] = {{2, 0.13f, blue_grey(0.78f, 0.8f, 0.86f)}, {4, 0.58f, FOOT}, {FRIEZE, 0, FOOT}};
    float foot = STEP_HIGH;
    for (const auto& course : courses) {
        lathe(on, {{DRUM, foot, course.foot}, {DRUM, foot + COURSE, PALE}}, 40,
              {.row = course.row, .offset = course.offset});
        foot += COURSE;
    }
    // Goes out from the drum's top, over the lip and in to the shaft in one profile. Its first
    // belt therefore faces down, as the underside of the lip, and the later ones turn up and over.
    lathe(on,
          {{DRUM, TOP, blue_grey(0.86f, 0.87f, 0.9f)},
           {0.545f, 0.7645f, WHITE},
           {0.553f, 0.8025f, WHITE},
           {0.533f, 0.833f, WHITE},
           {0.495f, 0.845f, WHITE},
           {0.405f, 0.845f, blue_grey(0.95f, 0.96f, 1)},
           {SHAFT, 0.82f, blue_grey(0.88f, 0.9f, 0.95f)}},
          40, {.row = COPING, .from = 3, .to = 45, .offset = 0.31f});
    // The rings go from the top down, which makes the wall face the axis. It ends 0.01 below the
    // water, so no edge shows, and its colour turns bluer toward it.
    lathe(on,
          {{SHAFT, 0.82f, blue_grey(0.62f, 0.66f, 0.78f)}, {SHAFT, WATER_Y - 0.01f, blue_grey(0.55f, 0.72f, 0.98f)}},
          32, {.row = 0, .from = 0, .to = 30, .repeats = 2, .offset = 0.7f});
    pillar(on, -1);
    pillar(on, 1);
    for (int i = 0; i < ARCH_STONES; ++i) arch_stone(on, i);
    // The capstone is 0.07 high, the same 0.07 that CAP_Y adds above the keystone, so it rests on
    // the arch and its top is at CAP_Y.
    stone_box(
        on,
        {{0, CAP_Y - 0.035f, 0}, {0.05f, 0.035f, 0.05f}, COPING, 0.9f, blue_grey(0.85f, 0.86f, 0.9f), WHITE, 4, 40});
    return MeshKit::finish(on);
}
