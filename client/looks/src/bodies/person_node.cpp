/*
 * Moves a person about and keeps its states in step: walking, resting on a seat or bed, lying dead
 * or asleep, carrying, and wearing another shape. For a pose, _rest names what is wanted and
 * _rests says that it has been reached; _lies_still() notices the arrival and _settle() carries it
 * out. _lies stays on from lie_down() until _stop_lying(), also while the body is getting up.
 * Carried kind, colour, tint, fade and the like are remembered here as well as handed to a worn
 * form, because _change_form() fits out a new form from these fields.
 */
#include "client/bodies/person_node.h"

#include <cmath>
#include <utility>

#include "client/bodies/held_thing.h"
#include "client/bodies/overhead.h"
#include "client/effects/flames.h"
#include "client/effects/ground_light.h"
#include "client/hidden_by.h"
#include "client/spells/nature_mark.h"
#include "client/spells/status_marks.h"
#include "client/units.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "worn_form.h"

namespace {

// A sleeper's feet are so far from where its head lies, which it looks away from.
constexpr float SLEEP_TILT = 0.05f;
constexpr float LYING = -1.5707963f;
constexpr double HURRIED_RISE = 0.15;  // of who steps away

std::string short_id(const std::string& id) {
    // Takes 6 characters of the second piece between dashes: "player-1a2b3c4d" becomes "1a2b3c".
    // An id without a dash gives its own first 6.
    const std::vector<std::string> parts = Text::split(id, "-");
    return Text::part(parts.size() > 1 ? parts[1] : id, 0, 6);
}

std::string name_of(const EntityLook& look) {
    if (!look.display_name.empty()) return look.display_name;
    // The name of the kind would be the same for every player or creature, so these show a piece
    // of their id instead.
    const bool has_own = look.kind != "player" && look.kind != "creature" && Kinds::has_kind(look.kind);
    return has_own ? std::string(Kinds::name_of(look.kind)) : short_id(look.id);
}

Colour name_colour(const std::string& kind) {
    return Colour::from_hex(Kinds::row(kind).name_colour).value_or(Colour());
}

}  // namespace

PersonNode::PersonNode(const EntityLook& look, const BodyNumbers& numbers, float size)
    : EntityNode(look.id, look.kind),
      _mover(numbers),
      _overhead(make<Overhead>(name_of(look), name_colour(look.kind), size)),
      _numbers(numbers),
      _size(size),
      _shows_health(look.show_health_bar),
      _seed(look.seed),
      _appearance(look.appearance) {
    _overhead.set_nature(NatureMark::nature_for(look.kind));
}

// --- Where it is ---

void PersonNode::set_target_cell(const Cell& cell, float y, int slot) { walk_to(Units::cell_to_world(cell, y, slot)); }

void PersonNode::walk_to(const glm::vec3& place) {
    // While a pose is set, the target belongs to _fit_rest().
    if (!_rest.empty()) return;
    // The order of the tests matters: _wakes is used up by the first place that differs from the
    // target. That first move after a bed doesn't count as a step; the next one does, and cuts the
    // rise short to 0.15 seconds.
    const bool is_step = place != _mover.target && !std::exchange(_wakes, false);
    if (_rises && !_hurries && is_step) {
        _hurries = true;
        _come_up(HURRIED_RISE);
        if (_worn) _worn->get_up(HURRIED_RISE);
    }
    _mover.target = place;
}

void PersonNode::snap_to_cell(const Cell& cell, float y, int slot) { put_at(Units::cell_to_world(cell, y, slot)); }

void PersonNode::put_at(const glm::vec3& place) {
    // With a pose set this changes nothing, so the snap below goes to the seat or bed and not to
    // the given place.
    walk_to(place);
    _mover.snap();
    set_position(_mover.position);
}

void PersonNode::set_height(float y) {
    if (!_rest.empty()) return;  // what it rests on isn't the ground
    _mover.position.y = y;
    EntityNode::set_height(y);
}

void PersonNode::set_facing(Way way) {
    const Step step = step_of(way);
    _mover.faces = way == Way::NONE
                       ? std::nullopt
                       : std::optional(yaw_toward(static_cast<float>(step.dx), static_cast<float>(step.dy)));
}

void PersonNode::look_toward(float yaw) {
    _mover.yaw = yaw;
    set_yaw(yaw);
}

void PersonNode::set_held_still(bool on) {
    _is_held = on;
    if (_worn) _worn->set_held_still(on);
}

void PersonNode::set_swimming(bool on, float surface, SwimLook::Way way) {
    if (on && kind == "creature") return;
    if (_mover.set_swimming(on, surface, way)) _show_shadow(!on);
}

// --- Rest ---

