#include <gmock/gmock.h>

#include "client/ground/lava.h"
#include "client/ground/rim.h"
#include "rules/grids.h"

using testing::ElementsAre;

namespace {

RimArrays rim_of(const AreaGrid& grid, float depth = GroundRim::SKIRT_DEPTH) {
    return GroundRim::rim_arrays(grid, GroundMesh::landform_parts(grid), GroundMesh::whole(grid), depth);
}

AreaGrid ringed_with_water(int size) {
    AreaGrid grid(size, size);
    for (int i = 0; i < size; ++i)
        for (const Cell cell : {Cell{i, 0}, {i, size - 1}, {0, i}, {size - 1, i}}) grid.set_ground(cell, 7);
    return grid;
}

}  // namespace

TEST(GroundRim, RockHangsFromTheEdgeAndLiquidPoursOverIt) {
    const RimArrays rim = rim_of(grid_of({"..~..", "w....", ".....", "....."}));
    EXPECT_EQ(rim.rock.positions.size() + rim.falls.positions.size(), 432u);
    ASSERT_EQ(rim.falls.positions.size(), 48u);
    float lowest = 0;
    for (std::size_t i = 0; i < 48; i += 6) {
        EXPECT_EQ(rim.falls.positions[i].y - rim.falls.positions[i + 2].y, 4);
        EXPECT_EQ(rim.falls.positions[i + 1].y - rim.falls.positions[i + 4].y, 4);
        lowest = std::min(lowest, rim.falls.positions[i + 2].y);
    }
    EXPECT_EQ(lowest, -4.25f);
    EXPECT_TRUE(rim.rock.sound());

    EXPECT_EQ(rim_of(grid_of({"...", "wow", "..."})).falls.positions.size(), 4 * 24u) << "into a hole too";
    EXPECT_TRUE(rim_of(AreaGrid(3, 3)).falls.positions.empty());
}

TEST(GroundRim, WallsFaceOutward) {
    const Surface& rock = rim_of(AreaGrid(2, 2)).rock;
    for (std::size_t i = 0; i < rock.positions.size(); i += 3) {
        const glm::vec3 front =
            glm::cross(rock.positions[i + 2] - rock.positions[i], rock.positions[i + 1] - rock.positions[i]);
        EXPECT_GT(glm::dot(front, rock.normals[i]), 0);
    }
}

TEST(GroundRim, MistRisesBelowTheLongestFalls) {
    const struct {
        const char* what;
        AreaGrid grid;
        std::vector<bool> lava;
    } cases[] = {
        {"dry", AreaGrid(3, 3), {}},
        {"a run of three, and lava alone", grid_of({".www..", ".....l", "......", "......"}), {false, true}},
        {"never more than three", ringed_with_water(8), {false, false, false}},
        {"liquids side by side are one", grid_of({".wlw.", ".....", "....."}), {true}},
        {"mud parts them, and has none", grid_of({".wmw.", ".....", "....."}), {false, false}},
    };
    for (const auto& c : cases) {
        std::vector<bool> lava;
        for (const MistSpot& mist : rim_of(c.grid).mists) lava.push_back(mist.lava);
        EXPECT_EQ(lava, c.lava) << c.what;
    }
    const glm::vec3 at = rim_of(cases[1].grid).mists[0].at;
    EXPECT_THAT(
        (std::vector<float>{at.x, at.y, at.z}),
        ElementsAre(testing::FloatNear(2, 1e-4f), testing::FloatNear(-2.89f, 1e-4f), testing::FloatNear(-.5f, 1e-4f)));

    AreaGrid later = grid_of({"w..", "...", "..."});
    const std::vector<RimSide> sides = rim_of(later).sides;
    later.set_ground({0, 0}, 0);
    EXPECT_TRUE(GroundRim::fall_mists(sides, later, 4).empty()) << "a hole has none";
}

TEST(GroundRim, RoomsHangLessDeep) {
    EXPECT_EQ(GroundRim::rim_depth_for(""), 4);
    EXPECT_EQ(GroundRim::rim_depth_for("chest"), 4);
    EXPECT_EQ(GroundRim::rim_depth_for("player-home"), 2);
}

TEST(GroundRim, IslandsHaveNothingButRock) {
    const AreaGrid grid = grid_of({"o.w.o", ".....", "..o..", ".....", "o...o"});
    const auto mesh = GroundRim::island_rim(grid);
    ASSERT_EQ(mesh->surfaces().size(), 2u);
    EXPECT_EQ(mesh->surfaces()[0].material, mesh->surfaces()[1].material);

    const auto skirt = GroundRim::ground_skirt(10, 8);
    const Box box = skirt->bounds().moved(skirt->transform());
    EXPECT_THAT(box.low.y, testing::FloatEq(-4.35f));
    EXPECT_THAT(box.high.y, testing::FloatEq(-0.35f));
    EXPECT_EQ(glm::vec2(box.low.x, box.high.z), glm::vec2(-.5f, 7.5f));
}

TEST(Lava, StandsInCratersAndOnPeaks) {
    const auto work_of = [](const AreaGrid& grid) { return Lava::lava_work(grid, GroundMesh::landform_parts(grid)); };
    const LavaWork wide = work_of(grid_of({".........", ".........", "..VVVVV..", "..VVVVV..", "..VVVVV..", "..VVVVV..",
                                           "..VVVVV..", ".........", "........."}));
    ASSERT_EQ(wide.lakes.size(), 1u);
    EXPECT_NEAR(wide.lakes[0].fill, 0.35, 1e-5);
    EXPECT_NEAR(wide.lakes[0].pool.y, 2.18, 1e-5);
    // The lake's outermost points, ray by ray.
    for (std::size_t ray = 0; ray < 40; ++ray) {
        const float reach = glm::distance(wide.lava.positions[ray * 9 + 8], wide.lakes[0].pool);
        EXPECT_NEAR(reach, ray % 10 == 0 ? 0.66 : 0.6, 1e-4) << ray;
    }
    EXPECT_GT(wide.lava.positions.size(), 360u) << "and streaks run down its flanks";

    const LavaWork peak = work_of(grid_of({"...", ".V.", "..."}));
    ASSERT_EQ(peak.lakes.size(), 1u);
    EXPECT_EQ(peak.lakes[0].fill, 0);
    EXPECT_NEAR(peak.lakes[0].pool.y, 1.23, 1e-5);
    EXPECT_NEAR(glm::distance(peak.lava.positions[8], peak.lakes[0].pool), 0.24, 1e-4);

    EXPECT_TRUE(work_of(grid_of({"^^^", "^^^", "^^^"})).lakes.empty());
}

TEST(Lava, GlowsWhereItLies) {
    const AreaGrid grid = grid_of({"......", ".ll...", "......", "......", "......"});
    std::vector<std::uint8_t> liquids;
    const auto marks =
        Lava::lava_mark_triangles(grid, GroundMesh::landform_parts(grid), GroundMesh::whole(grid), liquids);
    ASSERT_EQ(marks.size() % 3, 0u);
    Box box;
    for (const glm::vec3& at : marks) box.add(at);
    // Its banks, which the shader paints within its cells, are dark at night.
    EXPECT_LT(glm::distance(box.low, {.71f, -.25f, .70f}), 0.01f);
    EXPECT_LT(glm::distance(glm::vec2(box.high.x, box.high.z), {2.29f, 1.30f}), 0.01f);
}
