// The body of a person: limbs that hang on their joints, a painted face, hair and clothes. It stands still by itself.
#pragma once

#include "client/bodies/person_node.h"
#include "client/models/outline_3d.h"
#include "client/models/person_shapes.h"
#include "tint_coat.h"

class PersonModel final : public Node3D {
public:
    explicit PersonModel(const EntityLook& look);

    // The limbs are turned by whoever moves the body.
    Node3D& hips;   // all of it but what it holds
    Node3D& upper;  // bends at the hips
    MeshNode &torso, &skirt, &head, &arm_left, &arm_right, &leg_left, &leg_right;

    static float size_of(const std::string& kind);  // 1 is a grown person's
    const float size;
    const float stoop;
    float name_height() const;  // clear of hair and hat
    PersonNode::TalkFrame talk_frame() const;

    void turn_head(float down, float aside);
    void show_only(EntityLook::Part part);  // for a portrait
    void wear(const Appearance& appearance);
    void sit(bool on);                                                // with a lap and bent knees
    void sleep(bool on);                                              // with closed eyes, under a blanket
    void take(std::unique_ptr<Node3D> thing, std::string_view kind);  // into the arms; nothing: they are free again
    Node3D* carried() const { return _carried.get(); }
    bool holds_prop() const { return _prop != nullptr; }

    void set_fade(float fade);
    void set_mud(float amount);
    float mud() const { return _mud; }
    void set_pale(bool on);  // of a blow
    void set_outlined(bool on);
    void set_tint(const std::optional<TintLook>& look);
    const std::optional<TintLook>& tint() const { return _coat.look(); }

private:
    void _paint_face(const Appearance& whole);
    void _dye();
    void _fade_below(Node& root) const;
    void _renew_shells();
    void _paint_hair_shell(const Outline3D::Shells& shells, const std::shared_ptr<Material>& paint) const;
    float _top_of(const Node3D* part) const;  // over the feet; 0 without the part

    const std::string _seed;
    const PersonShapes::Cut& _cut;
    const bool _has_face, _has_robe;  // of its kind's colour
    Colour _shirt, _pants;
    bool _sits = false, _sleeps = false;
    float _fade = 0, _mud = 0;
    std::shared_ptr<ShaderMaterial> _face;
    MeshNode* _hair = nullptr;
    MeshNode* _blanket = nullptr;
    std::shared_ptr<Material> _hair_rim, _hair_veil;
    Node3D* _hat = nullptr;
    Node3D* _prop = nullptr;
    Handle<Node3D> _carried;
    Outline3D::Shells _outline, _veils;
    TintCoat _coat;
};
