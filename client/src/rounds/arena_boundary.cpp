#include "client/rounds/arena_boundary.h"

#include <algorithm>
#include <cmath>

#include "client/ground/ground_heights.h"
#include "client/ground/ground_look.h"
#include "client/theme/tev_ui.h"
#include "client/units.h"
#include "core/clock.h"
#include "core/text.h"
#include "scene/mesh_builder.h"
#include "scene/scene.h"

using ArenaRules::Boundary;

namespace {

constexpr float HEIGHT = 3.6f;
constexpr float FLARE_SEC = 0.9f, FLARE_PEAK = 1.8f, FLARE_GLOW = 1.7f;
constexpr float FADE_LAST_SEC = 5;
constexpr float EMBER_RISE = 0.3f, EMBER_STRENGTH = 0.8f, EMBER_GLOW = 0.9f, EMBER_PACE = 0.35f;

std::shared_ptr<ShaderMaterial> flames() {
    static const auto shader = Shader::load("shaders/arena_flames.glsl", Shader::Kind::UNLIT);
    const auto material = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    material->faces = Faces::BOTH;
    material->values.set("noise", GroundLook::noise());
    material->values.set("height", HEIGHT);
    return material;
}

SignLook sign_look() {
    SignLook look;
    look.pixel = 0.0019f;
    look.constant_size = look.over_all = true;
    look.priority = 2;
    return look;
}

TextStyle sign_style() {
    TextStyle style = TevUI::label_settings(TevUI::pixel_font(), 56, TevUI::GOLD_LABEL);
    style.outline = 16;
    style.outline_colour = TevUI::INK;
    return style;
}

}  // namespace

ArenaBoundary::ArenaBoundary(const Region& region, std::shared_ptr<const AreaGrid> grid)
    : Node3D("ArenaBoundary_" + region.id),
      _rect(region.rect),
      _grid(std::move(grid)),
      _flames(flames()),
      _sign(make<WorldText>("", sign_style(), sign_look())) {
    constexpr float SIGN_HEIGHT = 0.42f, SIGN_BEFORE = 0.3f;
    make<MeshNode>(ribbon(_rect, HEIGHT), _flames).set_name("Curtain");
    const auto end = [](int from, int size) { return static_cast<float>(from + size); };
    _sign.set_position({(static_cast<float>(_rect.x) + static_cast<float>(_rect.width) / 2 - 0.5f) * Units::CELL_3D,
                        SIGN_HEIGHT * HEIGHT, (end(_rect.y, _rect.height) + SIGN_BEFORE) * Units::CELL_3D});
    _stand();
    _glow_low();
}

void ArenaBoundary::warm_up(SceneDrawer& drawer) { drawer.warm_up(*flames()); }

void ArenaBoundary::_stand() {
    const Cell middle(_rect.x + _rect.width / 2, _rect.y + _rect.height / 2);
    set_position({0, GroundMesh::standing_height(*_grid, middle) + 0.01f, 0});
}

void ArenaBoundary::reseat(const CellRect& changed) {
    if (changed.holds({_rect.x + _rect.width / 2, _rect.y + _rect.height / 2})) _stand();
}

// Walls are white, and the band on the ground is black; `u` runs on around the corners.
std::shared_ptr<Mesh> ArenaBoundary::ribbon(const CellRect& rect, float height, float band) {
    const auto edge = [](int cell) { return (static_cast<float>(cell) - 0.5f) * Units::CELL_3D; };
    const float x0 = edge(rect.x), x1 = edge(rect.x + rect.width), z0 = edge(rect.y), z1 = edge(rect.y + rect.height);
    const glm::vec3 corners[] = {{x0, 0, z0}, {x1, 0, z0}, {x1, 0, z1}, {x0, 0, z1}, {x0, 0, z0}};
    const glm::vec3 up(0, height, 0);
    MeshBuilder mesh;
    mesh.set_normal({0, 1, 0});
    const auto corner = [&mesh](const glm::vec3& at, float u, float v) {
        mesh.set_uv({u, v});
        mesh.add_corner(at);
    };
    const auto quad = [&](const glm::vec3& p, const glm::vec3& q, const glm::vec3& over, float u, float v,
                          float width) {
        const float u1 = u + width;
        corner(p - over, u, v), corner(q - over, u1, v), corner(q + over, u1, 1);
        corner(p - over, u, v), corner(q + over, u1, 1), corner(p + over, u, 1);
    };
    float u = 0;
    for (int side = 0; side < 4; ++side) {
        const glm::vec3 from = corners[side], along = corners[side + 1] - from;
        const float length = glm::length(along);
        const int parts = std::max(1, static_cast<int>(std::lround(length / Units::CELL_3D)));
        const glm::vec3 inward = glm::vec3(-along.z, 0, along.x) / length * (band / 2);
        const float width = length / static_cast<float>(parts);
        for (int i = 0; i < parts; ++i, u += width) {
            const glm::vec3 p = from + along * (static_cast<float>(i) / static_cast<float>(parts));
            const glm::vec3 q = from + along * (static_cast<float>(i + 1) / static_cast<float>(parts));
            mesh.set_colour({1, 1, 1});
            quad(p + up / 2.0f, q + up / 2.0f, up / 2.0f, u, 0, width);
            mesh.set_colour({0, 0, 0});
            quad(p, q, inward, u, -1, width);
        }
    }
    return mesh.finish();
}

