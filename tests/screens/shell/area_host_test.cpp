// What comes up by itself over an area, and when: stories of a few minutes, with all that the shell puts there.
#include "screens/shell/area_host.h"

#include <chrono>
#include <thread>

#include "client/area/visitor.h"
#include "client/travel/travel.h"
#include "core/text.h"
#include "engine/ui/screen_fixture.h"
#include "screens/elements/got_reveal.h"
#include "screens/player_state.h"
#include "screens/shell/title_warmup.h"

namespace {

struct Evening : ScreenTest {
    explicit Evening(const glm::ivec2& window = {844, 390}) {
        scene.root().set_size(window.x, window.y);
        scene.draws = false;
        visitor.realm.sign_in();
        state.set_spells({"fireball"});
        area.open();
        for (int frames = 0; !area.hud_gate.shows() && frames < 10'000; ++frames) {
            pass(TestRealm::FRAME_MS);
            std::this_thread::sleep_for(std::chrono::microseconds(500));  // for those who build the area beside it
        }
        pass(1000);
    }
    ~Evening() override {
        area.close();
        layer.free_now();
    }

    void pass(int ms) {
        for (; ms > 0; ms -= TestRealm::FRAME_MS) {
            visitor.realm.frame();
            area.frame(TestRealm::FRAME_MS / 1000.0);
            frame(TestRealm::FRAME_MS / 1000.0);
        }
    }
    void hear(const char* type, const std::string& payload) { visitor.realm.tell_client(type, *Json::read(payload)); }
    void find(int kw) { hear("inventory_update", Text::format(R"({"kw": %d, "quantity": 1, "first": true})", kw)); }
    void put_away() {
        if (auto* const card = layer.first<GotReveal>()) card->dismissed();
    }

    void fly(bool on) { area.client()->travel->flying_changed(on); }
    void arena(const std::string& facts) { hear("arena_state", R"({"regionId": "ring", )" + facts + "}"); }
    void open_book() { layer.first<Hud>()->buttons.pressed("spells"); }

    std::string on_screen() {
        std::vector<std::string> seen;
        if (const auto* const book = layer.first<StuffPanel>(); book && book->visible()) seen.emplace_back("the book");
        for (const char* words :
             {"Hello!", "You found Bellflower!", "You found Mushroom!", "New quest", "Quest complete", "VERSUS",
              "Ada wins!", "One", "Two", "You learned the Healing spell!", "Ben is knocking on your door",
              "You fell in the Glade", "No room"})
            if (showing<Label>(words)) seen.emplace_back(words);
        return Text::join(seen, " and ");
    }

    struct Moment {
        std::function<void()> happens;
        int ms;
        const char* on_screen;
    };
    void live(const std::vector<Moment>& story) {
        for (const Moment& moment : story) {
            moment.happens();
            pass(moment.ms);
            EXPECT_EQ(on_screen(), moment.on_screen) << "moment " << &moment - story.data();
        }
    }

    Visitor visitor{R"({"regions": [{"id": "ring", "type": "arena", "rect": {"x": 1, "y": 1, "w": 6, "h": 6},
        "arena": {"mode": "duel"}}]})"};
    PlayerState state;
    TitleWarmup warmup{visitor.realm.session, "", scene.root()};
    AreaHost area{visitor.realm.session, state, warmup, layer, {}, visitor.realm.line()};
};

TEST_F(Evening, OfANewPlayerBeginsWithHowToWalk) {
    EXPECT_TRUE(showing<Label>("Walk with W, A, S, D, run with Shift"));
}

struct FrenchKeyboard : Platform {
    FrenchKeyboard() { _become_current(); }
    ~FrenchKeyboard() override { _stop_being_current(); }
    Key letter_on(Key key) const override { return key == Key::W ? Key::Z : key == Key::A ? Key::Q : key; }
};
struct EveningInFrance : private FrenchKeyboard, Evening {};
TEST_F(EveningInFrance, BeginsWithTheLettersThatStandThere) {
    EXPECT_TRUE(showing<Label>("Walk with z, q, s, d, run with Shift"));
}

struct UprightEvening : Evening {
    UprightEvening() : Evening({390, 844}) {}
};
TEST_F(UprightEvening, OfANewPlayerLeavesNoWordAlone) {
    const auto* const words = showing<Label>(
        "Drag on the left to walk, on the right to look around,\nscroll to come closer, click on people to talk");
    ASSERT_TRUE(words);
    EXPECT_LT(words->size().y, 3 * words->style().line_height());
}

