// The realm's own people in an area: their errands, the doors, and the way home.
#include "server/people/villager_brain.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "server/bodies/dying.h"
#include "server/player.h"
#include "server/spells/body_statuses.h"

namespace {

// An area with one portal, at (0, 4), and one villager, pim, whose body already stands at (8, 4)
// when a test starts. The tests play the realm's part: configure, send_home and answer_at_door
// tell the area something, and asked() holds what the area has said in return.
struct Green : Meadow {
    explicit Green(std::initializer_list<std::string_view> rows = OPEN) : Meadow(rows, {1, 1}) {
        Portal door;
        door.dest_area_id = "wilds";
        door.dest = {5, 6};
        area.grid.set_portal({0, 4}, door);
        ComplexItem pim = ComplexItem::player("p-pim", "pim", {8, 4});
        // He starts out marked as away. The first test expects the mark to be gone from his row
        // once configure has listed him as out.
        pim.away_at_unix_ms = Clock::wall_ms();
        area.add(pim);
    }
    // Each key in more replaces the same key of the payload or is added to it, so {"doorChance":
    // 1} turns the 0 into 1 and leaves the rest alone. It has to be valid JSON, since the result
    // of the read is used unchecked.
    void configure(std::string_view more = "{}", bool is_out = true) {
        Value payload = Value::object({{"accounts", Value::array({"pim"})},
                                       {"doorsTo", Value::array({"wilds"})},
                                       {"doorChance", 0},
                                       {"pauseSec", Value::array({1, 1})},
                                       {"out", is_out ? Value::array({"pim"}) : Value::array()}});
        const Value own = *Json::read(more);
        for (const auto& [key, value] : own.entries()) payload.set(key, value);
        tell("villagers", payload);
    }
    // Without a doorstep the payload carries a null, and his way home is then through a door to
    // another area.
    void send_home(const Value& doorstep = {}) {
        tell("villager_go_home", Value::object({{"accountId", "pim"}, {"doorstep", doorstep}}));
    }
    void answer_at_door(bool go) { tell("villager_door_result", Value::object({{"accountId", "pim"}, {"go", go}})); }
    // Null once his body has left the area, which is why the tests look him up afresh instead of
    // keeping the pointer.
    const ComplexItem* pim() { return area.body_of(AccountId("pim")); }
    std::size_t told_home() { return asked().of("villager_home").size(); }

    static constexpr std::initializer_list<std::string_view> OPEN = {
        "................", "................", "................", "................", "................",
        "................", "................", "................", "................", "................"};
    static inline const Value DOORSTEP = Value::object({{"x", 14}, {"y", 8}});
};

}  // namespace

