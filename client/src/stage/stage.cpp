#include "client/stage/stage.h"

#include <algorithm>
#include <cmath>

#include "client/models/item_jitter.h"

Stage::Stage(View& view, const Look& look)
    : camera(view.make<Camera>("camera")), turntable(view.make<Node3D>("turntable")), _view(view) {
    view.surroundings.background = Surroundings::Background::CLEAR;
    view.surroundings.ambient_strength = look.ambient;
    camera.fov = glm::radians(look.fov);
    for (const Lamp& lamp : look.lamps) {
        DirectionalLight& light = view.make<DirectionalLight>("light");
        light.set_turn({glm::radians(lamp.pitch), glm::radians(lamp.yaw), 0});
        light.strength = lamp.strength;
        light.colour = lamp.colour;
    }
    frame();
}

void Stage::show(std::unique_ptr<Node3D> model) {
    if (_model) std::exchange(_model, nullptr)->free_now();
    if (model) {
        model->marks.set(ItemJitter::HOLDS_STILL, true);
        _model = &turntable.add(std::move(model));
    }
    frame();
}

void Stage::frame() {
    constexpr glm::vec3 NOTHING(0.2f, 0.1f, 0.2f);
    const Box box = _model ? _model->bounds() : Box();
    if (_model) _model->set_position(-box.centre());
    camera.set_position(eye_for(box.empty() ? NOTHING : box.size(), camera.fov,
                                static_cast<float>(_view.width()) / static_cast<float>(_view.height())));
    camera.look_at({0, 0, 0});
}

void Stage::close_in() {
    constexpr float MARGIN = 1.05f;
    const glm::mat4 sees = camera.projection(1) * camera.view_matrix();
    glm::vec2 low(1), high(-1);
    const auto add = [&](const Visual& visual, const glm::vec3& point) {
        const glm::vec4 at = sees * visual.world_transform() * glm::vec4(point, 1);
        low = glm::min(low, glm::vec2(at) / at.w);
        high = glm::max(high, glm::vec2(at) / at.w);
    };
    turntable.walk([&add](Node& node) {
        const auto* const visual = dynamic_cast<Visual*>(&node);
        if (!visual || !visual->shown() || !visual->mesh()) return true;
        const Box box = visual->own_bounds();
        if (visual->is_swarm() || visual->pose) {
            for (int i = 0; i < 8; ++i)
                add(*visual,
                    {(i & 1 ? box.high : box.low).x, (i & 2 ? box.high : box.low).y, (i & 4 ? box.high : box.low).z});
        } else {
            for (const Surface& surface : visual->mesh()->surfaces())
                for (const glm::vec3& at : surface.positions) add(*visual, at);
        }
        return true;
    });
    if (low.x >= high.x || low.y >= high.y) return;
    const float half = std::max(high.x - low.x, high.y - low.y) / 2 * MARGIN;
    camera.fov = 2 * std::atan(std::tan(camera.fov / 2) * half);
    camera.off_centre = (low + high) / 2.0f / half;
}

glm::vec3 Stage::eye_for(const glm::vec3& size, float fov, float width_by_height) {
    constexpr float UP = 0.45f, BACK = 0.9f;  // the way to the camera
    constexpr float ROOM = 1.12f, LEAST = 0.01f;
    const float tilt = std::atan2(UP, BACK);
    const float half_height = std::max((size.y * std::cos(tilt) + size.z * std::sin(tilt)) / 2, LEAST);
    const float half_width = std::max(std::max(size.x, size.z) / 2, LEAST);
    const float across = std::tan(fov / 2) * std::max(width_by_height, 1.0f);
    const float away = std::max(half_height / std::tan(fov / 2), half_width / across) * ROOM + size.z / 2;
    return {0, away * UP, away * BACK};
}
