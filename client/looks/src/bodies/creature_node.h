// A creature without a skeleton: it glides from cell to cell, swings its limbs, leaps, croaks, strikes and dies.
#pragma once

#include <array>

#include "client/bodies/body_numbers.h"
#include "client/bodies/entity_node.h"
#include "client/bodies/health_bar.h"
#include "client/bodies/walks.h"
#include "client/models/lies_down.h"
#include "client/models/outline_3d.h"
#include "client/rigged/odd_moves.h"
#include "leaps.h"
#include "tint_coat.h"

class CreatureNode final : public EntityNode,
                           public Swims,
                           public Strikes,
                           public Shoots,
                           public Falls,
                           public LiesDown,
                           public Emerges,
                           public Flops,
                           public Flies,
                           public Tinted,
                           public Paced,
                           public Walks {
public:
    explicit CreatureNode(const EntityLook& look);

    void set_target_cell(const Cell& cell, float y, int slot) override;
    void snap_to_cell(const Cell& cell, float y, int slot) override;
    void walk_to(const glm::vec3& place) override;
    void put_at(const glm::vec3& place) override;
    void look_toward(float yaw) override { set_yaw(yaw); }
    void set_swimming(bool on, float surface, SwimLook::Way way) override;
    void set_on_wing(bool on) override;
    void set_status_pace(float factor) override { _status_pace = factor; }
    void set_held_still(bool on) override;

    void set_health(int hp, int hp_max) override;
    void flash() override;
    void set_outlined(bool on) override;
    void set_tint(const std::optional<TintLook>& look) override;
    const std::optional<TintLook>& tint() const override { return _coat.look(); }

    void attack(const glm::vec3& toward) override;
    void emerge_from(const glm::vec3& place) override;
    void die() override;
    void fall(const glm::vec3& toward) override;
    bool lie_down(bool at_once) override;
    void get_up(double seconds) override;
    void set_flopping(bool on) override;
    bool flopping() const override { return _acts == FLOPS; }
    void croak() { _croaks.start(); }

    glm::vec3 bolt_origin() const override;
    float body_top() const override { return (_height + _lift) * _size; }
    float room_above() const override;
    float aloft() const override { return _lift * _size; }
    glm::vec2 body_half() const override { return _half; }

    // Stands still in a leap and a croak, for a picture; below 0: in none.
    void debug_pose(float leap_share = -1, float croak_seconds = -1);

    // What flies from roost to roost keeps moving through the gaps between the area's news.
    static bool glides(std::string_view kind);
    static float glide_ease(float cells_behind);
    static float shadow_radius_for(const glm::vec2& half);
    static glm::vec2 half_extent_of(const Box& box);

protected:
    void on_step(double seconds) override;

private:
    static constexpr float BAR_UP = 0.25f;
    enum Act : std::uint8_t { LIVES, FLOPS, EMERGES, DIES, FALLS };

    void _hang_limbs();
    bool _move(float seconds, float& moved);
    bool _ride(float& moved);
    void _emerge(float seconds);
    void _die(float seconds);
    void _fall(float seconds);
    void _turn_toward(const glm::vec3& way, float share);
    float _swing_pace(float speed) const;
    void _swing(float by, bool as_pairs);
    void _beat_wings(float seconds, bool flies_on);
    float _strike(float seconds);
    void _show_leap_and_croak(float lunge);
    void _hide_extras();

    Random _chance;
    const float _size, _speed;  // its speed in cells a second
    const bool _ridden, _hops, _glides;
    const std::string _hand;

    Node3D* _model = nullptr;
    Node3D* _throat = nullptr;
    glm::vec3 _throat_at{0}, _throat_size{1};
    std::array<Node3D*, 4> _limbs{};  // legs, then arms: the left one first
    std::array<Node3D*, 2> _wings{};  // the left one first
    float _beat = 0;                  // where in its beat it is
    Handle<Node3D> _aura;
    Node3D* _rides = nullptr;  // of the aura: what goes up and down with the model
    HealthBar* _bar = nullptr;
    MeshNode* _shadow = nullptr;
    float _height = 1;  // of the model, as it was made
    glm::vec2 _half{0.4f};
    float _lift = 0;  // of what flies

    glm::vec3 _target{0};
    std::optional<glm::vec3> _was_at;  // when it was ridden
    float _wade = 0;
    float _status_pace = 1;
    bool _is_held = false;
    float _steps = 0, _stride = 0;
    Leaps _leaps{_chance};
    Croaks _croaks{_chance};

    Act _acts = LIVES;
    float _acted = 0;  // seconds of it
    glm::vec3 _from{0}, _way{0};
    float _spin = 0;
    Emergence _emergence;
    Blow _blow;
    Pallor _pallor;
    Outline3D::Shells _outline;
    TintCoat _coat;
};
