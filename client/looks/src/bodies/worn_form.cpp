/*
 * Draws the creature a person has turned into and moves it with that person's body. State comes in
 * through calls such as set_on_wing, lie_down and get_up, and follow turns it into a pose once a
 * frame: first _rise for the height of flight, then the place of the form and its shadow, and last
 * _lay_down for tilt and water. The form node carries the scale, so world lengths given to what is
 * inside it are divided by _scale.
 */
#include "worn_form.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/bodies/entity_models.h"
#include "client/bodies/held_thing.h"
#include "client/models/lies_down.h"
#include "client/models/outline_3d.h"
#include "client/models/stand_in.h"
#include "client/rigged/body_set.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"

namespace {

constexpr float HOVER = 1.4f, RISE_SECONDS = 0.4f;
constexpr float LOWEST = 0.25f, HIGHEST = 3;
constexpr float LOAD_SCALE = 0.6f;

EntityLook look_of(const EntityId& body, const std::string& kind) {
    EntityLook look;
    look.id = body + "~form";
    look.kind = kind;
    look.show_health_bar = false;
    look.ridden = true;
    return look;
}

// What a thing of that reach would come to lie on, put down on it from above.
float highest_within(const Node3D& creature, const glm::vec3& reach) {
    float highest = 0;
    creature.walk([&](Node& node) {
        const auto* const part = dynamic_cast<const Visual*>(&node);
        if (!part || !part->mesh() || Outline3D::is_light(*part)) return true;
        glm::mat4 at = part->transform();
        // Stacks the transforms up to the creature but without its own, which gives places in the
        // creature's space however it is turned or scaled.
        for (const Node* above = part->parent(); above != &creature; above = above->parent())
            at = static_cast<const Node3D*>(above)->transform() * at;
        for (const Surface& surface : part->mesh()->surfaces())
            for (const glm::vec3& corner : surface.positions) {
                const glm::vec3 place = at * glm::vec4(corner, 1);
                if (std::abs(place.x) < reach.x && std::abs(place.z) < reach.z) highest = std::max(highest, place.y);
            }
        return true;
    });
    return highest;
}

}  // namespace

std::string WornForm::drawn_kind(std::string_view form) {
    const bool is_beast = !form.empty() && form != "player" && form != "creature" && Kinds::has_kind(form) &&
                          !Kinds::is_learned(form) && Kinds::row(form).family == Family::CREATURE &&
                          StandIn::has_model(form);
    return is_beast ? std::string(form) : "";
}

bool WornForm::is_to_come(const std::string& drawn, Node& owner, std::function<void()> once_read) {
    if (drawn.empty()) return false;
    return BodySets::prepare(EntityModels::rigged_set_for(look_of({}, drawn)), owner, std::move(once_read)) != nullptr;
}

WornForm::WornForm(const EntityId& body, std::string drawn, const FormColours& colours)
    : Node3D("Form"),
      kind(std::move(drawn)),
      creature(add(EntityModels::make(look_of(body, kind)))),
      _scale(static_cast<float>(Kinds::row(kind).form_scale)),
      _height(std::clamp(creature.body_top() * _scale, LOWEST, HIGHEST)),
      _colours(colours),
      _shadow(creature.child<Node3D>("shadow")),
      _shadow_at(_shadow ? _shadow->position() : glm::vec3(0)) {
    set_scale(_scale);
    _colours.dye(creature, kind);
    // Moved out of the creature so that it does not tip over with it; follow then holds it to the
    // ground.
    if (_shadow) _shadow->move_under(*this, false);
}

void WornForm::dye(const FormColours& colours) {
    if (colours == std::exchange(_colours, colours)) return;
    _colours.dye(creature, kind, _load.get());
}

void WornForm::set_on_wing(bool on) {
    if (std::exchange(_on_wing, on) == on) return;
    _wing_y.reset();
    _has_risen = false;
    if (auto* const wings = creature.offers<Flies>()) wings->set_on_wing(on);
}

// Who has tipped over neither beats its wings nor breathes fire.
void WornForm::_hold() {
    if (auto* const body = creature.offers<Paced>()) body->set_held_still(_lies ? _tips : _is_held);
}

void WornForm::set_held_still(bool on) {
    _is_held = on;
    _hold();
}

