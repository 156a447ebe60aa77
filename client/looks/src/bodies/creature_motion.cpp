// How creatures move, from frame to frame.
#include <algorithm>
#include <cmath>

#include "client/units.h"
#include "creature_node.h"

namespace {

constexpr float GLIDE_MIN = 0.35f, GLIDE_LAG = 0.75f;
constexpr float KEEPS_UP = 1.15f;  // a walker is a little faster than its speed
constexpr float SWING_PACE = 7, QUICKEST_SWING = 40, LEG_SWING = 0.45f, ARM_SWING = 0.3f;
constexpr float SETTLE_SPEED = 8;
constexpr float SLOW_BEAT = 8, QUICK_BEAT = 13, WING_REST = 0.12f, WING_SWING = 0.65f;  // radians
constexpr float BLOW = 1.6f, LUNGE = 0.3f;
constexpr float LEAP_PITCH = 0.25f, CROAK_TIP = 0.26f, CROAK_LIFT = 0.035f;
constexpr glm::vec3 CROAK_SWELL{1.15f, 1.75f, 1.15f};
constexpr Flopping FLOPS_ABOUT{{0.18f, 0.2f, 0}, 0.14f};
constexpr float FALL_SECONDS = 1.1f, FALL_OUT = 1.2f, FALL_DEPTH = 6;
constexpr float DEATH_SECONDS = 0.35f;

float share_of(float seconds, float whole) { return std::clamp(seconds / whole, 0.0f, 1.0f); }

}  // namespace

// Dying, falling and emerging each take the whole frame for themselves. Otherwise it moves first,
// then swings its limbs, and only then strikes, because _strike() overwrites the arm turns that
// _swing() has just set.
void CreatureNode::on_step(double frame) {
    const auto seconds = static_cast<float>(frame);
    if (_acts != LIVES) _acted += seconds;
    if (_acts == FALLS) return _fall(seconds);
    if (_acts == DIES) return _die(seconds);
    if (_acts == EMERGES) return _emerge(seconds);

    float moved = 0;
    const bool walks = _ridden ? _ride(moved) : _move(seconds, moved);
    // What is held freezes only when its walk and its leap are over, so it never hangs in mid-air.
    const bool is_still = _is_held && !walks && _leaps.has_landed();
    if (is_still != _model->frozen()) _model->set_frozen(is_still);  // with its clips
    if (is_still) return;
    // Eases between 0 and 1 within an eighth of a second, so the limbs come to rest instead of
    // stopping dead. The clamp ends exactly on the goal.
    _stride += std::clamp((walks ? 1.0f : 0.0f) - _stride, -SETTLE_SPEED * seconds, SETTLE_SPEED * seconds);
    if (_stride > 0) _steps = std::fmod(_steps + _swing_pace(moved / std::max(seconds, 1e-3f)) * seconds, 2 * PI);

    if (_hops && _acts != FLOPS) _leaps.step(seconds, walks, moved, !_croaks.sounds());
    if (_throat) _croaks.step(seconds, walks || _leaps.rise() > 0.001f);
    _swing(std::sin(_steps) * _stride, false);
    _beat_wings(seconds, walks);
    _show_leap_and_croak(_strike(seconds));
}

// The factor grows with the lag: 0.35 at the target, 1 at 0.75 cells behind, 1.65 at 1.5 cells. A
// glider so slows down as it nears its target and doesn't stop before the next one comes.
float CreatureNode::glide_ease(float cells_behind) { return GLIDE_MIN + (1 - GLIDE_MIN) * cells_behind / GLIDE_LAG; }

// Returns whether it walks, and puts the distance covered into moved, which stays untouched when
// it snaps or stands.
bool CreatureNode::_move(float seconds, float& moved) {
    const glm::vec3 way = _target - position();
    const float distance = glm::length(way), behind = distance / Units::CELL_3D;
    bool walks = distance > 0.01f;
    if (behind > Bodies::CREATURE.snap_cells) {
        set_position(_target);
        _leaps.forget();
        walks = false;
    } else if (walks) {
        const float own = _speed * _status_pace * (_glides ? glide_ease(behind) : KEEPS_UP);
        // The pace is at least twice the lag, so 3 cells behind means 6 cells a second or more;
        // the cap at the distance left prevents overshooting.
        moved = std::min(std::max(own, 2 * behind) * Units::CELL_3D * seconds, distance);
        set_position(moved == distance ? _target : position() + way * (moved / distance));
        _turn_toward(way, Bodies::TURN_SPEED * seconds);
    }
    // Comes after the turn of the walk and at twice its rate, so that a blow wins over the way it
    // is walking.
    if (const auto strikes = _blow.yaw())
        _turn_toward({std::sin(*strikes), 0, std::cos(*strikes)}, 2 * Bodies::TURN_SPEED * seconds);
    return walks;
}

// The body that it is drawn over carries it along. What is held moves as well, while it falls over.
bool CreatureNode::_ride(float& moved) {
    // On the first frame there is no earlier place, so the way is zero and it doesn't seem to have
    // walked.
    const glm::vec3 at = world_position(), way = at - _was_at.value_or(at);
    _was_at = at;
    moved = std::hypot(way.x, way.z);
    const bool walks = moved > 0.0005f && !_is_held;
    if (walks && _hops) _leaps.leap_on();
    return walks;
}

void CreatureNode::_turn_toward(const glm::vec3& way, float share) {
    if (way.x == 0 && way.z == 0) return;
    const float around = std::remainder(yaw_toward(way.x, way.z) - turn().y, 2 * PI);
    set_yaw(turn().y + around * std::min(share, 1.0f));
}

