/*
 * Shows a person as a rigged model inside a body node, with a shadow, things it wears or carries,
 * and a name overhead. Each step moves the mover, then sets the height or swimming pose of the
 * body, and last picks a clip whose pace matches the ground covered. Lying down, sleeping, dying
 * and crawling out of the ground each take over from that path while they last. The model can be
 * replaced while the person lives, so what must outlast it is kept here and laid on the new model
 * by _put_on. Portraits use the same code, but take no steps and show fewer pieces.
 */
#include "client/rigged/rigged_person.h"

#include <algorithm>

#include "../bodies/blob_shadow.h"
#include "client/bodies/held_thing.h"
#include "client/bodies/overhead.h"
#include "client/models/face_catalogue.h"
#include "client/models/kit.h"
#include "client/models/models.h"
#include "client/models/person_things.h"
#include "client/units.h"
#include "core/log.h"
#include "rules/bodies/stamina_rules.h"
#include "rules/things/kinds.h"
#include "scene/platform.h"

namespace {

// Added to the model's real top as it is, without the person's size.
constexpr float HAT_GAP = 0.16f;
constexpr float HEAD_SINKS = 1.05f;
constexpr float SEATED_DOWN = 0.12f;  // its head, and the name over it
constexpr float EYES_OVER_FACE = 0.015f;
constexpr glm::vec3 STOOL_AT{0, 0, -0.3f};
constexpr double COVER_SECONDS = 0.3;
constexpr float BED_LONG = 1.56f;  // from the pillow to its end
constexpr float CHEST_UP = 1.1f;   // so far a quilt reaches
constexpr double RISE_SPEED = 1.4, SHORTEST_RISE = 0.3, SHORTEST_FALL = 0.6;
constexpr float SLOWEST = 0.1f, QUICKEST = 2.5f;  // beside its own pace: it waits, or has fallen behind

// All in the model's own measures.
constexpr float HAT_Y = 1.8f;
// HAND_AT serves only where the model can't tell the place of its hand bone.
constexpr glm::vec3 HAND_AT{0.42f, 0.9f, 0.06f}, CARRIED_AT{0, 1.08f, 0.38f};
constexpr float CARRIED_SCALE = 0.85f;
constexpr std::string_view CHEST = "Chest";
constexpr BodyMeasures::Shadow STANDS_ON{RiggedModel::SHADOW, RiggedModel::SHADOW, 0}, LIES_ON{0.42f, 0.8f, -0.35f};
constexpr float SEATED_BACK = 0.25f;  // the shadow, too

// Only a bust takes the kind's own lift of the head, which then replaces any "Head" bend of the
// set. A whole body and a lone head keep the set's bends as they are.
Posture::Bends bends_of(const BodySet& set, std::string_view kind, EntityLook::Part part) {
    Posture::Bends bends = set.bends;
    const std::optional<double> lift = Kinds::row(kind).talk_head;
    if (lift && part == EntityLook::BUST) bends["Head"] = static_cast<float>(*lift);
    return bends;
}

}  // namespace

// The set's name is read for _wanted here, before the body below moves the set away.
RiggedPerson::RiggedPerson(const EntityLook& look, std::shared_ptr<const BodySet> set, float size, std::string holds)
    : PersonNode(look, Bodies::RIGGED, size),
      _part(look.part),
      _seed(look.seed),
      _holds(std::move(holds)),
      _always_sits(Kinds::row(look.kind).seated && look.part == EntityLook::WHOLE),
      _body(make<Node3D>("Body")),
      _shadow(add(blob_shadow(RiggedModel::SHADOW * _size))),
      _wanted{set->name, _size} {
    if (Platform::current().debug_build()) Log::line("[tev-e2e] body set=%s entity=%s", _wanted.set, entity_id);
    // A kind without a speed above zero keeps the mover's own default.
    if (const double own = Kinds::row(kind).speed; own > 0) _mover.speed = static_cast<float>(own);
    // The model must exist before _dress, which colours it.
    _put_on(std::move(set));
    _dress(look.appearance);
    if (_always_sits) {
        Node3D& stool = _body.make<MeshNode>(PersonThings::stool(), Kit::material());
        stool.set_position(STOOL_AT * _size);
        stool.set_scale(_size);
    }
    const bool whole = look.part == EntityLook::WHOLE;
    // Without steps nothing picks a new clip by itself, which is why set_talking has to do so for
    // a portrait.
    set_stepping(whole);
    _overhead.set_visible(whole);
    _overhead.stand_out();
    _shadow.set_visible(whole);
}

