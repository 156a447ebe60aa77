// A person with bones, who wears the body of a character. Another character is another body, and the same person in it.
#pragma once

#include "client/bodies/person_node.h"
#include "client/rigged/odd_moves.h"
#include "client/rigged/rigged_model.h"
#include "client/rigged/worn_body.h"

class RiggedPerson final : public PersonNode, public Shoots, public Falls, public Emerges, public Flops {
public:
    // Of that size; 1 is a grown person's. With that model beside it, in place of what its kind holds.
    RiggedPerson(const EntityLook& look, std::shared_ptr<const BodySet> set, float size, std::string holds = {});

    RiggedModel& model() { return *_model; }
    // Plays a clip of the shared ones as it would a blow. False when there is none of that name.
    bool react(std::string_view clip, const glm::vec3& toward = glm::vec3(0));
    // For a camera before its head, in the body's own frame.
    struct HeadFrame {
        glm::vec3 look, eye;
    };
    HeadFrame head_frame() const;

    void die() override;  // players only lie down
    void fall(const glm::vec3& toward) override;
    void emerge_from(const glm::vec3& place) override;
    void set_flopping(bool on) override;
    bool flopping() const override { return _flops; }
    glm::vec3 bolt_origin() const override { return _model->bolt_origin(*this); }
    void set_held_still(bool on) override;
    void play_jump(double seconds) override;
    void jump() override;
    void set_talking(bool on) override;

    void set_appearance(const Appearance& appearance) override;
    void set_fade(float fade) override;
    void set_mud(float amount) override { _model->set_mud(amount); }
    float mud() const override { return _model->mud(); }
    TalkFrame talk_frame() const override;

protected:
    void on_step(double seconds) override;

    Node3D& _lying_part() override { return _body; }
    std::vector<Node3D*> _own_parts() override { return {&_body, &_shadow}; }
    void _stand_straight() override;
    void _show_rest(bool sits, bool sleeps) override;
    void _go_down(bool asleep, float height, double seconds) override;
    void _come_up(double seconds) override;
    void _show_shadow(bool on) override { _shadow.set_visible(on && !_model->is_lying()); }
    void _show_attack(const glm::vec3& toward) override;
    void _show_flash() override;
    void _show_tint(const std::optional<TintLook>& look) override { _model->set_tint(look); }
    void _show_outline(bool on) override { _model->set_outlined(on); }
    float _name_height() const override;
    float _head_height() const override { return _highest_bone; }
    Node3D* _take(std::unique_ptr<Node3D> thing, std::string_view kind) override;

private:
    void _wear(const WornBody& body);
    void _put_on(std::shared_ptr<const BodySet> set);
    void _wear_things();
    void _lay_shadow(bool lies, double seconds = 0);
    void _dress(const Appearance& appearance);
    void _swim(double seconds);
    void _crawl(double seconds);
    void _cover(double seconds);  // once it lies in its bed
    void _fit_quilt();
    void _show_pieces();
    void _choose_clip(float speed, double seconds = 0);  // at which it gets on, in the world

    const EntityLook::Part _part;
    const std::string _seed, _holds;
    const bool _always_sits;
    Node3D& _body;  // lies, leaps and swims, whichever model it has
    RiggedModel* _model = nullptr;
    MeshNode& _shadow;
    Handle<Node3D> _quilt;
    bool _is_covered = false;  // what lies under the quilt is hidden: it would come through
    float _top = 0;            // of its model, with a hat
    float _highest_bone = 0;
    WornBody _wanted;  // what it wears, or is about to

    bool _sits = false, _talks = false, _fell = false, _swam = false, _flops = false;
    Emergence _emergence;
    Blow _blow;
    Stride _stride;
    double _still = SwimLook::SETTLE_SECONDS;  // without a move in the water; whoever was there before treads it
    float _ring_in = SwimLook::FIRST_RING_SECONDS;
    Pallor _pallor;
};
