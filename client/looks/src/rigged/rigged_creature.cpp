/*
 * Shows a creature with a rigged body, its shadow, name and health bar, and makes it do what it is
 * told. _acts holds what it is about, such as living, rising, flopping, lying or fallen, and
 * decides which orders count and how much of on_step runs. In a usual frame the mover gives place
 * and yaw, the pace comes from the way made, and that picks the clip and its speed. A ridden body
 * has no mover at work and reads its pace from how it is carried. The height of the model inside
 * the node is shared by flying, wading, rising and falling, so only one of them may set it at a
 * time.
 */
#include "client/rigged/rigged_creature.h"

#include <algorithm>
#include <cmath>

#include "../bodies/blob_shadow.h"
#include "client/rigged/worn_body.h"
#include "client/spells/nature_mark.h"
#include "client/units.h"
#include "rules/things/kinds.h"

namespace {

constexpr float ALOFT = 1, BOB = 0.08f, BOB_PACE = 1.7f, ALOFT_SHADOW = 0.8f;
constexpr float BAR_GAP = 0.25f;
constexpr double SHORTEST_END = 0.6, LANDS_WITHIN = 0.6;
constexpr float PACE_FOLLOWS = 8;
constexpr float WAITS = 0.1f;                         // of its pace, for its next step
constexpr float RUNS_FROM = 1.6f, RUNS_UNTIL = 1.3f;  // times as quick as its walk

const KindRow& row_of(const EntityLook& look) {
    return look.familiar ? Kinds::made_row(look.kind) : Kinds::row(look.kind);
}

float size_of(const EntityLook& look) {
    const float size = WornBody::of(look.kind, {}, {}).size;
    return look.familiar ? size * static_cast<float>(Kinds::row(look.kind).familiar_scale) : size;
}

bool has_name(const EntityLook& look) {
    const KindRow& row = Kinds::row(look.kind);
    return look.part == EntityLook::WHOLE && !look.ridden && !look.familiar && !row.aquatic && !row.roams.is_object() &&
           Kinds::has_kind(look.kind);
}

}  // namespace

// The set must not be null, as its bends are read at once.
RiggedCreature::RiggedCreature(const EntityLook& look, std::shared_ptr<const BodySet> set)
    : EntityNode(look.id, look.kind),
      _size(size_of(look)),
      _ridden(look.ridden),
      _wades(SwimLook::creature_wades(look.kind)),
      _model(make<RiggedModel>(set, _size, set->bends)),
      _shadow(add(blob_shadow(RiggedModel::SHADOW * _size))),
      _top(std::max(_model.crown(), _model.bounds().high.y)) {
    const KindRow& row = row_of(look);
    const BodyMeasures& measures = set->measures;
    const bool is_whole = look.part == EntityLook::WHOLE;
    if (row.speed > 0 && !_ridden) _mover.speed = static_cast<float>(row.speed);
    _mover.follows = !_ridden;
    _mover.wades = _wades;
    if (Kinds::row(kind).flies && is_whole && !_ridden) {
        _aloft = ALOFT * _size;
        // The bobbing starts at a phase taken from the id, so that several flyers don't rise and
        // sink together.
        _bob = static_cast<float>(SwimLook::phase_of(look.id)) * 2 * PI;
        _model.set_position({0, _aloft, 0});
        _model.set_on_wing(true);
    }
    const Box box = _model.bounds();
    const glm::vec3 reach = glm::max(glm::abs(box.low), glm::abs(box.high));
    _half = {reach.x, reach.z};
    if (measures.shadow) {
        // Wings and tails may lie far outside of that, but the head belongs to the body.
        const float back = (measures.shadow->ahead - measures.shadow->along) * _size;
        // The footprint goes from the back of the shadow to the front of the box. With the back at
        // -0.4 and the head at 0.8, half the length is 0.6 and the middle lies 0.2 ahead.
        _half = {measures.shadow->across * _size, (box.high.z - back) / 2};
        _ahead = (box.high.z + back) / 2;
        const float lifted = _aloft > 0 ? ALOFT_SHADOW : 1;
        _shadow.set_scale({measures.shadow->across * _size * lifted, 1, measures.shadow->along * _size * lifted});
        _shadow.set_position({0, _shadow.position().y, measures.shadow->ahead * _size});
    }
    _name_y = RiggedModel::TALL * _size + RiggedModel::NAME_GAP + _aloft;
    if (has_name(look)) {
        const std::string& colour = Kinds::row(kind).name_colour;
        _name = &make<Overhead>(std::string(Kinds::name_of(kind)), Colour::from_hex(colour).value_or(Colour()), _size);
        _name->set_nature(NatureMark::nature_for(kind));
        _name->stand_out();
    }
    if (look.show_health_bar && row.hp_max > 0) {
        _bar = &make<HealthBar>(0);
        if (!look.familiar) _bar->set_scale(measures.bar);
    }
    _raise_names();
    _shadow.set_visible(is_whole);
    if (look.part == EntityLook::HEAD) _model.show(BodyParts::LEGS, false), _model.show(BodyParts::TORSO, false);
    // A part of a body, such as a lone head, gets no steps, so it neither walks nor changes its
    // clip.
    set_stepping(is_whole);
}

