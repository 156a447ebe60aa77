// Directional lights shine along their own −z. A world uses the first two that are shown.
#pragma once

#include "core/colour.h"
#include "scene/node_3d.h"

class DirectionalLight : public Node3D {
public:
    using Node3D::Node3D;
    ~DirectionalLight() override;

    Colour colour;
    float strength = 1;

private:
    void _world_changed(View* was) override;
};
