/*
 * Makes the house that stands on a plot of 3 by 2, with what goes around it: a white rim, a name
 * label and the corner marks of free plots. A HouseLook supplies colours and whether the windows
 * are lit; mesh_of lays walls, door, windows and roof into one Boards and keeps the mesh for
 * houses that look the same. The constants at the top tie the parts together, so walls, roof and
 * rim have to be changed through them. The house stands around the origin, with its door at -z,
 * and is placed by the caller.
 */
#include "client/homes/house_shape.h"

#include <map>

#include "boards.h"
#include "client/models/mesh_kit.h"
#include "client/world_look.h"
#include "client/world_names.h"
#include "house_colours.h"
#include "text/world_text.h"

namespace {

constexpr float INSET = 0.14f, OVERHANG = 0.14f;
// 1.36 and 0.86. With the overhang added back, the roof covers 1.5 by 1 to either side, which is
// exactly the plot.
constexpr float X = 1.5f - INSET, Z = 1 - INSET;  // half of what the walls enclose
constexpr float WALL = 1.75f, ROOF = WALL + 0.03f, RISE = 0.85f;
// The roof passes ROOF right above the wall and goes on down at the same pitch over the overhang:
// 1.78 - 0.14 * 0.85 / 0.86 is about 1.64. A change of RISE or Z therefore moves the eaves too.
constexpr float EAVE_X = X + OVERHANG, EAVE_Z = Z + OVERHANG, EAVE_Y = ROOF - OVERHANG * RISE / Z,
                RIDGE_Y = ROOF + RISE;
constexpr float OPENING_WIDTH = 0.75f, OPENING_HEIGHT = 1.5f;
constexpr Colour STONE{0.55f, 0.53f, 0.5f}, LAMPLIGHT{1, 0.8f, 0.42f};

// Fills the gap that add_walls leaves in the wall at -z. Both take its size from OPENING_WIDTH and
// OPENING_HEIGHT, so they stay in step.
void add_door(Boards& on, const HouseLook& look) {
    constexpr float HALF = OPENING_WIDTH / 2;
    const WallSpot opening{{0, 0, -Z}, {1, 0, 0}, {0, 0, -1}};
    // Set back by 0.06, so the frame stands out around the door.
    on.panel(opening, {-HALF, HALF, 0, OPENING_HEIGHT}, -0.06f, look.door);
    // Two upright grooves, 0.005 before the door so that they stay visible on it.
    for (const float x : {-0.34f * HALF, 0.34f * HALF})
        on.panel(opening, {x - 0.012f, x + 0.012f, 0.05f, OPENING_HEIGHT - 0.05f}, -0.055f,
                 MeshKit::darker(look.door, 0.3f));
    // Half the post's width of 0.09 is added, which puts its inner edge flush with the opening.
    // The lintel is 0.18 wider to cover both posts.
    for (const float x : {-HALF - 0.045f, HALF + 0.045f})
        on.box({x, OPENING_HEIGHT / 2, -Z - 0.02f}, {0.09f, OPENING_HEIGHT, 0.06f}, look.trim);
    on.box({0, OPENING_HEIGHT + 0.045f, -Z - 0.02f}, {OPENING_WIDTH + 0.18f, 0.09f, 0.06f}, look.trim);
    on.box({0.55f * HALF, 0.47f * OPENING_HEIGHT, -Z + 0.02f}, {0.08f, 0.08f, 0.05f}, HouseColours::KNOB);
    on.box({0, 0.03f, -Z - 0.3f}, {OPENING_WIDTH + 0.3f, 0.06f, 0.42f}, STONE);
}

void add_walls(Boards& on, const HouseLook& look) {
    constexpr float HALF = OPENING_WIDTH / 2;
    EnclosureStyle planks;
    planks.planks = true;
    planks.canvas = look.walls;
    planks.canvas2 = MeshKit::darker(look.walls, 0.15f);
    // The stretches run from left to right as seen from outside, so from, to and up agree with
    // out.
    const auto wall = [&](const glm::vec3& from, const glm::vec3& to, float height, const glm::vec3& out) {
        on.wall(planks, from, to, {0, height, 0}, 1, out);
    };
    wall({-X, 0, Z}, {X, 0, Z}, WALL, {0, 0, 1});
    wall({-X, 0, -Z}, {-X, 0, Z}, WALL, {-1, 0, 0});
    wall({X, 0, Z}, {X, 0, -Z}, WALL, {1, 0, 0});
    // The door's wall comes in three pieces: one at either side of the opening, and one above it
    // that is 1.75 - 1.5 = 0.25 high.
    wall({X, 0, -Z}, {HALF, 0, -Z}, WALL, {0, 0, -1});
    wall({-HALF, 0, -Z}, {-X, 0, -Z}, WALL, {0, 0, -1});
    wall({HALF, OPENING_HEIGHT, -Z}, {-HALF, OPENING_HEIGHT, -Z}, WALL - OPENING_HEIGHT, {0, 0, -1});
    for (const float x : {-X, X})
        for (const float z : {-Z, Z}) on.box({x, (WALL - 0.06f) / 2, z}, {0.12f, WALL - 0.06f, 0.12f}, look.trim);
}

// Works in layers that stand further and further out from the wall: frame at 0.015, pane or
// shutters at 0.025, bars at about 0.03. Layers at an equal depth would flicker.
void add_window(Boards& on, const HouseWindow& window, const HouseLook& look) {
    const auto& [centre, right, out, width, height] = window;
    const WallSpot spot{centre, right, out};
    const float across = width / 2 + 0.06f, up = height / 2 + 0.06f;
    on.panel(spot, {-across, across, -up, up}, 0.015f, look.trim);
    if (look.lit) {
        on.panel_flat(spot, WallRect::around(0, 0, width, height), 0.025f, LAMPLIGHT, LAMPLIGHT);
        on.panel(spot, WallRect::around(0, 0, 0.05f, height), 0.032f, look.trim);
        on.panel(spot, WallRect::around(0, 0, width, 0.05f), 0.032f, look.trim);
    } else {
        constexpr float GAP = 0.012f;
        const Colour shutter = MeshKit::darker(look.walls, 0.22f);
        for (const float side : {-1.0f, 1.0f}) {
            // Two leaves with the frame showing between them. A width of 0.46 gives -0.23 to
            // -0.012 and 0.012 to 0.23.
            const float low = side < 0 ? -width / 2 : GAP, high = side < 0 ? -GAP : width / 2;
            on.panel(spot, {low, high, -height / 2, height / 2}, 0.025f, shutter);
            on.panel(spot, {low, high, -0.03f, 0.03f}, 0.033f, MeshKit::darker(shutter, 0.25f));
        }
    }
    // The sill slopes: its inner edge touches the wall and overlaps the frame by 0.02, while its
    // outer edge is 0.06 out and 0.04 lower.
    const float reach = across + 0.04f, sill = -up - 0.02f;
    on.quad(spot.point(-reach, sill, 0.06f), spot.point(reach, sill, 0.06f), spot.point(reach, sill + 0.04f, 0),
            spot.point(-reach, sill + 0.04f, 0), MeshKit::lighter(look.trim, 0.1f), {0, 1, 0});
}

void add_roof(Boards& on, const HouseLook& look) {
    constexpr int BANDS = 4;
    for (const float side : {1.0f, -1.0f}) {
        // Square to the slope from eave to ridge; side turns it to the half of the roof being
        // laid.
        const glm::vec3 normal(0, EAVE_Z, side * (RIDGE_Y - EAVE_Y));
        for (int i = 0; i < BANDS; ++i) {
            // Band 0 is the eave and band 4 the ridge, where the depth shrinks to 0 and both
            // halves meet.
            const auto at = [&](float x, int band) {
                const float share = static_cast<float>(band) / BANDS;
                return glm::vec3(x, glm::mix(EAVE_Y, RIDGE_Y, share), side * EAVE_Z * (1 - share));
            };
            on.quad(at(-EAVE_X, i), at(EAVE_X, i), at(EAVE_X, i + 1), at(-EAVE_X, i + 1),
                    i % 2 ? MeshKit::darker(look.roof, 0.08f) : look.roof, normal);
        }
        // The board along the eave, 0.02 beyond the roof's edge.
        on.panel({{0, EAVE_Y, 0}, {1, 0, 0}, {0, 0, side}}, {-EAVE_X, EAVE_X, -0.07f, 0.02f}, EAVE_Z + 0.02f,
                 look.trim);
    }
    for (const float end : {-1.0f, 1.0f}) {
        const glm::vec3 normal(end, 0, 0);
        // The gable starts at the wall's top, since ROOF - 0.03 is WALL, and ends a little below
        // the ridge so that it stays under the roof.
        on.tri({end * X, ROOF - 0.03f, -Z}, {end * X, ROOF - 0.03f, Z}, {end * X, RIDGE_Y - 0.04f, 0},
               MeshKit::darker(look.walls, 0.06f), normal);
        const float x = end * (EAVE_X + 0.01f);
        constexpr glm::vec3 DEEP(0, 0.09f, 0);
        for (const float z : {-EAVE_Z, EAVE_Z}) {
            const glm::vec3 eave(x, EAVE_Y, z), ridge(x, RIDGE_Y, 0);
            on.quad(eave, ridge, ridge - DEEP, eave - DEEP, look.trim, normal);
        }
    }
}

// A closed body around its middle, from its corners.
void add_hull(MeshBuilder& on, const glm::vec3& middle, std::initializer_list<std::array<glm::vec3, 4>> faces) {
    // The faces come in no fixed winding: floor and top list their corners in the same order. So
    // the way out is taken from the body's middle to the face's middle, which needs a convex body
    // with that middle inside it.
    for (const auto& [a, b, c, d] : faces) {
        const glm::vec3 out = (a + b + c + d) / 4.0f - middle;
        const auto corner = [&](const glm::vec3& at) { return MeshKit::Corner{at, out}; };
        MeshKit::quad(on, corner(a), corner(b), corner(c), corner(d));
    }
}

std::shared_ptr<Mesh> build_outline() {
    // PAD is how wide the rim shows. It widens the walls to 1.43 by 0.93 and the roof to 1.57 by
    // 1.07.
    constexpr float PAD = 0.07f, WX = X + PAD, WZ = Z + PAD, RX = EAVE_X + PAD, RZ = EAVE_Z + PAD;
    constexpr float LOW = EAVE_Y - PAD, HIGH = RIDGE_Y + PAD;
    MeshBuilder on;
    // From just over the grass up to the eaves: higher walls would break through the roof.
    constexpr float FOOT = 0.05f;
    // Takes -1 or 1 for the sides, and 0 or 1 for foot or eaves.
    const auto wall = [](float x, float y, float z) { return glm::vec3(x * WX, glm::mix(FOOT, EAVE_Y, y), z * WZ); };
    add_hull(on, {0, EAVE_Y / 2, 0},
             {{wall(-1, 0, -1), wall(1, 0, -1), wall(1, 0, 1), wall(-1, 0, 1)},
              {wall(-1, 1, -1), wall(1, 1, -1), wall(1, 1, 1), wall(-1, 1, 1)},
              {wall(-1, 0, 1), wall(1, 0, 1), wall(1, 1, 1), wall(-1, 1, 1)},
              {wall(-1, 0, -1), wall(1, 0, -1), wall(1, 1, -1), wall(-1, 1, -1)},
              {wall(1, 0, -1), wall(1, 0, 1), wall(1, 1, 1), wall(1, 1, -1)},
              {wall(-1, 0, -1), wall(-1, 0, 1), wall(-1, 1, 1), wall(-1, 1, -1)}});
    // The roof's body starts PAD below the eaves, where the walls' body ends, so the two overlap
    // and leave no gap.
    const auto eave = [](float x, float z) { return glm::vec3(x * RX, LOW, z * RZ); };
    const glm::vec3 west(-RX, HIGH, 0), east(RX, HIGH, 0);
    add_hull(on, {0, (LOW + HIGH) / 2, 0},
             {{eave(-1, -1), eave(1, -1), eave(1, 1), eave(-1, 1)},
              {eave(-1, 1), eave(1, 1), east, west},
              {eave(-1, -1), eave(1, -1), east, west},
              {eave(-1, -1), eave(-1, 1), west, west},
              {eave(1, -1), eave(1, 1), east, east}});
    return MeshKit::finish(on);
}

}  // namespace

