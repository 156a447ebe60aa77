/*
 * Sets up a person with jointed limbs, and shows on its model what the entity goes through: rest,
 * sleep, a load, a flash, fading and new clothes. The constructor settles what doesn't change
 * later, such as a lasting seat with its stool, and whether the whole body or a portrait is shown.
 * Stepping is on only for a whole body, so portraits keep the pose they are given here.
 */
#include "humanoid_node.h"

#include <algorithm>

#include "blob_shadow.h"
#include "client/bodies/overhead.h"
#include "client/models/kit.h"
#include "client/models/person_things.h"
#include "rules/things/kinds.h"
#include "stance.h"

namespace {

constexpr float SHADOW = 0.36f;
constexpr float BREATH_SWELL = 1.12f;
constexpr double BREATH_SECONDS = 2.1;

}  // namespace

HumanoidNode::HumanoidNode(const EntityLook& look)
    : PersonNode(look, Bodies::PERSON, PersonModel::size_of(look.kind)),
      _model(make<PersonModel>(look)),
      _shadow(add(blob_shadow(SHADOW * _size))),
      _phase(static_cast<float>(SwimLook::phase_of(look.id))),
      _always_sits(Kinds::row(look.kind).seated),
      _hand(Kinds::row(look.kind).attack_hand) {
    // The height is taken from the model, which is made in the initialisers above.
    _overhead.set_height(_name_height());
    // A portrait of the head gets neither the seat's drop nor the stool.
    if (_always_sits && look.part != EntityLook::HEAD) {
        _model.set_position({0, -SEAT_DROP * _size, 0});
        _model.sit(true);
        make<MeshNode>(PersonThings::stool(), Kit::material()).set_scale(_size);
    }
    // A portrait shows a part of the body, and that stands still.
    const bool whole = look.part == EntityLook::WHOLE;
    set_stepping(whole);
    _model.show_only(look.part);
    _overhead.set_visible(whole);
    _shadow.set_visible(whole);
}

// The seat's drop is part of this height, so a pose must not lower the name for it again.
float HumanoidNode::_name_height() const { return _model.name_height() - (_always_sits ? SEAT_DROP * _size : 0); }

// --- Rest ---

void HumanoidNode::_stand_straight() { _hold({}); }

void HumanoidNode::_show_rest(bool sits, bool sleeps) {
    // Who always sits stays seated when its rest ends.
    _model.sit(sits || _always_sits);
    _model.sleep(sleeps);
    _breathe(sleeps);
}

void HumanoidNode::_breathe(bool on) {
    const std::shared_ptr<Tween> breath = _model.torso.tween("breath");
    // Back to full size first, so that waking in the middle of a breath doesn't leave the chest
    // swollen.
    _model.torso.set_scale(1);
    if (!on) return;
    // Swelling and sinking take 2.1 seconds each, so one slow breath lasts 4.2.
    breath->to(Drive::scale(_model.torso, Drive::Axis::Z), BREATH_SWELL, BREATH_SECONDS, Curve::SINE_IN_OUT)
        .then()
        .to(Drive::scale(_model.torso, Drive::Axis::Z), 1, BREATH_SECONDS, Curve::SINE_IN_OUT)
        .loop();
}

Node3D* HumanoidNode::_take(std::unique_ptr<Node3D> thing, std::string_view kind) {
    // The thing is moved into the model, so the pointer handed back is the model's and owns
    // nothing.
    _model.take(std::move(thing), kind);
    return _model.carried();
}

// --- Looks ---

void HumanoidNode::_show_flash() {
    _pallor.begin(*this, Bodies::PERSON.flash_ms, [this](bool pale) { _model.set_pale(pale); });
}

void HumanoidNode::set_fade(float fade) {
    PersonNode::set_fade(fade);
    _model.set_fade(fade);
    // The shadow thins out with the body: a fade of 0.25 leaves it an alpha of 0.75.
    _shadow.tint.a = 1 - std::clamp(fade, 0.0f, 1.0f);
}

void HumanoidNode::set_appearance(const Appearance& appearance) {
    _model.wear(appearance);
    PersonNode::set_appearance(appearance);
}
