/*
 * Builds a creature's node out of its look and takes the orders given to it. The constructor sorts
 * the model's parts, measures it and adds the bar and the shadow. Most orders only store a target,
 * a flag or a state, which on_step() then plays out frame by frame. Death and falling are final:
 * once either has begun, emerging, dying, falling and flopping are refused.
 */
#include "creature_node.h"

#include <algorithm>
#include <numbers>

#include "blob_shadow.h"
#include "client/models/model_parts.h"
#include "client/models/stand_in.h"
#include "client/units.h"
#include "rules/things/kinds.h"

namespace {

constexpr std::array<std::string_view, 4> LIMBS = {"LegLeft", "LegRight", "ArmLeft", "ArmRight"};
constexpr float ALOFT = 1;              // of a flier that doesn't place itself
constexpr float FAMILIAR_HOVER = 1.2f;  // about the head of who made it
constexpr float WING_CLIP_LIFT = 0.3f;
constexpr float BIG_BAR = 1.8f, BIG_BAR_FROM = 1.2f;
constexpr float SHADOW_SCALE = 0.8f, SHADOW_MIN = 0.12f, SHADOW_MAX = 0.7f;
constexpr float PERSON_HEIGHT = 1.8f;
constexpr double ATTACK_SECONDS = 0.3;
constexpr float BOLT_UP = 1.2f, BOLT_AHEAD = 0.2f;
constexpr Colour PALE{1, 0.96f, 0.88f, 0.85f};

const KindRow& row_of(const EntityLook& look) {
    return look.familiar ? Kinds::made_row(look.kind) : Kinds::row(look.kind);
}

float size_of(const EntityLook& look) {
    return look.familiar ? static_cast<float>(Kinds::row(look.kind).familiar_scale) : 1;
}

}  // namespace

CreatureNode::CreatureNode(const EntityLook& look)
    : EntityNode(look.id, look.kind),
      _chance(Random::from_text(look.id)),
      _size(size_of(look)),
      _speed(std::max(1.0f, static_cast<float>(row_of(look).speed))),
      _ridden(look.ridden),
      _hops(Kinds::row(look.kind).hops),
      _glides(glides(look.kind)),
      _hand(Kinds::row(look.kind).attack_hand) {
    Node3D* holder = this;
    // Only the model goes into the holder. What is measured on it is therefore unscaled and has to
    // be multiplied by _size before it is used for the bar, the shadow or a place in the world.
    if (_size != 1) {
        holder = &make<Node3D>("Size");
        holder->set_scale(_size);
    }
    _model = &holder->add(StandIn::model_or_stand_in(look.kind));
    // Its light stands beside it: neither struck nor chosen nor measured along with it.
    if (auto* const aura = _model->child<Node3D>("Aura")) {
        _aura = add(take_out(*aura));
        _rides = _aura->child<Node3D>("Rides");
    }
    _hang_limbs();
    _throat = _model->child<Node3D>("Throat");
    if (_throat) _throat_at = _throat->position(), _throat_size = _throat->scale();

    const bool is_down = _ridden || look.part != EntityLook::WHOLE;  // pictures show nobody in the air
    if (auto* const hovers = _model->offers<ModelParts::Hovers>(); hovers && (is_down || look.familiar))
        hovers->set_aloft(is_down ? 0 : FAMILIAR_HOVER);
    const Box box = _model->bounds();
    const auto* const tall = _model->offers<ModelParts::Tall>();
    // The model's own word comes first, then the top of its box; a box that doesn't reach above 0
    // counts as 1, so the height isn't taken from an empty model.
    _height = tall ? tall->height() : box.high.y > 0 ? box.high.y : 1;
    // Not for a model that tells its own height, nor for one that is ridden or shown in part.
    if (Kinds::row(look.kind).flies && !tall && !is_down) _lift = ALOFT;
    _model->set_position({0, _lift, 0});

    if (look.show_health_bar && row_of(look).hp_max > 0) {
        _bar = &make<HealthBar>(body_top() + BAR_UP);
        if (row_of(look).big && _height * _size > BIG_BAR_FROM) _bar->set_scale(BIG_BAR);
    }
    _half = half_extent_of(box) * _size;
    _shadow = &add(blob_shadow(shadow_radius_for(_half)));
    set_stepping(true);
}

