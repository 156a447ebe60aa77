// How an area starts from what was saved, sleeps, wakes and ends.
#include <gtest/gtest.h>

#include <filesystem>

#include "core/files.h"
#include "core/json.h"
#include "server/realm/world_state.h"
#include "server/test_area.h"
#include "server/things/ground_items.h"

namespace {

Value thing(std::string_view id, std::string_view kind, int x, int y) {
    return Value::object({{"entityId", id}, {"kind", kind}, {"x", x}, {"y", y}});
}
Value body(std::string_view id, std::string_view account, int x, int y) {
    Value row = thing(id, "player", x, y);
    row.set("accountId", account);
    return row;
}
Value item(std::string_view id, int x, int y) { return Value::object({{"id", id}, {"kw", 5}, {"x", x}, {"y", y}}); }

const Value EIGHT_BY_EIGHT = Value::object({{"width", 8}, {"height", 8}, {"entryX", 4}, {"entryY", 5}});

}  // namespace

TEST(SavedWorld, ComesBackWithinItsGrid) {
    // Rows outside the 8 by 8 grid, whose cells run from 0 to 7, fare differently: Ada's body at y
    // 30 is moved to the entry, while the ram at y 31 and the item at y 30 are dropped. The row
    // that is only a string is passed over.
    TestArea area(Value::object(
        {{"area", EIGHT_BY_EIGHT},
         {"entities", Value::array({body("p-1", "ada", 3, 30), body("p-2", "ben", 3, 3), thing("c-1", "ram", 3, 31),
                                    thing("c-2", "ram", 2, 2), thing("c-3", "ram", 2, 2), thing("b", "boulder", 6, 6),
                                    body("p-9", "ben", 1, 3), "no entity"})},
         {"groundItems", Value::array({item("g41", 2, 2), item("p7", 2, 2), item("gold", 0, 0), item("g99", 2, 30)})},
         {"portals", Value::array({Value::object({{"x", 7}, {"y", 7}, {"destAreaId", "marsh"}})})}}));

    EXPECT_EQ(area.body("ada").grid_position, (Cell{4, 5, 0}));
    EXPECT_EQ(area.body("ben").id, "p-9");  // the later of two bodies
    EXPECT_FALSE(AreaServer::is_present(area.body("ben")));
    EXPECT_FALSE(area.area.find("p-2"));
    EXPECT_FALSE(area.area.find("c-1"));
    // Both rams were saved on one cell and both stay, told apart by their slots.
    EXPECT_NE(area.area.find("c-2")->cell_slot, area.area.find("c-3")->cell_slot);
    EXPECT_FALSE(area.area.grid.is_walkable({6, 6, 0}));
    EXPECT_TRUE(area.area.grid.get_portal({7, 7, 0})->dest_tag);

    EXPECT_EQ(area.area.ground_items->total(), 3);
    area.area.ground_items->lay({1, 1, 0}, 5, {});
    // New ids go on from the highest number after a g among the items that were kept: g41 gives
    // g42. g99 was dropped, and p7 and gold do not count.
    EXPECT_EQ(area.area.ground_items->at({1, 1, 0}).front().id, "g42");
}

// A save that can't be read must end the area; an empty one started in its place could later be
// written over it. An area of 2 by 1 has two cells, so a ground of two entries starts and a ground
// of one does not.
TEST(SavedWorld, IsNeverOverwrittenByAnEmptyOne) {
    const struct {
        const char* saved;
        bool starts;
    } cases[] = {
        {R"({"area":{"width":2,"height":1},"ground":[2,2],"entities":[]})", true},
        {R"({"area":{"width":2,"height":1},"ground":[2]})", false},
        {R"({"area":{"width":2,"height":1},"ground":"grass"})", false},
        {R"({"entities":{"p-1":{}}})", false},
        {R"({"entities":[)", false},
        {"[]", false},
        {"", false},
        {nullptr, false},  // no such file
    };
    const std::string path = testing::TempDir() + "saved-world.json";
    for (const auto& c : cases) {
        // The cases share one path; without this, the case with no file would find the file of the
        // case before.
        std::filesystem::remove(path);
        ASSERT_TRUE(!c.saved || NativeFiles::write(path, c.saved));
        TestArea area(Value::object(), {"--hydrate-path=" + path});
        EXPECT_EQ(!area.area.is_finished(), c.starts) << (c.saved ? c.saved : "no file");
        if (c.starts) continue;
        EXPECT_EQ(area.area.finish_reason(), "hydrate");
        EXPECT_FALSE(area.is_director_called());
    }
    EXPECT_FALSE(TestArea().area.is_finished()) << "without a path there is nothing to lose";
}

TEST(Area, NeverStartsTooLargeToComeIn) {
    // 768 times 768 makes 589,824 cells. The area finishes at its start instead of running on with
    // nobody able to join.
    TestArea area(Value::object({{"area", Value::object({{"width", 768}, {"height", 768}})}}));
    EXPECT_EQ(area.area.finish_reason(), "size");
    EXPECT_TRUE(area.logged("too large for anybody to come in"));
}

