// Grass and small flowers that stand on an area's ground, wherever nothing covers it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "client/ground/area_overlay.h"
#include "core/colour.h"
#include "rules/world/area_grid.h"
#include "scene/node_3d.h"

class Growth final : public Node3D, public AreaOverlay {
public:
    using Covered = std::function<CellSet()>;  // the cells on which something stands or lies

    Growth(std::shared_ptr<const AreaGrid> grid, Covered covered);

    void renew();  // at the end of the frame: something covers the ground, or no longer does

    void build() override;
    void reseat(const CellRect&) override { renew(); }
    void regrow() override { renew(); }

    struct Plant {
        glm::vec3 at;
        float yaw, size;
        Colour colour;
    };
    struct Plants {
        std::vector<Plant> tufts, flowers;
    };
    // On any thread. What grows in a cell follows from its place and its ground, so nothing else moves it.
    static Plants plants_on(const AreaGrid& grid, const CellSet& covered, bool sparse);

private:
    struct Swarms;
    void _show(const Swarms& swarms);

    std::shared_ptr<const AreaGrid> _grid;
    const Covered _covered;
    bool _is_due = false;
    int _drawings = 0;  // results of an earlier one come too late
};
