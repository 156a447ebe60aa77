/*
 * Carries out what the game asks of a person's body: where it goes, how it rests, what it holds
 * and how it looks. Walking only sets a target in _mover, and the body follows from there. A rest
 * takes two stages: set_pose aims the mover at the furniture, and _settle puts the body into the
 * rest, where a sleeper goes on to lie_down. _rest, _rests, _lies and _sleeps keep these stages
 * apart, and several methods do nothing while one of them is set.
 */
#include "humanoid_node.h"

#include <algorithm>
#include <cmath>

#include "blob_shadow.h"
#include "client/bodies/held_thing.h"
#include "client/units.h"
#include "core/text.h"
#include "flames.h"
#include "person_things.h"
#include "rules/things/kinds.h"
#include "soft_shapes.h"
#include "stance.h"

namespace {

constexpr float SHADOW = 0.36f;
// A sleeper's feet are so far from where its head lies, which it looks away from.
constexpr float SLEEP_HEAD = 1.7f, SLEEP_SINK = 0.08f, SLEEP_TILT = 0.05f;
constexpr float SIT_FORWARD = 0.05f;
// LYING is a quarter turn about X that lays the body on its back, head toward -Z. A sleeper adds
// SLEEP_TILT, which makes about -1.52 radians.
constexpr float LIE_LIFT = 0.2f, LYING = -1.5707963f;
constexpr float BREATH_SWELL = 1.12f;
constexpr double BREATH_SECONDS = 2.1;

// The first six characters of the id's second piece, so "player-4f9a2b7c" gives "4f9a2b"; an id
// without a dash is cut from its own start.
std::string short_id(const std::string& id) {
    const std::vector<std::string> parts = Text::split(id, "-");
    return Text::part(parts.size() > 1 ? parts[1] : id, 0, 6);
}

// A given name wins. Players and creatures without one show their short id, and so does a kind the
// rules don't know.
std::string name_of(const EntityLook& look) {
    if (!look.display_name.empty()) return look.display_name;
    const bool has_own = look.kind != "player" && look.kind != "creature" && Kinds::has_kind(look.kind);
    return has_own ? std::string(Kinds::name_of(look.kind)) : short_id(look.id);
}

Colour name_colour(const std::string& kind) {
    return Colour::from_hex(Kinds::row(kind).name_colour).value_or(Colour());
}

}  // namespace

// Members are set up in the order the header declares them, so _model must stay ahead of the
// overhead, the shadow and _size, which all read its size.
HumanoidNode::HumanoidNode(const EntityLook& look)
    : PersonNode(look, Bodies::PERSON),
      _model(make<PersonModel>(look)),
      _overhead(make<Overhead>(name_of(look), name_colour(look.kind), _model.size)),
      _shadow(add(blob_shadow(SHADOW * _model.size))),
      _size(_model.size),
      _phase(static_cast<float>(SwimLook::phase_of(look.id))),
      _shows_health(look.show_health_bar),
      _always_sits(Kinds::row(look.kind).seated),
      _hand(Kinds::row(look.kind).attack_hand) {
    _overhead.set_height(_name_height());
    if (_always_sits && look.part != EntityLook::HEAD) {
        _model.set_position({0, -Stance::SEAT_DROP * _size, 0});
        make<MeshNode>(PersonThings::stool(), SoftShape::material()).set_scale(_size);
    }
    // A portrait shows a part of the body, and that stands still.
    const bool whole = look.part == EntityLook::WHOLE;
    set_stepping(whole);
    _model.show_only(look.part);
    _overhead.set_visible(whole);
    _shadow.set_visible(whole);
}

// Someone who always sits has its model lowered by the seat drop, so the name comes down by as
// much.
float HumanoidNode::_name_height() const {
    return _model.name_height() - (_always_sits ? Stance::SEAT_DROP * _size : 0);
}

// While a pose is set, the target belongs to the furniture, and cells are ignored.
void HumanoidNode::set_target_cell(const Cell& cell, float y, int slot) {
    if (_rest.empty()) _mover.target = Units::cell_to_world(cell, y, slot);
}

void HumanoidNode::snap_to_cell(const Cell& cell, float y, int slot) {
    set_target_cell(cell, y, slot);
    _mover.snap();
    set_position(_mover.position);
}

// --- Rest ---

void HumanoidNode::set_pose(const std::string& pose, const glm::vec3& seat, float yaw) {
    const std::string was = std::exchange(_rest, pose);
    _rests = false;
    _rest_yaw = yaw;
    // The way it faces: yaw 0 looks along +Z, a quarter turn along +X.
    const glm::vec3 ahead(std::sin(yaw), 0, std::cos(yaw));
    if (pose.empty()) {
        if (was == "seated") _overhead.lower(0);
        // Only a sleeper rises here; a body that lies for another cause stays down.
        if (_sleeps) get_up();
    } else if (pose == "seated") {
        _mover.target = seat - glm::vec3(0, Stance::SEAT_Y * _size, 0) + ahead * SIT_FORWARD;
    } else {
        // The target is where the feet go. With size 1, yaw 0 and a seat at z 3 they stand at z
        // 4.7, and falling back brings the head to the seat.
        _mover.target = seat - glm::vec3(0, SLEEP_SINK, 0) + ahead * (SLEEP_HEAD * _size);
    }
}

void HumanoidNode::_settle() {
    _rests = true;
    _mover.snap();
    set_position(_mover.position);
    if (_rest == "seated") return _overhead.lower(Stance::SEAT_DROP * _size);
    _mover.yaw = _rest_yaw;
    set_yaw(_rest_yaw);
    _take({});
    _shadow.set_visible(false);
    lie_down(false, 0, true);
}

