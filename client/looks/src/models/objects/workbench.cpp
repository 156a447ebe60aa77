// A carpenter's bench, three cells long, with all that lies on it.
#include "workbench.h"

#include <array>
#include <cmath>

#include "client/models/mesh_kit.h"
#include "client/sky/atmosphere.h"
#include "client/theme/tev_ui.h"
#include "core/files.h"
#include "objects.h"

namespace {

using MeshKit::darker;
using TevUI::rgb;

// The slab's underside is at TOP_Y - THICK = 1.11, where the legs and the upper rails end. Its
// front edge is at -0.525 + 0.95 = 0.425.
constexpr float TOP_Y = Workbench::TOP_Y, THICK = 0.13f, LENGTH = 2.86f, DEPTH = 0.95f, BACK = -0.525f,
                FRONT = BACK + DEPTH;
// The legs are 0.17 thick, so their inner faces stand at 1.22 - 0.085 = 1.135 on either side and
// the gap is twice that, 2.27. Whoever moves LEG_X or changes the thickness must change
// BETWEEN_LEGS too.
constexpr float LEG_X = 1.22f, LEG_FRONT = 0.27f, LEG_BACK = -0.38f, BETWEEN_LEGS = 2.27f;
// The upper face of the boards that add_frame lays: 0.33 + 0.035 / 2.
constexpr float SHELF_Y = 0.3475f;
constexpr std::array OAK = {rgb(0x8f5d34), rgb(0x84552f), rgb(0x966439), rgb(0x7f512d), rgb(0x8b5a32)};
constexpr Colour FRAME = rgb(0x6a4323), RAIL = rgb(0x70482a), PALE = rgb(0xddb77c), SHAVING = rgb(0xecd09a);
constexpr Colour BEECH = rgb(0xa9774a), HANDLE = rgb(0xc79a63), IRON = rgb(0x2f2f33), STEEL = rgb(0xb3b9c2);

// Takes degrees and gives radians.
float degrees(float of) { return glm::radians(of); }

void add_frame(MeshBuilder& on) {
    for (const float x : {-LEG_X, LEG_X})
        for (const float z : {LEG_FRONT, LEG_BACK})
            MeshKit::box(on, {x, (TOP_Y - THICK) / 2, z}, {0.17f, TOP_Y - THICK, 0.17f}, FRAME);
    // The rails reach up to 1.035 + 0.075 = 1.11, the slab's underside, and are flush with the
    // outer faces of the legs at 0.355 and -0.465.
    for (const float z : {0.325f, -0.435f}) MeshKit::box(on, {0, 1.035f, z}, {BETWEEN_LEGS, 0.15f, 0.06f}, RAIL);
    for (const float x : {-LEG_X, LEG_X}) {
        // Set midway between the front and back legs, whose gap runs from -0.295 to 0.185 and so
        // is 0.48 long.
        MeshKit::box(on, {x, 1.035f, -0.055f}, {0.06f, 0.15f, 0.48f}, RAIL);
        MeshKit::box(on, {x, 0.26f, -0.055f}, {0.09f, 0.1f, 0.48f}, RAIL);
    }
    for (const float z : {LEG_FRONT, LEG_BACK}) MeshKit::box(on, {0, 0.26f, z}, {BETWEEN_LEGS, 0.1f, 0.08f}, RAIL);
    // Starting two colours further on gives the shelf another order of shades than the planks
    // above.
    for (std::size_t i = 0; i < 4; ++i)
        MeshKit::box(on, {0, 0.33f, -0.3f + 0.165f * static_cast<float>(i)}, {BETWEEN_LEGS, 0.035f, 0.13f},
                     darker(OAK[(i + 2) % OAK.size()], 0.08f));
}

void add_top(MeshBuilder& on) {
    // Five planks and four gaps fill the depth exactly: (0.95 - 0.024) / 5 = 0.1852 each. The 4
    // and the 5 are tied to the size of OAK, which decides how many planks are laid.
    constexpr float GAP = 0.006f, PLANK = (DEPTH - 4 * GAP) / 5, Y = TOP_Y - THICK / 2;
    for (std::size_t i = 0; i < OAK.size(); ++i)
        MeshKit::box(on, {0, Y, BACK + PLANK / 2 + static_cast<float>(i) * (PLANK + GAP)}, {LENGTH, THICK, PLANK},
                     OAK[i]);
    // Thin caps that begin where the planks end: 1.434 less half of 0.008 is 1.43, half of LENGTH.
    for (const float x : {-1.434f, 1.434f})
        MeshKit::box(on, {x, Y, -0.05f}, {0.008f, 0.12f, 0.94f}, darker(OAK[3], 0.25f));
}

void add_vise(MeshBuilder& on) {
    constexpr float X = -0.92f, Y = 1.07f, BAR = 0.635f;
    // The jaw's back touches the slab's front edge and its top, 1.09 + 0.15, is level with TOP_Y.
    // The screw below starts at the jaw's face, 0.425 + 0.08 = 0.505.
    MeshKit::box(on, {X, 1.09f, FRONT + 0.04f}, {0.42f, 0.3f, 0.08f}, darker(OAK[2], 0.06f));
    MeshKit::cyl(on, {X, Y, 0.505f}, {X, Y, 0.665f}, 0.034f, 0.034f, 10, IRON);
    MeshKit::cyl(on, {X - 0.19f, Y, BAR}, {X + 0.19f, Y, BAR}, 0.018f, 0.018f, 8, HANDLE);
    for (const float side : {-1.0f, 1.0f})
        MeshKit::cyl(on, {X + side * 0.19f, Y, BAR}, {X + side * 0.225f, Y, BAR}, 0.03f, 0.03f, 8, BEECH);
}

void add_shelf_things(MeshBuilder& on) {
    constexpr Colour BOX = rgb(0x7c4b28), LID = rgb(0x6a3f21);
    constexpr float X = 0.68f, Z = -0.05f;
    for (int i = 0; i < 3; ++i) {
        const auto up = static_cast<float>(i);
        // Each board is 0.04 high but raised by 0.042, so no two faces coincide. The turns come
        // out as -2, 0 and 2 degrees.
        MeshKit::box(on, {-0.42f + 0.03f * up, SHELF_Y + 0.02f + 0.042f * up, -0.06f + 0.015f * up},
                     {1.1f, 0.04f, 0.22f}, darker(PALE, 0.06f * up), degrees(2 * up - 2));
    }
    MeshKit::box(on, {X, 0.4575f, Z}, {0.42f, 0.2f, 0.26f}, BOX);
    MeshKit::box(on, {X, 0.5625f, Z}, {0.44f, 0.012f, 0.27f}, LID);
    MeshKit::cyl(on, {X - 0.16f, 0.6175f, Z}, {X + 0.16f, 0.6175f, Z}, 0.014f, 0.014f, 6, HANDLE);
    for (const float side : {-0.16f, 0.16f}) MeshKit::box(on, {X + side, 0.5925f, Z}, {0.02f, 0.06f, 0.02f}, LID);
}

// A ribbon of wood, curled one and a quarter times.
void add_curl(MeshBuilder& on, const glm::vec3& at, float radius) {
    constexpr int STEPS = 14;
    constexpr glm::vec3 HALF(0.017f, 0, 0);
    const float yaw = Workbench::turn_of(at) * 2 * PI;
    const auto bend = [](int i) { return static_cast<float>(i) / STEPS * 2 * PI * 1.25f; };
    // The ribbon's middle line winds inward to 0.55 of the radius and drifts 0.02 sideways, so the
    // last quarter turn does not run into the first. Its centre lies one radius up, so no point
    // falls below the given place.
    const auto point = [&](int i) {
        const float share = static_cast<float>(i) / STEPS, thin = radius * (1 - 0.45f * share);
        return glm::vec3(0.02f * share, radius + thin * std::sin(bend(i)), thin * std::cos(bend(i)));
    };
    for (int i = 0; i < STEPS; ++i)
        for (const float side : {1.0f, -1.0f}) {
            // Both faces use the same points, with opposite normals and different shades, so that
            // the ribbon has an inside as well as an outside.
            const auto corner = [&](int k, const glm::vec3& off) {
                const glm::vec3 out(0, std::sin(bend(k)), std::cos(bend(k)));
                return MeshKit::Corner{at + MeshKit::turned(point(k) + off, yaw),
                                       side * MeshKit::turned(out, yaw),
                                       {},
                                       side > 0 ? SHAVING : darker(SHAVING, 0.12f)};
            };
            MeshKit::quad(on, corner(i, -HALF), corner(i, HALF), corner(i + 1, HALF), corner(i + 1, -HALF));
        }
}

void add_tools(MeshBuilder& on) {
    // The centre is half the board's height above TOP_Y, so it rests on the slab. The literal
    // heights below are worked out in the same way and do not follow a change of TOP_Y.
    MeshKit::box(on, {-0.2f, 1.2625f, 0.04f}, {1.15f, 0.045f, 0.21f}, PALE, degrees(-8));
    for (const glm::vec2& at : {glm::vec2(0.43f, 0.12f), {0.52f, -0.04f}, {0.36f, -0.07f}, {0.6f, 0.2f}})
        add_curl(on, {at.x, TOP_Y, at.y}, 0.034f);
    MeshKit::cyl(on, {0.62f, 1.312f, -0.28f}, {0.62f, 1.312f, -0.04f}, 0.072f, 0.072f, 12, BEECH);
    MeshKit::cyl(on, {0.68f, 1.282f, -0.16f}, {1.02f, 1.264f, -0.06f}, 0.024f, 0.022f, 8, HANDLE);

    const glm::vec3 saw(1.05f, 1.244f, 0.2f), square(-1.05f, 1.252f, -0.12f);
    const float saw_yaw = degrees(28), square_yaw = degrees(12);
    MeshKit::box(on, saw, {0.52f, 0.006f, 0.13f}, STEEL, saw_yaw);
    // The offset is turned by the saw's own yaw, so the grip stays joined to the blade at any
    // angle.
    MeshKit::box(on, saw + MeshKit::turned({0.32f, 0.012f, 0}, saw_yaw), {0.15f, 0.03f, 0.12f}, rgb(0x7a3f22), saw_yaw);
    MeshKit::box(on, square, {0.05f, 0.024f, 0.2f}, rgb(0x4a2f1a), square_yaw);
    MeshKit::box(on, square + MeshKit::turned({0.14f, -0.006f, -0.085f}, square_yaw), {0.26f, 0.006f, 0.035f}, STEEL,
                 square_yaw);

    constexpr std::array HANDLES = {rgb(0xb5814f), rgb(0x9c6b40), rgb(0xc4925e), rgb(0x8f5d34)};
    constexpr float RACK_Z = -0.48f;
    MeshKit::box(on, {-0.25f, 1.3f, RACK_Z}, {0.7f, 0.12f, 0.05f}, darker(OAK[1], 0.1f));
    for (std::size_t i = 0; i < HANDLES.size(); ++i) {
        const float x = -0.5f + 0.165f * static_cast<float>(i), top = i % 2 ? 1.45f : 1.48f;
        MeshKit::cyl(on, {x, 1.36f, RACK_Z}, {x, top, RACK_Z}, 0.019f, 0.016f, 8, HANDLES[i]);
        MeshKit::cyl(on, {x, top, RACK_Z}, {x, top + 0.015f, RACK_Z}, 0.022f, 0.022f, 8, IRON);
    }
}

}  // namespace

