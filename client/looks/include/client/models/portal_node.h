// The look of a door: a ring that turns, with a veil in it and lights that rise. It is a look and nothing more.
#pragma once

#include <memory>
#include <string>

#include "client/models/door_colour.h"
#include "client/models/model_parts.h"
#include "scene/visual.h"

class WorldText;

class PortalNode final : public Node3D, public ModelParts::OwnDoor {
public:
    static constexpr float RING_RADIUS = 0.9f;  // and how high its middle is

    enum class State { PASSABLE, BLOCKED, HIDDEN };
    // A land portal stands on somebody's own land, and has its owner's colour.
    struct Look {
        std::string dest_name{};  // on the sign; empty: there is none
        State state = State::PASSABLE;
        bool land = false;
        Colour owner_colour = DoorColour::ROSE;
    };

    explicit PortalNode(Look look);

    const std::string& dest_name() const { return _look.dest_name; }
    void set_dest_name(const std::string& name) override;
    void set_owner_colour(const Colour& colour) override;
    void set_carried() override;

    // As it floats over every door, larger ones too.
    static WorldText& add_sign(Node3D& to, const std::string& name, float pixel);

protected:
    void on_step(double seconds) override;

private:
    void _build_ring();
    void _build_sign();
    Colour _owner_edge() const;
    void _paint_veil(float alpha);

    Look _look;
    bool _carried = false;
    double _seconds = 0;
    MeshNode* _ring;
    MeshNode* _veil;
    MeshNode* _inner_rim = nullptr;
    MeshSwarm* _motes = nullptr;
    std::shared_ptr<PlainMaterial> _band, _veil_paint, _mote_paint;
    WorldText* _sign = nullptr;
};
