// What the director tells players through the area.
#include "server/things/gathering.h"

#include <gtest/gtest.h>

#include "server/player.h"
#include "server/things/ground_items.h"

// Of the 5 granted, what was not taken goes back to the ground, held between 0 and 5: 3 taken
// leaves 2, 9 taken leaves none rather than -4, and -4 taken leaves 5 rather than 9.
TEST(PlayerNews, PutsBackWhatTheBagDidNotTake) {
    const struct {
        Value taken;
        int back;
    } cases[] = {{3, 2}, {Value(), 0}, {5, 0}, {9, 0}, {-4, 5}};
    for (const auto& c : cases) {
        TestArea area;
        const PeerId ada = area.join("ada");
        Value result = Value::object({{"entityId", "p-ada"},
                                      {"kw", 7},
                                      {"quantity", 3},
                                      {"delta", 5},
                                      {"from", Value::object({{"x", 2}, {"y", 2}})}});
        // An answer without the field counts as all taken, so it must be left out here and not be
        // set to null.
        if (!c.taken.is_null()) result.set("taken", c.taken);
        area.tell("inventory_grant_result", result);
        EXPECT_EQ(area.area.ground_items->total(), c.back);
        // Things are put back and announced one by one, so 2 back are two messages.
        EXPECT_EQ(area.heard(ada).of("ground_item_spawned").size(), static_cast<std::size_t>(c.back));
        // The player hears the new quantity but none of what passed between area and director,
        // such as delta and from. The answer said nothing of first, which then becomes false.
        EXPECT_EQ(area.heard(ada).last("inventory_update"),
                  Value::object({{"kw", 7}, {"quantity", 3}, {"first", false}}));
    }
}

TEST(PlayerNews, LeavesWhatFellOutOfABagToItsOwner) {
    Meadow meadow({"..."}, {0, 0});
    GroundItems& lying = *meadow.area.ground_items;
    lying.lay({1, 0}, 7, {}, "ben");
    // Stepping onto the thing asks the director for a grant. Until that is answered, the thing
    // must still be in what is saved, with its owner, or a restart in between would lose it.
    EXPECT_EQ(meadow.step("east"), "");
    Value saved;
    lying.save(saved);
    EXPECT_EQ(text_of(saved["groundItems"].items().at(0), "of"), "ben") << "on its way into her bag";
    // With 0 taken it goes back to its cell, still as ben's.
    meadow.answer("inventory_grant", Value::object({{"taken", 0}}));
    EXPECT_EQ(lying.at({1, 0}).at(0).of, "ben") << "which is full";
}

TEST(PlayerNews, ReachesOnlyTheOneItIsFor) {
    TestArea area;
    const PeerId ada = area.join("ada"), ben = area.join("ben");
    area.heard(ada).clear(), area.heard(ben).clear();
    const Value unlock = Value::object({{"entityId", "p-ada"}, {"key", "cauldron"}});
    area.tell("unlock_update", unlock);
    area.tell("unlock_update", unlock);
    // Nobody here has this body, so the message reaches no player, as the count of 2 below shows.
    area.tell("unlock_update", Value::object({{"entityId", "p-gone"}, {"key", "jump"}}));
    area.tell("quest_update", Value::object({{"accountId", "ada"}, {"questId", "lost-cat"}}));
    area.tell("spell_grant_result", Value::object({{"entityId", "p-ada"}, {"spellId", "spark"}, {"slot", 2}}));
    area.say(ada, "hello");
    // Telling the same unlock twice adds it once to what she owns, though she hears of it both
    // times.
    EXPECT_EQ(area.heard(ada).last("hello_ack")["unlocks"], Value::array({"cauldron"}));
    EXPECT_EQ(area.heard(ada).of("unlock_update").size(), 2U);
    // The director sent no state; a quest without one is told as active.
    EXPECT_EQ(text_of(area.heard(ada).last("quest_update"), "state"), "active");
    EXPECT_EQ(int_of(area.heard(ada).last("spell_update"), "slot"), 2);
    // None of the messages above, whether addressed by entity or by account, may reach ben.
    for (const std::string& type : area.heard(ben).types()) EXPECT_EQ(type, "area_update");
}

TEST(PlayerNews, ChangesLooksNamesAndDoors) {
    const Value door = Value::object({{"x", 3}, {"y", 0}});
    TestArea area(Value::object({{"portals", Value::array({door})}}));
    const PeerId ada = area.join("ada");
    const auto tell = [&](std::string_view type, std::string_view key, const Value& value) {
        area.tell(type, Value::object({{"accountId", "ada"}, {key, value}}));
    };
    tell("set_display_name", "displayName", "Hazel Moss");
    // An empty name, like the null appearance below, changes nothing, so the earlier value must
    // still be there.
    tell("set_display_name", "displayName", "");
    EXPECT_EQ(area.body("ada").display_name, "Hazel Moss");
    tell("set_appearance", "appearance", Value::object({{"eyes", "sparkle"}}));
    tell("set_appearance", "appearance", Value());
    EXPECT_EQ(area.body("ada").appearance.of("eyes"), "sparkle");

    const auto doors = [&] { return area.heard(ada).last("portals_update")["portals"].size(); };
    tell("hidden_portals", "cells", Value::array({door}));
    EXPECT_EQ(doors(), 0U);
    // Each list replaces the one before. A value that is no list hides nothing, so the door is
    // shown again.
    tell("hidden_portals", "cells", "none");
    EXPECT_EQ(doors(), 1U);
}

TEST(PlayerNews, PaysForMudOnceInAWhile) {
    constexpr int MUD = 48, GRASS = 2;
    TestArea area(Value::object(
        {{"area", Value::object({{"width", 3}, {"height", 1}})}, {"ground", Value::array({GRASS, MUD, GRASS})}}));
    area.join("ada");
    // The cell is the one being left, the mud at x = 1. Calling this directly spares the test the
    // walk and its timing.
    const auto leave_mud = [&] { area.area.gathering->wade_out(area.body("ada"), {1, 0, 0}); };
    area.body("ada").grid_position = {0, 0, 0};
    leave_mud();
    leave_mud();
    const Messages grants = area.asked().of("inventory_grant");
    ASSERT_EQ(grants.size(), 1U);
    // The mud's number on the ground is also the kw of the thing granted.
    EXPECT_EQ(int_of(grants[0].payload, "kw"), MUD);
    EXPECT_FALSE(grants[0].payload.has("from"));
    // Two wadings in a row paid once; after 5 seconds the next one pays again.
    area.run_ms(5000);
    leave_mud();
    EXPECT_EQ(area.asked().of("inventory_grant").size(), 2U);
}
