// A creature with bones: dragons and whatever else walks, flies, breathes fire and falls by its own clips.
#pragma once

#include "client/bodies/body_mover.h"
#include "client/bodies/overhead.h"
#include "client/bodies/walks.h"
#include "client/models/lies_down.h"
#include "client/rigged/odd_moves.h"
#include "client/rigged/rigged_model.h"

// Puts a body with bones into the world as an entity: callers steer it through small interfaces,
// and the rigged model shows the result. Walking goals and the pace go into the mover, while one
// act at a time tells whether it lives, flops, emerges, lies, rises or has fallen. Height in the
// air is kept apart from the height of the body, and both count for what must clear its top.
class RiggedCreature final : public EntityNode,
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
    RiggedCreature(const EntityLook& look, std::shared_ptr<const BodySet> set);

    void set_target_cell(const Cell& cell, float y, int slot) override;
    void snap_to_cell(const Cell& cell, float y, int slot) override;
    void walk_to(const glm::vec3& place) override { _mover.target = place; }
    void put_at(const glm::vec3& place) override;
    void look_toward(float yaw) override;
    void set_height(float y) override;
    void set_swimming(bool on, float surface, SwimLook::Way way) override;
    void set_on_wing(bool on) override;
    void set_status_pace(float factor) override { _mover.status_pace = factor; }
    void set_held_still(bool on) override;

    void set_health(int hp, int hp_max) override;
    void set_fade(float fade) override;
    void flash() override;
    void set_outlined(bool on) override { _model.set_outlined(on); }
    void set_tint(const std::optional<TintLook>& look) override;
    const std::optional<TintLook>& tint() const override { return _tint; }

    void attack(const glm::vec3& toward) override;
    void emerge_from(const glm::vec3& place) override;
    // Without a blow there is no way to fall, which the zero vector stands for; both deaths share
    // one path.
    void die() override { fall(glm::vec3(0)); }
    void fall(const glm::vec3& toward) override;
    bool lie_down(bool at_once) override;
    void get_up(double seconds) override;
    void set_flopping(bool on) override;
    bool flopping() const override { return _acts == FLOPS; }

    glm::vec3 bolt_origin() const override { return _model.bolt_origin(*this); }
    // A body 2 high that is 1.5 aloft ends at 3.5. Neither `_bob` nor `_sunk` counts here.
    float body_top() const override { return _top + _aloft; }
    float room_above() const override;
    float aloft() const override { return _aloft; }
    glm::vec2 body_half() const override { return _half; }
    float body_ahead() const override { return _ahead; }

protected:
    void on_step(double seconds) override;

private:
    enum Act : std::uint8_t { LIVES, FLOPS, EMERGES, LIES, RISES, FALLEN };

    bool _ride(float seconds);
    void _emerge(double seconds);
    void _wade();
    void _fly(double seconds, bool moves);
    void _sink(float by);  // into the ground or the water, with what hangs over it
    void _raise_names();

    // Members are initialised in the order they stand in here, so whatever a later one is worked
    // out from must stay above it.
    const float _size;
    const bool _ridden, _wades;
    RiggedModel& _model;
    MeshNode& _shadow;
    Overhead* _name = nullptr;
    HealthBar* _bar = nullptr;
    glm::vec2 _half{0};
    float _ahead = 0;
    const float _top;  // of it as it stands
    float _name_y = 0;

    BodyMover _mover{Bodies::RIGGED};
    // Empty says that there is no earlier place to compare with; a zero vector would be a place
    // itself.
    std::optional<glm::vec3> _was_at;  // when it was ridden
    float _rides_at = 0;               // so many cells a second
    bool _runs = false;
    float _aloft = 0, _bob = 0;
    bool _on_wing = false, _is_held = false;
    float _sunk = 0;

    Act _acts = LIVES;
    // It starts as already over, so a new creature stands above ground until `begin` is called.
    Emergence _emergence;
    double _rises_in = 0;
    // Its time runs on below 0, where `share()` exceeds 1: with 1 second in whole and -0.1 left it
    // gives 1.1. Ask `lasts()` first.
    Blow _blow;
    Stride _stride;
    Pallor _pallor;
    std::optional<TintLook> _tint;
};
