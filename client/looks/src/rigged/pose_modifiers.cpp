/*
 * Changes the pose of a skeleton by rules instead of clips: a lasting posture, bones held as in a
 * clip, rest with breathing, and beating wings. The constructors look up their bones once and
 * leave out those that the rig doesn't have, so that change has only the found ones to go through.
 * Turns and swelling are made in the space of the skeleton, where a bone carries along those that
 * hang on it, so the order of the writes matters.
 */
#include "client/rigged/pose_modifiers.h"

#include <algorithm>
#include <cmath>

#include "core/files.h"
#include "core/json.h"

namespace {

constexpr std::string_view PRESETS = "client/bodies/postures.json";
constexpr std::string_view SHOULDERS = "shoulders", NECK = "neck", HEAD_BONE = "Head";
constexpr std::string_view SWELL_BONES[] = {"Spine", "Chest"}, ABOVE_SWELL = "UpperChest";
constexpr std::string_view LIDS = "EyeLids", CROWN = "HeadTop";
constexpr float LIDS_IN = 0.06f;  // so far behind the eyes they lie while those are open
constexpr float PRESSED_FROM = 1.78f, PRESSED_TO = 1.82f, PRESSED_WIDE = 0.9f;  // between the head and the end of a bed
constexpr float BEAT = glm::radians(28.0f), DOWN_STROKE = 0.7f;
constexpr float SLOW_BEATS = 0.9f, QUICK_BEATS = 1.6f;  // a second

const Value& presets() {
    static const Value table = Json::read(GameFiles::read(PRESETS).value_or("")).value_or(Value());
    return table;
}

constexpr glm::vec3 ACROSS(1, 0, 0), UP(0, 1, 0), AHEAD(0, 0, 1);  // of the skeleton

// The bone stays where it is.
void turn_in_place(Skeleton& skeleton, int bone, const glm::mat3& turn) {
    const glm::mat4& was = skeleton.place(bone);
    // Multiplied from the left, the turn goes about the axes of the skeleton and not about those
    // of the bone. Column 3 is the bone's origin, which the turn must not move, so it is put back.
    glm::mat4 to(turn * glm::mat3(was));
    to[3] = was[3];
    skeleton.set_place(bone, to);
}

glm::mat3 about(const glm::vec3& axis, float angle) { return glm::mat3_cast(glm::angleAxis(angle, axis)); }

}  // namespace

// --- Posture ---

Posture::Bends Posture::resolve(const Value& told) {
    Bends bends;
    for (const auto& [key, value] : (told.is_text() ? presets()[told.as_text()] : told).entries())
        if (value.is_number()) bends[key] = static_cast<float>(value.as_real());
    return bends;
}

Posture::Posture(const Rig& rig, const Bends& bends) {
    for (const auto& [key, value] : bends) {
        if (value == 0) continue;
        const float angle = glm::radians(value);
        if (key == NECK) {
            // Here the value is a factor and not an angle: 1.2 puts the head a fifth farther from
            // its parent, 1 changes nothing.
            if (value != 1) _neck = rig.find(HEAD_BONE), _longer = value;
        } else if (key == SHOULDERS) {
            // The two sides turn in opposite ways about the upright axis, so one number moves both
            // shoulders alike.
            for (const auto& [side, way] : {std::pair{"LeftShoulder", 1.0f}, {"RightShoulder", -1.0f}})
                if (const int bone = rig.find(side); bone >= 0) _bends.push_back({bone, UP, way * angle});
        } else if (const int bone = rig.find(key); bone >= 0) {
            _bends.push_back({bone, ACROSS, -angle});
        }
    }
    // Turns of bones on one chain build on each other, so they need a fixed order, and that of the
    // map is only by name. Those about ACROSS come first, as its y is 0, then those about UP, each
    // by the number of the bone.
    std::sort(_bends.begin(), _bends.end(), [](const Bend& a, const Bend& b) {
        return a.about.y != b.about.y ? a.about.y < b.about.y : a.bone < b.bone;
    });
}

void Posture::change(Skeleton& skeleton, double /*seconds*/) {
    for (const Bend& bend : _bends) turn_in_place(skeleton, bend.bone, about(bend.about, bend.angle));
    if (_neck < 0) return;
    glm::mat4 head = skeleton.in_parent(_neck);
    head[3] = glm::vec4(glm::vec3(head[3]) * _longer, 1);
    skeleton.set_in_parent(_neck, head);
}

// --- Held bones ---

HeldBones HeldBones::sample(const Rig& rig, const Clip& clip, float time, std::span<const std::string_view> bones) {
    HeldBones held;
    for (const std::string_view name : bones) {
        // A bone that is missing in the clip or in the rig is skipped, so the result can be
        // shorter than the list, or empty.
        const std::optional<glm::quat> turn = clip.turn_of(name, time);
        if (const int bone = rig.find(name); turn && bone >= 0) held.turns.emplace_back(bone, *turn);
    }
    return held;
}

