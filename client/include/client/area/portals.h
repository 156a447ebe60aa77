// The doors of an area, as they stand in its view.
#pragma once

#include <memory>
#include <vector>

#include "client/ground/lying_things.h"
#include "client/models/portal_node.h"

class Portals final : public LyingThings {
public:
    explicit Portals(std::shared_ptr<const AreaGrid> grid) : LyingThings(std::move(grid), "portals") {}

    const std::vector<Node3D*>& doors() const { return _doors; }

    void build() override;  // as the grid has them now, in place of those that stood there

private:
    std::vector<Node3D*> _doors;
};