// The same for the same place, whatever its height.
float Workbench::turn_of(const glm::vec3& place) {
    // The large factor gives places close together unrelated fractions, and double keeps rounding
    // from being magnified with them. Taking off the floor keeps negative waves in range too: -3.2
    // gives 0.8.
    const double wave =
        std::sin(12.9898 * static_cast<double>(place.x) + 78.233 * static_cast<double>(place.z)) * 43758.5453;
    return static_cast<float>(wave - std::floor(wave));
}

const Objects::Pieces& Objects::table() {
    // Built at the first call and kept, so later calls return the same pieces.
    static const Pieces pieces = [] {
        MeshBuilder on;
        add_frame(on);
        add_top(on);
        add_vise(on);
        add_shelf_things(on);
        add_tools(on);
        // These shavings lie on the floor in front of the legs, hence the height 0.
        for (const glm::vec2& at : {glm::vec2(-0.35f, 0.4f), {-0.2f, 0.44f}, {0.15f, 0.38f}, {0.75f, 0.42f}})
            add_curl(on, {at.x, 0, at.y}, 0.04f);
        return Pieces{{"Bench", MeshKit::finish(on), matt()}};
    }();
    return pieces;
}

// --- The hero's ---

HeroBench::HeroBench() : Node3D("oba_bench") {
    // Only the table is scaled, which brings its top to 1.24 * 0.8 = 0.992. The land and the glow
    // hang on the bench itself, so their places are unscaled and must be set anew if this changes.
    constexpr float SMALLER = 0.8f;
    constexpr glm::vec3 LAND_AT(-0.15f, 1.04f, -0.05f), GLOW_AT(-0.15f, 1.52f, -0.05f);
    static const auto island = read_mesh(GameFiles::read("models/oba_bench_land.mesh").value_or(""));
    static const auto land_paint = PlainMaterial::vertex_coloured(0.9f);
    static const auto glow_paint = Atmosphere::halo_material({0.4f, 0.34f, 0.2f});
    Node3D& table = make<Node3D>("Table");
    Objects::add(Objects::table(), table);
    table.set_scale(SMALLER);
    MeshNode& land = make<MeshNode>(island, land_paint);
    land.set_name("Land");
    land.set_position(LAND_AT);
    land.set_yaw(PI / 2);
    Objects::add_glow(*this, "Glow", glow_paint, {0.8f, 0.5f}, GLOW_AT);
}
