// A person whose limbs turn on their joints: it walks, runs, jumps, strikes, rests, carries and swims.
#pragma once

#include "client/bodies/person_node.h"
#include "client/rigged/odd_moves.h"
#include "person_model.h"

class HumanoidNode final : public PersonNode {
public:
    explicit HumanoidNode(const EntityLook& look);

    void set_fade(float fade) override;
    void set_mud(float amount) override { _model.set_mud(amount); }
    float mud() const override { return _model.mud(); }
    void set_appearance(const Appearance& appearance) override;
    TalkFrame talk_frame() const override { return _model.talk_frame(); }

protected:
    void on_step(double seconds) override;

    Node3D& _lying_part() override { return _model; }
    std::vector<Node3D*> _own_parts() override { return {&_model, &_shadow}; }
    void _stand_straight() override;
    void _show_rest(bool sits, bool sleeps) override;
    void _show_shadow(bool on) override { _shadow.set_visible(on); }
    void _show_attack(const glm::vec3& toward) override;
    void _show_flash() override;
    void _show_tint(const std::optional<TintLook>& look) override { _model.set_tint(look); }
    void _show_outline(bool on) override { _model.set_outlined(on); }
    float _name_height() const override;
    Node3D* _take(std::unique_ptr<Node3D> thing, std::string_view kind) override;

private:
    struct Stance;

    void _walk(Stance& stance, float seconds);
    void _idle(Stance& stance) const;
    void _jump(Stance& stance);
    void _strike(Stance& stance, float seconds);
    void _swim(Stance& stance, float seconds);
    void _carry(Stance& stance) const;
    void _hold(const Stance& stance);

    void _breathe(bool on);

    PersonModel& _model;
    MeshNode& _shadow;
    const float _phase;  // its own, so that no two move alike
    const bool _always_sits;
    const std::string _hand;  // that strikes: "left", "both", else the right one

    float _clock = 0;
    float _step = 0, _stride = 0;  // where in its steps it is, and how much it walks
    float _lean = 0;
    float _name_down = 0;
    Blow _blow;
    Pallor _pallor;

    float _stroke = 0;
    float _effort = 0;  // from treading water to swimming on
    float _ring_in = SwimLook::FIRST_RING_SECONDS;
};
