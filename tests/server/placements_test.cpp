// What an area's designers have placed.
#include <gmock/gmock.h>

#include "core/json.h"
#include "server/realm/world_state.h"
#include "server/test_area.h"

namespace {

constexpr const char* PLACED = R"([
    {"kind": "object", "objectKind": "player-home", "x": 1, "y": 1},
    {"kind": "object", "objectKind": "large-tree", "x": 2, "y": 2},
    {"kind": "element", "x": 3, "y": 3, "kw": 3},
    {"kind": "object", "objectKind": "grove-tree", "x": 5, "y": 5},
    {"kind": "object", "objectKind": "signpost", "x": 90, "y": 5},
    {"kind": "object", "objectKind": "signpost", "x": 8, "y": 5, "facing": "east", "title": "Tev"}])";

TEST(Placements, StandAnewButKeepTheirWounds) {
    Value saved = Value::object({{"placements", *Json::read(PLACED)}});
    TestArea first(saved);
    ASSERT_TRUE(first.area.find("obj-2"));
    EXPECT_EQ(first.area.entities.size(), 3U);
    EXPECT_FALSE(first.area.grid.is_walkable({2, 2}));
    EXPECT_EQ(first.area.find("obj-3")->says_title, "Tev");
    first.area.find("obj-2")->hp = 41;
    first.area.find("obj-1")->grid_position = {9, 9};

    Value slept = *Json::read(WorldState::save(first.area));
    slept.set("placements", saved["placements"]);
    TestArea second(slept);
    EXPECT_EQ(second.area.entities.size(), 3U);
    EXPECT_EQ(second.area.find("obj-2")->hp, 41);
    EXPECT_EQ(second.area.find("obj-1")->grid_position, Cell(2, 2));
}

}  // namespace
