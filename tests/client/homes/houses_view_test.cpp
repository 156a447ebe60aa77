// Houses as players see them: who is at home, which one was tapped, and what the area tells of them.
#include "client/homes/houses_view.h"

#include <gmock/gmock.h>

#include "client/area/houses.h"
#include "client/area/visitor.h"
#include "client/homes/house_shape.h"
#include "text/world_text.h"

namespace {

// The owner is given as JSON and has to be readable, since the result is used unchecked. "null"
// makes a house that nobody owns.
House house(int x, int y, const char* owner = "null") { return {{x, y}, *Json::read(owner)}; }
constexpr const char* HERE = R"({"entityId": "ann", "name": "Ann", "seed": "a", "online": true})";
// Has no "online" at all, which counts as being away.
constexpr const char* AWAY = R"({"entityId": "ben", "name": "Ben", "seed": "b"})";

// Four houses in row 4: an empty one at x = 1, Ann's at 5 with her at home, and Ben's at 9 and 13
// with nobody in.
struct Street {
    HousesView view{std::make_shared<AreaGrid>(20, 12), {}};

    Street() {
        HouseRules::Houses houses;
        for (const House& one : {house(1, 4), house(5, 4, HERE), house(9, 4, AWAY), house(13, 4, AWAY)})
            houses.set(one.at, one);
        view.setup(houses);
    }
    // Counts the view's direct children by name, one for each owned house whose owner is away.
    std::size_t asleep() const {
        const auto& all = view.children();
        return static_cast<std::size_t>(
            std::count_if(all.begin(), all.end(), [](const auto& node) { return node->name() == "offline"; }));
    }
    // Sends a ray straight down from height 10. An x of 6 falls on the house that begins at 5, and
    // an x of 10 on the one at 9. Houses without anybody at home are not hit and give an empty
    // name.
    std::string tapped(float x) const {
        const House* const hit = view.online_house_hit({{x, 10, 4.6f}, {0, -1, 0}});
        return hit ? text_of(hit->owner, "name") : "";
    }
    bool is_outlined() const { return view.find("outline") != nullptr; }
};

TEST(HousesView, FollowsWhoComesHome) {
    Street street;
    EXPECT_EQ(street.asleep(), 2u);
    EXPECT_TRUE(street.view.child("Sites"));
    EXPECT_EQ(street.tapped(6), "Ann");
    EXPECT_EQ(street.tapped(10), "");
    EXPECT_EQ(street.view.first<WorldText>()->text(), "Ann's home");

    street.view.outline_at({5, 4});
    EXPECT_TRUE(street.is_outlined());
    street.view.outline_at({9, 4});
    EXPECT_FALSE(street.is_outlined()) << "nobody is there";

    street.view.outline_at({5, 4});
    // Ann and Ben change places in one go. The house at 13 isn't among the rows and stays as it
    // was, so two are still asleep.
    street.view.apply_rows({house(9, 4, HERE), house(5, 4, AWAY)});
    EXPECT_EQ(street.asleep(), 2u);
    EXPECT_EQ(street.tapped(6), "");
    EXPECT_EQ(street.tapped(10), "Ann");
    EXPECT_FALSE(street.is_outlined()) << "its lights went out";

    street.view.outline_at({9, 4});
    // The row is the same as before, but the house is made again, and its outline has to come back
    // with it.
    street.view.apply_rows({house(9, 4, HERE)});
    EXPECT_TRUE(street.is_outlined()) << "it was built anew";
    // An area of one cell, the house's corner, is enough to seat it anew.
    street.view.reseat({9, 4, 1, 1});
    EXPECT_TRUE(street.is_outlined()) << "the ground moved below it";
    // Houses without an owner are neither awake nor asleep, and with no lit window left the halos
    // go too.
    street.view.apply_rows({house(9, 4), house(5, 4), house(13, 4)});
    EXPECT_EQ(street.asleep(), 0u);
    EXPECT_FALSE(street.view.find("WindowHalos"));
}

TEST(HousesView, ShinesWhenTheHourIsDark) {
    const Street street;
    // The two settings are independent: halos show when their strength is above 0, the marks
    // whenever grading is on. The last row has marks without halos.
    const struct {
        double halos;
        bool grading;
    } hours[] = {{0, false}, {1, true}, {0, true}};
    for (const auto& hour : hours) {
        const_cast<HousesView&>(street.view).set_glow(hour.halos, hour.grading);
        EXPECT_EQ(street.view.find("WindowHalos")->visible(), hour.halos > 0);
        EXPECT_EQ(street.view.find("WindowGlowMarks")->visible(), hour.grading);
    }
}

TEST(HouseShape, IsOneMeshForEachLook) {
    const HouseLook red = HouseLook::awake({1, 0, 0}, {0, 0, 1});
    // Compares the meshes themselves, not their contents: equal looks have to share one.
    EXPECT_EQ(HouseShape::mesh_of(red), HouseShape::mesh_of(HouseLook::awake({1, 0, 0}, {0, 0, 1})));
    // Looks for the exact colour of a lit window, so a change to that colour has to be made here
    // as well.
    const auto is_lit = [](const HouseLook& look) {
        const auto& colours = HouseShape::mesh_of(look)->surfaces().front().colours;
        return std::find(colours.begin(), colours.end(), Colour{1, 0.8f, 0.42f}) != colours.end();
    };
    EXPECT_TRUE(is_lit(red));
    EXPECT_FALSE(is_lit(HouseLook::asleep()));
    EXPECT_NEAR(HouseShape::mesh_of(red)->bounds().high.y, HouseShape::HEIGHT, 0.01);
}

TEST(Houses, CloseTheirSitesWhileSomebodyOwnsThem) {
    Visitor visitor(R"({"houses": [{"x": 1, "y": 4}, {"x": 5, "y": 4, "owner": {"name": "Ann", "online": true}},
                                   {"owner": {"name": "Nobody"}}]})");
    visitor.come();
    const auto is_open = [&](int x, int y) { return visitor.client().area.grid->is_walkable({x, y}); };
    EXPECT_EQ(visitor.client().houses->all.size(), 2u) << "one has no place";
    EXPECT_TRUE(is_open(0, 0));
    EXPECT_TRUE(is_open(2, 4));
    // Ann's site begins at (5, 4) and reaches at least to (7, 5). The house at (1, 4) has no
    // owner, so (2, 4) is open.
    EXPECT_FALSE(is_open(7, 5));
    visitor.update(R"({"entityId": "chest", "x": 6, "y": 4, "layer": 0, "kind": "lamp"})");

    visitor.hello_again();
    // The owners change over: the site at 5 opens and the one at 1 closes. The entry that is no
    // object is passed over.
    visitor.hear("houses", R"({"houses": [{"x": 5, "y": 4}, {"x": 1, "y": 4, "owner": {"name": "Ben"}}, "junk"]})");
    EXPECT_TRUE(is_open(7, 5));
    EXPECT_FALSE(is_open(6, 4)) << "a lamp stands there";
    EXPECT_FALSE(is_open(2, 4));
    // An empty list takes the lamp away. Its cell opens then, and not before, so a site that opens
    // must not clear what entities block.
    visitor.update("");
    EXPECT_TRUE(is_open(6, 4));
}

TEST(Houses, PaintTheRoomAsItsOwnerIsDressedByNow) {
    Visitor visitor(R"({"enclosure": "player-home", "homeOwner": {"seed": "ann"}})");
    visitor.come();
    // Lets 50 frames pass so that the room can be built, then reads the colours on its north wall.
    // Without a wall the result is empty.
    const auto walls = [&] {
        for (int i = 0; i < 50; ++i) visitor.realm.frame();
        const auto* const wall = visitor.client().scene->view()->find("wall-north");
        return wall ? wall->child<MeshNode>("canvas")->mesh()->surfaces().front().colours : std::vector<Colour>();
    };
    const std::vector<Colour> before = walls();
    // An empty list would differ from a painted wall in any case, and the last check would prove
    // nothing.
    EXPECT_FALSE(before.empty());
    // Changed before hello_again(), which is when the client hears of the area anew.
    visitor.area().set("homeOwner", *Json::read(R"({"seed": "ben"})"));
    visitor.hello_again();
    EXPECT_NE(walls(), before) << "he changed while the line was down";
}

}  // namespace
