// The spells at hand.
#include "screens/hud/spell_bar.h"

#include <gmock/gmock.h>

#include "core/clock.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"
#include "scene/scene.h"
#include "screens/hud/status_row.h"
#include "screens/player_state.h"
#include "ui/screen.h"

namespace {

using testing::ElementsAre;

class AtHand : public testing::Test {
protected:
    AtHand() {
        Content::load();
        state.set_spells({"fireball", "healing"});
        state.set_spell_bar({"fireball", "healing", "", "unknown"}, true);
        bar.cast_requested.connect([this](const std::string& spell) { asked.push_back(spell); });
        bar.card_requested.connect([this](const std::string& spell) { asked.push_back("card " + spell); });
        run(0.04);
    }
    void run(double seconds) {
        for (; seconds > 0; seconds -= 0.02) {
            scene.frame(0.02);
            clock.advance_ms(20);
        }
    }
    void key(Key key) {
        InputEvent event{.type = InputEvent::Type::KEY_DOWN};
        event.key = key;
        scene.put_in(event);
        run(0.04);
    }
    void pay_for(const char* spell, int casts) {
        std::vector<PlayerState::Pile> piles;
        for (const auto& [kw, count] : Spells::needs_of(spell)) piles.push_back({kw, count * casts});
        state.set_inventory(piles);
    }

    Clock::ByHand clock;
    Scene scene;
    Screen screen{scene};
    PlayerState state;
    Layer& layer = scene.root().make<Layer>(10);
    SpellBar& bar = layer.make<SpellBar>(&state);
    std::vector<std::string> asked;
};

TEST_F(AtHand, AreLitByWhatTheBagPaysFor) {
    EXPECT_FALSE(bar.is_lit("fireball"));
    pay_for("fireball", 2);
    EXPECT_TRUE(bar.is_lit("fireball"));
    EXPECT_EQ(bar.button("fireball")->marks["census"].as_text(), "bar:fireball:lit:2");
    EXPECT_FALSE(bar.button("unknown"));
    Button* const button = bar.button("fireball");
    state.set_spell_bar({"healing", "fireball"}, true);
    EXPECT_NE(bar.button("fireball"), button);  // slots are dressed anew, not moved
    bar.set_swimming(true);
    EXPECT_FALSE(bar.button("fireball")->shown());
}

TEST_F(AtHand, ShowTheirCardWhenTheyAreHeldAndTellATapFromItInSlowFrames) {
    const glm::vec2 at = bar.button("healing")->screen_rect().centre() * screen.scale();
    const auto press = [&](InputEvent::Type type) {
        scene.put_in({.type = type, .at = at, .button = PointerButton::LEFT});
        scene.frame(0.25);
    };
    press(InputEvent::Type::POINTER_DOWN);
    scene.frame(0.25);
    press(InputEvent::Type::POINTER_UP);
    EXPECT_THAT(asked, ElementsAre("healing"));
    press(InputEvent::Type::POINTER_DOWN);
    run(0.5);
    press(InputEvent::Type::POINTER_UP);
    EXPECT_THAT(asked, ElementsAre("healing", "card healing"));
}

TEST_F(AtHand, AreCastByATapOrTheirKey) {
    bar.button("healing")->press();
    key(Key::DIGIT_1);
    key(Key::DIGIT_3);  // an empty slot
    EXPECT_THAT(asked, ElementsAre("healing", "fireball"));
    Control& question = layer.make<Control>();
    question.fill();
    question.set_pointer(Control::Pointer::STOPS);
    run(0.04);
    key(Key::DIGIT_1);
    EXPECT_EQ(asked.size(), 2);
}

TEST_F(AtHand, RestAfterACast) {
    bar.rest(0.5);
    key(Key::DIGIT_1);
    EXPECT_TRUE(asked.empty());
    run(0.6);
    key(Key::DIGIT_1);
    EXPECT_THAT(asked, ElementsAre("fireball"));
}

TEST(StatusRow, CountsDownWhatLiesOnThePlayer) {
    Content::load();
    Clock::ByHand clock;
    Scene scene;
    const Screen screen(scene);
    StatusRow& row = scene.root().make<Layer>(1).make<StatusRow>();
    Statuses statuses;
    statuses.put({.id = "shielded", .ends_ms = Clock::now_ms() + 17'400, .amount = 6, .data = {}});
    statuses.put({.id = "slowed", .ends_ms = Clock::now_ms() + 1200, .amount = 0.5, .data = {}});
    row.set_statuses(statuses);
    const auto words = [&row] {
        std::vector<std::string> all;
        for (const auto& chip : row.children())
            if (!chip->going() && dynamic_cast<const Control&>(*chip).visible())
                all.push_back(chip->first<Label>()->text());
        return all;
    };
    EXPECT_THAT(words(), ElementsAre("Slowed 2", "Shield 18"));
    float room = 150;
    row.room = [&room] { return room; };
    row.set_statuses(statuses);
    EXPECT_THAT(words(), ElementsAre("2", "18"));
    room = 80;
    row.set_statuses(statuses);
    EXPECT_THAT(words(), ElementsAre("2"));
    row.room = {};
    for (int i = 0; i < 15; ++i) {
        clock.advance_ms(100);
        scene.frame(0.1);
    }
    EXPECT_THAT(words(), ElementsAre("Shield 16"));
    row.set_statuses({});
    EXPECT_FALSE(row.visible());
}

}  // namespace
