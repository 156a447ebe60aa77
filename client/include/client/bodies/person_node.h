// People: whoever has a face, a name and two hands. What moves them is the same for every sort of body.
#pragma once

#include "client/bodies/body_mover.h"
#include "client/bodies/entity_node.h"

class PersonNode : public EntityNode, public Swims, public Strikes, public Tinted, public Paced {
public:
    PersonNode(const EntityLook& look, const BodyNumbers& numbers) : EntityNode(look.id, look.kind), _mover(numbers) {}

    // --- The way it moves ---
    void set_height(float y) override {
        _mover.position.y = y;
        EntityNode::set_height(y);
    }
    void set_running(bool on) { _mover.running = on; }
    void set_treadmill(bool on) { _mover.treadmill = on; }
    void set_status_pace(float factor) override { _mover.status_pace = factor; }
    virtual void jump() { _mover.jump(); }  // to its target
    virtual void play_jump(double seconds) { _mover.play_jump(seconds); }
    bool in_flight() const { return _mover.in_flight(); }
    bool swimming() const { return _mover.swimming(); }
    std::function<void(const glm::vec3& surface)> swim_ring;  // draws a ripple on the water

    // --- Life ---
    virtual void lie_down(bool at_once = false, float lift = 0, bool asleep = false) = 0;
    virtual void get_up() = 0;
    virtual void wake_now() = 0;
    virtual void set_burning(bool on) = 0;

    // --- Looks ---
    virtual void set_appearance(const Appearance& appearance) = 0;
    virtual void set_display_name(const std::string& name) = 0;
    virtual void set_villager(bool on, const std::string& word = "villager") = 0;
    virtual void set_tag(const std::string& tag) = 0;  // its part in the game of tag
    virtual void set_mud(float amount) = 0;            // from 0 to 1
    virtual float mud() const = 0;
    virtual void set_overhead_y(float y = -1) = 0;  // of the name; below 0 it is the body's own

    // --- Hands, rest and talk ---
    virtual void set_carrying(const std::string& kind) = 0;  // empty: nothing
    virtual const std::string& carrying() const = 0;
    virtual void set_carried_colour(const std::string& hex) = 0;
    // "seated", "asleep", or empty to stand: at that point, turned so.
    virtual void set_pose(const std::string& pose, const glm::vec3& seat = glm::vec3(0), float yaw = 0) = 0;
    virtual const std::string& pose() const = 0;
    virtual void set_talking(bool /*on*/) {}

    // Heights of the head in the body's own frame, for the camera of a portrait.
    struct TalkFrame {
        float top = 0, bottom = 0, face = 0, depth = 0;
    };
    virtual TalkFrame talk_frame() const = 0;

protected:
    BodyMover _mover;
};
