// How bodies are hurt, mend, die, and wake.
#include <gtest/gtest.h>

#include "core/json.h"
#include "server/bodies/dying.h"
#include "server/bodies/health.h"
#include "server/player.h"
#include "server/realm/world_state.h"
#include "server/things/arms.h"
#include "server/things/bag_spills.h"
#include "server/things/ground_items.h"

namespace {

// Ada stands at {3, 1} with lava right to the east of her, at x = 4 on the upper three rows. The
// lowest row has none. The arguments go to the server, as a cap on ground items does below.
struct Brink : Meadow {
    explicit Brink(std::vector<std::string> arguments = {})
        : Meadow({"....l..", "....l..", "....l..", "......."}, {3, 1}, std::move(arguments)) {}
    // One blow that kills her where she stands, with no lava as the cause.
    void die() { area.health->hurt_player(body("ada"), 99, "spell"); }
    // Answers for the director with what was in the bag, then ticks until nothing is left in the
    // air, as a bag doesn't land all at once.
    void spill(Value items) {
        answer("inventory_spill", Value::object({{"items", std::move(items)}}));
        while (!area.bag_spills->falling().empty()) tick();
    }
};

Value item(int kw, int quantity) { return Value::object({{"kw", kw}, {"quantity", quantity}}); }

}  // namespace

// Into the lava, dead, the bag strewn about, and awake at home.
TEST(Dying, IsAStoryWithAnEnd) {
    Brink brink;
    // What she holds becomes an entity named after its id: this lamp is found as carry-7 below.
    brink.area.arms->fill("ada", {"7", "lamp"});
    brink.body("ada").hp = 10;
    EXPECT_EQ(brink.step("east"), "");
    // The first burn takes four at once, 10 - 4 = 6, and the rest goes within the second.
    EXPECT_EQ(brink.body("ada").hp, 6);
    brink.run_ms(1000);
    EXPECT_EQ(brink.body("ada").hp, 0);
    const Value& died = brink.heard(brink.ada).last("player_died");
    EXPECT_TRUE(flag_of(died, "inLava"));
    EXPECT_EQ(text_of(died, "cause"), "lava");
    EXPECT_EQ(brink.area.find("carry-7")->grid_position, Cell(5, 1)) << "dropped in front";
    EXPECT_EQ(brink.step("east"), "DEAD");
    EXPECT_EQ(brink.handle(brink.ada, "put_down_intent"), "") << "the dead are not heard";

    // Only the first entry counts: an unknown kw, a negative quantity and a bare number add
    // nothing. Its five things are all accounted for, four burned and one on the ground.
    brink.spill(Value::array({item(2, 5), item(99, 1), item(5, -3), 7}));
    EXPECT_EQ(brink.heard(brink.ada).last("inventory_update"),
              Value::object({{"kw", 2}, {"quantity", 0}, {"first", false}}));
    EXPECT_EQ(brink.heard(brink.ada).of("loot_burned").size(), 4U);
    EXPECT_EQ(brink.area.ground_items->total(), 1);
    brink.spill(Value::array({item(2, 5)}));
    EXPECT_EQ(brink.area.ground_items->total(), 1) << "told twice, spilled once";

    brink.run_ms(2000);
    EXPECT_EQ(brink.times_asked("portal_transfer_request"), 0U) << "the lamp's record is still on its way";
    // Both the bag and the lamp have to be settled before she leaves. The bag was, so this answer
    // is the last thing she waits for.
    brink.answer("carry_put_down");
    brink.run_ms(500);
    const Value home = brink.asked().last("portal_transfer_request");
    EXPECT_EQ(text_of(home, "destSpecial"), "home_area");
    // She is sent off with full health, or she would arrive dead.
    EXPECT_EQ(home["entityState"]["hp"], home["entityState"]["hpMax"]);
    brink.tell("portal_transfer_confirmed",
               Value::object(
                   {{"entityId", "p-ada"}, {"destAreaId", "home"}, {"destGamePort", 4001}, {"joinGrant", "onward"}}));
    EXPECT_EQ(text_of(brink.heard(brink.ada).last("portal_result"), "reason"), "death");
}

// With nobody to answer, she leaves after six seconds: still there at 5900 ms, gone at 6000. The
// question about her bag is kept and asked when the director is back, and her things fall where
// she died.
TEST(Dying, DoesNotWaitForADirectorForever) {
    Brink brink;
    brink.lose_director();
    brink.die();
    brink.run_ms(5900);
    EXPECT_TRUE(brink.area.find("p-ada"));
    brink.run_ms(100);
    EXPECT_FALSE(brink.area.find("p-ada")) << "on the way home";
    brink.regain_director();
    EXPECT_EQ(brink.times_asked("inventory_spill"), 1U);
    brink.spill(Value::array({item(2, 5)}));
    EXPECT_EQ(brink.area.ground_items->total(), 4) << "where the body fell, beside the lava";
}

