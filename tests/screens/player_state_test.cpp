// What the player has.
#include "screens/player_state.h"

#include <gtest/gtest.h>

#include "core/files.h"
#include "own_folder.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"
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

TEST(PlayerState, PutsNewSpellsOnTheBar) {
    const struct {
        const char* spell;
        int slot;
        PlayerState::Bar then;
    } cases[] = {
        {"x", 1, {"a", "x", "", "c"}},  // b makes room
        {"x", PlayerState::NO_ROOM, {"a", "b", "", "c"}},
        {"x", PlayerState::NOT_TOLD, {"a", "b", "x", "c"}},
        {"a", PlayerState::NOT_TOLD, {"a", "b", "", "c"}},
        {"a", 1, {"", "a", "", "c"}},
    };
    for (const auto& c : cases) {
        PlayerState player;
        player.set_spell_bar({"a", "b", "", "c"}, true);
        player.learn_spell(c.spell, c.slot);
        EXPECT_EQ(player.spell_bar(), c.then) << c.spell << c.slot;
        EXPECT_TRUE(player.has_spell(c.spell));
        EXPECT_TRUE(player.is_unlocked("spells"));
    }
}

TEST(PlayerState, ArrangesNoBarThatItHasNotSeen) {
    PlayerState player;
    int asked = 0;
    player.spell_bar_requested.connect([&asked](const PlayerState::Bar&, bool) { ++asked; });
    player.request_spell_bar({"a"});
    EXPECT_EQ(asked, 0);
    player.set_spell_bar({"a"}, false);
    player.request_spell_bar({"a"});
    EXPECT_EQ(asked, 1);
    player.clear();
    player.request_spell_bar({"b"});
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(player.spell_bar(), PlayerState::Bar());
}

TEST(PlayerState, AsksForElementsThatMayGoThere) {
    Content::load();
    PlayerState player;
    const SpellRow* wild = nullptr;
    for (const SpellRow& spell : Spells::all())
        if (!spell.wild.empty()) wild = &spell;
    ASSERT_TRUE(wild);
    const int at = wild->wild.front().at, given = wild->given_at(at), other = given == 2 ? 3 : 2;
    std::vector<int> asked;
    player.spell_fill_requested.connect([&asked](const std::string&, int, int kw) { asked.push_back(kw); });
    SpellFills learnt;
    learnt.places[at] = {{given, other}, other};
    player.set_all_spell_fills({{wild->id, learnt}, {"empty", {}}});
    EXPECT_FALSE(player.request_spell_fill(wild->id, at, given));  // a spell that the player doesn't know
    player.add_spell(wild->id);
    EXPECT_FALSE(player.request_spell_fill(wild->id, at, other));  // it is in use
    EXPECT_FALSE(player.request_spell_fill(wild->id, at, 5));
    EXPECT_TRUE(player.request_spell_fill(wild->id, at, given));
    EXPECT_EQ(asked, std::vector{given});
    EXPECT_EQ(player.fills_of(wild->id), learnt);
}

TEST(PlayerState, CastsFreelyOnOwnLandAlone) {
    Content::load();
    PlayerState player;
    player.add_spell("fireball");
    EXPECT_FALSE(player.can_cast("fireball"));
    player.set_free_casting(true);
    EXPECT_TRUE(player.can_cast("fireball"));
    EXPECT_FALSE(player.can_cast("gale"));  // unknown
    player.set_free_casting(false);
    std::vector<PlayerState::Pile> piles;
    for (const auto& [kw, count] : Spells::needs_of("fireball")) piles.push_back({kw, count});
    player.set_inventory(piles);
    EXPECT_TRUE(player.can_cast("fireball"));
}

TEST(PlayerState, RemembersOnThisDeviceThatItPlayed) {
    PlayerFiles::set_root(own_folder("player-state"));
    EXPECT_FALSE(PlayerState().has_played());
    PlayerState().mark_played();
    EXPECT_TRUE(PlayerState().has_played());
    EXPECT_EQ(PlayerFiles::read("tev.cfg").content, "[player]\n\nhas_played=true\n");
}
