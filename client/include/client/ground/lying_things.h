// Things that lie on an area's ground, or float on its water: they follow it when it moves.
#pragma once

#include <vector>

#include "client/ground/area_overlay.h"
#include "core/signal.h"
#include "rules/world/area_grid.h"
#include "scene/handle.h"
#include "scene/node_3d.h"

// A child of the area view. The things themselves may stand anywhere below the view.
class LyingThings : public Node3D, public AreaOverlay {
public:
    static constexpr float SCROLL_ABOVE = 0.02f;  // scrolls and markers, so that they are not buried

    explicit LyingThings(std::shared_ptr<const AreaGrid> grid, const char* name = "lying_things")
        : Node3D(name), _grid(std::move(grid)) {}

    // From here on the thing is kept at that height above the ground.
    void lay(Node3D& thing, float above = 0);
    void lay_on(const Cell& cell, Node3D& thing, float above = 0);
    // It bobs about the height at which it stands now.
    void let_float(Node3D& thing, double phase);
    void forget(const Node3D& thing);  // needless for one that is freed

    Signal<const glm::vec3&, double> ringing;  // the water around a floating thing: where, and how wide

    void reseat(const CellRect& changed) override;

protected:
    const AreaGrid& grid() const { return *_grid; }

private:
    void on_step(double seconds) override;

    struct Thing {
        Handle<Node3D> node;
        float above = 0;
        bool floats = false;
        float rest_y = 0;
        double phase = 0;
    };
    Thing& _entry(Node3D& thing);

    std::shared_ptr<const AreaGrid> _grid;
    std::vector<Thing> _things;
    std::vector<std::pair<Cell, double>> _next_rings;  // all that floats on a cell shares one
    double _seconds = 0;
};
