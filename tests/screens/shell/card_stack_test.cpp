// Cards that lie upon each other.
#include "screens/shell/card_stack.h"

#include "engine/ui/screen_fixture.h"
#include "rules/wire/content.h"
#include "screens/player_state.h"

namespace {

struct Cards : ScreenTest {
    Cards() {
        Content::load();
        state.set_inventory({{2, 3}});
        state.set_spells({"fireball"});
        frame();
    }
    PlayerState state;
    CardStack& cards = layer.make<CardStack>(state);
};

TEST_F(Cards, GoBackOneByOne) {
    cards.show_spell("fireball");
    frame();
    const glm::vec2 tile(700, 200);
    cards.show_element(2, tile);
    cards.show_element(2);
    ASSERT_EQ(cards.depth(), 2u);
    EXPECT_LT(glm::distance(cards.card_rect().centre(), tile), 1);
    EXPECT_TRUE(showing<Label>("You have"));
    frame(1);
    frame();
    EXPECT_NEAR(cards.card_rect().centre().x, 422, 1);
    const glm::vec2 peeks = cards.card_rect(1).at - cards.card_rect().at;
    EXPECT_LT(glm::distance(peeks, CardStack::CARD_PEEK), 1) << peeks.x << ' ' << peeks.y;
    cards.show_element(30);
    frame(1);
    EXPECT_FALSE(showing<Label>("You have"));  // the player has never seen that
    for (std::size_t left : {2u, 1u, 0u}) {
        cards.go_back();
        frame();
        EXPECT_EQ(cards.depth(), left);
    }
    EXPECT_FALSE(cards.visible());
}

TEST_F(Cards, GoWithATapAndScrollWithADrag) {
    std::string cast;
    cards.cast_requested.connect([&cast](const std::string& spell) { cast = spell; });
    scene.root().set_size(844, 390);
    cards.show_spell("fireball");
    frame(1);
    const Rect card = cards.card_rect();
    const glm::vec2 on_it = card.at + glm::vec2(20, card.size.y / 2);
    down(on_it);
    move(on_it - glm::vec2(0, 60));
    up(on_it - glm::vec2(0, 60));
    frame();
    const bool scrolls = card.size.y + CardStack::CARD_BOTTOM_PAD > 390 - 2 * CardStack::CARD_MARGIN;
    EXPECT_EQ(cards.depth(), scrolls ? 1u : 0u);
    if (scrolls) EXPECT_LT(cards.card_rect().at.y, card.at.y);

    cards.show_spell("fireball");
    frame(1);
    Button* const button = showing<Button>("Cast");
    ASSERT_TRUE(button);
    tap(button->screen_rect().centre());
    EXPECT_EQ(cast, "fireball");
    EXPECT_EQ(cards.depth(), 1u);
    tap({10, 200});
    EXPECT_EQ(cards.depth(), 0u);
}

}  // namespace