void PersonNode::set_pose(const std::string& pose, const glm::vec3& seat, float yaw, bool at_once) {
    if (_rests && !pose.empty()) wake_now();  // from one seat or bed to another
    _rest = pose;
    _rests = false;
    _rest_yaw = yaw;
    _seat = seat;
    if (pose.empty()) {
        // Remembered for walk_to(), which then lets the first new place pass without hurrying the
        // sleeper.
        _wakes = _sleeps && !at_once;
        // A sleeper has to come up first, and get_up() sees to that; who sat, or hadn't arrived
        // yet, just drops the pose.
        if (_sleeps) return get_up();
        _show_rest(false, false);
        return;
    }
    _fit_rest();
    // Otherwise it goes there by itself, and _lies_still() settles it on arrival.
    if (at_once) _settle(true);
}

// Its feet go where its hips meet the seat, or its head the pillow.
void PersonNode::_fit_rest() {
    if (_rest.empty()) return;
    // At a yaw of 0 this is (0, 0, 1). The offsets from the seat grow with _size, so that small
    // and big bodies meet it with the same part.
    const glm::vec3 ahead(std::sin(_rest_yaw), 0, std::cos(_rest_yaw));
    const BodyNumbers::Rest& rest = _numbers.rest;
    _mover.target = _seat + _size * (_rest == "seated" ? ahead * rest.seat_ahead - glm::vec3(0, rest.seat_down, 0)
                                                       : ahead * SLEEP_HEAD + glm::vec3(0, rest.bed_up, 0));
    // Who has settled is moved along at once, since _lies_still() looks for an arrival just until
    // then.
    if (!_rests) return;
    _mover.snap();
    set_position(_mover.position);
}

bool PersonNode::_lies_still(double seconds) {
    const glm::vec3 way = _mover.target - _mover.position;
    // Compares squares and so needs no root: 0.0009 stands for a distance of 0.03. _settle() snaps
    // over what is left.
    if (!_lies && !_rest.empty() && !_rests && glm::dot(way, way) < 0.0009f) _settle(false);
    if (!_lies) return false;
    // Who is in bed stays in place, and so does who gets up at leisure; a dead body, or one that
    // hurries up, slides on toward the target.
    if (_rest.empty() && (!_rises || _hurries)) {
        _mover.slide(seconds);
        set_position(_mover.position);
    }
    _move_form(seconds);
    return true;
}

void PersonNode::_settle(bool at_once) {
    _rests = true;
    _mover.snap();
    set_position(_mover.position);
    if (_rest == "seated") {
        if (at_once) look_toward(_rest_yaw);
        return _show_rest(true, false);
    }
    look_toward(_rest_yaw);
    _stand_straight();
    _show_shadow(false);
    lie_down(at_once, 0, true);
}

void PersonNode::wake_now() {
    _rest.clear();
    _rests = false;
    // Who is already getting up leaves here too, as get_up() has cleared _sleeps; its tween runs
    // on and ends in _stop_lying().
    if (_lies && !_sleeps) return;  // nothing wakes the dead
    _show_rest(false, false);
    if (_sleeps) {
        // Without this the tween would go on turning a body that stands again.
        _lying_part().tween("lie")->stop();
        _stop_lying();
    }
    _stand_straight();
}

void PersonNode::lie_down(bool at_once, float lift, bool asleep) {
    // Who is getting up can be laid down again; who lies already stays as it is.
    if (_lies && !_rises) return;
    if (_worn) _worn->lie_down(at_once, lift);
    _lies = true;
    _rises = _hurries = false;
    _lift = lift;
    set_burning(false);
    _sleeps = asleep;
    // Read before the jump is ended, so that the body can start its fall from this height instead
    // of dropping to the ground first.
    const float leaps = _mover.jump_rise();
    _mover.end_jump();
    _mover.end_swim_pose();
    _stand_straight();
    _overhead.hide_health();
    // The dead lose their name until _stop_lying(). Sleepers keep it, and _hang_name() moves it to
    // where the head lies.
    _overhead.set_visible(asleep);
    _overhead.lower(0);
    if (asleep) {
        _show_rest(false, true);
        _hang_name();
    }
    _lying_part().set_position({0, leaps, 0});
    _go_down(asleep, _numbers.rest.lies_up * _size + lift, at_once ? 0 : Bodies::LIE_SECONDS);
}

void PersonNode::_go_down(bool asleep, float height, double seconds) {
    Node3D& body = _lying_part();
    const float lean = LYING + (asleep ? SLEEP_TILT : 0);
    // Without any time to pass the body has to lie there right now, so it is set directly and the
    // tween finds nothing left to move.
    if (seconds <= 0) {
        body.set_turn({lean, 0, 0});
        body.set_position({0, height, 0});
    }
    body.tween("lie")
        ->to(Drive::turn(body, Drive::Axis::X), lean, seconds, Curve::QUAD_IN)
        .to(Drive::position(body, Drive::Axis::Y), height, seconds);
}

