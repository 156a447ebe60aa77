/*
 * Shows small lights that hover over cells, and stars, hail and lightning that come down on them.
 * set_lights gets the whole list each time and compares it by id with _lights: new lights grow,
 * moved ones glide, and those no longer listed shrink away. fall picks an effect by its kind, and
 * the effect builds its own nodes. Nodes that are on their way out free themselves when their
 * tween ends, so nobody has to keep hold of them.
 */
#include "client/sky/sky_things_node.h"

#include <algorithm>
#include <array>
#include <set>

#include "client/sky/fireflies.h"
#include "client/world_look.h"
#include "scene/scene.h"
#include "scene/shapes.h"
#include "ui/screen.h"

namespace {

// How the lights of one kw look. size is the scale of a unit square, low and high bound the random
// height, and reach, speed and pulse go to the shader as they are.
struct LightLook {
    int kw;
    Colour colour;
    float size;
    float low, high;  // above the ground
    float reach, speed, pulse;
};
constexpr std::array<LightLook, 2> LIGHTS = {{{56, {0.86f, 1, 0.38f}, 0.9f, 0.8f, 1.5f, 0.22f, 0.8f, 2.6f},
                                              {38, {0.55f, 0.95f, 1}, 1.5f, 0.35f, 0.8f, 0.32f, 0.35f, 1.1f}}};

constexpr int OVER_THE_WORLD = 50;

// Null for a kw without a look. set_lights drops such rows, which is why _spot_of and _add_light
// may dereference the result unchecked.
const LightLook* look_of(int kw) {
    const auto found =
        std::find_if(LIGHTS.begin(), LIGHTS.end(), [kw](const LightLook& look) { return look.kw == kw; });
    return found == LIGHTS.end() ? nullptr : &*found;
}

const std::shared_ptr<Mesh>& square() {
    // One by one, so that a node's scale is its size in the world.
    static const auto square = Shapes::quad({1, 1});
    return square;
}

// One for all lights of a kind.
const std::shared_ptr<ShaderMaterial>& material_for(const LightLook& look) {
    static std::array<std::shared_ptr<ShaderMaterial>, LIGHTS.size()> all;
    // The place in LIGHTS is worked out from the address, so look has to be a reference into
    // LIGHTS; a copy would give a wild index.
    auto& material = all[static_cast<std::size_t>(&look - LIGHTS.data())];
    if (material) return material;
    static const auto shader = Shader::load("shaders/sky_light.glsl", Shader::Kind::UNLIT);
    material = std::make_shared<ShaderMaterial>(shader, Blending::ADD);
    material->facing = Facing::CAMERA;
    material->hazed = false;
    material->values.set("dot_tex", Fireflies::dot());
    material->values.set("colour", look.colour);
    material->values.set("reach", look.reach);
    material->values.set("speed", look.speed);
    material->values.set("pulse_speed", look.pulse);
    return material;
}

Cell cell_of(const Value& row) { return {int_of<int>(row, "x"), int_of<int>(row, "y")}; }

glm::vec3 up(float by) { return {0, by, 0}; }

}  // namespace

void SkyThingsNode::warm_up(SceneDrawer& drawer) {
    // material_for makes each material here on its first call, and the lights later get the very
    // same ones.
    for (const LightLook& look : LIGHTS) drawer.warm_up(*material_for(look));
}

// --- Lights ---

void SkyThingsNode::set_lights(const Value& payload) {
    std::set<std::string> seen;
    for (const Value& row : payload["lights"].items()) {
        const std::string& id = text_of(row, "id");
        const int kw = int_of<int>(row, "kw");
        // A row skipped here isn't in seen either, so a light already shown under that id ends
        // below.
        if (id.empty() || !look_of(kw)) continue;
        seen.insert(id);
        const Cell cell = cell_of(row);
        const auto known = _lights.find(id);
        if (known == _lights.end()) {
            _add_light(id, kw, cell);
        } else if (known->second.cell != cell) {
            // Set before the glide, so that the same cell in the next payload doesn't start the
            // glide over.
            known->second.cell = cell;
            if (MeshNode* const node = known->second.node.get())
                node->tween("glide")->to(Drive::position(*node), _spot_of(id, kw, cell), GLIDE_SEC, Curve::SINE_IN_OUT);
        }
    }
    const Value::Array& caught = payload["caught"].items();
    std::erase_if(_lights, [&](const auto& entry) {
        // The entry goes at once, while its node still plays its end. An id that comes back
        // meanwhile therefore gets a new node.
        if (seen.count(entry.first)) return false;
        const bool is_caught =
            std::any_of(caught.begin(), caught.end(), [&](const Value& one) { return one.as_text() == entry.first; });
        if (MeshNode* const node = entry.second.node.get()) _end_light(*node, is_caught);
        return true;
    });
}

