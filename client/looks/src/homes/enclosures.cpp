/*
 * Builds an open-fronted tent or hut for a kind of thing, and reads the style that Room uses for
 * its walls too. style_of turns the kind's data into colours and heights; build_object joins that
 * style with the kind's footprint and has build_canvas lay walls, roof and ornaments into a single
 * Boards. The workshop flag picks a hut roof with a beam over the front instead of a striped roof
 * with bunting and a flag. Finished meshes are kept by kind, and later calls hang them under a new
 * node.
 */
#include "client/homes/enclosures.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "boards.h"
#include "client/units.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"

namespace {

constexpr float STRIPE = 0.5f, FLAP = 0.3f, EAVE = 0.2f;
constexpr float TENT_RISE = 1.2f, TENT_RIDGE = 0.6f;                            // half the ridge
// With walls of 2.6 a tent's ridge lies at 3.8 and a hut's at 3.8 * 0.85 = 3.23. The least rise
// takes over once the walls are higher than 2.83.
constexpr float HUT_RIDGE = (2.6f + TENT_RISE) * 0.85f, HUT_LEAST_RISE = 0.4f;  // a plain tent stays the taller
constexpr float COURSE = 0.32f, BARGE = 0.12f;

struct Size {
    float x, z, wall;  // half of what it covers, and how high its walls are
};

// The front is at +z and gets just a flap of 0.3 at either side, so the way in stays open between
// them.
void add_walls(Boards& on, const EnclosureStyle& style, const Size& size) {
    const auto [x, z, wall] = size;
    const glm::vec3 up(0, wall, 0);
    on.wall(style, {-x, 0, -z}, {x, 0, -z}, up, STRIPE, {0, 0, -1});
    on.wall(style, {-x, 0, z}, {-x, 0, -z}, up, STRIPE, {-1, 0, 0});
    on.wall(style, {x, 0, -z}, {x, 0, z}, up, STRIPE, {1, 0, 0});
    on.wall(style, {-x, 0, z}, {-x + FLAP, 0, z}, up, FLAP, {0, 0, 1});
    on.wall(style, {x - FLAP, 0, z}, {x, 0, z}, up, FLAP, {0, 0, 1});
}

std::vector<Timber::Pole> corner_poles(const Size& size, float thick) {
    constexpr float INWARD = 0.04f;
    std::vector<Timber::Pole> poles;
    for (const float x : {-size.x, size.x})
        for (const float z : {-size.z, size.z}) {
            // Moves the pole inwards along the diagonal, which needs a footprint that isn't zero
            // both ways: normalize can't give a direction for the origin. A pole is placed by its
            // middle, hence half the wall height.
            const glm::vec3 corner(x, 0, z);
            poles.push_back(
                {corner - glm::normalize(corner) * INWARD + glm::vec3(0, size.wall / 2, 0), thick, size.wall});
        }
    return poles;
}

// --- Tents ---

void add_tent_roof(Boards& on, const EnclosureStyle& style, const Size& eaves) {
    // Odd counts give the first and the last stripe the same colour.
    constexpr int SLOPE = 7, END = 3;  // stripes
    const float top = eaves.wall + TENT_RISE;
    // Spreads the steps evenly from -half to half: with 0.6 and 7 stripes, step 0 is -0.6 and step
    // 7 is 0.6. Eaves and ridge use the same steps, so the stripes narrow towards the top.
    const auto along = [](float half, int i, int of) {
        return half * (2 * static_cast<float>(i) / static_cast<float>(of) - 1);
    };
    const auto stripe = [&](int i) -> const Colour& { return i % 2 ? style.canvas2 : style.canvas; };
    for (const float side : {1.0f, -1.0f}) {
        for (int i = 0; i < SLOPE; ++i) {
            const auto low = [&](int k) { return glm::vec3(along(eaves.x, k, SLOPE), eaves.wall, side * eaves.z); };
            const auto high = [&](int k) { return glm::vec3(along(TENT_RIDGE, k, SLOPE), top, 0); };
            // Square to the slope, which climbs TENT_RISE while it goes eaves.z inwards; its
            // length isn't 1.
            on.quad(low(i), low(i + 1), high(i + 1), high(i), stripe(i), {0, eaves.z, side * TENT_RISE});
        }
        for (int i = 0; i < END; ++i) {
            const auto low = [&](int k) { return glm::vec3(side * eaves.x, eaves.wall, along(eaves.z, k, END)); };
            on.tri({side * TENT_RIDGE, top, 0}, low(i), low(i + 1), stripe(i),
                   {side * TENT_RISE, eaves.x - TENT_RIDGE, 0});
        }
    }
}

void add_trimmings(Boards& on, const EnclosureStyle& style, const Size& size) {
    const auto [x, z, wall] = size;
    for (const float from : {-x, x - FLAP}) {
        // The band lies 0.01 before the flaps, or the two would fight for the same depth. With
        // walls of 2 it runs from 0.84 to 1.
        const float front = z + 0.01f, low = 0.42f * wall, high = 0.5f * wall;
        on.quad({from, low, front}, {from + FLAP, low, front}, {from + FLAP, high, front}, {from, high, front},
                style.trim, {0, 0, 1});
    }
    // Must match the overhang that build_canvas gives the tent roof, since the bunting hangs from
    // that edge. The back goes without.
    const float ex = x + EAVE, ez = z + EAVE;
    on.bunting(style.trim, {-ex, wall, ez}, {ex, wall, ez}, {0, 0, 1});
    on.bunting(style.trim, {-ex, wall, -ez}, {-ex, wall, ez}, {-1, 0, 0});
    on.bunting(style.trim, {ex, wall, ez}, {ex, wall, -ez}, {1, 0, 0});
    // The pole from build_object ends at wall + 1.8, so the flag's upper corner at wall + 1.75
    // stays just below its tip.
    const float flag = wall + TENT_RISE + 0.55f;
    on.tri({0, flag, 0}, {0, flag - 0.28f, 0}, {0.42f, flag - 0.14f, 0}, style.trim, {0, 0, 1});
}

// --- Huts ---

void add_hut_roof(Boards& on, const EnclosureStyle& style, const Size& size) {
    const float x = size.x, z = size.z, wall = size.wall;
    // Walls of 2.6 give a top of 3.23 and a rise of 0.63; walls of 3 give 3.4 and 0.4. The rise is
    // thus above zero wherever it divides.
    const float top = std::max(wall + HUT_LEAST_RISE, HUT_RIDGE), rise = top - wall;
    const float ex = x + EAVE, ez = z + EAVE, slope = std::hypot(ex, rise);
    // Rounded up, so no course is wider than COURSE: a slope of 1.81 gives 5.7, so 6 courses.
    const int courses = std::max(2, static_cast<int>(std::ceil(slope / COURSE)));
    for (const float side : {-1.0f, 1.0f}) {
        // Needs unit length, because band also lifts its corners along it.
        const glm::vec3 normal = glm::normalize(glm::vec3(side * rise, ex, 0));
        const auto band = [&](float from, float to, float lifted, const Colour& colour) {
            // A share of 0 is the eave and 1 the ridge.
            const auto at = [&](float share, float end) {
                return glm::vec3(side * ex * (1 - share), wall + rise * share, end) + normal * lifted;
            };
            on.quad(at(from, -ez), at(from, ez), at(to, ez), at(to, -ez), colour, normal);
        };
        for (int i = 0; i < courses; ++i) {
            const float from = static_cast<float>(i) / static_cast<float>(courses),
                        to = static_cast<float>(i + 1) / static_cast<float>(courses);
            band(from, to, 0, style.canvas);
            // A line along the course's upper edge. Dividing by slope turns its width of 0.05 into
            // a share.
            band(to - 0.05f / slope, to, 0.008f, style.canvas2);
        }
    }
    for (const float end : {1.0f, -1.0f}) {
        const glm::vec3 normal(0, 0, end);
        on.tri({-x, wall, end * z}, {x, wall, end * z}, {0, top, end * z}, style.canvas, normal);
        const float out = end * (z + 0.006f), barge = end * (ez + 0.01f);
        for (float y = wall + 0.3f; y < top - 0.05f; y += 0.3f) {
            // The gable narrows evenly to nothing at the top. With walls of 2.6 there is one line,
            // at 2.9, about 0.52 of x to either side; the next, at 3.2, would be too near the
            // ridge.
            const float half = x * (top - y) / rise;
            on.quad({-half, y, out}, {half, y, out}, {half, y + 0.03f, out}, {-half, y + 0.03f, out}, style.canvas2,
                    normal);
        }
        for (const float side : {-ex, ex})
            on.quad({side, wall, barge}, {0, top, barge}, {0, top - BARGE, barge}, {side, wall - BARGE, barge},
                    style.pole, normal);
    }
}

std::shared_ptr<Mesh> build_canvas(const EnclosureStyle& style, const Size& size) {
    Boards on;
    add_walls(on, style, size);
    if (style.workshop) {
        add_hut_roof(on, style, size);
        const float front = size.z + 0.02f;
        on.beam(style.pole, {-size.x, size.wall, front}, {size.x, size.wall, front}, {0, 0, 1}, 0.24f);
    } else {
        add_tent_roof(on, style, {size.x + EAVE, size.z + EAVE, size.wall});
        add_trimmings(on, style, size);
    }
    return on.finish();
}

}  // namespace

