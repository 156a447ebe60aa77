// The blocks that stand on an area's wall cells.
#pragma once

#include "client/ground/area_overlay.h"
#include "rules/world/area_grid.h"
#include "scene/node_3d.h"

class Walls final : public Node3D, public AreaOverlay {
public:
    explicit Walls(std::shared_ptr<const AreaGrid> grid) : Node3D("walls"), _grid(std::move(grid)) {}
    void build() override;

private:
    std::shared_ptr<const AreaGrid> _grid;
};