// The same in its cell for as long as it lives.
glm::vec3 SkyThingsNode::_spot_of(const std::string& id, int kw, const Cell& cell) const {
    const LightLook& look = *look_of(kw);
    // Seeded by the id, so the offset within the cell is the same on each call and a light that
    // moves keeps its place relative to the ground.
    Random chance = Random::from_text(id);
    // The order of the draws is part of the result: aside, then lift, then the one for z. A draw
    // put in between would move the lights.
    const double aside = chance.real(-0.25, 0.25), lift = chance.real(look.low, look.high);
    return ground_at(cell) + glm::vec3(aside, lift, chance.real(-0.25, 0.25));
}

void SkyThingsNode::_add_light(const std::string& id, int kw, const Cell& cell) {
    const LightLook& look = *look_of(kw);
    MeshNode& node = make<MeshNode>(square(), material_for(look));
    node.set_name("light_" + id);
    node.widen_bounds(1);
    node.set_position(_spot_of(id, kw, cell));
    // Starts tiny and grows to look.size, 0.9 for the first look and 1.5 for the second.
    node.set_scale(0.01f);
    node.set_yaw(static_cast<float>(Random::from_text(id).real(0, 2 * PI)));  // by which it flies: it faces the camera
    node.tween("grow")->to(Drive::scale(node), glm::vec3(look.size), GROW_SEC, Curve::SINE_IN_OUT);
    _lights[id] = {node, kw, cell};
}

void SkyThingsNode::_end_light(MeshNode& light, bool is_caught) {
    // Gives the name free, since a new light of the same id may take it while this one still
    // shrinks.
    light.set_name("");
    // Even a caught light may find no body. It then shrinks on the spot, though still within
    // CAUGHT_SEC.
    const std::optional<glm::vec3> body = is_caught ? body_at() : std::nullopt;
    const double seconds = is_caught ? CAUGHT_SEC : GROW_SEC;
    const auto tween = light.tween("grow");
    if (body) {
        // The goal is read once, so the light flies to where the body is now and doesn't follow
        // it. Both tweens take the same seconds, so it arrives as it is freed.
        light.tween("glide")->to(Drive::position(light), *body + up(1), seconds, Curve::QUAD_IN);
        tween->to(Drive::scale(light), glm::vec3(0.05f), seconds, Curve::QUAD_IN);
    } else {
        tween->to(Drive::scale(light), glm::vec3(0.01f), seconds);
    }
    tween->at_end([&light] { light.free_later(); });
}

// --- Falls ---

void SkyThingsNode::fall(const Value& payload) {
    const std::string& kind = text_of(payload, "kind");
    // One second when nothing is given, and never under 0.05, so an inSec of 0 still leaves time
    // for a short fall.
    const double seconds = std::max(real_of(payload, "inSec", 1), 0.05);
    const Cell cell = cell_of(payload);
    // An unknown kind shows nothing. Lightning strikes at once, whatever inSec says.
    if (kind == "star") _fall_star(cell, seconds);
    if (kind == "hail") _fall_hail(cell, payload["stones"], seconds);
    if (kind == "lightning") _strike(cell);
}

MeshNode& SkyThingsNode::_spark(const glm::vec3& at, float size, const Colour& colour) {
    // Each spark has a material of its own, which lets _burst turn off its depth test and fade it
    // without touching other sparks.
    const auto glow = PlainMaterial::unlit(colour, Blending::ADD);
    glow->facing = Facing::CAMERA;
    glow->faces = Faces::BOTH;
    glow->hazed = false;
    glow->texture = Fireflies::dot();
    MeshNode& spark = make<MeshNode>(Shapes::quad({size, size}), glow);
    spark.widen_bounds(4);
    spark.set_position(at);
    return spark;
}

