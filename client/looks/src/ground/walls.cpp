/*
 * Puts a stone block on each cell marked as wall, centred half a unit up; all the blocks share one
 * box and one material.
 */
#include "client/ground/walls.h"

#include "client/units.h"
#include "scene/shapes.h"
#include "scene/visual.h"

void Walls::build() {
    const auto block = Shapes::box(glm::vec3(Units::CELL_3D));
    const auto stone = PlainMaterial::lit({0.45f, 0.42f, 0.4f});
    for (int y = 0; y < _grid->height; ++y)
        for (int x = 0; x < _grid->width; ++x)
            if (_grid->cells[_grid->index_of({x, y})] == AreaGrid::CELL_WALL)
                make<MeshNode>(block, stone).set_position({x, 0.5f, y});
}
