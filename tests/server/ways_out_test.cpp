// Whoever is where no way leads on is helped out: on coming in, on coming back, and when he asks.
#include "server/bodies/ways_out.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "server/player.h"

TEST(WaysOut, AreFoundForWhoeverIsShutIn) {
    const struct {
        std::initializer_list<std::string_view> rows;
        int helped;  // so many cells on; 0: she isn't shut in
    } cases[] = {
        {{"D/+++++", ".++~+++", ".++++++"}, 1},  // a pond that somebody has made on a hill
        {{"D.TTT..", "..T.T..", "..TTT.."}, 2},
        {{"D.bbb..", "..b.b..", "..bbb.."}, 0},  // she leaps over them
        {{"DT.....", "TT.....", "......."}, 0},  // it is the door that is shut in
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.rows.begin()[1]);
        Meadow place(c.rows, {3, 1});
        place.say(place.ada, "way_out_ask");
        EXPECT_EQ(place.heard(place.ada).of("no_way_out").size(), c.helped ? 1U : 0U);
        place.say(place.ada, "help_out");
        EXPECT_EQ(chebyshev(place.cell(), {3, 1}), c.helped);

        place.body("ada").grid_position = {3, 1};
        place.hang_up(place.ada);
        place.join("ada");
        EXPECT_EQ(chebyshev(place.cell(), {3, 1}), c.helped) << "who comes back";
    }
}

TEST(WaysOut, LeadOutOfNoDuel) {
    Meadow ring({"D.TTT..", "..T.T..", "..TTT.."}, {3, 1});
    ring.area.regions = RegionRules::parse(*Json::read(
        R"([{"id": "ring", "type": "arena", "rect": {"x": 2, "y": 0, "w": 3, "h": 3}, "arena": {"mode": "duel"}}])"));
    ring.say(ring.ada, "way_out_ask");
    EXPECT_TRUE(ring.heard(ring.ada).of("no_way_out").empty());
}

TEST(WaysOut, AreNoQuestionForWhoeverFlies) {
    Meadow place({"D..^^", "...^^", "...^^"}, {4, 1});
    place.area.doings["p-ada"].flight_level = 2;
    place.say(place.ada, "way_out_ask");
    EXPECT_TRUE(place.heard(place.ada).of("no_way_out").empty());
}

// The towers stand around the cell where people arrive.
TEST(WaysOut, BeginOutsideOfARingOfTowers) {
    Meadow place({"D......", "..TTT..", "..T.T..", "..TTT.."}, {0, 3});
    place.area.config.entry = {3, 2};
    place.join("ben");
    ComplexItem cat = ComplexItem::player("p-cat", "cat", {3, 2});
    place.tell("hydrate_entity", Value::object({{"entity", cat.to_dict()}}));
    place.join("cat");
    for (const char* name : {"ben", "cat"}) EXPECT_EQ(chebyshev(place.body(name).grid_position, {3, 2}), 2) << name;
}