// --- Its body ---

// The new one is there before the old one goes, and in the same pose.
void RiggedPerson::_put_on(std::shared_ptr<const BodySet> set) {
    RiggedModel* const before = _model;
    // Read now, since the next line gives the set away.
    const Posture::Bends bends = bends_of(*set, kind, _part);
    _model = &_body.make<RiggedModel>(std::move(set), _size, bends);
    // Both are taken from the new model, as a body of another set may be taller; _name_height
    // builds on _top.
    _highest_bone = _model->crown();
    _top = _model->bounds().high.y;
    // There is no earlier model when the constructor calls this.
    if (before) {
        if (_load) _show_load();  // first, so that it is outlined and clear with the rest
        _model->go_on_as(*before);
        before->free_now();
    }
    _wear_things();
    // The shadow, the pieces, the name and the quilt depend on the set or the size, and both may
    // just have changed. _fell keeps the long shadow under someone who is lying fallen.
    _lay_shadow(_fell);
    _show_pieces();
    _hang_name();
    _fit_rest();
    _fit_quilt();
}

// A bust has legs and torso, a lone head neither. Under a quilt the legs are left out, and
// _is_covered must be up to date before this is called.
void RiggedPerson::_show_pieces() {
    _model->show(BodyParts::LEGS, !_is_covered && (_part == EntityLook::WHOLE || _part == EntityLook::BUST));
    _model->show(BodyParts::TORSO, _part != EntityLook::HEAD);
}

// Changes to another body, perhaps later. Outside the scene, or when prepare returns false, the
// change runs at once; otherwise it is left to prepare.
void RiggedPerson::_wear(const WornBody& worn) {
    _wanted = worn;
    // Holds its own copy of worn, since the caller's may be gone by the time this runs.
    const auto change = [this, worn] {
        auto set = BodySets::get(worn.set);
        if (!set) Log::error("rigged_humanoid_node: body set '%s' did not load on rebuild", worn.set);
        // Another body may have been asked for in the meantime, and then this one is dropped. If
        // the set did not load, the present body stays.
        if (_wanted != worn || !set) return;
        if (Platform::current().debug_build())
            Log::line("[tev-e2e] body set=%s entity=%s (rebuilt)", worn.set, entity_id);
        _size = worn.size;
        _put_on(std::move(set));
    };
    if (!in_scene() || !BodySets::prepare(worn.set, *this, change)) change();
}

// On the ground under all of it, also when it has fallen.
void RiggedPerson::_lay_shadow(bool lies, double seconds) {
    // A fallen body uses one fixed long shape; a standing one uses its set's shape, or STANDS_ON
    // if the set has none.
    BodyMeasures::Shadow shape = lies ? LIES_ON : _model->set().measures.shadow.value_or(STANDS_ON);
    // Sitting moves the shadow 0.25 back in the model's measure, so 0.5 for a person of size 2.
    if (_sits || _always_sits) shape.ahead -= SEATED_BACK;
    const glm::vec3 size(shape.across * _size, 1, shape.along * _size);
    // The height is kept, so only its place along the ground changes.
    const glm::vec3 at(0, _shadow.position().y, shape.ahead * _size);
    const std::shared_ptr<Tween> lays = _shadow.tween("lie");
    if (seconds > 0) {
        lays->to(Drive::scale(_shadow), size, seconds).to(Drive::position(_shadow), at, seconds);
    } else {
        _shadow.set_scale(size);
        _shadow.set_position(at);
    }
}

