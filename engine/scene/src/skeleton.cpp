/*
 * Works out bone matrices from the playing clips, no sooner than they are asked for. play_clips
 * marks the pose old, the next query samples it into _in_parent, place multiplies these down the
 * hierarchy, and SkinPose makes skinning matrices of the places. _version rises with each change,
 * which tells the skins to compute anew. Modifiers have to run after play_clips, since a new
 * sample overwrites what they wrote.
 */
#include "scene/skeleton.h"

#include <algorithm>

class Skeleton::SkinPose final : public BonePose {
public:
    SkinPose(const Skeleton& skeleton, std::shared_ptr<const Skin> with) : skin(std::move(with)), _skeleton(skeleton) {}

    const std::vector<glm::mat4>& bone_matrices() const override {
        const std::size_t count = skin->into_bones.size();
        // Placing the last bone places all before it, so the loop below may read _places directly.
        // It can also sample and so raise _version, which is why it stands before the comparison.
        if (count > 0) _skeleton.place(static_cast<int>(count) - 1);
        if (_version == _skeleton._version) return _matrices;
        _version = _skeleton._version;
        _matrices.resize(count);
        for (std::size_t i = 0; i < count; ++i) _matrices[i] = _skeleton._places[i] * skin->into_bones[i];
        return _matrices;
    }

    const std::shared_ptr<const Skin> skin;

private:
    const Skeleton& _skeleton;
    mutable std::vector<glm::mat4> _matrices;
    mutable std::uint32_t _version = 0;
};

Skeleton::Skeleton(std::shared_ptr<const Rig> rig, std::string name)
    : Node3D(std::move(name)), clips(rig), _rig(std::move(rig)) {
    _in_parent.resize(_rig->bones().size());
    _places.resize(_rig->bones().size());
}

Skeleton::~Skeleton() = default;

void Skeleton::_scene_changed(Scene* was) {
    if (was) was->remove(*this);
    if (scene()) scene()->add(*this);
}

// --- The pose ---

void Skeleton::_sample() const {
    if (!_old) return;
    _old = false;
    clips.pose(_sampled);
    for (std::size_t i = 0; i < _sampled.size(); ++i) _in_parent[i] = _sampled[i].matrix();
    _placed = 0;
    ++_version;
}

const glm::mat4& Skeleton::in_parent(int bone) const {
    _sample();
    return _in_parent[static_cast<std::size_t>(bone)];
}

const glm::mat4& Skeleton::place(int bone) const {
    _sample();
    const auto wanted = static_cast<std::size_t>(bone);
    // Places are filled in order of index, so a parent has to stand before its children in the
    // rig. With _placed at 3, asking for bone 5 computes 3, 4 and 5; asking for bone 2 afterwards
    // computes nothing.
    for (; _placed <= wanted; ++_placed) {
        const int parent = _rig->bones()[_placed].parent;
        _places[_placed] =
            parent < 0 ? _in_parent[_placed] : _places[static_cast<std::size_t>(parent)] * _in_parent[_placed];
    }
    return _places[wanted];
}

void Skeleton::set_in_parent(int bone, const glm::mat4& to) {
    // An old pose is sampled first, or the next query would sample over the matrix set here.
    _sample();
    const auto i = static_cast<std::size_t>(bone);
    _in_parent[i] = to;
    // Bones before this one don't hang from it and keep their places; this one and those after it
    // are placed anew when next asked for.
    _placed = std::min(_placed, i);
    ++_version;
}

void Skeleton::set_place(int bone, const glm::mat4& to) {
    const int parent = _rig->bones()[static_cast<std::size_t>(bone)].parent;
    // A place is the parent's place times the matrix in the parent, so the parent's inverse takes
    // its share out again.
    set_in_parent(bone, parent < 0 ? to : glm::inverse(place(parent)) * to);
}

void Skeleton::set_turn(int bone, const glm::quat& turn) {
    const glm::mat4& was = in_parent(bone);
    // Position and scale are kept: the scale is read from the lengths of the columns. `was` refers
    // to the matrix that is about to be replaced, so all is read before the call.
    const BonePlace now{
        glm::vec3(was[3]),
        turn,
        {glm::length(glm::vec3(was[0])), glm::length(glm::vec3(was[1])), glm::length(glm::vec3(was[2]))}};
    set_in_parent(bone, now.matrix());
}

// --- The frame ---

void Skeleton::play_clips(double seconds) {
    if (frozen()) return;
    _old = true;
    clips.advance(seconds);
}

void Skeleton::run_modifiers(double seconds) {
    if (frozen()) return;
    for (std::size_t i = 0; i < _modifiers.size(); ++i) {
        // The copy keeps the modifier alive even if it removes itself from the list while it runs.
        const std::shared_ptr<BoneModifier> modifier = _modifiers[i];
        modifier->change(*this, seconds);
    }
}

void Skeleton::add_modifier(std::shared_ptr<BoneModifier> modifier) { _modifiers.push_back(std::move(modifier)); }

void Skeleton::remove_modifier(const BoneModifier& modifier) {
    std::erase_if(_modifiers, [&modifier](const auto& one) { return one.get() == &modifier; });
}

// --- What follows the bones ---

BonePose* Skeleton::pose_of(const std::shared_ptr<const Skin>& skin) {
    // Skins are told apart by pointer and share one pose each. The pointer given out stays good
    // when _skins grows, as the poses lie on the heap.
    for (const auto& pose : _skins)
        if (pose->skin == skin) return pose.get();
    return _skins.emplace_back(std::make_unique<SkinPose>(*this, skin)).get();
}

BoneNode* Skeleton::hold(std::string_view name) { return hold(bone(name)); }

BoneNode* Skeleton::hold(int bone) {
    return bone < 0 ? nullptr : &add(std::unique_ptr<BoneNode>(new BoneNode(*this, bone)));
}

BoneNode::BoneNode(Skeleton& skeleton, int bone)
    : Node3D(skeleton.rig().bones()[static_cast<std::size_t>(bone)].name), _bone(bone) {
    set_transform(skeleton.place(bone));
}

void BoneNode::_scene_changed(Scene* was) {
    if (was) was->remove(*this);
    if (scene()) scene()->add(*this);
}

void BoneNode::move_attachments() {
    const auto* const skeleton = dynamic_cast<const Skeleton*>(parent());
    // Below a parent that is no skeleton, the node keeps the transform it had.
    if (skeleton && !frozen()) set_transform(skeleton->place(_bone));
}
