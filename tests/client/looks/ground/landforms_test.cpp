/*
 * Checks how mountains are shaped from the ground of an area. Stack levels count the rings of a
 * range inward, landform_parts turns them into a lift for each cell, and vertex_lift,
 * volcano_craters and surface_at work from those parts, which therefore have to be made from the
 * same grid. Cells are looked up by index_of, while lift_at takes vertices, four to a cell: cell 2
 * begins at vertex 8 and has its middle at 10.
 */
#include "client/ground/landforms.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "client/ground/ground_heights.h"
#include "rules/grids.h"

using testing::ElementsAre;
using testing::FloatNear;

namespace {

// Grass with a field of one ground in it.
AreaGrid with_field(int size, const CellRect& field, int kw) {
    // A new grid is grass throughout, so only the field has to be set.
    AreaGrid grid(size, size);
    for (int y = field.y; y < field.y + field.height; ++y)
        for (int x = field.x; x < field.x + field.width; ++x) grid.set_ground({x, y}, kw);
    return grid;
}

constexpr int CONE_KW = 52, VOLCANO_KW = 56, BOULDER_KW = 15;

std::vector<int> stacks_at(const AreaGrid& grid, std::initializer_list<Cell> cells) {
    const std::vector<int> all = GroundMesh::stack_levels(grid);
    std::vector<int> stacks;
    for (const Cell& cell : cells) stacks.push_back(all[grid.index_of(cell)]);
    return stacks;
}

float lift_at(const AreaGrid& grid, int i, int j) {
    return GroundMesh::vertex_lift(grid, GroundMesh::landform_parts(grid), i, j);
}

}  // namespace

TEST(Landforms, RangesStackUpTowardTheirMiddle) {
    AreaGrid range = with_field(9, {1, 1, 7, 7}, CONE_KW);
    // The stack is the distance to the nearest cell of other ground, less one, with diagonals
    // counted as one step. Grass has -1, the outer ring 0 and the middle of seven cells 3.
    EXPECT_THAT(stacks_at(range, {{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 4}, {4, 1}, {4, 2}}),
                ElementsAre(-1, 0, 1, 2, 3, 0, 1));
    range.set_ground({4, 2}, BOULDER_KW);
    // Cell (4, 4) is now two cells from the boulder and drops from 3 to 1. Cell (4, 5) is three
    // away and keeps its 2.
    EXPECT_THAT(stacks_at(range, {{4, 2}, {3, 3}, {4, 3}, {4, 4}, {4, 5}}), ElementsAre(0, 0, 0, 1, 2))
        << "other ground breaks its rings";
    EXPECT_THAT(stacks_at(with_field(5, {0, 0, 3, 3}, CONE_KW), {{0, 0}, {2, 0}, {1, 1}}), ElementsAre(0, 0, 1))
        << "nothing stacks with the outside";
    // Cell (60, 60) is 60 cells from the nearest outside, which would make 59, so the limit holds
    // it.
    EXPECT_EQ(GroundMesh::stack_levels(with_field(120, {0, 0, 120, 120}, CONE_KW))[60 * 120 + 60],
              GroundMesh::MAX_STACK);
}

TEST(Landforms, ARangeClimbsFromItsOutline) {
    AreaGrid grid = with_field(9, {2, 2, 5, 5}, CONE_KW);
    grid.set_ground({0, 0}, BOULDER_KW);
    const LandformParts parts = GroundMesh::landform_parts(grid);
    const auto lift = [&](int x, int y) { return parts.lifts[grid.index_of({x, y})]; };
    // Cones lift by 1.2 on the outer ring and 1.1 more for each ring inward. The lone boulder has
    // 0.7, the grass 0.
    EXPECT_THAT((std::vector<float>{lift(2, 2), lift(3, 3), lift(4, 4), lift(0, 0), lift(1, 1)}),
                testing::Pointwise(testing::FloatEq(), std::vector<float>{1.2f, 2.3f, 3.4f, 0.7f, 0}));

    const struct {
        int i, j;
        float lift;
    } points[] = {{8, 9, 0}, {9, 9, 0.675f}, {9, 17, 0.9f}};
    for (const auto& p : points) EXPECT_NEAR(lift_at(grid, p.i, p.j), p.lift, 1e-5) << p.i << ", " << p.j;
    // Going in from the outline, the slope may level out but never dip between two cells.
    for (int i = 8; i < 17; ++i) EXPECT_LE(lift_at(grid, i, 17), lift_at(grid, i + 1, 17));

    EXPECT_GT(lift_at(with_field(5, {0, 1, 3, 3}, CONE_KW), 0, 10), 1) << "a range goes on beyond the area's edge";
}

TEST(Landforms, BouldersAreBlocksWithRoundedEdges) {
    const AreaGrid grid = with_field(9, {2, 2, 5, 5}, BOULDER_KW);
    const LandformParts parts = GroundMesh::landform_parts(grid);
    // An edge cell already has the full height of the block, unlike in a range of cones, which
    // rises ring by ring.
    EXPECT_THAT(parts.lifts[grid.index_of({2, 4})], FloatNear(1.9f, 1e-5f));
    const struct {
        int i, j;
        float lift;
    } points[] = {{17, 17, 1.9f}, {18, 18, 1.9f}, {14, 18, 1.9f}, {9, 18, 1.108f}, {9, 9, 0.1f}, {8, 18, 0}};
    for (const auto& p : points) EXPECT_NEAR(lift_at(grid, p.i, p.j), p.lift, 1e-3) << p.i << ", " << p.j;
    // A range of cones is still above 1 at the same kind of edge.
    EXPECT_EQ(lift_at(with_field(5, {0, 0, 3, 3}, BOULDER_KW), 0, 6), 0) << "and end at the area's edge";
}

