// The doors of an area, as they stand in its view.
#pragma once

#include <memory>
#include <vector>

#include "client/ground/area_overlay.h"
#include "client/models/portal_node.h"
#include "rules/world/area_grid.h"

class Portals final : public Node3D, public AreaOverlay {
public:
    explicit Portals(std::shared_ptr<const AreaGrid> grid) : Node3D("portals"), _grid(std::move(grid)) {}

    const std::vector<PortalNode*>& doors() const { return _doors; }

    void build() override;  // as the grid has them now, in place of those that stood there
    void reseat(const CellRect& changed) override;

private:
    std::shared_ptr<const AreaGrid> _grid;
    std::vector<PortalNode*> _doors;
};
