// Elements as players see and carry them.
#include "client/theme/element_db.h"
#include "engine/ui/screen_fixture.h"
#include "screens/elements/bag_tiles.h"
#include "screens/elements/element_card.h"

// The grid has a row of eight for each upper trigram, and the lower one changes within the row.
// Place 1 thus differs from place 0 in its lower trigram and place 8 in its upper one.
TEST(ElementDB, ListsTheElementsByTheirTrigrams) {
    const auto grid = ElementDB::grid_elements();
    // Must stop the test when it fails, because the places up to 63 are read below.
    ASSERT_EQ(grid.size(), 64u);
    const struct {
        std::size_t place;
        Trigram upper, lower;
    } cases[] = {{0, Trigram::HEAVEN, Trigram::HEAVEN},
                 {1, Trigram::HEAVEN, Trigram::LAKE},
                 {8, Trigram::LAKE, Trigram::HEAVEN},
                 {63, Trigram::EARTH, Trigram::EARTH}};
    for (const auto& c : cases) {
        EXPECT_EQ(grid[c.place]->upper, c.upper);
        EXPECT_EQ(grid[c.place]->lower, c.lower);
    }
    Element element;
    element.upper = Trigram::THUNDER;  // a whole line below two broken ones
    element.lower = Trigram::WIND;     // a broken line below two whole ones
    // The rows run from top to bottom, with 1 for a whole line and 0 for a broken one: 0, 0, 1 for
    // the upper trigram and then 1, 1, 0 for the lower.
    EXPECT_EQ(ElementDB::hexagram_rows(element), (std::array<int, 6>{0, 0, 1, 1, 1, 0}));
    element.desc = "Warm.";
    EXPECT_EQ(ElementDB::card_text(element, true), "Warm.");
    EXPECT_EQ(ElementDB::card_text(element, false), "Not collected yet. Somewhere out there.");
}

TEST(RarityLook, GoesOnceAroundWithTheRainbow) {
    // A rarity that isn't known falls back to the common look.
    EXPECT_EQ(RarityLook::of("epic").tier, "common");
    const RainbowRing::Path ring = RainbowRing::path({{0, 0}, {10, 40}}, 8, 2);
    ASSERT_EQ(ring.points.size(), 49u);
    // The path ends where it began, in place and in colour, so the ring closes without a gap or a
    // seam.
    EXPECT_EQ(ring.points.front(), ring.points.back());
    EXPECT_EQ(ring.colours.front().to_hex(), ring.colours.back().to_hex());
    EXPECT_NEAR(ring.points.front().x, 9 - 5, 0.01);  // its corners are as round as half its shorter side
}

TEST(ElementCard, MakesRoomForALongText) {
    // The text needs 5 times its size in height. It shrinks from 20 to 18 first: a room of 95
    // gives 19. At 18 it needs 90, so a room of 70 takes the 20 that it lacks from the picture,
    // 168 - 20 = 148. A room of 30 lacks 60, but the picture stops at 120 and gives just 48.
    const struct {
        float lines;  // at any size
        float room, px, art;
    } cases[] = {
        {5, 100, 20, 168},                                      // fits
        {5, 95, 19, 168},  {5, 90, 18, 168}, {5, 70, 18, 148},  // the picture gives way
        {5, 30, 18, 120},                                       // and the rest is cut off
    };
    for (const auto& c : cases) {
        const auto fit = ElementCard::fit_text([&c](float px) { return px * c.lines; }, c.room);
        EXPECT_EQ(fit.px, c.px) << c.room;
        EXPECT_EQ(fit.art, c.art) << c.room;
    }
    // The scale is the room divided by the card's 425, kept between 0.5 and 1. A room of 100 would
    // give 0.24 and is raised to 0.5.
    EXPECT_FLOAT_EQ(ElementCard::shown_scale(366), 366 / 425.0f);
    EXPECT_FLOAT_EQ(ElementCard::shown_scale(600), 1);
    EXPECT_FLOAT_EQ(ElementCard::shown_scale(100), 0.5f);
}

