/*
 * Shows water and mud being stirred, as rings on the surface and drops thrown up from it. The
 * public effects pick sizes, times and delays and pass them to _ring and throw_drops. Each of
 * those makes its swarm at first use and then adds entries that carry all the shader needs, so
 * nothing is moved here step by step.
 */
#include "client/effects/water_fx.h"

#include "client/world_look.h"
#include "scene/scene.h"
#include "scene/shapes.h"

namespace {

constexpr std::size_t RINGS = 48, DROPS = 128;
constexpr float GRAVITY = 22;
constexpr float LEAN = 0.8f;  // of all drops, where they are thrown along a way

constexpr Colour SPRAY{0.9f, 0.96f, 1, 0.95f}, MUD_SPRAY{0.66f, 0.54f, 0.38f}, MUD_DARK{0.16f, 0.12f, 0.08f};

constexpr WaterFx::Throw KICK{3, {2.8f, 3.8f}, {0.4f, 1}, {0.12f, 0.17f}, SPRAY};  // by whoever runs
constexpr WaterFx::Throw SPLASH{10, {3.4f, 4.6f}, {0.8f, 1.6f}, {0.16f, 0.23f}, SPRAY};
constexpr WaterFx::Throw SPLASH_BIG{18, {4.4f, 6}, {1.2f, 2.6f}, {0.17f, 0.26f}, SPRAY};
constexpr WaterFx::Throw MUD{7, {2.4f, 3.2f}, {0.4f, 1}, {0.15f, 0.22f}, MUD_SPRAY};
// Throws more drops than MUD, but no higher or farther.
constexpr WaterFx::Throw MUD_BIG{10, MUD.up, MUD.out, MUD.size, MUD_SPRAY};
constexpr WaterFx::Throw DRIP{6, {1.6f, 2.4f}, {0.3f, 0.7f}, {0.1f, 0.14f}, SPRAY};

constexpr float SINK_SECONDS = 1.1f, SINK_STRENGTH = 0.6f;

glm::vec3 along_ground(const glm::vec3& way, float length) {
    const glm::vec3 flat(way.x, 0, way.z);
    // A way without a part along the ground gives zero, so the drops then fly evenly to all sides.
    return glm::dot(flat, flat) > 1e-4f ? glm::normalize(flat) * length : glm::vec3(0);
}

std::shared_ptr<ShaderMaterial> look_of(const std::shared_ptr<Shader>& shader) {
    auto look = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    look->faces = Faces::BOTH;
    look->priority = WorldLook::BEFORE_THE_HOUR;
    return look;
}

std::shared_ptr<ShaderMaterial> ring_look(const GroundLook::CellPictures& ground) {
    static const auto shader = Shader::load("shaders/water_ring.glsl", Shader::Kind::UNLIT);
    auto look = look_of(shader);
    look->values.set("cells", ground.cells);
    look->values.set("sides", ground.sides);
    return look;
}

std::shared_ptr<ShaderMaterial> drop_look() {
    static const auto shader = Shader::load("shaders/water_drop.glsl", Shader::Kind::UNLIT);
    auto look = look_of(shader);
    // The shader must pull the drops down with the same gravity from which throw_drops reckons
    // their lifetime.
    look->values.set("gravity", GRAVITY);
    // One above the rings, to set the order between the two where they overlap.
    look->priority += 1;
    return look;
}

}  // namespace

void WaterFx::warm_up(SceneDrawer& drawer) {
    // Empty pictures will do, as it is the shader and its settings that are made ready.
    drawer.warm_up(*ring_look({}));
    drawer.warm_up(*drop_look());
}

void WaterFx::ripple(const glm::vec3& at, bool big, double delay, const glm::vec3& heading) {
    // Varies the radius by up to 12 percent, so that rings from repeated steps do not look alike:
    // a big one lies between 0.704 and 0.896.
    const float jitter = 1 + _any({-0.12f, 0.12f});
    _ring(big ? Ring{0.8f * jitter, 0.5f, 0.55f, 0.2f, 1} : Ring{0.55f * jitter, 0.6f, 0.45f, 0.2f, 1}, at, delay);
    if (big) throw_drops(KICK, at, delay, heading);
}

