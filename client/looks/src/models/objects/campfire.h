// Logs that burn in a ring of stones.
#pragma once

#include "scene/node_3d.h"

class Campfire final : public Node3D {
public:
    Campfire();
};
