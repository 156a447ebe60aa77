// What players do at a chest and at their cauldron, and what the panels ask for.
#include "engine/ui/screen_fixture.h"
#include "rules/spells/spell_recipes.h"
#include "rules/wire/content.h"
#include "screens/panels/cauldron_ask.h"
#include "screens/panels/cauldron_panel.h"
#include "screens/panels/chest_panel.h"
#include "screens/player_state.h"

namespace {

struct Panels : ScreenTest {
    Panels() {
        Content::load();
        state.set_inventory({{2, 5}, {21, 3}});
    }
    // What stands in it with that mark: "bag:2:5" is a pile.
    Control* marked(const std::string& mark) const {
        Control* found = nullptr;
        layer.walk([&](Node& node) {
            auto* const control = dynamic_cast<Control*>(&node);
            if (control && control->shown() && !control->going() && control->marks["census"].as_text() == mark)
                found = control;
            return true;
        });
        return found;
    }
    void press(const std::string& mark) {
        Control* const there = marked(mark);
        ASSERT_TRUE(there) << mark;
        tap(there->screen_rect().centre());
        frame();
    }
    void carry(const std::string& pile, const std::string& to) {
        const glm::vec2 from = marked(pile)->screen_rect().centre(), end = marked(to)->screen_rect().centre();
        pointer(InputEvent::Type::POINTER_DOWN, from);
        for (const float way : {0.3f, 1.0f}) pointer(InputEvent::Type::POINTER_MOVE, glm::mix(from, end, way));
        carrying();
        pointer(InputEvent::Type::POINTER_UP, end);
        frame();
    }
    std::string take_log() { return std::exchange(log, {}); }

