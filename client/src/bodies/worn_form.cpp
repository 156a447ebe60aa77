/*
 * Draws a beast in place of the person who wears its shape, and lifts, sinks, tips and loads it.
 * The form carries the scale, and the creature, its shadow and the load hang below it, so lengths
 * meant for the world are divided by _scale before they are set on them. set_on_wing only picks
 * the goal; follow moves towards it frame by frame.
 */
#include "worn_form.h"

#include <algorithm>
#include <utility>

#include "client/bodies/entity_models.h"
#include "client/bodies/held_thing.h"
#include "client/models/stand_in.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"
#include "scene/tween.h"

namespace {

constexpr float HOVER = 1.4f, RISE_SECONDS = 0.4f;
constexpr float LOWEST = 0.25f, HIGHEST = 3;
constexpr float LOAD_SCALE = 0.6f;
constexpr double LIE_SECONDS = 0.5;

std::unique_ptr<EntityNode> creature_for(const EntityId& body, const std::string& kind) {
    EntityLook look;
    look.id = body + "~form";
    look.kind = kind;
    look.show_health_bar = false;
    look.ridden = true;
    return EntityModels::make(look);
}

}  // namespace

std::string WornForm::drawn_kind(std::string_view form) {
    const bool is_beast = !form.empty() && form != "player" && form != "creature" && Kinds::has_kind(form) &&
                          !Kinds::is_learned(form) && Kinds::row(form).family == Family::CREATURE &&
                          StandIn::has_model(form);
    return is_beast ? std::string(form) : "";
}

// The order of the members in the class matters here: _scale reads kind, and _height reads
// creature and _scale.
WornForm::WornForm(const EntityId& body, std::string drawn)
    : Node3D("Form"),
      kind(std::move(drawn)),
      creature(add(creature_for(body, kind))),
      _scale(std::clamp(static_cast<float>(Kinds::row(kind).form_scale), 0.1f, 2.0f)),
      _height(std::clamp(creature.body_top() * _scale, LOWEST, HIGHEST)),
      _shadow(creature.child<Node3D>("shadow")),
      _shadow_y(_shadow ? _shadow->position().y : 0) {
    set_scale(_scale);
}

float WornForm::top() const { return _height + _hover; }

void WornForm::set_on_wing(bool on) {
    if (std::exchange(_on_wing, on) == on) return;
    // Forgotten at take-off and at landing alike, so that follow goes back to the gradual rise or
    // fall.
    _wing_y.reset();
    if (auto* const wings = creature.offers<Flies>()) wings->set_on_wing(on);
}

bool WornForm::follow(double seconds, float ground, float jump, float swims, float surface) {
    const float before = _hover;
    // With _wing_y at 11.4, ground that climbs from 10 to 10.5 brings the hover from 1.4 down to
    // 0.9; ground above 11.4 leaves it at 0.
    if (_wing_y) {
        _hover = std::max(*_wing_y - ground, 0.0f);
    } else {
        _hover = Numbers::toward(_hover, _on_wing ? HOVER : 0, HOVER / RISE_SECONDS * static_cast<float>(seconds));
        if (_on_wing && _hover == HOVER) _wing_y = ground + HOVER;
    }
    const float up = jump + _hover;
    set_position({0, up, 0});
    creature.set_position({0, swims * (surface - SwimLook::CREATURE_SINK * _height) / _scale, 0});
    if (_shadow) _shadow->set_position({0, _shadow_y - up / _scale, 0});  // on the ground
    return _hover != before;
}

void WornForm::lie(bool on, bool at_once) {
    tween("lie")->to(Drive::turn(*this, Drive::Axis::Z), on ? PI / 2 : 0, at_once ? 0 : LIE_SECONDS, Curve::QUAD_IN);
}

void WornForm::carry(const std::string& thing) {
    if (_load) _load->free_now();
    auto scene = thing.empty() ? nullptr : HeldThing::scene_of(thing);
    if (!scene) return;
    _load = add(std::move(scene));
    // Cancels the form's own scale: at 0.5 the load is set to 1.2 and shows at 0.6.
    _load->set_scale(LOAD_SCALE / _scale);
    _load->set_position({0, _height / _scale, 0});
}