// While it is sunk the depth takes the place of the flying height; with 0 the model goes back to
// _aloft. Name and bar go down by the same amount.
void RiggedCreature::_sink(float by) {
    _sunk = by;
    _model.set_position({0, by > 0 ? -by : _aloft, 0});
    _raise_names();
}

void RiggedCreature::_raise_names() {
    if (_name) _name->set_height(_name_y - _sunk);
    if (_bar) _bar->set_height(_name_y + BAR_GAP - _sunk);
}

// --- Looks ---

void RiggedCreature::set_health(int hp, int hp_max) {
    if (_bar && _acts != FALLEN) _bar->set_health(hp, hp_max);
}

void RiggedCreature::set_fade(float fade) {
    _model.set_fade(fade);
    _shadow.tint.a = 1 - std::clamp(fade, 0.0f, 1.0f);
    if (_name) _name->set_fade(fade);
}

void RiggedCreature::flash() {
    _pallor.begin(*this, Bodies::RIGGED.flash_ms, [this](bool pale) { _model.set_pale(pale); });
}

void RiggedCreature::set_tint(const std::optional<TintLook>& look) {
    // Each change gives a two-legged model a fresh copy of its paint, so an equal look is turned
    // away here.
    if (look == _tint) return;
    _tint = look;
    _model.set_tint(look);
}

float RiggedCreature::room_above() const {
    if (_bar) return _bar->position().y + HealthBar::TOP * _bar->scale().y;
    return _name ? _name->top() : body_top();
}

// --- What it is told to do ---

void RiggedCreature::set_target_cell(const Cell& cell, float y, int slot) {
    walk_to(Units::cell_to_world(cell, y, slot));
}

void RiggedCreature::snap_to_cell(const Cell& cell, float y, int slot) { put_at(Units::cell_to_world(cell, y, slot)); }

void RiggedCreature::put_at(const glm::vec3& place) {
    // The target has to be set first, as it is what the mover snaps to.
    walk_to(place);
    _mover.snap();
    set_position(_mover.position);
}

void RiggedCreature::look_toward(float yaw) {
    // Mover and node are both told, or the next on_step would turn the node back to the yaw of the
    // mover.
    _mover.yaw = yaw;
    set_yaw(yaw);
}

void RiggedCreature::set_height(float y) {
    _mover.position.y = y;
    EntityNode::set_height(y);
}

// Deep water is a moat to all others.
void RiggedCreature::set_swimming(bool on, float surface, SwimLook::Way way) {
    if (!_wades) return;
    if (_mover.set_swimming(on, surface, way)) _shadow.set_visible(!on);
}

void RiggedCreature::set_on_wing(bool on) {
    _on_wing = on;
    // The wish is kept in _on_wing even if it can't be met now, and on_step takes it up again
    // after rising. What flies by its kind doesn't fold its wings when told to leave the air.
    if (_acts != LIES && (on || _aloft == 0)) _model.set_on_wing(on);
}

void RiggedCreature::set_held_still(bool on) {
    if (on == _is_held) return;
    _is_held = on;
    _model.hold_still(on);
    _model.set_frozen(on);  // with its wings
}

