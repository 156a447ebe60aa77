// Which cell a finger means on ground that isn't level.
#include "client/area/ground_under.h"

#include <gtest/gtest.h>

#include "client/area/visitor.h"
#include "client/ground/ground_heights.h"
#include "client/units.h"
#include "scene/scene.h"

namespace {

// The player stands at (2, 2), before a hill with steep sides.
TEST(GroundUnder, TakesTheCellThatIsDrawnThere) {
    Visitor visitor;
    visitor.come();
    Scene scene;
    scene.draws = false;
    visitor.client().scene->show_in(scene.root());
    visitor.realm.frame();
    scene.frame(0.016);
    AreaGrid& grid = *visitor.client().area.grid;
    for (int y = 4; y <= 6; ++y)
        for (int x = 4; x <= 6; ++x) grid.levels[grid.index_of({x, y})] = 3;

    const Camera& camera = visitor.client().scene->camera();
    const auto under = [&](const glm::vec3& place) {
        return visitor.client().ground_under->cell(camera.to_screen(place));
    };
    for (const Cell& cell : {Cell(2, 2), Cell(4, 4), Cell(6, 4), Cell(5, 6), Cell(5, 7), Cell(9, 9), Cell(0, 11)})
        EXPECT_EQ(under(Units::cell_to_world(cell, GroundMesh::surface_height(grid, cell))), cell) << cell;
    EXPECT_EQ(under({5, 1.5f, 6.5f}), Cell(5, 6));  // its side
    EXPECT_EQ(under({5, 0, 12.5f}), std::nullopt);  // beyond the rim
}

}  // namespace
