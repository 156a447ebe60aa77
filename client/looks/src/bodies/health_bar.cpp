/*
 * Draws a bar of health and, under it, a thin strip for the time that is left to live. Both
 * setters store a share from 0 to 1 and call _draw, which builds the whole mesh anew from the two
 * shares. The life strip then shrinks by itself through a tween that redraws on its way, while
 * health changes only when it is set.
 */
#include "client/bodies/health_bar.h"

#include <algorithm>

#include "scene/mesh_builder.h"

namespace {

constexpr float WIDTH = 0.7f, HEIGHT = 0.13f, EDGE = 0.025f;
constexpr float LIFT = 0.16f;  // of its middle over the node
// The gap is 0.065 + 0.0225 + 0.01 = 0.0975 between the two middles, which leaves 0.01 free
// between the strips.
constexpr float LIFE_HEIGHT = 0.045f, LIFE_GAP = HEIGHT * 0.5f + LIFE_HEIGHT * 0.5f + 0.01f;
constexpr float LOW = 0.34f;

constexpr Colour TRACK{0.16f, 0.13f, 0.21f, 0.9f};
constexpr Colour FILL{0.49f, 0.77f, 0.42f};
constexpr Colour FILL_LOW{0.83f, 0.33f, 0.24f};
constexpr Colour LIFE{0.74f, 0.82f, 0.92f, 0.95f};

// All bars are drawn alike: toward the camera, over the whole world.
const std::shared_ptr<Material>& paint() {
    // One material serves all bars, so the colours have to come from the corners of each mesh.
    static const std::shared_ptr<Material> made = [] {
        auto material = PlainMaterial::unlit({}, Blending::ALPHA);
        material->vertex_colours = true;
        material->facing = Facing::CAMERA;
        material->depth_test = DepthTest::OFF;
        material->hazed = false;
        material->priority = 10;
        return material;
    }();
    return made;
}

// A strip that begins at the left and has a share of the width.
void add_strip(MeshBuilder& on, float middle_y, float width, float height, float share, const Colour& colour) {
    // With a width of 0.7 and a share of 0.5 the strip goes from -0.35 to 0, so it empties toward
    // the left.
    const float left = -width / 2, right = left + width * share, low = middle_y - height / 2, high = low + height;
    on.set_colour(colour);
    on.add_triangle({left, low, 0}, {left, high, 0}, {right, high, 0});
    on.add_triangle({left, low, 0}, {right, high, 0}, {right, low, 0});
}

}  // namespace

HealthBar::HealthBar(float height, bool show_health)
    : Node3D("HealthBar"), _bar(make<MeshNode>(std::make_shared<Mesh>(), paint())), _shows_health(show_health) {
    _bar.set_position({0, LIFT, 0});
    // The bounds are set once, while the mesh is still empty, and are equal on all axes because
    // the bar turns with the camera.
    _bar.set_bounds(Box::around(glm::vec3(0), glm::vec3(WIDTH)));
    set_height(height);
    _draw();
}

void HealthBar::set_height(float height) { set_position({position().x, height, position().z}); }

void HealthBar::set_health(int hp, int hp_max) {
    // Without a maximum the bar is full. 30 of 100 gives 0.3, which is under LOW and changes the
    // colour.
    const float share = hp_max > 0 ? std::clamp(static_cast<float>(hp) / static_cast<float>(hp_max), 0.0f, 1.0f) : 1.0f;
    // An equal share needs no new mesh.
    if (share == _health) return;
    _health = share;
    _draw();
}

void HealthBar::set_life(double left_ms, double total_ms) {
    // A negative rest or a total of nothing leaves the strip as it is.
    if (left_ms < 0 || total_ms <= 0) return;
    const auto share = static_cast<float>(std::clamp(left_ms / total_ms, 0.0, 1.0));
    _life = share;
    _draw();
    tween("life")->run(
        [this, share](float passed) {
            // With 3000 of 12000 ms left, the strip starts at 0.25, is at 0.125 halfway, and is
            // gone after 3 seconds.
            _life = share * (1 - passed);
            _draw();
        },
        left_ms / 1000);
}

void HealthBar::_draw() {
    MeshBuilder on;
    if (_shows_health) {
        // The track must be added before the filling, since without a depth test the later strip
        // covers the earlier.
        add_strip(on, 0, WIDTH, HEIGHT, 1, TRACK);
        add_strip(on, 0, WIDTH - 2 * EDGE, HEIGHT - 2 * EDGE, _health, _health < LOW ? FILL_LOW : FILL);
    }
    if (_life > 0) add_strip(on, -LIFE_GAP, WIDTH, LIFE_HEIGHT, _life, LIFE);
    _bar.mesh()->clear();
    if (on.corner_count() > 0) _bar.mesh()->add(on.take());
}
