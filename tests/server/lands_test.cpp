// Lands of people's own: their portals, which nothing takes away.
#include <gtest/gtest.h>

#include "json.h"
#include "server/ground/live_ground.h"
#include "server/homes/land_portals.h"
#include "server/player.h"
#include "server/things/arms.h"
#include "server/things/carryables.h"

namespace {

constexpr std::string_view WAY_IN = "land-portal", WAY_OUT = "land-portal-inside";

struct Estate : Meadow {
    Estate(std::string_view held, const Cell& at)
        : Meadow({".........", ".........", ".........", ".........", "........D", ".........", "........."}, at) {
        area.config.land_of = "ada";
        area.arms->fill("ada", {"9", std::string(held)});
        forget();
    }
    // Where it stands now; outside when it doesn't.
    Cell portal() const {
        const ComplexItem* standing = area.find("carry-9");
        return standing ? standing->grid_position : Cell(-1, -1);
    }
};

}  // namespace

TEST(Lands, KeepTheirWayOut) {
    const struct {
        const char* how;
        std::string_view held;
        Cell from, portal;
        void (*leave)(Estate&);
    } cases[] = {{"through a door, around which nothing may stand",
                  WAY_OUT,
                  {7, 4},
                  {8, 2},
                  [](Estate& it) { it.step("east"); }},
                 {"by a line that breaks", WAY_OUT, {3, 3}, {3, 3}, [](Estate& it) { it.hang_up(it.ada); }},
                 {"with the way in", WAY_IN, {7, 4}, {-1, -1}, [](Estate& it) { it.step("east"); }},
                 {"where it is no land", WAY_OUT, {7, 4}, {-1, -1}, [](Estate& it) {
                      it.area.config.land_of.clear();
                      it.step("east");
                  }}};
    for (const auto& c : cases) {
        Estate estate(c.held, c.from);
        c.leave(estate);
        EXPECT_EQ(estate.portal(), c.portal) << c.how;
        const bool stays = c.portal.x >= 0;
        EXPECT_EQ(estate.times_asked("carry_put_down"), stays ? 1U : 0U) << c.how;
        EXPECT_FALSE(estate.area.arms->held_by("ada") && stays);
    }

    // The door stays shut, and it stays all the same.
    Estate estate(WAY_OUT, {7, 4});
    estate.step("east");
    estate.tell("portal_transfer_rejected", json(R"({"entityId": "p-ada", "reason": "FULL"})"));
    EXPECT_EQ(estate.portal(), Cell(8, 2));
    EXPECT_FALSE(estate.area.arms->held_by("ada"));

    // She has gone by the time the director lets her have it.
    Estate late(WAY_OUT, {7, 4});
    late.area.arms->empty("ada");
    late.area.carryables->stand("9", WAY_OUT, {6, 3}, Way::NONE);
    late.handle(late.ada, "pick_up_intent", "carry-9");
    late.step("east");
    late.answer("carry_pick_up", json(R"({"ok": true, "carrying": {"id": "9", "kind": "land-portal-inside"}})"));
    EXPECT_EQ(late.portal(), Cell(6, 3));
    EXPECT_EQ(late.times_asked("carry_put_down"), 1U);
}

TEST(Lands, SetPeopleDownBesideTheirPortals) {
    Estate estate(WAY_IN, {0, 0});
    estate.area.carryables->stand("8", WAY_OUT, {4, 3}, Way::NONE);
    estate.area.carryables->stand("7", WAY_OUT, {4, 2}, Way::NONE);
    const auto arrive = [&](bool beside) {
        estate.tell("hydrate_entity", Value::object({{"entity", json(R"({"entityId": "p-ben", "accountId": "ben",
                                                                        "kind": "player", "x": 4, "y": 3,
                                                                        "looks": "east"})")},
                                                     {"arriveBeside", beside}}));
        return estate.body("ben").grid_position;
    };
    EXPECT_EQ(arrive(true), Cell(3, 3));
    EXPECT_EQ(estate.area.doing("p-ben").facing, Way::WEST) << "with room for a cauldron, and not into the portal";
    EXPECT_EQ(arrive(false), Cell(4, 3));
    EXPECT_EQ(estate.times_asked("portal_transfer_request"), 0U);
}

// Without it nobody leaves the land.
TEST(Lands, LoseNoPortalToTheGround) {
    Estate estate(WAY_IN, {0, 0});
    LiveGround& ground = *estate.area.live_ground;
    for (const int lasting : {19, 52, 0}) {
        const Cell filled{4, 3};
        estate.area.grid.set_ground(filled, lasting);
        estate.area.authored_ground = estate.area.grid.ground;
        estate.area.grid.set_ground(filled, 2);
        estate.area.carryables->stand("9", WAY_OUT, filled, Way::NONE);
        ground.reset();
        EXPECT_EQ(estate.portal(), Cell(4, 2)) << "beside ground " << lasting;
        EXPECT_EQ(estate.times_asked("carry_destroy"), 0U);
    }

    Value painted = Value::array();  // while the area slept
    for (int i = 0; i < 25; ++i) painted.push(i % 5 == 2 ? 19 : 2);
    TestArea woken(Value::object({{"area", json(R"({"width": 5, "height": 5, "landOf": "ada"})")},
                                  {"ground", painted},
                                  {"carryables", json(R"([{"id": "9", "kind": "land-portal-inside", "x": 2, "y": 2},
                                                          {"id": "8", "kind": "chest", "x": 2, "y": 3}])")}}));
    EXPECT_EQ(woken.area.find("carry-9")->grid_position, Cell(1, 2));
    EXPECT_EQ(text_of(woken.asked().last("carry_destroy"), "carryableId"), "8");

    // Whoever refuses what has happened is told again, when he has had time to think.
    woken.forget();
    woken.tell("carry_destroy_result", json(R"({"carryableId": "8", "ok": false})"));
    woken.run_ms(5000);
    EXPECT_TRUE(woken.asked().of("carry_destroy").empty());
    for (const bool ok : {true, false}) {
        woken.lose_director();
        woken.forget();
        woken.regain_director();
        EXPECT_EQ(woken.asked().of("carry_destroy").size(), ok ? 1U : 0U);
        woken.tell("carry_destroy_result", json(R"({"carryableId": "8"})"));
    }
}