// A kind with a body of its own wears what its model has, and at most leans something beside it.
void RiggedPerson::_wear_things() {
    const KindRow& row = Kinds::row(kind);
    // Anything given to this person to hold switches this off, even for a kind with its own body
    // set; it then gets the hat as well.
    const bool has_own = !row.body_set.empty() && _holds.empty();
    // Three cases: something given is leaned beside it, a kind with its own body leans the row's
    // prop, and for the rest this is empty, so that the row's holds goes into the hand.
    const std::string& prop = _holds.empty() && has_own ? row.prop : _holds;
    const Colour robe = Colour::from_hex(row.colour).value_or(Colour());
    const std::string& hand = _model->set().measures.hand_bone;
    const glm::vec3 at = _model->place_of(hand).value_or(HAND_AT);
    // Comes before the check of the part, so that busts and heads have their hats too.
    if (!has_own) _model->fasten(Models::make(row.hat, robe), _model->set().measures.head_bone, {0, HAT_Y, 0});
    if (_part != EntityLook::WHOLE) return;
    if (!prop.empty())
        _model->stand_beside(Models::make(prop, robe), {at.x, 0, at.z});
    else if (!has_own)
        _model->fasten(Models::make(row.holds, robe), hand, at);
}

// The colours go on the present model straight away, while another body may take time. The
// comparison is with _wanted and not with the model shown, so a body already on its way isn't
// asked for twice.
void RiggedPerson::set_appearance(const Appearance& appearance) {
    _dress(appearance);
    const WornBody worn = WornBody::of(kind, appearance, _seed);
    const bool is_here = BodySets::available(worn.set);
    if (Platform::current().debug_build())
        Log::line("[tev-e2e] appearance on %s: character=%s set=%s (wearing %s, available=%s)", entity_id,
                  FaceCatalogue::resolve(appearance, _seed).of(FaceCatalogue::CHARACTER_KEY), worn.set,
                  _model->set().name, is_here);
    if (worn != _wanted && is_here) _wear(worn);
    PersonNode::set_appearance(appearance);
}

// The seed goes into the resolving, together with what the appearance itself says.
void RiggedPerson::_dress(const Appearance& appearance) {
    const Appearance whole = FaceCatalogue::resolve(appearance, _seed);
    _model->dress(FaceCatalogue::colour_of("shirt", whole.of("shirt")),
                  FaceCatalogue::colour_of("pants", whole.of("pants")));
}

// The higher of two: the standard height by size, or the model's real top plus a gap, so that a
// tall model doesn't reach into its name. Someone of a kind that always sits is lowered here; one
// who sits down for a while is lowered by _show_rest.
float RiggedPerson::_name_height() const {
    return std::max(RiggedModel::TALL * _size + RiggedModel::NAME_GAP, _top + HAT_GAP) -
           (_always_sits ? SEATED_DOWN * _size : 0);
}

// The set's measures are shares of the standard height, so they are multiplied by it and by the
// size.
PersonNode::TalkFrame RiggedPerson::talk_frame() const {
    const BodyMeasures& measures = _model->set().measures;
    const float tall = RiggedModel::TALL * _size;
    const float face = measures.face * tall;
    return {measures.top * tall, measures.bottom * tall, face, 0.1f * _size, face + EYES_OVER_FACE * _size};
}

RiggedPerson::HeadFrame RiggedPerson::head_frame() const {
    // Halfway between where the head begins and the standard top. Both points below grow with the
    // size, so large and small heads are framed alike.
    const float middle = (_model->set().measures.head + RiggedModel::TALL) / 2;
    return {glm::vec3(0, middle, 0.12f) * _size, glm::vec3(0, middle + 0.05f, 1.9f) * _size};
}

// --- Looks ---

void RiggedPerson::set_fade(float fade) {
    PersonNode::set_fade(fade);
    _model->set_fade(fade);
    // The shadow is no part of the model and needs its own fading: a fade of 0.25 leaves it at
    // 0.75.
    _shadow.tint.a = 1 - std::clamp(fade, 0.0f, 1.0f);
}

void RiggedPerson::_show_flash() {
    // Looks up _model at each change, so a body replaced during the flash gets the rest of it.
    _pallor.begin(*this, _numbers.flash_ms, [this](bool pale) { _model->set_pale(pale); });
}

