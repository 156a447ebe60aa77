// People: whoever has a face, a name and two hands. How they get about, rest, carry and burn, and what becomes of it in
// another shape, is the same for every sort of body; each sort draws it in its own way.
#pragma once

#include "client/bodies/body_mover.h"
#include "client/bodies/entity_node.h"
#include "client/bodies/walks.h"

class Overhead;
class WornForm;

class PersonNode : public EntityNode, public Swims, public Strikes, public Tinted, public Paced, public Walks {
public:
    // Of that size; 1 is a grown person's.
    PersonNode(const EntityLook& look, const BodyNumbers& numbers, float size);

    // --- The way it moves ---
    void set_target_cell(const Cell& cell, float y = 0, int slot = 0) override;
    void snap_to_cell(const Cell& cell, float y = 0, int slot = 0) override;
    void walk_to(const glm::vec3& place) override;
    void put_at(const glm::vec3& place) override;
    void set_height(float y) override;
    void set_running(bool on) { _mover.running = on; }
    bool running() const { return _mover.running; }
    void look_toward(float yaw) override;
    void set_facing(Way way);  // while it stands
    void set_following(bool on) { _mover.follows = on; }
    void set_treadmill(bool on) { _mover.treadmill = on; }
    void set_status_pace(float factor) override { _mover.status_pace = factor; }
    void set_held_still(bool on) override;
    virtual void jump() { _mover.jump(); }  // to its target
    virtual void play_jump(double seconds) { _mover.play_jump(seconds); }
    bool in_flight() const { return _mover.in_flight(); }
    void set_swimming(bool on, float surface = SwimLook::SURFACE, SwimLook::Way way = SwimLook::GO_IN) override;
    bool swimming() const { return _mover.swimming(); }
    std::function<void(const glm::vec3& surface)> swim_ring;  // draws a ripple on the water
    std::function<float(const Cell&)> ground_at;              // its height, where a flying body's shadow falls

    // --- Life ---
    void attack(const glm::vec3& toward = glm::vec3(0)) final;
    void flash() final;
    void lie_down(bool at_once = false, float lift = 0, bool asleep = false);
    void get_up();  // takes a moment, unless it is to go somewhere
    void wake_now();
    void set_burning(bool on);  // whoever lies there doesn't
    void set_health(int hp, int hp_max) override;

    // --- Looks ---
    virtual void set_appearance(const Appearance& appearance);
    void set_tint(const std::optional<TintLook>& look) final;
    const std::optional<TintLook>& tint() const final { return _tint; }
    void set_outlined(bool on) final;
    virtual void set_mud(float amount) = 0;  // from 0 to 1
    virtual float mud() const = 0;
    void set_display_name(const std::string& name);
    // The creature whose shape it wears, in its place and above it on the wing; empty: its own.
    void set_form(const std::string& form, bool on_wing);
    void set_villager(bool on, const std::string& word = "villager");
    void set_tag(const std::string& tag);  // its part in the game of tag
    void set_fade(float fade) override;
    float body_top() const override;
    float size() const { return _size; }  // 1 is a grown person's
    float room_above() const override;
    float aloft() const override;
    glm::vec2 body_half() const override;
    float body_ahead() const override;

    // --- Hands, rest and talk ---
    void set_carrying(const std::string& kind);  // empty: nothing
    const std::string& carrying() const { return _carrying; }
    void set_carried_colour(const std::string& hex);
    // "seated", "asleep", or empty to stand: at that point, turned so. It goes there, or has been there all along.
    // Out of a bed it takes its time, unless it is about to step.
    void set_pose(const std::string& pose, const glm::vec3& seat = glm::vec3(0), float yaw = 0, bool at_once = false);
    const std::string& pose() const { return _rest; }
    virtual void set_talking(bool /*on*/) {}

    // Heights of the head in the body's own frame, for the camera of a portrait.
    struct TalkFrame {
        float top = 0, bottom = 0, face = 0, depth = 0, eyes = 0;
    };
    virtual TalkFrame talk_frame() const = 0;

protected:
    static constexpr float HIP_Y = 0.7f;
    static constexpr float SLEEP_HEAD = 1.55f;                                 // from the pillow to the feet
    static constexpr float SEAT_DROP = HIP_Y - Bodies::PERSON.rest.seat_down;  // of the hips, to sit

    // --- What each sort of body draws ---
    virtual Node3D& _lying_part() = 0;              // all of it that lies down
    virtual std::vector<Node3D*> _own_parts() = 0;  // all that goes where it has another shape
    virtual void _stand_straight() = 0;             // all limbs at rest
    virtual void _show_rest(bool sits, bool sleeps) = 0;
    // All of it tips over, to lie at that height, and up again, after which `_stop_lying` is due.
    virtual void _go_down(bool asleep, float height, double seconds);
    virtual void _come_up(double seconds);
    virtual void _show_shadow(bool on) = 0;
    virtual void _show_attack(const glm::vec3& toward) = 0;  // no way: straight ahead
    virtual void _show_flash() = 0;
    virtual void _show_tint(const std::optional<TintLook>& look) = 0;
    virtual void _show_outline(bool on) = 0;
    virtual float _name_height() const = 0;                                           // over the feet
    virtual float _head_height() const { return 1.8f * _size; }                       // of its top
    virtual Node3D* _take(std::unique_ptr<Node3D> thing, std::string_view kind) = 0;  // nothing: its hands are free

    void _hang_name();                 // over its head, whoever's shape that has
    void _fit_rest();                  // onto its seat or bed, as its size asks for
    void _show_load();                 // in its arms, anew
    float _name_sinks() const;         // so far, with a body that is all in the water
    void _move_form(double seconds);   // once the body has moved
    bool _lies_still(double seconds);  // who has come to its seat, settles; who fell, comes down on its cell
    void _stop_lying();

    BodyMover _mover;
    Overhead& _overhead;
    const BodyNumbers& _numbers;
    float _size;
    bool _is_held = false;
    bool _rests = false;  // it has got to its seat
    float _rest_yaw = 0;
    Handle<Node3D> _load;

private:
    void _settle(bool at_once);
    void _change_form(const std::string& form);
    void _fit_flames();
    void _light_ground();

    const bool _shows_health;
    const std::string _seed;
    Appearance _appearance;
    std::optional<TintLook> _tint;
    bool _is_outlined = false;
    float _fade = 0;
    std::string _rest;  // its pose on furniture
    glm::vec3 _seat{0};
    bool _lies = false, _sleeps = false;
    bool _rises = false, _hurries = false;
    bool _wakes = false;  // and wasn't told yet where to stand
    float _lift = 0;      // of who lies on water
    std::string _carrying, _carried_colour;
    Handle<Node3D> _light;  // of what it carries, on the ground
    Handle<Node3D> _flames;
    std::string _form;  // it is drawn as soon as it has been read
    bool _flies = false;
    Handle<WornForm> _worn;
};