    PlayerState state;
    std::string log;
    std::function<void()> carrying = [] {};
};

TEST_F(Panels, AskForPilesOfAChest) {
    ChestPanel& panel = layer.make<ChestPanel>(state, "carry-1", ChestPanel::Piles{{30, 2}, {5, 0}});
    panel.move_requested.connect(
        [this](int kw, int n, const std::string& to) { log += Text::format("%d of %d to %s ", n, kw, to); });
    frame();
    EXPECT_FALSE(marked("chest:5:0"));
    press("bag:2:5");
    press("chest:30:2");
    EXPECT_EQ(take_log(), "1 of 2 to chest 1 of 30 to bag ");
    carry("bag:2:5", "zone:chest");
    carry("chest:30:2", "zone:bag");
    carry("chest:30:2", "zone:chest");
    EXPECT_EQ(take_log(), "5 of 2 to chest 2 of 30 to bag ");

    const struct {
        bool ok;
        int in_bag;
        const char* shows;
    } answers[] = {{false, 0, "bag:2:5"}, {true, -1, "bag:2:5"}, {true, 4, "bag:2:4"}};
    for (const auto& answer : answers) {
        panel.apply_move(answer.ok, 2, answer.in_bag, {{2, 1}, {30, 2}});
        EXPECT_TRUE(marked(answer.shows)) << answer.shows;
        EXPECT_EQ(marked("chest:2:1") != nullptr, answer.ok);
    }
}

TEST_F(Panels, ShakeTheFullPileThatTakesNoMore) {
    std::vector<PlayerState::Pile> bag{{60, 999}};
    for (int kw = 1; kw < 60; ++kw) bag.push_back({kw, 1});
    state.set_inventory(bag);
    ChestPanel& panel = layer.make<ChestPanel>(state, "carry-1", ChestPanel::Piles{{60, 3}});
    const auto shakes = [this] {
        const Control& tile = *marked("bag:60:999")->inside()[0];
        const glm::vec2 rests = tile.position();
        frame(0.06);
        return tile.position() != rests;
    };
    frame();
    EXPECT_FALSE(shakes());
    panel.apply_move(true, 60, 999, {{60, 3}});
    EXPECT_TRUE(shakes());
    EXPECT_LT(marked("bag:60:999")->screen_rect().end().y, screen.size().y);  // far down in the bag
}

TEST_F(Panels, AskWithinTheScreenHoweverAPhoneIsTurned) {
    CauldronAsk::ask(layer, {.name = "offer",
                             .headline = "You brewed Charcoal Blocking Tower. Add it to your spell book?",
                             .filled = {"Add it"},
                             .plain = {"Not now"}});
    for (const glm::ivec2& size : {glm::ivec2(844, 390), glm::ivec2(390, 844), glm::ivec2(844, 390)}) {
        scene.root().set_size(size.x, size.y);
        frame();
        const Rect card = marked("offer")->inside()[0]->screen_rect();
        EXPECT_GE(card.at.x, 0);
        EXPECT_LE(card.end().x, screen.size().x);
    }
}

struct Brews : Panels {
    CauldronPanel& open(const BrewRules::Tosses& tosses = {}) {
        CauldronPanel& panel = layer.make<CauldronPanel>(state, tosses);
        panel.drop_requested.connect([this](int kw) { log += Text::format("%d ", kw); });
        panel.close_requested.connect([this] { log += "closed "; });
        frame();
        return panel;
    }
    void answer(const std::string& mark) {
        for (int i = 0; i < 4; ++i) frame(0.1);  // a question takes no click at once
        press(mark);
    }
};

TEST_F(Brews, AreBegunOnlyByWhoKnowsWhatItCosts) {
    CauldronPanel& panel = open();
    press("bag:2:5");
    EXPECT_EQ(panel.asking(), "first-drop");
    tap({830, 380});  // beside it
    key(Key::ESCAPE);
    panel.want_drop(21);
    EXPECT_EQ(panel.asking() + take_log(), "first-drop");
    answer("ask:plain");
    EXPECT_EQ(panel.asking() + take_log(), "");
    press("bag:2:5");
    answer("ask:filled");
    press("bag:2:5");  // before the area has answered
    EXPECT_EQ(take_log(), "2 2 ");
    key(Key::ESCAPE);
    EXPECT_EQ(take_log(), "closed ");  // nothing is in it yet
}

TEST_F(Brews, TakeWhatIsCarriedOverThem) {
    CauldronPanel& panel = open({2});
    bool ring = false;
    carrying = [&] { ring = panel.ring_showing(); };
    carry("bag:21:3", "zone:cauldron");
    EXPECT_EQ(take_log(), "21 ");
    EXPECT_TRUE(ring && !panel.ring_showing());
    EXPECT_GT(panel.zone().screen_rect().at.x, panel.pouch().screen_rect().end().x);

    panel.set_seq({2, 21});
    EXPECT_EQ(panel.chip_kws(), (std::vector<int>{2, 21}));
    panel.set_seq(SpellRecipes::filled("fireball", {}));
    ASSERT_TRUE(panel.is_done());
    carry("bag:21:3", "zone:cauldron");
    press("bag:2:5");
    EXPECT_EQ(take_log() + panel.message_text(), "");
}

TEST_F(Brews, SayWhatIsUsedUp) {
    CauldronPanel& panel = open({2});
    state.set_inventory_one(2, 0);
    frame();
    carry("bag:2:0", "zone:cauldron");
    EXPECT_EQ(panel.message_text(), "");
    press("bag:2:0");
    EXPECT_EQ(panel.message_text() + take_log(), "You don't have any more of that");
    const Control& picture = *marked("bag:21:3")->inside()[0];
    const Rect still = picture.rect();
    panel.show_refusal("Just a moment", 21);
    frame(0.05);
    EXPECT_NE(picture.rect(), still);
    frame(2.85);
    EXPECT_EQ(picture.rect(), still);
    EXPECT_EQ(panel.message_text(), "Just a moment");
    frame(0.2);
    EXPECT_EQ(panel.message_text(), "");
    state.set_inventory_one(2, 4);
    EXPECT_TRUE(marked("bag:2:4"));
}

TEST_F(Brews, AreLostOnlyByWhoWantsIt) {
    CauldronPanel& panel = open({2, 21});
    press("cauldron_close");
    EXPECT_EQ(panel.asking(), "leave");
    EXPECT_TRUE(showing<Label>("Stop brewing? The 2 things in the pot will be lost."));
    answer("ask:filled");
    EXPECT_EQ(panel.asking() + take_log(), "");
    panel.request_close();
    frame();
    CauldronAsk::answer(*panel.question(), "ask:plain")->press();
    EXPECT_EQ(take_log(), "closed ");
    EXPECT_EQ(CauldronPanel::leave_words(1), "Stop brewing? The thing in the pot will be lost.");
}

}  // namespace
