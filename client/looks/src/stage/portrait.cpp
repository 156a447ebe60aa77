/*
 * Takes one head-and-shoulders picture of a body off screen and hands it to a callback. render()
 * hangs a node under the scene's root; on entering, it builds a view, a lit stage and the body,
 * and then lets some frames pass before the camera is aimed and a single drawing asked for. Later
 * steps wait for that drawing or for the time to run out, and _tell() ends the node either way.
 */
#include "client/stage/portrait.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/bodies/entity_models.h"
#include "client/stage/stage.h"
#include "client/world_names.h"
#include "core/clock.h"
#include "scene/scene.h"

namespace {

constexpr float FOV = 30, TURN = 0.5f;
constexpr int FRAMES_TO_BUILD = 4;
constexpr std::int64_t GIVE_UP_MS = 3000;  // a window may be minimised

// Half the height seen at distance 1, so half a span divided by this is how far away the span
// fills the picture. At 30 degrees it is about 0.268.
float across(float fov) { return std::tan(glm::radians(fov) / 2); }

// The light falls on the side to which the face is turned; a rosy one runs along its other edge.
Stage::Look light(float side) {
    return {.fov = FOV,
            .lamps = {{-28, 20 * side, 1.3f},
                      {-10, 160, 0.45f},
                      {-15, -150 * side, 0.9f, Colour::from_hex("ed93b1").value_or(Colour())}},
            .ambient = 0.4f};
}

}  // namespace

// Heights become shares measured down from the top of the picture. With top 1.7 and bottom 1.2,
// the eye stands 0.25 / 0.268 = 0.93 before the face's depth, and eyes at 1.5 give 0.4.
PortraitAim camera_for(const PersonNode::TalkFrame& frame, float fov) {
    const float span = std::max(frame.top - frame.bottom, 0.05f), middle = (frame.top + frame.bottom) / 2;
    const auto down = [&](float height) { return std::clamp((frame.top - height) / span, 0.0f, 1.0f); };
    return {.eye = {0, middle, frame.depth + span / 2 / across(fov)},
            .look = {0, middle, frame.depth},
            .face = down(frame.face),
            .eyes = down(frame.eyes)};
}

// Tall bodies are cut at 45% of their height, others are shown whole. A box 0.8 wide and deep and
// 1.6 high spans 0.72 to 1.664, and the eye stands 1.76 before its front.
Portrait::Frame Portrait::frame_for(const Box& body) {
    const glm::vec3 size = body.size();
    const bool is_tall = size.y >= 0.9f * size.x;
    const float top = body.low.y + 1.04f * size.y, bottom = body.low.y + (is_tall ? 0.45f * size.y : 0);
    const float span = std::max({top - bottom, size.x * (is_tall ? 0.75f : 1.05f), 0.1f});
    const glm::vec3 middle(body.centre().x, (top + bottom) / 2, body.centre().z);
    return {middle + glm::vec3(0, 0, span / 2 / across(FOV) + size.z / 2), middle};
}

void Portrait::render(const Node& anywhere, EntityLook look, int px, bool looks_right, Told told) {
    // Without a scene the callback runs at once, with an empty picture.
    if (!anywhere.scene()) return told({});
    anywhere.scene()->root().make<Portrait>(std::move(look), px, looks_right, std::move(told));
}

Portrait::Portrait(EntityLook look, int px, bool looks_right, Told told)
    : Node("portrait"), _look(std::move(look)), _px(px), _side(looks_right ? 1.0f : -1.0f), _told(std::move(told)) {}

Portrait::~Portrait() = default;

void Portrait::on_enter() {
    _begun_ms = Clock::now_ms();
    _view = &make<View>("portrait", _px, _px);
    // Nothing may be drawn until the camera is aimed; on_step() asks for the one drawing.
    _view->set_drawing(View::Drawing::NEVER);
    _stage = std::make_unique<Stage>(*_view, light(_side));
    EntityLook look = _look;
    look.show_health_bar = false;
    look.display_name.clear();
    look.part = EntityLook::BUST;
    _body = &_stage->turntable.add(EntityModels::make(look));
    _body->snap_to_cell({});
    _stage->turntable.set_yaw(TURN * _side);
    WorldNames::show_on(&_stage->camera, false);
    set_stepping(true);
}

void Portrait::_aim() {
    Camera& camera = _stage->camera;
    camera.fov = glm::radians(FOV);
    camera.off_centre = {0, 0};
    camera.near_plane = 0.1f;
    camera.far_plane = 30;
    const auto stand = [&camera](const glm::vec3& eye, const glm::vec3& look) {
        camera.set_position(eye);
        camera.look_at(look);
    };
    if (const auto* const person = dynamic_cast<const PersonNode*>(_body)) {
        const PortraitAim aim = camera_for(person->talk_frame(), FOV);
        _picture.eyes = aim.eyes;
        return stand(aim.eye, aim.look);
    }
    const Box box = _body->bounds();
    // A body without bounds yet is framed as if it were a standing person.
    const Frame frame = frame_for(box.empty() ? Box{{-0.4f, 0, -0.4f}, {0.4f, 1.6f, 0.4f}} : box);
    // Eyes are a share from 0 to 1 where known, so -1 tells that they are not.
    _picture.eyes = -1;
    stand(frame.eye, frame.look);
}

void Portrait::on_step(double /*seconds*/) {
    ++_frames;
    if (_frames == FRAMES_TO_BUILD) {
        _aim();
        _picture.texture = std::make_shared<Texture>();
        _view->draw_to(_picture.texture);
        _view->set_drawing(View::Drawing::ONCE);
    } else if (_view->drawn_count() > 0) {
        _tell(_picture);
    } else if (Clock::now_ms() - _begun_ms > GIVE_UP_MS) {
        _tell({});
    }
}

void Portrait::_tell(const Picture& picture) {
    set_stepping(false);
    free_later();
    // The callback is moved out before it runs, and the node is only marked for freeing, since the
    // picture may be its own field.
    std::exchange(_told, {})(picture);
}
