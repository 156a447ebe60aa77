#include "client/ground/lattice.h"

#include <gmock/gmock.h>

#include <set>

#include "client/ground/ground_heights.h"
#include "client/ground/packed_cells.h"
#include "client/ground/rim.h"
#include "core/random.h"
#include "rules/grids.h"

using testing::ElementsAre;
using testing::FloatEq;
using testing::FloatNear;

namespace {

float height(const AreaGrid& grid, int i, int j) { return GroundMesh::vertex_height(grid, i, j); }

FloorArrays floor_of(const AreaGrid& grid, bool full = true) {
    return GroundMesh::build(grid, GroundMesh::landform_parts(grid), GroundMesh::whole(grid), full);
}

std::vector<float> row_of(const AreaGrid& grid, int j, int from, int to) {
    std::vector<float> heights;
    for (int i = from; i <= to; ++i) heights.push_back(height(grid, i, j));
    return heights;
}

// Each triangle as the three places of its corners.
using Triangle = std::array<std::array<float, 3>, 3>;
std::multiset<Triangle> triangles_of(const std::vector<glm::vec3>& vertices,
                                     const std::vector<std::uint32_t>& indices) {
    std::multiset<Triangle> all;
    for (std::size_t i = 0; i < indices.size(); i += 3) {
        Triangle triangle;
        for (std::size_t k = 0; k < 3; ++k) {
            const glm::vec3& at = vertices[indices[i + k]];
            triangle[k] = {at.x, at.y, at.z};
        }
        all.insert(triangle);
    }
    return all;
}

const AreaGrid& hills() {
    static const AreaGrid grid = grid_of({
        "..~~......",
        ".w~~.^^^..",
        ".ww..^^^.o",
        "..-\\.^^^..",
        ".s--...+/.",
        ".s.BB.++..",
        "o..BB..lVV",
        "...BB..lVV",
        "mm.....lVV",
    });
    return grid;
}

}  // namespace

TEST(GroundMesh, LatticeLinesStandAroundTheCells) {
    std::vector<float> lines;
    for (const int i : {0, 1, 2, 3, 4, 20, 21}) lines.push_back(GroundMesh::lattice_coord(i, 5));
    EXPECT_THAT(lines, ElementsAre(-0.5f, -0.25f, 0.0f, 0.25f, 0.5f, 4.5f, 4.5f));
}