TEST(Villagers, GoOnErrandsAsLongAsTheyAreOut) {
    Green here;
    here.configure();
    const Value row = here.row_of("p-pim");
    EXPECT_TRUE(flag_of(row, "villager"));
    EXPECT_FALSE(row.has("away") || row.has("watcher"));
    CellSet seen;
    for (int i = 0; i < 60; ++i) {
        here.run_ms(500);
        seen.insert(here.pim()->grid_position);
    }
    EXPECT_GT(seen.size(), 15U);

    // The ice lasts 10 seconds and the run below takes 9, so he is frozen for the whole of it.
    here.area.statuses->give(here.area.entities["p-pim"], {Statuses::FROZEN, 10'000});
    const Cell at = here.pim()->grid_position;
    here.run_ms(9000);
    EXPECT_EQ(here.pim()->grid_position, at) << "nobody walks in ice";

    // Both her connection and her body go, so that Ada can't be what keeps the area awake.
    here.hang_up(here.ada);
    here.area.remove("p-ada");
    here.run_ms(5000);
    EXPECT_FALSE(here.area.is_frozen()) << "they go on by themselves";
    here.configure("{}", false);
    here.run_ms(5000);
    EXPECT_FALSE(here.pim());
    EXPECT_TRUE(here.area.is_frozen());
    EXPECT_EQ(here.told_home(), 0U) << "the realm knows";
}

TEST(Villagers, GetHomeAndTheRealmHearsOfIt) {
    Green here;
    here.configure();
    here.send_home(Green::DOORSTEP);
    here.run_ms(3000);
    EXPECT_FALSE(here.pim());
    EXPECT_EQ(here.told_home(), 1U);
    // The count after this is a lower bound, because the news may be told again when the director
    // is back.
    here.lose_director();
    here.regain_director();
    here.tick();
    EXPECT_GE(here.told_home(), 1U) << "it may not have heard";
    here.send_home(Green::DOORSTEP);
    EXPECT_EQ(text_of(here.asked().last("villager_home"), "accountId"), "pim") << "he is home already";
}

TEST(Villagers, GoHomeAroundAWall) {
    // The wall fills column 11 except for row 0. From (8, 4) to the doorstep at (14, 8) it would
    // be 6 + 4 = 10 steps in the open; over the top it is 4 up, 6 across and 8 down, 18 in all,
    // hence the longer run.
    Green here({"................", "...........#....", "...........#....", "...........#....", "...........#....",
                "...........#....", "...........#....", "...........#....", "...........#....", "...........#...."});
    here.configure();
    here.send_home(Green::DOORSTEP);
    here.run_ms(9000);
    EXPECT_FALSE(here.pim());
    EXPECT_EQ(here.told_home(), 1U);
}

TEST(Villagers, WhoFindsNoWayIsFetched) {
    // Two ways to be stuck: a wall through all ten rows between him and his doorstep, with the
    // portal still there on his own side, and an open field with neither doorstep nor portal.
    const struct {
        std::initializer_list<std::string_view> rows;
        Value doorstep;
        bool has_door;
    } cases[] = {
        {{"...........#....", "...........#....", "...........#....", "...........#....", "...........#....",
          "...........#....", "...........#....", "...........#....", "...........#....", "...........#...."},
         Value::object({{"x", 14}, {"y", 4}}),
         true},
        {Green::OPEN, {}, false},
    };
    for (const auto& c : cases) {
        Green here(c.rows);
        if (!c.has_door) here.area.grid.replace_portals(Value::array());
        here.configure();
        here.send_home(c.doorstep);
        here.run_ms(5000);
        EXPECT_TRUE(here.pim());
        // After the first 5 seconds he must still be there; with these five rounds it is 30, and
        // by then he must be gone.
        for (int i = 0; i < 5; ++i) {
            here.say(here.ada, "ping");
            here.run_ms(5000);
        }
        EXPECT_FALSE(here.pim());
        EXPECT_EQ(here.told_home(), 1U);
    }
}

TEST(Villagers, GoOnWithTheirDayAfterADeath) {
    Green here;
    here.configure();
    here.area.dying->die(here.body("pim"), "lava");
    for (int i = 0; i < 200 && here.pim(); ++i) here.tick();
    // The director refuses to take the dead villager elsewhere, so the area has to put him back on
    // his feet itself.
    here.tell("portal_transfer_rejected", Value::object({{"entityId", "p-pim"}, {"reason", "AT_HOME"}}));
    here.tick();
    ASSERT_TRUE(here.pim());
    EXPECT_TRUE(AreaServer::is_present(*here.pim()));
    const Cell up = here.pim()->grid_position;
    // Ends at his first step or after 200 ticks, so a villager who stays put fails the check below
    // instead of hanging the test.
    for (int i = 0; i < 200 && here.pim()->grid_position == up; ++i) here.tick();
    EXPECT_NE(here.pim()->grid_position, up);
}

TEST(Villagers, AskBeforeTheyGoThroughADoor) {
    Green here;
    here.configure(R"({"doorChance": 1})");
    here.run_ms(6000);
    const Value& asked = here.asked().last("villager_at_door");
    EXPECT_EQ(text_of(asked, "destAreaId"), "wilds");
    EXPECT_EQ(int_of(asked, "destY"), 6);
    EXPECT_EQ(text_of(asked["entity"], "accountId"), "pim");
    EXPECT_FALSE(flag_of(asked, "leaving"));
    here.answer_at_door(false);
    here.configure();  // no more doors
    here.run_ms(4000);
    EXPECT_NE(here.pim()->grid_position, Cell(0, 4)) << "he goes on";
    here.answer_at_door(true);
    EXPECT_FALSE(here.pim()) << "the realm has moved him, however late it says so";

    // Sent home with no doorstep, he asks at the same kind of door, but the question now says that
    // he is leaving for good and not on an errand.
    Green other;
    other.configure();
    other.send_home();
    other.run_ms(4000);
    EXPECT_TRUE(flag_of(other.asked().last("villager_at_door"), "leaving"));
}

TEST(Villagers, ArriveAsWhoTheyAre) {
    Green here;
    // Copied now, because the next line takes his body out of the area.
    const Value row = here.pim()->to_dict();
    here.configure(R"({"doorChance": 1})", false);
    EXPECT_FALSE(here.pim());
    here.configure(R"({"doorChance": 1})");
    here.tell("hydrate_entity", Value::object({{"entity", row}}));
    ASSERT_TRUE(here.pim());
    EXPECT_TRUE(AreaServer::is_present(*here.pim()));
    // The door chance is still 1 here, so it is his recent arrival that has to hold him back.
    here.run_ms(2500);
    EXPECT_EQ(here.asked().of("villager_at_door").size(), 0U) << "not back through a door at once";
}