// Each limb turns about its upper end.
void CreatureNode::_hang_limbs() {
    // Puts a joint at the top of each limb and hangs the limb below it by the same amount, so it
    // stays in place but swings from its end. A limb at 0.3 with a mesh 0.6 high gets its joint at
    // 0.6 and sits at -0.3 under it. Limbs that the model lacks stay null, which the swinging code
    // checks.
    for (std::size_t i = 0; i < LIMBS.size(); ++i) {
        auto* const limb = _model->child<MeshNode>(LIMBS[i]);
        if (!limb) continue;
        const glm::vec3 at = limb->position();
        const float up = limb->mesh() ? limb->mesh()->bounds().size().y * 0.5f : 0.3f;
        Node3D& joint = _model->make<Node3D>(std::string(LIMBS[i]) + "Pivot");
        joint.set_position(at + glm::vec3(0, up, 0));
        limb->move_under(joint, false);
        limb->set_position({0, -up, 0});
        _limbs[i] = &joint;
    }
    _wings = {_model->child<Node3D>("WingLeft"), _model->child<Node3D>("WingRight")};
    // Starts somewhere in the beat, so that creatures side by side don't flap in time.
    _beat = static_cast<float>(_chance.real(0, 2 * std::numbers::pi));
}

bool CreatureNode::glides(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    return row.flies && row.roams["roost"].is_object();
}

float CreatureNode::shadow_radius_for(const glm::vec2& half) {
    // The mean of both halves counts: 0.5 and 0.3 give 0.4 * 0.8 = 0.32.
    return std::clamp((half.x + half.y) / 2 * SHADOW_SCALE, SHADOW_MIN, SHADOW_MAX);
}

glm::vec2 CreatureNode::half_extent_of(const Box& box) {
    if (box.empty() || box.size() == glm::vec3(0)) return glm::vec2(0.4f);
    // Takes the side that reaches farther from the origin, about which the body turns: from -0.2
    // to 0.5 gives 0.5, not 0.35.
    const glm::vec3 half = glm::max(glm::abs(box.low), glm::abs(box.high));
    return {half.x, half.z};
}

// --- Looks ---

void CreatureNode::set_health(int hp, int hp_max) {
    if (_bar) _bar->set_health(hp, hp_max);
}

void CreatureNode::flash() {
    _pallor.begin(*this, Bodies::CREATURE.flash_ms, [this](bool pale) {
        const auto cover = [pale](Node& node) {
            if (auto* const mesh = dynamic_cast<Visual*>(&node)) mesh->flash = pale ? PALE : PALE.with_alpha(0);
            return true;
        };
        cover(*_model);
        _model->walk(cover);
    });
}

void CreatureNode::set_outlined(bool on) {
    // Already as asked: applying it twice would lay new shells over the old ones.
    if (on == !_outline.empty()) return;
    if (on)
        _outline = Outline3D::apply(*_model);
    else
        Outline3D::clear(_outline);
}

void CreatureNode::set_tint(const std::optional<TintLook>& look) {
    // Nothing is repainted unless the coat reports a change. The second value is the body's height
    // against a person's: 0.9 gives 0.5.
    if (!_coat.wear(look, _height * _size / PERSON_HEIGHT)) return;
    const auto cover = [this](Node& node) {
        // The outline's shells hang among the model's nodes, but must keep their own colour.
        if (std::any_of(_outline.begin(), _outline.end(), [&](const Handle<Node>& shell) { return shell == &node; }))
            return false;
        if (auto* const mesh = dynamic_cast<Visual*>(&node)) _coat.cover(*mesh);
        return true;
    };
    if (cover(*_model)) _model->walk(cover);
}

float CreatureNode::room_above() const {
    return _bar ? _bar->position().y + HealthBar::TOP * _bar->scale().y : body_top();
}

glm::vec3 CreatureNode::bolt_origin() const {
    // A snout sends the bolt from just ahead of it, along the way the body faces. Without one it
    // starts 1.2 up, or at the top of a smaller body.
    if (const auto* const snout = _model->child<Node3D>("Snout"))
        return snout->world_position() + glm::normalize(glm::vec3(world_transform()[2])) * BOLT_AHEAD;
    return world_position() + glm::vec3(0, std::min(BOLT_UP, (_model->position().y + _height) * _size), 0);
}

