// Marks for a spell's place, and where a thing of the water may go.
#include "client/control/place_marks.h"

#include <gmock/gmock.h>

#include "client/control/go_marks.h"
#include "client/control/water_spot_rules.h"
#include "rules/world/ground_types.h"
#include "scene/scene.h"

namespace {

// Each character becomes one cell, x along the row and y down the rows: D gives ground 19, S the
// shallow kind found below, and whatever else ground 2. The width comes from the first row, so
// there has to be one, and no later row may be shorter.
AreaGrid ground_of(const std::vector<std::string>& rows) {
    AreaGrid grid = AreaGrid::build_for_area(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 1);
    const auto shallow = [](int kw) { return GroundTypes::lower_of(kw) == Trigram::WATER; };
    // Counts up from 1 to the first kind whose lower trigram is water, so the tests name no number
    // for it.
    int shallows = 1;
    while (!shallow(shallows)) ++shallows;
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) {
            const char mark = rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)];
            grid.set_ground({x, y}, mark == 'D' ? 19 : mark == 'S' ? shallows : 2);
        }
    return grid;
}

TEST(PlaceMarks, LieOnTheCellsThatASpellWillChange) {
    const auto grid = std::make_shared<AreaGrid>(ground_of(std::vector<std::string>(7, ".......")));
    const std::vector<Cell> plus = {{3, 3}, {2, 3}, {4, 3}, {3, 2}, {3, 4}};
    EXPECT_EQ(PlaceMarks::patch_mesh(*grid, plus, {{5, 5}})->surfaces().at(0).positions.size(), 198u);

    PlaceMarks marks(grid);
    // One digit for each child in the order they were made, so "10" means that the first is seen
    // and the second is not.
    const auto shown = [&] {
        std::string all;
        for (const auto& child : marks.children()) all += child->visible() ? '1' : '0';
        return all;
    };
    EXPECT_EQ(shown(), "00");
    marks.show_place_marker({2, 2});
    EXPECT_EQ(shown(), "10");
    // The first list may be empty: one cell in the second is enough to show the patch, and the
    // marker gives way to it.
    marks.show_place_patch({}, {{5, 5}});
    EXPECT_EQ(shown(), "01");
    marks.show_place_marker({2, 2});
    EXPECT_EQ(shown(), "10");
    marks.show_place_patch({});
    EXPECT_EQ(shown(), "00");
}

TEST(GoMarks, RefuseACellForAMoment) {
    Scene scene;
    auto& marks = scene.root().make<GoMarks>(std::make_shared<AreaGrid>(ground_of({"...", "..."})));
    const Node& cross = *marks.children().back();
    marks.refuse({1, 1});
    scene.frame(0.6);
    EXPECT_TRUE(cross.visible());
    marks.refuse({2, 1});
    scene.frame(0.6);
    EXPECT_TRUE(cross.visible()) << "another refusal begins anew";
    // Brings the time since the second refusal to 0.9 seconds. The cross was still there after
    // 0.6, so it goes somewhere between the two.
    for (int i = 0; i < 3; ++i) scene.frame(0.1);
    EXPECT_FALSE(cross.visible());
}

TEST(WaterSpotRules, AskForAShore) {
    // Cell {3, 1} touches the dry column at x = 4, while the eight cells around {1, 1} are deep
    // water.
    const AreaGrid lake = ground_of({"DDDD.", "DDDD.", "DDDD."});
    EXPECT_TRUE(WaterSpotRules::has_shore(lake, {3, 1}));
    EXPECT_FALSE(WaterSpotRules::has_shore(lake, {1, 1})) << "nobody could stand beside it";
    EXPECT_EQ(WaterSpotRules::prompt("deep-water", "narwhal"), "Tap the deep water where you want the narwhal");
}

}  // namespace