void PersonNode::get_up() {
    if (!_lies) return;
    if (_sleeps) {
        _show_rest(false, false);
        _overhead.lower(0);
        // A sleeper gets its shadow back as soon as it stirs; the others wait for _stop_lying().
        _show_shadow(true);
    }
    _sleeps = false;
    // _lies stays on meanwhile, so flames and health bar are still refused until the body stands.
    _rises = true;
    if (_worn) _worn->get_up(Bodies::RISE_SECONDS);
    _come_up(Bodies::RISE_SECONDS);
}

// Starts from wherever the body is by now, so that a hurried rise can take over from a slow one
// halfway.
void PersonNode::_come_up(double seconds) {
    Node3D& body = _lying_part();
    body.tween("lie")
        ->to(Drive::turn(body, Drive::Axis::X), 0, seconds, Curve::QUAD_OUT)
        .to(Drive::position(body, Drive::Axis::Y), 0, seconds)
        .at_end([this] { _stop_lying(); });
}

void PersonNode::_stop_lying() {
    _lies = _sleeps = _rises = _hurries = false;
    _stand_straight();
    _overhead.lower(0);
    _overhead.set_visible(true);
    _show_shadow(!_mover.swimming());
}

// --- Hands ---

void PersonNode::set_carrying(const std::string& kind_id) {
    if (kind_id == _carrying) return;
    const bool had_nothing = std::exchange(_carrying, kind_id).empty();
    _take(nullptr, {});
    if (_light) _light->free_now();
    if (_worn) _worn->carry(kind_id, _carried_colour), _hang_name();
    if (kind_id.empty()) return;
    // The wait is for hands that were empty; one load after another shows at once.
    const double wait = had_nothing ? HeldThing::show_after(kind_id) : 0;
    if (wait <= 0) return _show_load();
    after(wait, [this, kind_id] {
        // Much can happen during the wait: it may carry something else by now, or it put the same
        // kind away and took it again, and the earlier wait has already shown it.
        if (_carrying == kind_id && !_load) _show_load();
    });
}

void PersonNode::_show_load() {
    Node3D* const thing = _take(HeldThing::scene_of(_carrying), _carrying);
    if (!thing) return;
    _load = *thing;
    HeldThing::dress(*thing, _carrying);
    HeldThing::paint(*thing, _carrying, _carried_colour);
    if (HeldThing::carry_grows(*this)) HeldThing::grow_in(*thing);
    _light_ground();
}

// A lamp in its arms shines around its feet, and goes out where its shadow goes.
void PersonNode::_light_ground() {
    if (_light) _light->free_now();
    auto light = GroundLight::of(*_load);
    if (!light) return;
    auto& shadow = *child<Node3D>("shadow");
    // The light hangs under the shadow and would be scaled by it: with a shadow of 0.5, a light of
    // 1 is set to 2 and ends up as 1.
    light->set_scale(light->scale() / shadow.scale());
    _light = shadow.add(std::move(light));
}

void PersonNode::set_carried_colour(const std::string& hex) {
    if (hex == _carried_colour) return;
    // Kept with empty arms too, as _show_load() and a new form paint with it later.
    _carried_colour = hex;
    if (_load) HeldThing::paint(*_load, _carrying, hex);
    if (_worn) _worn->paint_load(hex);
}

// --- Other shapes ---

void PersonNode::set_form(const std::string& form, bool on_wing) {
    const std::string drawn = WornForm::drawn_kind(form);
    _flies = on_wing;
    // _form is the shape that is wanted, _worn the one that is there; the two differ while a
    // change is still to come.
    if (drawn != std::exchange(_form, drawn)) {
        const auto change = [this, drawn] {
            // A late change counts if its form is still wanted and not yet worn. If another form
            // was asked for in between, the first one's turn does nothing.
            if (drawn == _form && drawn != (_worn ? _worn->kind : "")) _change_form(drawn);
        };
        if (!in_scene() || !WornForm::is_to_come(drawn, *this, change)) change();
    }
    if (_worn) _worn->set_on_wing(on_wing);
}

