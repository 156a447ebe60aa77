// What the player sees of what they gain.
#include "screens/shell/reveals.h"

#include <gtest/gtest.h>

#include "core/clock.h"
#include "rules/wire/content.h"
#include "scene/scene.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "ui/screen.h"

namespace {

class Gains : public testing::Test {
protected:
    Gains() {
        Content::load();
        frames(2);
    }
    void frames(int count) {
        for (; count > 0; --count) {
            scene.frame(0.02);
            clock.advance_ms(20);
        }
    }
    void get(int kw, int quantity, bool first = false) {
        const bool stood_still = state.inventory_count(kw) == quantity;
        state.set_inventory_one(kw, quantity);
        reveals.gather(kw, first, stood_still);
    }
    bool shows_card() const { return layer.first<GotReveal>() != nullptr; }

    Clock::ByHand clock;
    Scene scene;
    Screen screen{scene};
    Layer& layer = scene.root().make<Layer>(10);
    PlayerState state;
    Hud& hud = layer.make<Hud>(&state);
    NewsGate news;
    Reveals reveals{layer, hud, state, news};
};

TEST_F(Gains, OfOneMomentFlyTogether) {
    get(2, 6);
    get(3, 2);
    get(2, 7);
    frames(3);
    EXPECT_EQ(hud.flights.flight_kinds(), 0);
    frames(5);
    EXPECT_EQ(hud.flights.flight_kinds(), 2);
    frames(120);
    EXPECT_EQ(hud.flights.flight_kinds(), 0);
}

TEST_F(Gains, ThatAreNewAreShownOneAfterTheOther) {
    get(2, 1, true);
    get(3, 1, true);
    get(5, 4);
    frames(8);
    for (int card = 0; card < 2; ++card) {
        EXPECT_TRUE(shows_card()) << card;
        EXPECT_EQ(hud.flights.flight_kinds(), 0);
        reveals.dismiss();
        frames(2);
    }
    EXPECT_FALSE(shows_card());
    EXPECT_EQ(hud.flights.flight_kinds(), 3);
}

TEST_F(Gains, AreReadWithNothingBehindTheirTitle) {
    get(2, 1, true);
    frames(8);
    EXPECT_EQ(hud.quest_line.opacity(), 0);
    reveals.dismiss();
    frames(2);
    EXPECT_EQ(hud.quest_line.opacity(), 1);
}

TEST_F(Gains, BeyondTheBagAreSaidOnce) {
    state.set_inventory({{2, 999}, {3, 998}});
    get(2, 999);
    get(3, 999);
    frames(8);
    EXPECT_EQ(hud.flights.flight_kinds(), 1);  // the last one that fitted
    EXPECT_TRUE(hud.toast.visible());
}

TEST_F(Gains, ThatAreLostAgainFlyNowhere) {
    get(2, 1, true);
    frames(8);
    state.set_inventory_one(2, 0);
    reveals.dismiss();
    frames(2);
    EXPECT_EQ(hud.flights.flight_kinds(), 0);
}

TEST_F(Gains, WaitForTheEndOfATalk) {
    get(2, 1, true);
    frames(8);
    Hold talk = news.hold_back();
    get(3, 1, true);
    frames(8);
    EXPECT_FALSE(shows_card());
    talk.let_go();
    frames(2);
    EXPECT_TRUE(shows_card());
}

// One covers the screen, and the pack that bites behind it.
TEST_F(Gains, MakeWayForAFight) {
    constexpr int QUIET = static_cast<int>(Reveals::QUIET_SEC / 0.02);
    get(2, 1, true);
    frames(8);
    for (int bite = 0; bite < 2; ++bite) {
        reveals.was_hurt();
        get(3 + bite, 1, true);
        frames(QUIET - 5);
        EXPECT_FALSE(shows_card());
    }
    frames(10);
    EXPECT_TRUE(shows_card());
}

// The first one ends the first quest, whose gifts covered it at once.
TEST_F(Gains, LetThePlayersOwnSpellBeSeen) {
    reveals.has_cast();
    get(2, 1, true);
    frames(static_cast<int>(Reveals::CAST_SEC / 0.02) - 5);
    EXPECT_FALSE(shows_card());
    frames(10);
    EXPECT_TRUE(shows_card());
}

TEST_F(Gains, OfAllWaysToSendASpellAreOneCard) {
    get(2, 1, true);
    frames(8);
    for (const char* spell : {"healing-area", "healing", "healing-ahead", "gale"}) {
        state.add_spell(spell);
        reveals.learned(spell);
    }
    for (const char* title : {"You learned Healing and its variants!", "You learned the Gale spell!"}) {
        reveals.dismiss();
        frames(2);
        bool found = false;
        layer.walk([&](Node& node) {
            const auto* const label = dynamic_cast<Label*>(&node);
            found |= label && label->text() == title;
            return true;
        });
        EXPECT_TRUE(found) << title;
    }
    reveals.dismiss();
    frames(2);
    EXPECT_FALSE(reveals.any());
}

TEST(Names, AreListed) {
    EXPECT_EQ(Reveals::and_list({"Mushroom", "Stone", "Smooth Pebble"}), "Mushroom, Stone and Smooth Pebble");
    EXPECT_EQ(Reveals::and_list({"Stone"}), "Stone");
}

TEST(Hauls, StandInTwoRowsAtMost) {
    const glm::vec2 tile(52);
    for (std::size_t count = 1; count <= PickupFlights::FLY_MAX_KINDS; ++count) {
        const auto offsets = PickupFlights::haul_offsets(count, tile, 6);
        ASSERT_EQ(offsets.size(), count);
        for (std::size_t i = 0; i < count; ++i) {
            EXPECT_TRUE(offsets[i].x >= 0 && (offsets[i].y == 0 || offsets[i].y == -58));
            for (std::size_t j = 0; j < i; ++j) EXPECT_FALSE((Rect{offsets[i], tile}.meets({offsets[j], tile})));
        }
    }
}

}  // namespace