void RiggedCreature::attack(const glm::vec3& toward) {
    if (_acts != LIVES || _is_held) return;
    const double seconds = _model.set().attack_seconds;
    // Blow and clip get the same seconds, so that the turn toward the target ends with the strike.
    _blow.begin(seconds, toward);
    _model.play_within(BodyClip::ATTACK, seconds);
}

void RiggedCreature::emerge_from(const glm::vec3& place) {
    if (_acts == FALLEN) return;
    _acts = EMERGES;
    _mover.position = place;
    _emergence.begin(place);
    _shadow.set_visible(false);
    // A step of no time puts it at its full depth at once, so it isn't seen standing on the ground
    // for a frame.
    _emerge(0);
}

void RiggedCreature::set_flopping(bool on) {
    if (on == flopping() || (on && _acts != LIVES)) return;
    _acts = on ? FLOPS : LIVES;
    flop(_model, on, _size);
}

void RiggedCreature::fall(const glm::vec3& toward) {
    if (_acts == FALLEN) return;
    set_flopping(false);
    // Must come before the fall clip, since RiggedModel::play does nothing while the body is held.
    set_held_still(false);
    _acts = FALLEN;
    // It faces against the given direction, so that it falls along it with its back first.
    if (glm::length(toward) > 0.01f) set_yaw(yaw_toward(-toward.x, -toward.z));
    _shadow.set_visible(false);
    if (_bar) _bar->set_visible(false);
    if (_name) _name->set_visible(false);
    const double seconds = _model.length(BodyClip::FALL);
    _model.set_on_wing(false);
    _model.play({BodyClip::FALL});
    const auto height = Drive::position(_model, Drive::Axis::Y);
    // One that is still on its way up is lifted to the ground, one in the air drops. The drop
    // takes 0.4 of the clip but at most 0.6 seconds: a clip of 1 second gives 0.4, none at all
    // gives 0.12.
    if (_emergence.lasts())
        _model.tween("drop")->to(height, 0, Emergence::UP_AT_ONCE, Curve::QUAD_OUT);
    else if (_aloft > 0 || _model.position().y > 0)
        _model.tween("drop")->to(height, 0, std::min(LANDS_WITHIN, std::max(seconds, 0.3) * 0.4), Curve::QUAD_IN);
    // The node frees itself when the fall and the time of lying are over. SHORTEST_END keeps a
    // body without a fall clip in sight for a moment.
    after(std::max(seconds, SHORTEST_END) + _model.set().lies_for, [this] { free_later(); });
}

// Whoever lies there beats no wings.
bool RiggedCreature::lie_down(bool at_once) {
    // Tells the caller that this body can't lie down; nothing has been changed by then.
    if (!_model.set().clips.has(BodyClip::FALL)) return false;
    set_held_still(false);
    _acts = LIES;
    // Blows don't pass while it lies, so one left open would go on after it has got up.
    _blow.end();
    _model.set_on_wing(false);
    _model.play({BodyClip::FALL, 1, at_once ? 0 : ClipChoice::BLEND});
    if (at_once) _model.skip_to_end();
    return true;
}

void RiggedCreature::get_up(double seconds) {
    if (_acts != LIES && _acts != RISES) return;
    _acts = RISES;
    _rises_in = seconds;
    // Plays the fall backwards, just quickly enough to fill the time: a clip of 1.2 seconds in 0.6
    // runs at -2. The seconds must be above 0.
    _model.play({BodyClip::FALL, -_model.length(BodyClip::FALL) / static_cast<float>(seconds)});
}

// --- Every frame ---