// Puts the thing on the chest bone, where it moves with the body, and hands it over to the model.
// An empty thing just clears the hands.
Node3D* RiggedPerson::_take(std::unique_ptr<Node3D> thing, std::string_view load) {
    if (_load) _load->free_now();
    // Before the early return, so that the carrying pose ends along with the load.
    _model->set_carrying(thing != nullptr);
    if (!thing) return nullptr;
    const HeldThing::Hold hold = HeldThing::hold(*thing, load, CARRIED_AT, CARRIED_SCALE);
    thing->set_scale(hold.scale);
    return _model->fasten(std::move(thing), CHEST, hold.at, hold.yaw);
}

// --- Rest ---

void RiggedPerson::_stand_straight() {
    // Undoes whatever may have moved the body node: leaps, crawling, swimming or a fall. Clearing
    // _swam also spares the next step the swimming reset.
    set_flopping(false);
    _emergence.end();
    _body.set_transform(glm::mat4(1));
    _blow.end();
    _swam = _fell = false;
}

void RiggedPerson::_show_rest(bool sits, bool sleeps) {
    // Only on a change, so that the name isn't moved again for the same posture.
    if (sits != _sits) _overhead.lower(sits ? SEATED_DOWN * _size : 0);
    // Must be set before the shadow is laid, which reads it.
    _sits = sits;
    _lay_shadow(false);
    _model->set_lying(sleeps);
    if (_quilt) _quilt->free_now();
    // Cleared before the pieces are shown, or the legs would stay hidden.
    _is_covered = false;
    _show_pieces();
    if (sleeps) _model->play({BodyClip::IDLE});
}

void RiggedPerson::_go_down(bool asleep, float height, double seconds) {
    // A model held still could not play its fall.
    _model->hold_still(false);
    // Without a fall clip, or when going to sleep, the plain way of lying down in PersonNode is
    // used. _come_up reads this again to choose the matching way up.
    _fell = !asleep && _model->set().clips.has(BodyClip::FALL);
    if (asleep) _cover(seconds);
    if (!_fell) return PersonNode::_go_down(asleep, height, seconds);
    _model->play({BodyClip::FALL, 1, seconds > 0 ? ClipChoice::BLEND : 0});
    // No time means it already lies there: the clip jumps to its end and the body to its height.
    if (seconds <= 0) {
        _model->skip_to_end();
        _body.set_position({0, height, 0});
    }
    _body.tween("lie")->to(Drive::position(_body, Drive::Axis::Y), height, seconds);
    _lay_shadow(true, seconds);
}

void RiggedPerson::_cover(double seconds) {
    Node3D& quilt = make<MeshNode>(PersonThings::quilt(), Kit::material());
    _quilt = quilt;
    _fit_quilt();
    // The legs go only once the quilt is spread; any earlier and they would be seen to vanish.
    const auto hide_legs = [this] {
        _is_covered = true;
        _show_pieces();
    };
    if (seconds <= 0) return hide_legs();
    const glm::vec3 whole = quilt.scale();
    // Starts almost flat and rises to its full thickness; width and length are right from the
    // start.
    quilt.set_scale({whole.x, 0.01f, whole.z});
    quilt.tween()->to(Drive::scale(quilt), whole, COVER_SECONDS, Curve::QUAD_OUT, seconds).at_end(hide_legs);
}

// From the end of the bed, whoever lies there, up to the chest.
void RiggedPerson::_fit_quilt() {
    if (!_quilt) return;
    const float below_feet = BED_LONG - SLEEP_HEAD * _size;
    _quilt->set_position({0, 0, below_feet});
    // A scale of 1 stands for a length of CHEST_UP, hence the division. With size 1 and 0.22 left
    // below the feet it is 1.32 / 1.1 = 1.2. The thickness never drops below 1, even for small
    // people.
    _quilt->set_scale({1, std::max(_size, 1.0f), (CHEST_UP * _size + below_feet) / CHEST_UP});
}