// --- What it is told to do ---

void CreatureNode::set_target_cell(const Cell& cell, float y, int slot) {
    walk_to(Units::cell_to_world(cell, y, slot));
}

void CreatureNode::walk_to(const glm::vec3& place) {
    // The sinking is added here, so set_swimming() shows only from the next target on.
    const glm::vec3 target = place + glm::vec3(0, _wade, 0);
    // The same target again must not aim a new leap in the middle of the old one.
    if (target == _target) return;
    _target = target;
    if (_hops) _leaps.aim(glm::distance(position(), target));
}

void CreatureNode::snap_to_cell(const Cell& cell, float y, int slot) { put_at(Units::cell_to_world(cell, y, slot)); }

void CreatureNode::put_at(const glm::vec3& place) {
    walk_to(place);
    set_position(_target);
    // Has to follow walk_to(), which may just have aimed a leap over the distance that is now
    // skipped.
    _leaps.forget();
    _model->set_position({0, _lift, 0});
}

void CreatureNode::set_swimming(bool on, float /*surface*/, SwimLook::Way /*way*/) {
    // Kinds that don't wade ignore going in, but coming out is always taken.
    if (on && !SwimLook::creature_wades(kind)) return;
    _wade = on ? -SwimLook::CREATURE_SINK * _height * _size : 0;
}

void CreatureNode::set_on_wing(bool on) {
    if (auto* const hovers = _model->offers<ModelParts::Hovers>()) hovers->set_aloft(on ? WING_CLIP_LIFT : 0);
}

void CreatureNode::set_held_still(bool on) {
    _is_held = on;
    // Letting go thaws the model at once, while freezing is left to on_step(), which waits for the
    // walk and the leap to end.
    if (!on) _model->set_frozen(false);
}

void CreatureNode::attack(const glm::vec3& way) {
    if (_is_held) return;
    _blow.begin(ATTACK_SECONDS, way);
    if (auto* const acts = _model->offers<ModelParts::Acts>()) acts->play_attack();
}

void CreatureNode::emerge_from(const glm::vec3& place) {
    if (_acts == DIES || _acts == FALLS) return;
    _acts = EMERGES;
    _emergence.begin(place);
    // A step of no time puts it at its starting place now, before a frame can show it elsewhere.
    _emerge(0);
}

void CreatureNode::_hide_extras() {
    if (_aura) _aura->set_visible(false);
    if (_bar) _bar->set_visible(false);
}

void CreatureNode::die() {
    if (_acts == DIES || _acts == FALLS) return;
    // _emerge() no longer runs after this, so the model, still below its node, is brought up by a
    // tween.
    if (_acts == EMERGES)
        _model->tween("drop")->to(Drive::position(*_model, Drive::Axis::Y), 0, Emergence::UP_AT_ONCE, Curve::QUAD_OUT);
    _acts = DIES;
    _acted = 0;
    _hide_extras();
    if (auto* const acts = _model->offers<ModelParts::Acts>()) acts->play_death();
}

bool CreatureNode::lie_down(bool at_once) {
    auto* const model = _model->offers<LiesDown>();
    // A frozen model couldn't play the movement, so the hold is released first. The result is
    // false when the model can't lie down.
    if (model) set_held_still(false);
    return model && model->lie_down(at_once);
}

void CreatureNode::get_up(double seconds) {
    if (auto* const model = _model->offers<LiesDown>()) model->get_up(seconds);
}

void CreatureNode::fall(const glm::vec3& toward) {
    if (_acts == DIES || _acts == FALLS) return;
    _acts = FALLS;
    _acted = 0;
    _from = position();
    const glm::vec3 flat(toward.x, 0, toward.z);
    // A way too short to have a direction can't be normalized, so it falls along z instead.
    _way = glm::length(flat) > 0.01f ? glm::normalize(flat) : glm::vec3(0, 0, 1);
    _spin = static_cast<float>(_chance.real(-1, 1));
    _hide_extras();
    // As a child of this node it would drop along with the body.
    _shadow->set_visible(false);
}