float ArenaBoundary::over_rise(float share_left) {
    return EMBER_RISE + (1 - EMBER_RISE) * std::clamp(share_left, 0.0f, 1.0f);
}

// --- Its looks ---

float ArenaBoundary::_value(const char* name) const { return _flames->values.get<float>(name); }

// The flames go on from where they are when their pace changes.
void ArenaBoundary::_set(float rise, float strength, float glow, float pace) {
    tween("look")->stop();
    const double now = scene() ? scene()->time() : 0;
    _flames->values.set("since", _value("since") + now * (_value("pace") - pace));
    _flames->values.set("rise", rise);
    _flames->values.set("strength", strength);
    _flames->values.set("glow", glow);
    _flames->values.set("pace", pace);
}

void ArenaBoundary::hold(float rise, float strength, float glow) { _set(rise, strength, glow, _value("pace")); }

void ArenaBoundary::show_state(const ArenaRules::Held& held) {
    const bool was_up = std::exchange(_was_up, DuelRules::boundary_up(held.state));
    _held = held;
    _look = ArenaRules::boundary_look(held, Clock::now_ms());
    if (_look == Boundary::EMBER) return _glow_low();
    if (_look == Boundary::SINKING) return _sink();
    _sign.set_visible(false);
    if (_countdown) _countdown->stop();
    was_up ? _set(1, 1, 1, 1) : _flare();
}

void ArenaBoundary::_glow_low() {
    _look = Boundary::EMBER;
    _sign.set_visible(false);
    if (_countdown) _countdown->stop();
    _set(EMBER_RISE, EMBER_STRENGTH, EMBER_GLOW, EMBER_PACE);
}

void ArenaBoundary::_flare() {
    const auto drive = [this](const char* name) { return Drive::value<float>(_flames, name); };
    _set(rise(), 1, FLARE_GLOW, 1);
    tween("look")
        ->to(drive("rise"), FLARE_PEAK, 0.55 * FLARE_SEC, Curve::CUBIC_OUT)
        .then()
        .to(drive("rise"), 1, 0.45 * FLARE_SEC, Curve::SINE_IN_OUT)
        .to(drive("glow"), 1, 0.6 * FLARE_SEC);
}

void ArenaBoundary::_sink() {
    const std::int64_t now_ms = Clock::now_ms();
    const float left = static_cast<float>(ArenaRules::ms_left(_held, now_ms)) / 1000;
    const float last = std::min(1.0f, left / FADE_LAST_SEC);
    _set(over_rise(ArenaRules::boundary_strength(_held, now_ms)), glm::mix(EMBER_STRENGTH, 1.0f, last),
         glm::mix(EMBER_GLOW, 1.0f, last), 1);
    const auto drive = [this](const char* name) { return Drive::value<float>(_flames, name); };
    const double fades_sec = std::min(left, FADE_LAST_SEC), waits_sec = left - fades_sec;
    tween("look")
        ->to(drive("rise"), EMBER_RISE, left)
        .to(drive("strength"), EMBER_STRENGTH, fades_sec, Curve::LINEAR, waits_sec)
        .to(drive("glow"), EMBER_GLOW, fades_sec, Curve::LINEAR, waits_sec);
    _sign.set_visible(true);
    _shown_seconds = -1;
    if (!_countdown) _countdown = timer([this] { _count_down(); });
    _countdown->start(0.25, true);
    _count_down();
}

void ArenaBoundary::_count_down() {
    const int seconds = ArenaRules::seconds_left(_held, Clock::now_ms());
    if (seconds == std::exchange(_shown_seconds, seconds)) return;
    _sign.set_text(Text::format("Reopens in %d", std::max(1, seconds)));
    if (seconds == 0) _glow_low();
}
