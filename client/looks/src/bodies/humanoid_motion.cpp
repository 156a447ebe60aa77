// How people move: steps, jumps, blows and strokes, and the small things that a body does while it stands.
#include <algorithm>
#include <cmath>

#include "client/bodies/overhead.h"
#include "core/numbers.h"
#include "stance.h"

namespace {

struct Gait {
    float pace, legs, arms;  // radians a second, and how far they swing
};
// A pair of steps takes 2 * PI / 10, about 0.63 seconds, at a walk and about 0.45 at a run.
constexpr Gait WALK{10, 0.6f, 0.35f}, RUN{14, 0.85f, 0.5f};
constexpr float RUN_LEAN = 0.16f;
constexpr float SETTLE_SPEED = 8;  // into a gait, and out of it

constexpr float JUMP_SPLIT = 0.95f, JUMP_ARMS = 0.55f, JUMP_LEAN = 0.22f, JUMP_SQUASH = 0.12f;
// Negative angles bring an arm forward and up, so ARM_UP is nearly overhead.
constexpr float ARM_UP = -2.9f, ARM_DOWN = -0.5f, OTHER_ARM = 0.8f, STRIKE_LEAN = 0.4f, LUNGE = 0.7f;
constexpr float HOLD_ARM = 0.12f;  // with a staff in the hand
constexpr float CARRY_IN = 0.16f, ARM_LOWEST = -0.4f, ARM_HIGHEST = -1.35f;
constexpr float SEATED_ARMS = -0.5f;  // hands on the lap

float smooth(float from, float to, float at) { return static_cast<float>(Numbers::smooth_step(from, to, at)); }
// The shorter way round.
float turned(float from, float to, float share) { return from + std::remainder(to - from, 2 * PI) * share; }

}  // namespace

// The pose is built in layers: each call changes the stance that the earlier ones left, so their
// order says what wins. Carrying comes last and takes the arms back from a blow or a stroke.
// Nothing reaches the model until _hold.
void HumanoidNode::on_step(double frame) {
    if (_lies_still(frame)) return;
    const auto seconds = static_cast<float>(frame);
    _mover.step(frame);
    // While it is held and doesn't move, the limbs stay as they were last set, and only the place
    // and the form go on.
    if (_is_held && !_mover.moved()) {
        set_position(_mover.position);
        return _move_form(frame);
    }
    _clock += seconds;
    // A blow turns the body toward its target at twice the usual speed.
    if (const auto strikes = _blow.yaw()) _mover.turn_toward(*strikes, frame, 2 * Bodies::TURN_SPEED);

    Stance stance;
    _walk(stance, seconds);
    _idle(stance);
    // This replaces the swing of the gait, but a blow that follows can still lift the arm.
    if (_model.holds_prop()) stance.arm_right = HOLD_ARM;
    if (_always_sits || _rests) {
        stance.leg_left = stance.leg_right = 0;
        stance.arm_left = stance.arm_right = SEATED_ARMS;
        stance.dip = 0;
        stance.at.y = -SEAT_DROP * _size;
        // Who always sits has the drop in _name_height already, and would have the name lowered
        // twice.
        if (!_always_sits) stance.name_down = SEAT_DROP * _size;
        if (_rests) _mover.turn_toward(_rest_yaw, frame);
    }
    _jump(stance);
    _strike(stance, seconds);
    _swim(stance, seconds);
    _carry(stance);
    // Set after all the turning above, so that yaw holds this frame's turns toward a blow or a
    // place of rest.
    set_position(_mover.position);
    set_yaw(_mover.yaw);
    _hold(stance);
    _move_form(frame);
}

// Its hands are where the thing is.
void HumanoidNode::_carry(Stance& stance) const {
    if (!_load) return;
    const glm::vec3& at = _load->position();
    // The angle from the shoulder to the thing: 0.3 ahead and 0.3 below gives -PI / 4, about
    // -0.79. A thing straight below would give 0, which the clamp makes -0.4.
    const float arm = -std::atan2(at.z, PersonShapes::ARM_Y - HIP_Y - at.y);
    stance.arm_left = stance.arm_right = std::clamp(arm, ARM_HIGHEST, ARM_LOWEST);
    stance.arms_in = CARRY_IN;
}

