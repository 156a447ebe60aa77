// What the player has.
#include "screens/player_state.h"

#include <gtest/gtest.h>

#include "screens/elements/bag_tiles.h"

TEST(PlayerState, KeepsTheBagAndWhatWasEverInIt) {
    PlayerState player;
    int changes = 0;
    player.inventory_changed.connect([&changes] { ++changes; });
    player.set_inventory({{2, 3}, {30, 0}, {5, 4000}, {7, -1}});
    EXPECT_EQ(player.inventory_count(5), 999);
    EXPECT_EQ(player.inventory_count(7), 0);
    EXPECT_EQ(BagTiles::bag_counts(player), (BagTiles::Counts{{2, 3}, {5, 999}}));
    EXPECT_TRUE(player.is_unlocked("ingredients"));
    EXPECT_FALSE(player.owns(30));

    player.set_inventory_one(2, 0);
    EXPECT_TRUE(player.owns(2));  // and so it stays known
    EXPECT_EQ(player.known_count(), 2);
    player.set_inventory({});
    EXPECT_TRUE(player.is_unlocked("ingredients"));
    player.set_inventory({}, PlayerState::EverHeld::NO);
    EXPECT_FALSE(player.is_unlocked("ingredients"));
    EXPECT_EQ(changes, 4);
}
