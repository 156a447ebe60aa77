// What an arena puts over the HUD, and when that goes again.
#include "screens/arena/arena_ui.h"

#include <gtest/gtest.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "rules/wire/content.h"
#include "scene/scene.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "ui/screen.h"

namespace {

// Puts an ArenaUI over a HUD and feeds it messages as a realm would. The UI is optional because it
// can be made only after the visitor has come, and it is declared last so that it goes before
// everything it was given.
class OverTheRing : public testing::Test {
protected:
    OverTheRing() {
        Content::load();
        state.set_spells({"fireball"});
        visitor.come();
        ui.emplace(visitor.client(), state, hud, gate, news);
    }
    // The realm goes first in each step, and the scene then draws what it brought. Rounding may
    // add one step at the end, so the tests leave some room around their times.
    void run(double seconds) {
        for (; seconds > 0; seconds -= 0.02) {
            visitor.realm.frame();
            scene.frame(0.02);
        }
    }
    // Cards and questions are found by name among the children of the layer above the HUD.
    bool shows(const char* what) const { return hud.above()->child(what) != nullptr; }
    bool is_held_back() { return visitor.client().controls->is_held_back(); }

    // The ring begins at x 3, and one step east takes the visitor into it.
    Visitor visitor{R"({"regions": [{"id": "ring", "type": "arena", "rect": {"x": 3, "y": 0, "w": 4, "h": 6},
        "arena": {"mode": "duel"}}]})"};
    Scene scene;
    Screen screen{scene};
    PlayerState state;
    Hud& hud = scene.root().make<Layer>(10).make<Hud>(&state);
    HudGate gate;
    NewsGate news;
    std::optional<ArenaUI> ui;
};

TEST_F(OverTheRing, AForfeitTakesThePlaceOfWhoFightsWhom) {
    // The intro holds the two fighters, and the versus message then brings up their card.
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "intro", "fighters": ["me", "ann"]})");
    visitor.hear("arena_versus", R"({"regionId": "ring", "a": "ann", "b": "me"})");
    run(1);
    EXPECT_TRUE(shows("VersusCard"));
    // Comes one second into the versus card, so the result has to replace a card that is still up.
    visitor.hear("arena_state",
                 R"({"regionId": "ring", "state": "over", "winnerId": "me", "endsAt": 9, "left": 9000})");
    run(2.5);  // the first card would have ended
    EXPECT_FALSE(shows("VersusCard"));
    EXPECT_TRUE(shows("ResultCard"));
    // While a card is up, the controls are held back and the HUD's gate is closed. Both must be
    // undone when it goes.
    EXPECT_TRUE(is_held_back());
    EXPECT_FALSE(gate.shows());
    // The result card is gone 4 s after the message, although that gave the arena 9000 ms more.
    run(1.5);
    EXPECT_FALSE(shows("ResultCard"));
    EXPECT_FALSE(is_held_back());
    EXPECT_TRUE(gate.shows());
}

TEST_F(OverTheRing, NobodyFightsBehindACard) {
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "intro", "fighters": ["me", "ann"]})");
    visitor.hear("arena_versus", R"({"regionId": "ring", "a": "ann", "b": "me"})");
    run(0.1);
    EXPECT_TRUE(is_held_back());
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "fighting", "fighters": ["me", "ann"]})");
    // No frame has run since the message: the controls must be free at once, while the card itself
    // may take up to half a second to go.
    EXPECT_FALSE(is_held_back());
    EXPECT_TRUE(gate.shows());
    run(0.5);
    EXPECT_FALSE(shows("VersusCard"));
}

TEST_F(OverTheRing, TheQuestionGoesWithItsArea) {
    // An empty arena asks whoever steps into it.
    visitor.hear("arena_state", R"({"regionId": "ring", "state": "empty"})");
    visitor.client().body->step(Way::EAST);
    run(0.1);
    EXPECT_TRUE(shows("ArenaQuestion"));
    EXPECT_TRUE(is_held_back());
    // The question goes without an answer here, so its hold on the controls has to be released by
    // this way too, or the player could not walk on.
    visitor.client().forget_area();
    run(0.1);
    EXPECT_FALSE(shows("ArenaQuestion"));
    EXPECT_FALSE(is_held_back());
}

// It hangs over whoever reads it.
TEST_F(OverTheRing, ASignIsSeenThroughUnlessItIsRead) {
    visitor.take_steps();
    visitor.update(R"({"entityId": "sign", "kind": "signpost", "x": 2, "y": 3, "layer": 0, "carry": false,
        "title": "The square", "text": "North: the great door."})");
    run(1);
    EXPECT_TRUE(hud.sign.visible());
    EXPECT_EQ(hud.sign.opacity(), 1);
    // A step makes the sign fade to 0.2 within 0.3 s, and standing still for a second brings it
    // back.
    visitor.client().body->step(Way::WEST);
    run(0.3);
    EXPECT_NEAR(hud.sign.opacity(), 0.2f, 0.001f);
    run(1);
    EXPECT_EQ(hud.sign.opacity(), 1);
    run(4);
    EXPECT_NEAR(hud.sign.opacity(), 0.2f, 0.001f) << "once it was read";

    // The same entity id, so this changes the sign that is already there. With a spellId it stays
    // at full opacity even after a minute.
    visitor.update(R"({"entityId": "sign", "kind": "signpost", "x": 2, "y": 3, "layer": 0, "carry": false,
        "title": "Fireball", "text": "Two words.", "spellId": "fireball"})");
    run(60);
    EXPECT_TRUE(hud.sign.visible());
    EXPECT_EQ(hud.sign.opacity(), 1) << "a recipe";
    // A hint for placing something makes even a recipe fade, since the player has to see the
    // ground to tap on it.
    hud.placing.say("Tap where you want the Fire Tower");
    run(0.3);
    EXPECT_NEAR(hud.sign.opacity(), 0.2f, 0.001f);
}

}  // namespace