void SkyThingsNode::_burst(const glm::vec3& at, float size, const Colour& colour, double seconds) {
    MeshNode& spark = _spark(at, size, colour);
    spark.material()->depth_test = DepthTest::OFF;  // the ground would cut it in half
    spark.set_scale(0.3f);
    // Growing takes the first 40 percent of the time that fading takes: with 0.7 seconds it is
    // full size after 0.28.
    spark.tween()
        ->to(Drive::scale(spark), glm::vec3(1), seconds * 0.4)
        .to(Drive::alpha(spark), 0.0f, seconds)
        .at_end([&spark] { spark.free_later(); });
}

void SkyThingsNode::_fall_star(const Cell& cell, double seconds) {
    constexpr int TAIL = 32;  // so many that it doesn't fall into beads
    // The offset is fixed, so stars come down from the same side, along a path about 16 long.
    const glm::vec3 end = ground_at(cell) + up(0.25f), start = end + glm::vec3(-8, 13, -5);
    Node3D& star = make<Node3D>("star");
    std::array<MeshNode*, TAIL + 1> parts{};
    for (int i = TAIL; i >= 0; --i) {
        // Runs from -0.75 just behind the head to 7 at the tip, so size falls from 1.29 to 0.36
        // and alpha from about 0.43 to 0.085.
        const float back = static_cast<float>(i) / 4 - 1;
        MeshNode& part = i == 0 ? _spark(start, 1.6f, {1, 0.95f, 0.75f})
                                : _spark(start, 1.2f - 0.12f * back, {0.8f, 0.85f, 1, 0.4f - 0.045f * back});
        // Under the star, so that freeing the star takes its parts along. The pointers in parts
        // are used only by the star's own tween.
        part.move_under(star);
        parts[static_cast<std::size_t>(i)] = &part;
    }
    const auto fly = [parts, start, end](float share) {
        for (std::size_t i = 0; i < parts.size(); ++i) {
            // Each part lags 0.01 behind the one before it, and the square makes the fall speed
            // up. At share 0.5 the head has gone 0.25 of the way and the last part, at 0.18, about
            // 0.03. The max holds parts at the start until their turn.
            const float own = std::max(share - 0.01f * static_cast<float>(i), 0.0f);
            parts[i]->set_position(glm::mix(start, end, own * own));
        }
    };
    star.tween()->run(fly, seconds).at_end([this, &star, end] {
        star.free_later();
        _burst(end, 2.6f, {1, 0.92f, 0.7f}, 0.7);
    });
}

void SkyThingsNode::_fall_hail(const Cell& cell, const Value& stones, double seconds) {
    constexpr int FOR_THE_LOOK = 24;
    // Shared by all drops of this fall, so a change to it shows on every one of them.
    const auto ice = PlainMaterial::unlit({0.93f, 0.97f, 1, 0.85f}, Blending::ALPHA);
    ice->facing = Facing::CAMERA_UPRIGHT;
    ice->faces = Faces::BOTH;
    ice->writes_depth = true;  // so that the hour colours it before the sky, too
    ice->priority = WorldLook::BEFORE_THE_HOUR;
    // The stones given land in their own cells at their own times; the loop after it only fills
    // the surroundings up to three cells away.
    for (const Value& stone : stones.items()) _fall_drop(cell_of(stone), ice, real_of(stone, "inSec", seconds));
    for (int i = 0; i < FOR_THE_LOOK; ++i) {
        const auto aside = static_cast<int>(_random.whole(-3, 3)), along = static_cast<int>(_random.whole(-3, 3));
        // The max keeps the upper bound from falling below 0.3 when the hail is due sooner.
        _fall_drop({cell.x + aside, cell.y + along}, ice, _random.real(0.3, std::max(seconds, 0.3)));
    }
}