void RiggedCreature::on_step(double seconds) {
    if (_acts == FALLEN || _acts == LIES) return;
    if (_acts == EMERGES) return _emerge(seconds);
    if (_acts == RISES) {
        if ((_rises_in -= seconds) > 0) return;
        _acts = LIVES;
        // Where it was before it lay down is forgotten, so that being moved meanwhile doesn't
        // count as a step in _ride.
        _was_at.reset();
        set_on_wing(_on_wing);
    }
    bool moves = false;
    float pace = _mover.speed * _mover.status_pace;
    if (_ridden) {
        moves = _ride(static_cast<float>(seconds));
        pace = _rides_at;
    } else {
        const glm::vec3 before = _mover.position;
        _mover.step(seconds);
        // Its steps are as quick as it gets on, so that no foot slides.
        if (_mover.moved() && seconds > 0)
            pace = glm::distance(_mover.position, before) / static_cast<float>(seconds) / Units::CELL_3D;
        moves = _mover.walking();
        // Comes after the mover's step, so that the strike has the last word over the direction of
        // the walk.
        if (const auto strikes = _blow.yaw()) _mover.turn_toward(*strikes, seconds, 2 * Bodies::TURN_SPEED);
        set_position(_mover.position);
        set_yaw(_mover.yaw);
    }
    // A held body may still finish its way, but once it stands, blow and stride wait as well.
    if (_is_held && !moves) return;
    _blow.pass(seconds);
    const bool goes_on = _stride.goes_on(moves, seconds);
    // In the short halts that the stride bridges, the walk goes on at a tenth of its pace instead
    // of stopping.
    if (!moves && !_ridden) pace *= WAITS;
    // The tween of the flopping moves the height of the model, which wading and flying would
    // overwrite.
    if (_acts != FLOPS) {
        _wade();
        _fly(_is_held ? 0 : seconds, goes_on);
    }
    const BodyClips& clips = _model.set().clips;
    // Larger bodies take slower steps: at MOVE_SPEED one of twice the size gets 0.5. The length of
    // the upright axis adds any scale from outside, and 0.1 keeps a tiny body from dividing by
    // zero.
    const float cadence =
        pace / Bodies::MOVE_SPEED / std::max(_size * glm::length(glm::vec3(world_transform()[1])), 0.1f);
    // Running starts above 1.6 times the walk and ends only below 1.3, so a pace in between
    // doesn't flip the clip. During a bridged halt the choice is left alone, since the lowered
    // pace would end the run.
    if (moves || !goes_on)
        _runs = clips.has(BodyClip::RUN) && clips.walk_speed * cadence > (_runs ? RUNS_UNTIL : RUNS_FROM);
    const auto clip = clip_for({.acts = _blow.lasts(),
                                .moves = goes_on,
                                .runs = _runs,
                                .flies = _aloft > 0 || (_on_wing && _model.beats_wings()),
                                .cadence = cadence},
                               clips);
    if (clip) _model.play(*clip);
}

// The body that it is drawn over carries it along. Who is put somewhere else hasn't walked there.
bool RiggedCreature::_ride(float seconds) {
    const glm::vec3 at = world_position(), way = at - _was_at.value_or(at);
    _was_at = at;
    const float moved = std::hypot(way.x, way.z);
    // So long a way in one frame is a jump and not a walk, and leaves _rides_at as it was.
    if (moved > Bodies::RIGGED.snap_cells * Units::CELL_3D) return false;
    // The pace nears the measured one by a share of the gap: about 0.13 in a frame of 1/60 second,
    // and all of it from 1/8 second on.
    if (seconds > 0)
        _rides_at += (moved / Units::CELL_3D / seconds - _rides_at) * std::min(PACE_FOLLOWS * seconds, 1.0f);
    return moved > 0.0005f;
}

void RiggedCreature::_emerge(double seconds) {
    const float deep = Emergence::DEPTH * _emergence.step(_mover, seconds) * _size;
    set_position(_mover.position);
    set_yaw(_mover.yaw);
    _sink(deep);
    // Calling this in each frame is fine, as play only sets the speed of a clip that already runs.
    _model.play({_model.set().clips.has(BodyClip::CRAWL) ? BodyClip::CRAWL : BodyClip::WALK});
    if (_emergence.lasts()) return;
    _acts = LIVES;
    _shadow.set_visible(true);
}

void RiggedCreature::_wade() {
    // Eases both ends of the way into the water: a share of 0.25 gives about 0.16, 0.5 gives 0.5,
    // and 1 gives 1.
    const float share = _mover.swim_share(), eased = share * share * (3 - 2 * share);
    const float sunk = _model.set().measures.wade * RiggedModel::TALL * _size * eased;
    if (sunk != _sunk) _sink(sunk);
}

void RiggedCreature::_fly(double seconds, bool moves) {
    _model.set_quick(moves);
    if (_aloft == 0) return;
    _bob = std::fmod(_bob + BOB_PACE * static_cast<float>(seconds), 2 * PI);
    _model.set_position({0, _aloft + std::sin(_bob) * BOB * _size, 0});
}
