#include "server/spells/body_statuses.h"

#include <gtest/gtest.h>

#include "rules/things/kinds.h"
#include "server/bodies/health.h"
#include "server/casters.h"
#include "server/door/transfers.h"

TEST(BodyStatuses, EndByThemselves) {
    Casters here;
    here.give("ben", "frozen", 3000);
    here.give("ben", "frozen", 1000);
    here.give("ben", "haunted", 0);
    EXPECT_TRUE(here.holds("ben", "haunted")) << "until time goes on";
    const Value told = here.row_of("p-ben")["statuses"];
    ASSERT_EQ(told.size(), 1U);
    const std::int64_t left = int_of(told.items()[0], "left");
    EXPECT_NEAR(static_cast<double>(left), 925, 25);
    EXPECT_NEAR(real_of(told.items()[0], "until"), static_cast<double>(Clock::wall_ms() + left), 50);
    here.run_ms(900);
    EXPECT_FALSE(here.holds("ben", "frozen")) << "the newer one counts, though it is shorter";
    EXPECT_FALSE(here.row_of("p-ben").has("statuses"));
}

TEST(BodyStatuses, MakeRoomForHealth) {
    const struct {
        const char* what;
        void (*then)(Casters&);
        int hp, hp_max;
    } cases[] = {
        {"hurt a little", [](Casters& here) { here.area.health->take_damage(here.body("ada"), 5); }, 20, 20},
        {"hurt badly", [](Casters& here) { here.area.health->take_damage(here.body("ada"), 15); }, 15, 20},
        {"the same again", [](Casters& here) { here.give("ada", "hearty", 900, 10); }, 20, 20},
        {"another amount", [](Casters& here) { here.give("ada", "hearty", 900, 4); }, 20, 20},
        {"killed", [](Casters& here) { here.area.health->hurt_player(here.body("ada"), 99, "spell"); }, 0, 20},
    };
    for (const auto& c : cases) {
        Casters here;
        here.give("ada", "hearty", 1000, 10);
        EXPECT_EQ(here.body("ada").hp, 30);
        c.then(here);
        EXPECT_LE(here.body("ada").hp, 30) << c.what;
        here.run_ms(1000);
        EXPECT_EQ(here.body("ada").hp, c.hp) << c.what;
        EXPECT_EQ(here.body("ada").hp_max, c.hp_max) << c.what;
    }
}

TEST(BodyStatuses, ShieldsTakeTheBlowFirst) {
    Casters here;
    ComplexItem& ben = here.body("ben");
    here.give("ben", "shielded", 9000, 6.7);
    here.give("ben", "invisible", 9000);
    const auto strike = [&](int damage) {
        const Health::Damage done = here.area.health->take_damage(ben, damage);
        return std::pair(done.soaked, done.dealt);
    };
    EXPECT_EQ(strike(2), std::pair(2, 0));
    EXPECT_TRUE(here.holds("ben", "invisible"));
    EXPECT_EQ(strike(6), std::pair(4, 2));
    EXPECT_FALSE(here.holds("ben", "shielded") || here.holds("ben", "invisible"));
    EXPECT_EQ(strike(99), std::pair(0, 18));
}

// Out through a door that is shut, and back.
TEST(BodyStatuses, GoThroughDoors) {
    Casters here;
    here.give("ada", "hearty", 60'000, 5);
    here.give("ada", "haunted", 2'000'000, 3);
    here.give("ada", "stranded", 60'000);
    here.body("ada").hp = 22;
    here.area.grid.set_portal({4, 4}, {});
    here.area.transfers->begin("p-ada", {.from = Cell(4, 5), .door = {}, .reason = {}});
    const Value packed = here.asked().last("portal_transfer_request")["entityState"];
    EXPECT_EQ(int_of(packed, "hp"), 20);
    EXPECT_EQ(int_of(packed, "hpMax"), 20);
    ASSERT_EQ(packed["statuses"].size(), 2U);
    EXPECT_EQ(text_of(packed["statuses"].items()[0], "id"), "haunted");

    here.run_ms(5000);
    here.answer("portal_transfer_request", Value::object());
    here.tell("portal_transfer_rejected", Value::object({{"entityId", "p-ada"}}));
    EXPECT_EQ(here.body("ada").hp, 22);
    EXPECT_EQ(here.body("ada").hp_max, Kinds::row("player").hp_max + 5);
    const Statuses& held = here.area.doing("p-ada").statuses;
    EXPECT_NEAR(static_cast<double>(held.find("hearty")->ends_ms - Clock::now_ms()), 60'000, 100);
    EXPECT_NEAR(static_cast<double>(held.find("haunted")->ends_ms - Clock::now_ms()), 600'000, 100);
    EXPECT_FALSE(held.holds("stranded"));

    Value odd = Value::object();
    odd.set("statuses", Value::array({7, Value::object({{"id", "frozen"}}),
                                      Value::object({{"id", "disguised"}, {"leftMs", 900}})}));
    here.area.statuses->unpack(here.body("ben"), odd);
    EXPECT_TRUE(here.area.doing("p-ben").statuses.empty());
}