void WaterFx::splash(const glm::vec3& at, bool big, bool mud, double delay, const glm::vec3& heading) {
    // Mud gets one dark ring without an echo and its own drops, and leaves before the rings of
    // water.
    if (mud) {
        _ring({0.45f, 0.6f, 0.55f, 0.15f, 0, MUD_DARK}, at, delay);
        return throw_drops(big ? MUD_BIG : MUD, at, delay, heading);
    }
    const float radius = big ? 1.15f : 0.75f, seconds = big ? 0.9f : 0.75f;
    _ring({radius, seconds, 0.9f, 0.12f, 0.85f}, at, delay);
    // A smaller ring follows 0.12 s behind the first: for a big splash 0.69 wide against 1.15,
    // over 0.81 s instead of 0.9.
    _ring({radius * 0.6f, seconds * 0.9f, 0.6f, 0.1f}, at, delay + 0.12);
    throw_drops(big ? SPLASH_BIG : SPLASH, at, delay, heading);
}

void WaterFx::drip(const glm::vec3& at, double delay, const glm::vec3& heading) {
    throw_drops(DRIP, at, delay, heading);
}

// A small splash, and then a slow ring that starts 0.3 s later, once the splash is under way.
void WaterFx::plop(const glm::vec3& at) {
    splash(at, false);
    _ring({0.7f, SINK_SECONDS, 0.8f * SINK_STRENGTH, 0.25f}, at, 0.3);
}

// The radius grows with size but never starts from nothing: size 1 gives 0.9. The last time there
// are two rings instead, of 1 and 0.65, the second a quarter of a second later.
void WaterFx::float_ring(const glm::vec3& at, float size, bool last) {
    if (!last) return _ring({0.55f * size + 0.35f, 1.6f, 0.32f, 0.55f}, at);
    _ring({0.6f * size + 0.4f, SINK_SECONDS, SINK_STRENGTH, 0.35f, 0.6f}, at);
    _ring({0.35f * size + 0.3f, 0.8f * SINK_SECONDS, 0.8f * SINK_STRENGTH, 0.2f}, at, 0.25);
}

void WaterFx::body_ring(const glm::vec3& at) { _ring({0.8f, 1.8f, 0.38f, 0.4f}, at); }

void WaterFx::clear() {
    // A swarm does not exist before its first use, so either may still be null.
    if (_rings) _rings->clear();
    if (_drops) _drops->clear();
}

void WaterFx::_ring(const Ring& ring, const glm::vec3& at, double delay) {
    constexpr float ABOVE = 0.025f;
    // _ground is read just this once, when the first ring is made, so it has to be set by then.
    if (!_rings) _rings = _clock.add_swarm("WaterRings", Shapes::plane({2, 2}), RINGS, ring_look(_ground));
    // Lifted a little, or the flat ring would lie in the surface itself and flicker against it.
    _rings->add({.place = placement(at + glm::vec3(0, ABOVE, 0), glm::vec3(0), glm::vec3(ring.radius)),
                 .numbers = {ring.seconds, ring.strength, ring.start},
                 .colour = {ring.colour.r, ring.colour.g, ring.colour.b, ring.echo},
                 .seconds = ring.seconds,
                 .delay = delay});
}

void WaterFx::throw_drops(const Throw& drops, const glm::vec3& at, double delay, const glm::vec3& heading) {
    if (!_drops) _drops = _clock.add_swarm("WaterDrops", Shapes::quad({1, 1}), DROPS, drop_look());
    // Added to a direction of length 1, this lean makes a drop thrown straight ahead go 1.8 times
    // as far and one thrown back 0.2 times, so all still leave the middle.
    const glm::vec3 ahead = along_ground(heading, LEAN);
    for (int i = 0; i < drops.drops; ++i) {
        // Each drop has its own slice of the circle and strays by at most 0.35 of it. With 10
        // drops that is 12.6 of 36 degrees, so neighbours stay at least 10.8 degrees apart.
        const float angle = (static_cast<float>(i) + _any({-0.35f, 0.35f})) * 2 * PI / static_cast<float>(drops.drops);
        const glm::vec3 way = glm::vec3(std::cos(angle), 0, std::sin(angle)) + ahead;
        const float up = _any(drops.up);
        const glm::vec3 out = way * _any(drops.out);
        // A drop lives until it is back at the height it started from: thrown up at 4.4 under a
        // gravity of 22, that takes 0.4 s.
        _drops->add({.place = placement(at + way * _any({0.05f, 0.18f}), glm::vec3(0), glm::vec3(_any(drops.size))),
                     .numbers = {out.x, up, out.z},
                     .colour = drops.colour,
                     .seconds = 2 * up / GRAVITY,
                     .delay = delay});
    }
}