// Short legs go quicker, so that no foot slides.
float CreatureNode::_swing_pace(float speed) const {
    if (!_limbs[0]) return SWING_PACE;
    // The joint sits at the top of the leg, so its height is the leg's length, here brought to
    // world size by the model's up axis. A leg of 0.5 at speed 2 gives 2 / (0.5 * 0.45), about 8.9
    // radians a second.
    const float leg = _limbs[0]->position().y * glm::length(glm::vec3(_model->world_transform()[1]));
    return std::clamp(speed / std::max(leg * LEG_SWING, 1e-3f), SWING_PACE, QUICKEST_SWING);
}

// The legs swing against each other. As pairs, each arm goes with the leg of its own side;
// otherwise it goes against it, as in a walk.
void CreatureNode::_swing(float by, bool as_pairs) {
    const float arms = as_pairs ? ARM_SWING : -ARM_SWING;
    const float swings[] = {LEG_SWING * by, -LEG_SWING * by, arms * by, -arms * by};
    for (std::size_t i = 0; i < _limbs.size(); ++i)
        if (_limbs[i]) _limbs[i]->set_turn({swings[i], 0, 0});
}

void CreatureNode::_beat_wings(float seconds, bool flies_on) {
    if (!_wings[0] || !_wings[1]) return;
    _beat = std::fmod(_beat + (flies_on ? QUICK_BEAT : SLOW_BEAT) * seconds, 2 * PI);
    const float up = WING_REST + WING_SWING * std::sin(_beat);
    _wings[0]->set_turn({0, 0, -up});
    _wings[1]->set_turn({0, 0, up});
}

// How far it lunges.
float CreatureNode::_strike(float seconds) {
    _blow.pass(seconds);
    if (!_blow.lasts()) return 0;
    // Half a sine wave: the blow is strongest halfway and back at 0 at its end.
    const float blow = std::sin(PI * _blow.share());
    // The left arm is spared only for "right" and the right one only for "left", so with any other
    // value both strike.
    if (_limbs[2] && _hand != "right") _limbs[2]->set_turn({-BLOW * blow, 0, 0});
    if (_limbs[3] && _hand != "left") _limbs[3]->set_turn({-BLOW * blow, 0, 0});
    return -LUNGE * blow;
}

void CreatureNode::_show_leap_and_croak(float lunge) {
    const float swell = _croaks.swell();
    // Lunge, croak and leap add up in one tilt, and the turn about z is handed back as it was.
    _model->set_turn({lunge - CROAK_TIP * swell - LEAP_PITCH * _leaps.pitch(), 0, _model->turn().z});
    // While it flops, the model's place and scale are left alone, since flop() works on the same
    // model.
    if (_hops && _acts != FLOPS) {
        _model->set_position({0, _leaps.rise(), 0});
        _model->set_scale(_leaps.squash());
    }
    if (_throat) {
        _throat->set_scale(_throat_size * glm::mix(glm::vec3(1), CROAK_SWELL, swell));
        _throat->set_position(_throat_at + glm::vec3(0, CROAK_LIFT * swell, 0));
    }
    if (_rides) _rides->set_position({0, _model->position().y, 0});
}

void CreatureNode::set_flopping(bool on) {
    // Only a living creature can start to flop, and only a flopping one goes back to LIVES, so
    // this can't undo a death or an emergence.
    if (on == flopping() || (on && _acts != LIVES)) return;
    _acts = on ? FLOPS : LIVES;
    flop(*_model, on, 1, FLOPS_ABOUT);
}

void CreatureNode::_emerge(float seconds) {
    glm::vec3 at;
    const float deep = _height * _emergence.step(at, _target, seconds);
    _turn_toward(_target - at, Bodies::TURN_SPEED * seconds);
    set_position(at);
    _steps = std::fmod(_steps + SWING_PACE * seconds, 2 * PI);
    _swing(std::sin(_steps), true);
    if (!_emergence.lasts()) _acts = LIVES;
    _model->set_position({0, _emergence.lasts() ? -deep : _lift, 0});
    // The depth is in the model's own measure; the bar hangs outside the size holder, hence the
    // factor.
    if (_bar) _bar->set_height(body_top() + BAR_UP - deep * _size);
}

void CreatureNode::_die(float /*seconds*/) {
    const float share = share_of(_acted, DEATH_SECONDS);
    set_scale(1 - 0.9f * share);
    // Both values are worked out from the share and not from the last frame, so nothing adds up:
    // it ends at a tenth of its size, 0.4 below its target.
    set_position({position().x, _target.y - 0.4f * share, position().z});
    if (share >= 1) free_later();
}

void CreatureNode::_fall(float seconds) {
    const float share = share_of(_acted, FALL_SECONDS);
    // It drifts out evenly but drops with the square of the time: halfway through it is 0.6 cells
    // out and 1.5 down.
    set_position(_from + (_way * (FALL_OUT * share) - glm::vec3(0, FALL_DEPTH * share * share, 0)) * Units::CELL_3D);
    set_turn(turn() + _spin * seconds * glm::vec3(6, 0, 3.5f));
    if (share >= 1) free_later();
}

void CreatureNode::debug_pose(float leap_share, float croak_seconds) {
    // Otherwise the next step would overwrite the pose.
    set_stepping(false);
    const glm::vec3 way = _target - position();
    _leaps.pose(leap_share);
    if (leap_share >= 0) {
        if (glm::length(way) > 0.001f) set_yaw(yaw_toward(way.x, way.z));
        set_position(position() + way * std::min(leap_share, 1.0f));
    }
    _croaks.pose(croak_seconds);
    _show_leap_and_croak(0);
}
