// Things that lie on an area's ground, or float on its water: they follow it when it moves.
#pragma once

#include <unordered_map>

#include "client/ground/area_overlay.h"
#include "core/signal.h"
#include "rules/world/area_grid.h"
#include "scene/handle.h"
#include "scene/node_3d.h"

// A child of the area view. The things themselves may stand anywhere below the view, and anywhere on their cell.
class LyingThings : public Node3D, public AreaOverlay {
public:
    static constexpr float SCROLL_ABOVE = 0.02f;  // scrolls and markers, so that they are not buried

    explicit LyingThings(std::shared_ptr<const AreaGrid> grid, const char* name = "lying_things")
        : Node3D(name), _grid(std::move(grid)) {}

    // From here on the thing is kept at that height above the ground of the cell.
    void lay(const Cell& cell, Node3D& thing, float above = 0);
    void lay_on(const Cell& cell, Node3D& thing, float above = 0);  // in the cell's middle
    void let_float(const Cell& cell, Node3D& thing, double phase);  // it bobs on the water there
    void forget(const Node3D& thing);                               // it stays as it is
    bool floats(const Node3D& thing) const { return _floating.contains(thing.id()); }

    Signal<const glm::vec3&, double> ringing;  // the water around a floating thing: where, and how wide

    void reseat(const CellRect& changed) override;

protected:
    const AreaGrid& grid() const { return *_grid; }

private:
    void on_step(double seconds) override;

    struct Lying {
        Handle<Node3D> node;
        Cell cell;
        float above = 0;
    };
    struct Floating {
        Handle<Node3D> node;
        Cell cell;
        float rest_y = 0;
        double phase = 0;
    };

    std::shared_ptr<const AreaGrid> _grid;
    std::unordered_map<Node::Id, Lying> _lying;
    std::unordered_map<Node::Id, Floating> _floating;
    std::unordered_map<Cell, double> _next_rings;  // all that floats on a cell shares one
    double _seconds = 0;
};