void HeldBones::hold(Skeleton& skeleton) const {
    for (const auto& [bone, turn] : turns) skeleton.set_turn(bone, turn);
}

// Goes from 0 at the start of a breath to 1 at its middle and back to 0, so that the phase can
// wrap round without a jump.
float RestPose::breath_at(float phase) { return 0.5f - 0.5f * std::cos(phase * 2 * PI / BREATH_SECONDS); }

RestPose::RestPose(const Rig& rig, const HeldBones& legs, const HeldBones& arms, float top)
    : _legs(legs), _arms(arms), _above(rig.find(ABOVE_SWELL)), _lids(rig.find(LIDS)), _crown(rig.find(CROWN)) {
    if (_crown >= 0) {
        float high = 0;
        for (int bone = _crown; bone >= 0; bone = rig.bones()[static_cast<std::size_t>(bone)].parent)
            high += rig.bones()[static_cast<std::size_t>(bone)].rest.matrix()[3].y;
        // What lies between PRESSED_FROM and top is squeezed into the space up to PRESSED_TO. With
        // a top of 1.98 flat is 0.04 / 0.2 = 0.2, and a point at 1.98 lands at 1.82, while one at
        // 1.78 stays. A head that ends below 1.82 gets 1 and keeps its height.
        const float flat = std::min((PRESSED_TO - PRESSED_FROM) / std::max(top - PRESSED_FROM, 1e-3f), 1.0f);
        _pressed = rig.bones()[static_cast<std::size_t>(_crown)].rest.matrix() *
                   placement({0, (PRESSED_FROM - high) * (1 - flat), 0}, {}, {PRESSED_WIDE, flat, PRESSED_WIDE});
    }
    for (const std::string_view name : SWELL_BONES)
        if (const int bone = rig.find(name); bone >= 0) _swells.push_back(bone);
}

void RestPose::change(Skeleton& skeleton, double seconds) {
    _legs.hold(skeleton);
    _arms.hold(skeleton);
    if (_lids >= 0) {
        // Starts from the rest pose and not from the present one, or the lids would move on by
        // LIDS_IN in every frame.
        glm::mat4 shut = skeleton.rig().bones()[static_cast<std::size_t>(_lids)].rest.matrix();
        shut[3].z += LIDS_IN;
        skeleton.set_in_parent(_lids, shut);
    }
    if (_crown >= 0) skeleton.set_in_parent(_crown, _pressed);
    _phase = std::fmod(_phase + static_cast<float>(seconds), BREATH_SECONDS);
    // Without the bone above there is nothing by which to keep the head and arms from swelling
    // too, so it doesn't breathe.
    if (_above < 0) return;
    // A copy, since the bones below are about to change and would take this one with them. It is
    // put back at the end.
    const glm::mat4 above = skeleton.place(_above);
    const glm::vec3 deep(1, 1, 1 + BREATH_DEPTH * breath_at(_phase));
    std::array<glm::mat4, std::size(SWELL_BONES)> swollen;
    for (std::size_t i = 0; i < _swells.size(); ++i) {
        const glm::mat4& was = skeleton.place(_swells[i]);
        swollen[i] = was;
        // Only the three axes are stretched, along the depth of the skeleton; the origin of the
        // bone stays.
        for (int axis = 0; axis < 3; ++axis) swollen[i][axis] = glm::vec4(deep * glm::vec3(was[axis]), 0);
    }
    // Written only after all are worked out, because setting the first bone would already move the
    // next one and stretch it twice.
    for (std::size_t i = 0; i < _swells.size(); ++i) skeleton.set_place(_swells[i], swollen[i]);
    skeleton.set_place(_above, above);
}

// --- Wings ---

WingBeat::WingBeat(const Rig& rig, const std::vector<std::string>& bones) {
    // The first name beats one way and all others the opposite way, so the order of the names in
    // the measures counts.
    for (std::size_t i = 0; i < bones.size(); ++i)
        if (const int bone = rig.find(bones[i]); bone >= 0) _wings.emplace_back(bone, i == 0 ? 1.0f : -1.0f);
}

void WingBeat::change(Skeleton& skeleton, double seconds) {
    const float beats = static_cast<float>(seconds) * (quick ? QUICK_BEATS : SLOW_BEATS);
    if (!is_held) _phase = std::fmod(_phase + beats * 2 * PI, 2 * PI);
    // Upward the wings reach 28 degrees, downward only 0.7 of that, 19.6. While held the phase
    // stands still, but the turn is still made, so the wings stay where they were.
    const float up = std::sin(_phase), beat = BEAT * up * (up < 0 ? DOWN_STROKE : 1);
    for (const auto& [bone, side] : _wings) turn_in_place(skeleton, bone, about(AHEAD, beat * side));
}
