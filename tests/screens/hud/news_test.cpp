// What the HUD says of tag, of rounds and of quests.
#include <gtest/gtest.h>

#include "client/effects/hurt_fx.h"
#include "core/clock.h"
#include "core/json.h"
#include "rules/wire/content.h"
#include "scene/scene.h"
#include "screens/hud/hud.h"
#include "ui/screen.h"

namespace {

Value json(const char* text) { return *Json::read(text); }

TEST(TagStrip, TellsHowTheGameStands) {
    using Glove = TagStrip::Line::Glove;
    const struct {
        const char* state;
        bool here, count;
        const char* words;
        Glove glove;
    } cases[] = {
        {R"({"hasIt": true, "youAreIt": true, "playingNow": 3})", true, false, "You are it", TagStrip::Line::SHOWN},
        {R"({"hasIt": true, "itName": "Ash", "playingNow": 3})", true, false, "Ash is it", TagStrip::Line::SHOWN},
        {R"({"hasIt": true, "itName": "Ash", "playingNow": 3})", true, true, "3 people playing tag now",
         TagStrip::Line::SHOWN},
        {R"({"youAreIt": true, "playingNow": 1})", true, false, "No one to play tag with", TagStrip::Line::SHOWN},
        {R"({"phase": "it_gone", "goneReason": "offline", "itName": "Ash"})", true, false, "Ash is offline",
         TagStrip::Line::DIMMED},
        {R"({"phase": "choosing", "playingNow": 4})", true, false, "Choosing a new player to be it",
         TagStrip::Line::HIDDEN},
        {"{}", false, true, "Tag can't follow you here", TagStrip::Line::DIMMED},
    };
    for (const auto& c : cases) {
        const TagStrip::Line line = TagStrip::line_for(json(c.state), c.here, c.count);
        EXPECT_EQ(line.words, c.words);
        EXPECT_EQ(line.glove, c.glove) << c.words;
    }
}

class News : public testing::Test {
protected:
    News() {
        Content::load();
        run(0.1);
    }
    void run(double seconds) {
        for (; seconds > 0; seconds -= 0.02) {
            scene.frame(0.02);
            clock.advance_ms(20);
        }
    }
    Clock::ByHand clock;
    Scene scene;
    Screen screen{scene};
    Hud& hud = scene.root().make<Layer>(10).make<Hud>();
};

TEST_F(News, OfTheMainQuestChangesItsLineWhenTheCardLands) {
    const auto line = [this] { return hud.quest_line.first<Label>()->text(); };
    hud.quest_line.set_main_quest(json(R"({"id": "a", "line": "Find Esmeralda"})"));
    EXPECT_TRUE(hud.quest_line.shown());
    hud.quest_cards.show_new_quest("The scales", true);
    hud.quest_line.set_main_quest(json(R"({"id": "b", "line": "Four dragon scales"})"));
    run(2.4);
    EXPECT_EQ(line(), "Find Esmeralda");
    run(0.3);
    EXPECT_EQ(line(), "Four dragon scales");
    EXPECT_FALSE(hud.quest_cards.is_flying());
    hud.quest_line.set_main_quest({});
    EXPECT_FALSE(hud.quest_line.visible());
}

TEST_F(News, OfABlowReddensTheHealthsEdgeAlone) {
    const auto& pill = *hud.vitals.first<Panel>();
    const BoxStyle before = pill.box();
    hud.vitals.pulse_health();
    run(0.04);
    BoxStyle now = pill.box();
    EXPECT_EQ(std::exchange(now.border, before.border), HurtFx::RED);
    EXPECT_EQ(now, before);
    run(0.5);
    EXPECT_EQ(pill.box(), before);
}

TEST_F(News, OfOtherQuestsFliesIntoThePlayersMenu) {
    for (const glm::ivec2& held : {glm::ivec2(844, 390), {390, 844}}) {
        scene.root().set_size(held.x, held.y);
        run(0.1);
        hud.quest_cards.show_new_quest("A rug for the cat", false);
        run(2.56);
        const glm::vec2 card = hud.quest_cards.first<Panel>()->screen_rect().centre();
        EXPECT_LT(glm::distance(card, {screen.size().x, 0}), 120) << "at a height of " << held.y;
        run(0.2);
    }
}

TEST_F(News, OfQuestsWaitsUntilItCanBeSeen) {
    hud.hide_stages();
    hud.quest_cards.show_quest_complete("A chest", {"Get one", "Put it down"});
    run(0.6);
    EXPECT_EQ(hud.quest_cards.waiting(), 1);
    hud.reveal_stages();
    run(0.5);
    EXPECT_TRUE(hud.quest_cards.is_flying());
    run(3.5);
    EXPECT_FALSE(hud.quest_cards.is_flying());
}

TEST_F(News, OfARoundCoversTheQuest) {
    hud.quest_line.set_main_quest(json(R"({"id": "a", "line": "Find Esmeralda"})"));
    const struct {
        const char *round, *words;
    } cases[] = {
        {R"({"brood": "fire hounds", "stopToWin": 20})", "Stop Fire hounds · 0 / 20"},
        {R"({"won": true, "rewardName": "Tower scroll"})", "The hollow is safe · take the Tower scroll by the tree"},
        {R"({"boss": {"kind": "fire-dragon", "name": "Old Ember", "hp": 40, "hpMax": 50}})", "Old Ember"},
        {R"({"boss": {"name": "Old Ember"}, "resetInSec": 118})", "Old Ember is dead"},
    };
    for (const auto& c : cases) {
        hud.round.show(json(c.round));
        EXPECT_EQ(hud.round.first<Label>()->text(), c.words);
        EXPECT_FALSE(hud.quest_line.visible());
    }
    hud.round.show(Value::object());
    EXPECT_TRUE(hud.quest_line.visible());
}

}  // namespace
