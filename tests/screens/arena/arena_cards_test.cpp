// The cards of a fight, and the question before it.
#include <gtest/gtest.h>

#include "core/clock.h"
#include "rules/wire/content.h"
#include "scene/scene.h"
#include "screens/arena/arena_question.h"
#include "screens/arena/result_card.h"
#include "screens/arena/versus_card.h"
#include "ui/button.h"
#include "ui/screen.h"

namespace {

// Runs cards on a clock moved by hand, so that seconds pass without waiting for them.
class FightCards : public testing::Test {
protected:
    FightCards() { Content::load(); }
    void run(double seconds) {
        // Taking off 0.02 again and again leaves a tiny rest, and the margin of 0.001 keeps that
        // from adding a frame. Scene and clock advance by the same 20 ms, so timing by either one
        // agrees.
        for (; seconds > 0.001; seconds -= 0.02) {
            scene.frame(0.02);
            clock.advance_ms(20);
        }
    }
    // A fighter of whom just the id is known, with no look to draw.
    static Fighter unknown(const char* id) { return ArenaCards::fighter(id, nullptr); }

    Clock::ByHand clock;
    Scene scene;
    Screen screen{scene};
    Layer& layer = scene.root().make<Layer>(10);
};

TEST_F(FightCards, LastAsLongAsTheyAreTold) {
    EntityLook seen;
    seen.display_name = "Esmeralda Thistlewaite";
    const Fighter esme = ArenaCards::fighter("esme", &seen);
    // Both cards are told 1500 ms. The one with a fighter whose look is known stays 0.35 s longer.
    const struct {
        VersusFight fight;
        double sec;  // nobody draws here: a picture never comes
    } cases[] = {{{unknown("a"), unknown("b")}, 1.5}, {{esme, unknown("b")}, 1.85}};
    for (const auto& c : cases) {
        // The handle turns false once the card is freed, where a plain reference would dangle.
        Handle<VersusCard> card = layer.make<VersusCard>(c.fight, 1500);
        int finished = 0;
        card->finished.connect([&finished] { ++finished; });
        // Stops 0.1 s before the expected end and then 0.1 s after it, so the end is pinned from
        // both sides.
        run(c.sec - 0.1);
        EXPECT_TRUE(card);
        run(0.2);
        EXPECT_FALSE(card);
        EXPECT_EQ(finished, 1);
    }
}

TEST_F(FightCards, NameTheWinnerOnOneLine) {
    EntityLook seen;
    seen.display_name = "Esmeralda Thistlewaite-Moonbright";
    ResultCard& won = layer.make<ResultCard>(FightResult{.winner = ArenaCards::fighter("esme", &seen)});
    // The name keeps its first 15 characters, the space among them, and then gets three dots.
    EXPECT_EQ(won.words(), "Esmeralda Thist... wins!");
    const auto* const words = won.first<Label>();
    // Measured in the label's own style, the whole sentence has to fit into nine tenths of the
    // screen's width.
    EXPECT_LE(words->style().width(words->text()), 0.9f * screen.size().x);
    const auto* const slab = won.first<FighterSlab>();
    EXPECT_FLOAT_EQ(slab->child<Control>("Outline")->screen_rect().end().y, slab->screen_rect().end().y);
    // A result without a winner has words of its own.
    EXPECT_EQ(layer.make<ResultCard>(FightResult()).words(), "No winner this time!");
}

TEST_F(FightCards, TheQuestionTakesOneAnswer) {
    std::string answers;
    // Each answer adds a letter, so a second one would show as "yy" or "yn".
    Control& question = ArenaQuestion::ask(layer, Region(), [&answers](bool yes) { answers += yes ? 'y' : 'n'; });
    run(0.1);
    Button* const yes = question.first<Button>();
    yes->press();
    // Comes before another frame has run, while the button still exists. The question has to
    // remember that it was answered.
    yes->press();
    EXPECT_EQ(answers, "y");
    run(0.1);
    EXPECT_EQ(layer.child("ArenaQuestion"), nullptr);
}

}  // namespace
