// Marks on the ground for a spell: where the thing that it makes will stand, or which ground it will change.
#pragma once

#include <memory>
#include <vector>

#include "client/ground/lying_things.h"

class Mesh;
class MeshNode;

// Only one of the two is shown.
class PlaceMarks final : public LyingThings {
public:
    explicit PlaceMarks(std::shared_ptr<const AreaGrid> grid);

    void show_place_marker(const Cell& cell);
    // With a cross on each cell that the spell reaches and may not change.
    void show_place_patch(const std::vector<Cell>& cells, const std::vector<Cell>& refused = {});
    void hide_place_marker();

    static std::shared_ptr<Mesh> patch_mesh(const AreaGrid& grid, const std::vector<Cell>& cells,
                                            const std::vector<Cell>& refused);

private:
    MeshNode *_marker, *_patch;
};