TEST_F(Evening, WithATalkAGiftAndAFlight) {
    live({
        {[&] { hear("dialogue_line", R"({"characterId": "ann", "text": "Hello!"})"); }, 1000, "Hello!"},
        {[&] {
             hear("quest_update", R"({"questId": "first-steps", "state": "done"})");
             find(16);
             hear("dialogue_end", R"({"characterId": "ann"})");
         },
         5000, "You found Bellflower!"},
        {[&] { put_away(); }, 1000, "Quest complete"},
        {[&] { find(2); }, 500, "Quest complete"},
        {[] {}, 3000, "You found Mushroom!"},
        {[&] { fly(true); }, 500, ""},
        {[&] { hear("quest_update", R"({"questId": "into-the-wilds", "isNew": true})"), find(16); }, 1000, ""},
        {[&] { fly(false); }, 1000, "You found Bellflower!"},
        {[&] { put_away(); }, 1000, "New quest"},
        {[] {}, 3000, ""},
        {[&] { open_book(), hear("quest_update", R"({"questId": "into-the-wilds", "state": "done"})"); }, 1000,
         "the book"},
        {[&] { layer.first<StuffPanel>()->closed(); }, 1000, "Quest complete"},
    });
}

TEST_F(Evening, WithTwoWordsFromTheRealm) {
    const auto say = [&](const char* words) { return [this, words] { area.say(words, 7); }; };
    live({
        {say("One"), 1000, ""},  // they read how to walk
        {[&] { hear("dialogue_line", R"({"characterId": "ann", "text": "Hello!"})"); }, 7000, "Hello!"},
        {say("Two"), 1000, "Hello!"},
        {[&] { hear("dialogue_end", R"({"characterId": "ann"})"); }, 1000, "One"},
        {[] {}, 7000, "Two"},
        {[] {}, 7000, ""},
    });
}

TEST_F(Evening, WithADeathOfWhichTheRealmHasWords) {
    live({
        {[] {}, 7000, ""},
        {[&] { hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})"); }, 100, ""},
        {[&] { area.say("One", 7); }, 3000, ""},
        {[&] { hear("player_revived", R"({"entityId": "me", "x": 2, "y": 2})"); }, 2000, "You fell in the Glade"},
        {[] {}, 7000, "One"},
    });
}

// Nobody can read under a card, and a refusal has its own time.
TEST_F(Evening, WithWordsThatAreCoveredAndReplaced) {
    live({
        {[] {}, 7000, ""},
        {[&] { open_book(), area.say("One", 7); }, 9000, "the book"},
        {[&] { layer.first<StuffPanel>()->closed(); }, 4000, "One"},
        {[&] { layer.first<Hud>()->toast.show("No room", 3); }, 2900, "No room"},
        {[&] { find(2); }, 9000, "You found Mushroom!"},
        {[&] { put_away(); }, 1000, "One"},
        {[] {}, 2500, ""},
    });
}

TEST_F(Evening, WithASpellThatFindsNoSlot) {
    live({
        {[&] { hear("dialogue_line", R"({"characterId": "ann", "text": "Hello!"})"); }, 1000, "Hello!"},
        {[&] { hear("spell_update", R"({"spellId": "healing", "first": true, "slot": -1})"); }, 1000, "Hello!"},
        {[&] { hear("dialogue_end", R"({"characterId": "ann"})"); }, 1000,
         "the book and You learned the Healing spell!"},
        {[&] { put_away(); }, 1000, "the book"},
    });
}

TEST_F(Evening, ThatEndsInADuel) {
    live({
        {[&] { arena(R"("state": "fighting", "fighters": ["me", "ann"])"); }, 100, ""},
        {[&] { hear("spell_update", R"({"spellId": "healing", "first": true, "slot": -1})"); }, 1000, ""},
        {[&] { area.leave(); }, 1000, ""},  // with all that was still to be told
    });
}

TEST_F(Evening, WithAKnockDuringADuel) {
    live({
        {[&] {
             arena(R"("state": "fighting", "fighters": ["me", "ann"])");
             hear("knock_request", R"({"knockId": "k", "fromName": "Ben"})");
         },
         1000, ""},
        {[&] { arena(R"("state": "idle", "fighters": [])"); }, 1000, "Ben is knocking on your door"},
    });
}

TEST_F(Evening, WithADuelOverTheBook) {
    live({
        {[&] { arena(R"("state": "waiting", "fighters": ["me"])"), open_book(); }, 100, "the book"},
        {[&] {
             arena(R"("state": "intro", "fighters": ["me", "ann"], "endsAt": 3, "left": 2500)");
             hear("arena_versus", R"({"regionId": "ring", "a": "ann", "b": "me", "endsAt": 3})");
         },
         1500, "VERSUS"},
        {[&] { arena(R"("state": "fighting", "fighters": ["me", "ann"])"); }, 2500, ""},
        {[&] { find(2), hear("quest_update", R"({"questId": "first-steps", "isNew": true})"); }, 1000, ""},
        {[&] { arena(R"("state": "over", "winnerId": "me", "endsAt": 9, "left": 9000)"); }, 1500, "Ada wins!"},
        {[] {}, 3000, "You found Mushroom!"},
        {[&] { put_away(); }, 1000, "New quest"},
    });
}

}  // namespace
