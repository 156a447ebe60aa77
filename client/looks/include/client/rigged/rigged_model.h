// A body with bones as it is seen: it plays its clips, keeps its stance, holds things, and wears its colours. Whoever
// owns it says where it is and what it does.
#pragma once

#include <array>

#include "client/bodies/entity_node.h"
#include "client/models/outline_3d.h"
#include "client/rigged/body_set.h"

class RiggedModel final : public Node3D {
public:
    static constexpr float TALL = 1.8f;  // a grown person
    static constexpr float SHADOW = 0.36f, NAME_GAP = 0.3f;

    // Of that size; 1 is a grown person's.
    RiggedModel(std::shared_ptr<const BodySet> set, float size, const Posture::Bends& bends);

    // In place of another one: in its pose and its colours, at the same moment of its clip.
    void go_on_as(const RiggedModel& before);

    const BodySet& set() const { return *_set; }
    Skeleton& skeleton() { return *_skeleton; }

    // --- Clips ---
    void play(const ClipChoice& choice);              // one that plays goes on, as fast as it is told now
    void play_within(BodyClip clip, double seconds);  // from its beginning
    double play_once(std::string_view shared_clip);   // gives its seconds; 0: there is none
    void skip_to_end();
    float length(BodyClip clip) const { return _skeleton->clips.length(_set->clips.name(clip)); }
    const std::string& current_clip() const { return _skeleton->clips.current(); }
    void hold_still(bool on);  // it keeps its pose, and begins no other clip

    // --- What changes its pose ---
    void set_lying(bool on);  // with straight legs, and breathing
    bool is_lying() const { return _lying != nullptr; }
    void set_carrying(bool on);  // with both arms around the load
    void set_on_wing(bool on);   // where it has wings to beat
    bool beats_wings() const { return _wings != nullptr; }
    void set_quick(bool on) {
        if (_wings) _wings->quick = on;
    }

    // --- What it holds: it follows the bone, from that place beside the body at rest. Nothing without such a bone ---
    Node3D* fasten(std::unique_ptr<Node3D> thing, std::string_view bone, const glm::vec3& at, float yaw = 0);
    void stand_beside(std::unique_ptr<Node3D> thing, const glm::vec3& at);
    std::optional<glm::vec3> place_of(std::string_view bone) const;  // at rest
    std::optional<glm::vec3> now_at(std::string_view bone) const;    // in the world
    float crown() const;                                             // over its feet at this moment
    // Out of its mouth, or as high as hands. `body` is whoever looks ahead with it.
    glm::vec3 bolt_origin(const Node3D& body) const;

    // --- Looks ---
    void show(BodyParts::Piece piece, bool on);
    int triangles(BodyParts::Piece piece) const;
    void dress(const Colour& shirt, const Colour& pants);
    void set_mud(float amount);
    float mud() const { return _mud; }
    void set_fade(float fade);
    void set_pale(bool on);  // of a blow
    void set_outlined(bool on, float grow = Outline3D::GROW, const Colour& colour = {1, 1, 1});
    void set_tint(const std::optional<TintLook>& look);

private:
    void _cut(MeshNode& whole);
    void _light(const MeshNode& whole);
    void _tell_colours();
    void _renew_shells();
    glm::mat4 _rest_of(int bone) const;  // in the model's own frame, before it is scaled
    template <class Modifier>
    void _change(std::shared_ptr<Modifier>& now, std::shared_ptr<Modifier> to);

    const std::shared_ptr<const BodySet> _set;
    const float _size;  // 1 is a grown person's
    Node3D& _scaled;
    Skeleton* _skeleton = nullptr;
    std::array<MeshNode*, BodyParts::PIECES.size()> _pieces{};  // a four-legged one is all torso

    std::optional<BodyClip> _plays;
    bool _is_held = false;
    std::shared_ptr<RestPose> _lying;
    std::shared_ptr<CarryPose> _carrying;
    std::shared_ptr<WingBeat> _wings;

    Colour _shirt, _pants;
    float _mud = 0, _fade = 0;
    Outline3D::Shells _outline, _veils;
    std::optional<TintLook> _tint;
};