TEST(GroundMesh, TheHigherCellWinsWhereCellsMeet) {
    const struct {
        const char* what;
        AreaGrid grid;
        int j, from;
        std::vector<float> heights;
    } cases[] = {
        {"banks beside water", grid_of({"...", ".w.", "..."}), 5, 3, {0, 0, -.25f, -.25f, -.25f, 0, 0}},
        {"a shore of water", grid_of({"...", ".w.", "..."}), 4, 3, {0, 0, 0, 0, 0, 0, 0}},
        {"sand lies lower", grid_of({"...", ".s.", "..."}), 6, 4, {0, -.125f, -.125f, -.125f, 0}},
        {"a river is flat along its way", grid_of({"...", "www", "..."}), 5, 0, {-.25f, -.25f, -.25f, -.25f, -.25f}},
        {"a lake has no banks inside", grid_of({"...", "www", "www"}), 8, 3, {-.25f, -.25f, -.25f}},
        {"a step falls within the lower cell", grid_of({"...", ".+.", "..."}), 5, 2, {0, 0, 1, 1, 1, 1, 1, 0, 0}},
        {"a ramp climbs in quarters", grid_of({"...", "/+.", "..."}), 5, 0, {0, .25f, .5f, .75f, 1, 1}},
        {"water runs to a hole's edge", grid_of({"...", "wo.", "..."}), 5, 2, {-.25f, -.25f, -.25f, 0, 0}},
        {"nothing touches a hole's inside", grid_of({"+++", "+o+", "+++"}), 5, 4, {1, 0, 0, 0, 1}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(row_of(c.grid, c.j, c.from, c.from + static_cast<int>(c.heights.size()) - 1), c.heights) << c.what;
}

TEST(GroundMesh, RampsTurnCornersWithoutPitsOrCliffs) {
    const AreaGrid grid = grid_of({".....", ".\\\\\\.", ".\\-\\.", ".\\\\\\.", "....."});
    for (const Cell corner : {Cell{1, 1}, {3, 1}, {1, 3}, {3, 3}}) {
        EXPECT_NE(GroundMesh::corner_dir(grid, corner, grid.ramp_dir_at(corner)), AreaGrid::RAMP_NONE) << corner;
        EXPECT_EQ(GroundMesh::surface_height(grid, corner), -0.5f) << corner;
    }
    EXPECT_EQ(GroundMesh::corner_dir(grid, {2, 1}, grid.ramp_dir_at({2, 1})), AreaGrid::RAMP_NONE);
    for (int y = 1; y <= 3; ++y)
        for (int x = 1; x < 3; ++x)
            for (const float at : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
                EXPECT_EQ(GroundMesh::cell_height_at(grid, {x, y}, 1, at),
                          GroundMesh::cell_height_at(grid, {x + 1, y}, 0, at));
                EXPECT_EQ(GroundMesh::cell_height_at(grid, {y, x}, at, 1),
                          GroundMesh::cell_height_at(grid, {y, x + 1}, at, 0));
            }
}

TEST(GroundMesh, OnlyShapedCellsTakeTheWholeLattice) {
    const AreaGrid plain(5, 5);
    EXPECT_EQ(floor_of(plain).indices.size(), (9 * 2 + 12 * 7 + 4 * 10) * 3u) << "whole edges along the rim";

    const FloorArrays lake = floor_of(grid_of({".....", ".....", "wwwww", "wwwww", "....."}));
    EXPECT_EQ(lake.vertices.size(), 441u);
    EXPECT_EQ(lake.colours.size(), 441u);
    EXPECT_EQ(lake.uvs.size(), 441u);
    EXPECT_EQ(lake.indices.size(), (10 * 32 + 6 * 7 + 4 * 10 + 3 * 10 + 2 * 13) * 3u);

    EXPECT_EQ(floor_of(grid_of({"...", ".o.", "..."})).indices.size(), 8 * 10 * 3u);
}

TEST(GroundMesh, ColoursMixWhereCellsMeet) {
    const AreaGrid grid = grid_of({".wo"});
    const Colour grass = GroundMesh::cell_colour(grid, {0, 0}), water = GroundMesh::cell_colour(grid, {1, 0});
    EXPECT_EQ(grass, hex("#6aa84f"));
    EXPECT_EQ(GroundMesh::vertex_colour(grid, 6, 1), water);
    EXPECT_EQ(GroundMesh::vertex_colour(grid, 8, 1), water) << "a hole gives none";
    EXPECT_THAT(GroundMesh::vertex_colour(grid, 4, 1).r, FloatEq((grass.r + water.r) / 2));
    EXPECT_EQ(GroundMesh::cell_colour(grid, {2, 0}).a, 0);
}

TEST(GroundMesh, AFullPieceKnowsTheCellsAroundIt) {
    const AreaGrid grid(12, 12);
    const FloorArrays full = GroundMesh::build(grid, GroundMesh::landform_parts(grid), {4, 4, 4, 4}, true);
    EXPECT_EQ(full.columns, 25);
    EXPECT_EQ(full.rows, 25);
    EXPECT_EQ(full.origin, glm::ivec2(12, 12));
    EXPECT_EQ(full.core_indices, 96u);
    EXPECT_EQ(full.indices.size(), 216u);

    const FloorArrays lean = GroundMesh::build(grid, GroundMesh::landform_parts(grid), {4, 4, 4, 4}, false);
    EXPECT_EQ(lean.vertices.size(), 17 * 17u);
    EXPECT_EQ(lean.indices.size(), 96u);
    EXPECT_TRUE(lean.colours.empty());
}

TEST(GroundMesh, PiecesMakeTheWholeFloor) {
    const AreaGrid& grid = hills();
    const Landforms landforms = GroundMesh::landform_parts(grid);
    const FloorArrays all = floor_of(grid);
    std::multiset<Triangle> pieces;
    for (int y = 0; y < grid.height; y += 2)
        for (int x = 0; x < grid.width; x += 3) {
            const FloorArrays piece = GroundMesh::build(grid, landforms, {x, y, 3, 2}, false);
            pieces.merge(triangles_of(piece.vertices, piece.indices));
        }
    EXPECT_EQ(pieces, triangles_of(all.vertices, all.indices));
}

TEST(GroundMesh, PatchedHeightsAreThoseOfAFreshFloor) {
    AreaGrid grid = hills();
    const CellRect span{2, 2, 6, 6};
    FloorArrays floor = GroundMesh::build(grid, GroundMesh::landform_parts(grid), span, false);
    grid.set_ground({3, 3}, 26);
    const Landforms landforms = GroundMesh::landform_parts(grid);
    std::vector<Cell> around;
    for (int y = 1; y <= 5; ++y)
        for (int x = 1; x <= 5; ++x) around.emplace_back(x, y);
    EXPECT_EQ(GroundMesh::patch_heights(grid, landforms, floor.vertices, span, around), 17 * 17);
    EXPECT_EQ(floor.vertices, GroundMesh::build(grid, landforms, span, false).vertices);
}

TEST(GroundSurface, WhereBodiesStandAndThingsLie) {
    const AreaGrid grid = grid_of({".w~smo+/-", "^^^^^^^^^"});
    const struct {
        int x;
        const char* what;
        float surface, standing;
    } cases[] = {
        {0, "grass", 0, 0},          {1, "shallows", -.25f, -.5f}, {2, "deep water", -.25f, -.5f},
        {3, "sand", -.125f, -.125f}, {4, "mud", -.25f, -1.5f},     {5, "a hole", 0, 0},
        {6, "high ground", 1, 1},    {7, "a ramp", .5f, .5f},      {8, "low ground", -1, -1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(GroundMesh::surface_height(grid, {c.x, 0}), c.surface) << c.what;
        EXPECT_EQ(GroundMesh::standing_height(grid, {c.x, 0}), c.standing) << c.what;
    }
}

TEST(GroundSurface, TheRimFacesHolesAndTheWorldsEdge) {
    const struct {
        AreaGrid grid;
        std::size_t sides;
    } cases[] = {
        {AreaGrid(5, 4), 18},
        {AreaGrid(1, 3), 8},
        {AreaGrid(1, 1), 4},
        {grid_of({"...", ".o.", "..."}), 16},
        {grid_of({"o..", "...", "..."}), 12},
        {grid_of({"oo"}), 0},
    };
    for (const auto& c : cases) {
        const auto sides = GroundMesh::rim_sides(c.grid, GroundMesh::landform_parts(c.grid), GroundMesh::whole(c.grid));
        EXPECT_EQ(sides.size(), c.sides);
        for (const RimSide& side : sides) {
            EXPECT_TRUE(c.grid.has_ground(side.cell));
            EXPECT_FALSE(c.grid.has_ground(side.cell + side.normal));
            // The outside is on the right of whoever walks along the top.
            const glm::vec3 along = side.top[4] - side.top[0];
            EXPECT_EQ(glm::vec2(-along.z, along.x), glm::vec2(side.normal.dx, side.normal.dy));
        }
    }
}

TEST(GroundSurface, RimsHangFromTheFloorsOwnPoints) {
    const AreaGrid grid = grid_of({"..~..", "w....", ".....", "....."});
    const auto sides = GroundMesh::rim_sides(grid, GroundMesh::landform_parts(grid), {2, 0, 1, 1});
    ASSERT_EQ(sides.size(), 1u);
    EXPECT_TRUE(sides[0].liquid);
    EXPECT_THAT(sides[0].top, ElementsAre(glm::vec3(2.5, 0, -.5), glm::vec3(2.25, -.25, -.5), glm::vec3(2, -.25, -.5),
                                          glm::vec3(1.75, -.25, -.5), glm::vec3(1.5, 0, -.5)));
}

TEST(GroundSurface, CellsArePackedForTheShaders) {
    const AreaGrid grid = grid_of({".Vl+/o"});
    EXPECT_THAT(GroundMesh::pack_cells(grid), ElementsAre(7, 7, 0, 1,  //
                                                          6, 2, 2, 1,  //
                                                          2, 2, 1, 1,  //
                                                          0, 6, 0, 2,  //
                                                          0, 4, 4, 1,  //
                                                          7, 7, 8, 255));
    std::vector<std::uint8_t> bytes(24, 9);
    GroundMesh::pack_cell_into(bytes, grid, {6, 0});
    EXPECT_EQ(bytes, std::vector<std::uint8_t>(24, 9));
}

// It is drawn where a mixture of these values is 179.
TEST(GroundSurface, ShoresRunThroughLiquidAlone) {
    constexpr int SIDE = 24, SHORE = 179;
    Random chance(7);
    for (int round = 0; round < 20; ++round) {
        AreaGrid grid(SIDE, SIDE);
        for (int i = 0; i < 20; ++i) {
            const Cell from(static_cast<int>(chance.whole(0, SIDE - 1)), static_cast<int>(chance.whole(0, SIDE - 1)));
            const auto size = static_cast<int>(chance.whole(1, 6));
            for (int at = 0; at < size * size; ++at)
                grid.set_ground({from.x + at % size, from.y + at / size}, i % 3 == 2 ? 2 : 19);
        }
        const GroundMesh::PackedArea packed = GroundMesh::pack(grid);
        const auto wet = [&](int x, int y) { return int{packed.liquids[grid.index_of({x, y}) * 4 + 3]}; };
        for (int y = 0; y + 1 < SIDE; ++y)
            for (int x = 0; x + 1 < SIDE; ++x) {
                EXPECT_EQ(wet(x, y) > SHORE, grid.is_liquid({x, y})) << "the middle of " << x << ' ' << y;
                if (grid.is_liquid({x, y}) != grid.is_liquid({x + 1, y}))
                    EXPECT_LE(wet(x, y) + wet(x + 1, y), 2 * SHORE) << "east of " << x << ' ' << y;
                if (grid.is_liquid({x, y}) != grid.is_liquid({x, y + 1}))
                    EXPECT_LE(wet(x, y) + wet(x, y + 1), 2 * SHORE) << "south of " << x << ' ' << y;
            }
    }
}
