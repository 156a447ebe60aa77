/*
 * Shows a rug flat, or partly unrolled as a shortened sheet with a roll at its moving edge.
 * unroll() and roll_up() call _begin() and then let a tween hand _lay() the share that lies flat;
 * _lie_flat() puts things back at the end. Rugs at rest share one material for each picture, so a
 * rug in motion changes a copy of its own.
 */
#include "rug.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "client/models/mesh_kit.h"
#include "client/models/model_pictures.h"
#include "objects.h"
#include "scene/tween.h"

namespace {

// FOOT is the edge at +z, which stays in place while the roll travels towards -z.
constexpr float LENGTH = 2.97f, WIDTH = 1.9f, FOOT = LENGTH / 2;
constexpr float ROLL = 0.15f, CORE = 0.04f;  // how thick it is, and the last of it
constexpr float OVER_FLOOR = 0.014f;
// With uv times scale plus offset, the sheet's u of 2/3 to 1/3 becomes 0 to 1, and so does its v
// of 1 to 0.5.
constexpr glm::vec2 UV_SCALE(-3, -2), UV_OFFSET(2, 2);

// Its picture shows once, and lies still while the rug unrolls. Its back is there for the outline, which is seen from
// inside.
const std::shared_ptr<Mesh>& sheet() {
    static const auto mesh = [] {
        constexpr float THICK = 0.005f;
        MeshBuilder on;
        for (const float up : {1.0f, -1.0f}) {
            const auto corner = [up](float x, float z) {
                const glm::vec2 uv((x > 0 ? 1.0f : 2.0f) / 3, z > 0 ? 0.5f : 1);
                const float y = up > 0 ? 0 : -THICK;
                return MeshKit::Corner{{x * WIDTH / 2, y, z * LENGTH / 2}, {0, up, 0}, uv, {}};
            };
            MeshKit::quad(on, corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1));
        }
        return MeshKit::finish(on);
    }();
    return mesh;
}

// Along its own y, in shades of the rug's colour.
const std::shared_ptr<Mesh>& roll() {
    static const auto mesh = [] {
        constexpr float HALF = WIDTH / 2;
        constexpr Colour BACK{0.78f, 0.76f, 0.74f}, BORDER{0.5f, 0.46f, 0.46f}, PALE{1, 0.98f, 0.94f};
        MeshBuilder on;
        const auto part = [&](float from, float to, const Colour& colour) {
            MeshKit::open_cyl(on, {0, from, 0}, {0, to, 0}, ROLL, ROLL, 16, colour);
        };
        for (const float side : {-1.0f, 1.0f}) {
            part(side * HALF, side * (HALF - 0.1f), BORDER);
            part(side * (HALF - 0.1f), side * (HALF - 0.14f), PALE);
            // Its turns show at the ends.
            for (int turn = 0; turn < 5; ++turn) {
                // Each disc is 0.03 smaller than the last and stands 0.001 further out, so the
                // larger one doesn't cover it.
                const float out = side * (HALF + 0.001f * static_cast<float>(turn)),
                            radius = ROLL - 0.03f * static_cast<float>(turn);
                MeshKit::cyl(on, {0, side * (HALF - 0.01f), 0}, {0, out, 0}, radius, radius, 14,
                             turn % 2 ? PALE : BORDER);
            }
        }
        part(-HALF + 0.14f, HALF - 0.14f, BACK);
        return MeshKit::finish(on);
    }();
    return mesh;
}

const std::shared_ptr<PlainMaterial>& paint_of(const std::string& picture) {
    static std::map<std::string, std::shared_ptr<PlainMaterial>> known;
    // A map's entries stay where they are as it grows, so the reference returned below remains
    // good.
    std::shared_ptr<PlainMaterial>& paint = known[picture];
    if (paint) return paint;
    paint = PlainMaterial::lit();
    paint->texture = ModelPictures::get(picture);
    paint->texture_scale = UV_SCALE;
    paint->texture_offset = UV_OFFSET;
    paint->cut_below = 0.5f;  // between the fringes
    return paint;
}

}  // namespace

bool Rug::has(std::string_view model) { return ModelPictures::exists(ModelPictures::of_rug(model)); }