void HumanoidNode::wake_now() {
    _rest.clear();
    _rests = false;
    if (_sleeps) {
        // Stopped first, or the tween would go on turning a body that is already awake.
        _model.tween("lie")->stop();
        _stop_lying();
    }
    _breathe(false);
    _take({});
    _overhead.lower(0);
    _overhead.set_visible(true);
    _shadow.set_visible(true);
}

void HumanoidNode::lie_down(bool at_once, float lift, bool asleep) {
    // A body that lies already keeps its first lean, height and kind of lying.
    if (_lies) return;
    _lies = true;
    _sleeps = asleep;
    _mover.end_swim_pose();
    _take({});
    _overhead.hide_health();
    _overhead.set_visible(asleep);
    _overhead.lower(0);
    if (asleep) {
        // The head lies toward -Z, so the name moves there with it.
        _overhead.set_position({0, 0.65f, -0.8f * _size});
        _breathe(true);
    }
    const float lean = LYING + (asleep ? SLEEP_TILT : 0), height = LIE_LIFT * _size + lift;
    const double seconds = at_once ? 0 : Bodies::LIE_SECONDS;
    // Puts the body down right away; the tween below then has 0 seconds and the same ends.
    if (at_once) {
        _model.set_turn({lean, 0, 0});
        _model.set_position({0, height, 0});
    }
    _model.tween("lie")
        ->to(Drive::turn(_model, Drive::Axis::X), lean, seconds, Curve::QUAD_IN)
        .to(Drive::position(_model, Drive::Axis::Y), height, seconds);
}

void HumanoidNode::get_up() {
    if (!_lies) return;
    if (_sleeps) {
        _breathe(false);
        _overhead.lower(0);
        _shadow.set_visible(true);
    }
    // _lies stays set until the tween ends, so no health bar shows on a body that is still rising.
    _sleeps = false;
    _model.tween("lie")
        ->to(Drive::turn(_model, Drive::Axis::X), 0, Bodies::RISE_SECONDS, Curve::QUAD_OUT)
        .to(Drive::position(_model, Drive::Axis::Y), 0, Bodies::RISE_SECONDS)
        .at_end([this] { _stop_lying(); });
}

void HumanoidNode::_stop_lying() {
    _lies = _sleeps = false;
    _overhead.set_visible(true);
}

void HumanoidNode::_breathe(bool on) {
    const std::shared_ptr<Tween> breath = _model.torso.tween("breath");
    // Reset in either case, so that a breath cut short doesn't leave the chest swollen.
    _model.torso.set_scale(1);
    if (!on) return;
    breath->to(Drive::scale(_model.torso, Drive::Axis::Z), BREATH_SWELL, BREATH_SECONDS, Curve::SINE_IN_OUT)
        .then()
        .to(Drive::scale(_model.torso, Drive::Axis::Z), 1, BREATH_SECONDS, Curve::SINE_IN_OUT)
        .loop();
}

// --- Hands ---

void HumanoidNode::set_carrying(const std::string& kind_id) {
    if (kind_id == _carrying) return;
    // Only a hand that was empty waits for the thing to show; a swap shows it at once.
    const bool had_nothing = std::exchange(_carrying, kind_id).empty();
    _model.take(nullptr, {});
    if (kind_id.empty()) return;
    const double wait = had_nothing ? HeldThing::show_after(kind_id) : 0;
    if (wait <= 0) return _show_carried();
    after(wait, [this, kind_id] {
        // The hand may have changed during the wait. If the same kind was put away and taken up
        // again, two waits run, and the later one finds the thing there.
        if (_carrying == kind_id && !_model.carried()) _show_carried();
    });
}

void HumanoidNode::_show_carried() {
    _model.take(HeldThing::scene_of(_carrying), _carrying);
    Node3D* const thing = _model.carried();
    if (!thing) return;
    HeldThing::dress(*thing, _carrying);
    HeldThing::paint(*thing, _carrying, _carried_colour);
    if (HeldThing::carry_grows(*this)) HeldThing::grow_in(*thing);
}

void HumanoidNode::set_carried_colour(const std::string& hex) {
    if (hex == _carried_colour) return;
    // Kept for an empty hand too, since _show_carried paints the next thing with it.
    _carried_colour = hex;
    if (_model.carried()) HeldThing::paint(*_model.carried(), _carrying, hex);
}

// --- Looks ---

void HumanoidNode::set_health(int hp, int hp_max) {
    if (hp_max > 0 && _shows_health && !_lies) _overhead.set_health(hp, hp_max);
}

void HumanoidNode::flash() {
    if (!_pale) _pale = timer([this] { _model.set_pale(false); });
    _model.set_pale(true);
    _pale->start(static_cast<double>(Bodies::PERSON.flash_ms) / 1000);
}

void HumanoidNode::set_burning(bool on) {
    if (on == static_cast<bool>(_flames)) return;
    if (on)
        _flames = add(looping_flames());
    else
        _flames->free_now();
}

void HumanoidNode::set_fade(float fade) {
    _model.set_fade(fade);
    _overhead.set_fade(fade);
    // A fade of 0.25 leaves the shadow at 0.75.
    _shadow.tint.a = 1 - std::clamp(fade, 0.0f, 1.0f);
}

void HumanoidNode::set_appearance(const Appearance& appearance) {
    _model.wear(appearance);
    // Clothes can change where the name belongs; this also replaces a height given by
    // set_overhead_y.
    _overhead.set_height(_name_height());
}

void HumanoidNode::set_display_name(const std::string& name) {
    if (!name.empty()) _overhead.rename(name);
}

// A negative height goes back to the body's own.
void HumanoidNode::set_overhead_y(float y) { _overhead.set_height(y < 0 ? _name_height() : y); }
