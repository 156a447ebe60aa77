// The moment in which the player gets something.
#include "screens/elements/got_reveal.h"

#include "engine/ui/screen_fixture.h"

TEST(GotReveal, FindsTheCardItsPlace) {
    constexpr glm::vec2 CARD(300, 425), CAST(132, 64);
    // The 1 is the end of the card's way in, where it has come to rest.
    const auto at_rest = [](const GotReveal::Sizes& sizes, float scrolled = 0) {
        return GotReveal::places(sizes, 1, scrolled);
    };
    const auto element = at_rest({{844, 390}, CARD, {0, 0}, true});
    // The card gets 312 of the height of 390: 66 above it and 12 below.
    EXPECT_FLOAT_EQ(element.scale, 312 / 425.0f);
    EXPECT_FLOAT_EQ(element.card.at.y, 66);
    EXPECT_EQ(element.overflow, 0);
    // At the start of its way the card lies 20 below the window's lower edge.
    EXPECT_FLOAT_EQ(GotReveal::places({{844, 390}, CARD, {0, 0}, true}, 0, 0).card.at.y, 410);
    EXPECT_FLOAT_EQ(at_rest({{422, 913}, CARD, CAST, true}).card.at.y, 66);  // upright, too

    const auto spell = at_rest({{844, 390}, {500, 400}, CAST});
    // Fitting a height of 400 into 312 would take a scale of 0.78, but it stops at 0.8, and the
    // rest has to be scrolled to.
    EXPECT_FLOAT_EQ(spell.scale, 0.8f);
    EXPECT_GT(spell.overflow, 0);
    EXPECT_FLOAT_EQ(spell.beside.at.x, spell.card.end().x + 16);
    EXPECT_FLOAT_EQ(spell.beside.centre().y, spell.card.centre().y);
    // Scrolling by 1000 moves the card no further than its overflow.
    const auto scrolled = at_rest({{844, 390}, {500, 400}, CAST}, 1000);
    EXPECT_FLOAT_EQ(scrolled.card.at.y, spell.card.at.y - spell.overflow);

    // A window 422 wide has no room beside this card, so the second box goes below it with the
    // same gap of 16, centred on 211.
    const auto narrow = at_rest({{422, 900}, {400, 300}, CAST});
    EXPECT_FLOAT_EQ(narrow.beside.at.y, narrow.card.end().y + 16);
    EXPECT_FLOAT_EQ(narrow.beside.centre().x, 211);
}

TEST_F(ScreenTest, EndsAMomentByATap) {
    auto card = std::make_unique<Panel>();
    card->set_least_size({300, 400});
    GotReveal& reveal = layer.make<GotReveal>(std::move(card), "You found it!");
    int ended = 0;
    reveal.dismissed.connect([&ended] { ++ended; });
    frame(0.3);
    tap({400, 200});
    EXPECT_EQ(ended, 0);  // too early: it was meant for what was there before
    frame(0.4);
    // A press that moves by 20 is a drag and must not end the moment.
    down({400, 200});
    move({400, 180});
    up({400, 180});
    EXPECT_EQ(ended, 0);
    tap({400, 200});
    // Follows a tap that has already ended it, and dismissed must not be sent twice.
    click({400, 200});
    EXPECT_EQ(ended, 1);
}

TEST_F(ScreenTest, EndsAMomentByAKey) {
    for (const Key pressed : {Key::ESCAPE, Key::ENTER}) {
        GotReveal& reveal = layer.make<GotReveal>(std::make_unique<Panel>(), "You found it!");
        int ended = 0;
        reveal.dismissed.connect([&ended] { ++ended; });
        frame(0.4);
        key(pressed);
        EXPECT_EQ(ended, 1) << static_cast<int>(pressed);
        // Frees the reveal at once, so that the next round's key meets a new one alone.
        reveal.free_now();
    }
}