TEST(Landforms, VolcanoesHoldLavaWhereARingSurroundsIt) {
    const struct {
        const char* what;
        AreaGrid grid;
        glm::vec2 origin;
        // How many cells the lava covers. With no closed ring there is still a crater, but it has
        // no floor, and floor_y equals rim_y.
        std::size_t floor;
        float floor_y, rim_y, radius, extent;
    } cases[] = {
        {"a wide one", with_field(9, {2, 2, 5, 5}, VOLCANO_KW), {4, 4}, 1, 1.8f, 2.3f, 1, 1},
        {"a long one", with_field(7, {1, 1, 3, 5}, VOLCANO_KW), {2, 3}, 3, 0.7f, 1.2f, 2, 3},
        {"a lone peak", with_field(5, {2, 2, 1, 1}, VOLCANO_KW), {2, 2}, 0, 1.2f, 1.2f, 0, 0},
        {"one among cones",
         [] {
             AreaGrid range = with_field(9, {1, 1, 7, 7}, CONE_KW);
             // The volcano breaks the rings of the cones, so those next to it fall to stack 0. The
             // rim is then 1.2 and the floor 0.5 below it.
             range.set_ground({4, 4}, VOLCANO_KW);
             return range;
         }(),
         {4, 4},
         1,
         0.7f,
         1.2f,
         1,
         1},
        {"one at the area's edge",
         [] {
             AreaGrid range = with_field(5, {1, 0, 3, 3}, CONE_KW);
             // Beyond the area's edge there is no cell to close the ring, so this one holds no
             // lava.
             range.set_ground({2, 0}, VOLCANO_KW);
             return range;
         }(),
         {2, 0},
         0,
         1.2f,
         1.2f,
         0,
         0},
    };
    for (const auto& c : cases) {
        const auto craters = GroundMesh::volcano_craters(c.grid, GroundMesh::landform_parts(c.grid));
        ASSERT_EQ(craters.size(), 1u) << c.what;
        EXPECT_EQ(craters[0].origin, c.origin) << c.what;
        EXPECT_EQ(craters[0].floor.size(), c.floor) << c.what;
        EXPECT_NEAR(craters[0].floor_y, c.floor_y, 1e-5) << c.what;
        EXPECT_NEAR(craters[0].rim_y, c.rim_y, 1e-5) << c.what;
        EXPECT_EQ(craters[0].radius, c.radius) << c.what;
        EXPECT_EQ(craters[0].extent, c.extent) << c.what;
    }
    const AreaGrid cones = with_field(7, {1, 1, 5, 5}, CONE_KW);
    EXPECT_TRUE(GroundMesh::volcano_craters(cones, GroundMesh::landform_parts(cones)).empty());
}

TEST(Landforms, TheDrawnFloorDipsIntoACrater) {
    const AreaGrid grid = with_field(9, {2, 2, 5, 5}, VOLCANO_KW);
    const LandformParts parts = GroundMesh::landform_parts(grid);
    const struct {
        // Halfway from the floor at 1.8 to the rim at 2.3 the ground is at 2.05. Outside the area
        // the height is 0.
        float x, z, height;
    } points[] = {{4, 4, 1.8f}, {3, 4, 2.3f}, {3.5f, 4, 2.05f}, {0, 0, 0}, {-3, 12, 0}};
    for (const auto& p : points) EXPECT_NEAR(GroundMesh::surface_at(grid, parts, p.x, p.z), p.height, 1e-5) << p.x;

    const auto reach = [](const AreaGrid& on, const glm::vec2& dir) {
        const LandformParts landforms = GroundMesh::landform_parts(on);
        // Takes the first crater, so the grid must have one.
        const Crater crater = GroundMesh::volcano_craters(on, landforms)[0];
        return GroundMesh::lake_edge(on, landforms, CellSet(crater.cells.begin(), crater.cells.end()), crater.origin,
                                     dir, crater.floor_y + 0.7f * Units::CRATER_DIP, 0.05f, 6);
    };
    EXPECT_NEAR(reach(grid, {1, 0}), 0.65, 1e-4);
    const AreaGrid longer = with_field(7, {1, 1, 3, 5}, VOLCANO_KW);
    // The reach is measured from the origin. The floor of this field goes one cell further along
    // z, which makes 1.65 there, and still 0.65 along x.
    EXPECT_NEAR(reach(longer, {0, 1}), 1.65, 1e-4);
    EXPECT_NEAR(reach(longer, {1, 0}), 0.65, 1e-4);
}

TEST(Landforms, MountainsAreListedByTheirShape) {
    const AreaGrid grid = grid_of({"....g", ".^^^.", ".^V^.", ".^^^.", "B...l"});
    const auto instances = GroundMesh::mountain_instances(grid);
    EXPECT_EQ(instances.size(), 10u);
    EXPECT_EQ(instances[0].shape, "cone");
    EXPECT_EQ(instances[0].surface, 0);
    // The V in the middle is other ground to the cones around it; if it counted as one of them, it
    // would have stack 1.
    EXPECT_TRUE(std::all_of(instances.begin(), instances.end(), [](const auto& one) { return one.stack == 0; }));
    // Index 4 is the last cell of the first row, the one marked g.
    EXPECT_EQ(GroundMesh::landform_parts(grid).lifts[4], 0) << "one without a shape lifts nothing";
}
