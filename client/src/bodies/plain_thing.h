// A thing as it simply stands there.
#pragma once

#include "client/bodies/entity_node.h"
#include "client/bodies/stand_in.h"
#include "client/units.h"
#include "rules/placement_rules.h"

// Shows a thing that has no movement of its own: the constructor places and turns the model once,
// and cells then move the whole node.
class PlainThing final : public EntityNode {
public:
    explicit PlainThing(const EntityLook& look) : EntityNode(look.id, look.kind) {
        Node3D& model = add(StandIn::model_or_stand_in(kind));
        // The offset goes to the model, so the node's own position stays that of its cell.
        const Offset centre = PlacementRules::centre_offset(kind, look.facing);
        model.set_position({static_cast<float>(centre.x), 0, static_cast<float>(centre.y)});
        model.set_yaw(static_cast<float>(PlacementRules::yaw_of(kind, look.facing)));
    }
    void set_target_cell(const Cell& cell, float y, int slot) override {
        set_position(Units::cell_to_world(cell, y, slot));
    }
    // Nothing glides here, so both calls place it at once.
    void snap_to_cell(const Cell& cell, float y, int slot) override { set_target_cell(cell, y, slot); }
    void set_health(int, int) override {}
    void set_outlined(bool) override {}
    void flash() override {}
};
