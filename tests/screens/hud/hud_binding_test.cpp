// The HUD over an area: it shows what is told there, and what is pressed goes there.
#include "screens/hud/hud_binding.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "client/rounds/rounds.h"
#include "client/rounds/tag_game.h"
#include "scene/scene.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "ui/screen.h"

namespace {

class OverAnArea : public testing::Test {
protected:
    explicit OverAnArea(const char* area = "{}") : visitor(area) {
        visitor.come();
        binding.emplace(visitor.client(), state, hud);
    }
    void run(double seconds) {
        for (; seconds > 0; seconds -= 0.02) {
            visitor.realm.frame();
            scene.frame(0.02);
        }
    }
    std::string words(const Control& in) const { return in.first<Label>()->text(); }
    void answer(const std::string& with) {
        scene.root().walk([&with](Node& node) {
            auto* const button = dynamic_cast<Button*>(&node);
            if (button && !button->going() && button->text() == with) button->press();
            return true;
        });
    }

    Visitor visitor;
    Scene scene;
    Screen screen{scene};
    PlayerState state;
    Hud& hud = scene.root().make<Layer>(10).make<Hud>(&state);
    std::optional<HudBinding> binding;
};

TEST_F(OverAnArea, PutsDownWhatIsCarried) {
    EXPECT_FALSE(hud.put_down.shown());
    visitor.update(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "carrying": "chest"})");
    run(0.3);
    EXPECT_TRUE(hud.put_down.shown());
    hud.put_down.pressed();
    run(0.1);
    EXPECT_THAT(visitor.realm.heard, testing::Contains("put_down_intent"));
}

TEST_F(OverAnArea, LetsACountdownWipeAwayNothingButItself) {
    TagGame& tag = *visitor.client().tag;
    hud.toast.show("Somebody is in there");
    tag.tag_notice("Can't get the butcher back for 9 s", 0.6);
    EXPECT_EQ(words(hud.toast), "Somebody is in there");
    tag.tag_notice("You're it!", 3);
    EXPECT_EQ(words(hud.toast), "You're it!");
}

TEST_F(OverAnArea, AsksBeforeADoorEndsTheGameOfTag) {
    visitor.client().events.tag_portal_confirm("The Hollow", Cell{3, 2});
    visitor.client().events.tag_portal_confirm("The Hollow", Cell{3, 2});  // pushed against it once more
    run(0.1);
    EXPECT_TRUE(visitor.client().controls->is_held_back());
    answer("Go");
    run(0.1);
    EXPECT_EQ(visitor.realm.last["tag_portal_ok"]["x"].as_int(), 3);
    EXPECT_FALSE(visitor.client().controls->is_held_back());

    visitor.client().events.tag_portal_confirm("The Hollow", Cell{3, 2});
    EXPECT_TRUE(visitor.client().controls->is_held_back());
    visitor.area().set("areaId", "home");  // where the player was carried meanwhile
    visitor.hello_again();
    EXPECT_FALSE(visitor.client().controls->is_held_back());
}

TEST_F(OverAnArea, OffersHelpWhereNoWayLeadsOut) {
    const auto press = [&](Key which) {
        InputEvent event{.type = InputEvent::Type::KEY_DOWN};
        event.key = which;
        screen.put_in(event);
        run(0.1);
    };
    visitor.hear("no_way_out", "{}");
    run(0.1);
    press(Key::SPACE);  // whoever leaps in vain
    EXPECT_TRUE(visitor.client().controls->is_held_back());
    press(Key::ESCAPE);
    EXPECT_FALSE(visitor.client().controls->is_held_back());
    EXPECT_THAT(visitor.realm.heard, testing::Not(testing::Contains("help_out")));

    visitor.hear("no_way_out", "{}");
    run(0.1);
    press(Key::ENTER);
    EXPECT_THAT(visitor.realm.heard, testing::Contains("help_out"));
}

TEST_F(OverAnArea, StaysDarkUntilTheDeadAreAtHome) {
    ClientMain& client = visitor.client();
    run(1);
    visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})");
    run(3);
    client.me.wakes_at_home = true;
    client.forget_area();
    visitor.area().set("areaId", "home");
    visitor.hello_again();
    ASSERT_FALSE(client.scene->shows_area());
    scene.frame(0.5);
    EXPECT_EQ(hud.veil.opacity(), 1) << "over where the player died";
    while (!client.scene->shows_area()) run(0.02);
    run(1.2);
    EXPECT_FALSE(hud.veil.visible());
}

