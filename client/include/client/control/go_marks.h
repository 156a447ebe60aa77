// Marks on the ground for a walk: where it goes, or that it can't go there.
#pragma once

#include <memory>

#include "client/ground/lying_things.h"

class MeshNode;
class PlainMaterial;

class GoMarks final : public LyingThings {
public:
    explicit GoMarks(std::shared_ptr<const AreaGrid> grid);

    void show_goal(const Cell& cell);
    void hide_goal() { _goal->set_visible(false); }
    void refuse(const Cell& cell);  // a cross that fades by itself

private:
    Node3D* _goal;
    Node3D* _cross;
    std::shared_ptr<PlainMaterial> _strokes, _strokes_under;
};