bool Enclosures::is_room_kind(std::string_view kind) { return Kinds::row(kind).enclosure.is_object(); }

EnclosureStyle Enclosures::style_of(std::string_view kind) {
    const Value& told = Kinds::row(kind).enclosure;
    const auto colour = [&](std::string_view key, std::string_view otherwise) {
        return Colour::from_hex(text_of(told, key)).value_or(hex(otherwise));
    };
    // The fallback is held within the limits as well. A wallHeight of 9 becomes 6, and one of 0.5
    // becomes 1.
    const auto height = [&](std::string_view key, float otherwise, float most) {
        return Numbers::hold_between(told.has(key) ? static_cast<float>(real_of(told, key)) : otherwise, 1.0f, most);
    };
    EnclosureStyle style;
    style.planks = text_of(told, "walls") == "planks";
    style.canvas = colour("canvas", "b8322b");
    style.canvas2 = colour("canvas2", "f4e8d0");
    style.trim = colour("trim", "f0b429");
    style.pole = colour("pole", "5a3b1e");
    style.wall_height = height("wallHeight", style.wall_height, 6);
    style.room_height = height("roomHeight", style.room_height, 20);
    style.workshop = flag_of(told, "workshop");
    return style;
}

std::unique_ptr<Node3D> Enclosures::build_object(std::string_view kind) {
    const EnclosureStyle style = style_of(kind);
    const Footprint covers = PlacementRules::footprint_of(kind);
    const Size size{static_cast<float>(covers.width) * Units::CELL_3D / 2,
                    static_cast<float>(covers.depth) * Units::CELL_3D / 2, style.wall_height};
    struct Built {
        std::shared_ptr<Mesh> canvas, poles;
    };
    // Keyed by kind alone, so a kind keeps its first meshes even if its row changes later.
    // Materials and nodes are made anew on each call.
    static std::map<std::string, Built, std::less<>> known;
    Built& built = known[std::string(kind)];
    if (!built.canvas) {
        std::vector<Timber::Pole> poles = corner_poles(size, style.workshop ? 2.2f : 1);
        // The flag's pole: 0.6 high around wall + 1.5, so it starts right at the ridge.
        if (!style.workshop) poles.push_back({{0, size.wall + 1.5f, 0}, 0.6f, 0.6f});
        built = {build_canvas(style, size), Timber::joined_poles(poles)};
    }
    auto all = std::make_unique<Node3D>("Enclosure");
    all->add(Timber::canvas(built.canvas));
    all->make<MeshNode>(built.poles, Timber::wood(style.pole)).set_name("poles");
    if (!style.workshop) all->add(Timber::finial(style.trim, {0, size.wall + 1.22f, 0}));
    return all;
}