void HumanoidNode::_hold(const Stance& stance) {
    // The overhead is touched only when the offset has changed, and the new one is remembered in
    // the same step.
    if (_name_down != stance.name_down) _overhead.lower(_name_down = stance.name_down);
    _model.set_position(stance.at);
    _model.set_turn({stance.lean, 0, 0});
    _model.set_scale(_size * glm::vec3(1, stance.tall, 1));
    _model.hips.set_position({0, -stance.dip, 0});
    _model.hips.set_turn({0, 0, stance.sway});
    _model.upper.set_turn({_model.stoop, stance.twist, 0});
    // The skirt goes along with the legs.
    const float parted = std::abs(std::sin((stance.leg_left - stance.leg_right) / 2));
    const float raised = (stance.leg_left + stance.leg_right) / 2;
    _model.skirt.set_turn({raised * 0.5f, stance.twist * 0.5f, 0});
    // Legs at 0.6 and -0.6 part by sin(0.6), about 0.56, and stretch the skirt to 1.28 of its
    // depth.
    _model.skirt.set_scale({1, 1, 1 + 0.5f * std::max(parted, std::abs(raised) * 0.7f)});
    _model.leg_left.set_turn({stance.leg_left, 0, 0});
    _model.leg_right.set_turn({stance.leg_right, 0, 0});
    _model.arm_left.set_turn({stance.arm_left, 0, -stance.arms_in});
    _model.arm_right.set_turn({stance.arm_right, 0, stance.arms_in});
    // The twist of the upper body is taken off again, so that the head doesn't swing along with
    // the shoulders.
    _model.turn_head(stance.head_down, stance.head_aside - stance.twist);
}

void HumanoidNode::_walk(Stance& stance, float seconds) {
    const bool walks = _mover.walking(), runs = walks && _mover.running;
    const Gait& gait = runs ? RUN : WALK;
    // Goes from 0 to 1 in an eighth of a second, and scales the swing so that steps fade in and
    // out.
    _stride = Numbers::toward(_stride, walks ? 1 : 0, SETTLE_SPEED * seconds);
    // The step goes on while the stride fades, and rests where it was once that is 0.
    if (_stride > 0) _step = std::fmod(_step + gait.pace * seconds, 2 * PI);
    // The cap of 1 keeps a long frame from carrying the lean past its goal.
    _lean += ((runs ? RUN_LEAN : 0) - _lean) * std::min(1.0f, SETTLE_SPEED * seconds);
    const float swing = std::sin(_step) * _stride;
    stance.lean = _lean;
    stance.leg_left = swing * gait.legs;
    stance.leg_right = -swing * gait.legs;
    stance.arm_left = -swing * gait.arms;
    stance.arm_right = swing * gait.arms;

    // It comes down as its legs part, and its weight goes over the foot that stands.
    stance.dip = HIP_Y * (1 - std::cos(stance.leg_left)) * 0.75f;
    // The cosine is greatest as the legs pass each other, when one foot has the whole weight.
    stance.sway = 0.055f * std::cos(_step) * _stride;
    stance.twist = 0.2f * swing;
}

// A breath, and now and then a look to one side.
void HumanoidNode::_idle(Stance& stance) const {
    // Idle moves fade as the stride grows, and are gone at a full walk.
    const float still = 1 - _stride, breath = std::sin(_clock * 1.9f + _phase * 6);
    stance.dip += 0.006f * breath * still;
    stance.arm_left += 0.025f * breath * still;
    stance.arm_right += 0.025f * breath * still;
    // Time is cut into looks of 2.7 seconds, and the phase starts each body at another one.
    const float looks = _clock / 2.7f + _phase * 100, at = std::floor(looks);
    const auto aside = [](float look) {
        // The look's number alone gives the angle, so nothing is stored. Where the second sine is
        // 0.1 or less the head stays ahead.
        return 0.45f * std::sin(look * 2.4f) * (std::sin(look * 5.1f) > 0.1f ? 1.0f : 0.0f);
    };
    // The head turns in the last 15 hundredths of a look: at 12.925 it is halfway between the
    // angles of 12 and 13.
    stance.head_aside = glm::mix(aside(at), aside(at + 1), smooth(0.85f, 1, looks - at)) * still;

    // Who comes toward the player looks up, so that the face is seen from above too.
    const Camera* const camera = view() ? view()->camera() : nullptr;
    if (!camera) return;
    // This is still the transform from before this step, as on_step sets the new place and yaw
    // later.
    const glm::mat4& here = world_transform();
    const glm::vec3 way = camera->world_position() - glm::vec3(here[3]), ahead(here[2]);
    const float flat = std::hypot(way.x, way.z);
    // With the camera straight overhead there is no direction to compare, and flat would divide by
    // almost nothing.
    if (flat < 0.01f) return;
    const float faces = (way.x * ahead.x + way.z * ahead.z) / flat;
    // A camera 45 degrees up, straight ahead, gives about -0.28. The last factor fades this to
    // nothing as the back is turned.
    stance.head_down = -0.4f * std::max(0.0f, way.y / glm::length(way)) * smooth(-0.6f, 0.6f, faces);
}

