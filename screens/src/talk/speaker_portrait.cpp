#include "screens/talk/speaker_portrait.h"

#include "client/bodies/entity_models.h"
#include "client/bodies/person_node.h"
#include "client/stage/portrait.h"

namespace {

constexpr float HEAD_FOV = 34;
const Stage::Look LOOK{.fov = HEAD_FOV, .lamps = {{-30, -35, 1.2f}, {-12, 140, 0.5f}}, .ambient = 0.45f};

// Whoever is no person is seen whole.
PersonNode::TalkFrame frame_of(const EntityNode& body) {
    if (const auto* const person = body.offers<PersonNode>()) return person->talk_frame();
    const float top = body.body_top();
    return {1.15f * top, -0.1f * top, 0.7f * top, 0.1f};
}

}  // namespace

SpeakerPortrait::SpeakerPortrait() : _stage(view(), LOOK) {
    view().surroundings.ambient = {0.72f, 0.70f, 0.80f};
    view().surroundings.tone = Surroundings::Tone::FILMIC;
    _stage.camera.near_plane = 0.2f;
    _stage.camera.far_plane = 12;
    set_shader(soft_edges());
}

const std::shared_ptr<ShaderMaterial>& SpeakerPortrait::soft_edges() {
    static const auto made =
        std::make_shared<ShaderMaterial>(Shader::load("shaders/soft_edges.glsl", Shader::Kind::FLAT));
    return made;
}

void SpeakerPortrait::show(const EntityLook& who) {
    if (who.kind.empty() || (_body && who.kind == _kind && who.id == _id && who.appearance == _appearance)) return;
    _kind = who.kind;
    _id = who.id;
    _appearance = who.appearance;
    if (_body) _body->free_now();
    EntityLook look = who;
    if (look.id.empty()) look.id = "dialogue-head";
    look.show_health_bar = false;
    look.part = EntityLook::BUST;
    EntityNode& body = _stage.turntable.add(EntityModels::make(look));
    body.snap_to_cell({});
    if (auto* const person = body.offers<PersonNode>()) person->set_talking(true);
    _body = body;

    const PortraitAim aim = camera_for(frame_of(body), HEAD_FOV);
    _stage.camera.set_position(aim.eye);
    _stage.camera.look_at(aim.look);
    _face_fraction = aim.face;
}
