// A chest, whose lid swings open while somebody looks inside.
#pragma once

#include "client/models/model_parts.h"
#include "scene/node_3d.h"

class ChestModel final : public Node3D, public ModelParts::Opens {
public:
    explicit ChestModel(const Colour& colour);

    void set_open(bool on) override;

private:
    Node3D& _hinge;
    bool _is_open = false;
};