void HumanoidNode::_jump(Stance& stance) {
    const float share = _mover.jump_share();
    // A negative share means that there is no jump.
    if (share < 0) return;
    const float open = std::sin(PI * share), split = open * JUMP_SPLIT;
    stance.at.y = _mover.jump_rise();
    // The name has to rise with the body, so it is lowered by the negative height.
    stance.name_down = -stance.at.y;
    stance.leg_left = split * 0.5f;
    stance.leg_right = -split * 0.5f;
    stance.arm_left = -split * JUMP_ARMS;
    stance.arm_right = split * JUMP_ARMS;
    // _lean is written too, so that the gait eases on from this lean after the landing.
    stance.lean = _lean = open * JUMP_LEAN;
    // The squash belongs to the landing alone: at a share of 0.95 the body is about a tenth
    // shorter, and at 1 it has its full height again.
    stance.tall = 1 - JUMP_SQUASH * smooth(0.8f, 1, share) * (1 - smooth(0.95f, 1, share));
    stance.dip = stance.sway = stance.twist = 0;
}

void HumanoidNode::_show_attack(const glm::vec3& way) { _blow.begin(Bodies::ATTACK_SECONDS, way); }

// The arm goes up over the head, comes down in front, and hangs again.
void HumanoidNode::_strike(Stance& stance, float seconds) {
    if (!_blow.lasts()) return;
    _blow.pass(seconds);
    // The blow may end within this very step. Then the lean is cleared, and the arms keep what the
    // gait gave them.
    if (!_blow.lasts()) {
        stance.lean = _lean = 0;
        return;
    }
    const float share = _blow.share();
    // Up until 0.35, down in front until 0.6, held there until 0.75, and back to hanging at 1.
    float arm = ARM_UP * smooth(0, 0.35f, share);
    arm = glm::mix(arm, ARM_DOWN, smooth(0.35f, 0.6f, share));
    arm = glm::mix(arm, 0.0f, smooth(0.75f, 1, share));
    if (_hand != "left") stance.arm_right = arm;
    // With both hands the left arm follows at 0.8 of the right one's angle.
    if (_hand == "left" || _hand == "both") stance.arm_left = arm * (_hand == "both" ? OTHER_ARM : 1);
    stance.lean = _lean = std::sin(PI * share) * STRIKE_LEAN;
    // Halfway through, the lean of 0.4 carries the body 0.28 forward.
    stance.at.z = stance.lean * LUNGE;
}

// --- In the water ---

void HumanoidNode::_swim(Stance& stance, float seconds) {
    const float share = _mover.swim_share();
    if (share <= 0) return;
    // Eases the share at both ends, so limbs leave their walking pose and return to it without a
    // jerk.
    const float eased = share * share * (3 - 2 * share);
    _effort = Numbers::toward(_effort, _mover.moved() ? 1 : 0, SwimLook::STILL_RATE * seconds);
    const float pace = glm::mix(SwimLook::STILL_STROKE, 1.0f, _effort);
    // Wrapping at a full turn keeps the number small. The arms don't jump there, as turned takes
    // the shorter way round.
    _stroke = std::fmod(_stroke + SwimLook::SIMPLE_STROKE * pace * seconds, 2 * PI);

    // It tips about a point of its chest, which comes to lie a little under the surface.
    const float tip = SwimLook::SIMPLE_TILT * glm::mix(SwimLook::STILL_TILT, 1.0f, _effort) * SwimLook::tip_part(share);
    const float pivot = SwimLook::SIMPLE_PIVOT * _size;
    const float sunk = (_mover.surface() - SwimLook::SIMPLE_BELOW * _size - pivot) * SwimLook::sink_part(share);
    const float climb = std::sin(PI * share) * _mover.swim_arc() * _size;
    // Tipping about the feet would carry the chest forward and down. These offsets bring the pivot
    // back: at a tip of PI / 2 they are one pivot up and one pivot back. This replaces any offset
    // from a jump or a blow.
    stance.at = {0, pivot * (1 - std::cos(tip)) + sunk + climb, -pivot * std::sin(tip)};
    stance.lean = tip;

    stance.arm_left = turned(stance.arm_left, -_stroke, eased);
    // The right arm is half a turn behind the left, so they pull in turn.
    stance.arm_right = turned(stance.arm_right, -_stroke - PI, eased);
    // The legs kick twice for each round of the arms, and in opposite directions.
    const float kick = std::sin(2 * _stroke) * SwimLook::SIMPLE_KICK;
    stance.leg_left = glm::mix(stance.leg_left, kick, eased);
    stance.leg_right = glm::mix(stance.leg_right, -kick, eased);
    stance.dip *= 1 - eased;
    stance.head_down = -0.8f * tip;  // it looks where it goes
    stance.name_down = _name_sinks() * eased;

    // Rings need a listener and a body that is fully in the water and still swimming. Otherwise
    // the countdown stands still.
    if (!swim_ring || !_mover.swimming() || share < 1) return;
    _ring_in -= seconds;
    if (_ring_in > 0) return;
    _ring_in = SwimLook::body_ring_gap(_phase);
    swim_ring(_mover.position + glm::vec3(0, _mover.surface(), 0));
}