HouseLook HouseLook::awake(const Colour& walls, const Colour& roof) {
    return {walls, roof, HouseColours::TRIM, HouseColours::DOOR, true};
}

const HouseLook& HouseLook::asleep() {
    // In the order walls, roof, trim, door; lit keeps its default.
    static constexpr HouseLook LOOK{TevUI::rgb(0x8f7458), TevUI::rgb(0x7a6650), TevUI::rgb(0x5e4630),
                                    TevUI::rgb(0x4e3420)};
    return LOOK;
}

const std::array<HouseWindow, 4>& HouseShape::windows() {
    // About 1.02 up and 0.75 to either side of the middle. Two windows are at +z and one at each
    // end; the door's side has none.
    constexpr float UP = 0.58f * WALL, ASIDE = 0.55f * X;
    static constexpr std::array<HouseWindow, 4> ALL = {{{{-ASIDE, UP, Z}, {1, 0, 0}, {0, 0, 1}, 0.46f, 0.5f},
                                                        {{ASIDE, UP, Z}, {1, 0, 0}, {0, 0, 1}, 0.46f, 0.5f},
                                                        {{-X, UP, 0}, {0, 0, 1}, {-1, 0, 0}, 0.4f, 0.46f},
                                                        {{X, UP, 0}, {0, 0, -1}, {1, 0, 0}, 0.4f, 0.46f}}};
    return ALL;
}