TEST(Dying, StrewsTheWholeBag) {
    Brink brink;
    brink.die();
    brink.answer("inventory_spill", Value::object({{"items", Value::array({item(2, 1200)})}}));
    // Saved before the first tick, with the whole bag still in the air.
    const auto saved = Json::read(WorldState::save(brink.area));
    int burned = 0;
    while (!brink.area.bag_spills->falling().empty()) {
        // Cleared each time, so that the limit is checked for one tick alone.
        brink.heard(brink.ada).clear();
        brink.tick();
        const Messages& heard = brink.heard(brink.ada);
        EXPECT_LE(heard.size(), BagSpills::FALL_IN_A_TICK + 1) << "and an update: everybody hears of each";
        burned += static_cast<int>(heard.of("loot_burned").size());
    }
    EXPECT_EQ(brink.area.ground_items->total() + burned, 1200);
    // The early save already lists as many things as lie there at the end, so those that were yet
    // to burn are not in it.
    EXPECT_EQ(static_cast<int>((*saved)["groundItems"].size()), brink.area.ground_items->total())
        << "what was still in the air is not lost with the area";
}

TEST(Dying, GivesBackWhatFindsNoRoom) {
    Brink brink({"--ground-item-cap=40"});
    brink.die();
    // 30 + 90 + 7 = 127 things for 40 places. Each of the other 87 has either burned or goes back
    // to the account.
    brink.spill(Value::array({item(2, 30), item(3, 90), item(4, 7)}));
    EXPECT_EQ(brink.area.ground_items->total(), 40);
    EXPECT_TRUE(brink.area.ground_items->may_appear(2)) << "a bag's things keep nothing from growing";
    std::int64_t back = 0, told = 0;
    for (const Message& grant : brink.asked().of("inventory_grant")) {
        EXPECT_EQ(text_of(grant.payload, "accountId"), "ada");
        back += int_of(grant.payload, "delta");
        brink.tell("inventory_grant_result", grant.payload);
    }
    const auto updates = brink.heard(brink.ada).of("inventory_update");
    EXPECT_EQ(updates.size(), 2U) << "of those that got fewer: nothing was found";
    for (const Message& update : updates) told += int_of(update.payload, "quantity");
    // All seven of kw 4 came back, so her count of it is the same as before and she isn't told.
    // The two updates cover the rest of what was returned.
    EXPECT_EQ(told, back - 7);
    EXPECT_EQ(back + 40 + std::ssize(brink.heard(brink.ada).of("loot_burned")), 127);
}

// Each case sets up the place, kills her at {3, 1} and says which cells she may wake on.
TEST(Dying, EndsAsThePlaceHasIt) {
    const struct {
        const char* where;
        void (*given)(Brink&);
        bool (*rises)(const Cell&);
    } cases[] = {
        {"in one's own home", [](Brink& brink) { brink.area.config.home_of = "ada"; },
         [](const Cell& cell) { return cell == Cell(1, 1); }},
        {"where the dead rise",
         [](Brink& brink) {
             brink.area.config.rise_here = true;
             // Closes the column between her body and the left side. She has to wake beyond it,
             // not just anywhere near where she fell.
             for (int y = 0; y < 4; ++y) brink.area.grid.set_walkable({2, y}, false);
         },
         [](const Cell& cell) { return cell.x < 2; }},
        {"in an arena",
         [](Brink& brink) {
             // The arena covers x from 2 to 5 and y from 0 to 2, with her inside. The two cells
             // accepted below are just outside it, each two steps from her.
             brink.area.regions = RegionRules::parse(Value::array(
                 {Value::object({{"rect", Value::object({{"x", 2}, {"y", 0}, {"w", 4}, {"h", 3}})},
                                 {"type", "arena"},
                                 {"arena", Value::object({{"mode", "free_for_all"}, {"respawn", "outside"}})}})}));
         },
         [](const Cell& cell) { return cell == Cell(3, 3) || cell == Cell(1, 1); }},
    };
    for (const auto& c : cases) {
        Brink brink;
        c.given(brink);
        brink.die();
        // Even an empty bag needs an answer, as waiting for one can take six seconds and only 2.6
        // go by here.
        brink.spill(Value::array());
        brink.run_ms(2600);
        const Value& woke = brink.heard(brink.ada).last("player_revived");
        EXPECT_TRUE(flag_of(woke, "rise")) << c.where;
        EXPECT_TRUE(c.rises(brink.cell())) << c.where << brink.cell();
        EXPECT_EQ(brink.body("ada").hp, brink.body("ada").hp_max);
        // Shows only that she isn't dead any more; the step itself may be refused for another
        // reason.
        EXPECT_NE(brink.step("north"), "DEAD");
    }
}

