// A person whose limbs turn on their joints: it walks, runs, jumps, strikes, rests, carries and swims.
#pragma once

#include "client/bodies/person_node.h"
#include "overhead.h"
#include "person_model.h"

class HumanoidNode final : public PersonNode {
public:
    explicit HumanoidNode(const EntityLook& look);

    void set_target_cell(const Cell& cell, float y, int slot) override;
    void snap_to_cell(const Cell& cell, float y, int slot) override;
    void set_swimming(bool on, float surface, SwimLook::Way way) override;
    void attack(const glm::vec3& toward) override;

    void lie_down(bool at_once, float lift, bool asleep) override;
    void get_up() override;
    void wake_now() override;
    void set_pose(const std::string& pose, const glm::vec3& seat, float yaw) override;
    const std::string& pose() const override { return _rest; }

    void set_carrying(const std::string& kind) override;
    const std::string& carrying() const override { return _carrying; }
    void set_carried_colour(const std::string& hex) override;

    void set_health(int hp, int hp_max) override;
    void flash() override;
    void set_burning(bool on) override;

    void set_fade(float fade) override;
    void set_outlined(bool on) override { _model.set_outlined(on); }
    void set_tint(const std::optional<TintLook>& look) override { _model.set_tint(look); }
    const std::optional<TintLook>& tint() const override { return _model.tint(); }
    void set_mud(float amount) override { _model.set_mud(amount); }
    float mud() const override { return _model.mud(); }
    void set_appearance(const Appearance& appearance) override;
    void set_display_name(const std::string& name) override;
    void set_villager(bool on, const std::string& word) override { _overhead.set_caption(on, word); }
    void set_tag(const std::string& tag) override { _overhead.set_tag(tag); }
    void set_overhead_y(float y) override;
    TalkFrame talk_frame() const override { return _model.talk_frame(); }

protected:
    void on_step(double seconds) override;

private:
    struct Stance;

    void _settle();  // into its rest
    void _walk(Stance& stance, float seconds);
    void _idle(Stance& stance) const;
    void _jump(Stance& stance);
    void _strike(Stance& stance);
    void _swim(Stance& stance, float seconds);
    void _take(const Stance& stance);

    void _stop_lying();
    void _breathe(bool on);
    void _show_carried();
    float _name_height() const;

    PersonModel& _model;
    Overhead& _overhead;
    MeshNode& _shadow;
    const float _size;
    const float _phase;  // its own, so that no two move alike
    const bool _shows_health, _always_sits;
    const std::string _hand;  // that strikes: "left", "both", else the right one

    float _clock = 0;
    float _step = 0, _stride = 0;  // where in its steps it is, and how much it walks
    float _lean = 0;
    std::int64_t _struck_at_ms = -1;
    std::optional<float> _strikes_toward;

    std::string _rest;  // its pose on furniture
    float _rest_yaw = 0;
    bool _rests = false;  // it has got there
    bool _lies = false, _sleeps = false;

    std::string _carrying, _carried_colour;
    Handle<Node> _flames;
    std::shared_ptr<Timer> _pale;

    float _stroke = 0;
    float _effort = 0;  // from treading water to swimming on
    bool _drawn_in_water = false;
    float _ring_in = SwimLook::FIRST_RING_SECONDS;
};
