// A chest whose lid stands open while anybody looks into it.
#pragma once

#include "client/models/model_parts.h"
#include "scene/node_3d.h"

class Chest final : public Node3D, public ModelParts::Opens {
public:
    explicit Chest(const Colour& colour);

    void set_open(bool on) override;
    bool is_open() const { return _is_open; }

private:
    Node3D& _lid;
    bool _is_open = false;
};
