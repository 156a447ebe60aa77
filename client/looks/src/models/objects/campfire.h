// Logs that burn in a ring of stones.
#pragma once

#include "client/models/model_parts.h"
#include "scene/node_3d.h"

class Campfire final : public Node3D, public ModelParts::Shines {
public:
    Campfire();
    float light_reach() const override { return 2.8f; }
};