TEST_F(OverAnArea, TellsTheDeadWhereTheirThingsAre) {
    const struct {
        int had;
        const char *where, *left_there;
    } cases[] = {{5, R"("inLava": false)", "What fell out of your bag still lies there"},
                 {5, R"("inLava": true)", "What fell beside the lava still lies there"},
                 {0, R"("inLava": false)", ""}};
    for (const auto& c : cases) {
        state.set_inventory({{2, c.had}});
        visitor.hear("player_died", Text::format(R"({"entityId": "me", "x": 2, "y": 2, %s})", c.where));
        state.set_inventory({});
        run(3);
        EXPECT_FALSE(hud.toast.visible());
        hud.hide_stages();
        visitor.hear("player_revived", R"({"entityId": "me", "x": 2, "y": 2, "rise": true})");
        run(1);
        EXPECT_FALSE(hud.toast.visible()) << "while nobody can read it";
        hud.reveal_stages();
        run(2);
        EXPECT_EQ(words(hud.toast), "You fell in the Glade");
        const auto lines = hud.toast.first<Column>()->inside();
        EXPECT_EQ(dynamic_cast<Label&>(*lines[1]).text(), c.left_there);
        run(6);
    }
}

// The area tells it again to a new line, in case the old one was silent then.
TEST_F(OverAnArea, TellsOfADeathOnce) {
    run(20);                  // since the clock began
    state.set_inventory({});  // the realm has told so already
    visitor.hear("fell", R"({"place": "The Brink", "inLava": false, "leftThings": true, "agoMs": 7000})");
    run(1);
    EXPECT_EQ(words(hud.toast), "You fell in the Brink");
    EXPECT_EQ(dynamic_cast<Label&>(*hud.toast.first<Column>()->inside()[1]).text(),
              "What fell out of your bag still lies there");
    run(9);
    visitor.hear("fell", R"({"place": "The Brink", "inLava": false, "leftThings": true, "agoMs": 17000})");
    run(1);
    EXPECT_FALSE(hud.toast.visible()) << "an area that was started again tells it twice";
    run(20);
    visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})");
    visitor.hear("player_revived", R"({"entityId": "me", "x": 2, "y": 2, "rise": true})");
    run(9);
    ASSERT_FALSE(hud.toast.visible());
    visitor.hear("fell", R"({"place": "The Glade", "inLava": false, "agoMs": 9000})");
    run(1);
    EXPECT_FALSE(hud.toast.visible()) << "who has seen it knows";
    const Clock::ByHand woken(Clock::now_ms(), Clock::wall_ms() + 3'600'000);  // the laptop's lid was closed
    visitor.hear("fell", R"({"place": "The Glade", "inLava": false, "agoMs": 3000000})");
    run(1);
    EXPECT_EQ(words(hud.toast), "You fell in the Glade");
}

TEST_F(OverAnArea, TellsWhoeverIsSentHomeWhy) {
    visitor.hear("portal_result", R"({"entityId": "me", "destAreaId": "home", "reason": "moved"})");
    EXPECT_FALSE(hud.toast.visible()) << "on the way";
    run(3);
    EXPECT_EQ(words(hud.toast), "There was nowhere to stand. You are home.");
}

class OverAHollow : public OverAnArea {
protected:
    OverAHollow() : OverAnArea(R"({"areaType": "mini_game", "rules": ["cast:tower"], "miniGame": {"stopToWin": 9}})") {}
};

TEST_F(OverAHollow, TellsOnceWhatHelpsThere) {
    visitor.update(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0},
                      {"entityId": "golem", "x": 7, "y": 7, "layer": 0, "kind": "stone-golem"})");
    run(5);
    EXPECT_FALSE(hud.tip.visible());
    run(5);
    EXPECT_TRUE(hud.tip.visible());
    EXPECT_EQ(words(hud.tip), "Find the Lightning Tower scroll —\nit stops the golems");
    run(10);
    EXPECT_FALSE(hud.tip.visible());
}

TEST_F(OverAHollow, LeavesItsNewsBehind) {
    visitor.client().rounds->mini_game_notice("Stop 9 golems", true);
    EXPECT_TRUE(hud.toast.visible());
    visitor.area() = *Json::read(R"({"areaId": "village", "name": "The Village", "width": 9, "height": 9})");
    visitor.hello_again();
    EXPECT_FALSE(hud.toast.visible());

    hud.toast.show("It is locked");  // which holds here, too
    visitor.area().set("width", 8);
    visitor.hello_again();
    EXPECT_TRUE(hud.toast.visible());
}

}  // namespace
