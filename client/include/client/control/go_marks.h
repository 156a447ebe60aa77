// Marks on the ground for a walk: where it goes, or that it can't go there.
#pragma once

#include <memory>

#include "client/ground/area_overlay.h"
#include "rules/world/area_grid.h"
#include "scene/node_3d.h"

class MeshNode;
class PlainMaterial;

class GoMarks final : public Node3D, public AreaOverlay {
public:
    explicit GoMarks(std::shared_ptr<const AreaGrid> grid);

    void show_goal(const Cell& cell);
    void hide_goal() { _goal->set_visible(false); }
    void refuse(const Cell& cell);  // a cross that fades by itself

    void reseat(const CellRect& changed) override;

private:
    glm::vec3 _place_of(const Cell& cell) const;

    std::shared_ptr<const AreaGrid> _grid;
    Node3D* _goal;
    Node3D* _cross;
    std::shared_ptr<PlainMaterial> _strokes, _strokes_under;
};
