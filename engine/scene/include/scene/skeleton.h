// Skeletons: clips move the bones, modifiers change the pose, and meshes and attachments follow it.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "scene/clip_player.h"
#include "scene/rig.h"
#include "scene/scene.h"
#include "scene/visual.h"

class BoneNode;
class Skeleton;

// Changes the pose of a frame, after the clips and the modifiers that were added before it.
class BoneModifier {
public:
    virtual ~BoneModifier() = default;
    virtual void change(Skeleton& skeleton, double seconds) = 0;
};

class Skeleton : public Node3D, private Animated {
public:
    explicit Skeleton(std::shared_ptr<const Rig> rig, std::string name = {});
    ~Skeleton() override;

    const Rig& rig() const { return *_rig; }
    int bone(std::string_view name) const { return _rig->find(name); }  // -1: there is none
    ClipPlayer clips;

    // --- The pose: full matrices, so that a modifier may stretch a bone along any axis ---

    const glm::mat4& in_parent(int bone) const;
    const glm::mat4& place(int bone) const;  // in the skeleton
    void set_in_parent(int bone, const glm::mat4& to);
    void set_place(int bone, const glm::mat4& to);   // those that hang on it go along
    void set_turn(int bone, const glm::quat& turn);  // in its parent; position and scale stay

    void add_modifier(std::shared_ptr<BoneModifier> modifier);
    void remove_modifier(const BoneModifier& modifier);

    // A node that follows a bone, for what is worn or held. Nothing when there is no such bone.
    BoneNode* hold(std::string_view bone);
    BoneNode* hold(int bone);

    // What makes a mesh below this node follow the bones: `mesh.pose = skeleton.pose_of(skin)`.
    BonePose* pose_of(const std::shared_ptr<const Skin>& skin);

private:
    class SkinPose;

    void _scene_changed(Scene* was) override;
    void play_clips(double seconds) override;
    void run_modifiers(double seconds) override;
    void _sample() const;

    const std::shared_ptr<const Rig> _rig;
    std::vector<std::shared_ptr<BoneModifier>> _modifiers;
    std::vector<std::unique_ptr<SkinPose>> _skins;
    // The pose is only worked out for whoever looks at it.
    mutable std::vector<BonePlace> _sampled;
    mutable std::vector<glm::mat4> _in_parent;
    mutable std::vector<glm::mat4> _places;
    mutable std::size_t _placed = 0;  // so many of the places are up to date
    mutable bool _old = true;
    mutable std::uint32_t _version = 1;
};

class BoneNode final : public Node3D, private Animated {
public:
    int bone() const { return _bone; }

private:
    friend class Skeleton;
    BoneNode(Skeleton& skeleton, int bone);
    void _scene_changed(Scene* was) override;
    void move_attachments() override;

    const int _bone;
};
