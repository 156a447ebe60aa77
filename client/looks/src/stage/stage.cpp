/*
 * Shows one model in a view of its own, with lamps and a camera that fits itself to the model. The
 * constructor lights the view and frames an empty stage; show() swaps the model and frames again.
 * Framing goes in two steps: eye_for() finds a distance from the box alone, and _close_in() then
 * narrows the angle to what is really visible. The angle asked for stays in _fov, because the
 * camera's own is overwritten each time.
 */
#include "client/stage/stage.h"

#include <algorithm>
#include <cmath>

#include "client/models/item_jitter.h"

Stage::Stage(View& view, const Look& look)
    : camera(view.make<Camera>("camera")),
      turntable(view.make<Node3D>("turntable")),
      _view(view),
      _fov(glm::radians(look.fov)) {
    view.surroundings.background = Surroundings::Background::CLEAR;
    view.surroundings.ambient_strength = look.ambient;
    for (const Lamp& lamp : look.lamps) {
        DirectionalLight& light = view.make<DirectionalLight>("light");
        light.set_turn({glm::radians(lamp.pitch), glm::radians(lamp.yaw), 0});
        light.strength = lamp.strength;
        light.colour = lamp.colour;
    }
    frame();
}

void Stage::show(std::unique_ptr<Node3D> model, Seen seen) {
    // The pointer is cleared before the old model is freed, so a null model leaves an empty stage
    // and no dangling pointer.
    if (_model) std::exchange(_model, nullptr)->free_now();
    if (model) {
        model->marks.set(ItemJitter::HOLDS_STILL, true);
        _model = &turntable.add(std::move(model));
    }
    _seen = seen;
    frame();
}

void Stage::frame() {
    constexpr glm::vec3 NOTHING(0.2f, 0.1f, 0.2f);
    const Box box = _model ? _model->bounds() : Box();
    // The model's middle goes to the origin, where the camera looks.
    if (_model) _model->set_position(-box.centre());
    const float width_by_height = static_cast<float>(_view.width()) / static_cast<float>(_view.height());
    camera.fov = _fov;
    camera.off_centre = {0, 0};
    camera.set_position(eye_for(box.empty() ? NOTHING : box.size(), _fov, width_by_height));
    camera.look_at({0, 0, 0});
    if (!box.empty()) _close_in(width_by_height);
}

// Corners of boxes are mostly empty, so that the model itself tells where the picture may end.
void Stage::_close_in(float width_by_height) {
    const bool turns = _seen == Seen::TURNING;
    const float margin = turns ? 1.15f : 1.06f;
    constexpr int TURNS = 12;
    const glm::mat4 sees = camera.projection(width_by_height) * camera.view_matrix();
    std::vector<glm::mat4> ways;
    // A turning model is measured at 12 yaws, 30 degrees apart, so that no side leaves the picture
    // as it comes round.
    for (int i = 0; i < (turns ? TURNS : 1); ++i)
        ways.push_back(sees * placement(glm::vec3(0), {0, 2 * PI * static_cast<float>(i) / TURNS, 0}, glm::vec3(1)));
    // Starts inside out, so that the first point sets both. If no point is added, half below comes
    // out negative and the wide view stays.
    glm::vec2 low(1), high(-1);
    const auto add = [&](const glm::vec3& point) {
        for (const glm::mat4& way : ways) {
            const glm::vec4 at = way * glm::vec4(point, 1);
            low = glm::min(low, glm::vec2(at) / at.w);
            high = glm::max(high, glm::vec2(at) / at.w);
        }
    };
    turntable.walk([&add](Node& node) {
        const auto* const visual = dynamic_cast<Visual*>(&node);
        if (!visual || !visual->shown() || !visual->mesh()) return true;
        // The mesh's own points don't tell where a swarm or a posed mesh is drawn, so the eight
        // corners of its bounds stand in.
        if (visual->is_swarm() || visual->pose) {
            const Box box = visual->own_bounds();
            for (const float x : {box.low.x, box.high.x})
                for (const float y : {box.low.y, box.high.y})
                    for (const float z : {box.low.z, box.high.z}) add(visual->to_world({x, y, z}));
        } else {
            for (const Surface& surface : visual->mesh()->surfaces())
                for (const glm::vec3& at : surface.positions) add(visual->to_world(at));
        }
        return true;
    });
    // Points run from -1 to 1 across the picture. A still model from -0.5 to 0.3 in height, and no
    // wider, gives 0.4 * 1.06 = 0.424: the tangent of the half angle shrinks by that, and the
    // centre moves to -0.1 / 0.424 = -0.24.
    const float half = std::max(high.x - low.x, high.y - low.y) / 2 * margin;
    if (half <= 0) return;
    camera.fov = 2 * std::atan(std::tan(_fov / 2) * half);
    camera.off_centre = (low + high) / 2.0f / half;
}

// The camera looks down by about 27 degrees, so depth adds to the height seen. A unit cube at 30
// degrees in a square view needs 0.67 / 0.268 = 2.5, which with the room and half the depth makes
// 3.3, and the eye stands at (0, 1.49, 2.97).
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