TEST(Dying, GoesOnWhileThePlayerIsAway) {
    Brink brink;
    brink.die();
    brink.hang_up(brink.ada);
    EXPECT_FALSE(brink.area.is_frozen());
    const PeerId back = brink.join("ada");
    EXPECT_EQ(text_of(brink.heard(back).last("player_died"), "entityId"), "p-ada");

    brink.body("ada").hp = 0;
    // Here she comes back to a body that has no health left, though no death was ever played out.
    // She is sent home as she joins.
    Brink saved_dead;
    saved_dead.hang_up(saved_dead.ada);
    saved_dead.body("ada").hp = 0;
    saved_dead.join("ada");
    EXPECT_EQ(text_of(saved_dead.asked().last("portal_transfer_request"), "destSpecial"), "home_area");
}

TEST(Dying, IsToldToWhoseLineWasSilentMeanwhile) {
    // She wakes within 2.6 seconds, as shown above. A word after 300 ms comes while she still lies
    // there and proves nothing, but one after 4000 ms shows that she was present when she woke.
    const struct {
        const char* what;
        std::int64_t speaks_after_ms;  // 0: never
        bool is_told;
    } cases[] = {{"silent all the while", 0, true}, {"its last words came late", 300, true}, {"there", 4000, false}};
    for (const auto& c : cases) {
        Brink brink;
        brink.area.config.rise_here = true;
        brink.area.config.told.set("name", "The Brink");
        brink.die();
        brink.spill(Value::array());
        brink.run_ms(c.speaks_after_ms);
        if (c.speaks_after_ms) brink.say(brink.ada, "ping");
        brink.run_ms(7000);
        const PeerId back = brink.join("ada");
        EXPECT_EQ(text_of(brink.heard(back).last("fell"), "place"), c.is_told ? "The Brink" : "") << c.what;
        EXPECT_TRUE(brink.heard(brink.join("ada")).of("fell").empty()) << c.what << ": once";
    }
}

// Whoever wakes at home is told there.
TEST(Dying, IsToldWhereverThePlayerComesTo) {
    Brink brink;
    brink.area.config.told.set("name", "The Brink");
    brink.die();
    brink.spill(Value::array({item(2, 5)}));
    brink.run_ms(3000);
    // This area has no name set, so the place she is told of must have travelled in her
    // entityState.
    Brink home;
    // Its own ada leaves first, to make room for the one who arrives.
    home.hang_up(home.ada);
    home.tell("hydrate_entity",
              Value::object({{"entity", brink.asked().last("portal_transfer_request")["entityState"]}}));
    const Value& fell = home.heard(home.join("ada")).last("fell");
    EXPECT_EQ(text_of(fell, "place"), "The Brink");
    EXPECT_TRUE(flag_of(fell, "leftThings"));
}

// The area closes when nobody is there, and the lid of a laptop can stay closed for a night.
TEST(Dying, IsToldTheNextDay) {
    Value saved;
    {
        // The first area is gone before the next is built, so that the saved text is all that
        // links them.
        Brink brink;
        brink.area.config.rise_here = true;
        brink.area.config.told.set("name", "The Brink");
        brink.die();
        brink.spill(Value::array());
        brink.run_ms(7000);
        saved = *Json::read(WorldState::save(brink.area));
    }
    TestArea next(saved);
    // Ten hours.
    next.clock.advance_ms(36'000'000);
    EXPECT_EQ(text_of(next.heard(next.join("ada")).last("fell"), "place"), "The Brink");
    EXPECT_EQ(WorldState::save(next.area).find("fell"), std::string::npos) << "once";
}

TEST(Health, MendsInTime) {
    Brink brink;
    brink.area.add(ComplexItem::player("p-pim", "pim", {0, 0}));  // one of the realm's own, whom nobody plays
    for (const char* name : {"ada", "pim"}) brink.area.health->take_damage(brink.body(name), 5);
    const int hurt = brink.body("ada").hp;
    brink.run_ms(29'900);
    // Nothing yet at 29.9 seconds and one point at 30.1, the same for a player as for a body
    // nobody plays.
    EXPECT_EQ(brink.body("ada").hp, hurt);
    brink.run_ms(200);
    for (const char* name : {"ada", "pim"}) EXPECT_EQ(brink.body(name).hp, hurt + 1) << name;

    brink.area.config.land_of = "ada";
    EXPECT_EQ(brink.area.health->take_damage(brink.body("ada"), 5).dealt, 0) << "nothing hurts on one's own land";
    // Straight into the lava, which takes nothing from her here.
    EXPECT_EQ(brink.step("east"), "");
    EXPECT_EQ(brink.body("ada").hp, hurt + 1);
}
