// What changes the pose of a body after its clip, and whatever that clip is: its stance, a load in its arms, sleep, and
// wings.
#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "scene/skeleton.h"

// Bends bones by so many degrees, and what hangs on them with them.
class Posture final : public BoneModifier {
public:
    // By the bone's name: above 0 its top goes back. "shoulders" turns both of them forward or back; "neck" is no angle
    // but how much longer that is.
    using Bends = std::map<std::string, float, std::less<>>;
    static Bends resolve(const Value& told);  // the bends themselves, or the name of some that several sets share

    Posture(const Rig& rig, const Bends& bends);
    bool is_plain() const { return _bends.empty() && _neck < 0; }

    void change(Skeleton& skeleton, double seconds) override;

private:
    struct Bend {
        int bone;
        glm::vec3 about;
        float angle;
    };
    std::vector<Bend> _bends;  // parents first
    int _neck = -1;
    float _longer = 1;
};

// Some bones as one moment of a clip has them.
struct HeldBones {
    static constexpr std::array<std::string_view, 8> ARMS = {"LeftShoulder",  "LeftUpperArm",  "LeftLowerArm",
                                                             "LeftHand",      "RightShoulder", "RightUpperArm",
                                                             "RightLowerArm", "RightHand"};
    static constexpr std::array<std::string_view, 9> LEGS = {"Hips",          "LeftUpperLeg", "LeftLowerLeg",
                                                             "LeftFoot",      "LeftToes",     "RightUpperLeg",
                                                             "RightLowerLeg", "RightFoot",    "RightToes"};
    static HeldBones sample(const Rig& rig, const Clip& clip, float time, std::span<const std::string_view> bones);

    std::vector<std::pair<int, glm::quat>> turns;
    void hold(Skeleton& skeleton) const;
};

// Both arms around a load.
class CarryPose final : public BoneModifier {
public:
    explicit CarryPose(const HeldBones& arms) : _arms(arms) {}
    void change(Skeleton& skeleton, double /*seconds*/) override { _arms.hold(skeleton); }

private:
    const HeldBones& _arms;
};

// Straight legs, folded hands, closed eyes, and a chest that rises and falls. What towers over the head is pressed flat
// by the bed.
class RestPose final : public BoneModifier {
public:
    static constexpr float BREATH_SECONDS = 4.2f, BREATH_DEPTH = 0.18f;
    static float breath_at(float phase);  // from 0 to 1 and back

    RestPose(const Rig& rig, const HeldBones& legs, const HeldBones& arms, float top);  // of the whole body
    void change(Skeleton& skeleton, double seconds) override;

private:
    const HeldBones &_legs, &_arms;
    std::vector<int> _swells;
    const int _above;  // it stays as it is, and all that hangs on it
    const int _lids, _crown;
    glm::mat4 _pressed{1};  // the crown, in the head
    float _phase = 0;
};

// Wings that beat up and down, the first one against the others.
class WingBeat final : public BoneModifier {
public:
    WingBeat(const Rig& rig, const std::vector<std::string>& bones);

    bool quick = false, is_held = false;
    void change(Skeleton& skeleton, double seconds) override;

private:
    std::vector<std::pair<int, float>> _wings;  // and the side to which each turns
    float _phase = 0;
};