// Many players wear the same.
const std::shared_ptr<Mesh>& HouseShape::mesh_of(const HouseLook& look) {
    static std::map<std::string, std::shared_ptr<Mesh>> built;
    // Trim and door aren't part of the key. That holds while they follow from lit, as in awake and
    // asleep; a look that varies them on its own would get another one's mesh.
    std::shared_ptr<Mesh>& mesh = built[look.walls.to_hex() + look.roof.to_hex() + (look.lit ? "lit" : "")];
    if (mesh) return mesh;
    Boards on;
    add_walls(on, look);
    add_door(on, look);
    for (const HouseWindow& window : windows()) add_window(on, window, look);
    add_roof(on, look);
    // mesh refers to the map's own entry, so this also stores it for the next house. The entries
    // stay for as long as the program runs.
    return mesh = on.finish();
}

std::unique_ptr<Node3D> HouseShape::build(const HouseLook& look) {
    auto house = std::make_unique<Node3D>("House");
    house->make<MeshNode>(mesh_of(look), Boards::tiled_paint()).set_name("house");
    return house;
}

// Seen from inside: the house hides all of it but a rim.
std::unique_ptr<MeshNode> HouseShape::outline() {
    static const auto hull = build_outline();
    static const auto white = [] {
        auto paint = PlainMaterial::unlit();
        // The near sides of the hull would cover the house, so just the far ones are drawn. Hull
        // and paint are shared by all outlines.
        paint->faces = Faces::BACK;
        return paint;
    }();
    auto rim = std::make_unique<MeshNode>(hull, white);
    rim->set_name("outline");
    return rim;
}