TEST_F(ScreenTest, CarriesPilesWhileTheBagChanges) {
    // Maps an element to how many there are of it. A count of 0 still gets a tile.
    BagTiles::Counts bag{{2, 0}, {5, 3}, {30, 7}, {99, 1}}, chest;
    for (int kw = 31; kw <= 60; ++kw) bag[kw] = 1;  // so many that they scroll
    Row& sides = layer.make<Row>(16);
    sides.fill();
    std::string log;
    std::vector<BagSide*> made;
    for (const char* const name : {"bag", "chest"}) {
        BagSide& side = sides.make<BagSide>(name, nullptr, name, "nothing");
        side.set_stretch(1);
        // A side refuses what came from itself, so a tile dropped back where it started logs
        // nothing.
        side.zone.accepts_tile = [name](const TileDrag& tile) { return tile.from != name; };
        side.zone.dropped = [&log](const TileDrag& tile) {
            log += Text::format("%d of %d from %s ", tile.n, tile.kw, tile.from);
        };
        made.push_back(&side);
    }
    std::string from = "bag";
    int drag_n = DragTile::WHOLE_PILE;
    bool uses_up = false;
    // Declared before its body because tapped calls it and it hands tapped on to the tiles.
    std::function<void()> fill;
    const auto tapped = [&](int kw) {
        log += Text::format("tapped %d ", kw);
        if (!uses_up) return;
        bag.clear();
        fill();
    };
    fill = [&] {
        BagTiles::fill(made[0]->grid, made[0]->empty, bag, from, tapped, drag_n);
        BagTiles::fill(made[1]->grid, made[1]->empty, chest, "chest", [](int) {});
        frame();
    };
    fill();
    // Elements 2, 5 and 30 and the thirty from 31 to 60 make 33 tiles.
    ASSERT_EQ(made[0]->grid.inside().size(), 33u);  // there is no element 99
    EXPECT_FALSE(made[0]->empty.visible());
    EXPECT_TRUE(made[1]->empty.visible());
    // Looks the tile up anew each time, since a refill or scrolling may have moved it.
    const auto middle = [&made](std::size_t tile) { return made[0]->grid.inside()[tile]->screen_rect().centre(); };
    const glm::vec2 other_side = made[1]->zone.screen_rect().centre();

    // Carries a tile to the other side by finger or by mouse and returns what was logged, leaving
    // the log empty for the next round.
    const auto carry = [&](const glm::vec2& from, bool by_finger) {
        by_finger ? down(from) : pointer(InputEvent::Type::POINTER_DOWN, from);
        // The bag changes between the press and the first move, so the drag has to follow its
        // element and not the tile's old place.
        bag[1] = 4;  // another pile comes in before it, and its own grows
        bag[30] += 1;
        fill();
        // Goes a fifth of the way first, so that the drag has begun before it reaches the other
        // side.
        for (const float way : {0.2f, 1.0f}) {
            const glm::vec2 at = glm::mix(from, other_side, way);
            by_finger ? move(at) : pointer(InputEvent::Type::POINTER_MOVE, at);
        }
        by_finger ? up(other_side) : pointer(InputEvent::Type::POINTER_UP, other_side);
        frame();
        return std::exchange(log, {});
    };
    // Tile 2 is element 30 after 2 and 5. Its 7 grow to 8 during the drag, and the whole pile goes
    // along as it is at the drop.
    EXPECT_EQ(carry(middle(2), true), "8 of 30 from bag ");
    // Element 1 now comes first, so element 30 has moved from tile 2 to tile 3.
    EXPECT_EQ(carry(middle(3), false), "9 of 30 from bag ");
    // These reach the tiles with the refill inside carry, after the press, so even a tile that is
    // already held must take on the new values.
    from = "pot";
    drag_n = 1;
    EXPECT_EQ(carry(middle(3), true), "1 of 30 from pot ");
    // Tile 1 is element 2 with a count of 0. It can't be carried, but it still answers a tap.
    EXPECT_EQ(carry(middle(1), true), "");  // there is nothing of it
    tap(middle(1));
    EXPECT_EQ(std::exchange(log, {}), "tapped 2 ");
    const glm::vec2 pressed = middle(9);
    // A drag straight up scrolls the grid: it must neither carry the tile nor count as a tap on
    // it.
    down(pressed);
    move(pressed - glm::vec2(0, 20));
    move(pressed - glm::vec2(0, 90));
    up(pressed - glm::vec2(0, 90));
    frame();
    EXPECT_EQ(log, "");
    EXPECT_LT(middle(9).y, pressed.y - 50);
    frame(1);  // it has rolled on
    // From here on a tap clears the bag and refills the grid from within the tapped tile's own
    // callback, so removing that tile must not break the call still running.
    uses_up = true;
    // Scrolling has moved the tile, and a tap reaches it only where it is in view.
    Scroller::reveal(*made[0]->grid.inside()[9]);
    frame();
    tap(middle(9));  // takes itself away, and all others
    EXPECT_TRUE(made[0]->empty.visible()) << log << middle(9).y;
}