Rug::Rug(std::string_view model, const Colour& colour)
    : Node3D("rug"),
      _sheet(make<MeshNode>(sheet())),
      _roll(make<MeshNode>(roll(), Objects::matt())),
      _at_rest(paint_of(ModelPictures::of_rug(model))) {
    _sheet.set_name("Laid");
    _sheet.set_surface_material(0, _at_rest);
    _roll.set_name("Roll");
    _roll.tint = colour;
    _lie_flat();
}

void Rug::unroll(double seconds) {
    // roll_up() leaves the rug hidden.
    set_visible(true);
    _begin(0);
    tween("roll")->run([this](float share) { _lay(share); }, seconds, Curve::SINE_OUT).at_end([this] { _lie_flat(); });
}

void Rug::roll_up(double seconds) {
    _begin(_laid);
    // Starts from what lies flat now, so a rug caught at 0.6 while unrolling is at 0.3 halfway
    // through, without a jump.
    tween("roll")
        ->run([this, from = _laid](float share) { _lay(from * (1 - share)); }, seconds, Curve::SINE_IN)
        .at_end([this] {
            // Hidden first, so the flat rug doesn't flash up. _lie_flat() sets _laid to 1, so the
            // 0 must come after it, and rolled_up() is called once the state is settled.
            set_visible(false);
            _lie_flat();
            _laid = 0;
            rolled_up();
        });
}

void Rug::_begin(float laid) {
    // Copied at the first movement and kept for later ones. Changing _at_rest instead would move
    // the picture on other rugs of the pattern.
    if (!_moving) _moving = std::make_shared<PlainMaterial>(*_at_rest);
    _sheet.set_surface_material(0, _moving);
    _roll.set_visible(true);
    _lay(laid);
}

void Rug::_lay(float share) {
    // Keeps the sheet's scale above zero; what is shorter than this is hidden.
    constexpr float LEAST = 0.002f;
    _laid = share;
    // The squares are mixed, not the radii, because the cloth left on the roll goes with the area
    // of its end. Half unrolled, the radius is about 0.11, not 0.095.
    const float flat = LENGTH * share, radius = std::sqrt(glm::mix(ROLL * ROLL, CORE * CORE, share));
    _sheet.set_visible(share > LEAST);
    _sheet.set_scale({1, 1, std::max(share, LEAST)});
    _sheet.set_position({0, OVER_FLOOR, FOOT - flat / 2});
    _moving->texture_scale = {UV_SCALE.x, UV_SCALE.y * share};
    // Keeps the picture still on the floor: at a share of 0.5 the scale is -1 and the offset 1.5,
    // so v runs from 1 at the foot to 0.5 at the roll.
    _moving->texture_offset = {UV_OFFSET.x, 1 + share};
    // Its y is its length, which stays as wide as the rug.
    _roll.set_scale({radius / ROLL, 1, radius / ROLL});
    _roll.set_position({0, radius + 0.002f, FOOT - flat - radius});
    // Turned by the way travelled over the mean radius of 0.095, about five turns for the whole
    // length. The quarter turn about z lays the mesh, built upright, across the rug.
    _roll.set_turn({-flat / ((ROLL + CORE) / 2), 0, PI / 2});
}

void Rug::_lie_flat() {
    _laid = 1;
    _sheet.set_surface_material(0, _at_rest);
    _sheet.set_visible(true);
    _sheet.set_scale(1);
    _sheet.set_position({0, OVER_FLOOR, 0});
    _roll.set_visible(false);
}

std::unique_ptr<Node3D> Rug::carried(const Colour& colour) {
    constexpr float SMALLER = 0.62f;  // than it lies on the floor, or nobody could hold it
    static const auto string = [] {
        MeshBuilder on;
        for (const float at : {-0.45f, 0.45f})
            MeshKit::cyl(on, {0, at - 0.02f, 0}, {0, at + 0.02f, 0}, ROLL + 0.008f, ROLL + 0.008f, 14,
                         {0.93f, 0.86f, 0.7f});
        return MeshKit::finish(on);
    }();
    auto all = std::make_unique<Node3D>("rolled_rug");
    for (const auto& mesh : {roll(), string}) {
        MeshNode& node = all->make<MeshNode>(mesh, Objects::matt());
        // The string has its colour in its corners and must not take the rug's tint.
        if (mesh != string) node.tint = colour;
        node.set_turn({0, 0, PI / 2});
        node.set_scale({SMALLER, SMALLER, SMALLER});
    }
    return all;
}