std::unique_ptr<WorldText> HouseShape::label(const std::string& owner) {
    TextStyle style;
    style.size = 40;
    style.colour = TevUI::GOLD_LABEL;
    style.outline = 10;
    style.outline_colour = TevUI::PLUM;
    const SignLook look{.pixel = 0.0007f, .constant_size = true, .over_all = true, .priority = -1};
    auto name = std::make_unique<WorldText>(owner + "'s home", style, look);
    name->set_name("label");
    // Relative to the house it is added to, just above its top.
    name->set_position({0, HEIGHT + 0.25f, 0});
    WorldNames::tag(*name);
    return name;
}

// Draws an angle at each corner of each plot, all in one mesh. An empty list would give a mesh
// without faces, so HousesView asks first.
std::unique_ptr<MeshNode> HouseShape::site_marks(const std::vector<glm::vec3>& centres) {
    constexpr float INSIDE = 0.12f, MARK = 0.4f, WIDE = 0.05f, UP = 0.025f;
    constexpr Colour FAINT{0.82f, 0.82f, 0.78f, 0.32f};
    static const auto paint = [] {
        auto made = PlainMaterial::unlit({}, Blending::ALPHA);
        // The faint colour travels with the corners of the strips, so the paint has to read it
        // from there.
        made->vertex_colours = true;
        made->faces = Faces::BOTH;
        made->priority = WorldLook::BEFORE_THE_HOUR;
        return made;
    }();
    MeshBuilder on;
    const auto strip = [&](const glm::vec3& from, const glm::vec3& to) {
        // Turned a quarter within the ground plane. The two ends must differ, or there would be no
        // direction.
        const glm::vec3 way = glm::normalize(to - from), aside = glm::vec3(-way.z, 0, way.x) * (WIDE / 2);
        const auto corner = [&](const glm::vec3& at) { return MeshKit::Corner{at, {0, 1, 0}, {}, FAINT}; };
        MeshKit::quad(on, corner(from - aside), corner(to - aside), corner(to + aside), corner(from + aside));
    };
    for (const glm::vec3& centre : centres) {
        constexpr float HALF_X = 1.5f - INSIDE, HALF_Z = 1 - INSIDE;
        const glm::vec3 corners[] = {centre + glm::vec3(-HALF_X, UP, -HALF_Z), centre + glm::vec3(HALF_X, UP, -HALF_Z),
                                     centre + glm::vec3(HALF_X, UP, HALF_Z), centre + glm::vec3(-HALF_X, UP, HALF_Z)};
        // Goes round the plot, with % 4 leading from the last corner back to the first. A long
        // side of 2.76 gets 0.4 at either end and leaves 1.96 open.
        for (std::size_t i = 0; i < 4; ++i) {
            const glm::vec3 &from = corners[i], &to = corners[(i + 1) % 4], leg = glm::normalize(to - from) * MARK;
            strip(from, from + leg);
            strip(to - leg, to);
        }
    }
    auto marks = std::make_unique<MeshNode>(MeshKit::finish(on), paint);
    marks->set_name("Sites");
    return marks;
}