// Gets up by playing the fall backwards, at the pace that fits it into the time given.
void RiggedPerson::_come_up(double seconds) {
    if (!_fell) return PersonNode::_come_up(seconds);
    const double whole = _model->length(BodyClip::FALL);
    // The usual time or longer gives way to the clip's own: 2.8 seconds of falling become 2 of
    // rising, while 0.28 would give 0.2 and is raised to 0.3. A shorter time asked for is kept.
    if (seconds >= Bodies::RISE_SECONDS) seconds = std::max(whole / RISE_SPEED, SHORTEST_RISE);
    _model->play({BodyClip::FALL, static_cast<float>(-whole / seconds)});
    _lay_shadow(false, seconds);
    // The lying ends only when the body is back at ground height.
    _body.tween("lie")->to(Drive::position(_body, Drive::Axis::Y), 0, seconds).at_end([this] { _stop_lying(); });
}

// --- What it does ---

void RiggedPerson::die() {
    // A player is removed without falling.
    if (kind == "player") return free_later();
    lie_down();
    // With a clip of 0.4 seconds and a set that lies for 2, it goes after 2.6: the fall counts as
    // at least 0.6.
    after(std::max<double>(_model->length(BodyClip::FALL), SHORTEST_FALL) + _model->set().lies_for,
          [this] { free_later(); });
}

void RiggedPerson::fall(const glm::vec3& toward) {
    // Turned to face against the direction before it falls. One that is nearly zero gives no yaw,
    // so the person keeps its own.
    if (glm::length(toward) > 0.01f) look_toward(yaw_toward(-toward.x, -toward.z));
    die();
}

void RiggedPerson::emerge_from(const glm::vec3& place) {
    _mover.position = place;
    _emergence.begin(place);
    _show_shadow(false);
    // Places it in the ground at once, so that it isn't seen standing there until the next step.
    _crawl(0);
}

void RiggedPerson::_crawl(double seconds) {
    // The depth shrinks as the emergence goes on, and the name is lowered by the same amount.
    const float deep = Emergence::DEPTH * _emergence.step(_mover, seconds) * _size;
    _body.set_position({0, -deep, 0});
    _overhead.lower(deep);
    set_position(_mover.position);
    set_yaw(_mover.yaw);
    // A set without a crawl walks out instead.
    _model->play({_model->set().clips.has(BodyClip::CRAWL) ? BodyClip::CRAWL : BodyClip::WALK});
    // The shadow returns at the end, unless it came up in water.
    if (!_emergence.lasts()) _show_shadow(!_mover.swimming());
}

void RiggedPerson::set_flopping(bool on) {
    // Acts only on a change, so that repeated calls don't start the leaps over.
    if (on != _flops) flop(_body, _flops = on, _size);
}

void RiggedPerson::set_held_still(bool on) {
    PersonNode::set_held_still(on);
    _model->hold_still(on);
}

void RiggedPerson::jump() {
    PersonNode::jump();
    // The clip is fitted to the time of the jump, so that both end together.
    _model->play_within(BodyClip::JUMP, StaminaRules::JUMP_SECONDS);
}

void RiggedPerson::play_jump(double seconds) {
    PersonNode::play_jump(seconds);
    // A floor of 0.05 keeps a zero or negative time from reaching the clip.
    _model->play_within(BodyClip::JUMP, std::max(seconds, 0.05));
}

void RiggedPerson::_show_attack(const glm::vec3& toward) {
    const double seconds = _model->set().attack_seconds;
    // The blow lasts as long as the clip; meanwhile on_step turns the body toward it.
    _blow.begin(seconds, toward);
    _model->play_within(BodyClip::ATTACK, seconds);
}

// False means that the clip did not play, and then there is no turning either.
bool RiggedPerson::react(std::string_view clip, const glm::vec3& toward) {
    const double seconds = _model->play_once(clip);
    if (seconds > 0) _blow.begin(seconds, toward);
    return seconds > 0;
}

// A portrait takes no steps, but its mouth moves.
void RiggedPerson::set_talking(bool on) {
    _talks = on;
    if (!stepping()) _choose_clip(0);
}