void WornForm::lie_down(bool at_once, float lift) {
    _lies = true;
    _lift = lift;
    _hover = at_once ? 0 : position().y;  // out of a leap
    if (at_once) _fallen = 1;
    auto* const falls = creature.offers<LiesDown>();
    // A creature tips when it has no LiesDown or when that declines. The answer is kept while it
    // gets up, so _lay_down can turn it back the way it fell.
    _tips = !falls || !falls->lie_down(at_once);
    _hold();
}

void WornForm::get_up(double seconds) {
    _lies = false;
    _rises_within = seconds;
    _hold();
    // Needs an earlier lie_down: that is where _tips is settled, and false from there means that
    // LiesDown is present.
    if (!_tips) creature.offers<LiesDown>()->get_up(seconds);
}

bool WornForm::follow(double frame, float feet, float ground, float jump, float swims, float surface) {
    const auto seconds = static_cast<float>(frame);
    const float before = _hover;
    _rise(seconds, feet);
    const float up = jump + _hover;
    set_position({0, up, 0});
    if (_shadow) {
        _shadow->set_visible(swims < 0.5f);
        // With feet at 2, ground at 2.5 and a jump of 0.3, the shadow goes 0.2 up from the form;
        // ground below the feet counts as level with them.
        const float on_ground = std::max(ground - feet, 0.0f) - up;  // at a ledge that lies above the feet
        _shadow->set_position(_shadow_at + glm::vec3(0, on_ground / _scale, 0));
    }
    _lay_down(seconds, swims * floats_at(surface));
    return _hover != before;
}

void WornForm::_rise(float seconds, float feet) {
    const bool flies = _on_wing && !_lies;
    if (!flies)
        _wing_y.reset(), _has_risen = false;
    else if (!_wing_y)
        _wing_y = feet + HOVER;
    // Taking off with feet at 3 fixes 4.4 in the world: with feet at 2 it hovers 2.4 over them,
    // with feet at 5 not at all. It nears that height at 3.5 a second, and once there it follows
    // exactly, without that limit.
    const float up = _wing_y ? std::max(*_wing_y - feet, 0.0f) : 0;
    _hover = _has_risen ? up : Numbers::toward(_hover, up, HOVER / RISE_SECONDS * seconds);
    _has_risen = flies && _hover == up;
}

// Without a clip beasts tip onto their side, and what flies onto its back. None of it goes into the ground on the way.
void WornForm::_lay_down(float seconds, float sunk) {
    const auto within = static_cast<float>(_lies ? Bodies::LIE_SECONDS : _rises_within);
    _fallen = Numbers::toward(_fallen, _lies ? 1 : 0, seconds / within);
    const float share = _fallen * _fallen;
    const float angle = !_tips ? 0 : share * (Kinds::row(kind).flies ? PI : PI / 2);
    const float tall = creature.body_top(), wide = std::min(creature.body_half().x, tall / 2);
    // Keeps the lowest edge on the ground. For a creature 1 tall with a half width of 0.3, a
    // quarter turn lifts it by 0.3 and a half turn by its whole height.
    const float up = wide * std::sin(angle) + std::max(0.0f, -tall * std::cos(angle));
    creature.set_turn({0, 0, angle});
    creature.set_position({tall / 2 * std::sin(angle), up + (sunk + _lift * share) / _scale, 0});
}

void WornForm::carry(const std::string& thing, const std::string& owner_colour) {
    _carries = thing;
    if (_load) _load->free_now();
    _load_top = 0;
    auto scene = thing.empty() ? nullptr : HeldThing::scene_of(thing);
    if (!scene) return;
    // Undoes the form's own scale: at a _scale of 2 the load is set to 0.3 and still appears at
    // 0.6.
    const float scale = LOAD_SCALE / _scale;
    const Box box = scene->bounds();
    // Measured before the load joins the creature, or the load would count as part of the back.
    const float back = highest_within(creature, glm::max(-box.low, box.high) * scale);
    _load = creature.add(std::move(scene));
    HeldThing::dress(*_load, thing);
    paint_load(owner_colour);
    _load->set_scale(scale);
    _load->set_position({0, back - box.low.y * scale, 0});
    _load_top = (back + box.size().y * scale) * _scale;
}

void WornForm::paint_load(const std::string& owner_colour) {
    if (_load) HeldThing::paint(*_load, _carries, owner_colour);
}

// Adds up the height and both half widths and divides by the same sum for a person: 4.68 in all
// makes 2.
float WornForm::size_beside_a_person() const {
    constexpr float PERSON = 1.8f + 0.3f + 0.24f;
    return (_height + half().x + half().y) / PERSON;
}
