// What was left and is seen no more. It is gone at once, but taken apart over many frames: a whole area would hold one
// of them up.
#pragma once

#include <memory>
#include <vector>

#include "scene/node_3d.h"

class Remains {
public:
    void take(Node3D& place);
    void frame();

private:
    std::vector<std::unique_ptr<Node>> _nodes;  // the last goes first
};
