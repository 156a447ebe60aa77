/*
 * Checks that ground edited in place ends up the same as ground built anew from the same grid.
 * view_of puts a view into the fixture's scene, apply_ground_changes edits it, and drawn turns the
 * result into a string, so that two views can be compared. Where threads do the drawing, settle
 * runs frames until the view is done. The tests choose between threads and drawing at once through
 * AreaView::threads_override, which all views share. The last test looks at the order and the
 * extent of chunks without a view.
 */
#include "client/ground/area_view.h"

#include <gmock/gmock.h>

#include "client/ground/floor_arrays.h"
#include "client/ground/lying_things.h"
#include "client/ground/packed_cells.h"
#include "core/random.h"
#include "rules/grids.h"
#include "scene/scene.h"

namespace {

constexpr int GRASS = 2, HIGH = 26, RAMP = 9, CONE = 52, VOLCANO = 56, BOULDER = 15, DEEP = 19, LAVA = 30, HOLE = 0;

class AreaViewTest : public testing::Test {
protected:
    // The override is static and outlives the fixture, so a value left here would decide how the
    // next test draws.
    void TearDown() override { AreaView::threads_override.reset(); }

    // The view gets a copy of the grid, so a temporary will do, and two views built from one grid
    // can be edited apart. The scene owns the view until free_now.
    AreaView& view_of(const AreaGrid& grid, bool live = true) {
        AreaView& view = scene.root().make<AreaView>();
        view.ground_live = live;
        view.arrival_cell = {grid.width / 2, grid.height / 2};
        view.build(std::make_shared<AreaGrid>(grid));
        return view;
    }
    // The threads need real time and the view needs frames, so each round gives both, and 5000
    // rounds bound the wait. A failed ASSERT leaves only this helper; the test that called it runs
    // on.
    void settle(const AreaView& view) {
        for (int i = 0; i < 5000 && !view.settled(); ++i) {
            scene.frame(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(view.settled());
    }

    Scene scene;
};

// All that is drawn of an area's ground, in a form that can be compared.
std::string drawn(const Node& view) {
    // Sorted by parent and name, so the order of differently named nodes doesn't matter. Nodes
    // that share a key are joined in the order of the walk.
    std::map<std::string, std::string> parts;
    view.walk([&](Node& node) {
        const auto* const visual = dynamic_cast<const Visual*>(&node);
        std::string& part = parts[node.parent()->name() + "/" + node.name()];
        if (visual && visual->mesh()) {
            // Only the surfaces are copied over, so whatever else the mesh holds stays out of the
            // comparison.
            Mesh bare;
            for (const Surface& surface : visual->mesh()->surfaces()) bare.add(surface);
            part += write_mesh(bare);
        }
        return true;
    });
    // Asking with [] also makes an empty entry where there is no such node, so a view without
    // mists equals one whose mists have no mesh.
    std::string all = std::to_string(parts["ground/fall_mists"].size());
    for (const auto& [name, part] : parts) all += name + part;
    const auto& cells = static_cast<const AreaView&>(view).cells()->picture().bytes();
    return all + std::string(cells.begin(), cells.end());
}

// Four numbers for each cell, row by row: 0, x, y and the kind. The rect {21, 20, 1, 1} with DEEP
// gives 0, 21, 20, 19.
std::vector<int> edits(const CellRect& rect, int kw) {
    std::vector<int> flat;
    for (int y = rect.y; y < rect.y + rect.height; ++y)
        for (int x = rect.x; x < rect.x + rect.width; ++x) flat.insert(flat.end(), {0, x, y, kw});
    return flat;
}

}  // namespace

TEST_F(AreaViewTest, AnEditIsDrawnAsIfTheGroundHadAlwaysBeenSo) {
    // Without threads an edit is drawn by the time the call returns, so the views can be compared
    // without settle.
    AreaView::threads_override = false;
    AreaView& view = view_of(AreaGrid(48, 40));
    // Each step edits what the former ones left, so their order matters: the ramp at {22, 23}
    // needs the platform beside it, and the shrinking range also takes away the volcano at {16,
    // 16}. Chunks are 8 cells wide, so the mountain over 15 to 17 crosses the border at 16 both
    // ways.
    const struct {
        const char* what;
        CellRect where;
        int kw;
    } steps[] = {
        {"water", {21, 20, 1, 1}, DEEP},
        {"a platform", {23, 23, 2, 2}, HIGH},
        {"a ramp up to it", {22, 23, 1, 1}, RAMP},
        {"a mountain over a chunk's corner", {15, 15, 3, 3}, CONE},
        {"a wider range", {14, 14, 5, 5}, CONE},
        {"a volcano", {30, 10, 5, 5}, VOLCANO},
        {"lava around it", {29, 9, 7, 1}, LAVA},
        {"a volcano on the range", {16, 16, 1, 1}, VOLCANO},
        {"boulders", {5, 5, 2, 3}, BOULDER},
        {"other boulders beside", {7, 5, 2, 2}, BOULDER},
        {"a hole", {26, 30, 2, 1}, HOLE},
        {"holes on the edge", {0, 10, 1, 3}, HOLE},
        {"a fall", {20, 39, 3, 1}, DEEP},
        {"the range shrinks", {14, 14, 3, 3}, GRASS},
        {"the ramp leads nowhere", {23, 23, 1, 1}, GRASS},
        {"a lake over everything", {12, 12, 14, 14}, DEEP},
    };
    for (const auto& step : steps) {
        // An empty answer would mean that the step changed nothing, and the comparison below would
        // then prove nothing.
        ASSERT_FALSE(view.apply_ground_changes(edits(step.where, step.kw)).empty()) << step.what;
        AreaView& fresh = view_of(*view.grid());
        ASSERT_EQ(drawn(view), drawn(fresh)) << step.what;
        fresh.free_now();
    }
    // This holds only because a new grid is grass all over.
    view.apply_ground_changes(edits({0, 0, 48, 40}, GRASS));
    EXPECT_EQ(drawn(view), drawn(view_of(AreaGrid(48, 40)))) << "and all is undone";
}

TEST_F(AreaViewTest, RandomEditsToo) {
    AreaView::threads_override = false;
    // The seed is fixed, so a round that fails comes again at the same number.
    Random random(5);
    const std::vector<int> kinds = {GRASS, HIGH, RAMP, CONE, VOLCANO, BOULDER, DEEP, LAVA, HOLE, 61, 10, 48};
    AreaView& view = view_of(AreaGrid(20, 20));
    for (int round = 0; round < 150; ++round) {
        const int size = static_cast<int>(random.whole(1, 4));
        // The corner goes no farther than 20 - size, which keeps the rect on the grid: with size 4
        // it is at most 16, and the last cell is 19. The braces also fix the order of the draws, x
        // before y.
        const CellRect where{static_cast<int>(random.whole(0, 20 - size)), static_cast<int>(random.whole(0, 20 - size)),
                             size, size};
        view.apply_ground_changes(edits(where, random.pick(kinds)));
        AreaView& fresh = view_of(*view.grid());
        ASSERT_EQ(drawn(view), drawn(fresh)) << round;
        fresh.free_now();
    }
}

TEST_F(AreaViewTest, ChangesThatComeWhileOneIsDrawnWaitTogether) {
    if (!has_threads()) GTEST_SKIP();
    AreaView::threads_override = true;
    AreaView& view = view_of(AreaGrid(24, 24));
    EXPECT_FALSE(view.settled());
    // No frame runs between the build and these two calls, so both come while the first drawing is
    // still out.
    view.apply_ground_changes({0, 5, 5, CONE, 0, 6, 6, DEEP});
    view.apply_ground_changes({0, 12, 12, HOLE});
    EXPECT_FALSE(view.grid()->is_walkable({5, 5})) << "the grid has them at once";
    settle(view);
    // The view to compare with is drawn at once, so it needs no settle, and the threads' work is
    // measured against work done without them.
    AreaView::threads_override = false;
    EXPECT_EQ(drawn(view), drawn(view_of(*view.grid())));
}

TEST_F(AreaViewTest, WhatChangesNothingIsPassedOver) {
    AreaView::threads_override = false;
    AreaView& view = view_of(AreaGrid(12, 12));
    int redrawn = 0;
    view.ground_redrawn.connect([&](const CellRect&) { ++redrawn; });
    // Five reasons to pass an edit over: the cell is grass already, the first number isn't 0, x =
    // 12 is beyond the last column 11, the kind 65 isn't taken, and the last edit breaks off after
    // two numbers.
    EXPECT_TRUE(view.apply_ground_changes({0, 3, 3, GRASS, 1, 3, 3, CONE, 0, 12, 3, CONE, 0, 3, 3, 65, 0, 3}).empty());
    EXPECT_EQ(redrawn, 0);
    // Both edits of the cell are reported, each with the ground it found, so the second starts
    // from CONE. They are still redrawn only once.
    EXPECT_EQ(view.apply_ground_changes({0, 3, 3, CONE, 0, 3, 3, DEEP}),
              (std::vector<GroundChange>{{3, 3, GRASS, CONE}, {3, 3, CONE, DEEP}}));
    EXPECT_EQ(redrawn, 1);
}

TEST_F(AreaViewTest, TheFloorMayBeAwaitedOrBroughtAlong) {
    if (!has_threads()) GTEST_SKIP();
    AreaView::threads_override = true;
    const auto grid = std::make_shared<AreaGrid>(grid_of({"..w", ".^.", "o.."}));
    const auto floor = GroundMesh::mesh_from_arrays(GroundMesh::floor_work(*grid).arrays);
    int built = 0;
    // The signal is connected before begin, so one sent during begin would be counted too. All
    // views share the one counter, which starts again at 0 with each.
    const auto begin = [&](GroundStart start) -> AreaView& {
        AreaView& view = scene.root().make<AreaView>();
        built = 0;
        view.ground_built.connect([&] { ++built; });
        view.begin(grid, std::move(start));
        return view;
    };

    AreaView& brought = begin({.floor = floor, .threaded = true});
    EXPECT_TRUE(brought.ground_ready());
    EXPECT_EQ(brought.floor_mesh(), floor);
    EXPECT_EQ(brought.cells()->picture().bytes(), GroundMesh::pack_cells(*grid));
    EXPECT_EQ(built, 0) << "it was there at once";

    // A null floor is passed over and the view goes on waiting; the first real mesh is taken, and
    // a later one no longer replaces it. Three calls thus make one signal.
    AreaView& awaiting = begin({.awaiting = true});
    EXPECT_FALSE(awaiting.ground_ready());
    awaiting.adopt_floor(nullptr);
    awaiting.adopt_floor(floor);
    awaiting.adopt_floor(std::make_shared<Mesh>());
    EXPECT_EQ(awaiting.floor_mesh(), floor);
    EXPECT_EQ(built, 1);

    AreaView& threaded = begin({.threaded = true});
    EXPECT_TRUE(threaded.cells()->empty());
    settle(threaded);
    EXPECT_TRUE(threaded.ground_ready());
    EXPECT_EQ(built, 1);
    EXPECT_EQ(threaded.cells()->picture().bytes(), GroundMesh::pack_cells(*grid));

    // The view goes while its floor may still be in the making. The frame afterwards gives a late
    // result the chance to arrive, and the counter would show it.
    AreaView& left = begin({.threaded = true});
    left.free_now();
    scene.frame(0.1);
    EXPECT_EQ(built, 0) << "nothing comes to a view that is gone";
}

TEST_F(AreaViewTest, ARedrawOvertakesWhatIsStillBeingDrawn) {
    AreaView::threads_override = true;
    AreaView& view = view_of(grid_of({"l....", ".....", "..V..", ".....", "....w"}), false);
    // Three cells change in two calls with no frame between: the volcano in the middle goes, lava
    // comes at {4, 4}, and then a volcano at {0, 0}.
    view.apply_ground_changes({0, 2, 2, GRASS, 0, 4, 4, LAVA});
    view.apply_ground_changes({0, 0, 0, VOLCANO});
    settle(view);
    // Counting by name shows leftovers: a node from a drawing that was overtaken would make it
    // two.
    std::map<std::string, int> count;
    for (const auto& child : view.children()) ++count[child->name()];
    EXPECT_EQ(count["rim"], 1);
    EXPECT_EQ(count["lava_root"], 1);
    EXPECT_EQ(count["LavaGlowMark"], 1);
    EXPECT_TRUE(view.crater_pool({0, 0}));
    EXPECT_FALSE(view.crater_pool({2, 2}));
}

TEST_F(AreaViewTest, WhatLiesOnTheGroundMovesAlong) {
    AreaView::threads_override = false;
    const auto grid = std::make_shared<AreaGrid>(12, 12);
    AreaView& view = scene.root().make<AreaView>();
    view.ground_live = true;
    // The things and the view are handed the same shared grid, not a copy each as view_of would
    // give.
    LyingThings& things = view.make<LyingThings>(grid);
    view.build(grid);
    const auto put = [&](const glm::vec3& at) -> Node3D& {
        Node3D& thing = view.make<Node3D>();
        thing.set_position(at);
        return thing;
    };
    // The stone, the scroll and the boat lie within the cells 3 to 4 that are raised below; the
    // far one doesn't and has to stay at 0.
    Node3D &stone = put({3.2f, 0, 3}), &scroll = put({3, 0.02f, 3}), &far = put({9, 0, 9}), &boat = put({4, 0, 4});
    things.lay({3, 3}, stone);
    things.lay({3, 3}, scroll, LyingThings::SCROLL_ABOVE);
    things.lay({9, 9}, far);
    things.let_float({4, 4}, boat, 0.25);
    int rings = 0;
    things.ringing.connect([&](const glm::vec3&, double) { ++rings; });

    view.apply_ground_changes(edits({3, 3, 2, 2}, HIGH));
    EXPECT_EQ(stone.position().y, 1);
    // HIGH ground is 1 up, and the scroll keeps its small distance above it: 0.02 becomes 1.02.
    EXPECT_EQ(scroll.position().y, 1.02f);
    EXPECT_EQ(far.position().y, 0);
    // Two seconds, 40 frames of 0.05, pass before the boat is looked at, and its height is given
    // only roughly, as it moves by itself.
    for (int i = 0; i < 40; ++i) scene.frame(0.05);
    EXPECT_NEAR(boat.position().y, 0.96, 0.03);
    EXPECT_EQ(rings, 2);
}

TEST_F(AreaViewTest, ALakeOfLavaGoesOnWhenTheGroundNearbyChanges) {
    AreaView::threads_override = false;
    AreaGrid grid(20, 20);
    for (const int x : {2, 12})
        for (int at = 0; at < 25; ++at) grid.set_ground({x + at % 5, 4 + at / 5}, VOLCANO);
    AreaView& view = view_of(grid);
    const Node* const lava = view.child("lava_root");
    ASSERT_EQ(lava->children().size(), 3u);  // the lakes, and the smoke of each
    const Node* const smoke = lava->children()[1].get();

    view.apply_ground_changes(edits({12, 4, 5, 5}, GRASS));
    // The pointers are compared, not the looks: the root and the smoke of the lake that stays must
    // be the very same nodes, not new ones that begin again.
    ASSERT_EQ(view.child("lava_root"), lava);
    ASSERT_EQ(lava->children().size(), 2u);
    EXPECT_EQ(lava->children()[1].get(), smoke);
}

TEST(GroundChunks, TheNearestAreDrawnFirst) {
    // 48 cells make 6 chunks a side, 36 in all. The cell {24, 24} lies in chunk {3, 3}, which
    // comes first, then the ring of eight around it row by row; {2, 2} comes before the nearer {3,
    // 2}, so a ring counts as one distance.
    const auto keys = ChunkWork::chunks_by_distance(48, 48, {24, 24});
    EXPECT_EQ(keys.size(), 36u);
    EXPECT_THAT(std::vector(keys.begin(), keys.begin() + 9),
                testing::ElementsAre(Cell{3, 3}, Cell{2, 2}, Cell{3, 2}, Cell{4, 2}, Cell{2, 3}, Cell{4, 3}, Cell{2, 4},
                                     Cell{3, 4}, Cell{4, 4}));
    // A cell outside the area counts from the nearest chunk at its edge, here the last column and
    // the first row.
    EXPECT_EQ(ChunkWork::chunks_by_distance(48, 48, {100, -5})[0], Cell(5, 0));
    // Sizes are rounded up to whole chunks, 7 by 3 here, and the last ones are cut off at the
    // edge: chunk {6, 2} begins at {48, 16} and has only 2 by 4 cells left.
    EXPECT_EQ(ChunkWork::chunk_rects(50, 20).size(), 21u);
    EXPECT_EQ(ChunkWork::chunk_rect({6, 2}, 50, 20), (CellRect{48, 16, 2, 4}));
}