void SkyThingsNode::_fall_drop(const Cell& cell, const std::shared_ptr<Material>& material, double seconds) {
    constexpr double FALL_SEC = 0.4;
    // seconds is the time until it lands, not the length of the fall. With 1 it waits 0.6 unseen
    // and falls for 0.4; with less than 0.4 it falls at once and lands a little late.
    const double aside = _random.real(-0.4, 0.4), along = _random.real(-0.4, 0.4);
    const glm::vec3 end = ground_at(cell) + glm::vec3(aside, 0.1, along);
    MeshNode& drop = make<MeshNode>(Shapes::quad({0.09f, 0.75f}), material);
    drop.widen_bounds(4);
    drop.set_position(end + glm::vec3(0.4f, 6, 0.2f));
    // Otherwise it would hang in the air while it waits.
    drop.set_visible(false);
    drop.tween()
        ->wait(std::max(seconds - FALL_SEC, 0.0))
        .then()
        .call([&drop] { drop.set_visible(true); })
        .to(Drive::position(drop), end, FALL_SEC, Curve::QUAD_IN)
        .at_end([&drop] { drop.free_later(); });
}

void SkyThingsNode::_strike(const Cell& cell) {
    constexpr int POINTS = 10;
    constexpr float HALF = 0.16f, JAG = 0.9f;
    const glm::vec3 end = ground_at(cell);
    const double aside = _random.real(-3, 3), along = _random.real(-3, 3);
    const glm::vec3 top = end + glm::vec3(aside, 26, along);
    // It often comes down close by the eye, and is to look no larger there than where it strikes.
    const Camera* const camera = view() ? view()->camera() : nullptr;
    const auto size_at = [&](const glm::vec3& point) {
        if (!camera) return 1.0f;
        const glm::vec3 eye = camera->world_position();
        // Width and jags shrink with the distance to the eye: a point 5 away, with the strike 20
        // away, gets 0.25. Farther points stay at 1, as does all of it without a camera.
        return std::min(glm::distance(point, eye) / glm::distance(end, eye), 1.0f);
    };
    std::array<glm::vec3, POINTS> points;
    for (int i = 0; i < POINTS; ++i) {
        glm::vec3& point = points[static_cast<std::size_t>(i)];
        point = glm::mix(top, end, static_cast<float>(i) / (POINTS - 1));
        // The ends stay put, so the bolt meets the ground in the middle of the strike.
        if (i == 0 || i == POINTS - 1) continue;
        const float jag = JAG * size_at(point);
        point.x += static_cast<float>(_random.real(-jag, jag));
        point.z += static_cast<float>(_random.real(-jag, jag));
    }
    Surface bolt;
    // Two strips crossed at right angles, one wide along x and one along z, so that the bolt
    // doesn't vanish when seen edge-on.
    for (const glm::vec3& side : {glm::vec3(HALF, 0, 0), glm::vec3(0, 0, HALF)})
        for (std::size_t i = 0; i + 1 < points.size(); ++i) {
            // Each segment adds four corners of its own, and its two triangles count from the
            // first of them. Nine segments on two sides make 72 positions and 108 indices.
            const auto first = static_cast<std::uint32_t>(bolt.positions.size());
            const glm::vec3 &a = points[i], &b = points[i + 1];
            const glm::vec3 from = side * size_at(a), to = side * size_at(b);
            for (const glm::vec3& corner : {a - from, a + from, b + to, b - to}) bolt.positions.push_back(corner);
            for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) bolt.indices.push_back(first + corner);
        }
    const auto mesh = std::make_shared<Mesh>();
    mesh->add(std::move(bolt));
    const auto light = PlainMaterial::unlit({0.9f, 0.95f, 1}, Blending::ADD);
    light->faces = Faces::BOTH;
    light->hazed = false;
    MeshNode& shown = make<MeshNode>(mesh, light);
    shown.widen_bounds(30);
    shown.tween()->to(Drive::alpha(shown), 0.0f, 0.22, Curve::LINEAR, 0.06).at_end([&shown] { shown.free_later(); });
    _burst(end + up(0.3f), 3.2f, {0.85f, 0.92f, 1}, 0.5);
    _flash();
}

void SkyThingsNode::_flash() {
    // The flash lies over the whole view, so it needs a scene to be in.
    if (!scene()) return;
    Layer& layer = make<Layer>(OVER_THE_WORLD, "flash");
    layer.set_deaf(true);
    layer.set_box({.fill = {0.92f, 0.95f, 1, 0.45f}});
    layer.tween()->to(Drive::opacity(layer), 0.0f, 0.25).at_end([&layer] { layer.free_later(); });
}