TEST(SavedWorld, ReadsBackWhatItWrote) {
    const auto saved_by = [](AreaServer& area) { return *Json::read(WorldState::save(area)); };
    TestArea before(
        Value::object({{"area", EIGHT_BY_EIGHT},
                       {"entities", Value::array({body("p-1", "ada", 3, 3), thing("b", "boulder", 6, 6),
                                                  thing("carry-7", "chest", 1, 1), thing("roam-2", "ram", 1, 2)})},
                       {"groundItems", Value::array({item("g1", 2, 2)})}}));
    before.area.doings["p-1"].facing = Way::WEST;
    Value saved = saved_by(before.area);
    // Four entities went in and two come out, Ada's body and the boulder; carry-7 and roam-2 are
    // left out.
    EXPECT_EQ(saved["entities"].size(), 2U);  // the director keeps the others
    // The second area gets the same grid, so that the saved cells lie within it and nothing is
    // moved or dropped on reading.
    saved.set("area", EIGHT_BY_EIGHT);
    TestArea after(saved);
    EXPECT_EQ(saved_by(after.area)["entities"], saved["entities"]);
    EXPECT_EQ(saved_by(after.area)["groundItems"], saved["groundItems"]);
    EXPECT_EQ(after.area.doing("p-1").facing, Way::WEST);
}

TEST(AreaServer, SleepsWhileNobodyIsHereOrComing) {
    TestArea area;
    EXPECT_TRUE(area.area.is_frozen());

    area.grant("g", "ada");
    EXPECT_FALSE(area.area.is_frozen());
    EXPECT_EQ(area.asked().last("join_grant_ack")["grant"].as_text(), "g");
    // 59 seconds are not enough for the grant to run out; the 66 reached below are.
    area.run_ms(59'000);
    EXPECT_FALSE(area.area.is_frozen());
    area.run_ms(7'000);  // the grant has expired
    EXPECT_TRUE(area.area.is_frozen());

    const PeerId peer = area.connect();
    EXPECT_FALSE(area.area.is_frozen());
    area.hang_up(peer);
    EXPECT_TRUE(area.area.is_frozen());

    TestArea restless(Value::object(), {"--freeze-when-empty=0"});
    restless.tick();
    EXPECT_FALSE(restless.area.is_frozen());
}

TEST(AreaServer, HasOneWayInWhateverStandsThere) {
    const Value door = Value::array({Value::object({{"x", 4}, {"y", 5}})});
    // A portal on the entry moves the way in to (1, 1), and so does an entry at x 40 where no
    // width is given. A boulder on the entry changes nothing.
    const struct {
        Value saved;
        Cell entry;
    } cases[] = {
        {Value::object({{"area", EIGHT_BY_EIGHT}}), {4, 5, 0}},
        {Value::object({{"area", EIGHT_BY_EIGHT}, {"portals", door}}), {1, 1, 0}},
        {Value::object({{"area", EIGHT_BY_EIGHT}, {"entities", Value::array({thing("b", "boulder", 4, 5)})}}),
         {4, 5, 0}},
        {Value::object({{"area", Value::object({{"entryX", 40}, {"entryY", 5}})}}), {1, 1, 0}},
    };
    for (const auto& c : cases) EXPECT_EQ(TestArea(c.saved).area.entry_cell(), c.entry);
}

TEST(AreaServer, SpreadsTheCreaturesOfALoadTestOverItsTicks) {
    TestArea area(Value::object(), {"--creatures=4", "--spawn-points=1,1;1,9;9,1;9,9", "--castles=5,5"});
    area.tick(30);  // it sleeps
    area.connect();
    // One creature of the four is due at each tick, so the count grows by one. The first count
    // comes before the loop's own tick and already finds one that has moved since connect().
    for (int wanted = 1; wanted <= 4; ++wanted, area.tick()) {
        int moved = 0;
        // Each corner is 4 from the castle at (5, 5), so less than 4 means that a step was made,
        // and a diagonal one: (2, 2) is 3 away, (2, 1) still 4.
        for (const auto& [id, creature] : area.area.entities) moved += chebyshev(creature.grid_position, {5, 5}) < 4;
        EXPECT_EQ(moved, wanted);
    }
}

TEST(AreaServer, RunsALoadTestToItsEnd) {
    TestArea area(Value::object(), {"standalone", "--load-test-ticks=200", "--creatures=5", "--spawn-points=2,2;3,3",
                                    "--interest-radius=4", "--castles=5,5"});
    // The creatures are numbered from 0 and take the points in turn: creature-4 is the fifth, and
    // with two points the fifth gets the first one again.
    EXPECT_EQ(area.area.find("creature-4")->grid_position, (Cell{2, 2, 0}));
    // Nobody connects, and yet the creatures move: this run does not sleep while it is empty.
    area.tick(199);
    EXPECT_LE(chebyshev(area.area.find("creature-1")->grid_position, {5, 5}), 1) << "it has gone where it was to go";
    EXPECT_FALSE(area.area.is_finished());
    area.tick();
    EXPECT_EQ(area.area.finish_reason(), "loadtest");
    EXPECT_TRUE(area.logged("[loadtest] area=glade"));
    EXPECT_FALSE(area.logged("[subsystems]"));
    EXPECT_EQ(area.area.ticks, 200);
    area.tick();
    EXPECT_EQ(area.area.ticks, 200);
}
