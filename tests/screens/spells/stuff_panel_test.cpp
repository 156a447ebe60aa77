// All elements, with what the player has of them.
#include "screens/spells/stuff_panel.h"

#include "engine/ui/screen_fixture.h"
#include "rules/wire/content.h"
#include "screens/elements/element_tile.h"
#include "screens/player_state.h"

TEST_F(ScreenTest, TheBagFollowsWhatThePlayerHas) {
    Content::load();
    PlayerState state;
    SpellBookPlace place;
    StuffPanel& panel = layer.make<StuffPanel>(state, place, nullptr);
    const auto count_of = [&panel](int kw) {
        int count = -1;
        panel.walk([&](Node& node) {
            const auto* const tile = dynamic_cast<ElementTile*>(&node);
            if (tile && !tile->going() && tile->kw == kw) count = tile->count();
            return true;
        });
        return count;
    };
    panel.open_tab(StuffPanel::INGREDIENTS);
    EXPECT_EQ(count_of(2), 0);
    state.set_inventory_one(2, 3);
    scene.frame(0.02);
    EXPECT_EQ(count_of(2), 3);

    // A finger on a tile is not disturbed by what comes in.
    int asked = 0;
    panel.card_requested.connect([&asked](int kw) { asked = kw; });
    const glm::vec2 at(422, 100);
    down(at);
    state.set_inventory_one(2, 4);
    frame();
    up(at);
    EXPECT_GT(asked, 0);

    panel.set_visible(false);
    state.set_inventory_one(2, 5);
    panel.set_visible(true);
    EXPECT_EQ(count_of(2), 5);
    EXPECT_FALSE(panel.book.visible());
    panel.open_tab(StuffPanel::SPELLS);
    EXPECT_FALSE(panel.book.visible());  // there is none to read
    state.add_spell("fireball");
    EXPECT_TRUE(panel.book.visible());
    panel.free_now();  // it reads what ends here
}

TEST_F(ScreenTest, TheBagSaysUprightHowManySpellsThereAre) {
    Content::load();
    scene.root().set_size(390, 844);
    PlayerState state;
    SpellBookPlace place;
    for (const char* const spell : {"fireball", "shield", "health"}) state.add_spell(spell);
    StuffPanel& panel = layer.make<StuffPanel>(state, place, nullptr);
    panel.open_tab(StuffPanel::SPELLS);
    frame();
    const Label* count = nullptr;
    panel.walk([&count](Node& node) {
        if (const auto* const label = dynamic_cast<Label*>(&node); label && label->text().starts_with("3 spells"))
            count = label;
        return true;
    });
    ASSERT_TRUE(count);
    EXPECT_LE(count->style().width(count->text()), count->size().x * static_cast<float>(count->line_count()));
    panel.free_now();
}
