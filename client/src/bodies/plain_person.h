// A person without a face: it walks, jumps and swims as people do.
#pragma once

#include "client/bodies/person_node.h"

// Stands in for a person with the least that the interface asks. Movement and swimming go to
// _mover, which on_step reads. Tint, mud, pose and the carried thing are only remembered, so that
// callers can read back what they set, and nothing of them is drawn. The other looks, and lying
// down, are accepted and ignored.
class PlainPerson final : public PersonNode {
public:
    explicit PlainPerson(const EntityLook& look);

    void set_target_cell(const Cell& cell, float y, int slot) override;
    void snap_to_cell(const Cell& cell, float y, int slot) override;
    void set_health(int, int) override {}
    void set_outlined(bool) override {}
    void flash() override {}
    void set_swimming(bool on, float surface, SwimLook::Way way) override { _mover.set_swimming(on, surface, way); }
    void attack(const glm::vec3&) override {}
    void set_tint(const std::optional<TintLook>& look) override { _tint = look; }
    const std::optional<TintLook>& tint() const override { return _tint; }
    void lie_down(bool, float, bool) override {}
    void get_up() override {}
    void wake_now() override {}
    void set_burning(bool) override {}
    void set_appearance(const Appearance&) override {}
    void set_display_name(const std::string&) override {}
    void set_villager(bool, const std::string&) override {}
    void set_tag(const std::string&) override {}
    void set_mud(float amount) override { _mud = amount; }
    float mud() const override { return _mud; }
    void set_overhead_y(float) override {}
    void set_carrying(const std::string& kind_id) override { _carrying = kind_id; }
    const std::string& carrying() const override { return _carrying; }
    void set_carried_colour(const std::string&) override {}
    // The seat and the yaw are dropped: a pose doesn't move this person to the furniture.
    void set_pose(const std::string& to, const glm::vec3&, float) override { _pose = to; }
    const std::string& pose() const override { return _pose; }
    TalkFrame talk_frame() const override { return {1.94f, 0.98f, 1.56f, 0.12f}; }

protected:
    void on_step(double seconds) override;

private:
    // Made in the constructor as a child of this node, and not owned through this pointer.
    Node3D* _model;
    std::optional<TintLook> _tint;
    std::string _carrying, _pose;
    float _mud = 0;
};