void RiggedPerson::on_step(double seconds) {
    if (_lies_still(seconds)) return;
    if (_emergence.lasts()) return _crawl(seconds);
    // Kept to measure the ground really covered, which sets the pace of the clip.
    const glm::vec3 before = _mover.position;
    _mover.step(seconds);
    // Held in place, it keeps its clip and its yaw, and only the position and form are brought up
    // to date.
    if (_is_held && !_mover.moved()) {
        set_position(_mover.position);
        return _move_form(seconds);
    }
    // A blow outranks the yaw of rest and turns twice as fast.
    if (const auto strikes = _blow.yaw())
        _mover.turn_toward(*strikes, seconds, 2 * Bodies::TURN_SPEED);
    else if (_rests)
        _mover.turn_toward(_rest_yaw, seconds);
    _blow.pass(seconds);

    // _swam lets _swim run once more after the water is left, to put the body upright again.
    if (_mover.swim_share() > 0 || _swam) {
        _swim(seconds);
    } else if (_flops) {
        // its leaps are its own
    } else if (const float rise = _mover.jump_rise(); rise != _body.position().y) {
        _body.set_position({0, rise, 0});
        // Lowering by a negative amount lifts the name along with the jump.
        _overhead.lower(-rise);
    }
    // A step of no time counts as no speed instead of dividing by zero.
    _choose_clip(seconds > 0 ? glm::distance(_mover.position, before) / static_cast<float>(seconds) : 0, seconds);
    set_position(_mover.position);
    set_yaw(_mover.yaw);
    _move_form(seconds);
}

// Its steps are as quick as it gets on, so that no foot slides.
void RiggedPerson::_choose_clip(float speed, double seconds) {
    // Own pace as a share of the standard speed. The floor on the size keeps the division below
    // from giving huge cadences.
    const float size = std::max(_size, 0.1f), own = _mover.speed * _mover.status_pace / Bodies::MOVE_SPEED;
    const bool runs = _mover.running, swims = _mover.swimming();
    const float gets_on = speed / Units::CELL_3D / Bodies::MOVE_SPEED / (runs ? StaminaRules::RUN_FACTOR : 1.0f);
    const bool goes_on = _stride.goes_on(_mover.moved(), seconds) && _mover.follows;
    // Swimmers, and those on a treadmill that stay in place, get their own pace, since the ground
    // covered says nothing about their steps.
    const bool is_led = swims || (_mover.treadmill && !_mover.moved());
    // The measured pace is held near the body's own, then divided by size, as longer legs need
    // fewer steps. With an own pace of 1 and size 2, a measured 3 is held to 2.5 and gives 1.25.
    const auto clip = clip_for({.acts = _blow.lasts() || _mover.jump_share() >= 0,
                                .in_water = _mover.swim_share(),
                                .swims = swims,
                                .treads = _still >= SwimLook::SETTLE_SECONDS,
                                .sits = _sits || _always_sits,
                                .talks = _talks,
                                .moves = _mover.walking() || goes_on,
                                .runs = runs,
                                .cadence = (is_led ? own : std::clamp(gets_on, own * SLOWEST, own * QUICKEST)) / size},
                               _model->set().clips);
    if (clip) _model->play(*clip);
}

void RiggedPerson::_swim(double seconds) {
    const float share = _mover.swim_share(), surface = _mover.surface();
    // When the share reaches zero this turns false, the body goes upright, and on_step no longer
    // comes here.
    _swam = share > 0;
    // Time without moving, which _choose_clip compares with the settling time.
    _still = _mover.moved() ? 0 : _still + seconds;
    _body.set_transform(_swam ? SwimLook::blend(share, SwimLook::STILL_POSE, _size, surface, _mover.swim_arc())
                              : glm::mat4(1));
    float sinks = _name_sinks();
    // With size 1 and the surface at 0.3, the name sinks by at most 0.75. A hidden body has no
    // head to clear.
    if (_body.visible()) sinks = std::min(sinks, HEAD_SINKS * _size - surface);  // its own head stays above the water
    _overhead.lower(sinks * share);
    // Rings are made only when wholly in the water and when someone has set swim_ring.
    if (!swim_ring || !_mover.swimming() || share < 1) return;
    _ring_in -= static_cast<float>(seconds);
    if (_ring_in > 0) return;
    _ring_in = SwimLook::body_ring_gap(SwimLook::phase_of(entity_id));
    swim_ring(_mover.position + glm::vec3(0, surface, 0));
}