// It goes on as it was: carrying, lying there, frozen, chosen.
void PersonNode::_change_form(const std::string& form) {
    const bool was_outlined = _is_outlined;
    // set_outlined() returns when nothing changes, so the outline is taken off here and put on
    // again below; otherwise the new form would go without.
    set_outlined(false);
    if (_worn) _worn->free_now();
    // The person's own body is hidden and not freed, so it is still there when the form is taken
    // off.
    for (Node3D* const part : _own_parts()) part->set_hidden(HiddenBy::FORM, !form.empty());
    if (!form.empty()) {
        _worn = make<WornForm>(entity_id, form, FormColours::of(_appearance, _seed));
        _worn->set_hidden(HiddenBy::DISGUISE, StatusMarks::disguise(*this));
        _worn->set_held_still(_is_held);
        _worn->creature.set_fade(_fade);
        _worn->carry(_carrying, _carried_colour);
        // Laid down at once, because the person lies already. Getting up comes after it, as it
        // starts from lying.
        if (_lies) _worn->lie_down(true, _lift);
        if (_rises) _worn->get_up(Bodies::RISE_SECONDS);
        _worn->set_on_wing(_flies);
        if (auto* const coat = _worn->creature.offers<Tinted>()) coat->set_tint(_tint);
    }
    set_outlined(was_outlined);
    _hang_name();
    _fit_flames();
}

void PersonNode::_move_form(double seconds) {
    if (!_worn) return;
    const glm::vec3& at = _mover.position;
    // The ground is looked up for a form in the air; for others the person's own height serves, as
    // it does without ground_at.
    const float ground = ground_at && _worn->aloft() > 0 ? ground_at(Units::cell_of(at)) : at.y;
    if (_worn->follow(seconds, at.y, ground, _mover.jump_rise(), _mover.swim_share(), _mover.surface())) _hang_name();
}

void PersonNode::_hang_name() {
    constexpr float GAP = 0.3f;
    _overhead.set_height(_worn ? _worn->room_above() + GAP : _name_height());
    // Replaces the height set just before. The way back grows with the body, the height doesn't.
    if (_sleeps) _overhead.set_position({0, _numbers.rest.name_up, -_numbers.rest.name_back * _size});
}

float PersonNode::_name_sinks() const {
    constexpr float OVER_WATER = 0.75f;
    if (_worn) return -_worn->floats_at(_mover.surface());
    // A name at 2.1 over a surface at 1 sinks by 0.35 at size 1, which leaves it 0.75 over the
    // water.
    return _overhead.height() - _mover.surface() - OVER_WATER * _size;
}

float PersonNode::body_top() const { return _worn ? _worn->top() : _head_height(); }
float PersonNode::aloft() const { return _worn ? _worn->aloft() : 0; }
float PersonNode::body_ahead() const { return _worn ? _worn->ahead() : 0; }
glm::vec2 PersonNode::body_half() const { return _worn ? _worn->half() : glm::vec2(0.3f, 0.24f) * _size; }

// --- Blows ---

void PersonNode::attack(const glm::vec3& toward) {
    if (_is_held) return;
    if (auto* const beast = _worn ? _worn->creature.offers<Strikes>() : nullptr) beast->attack(toward);
    // Shown on the person's own body even when a form strikes as well; flash() picks one of the
    // two.
    _show_attack(toward);
}

void PersonNode::flash() {
    if (_worn)
        _worn->creature.flash();
    else
        _show_flash();
}

// --- Looks ---

void PersonNode::set_appearance(const Appearance& appearance) {
    _appearance = appearance;
    if (_worn) _worn->dye(FormColours::of(_appearance, _seed));
    _hang_name();
}

void PersonNode::set_tint(const std::optional<TintLook>& look) {
    if (look == _tint) return;
    _tint = look;
    _show_tint(look);
    if (auto* const coat = _worn ? _worn->creature.offers<Tinted>() : nullptr) coat->set_tint(look);
}

void PersonNode::set_outlined(bool on) {
    if (on == _is_outlined) return;
    _is_outlined = on;
    _show_outline(on);
    if (_worn) _worn->creature.set_outlined(on);
}

void PersonNode::set_health(int hp, int hp_max) {
    // Without a sensible maximum there is nothing to show, and who lies keeps the bar hidden that
    // lie_down() took away; it returns with the first call after standing up.
    if (hp_max > 0 && _shows_health && !_lies) _overhead.set_health(hp, hp_max);
}

void PersonNode::set_burning(bool on) {
    on &= !_lies;
    // The handle itself tells whether it burns, so asking twice adds no second fire.
    if (on == static_cast<bool>(_flames)) return;
    if (on)
        _flames = add(looping_flames());
    else
        _flames->free_now();
    _fit_flames();
}

void PersonNode::_fit_flames() {
    if (_flames) _flames->set_scale(_worn ? _worn->size_beside_a_person() : 1);
}

void PersonNode::set_fade(float fade) {
    _fade = fade;
    _overhead.set_fade(fade);
    if (_worn) _worn->creature.set_fade(fade);
}
float PersonNode::room_above() const { return _overhead.top(); }

void PersonNode::set_display_name(const std::string& name) {
    if (!name.empty()) _overhead.rename(name);
}

void PersonNode::set_villager(bool on, const std::string& word) { _overhead.set_caption(on, word); }
void PersonNode::set_tag(const std::string& tag) { _overhead.set_tag(tag); }
