// A talk on the screen, as a hand goes through it.
#include "screens/talk/dialogue_view.h"

#include "core/clock.h"
#include "core/json.h"
#include "engine/ui/screen_fixture.h"
#include "rules/wire/content.h"
#include "screens/elements/model_picture.h"
#include "screens/player_state.h"
#include "screens/talk/give_picker.h"

namespace {

// The view's signals are written into told as words, in the order they come, each with a space
// after it: the second reply and then the way out leave "choice 1 bye ". take() empties it, so a
// check sees what came since the take before.
class Talking : public ScreenTest {
protected:
    Talking() {
        Content::load();
        view.choice_made.connect([this](int reply) { told += Text::format("choice %d ", reply); });
        view.choice_picked.connect([this](int reply, int kw) { told += Text::format("pay %d with %d ", reply, kw); });
        view.advance_requested.connect([this] { told += "on "; });
        view.leave_requested.connect([this] { told += "bye "; });
        view.closed.connect([this] { told += "closed "; });
    }
    void say(const std::string& line) { view.show_line(*Json::read(line)); }
    // The clock and the frames move on together, 50 ms at a step, so that what reads the clock and
    // what adds up frame times agree. A time between two steps is rounded up, and what rounding
    // leaves in left can add one more frame, so leave a margin.
    void pass(double seconds) {
        for (double left = seconds; left > 0; left -= 0.05) {
            clock.advance_ms(50);
            frame(0.05);
        }
    }
    std::string take() { return std::exchange(told, {}); }

    // The button with that mark, if it can be seen.
    Button* button(const std::string& census) const {
        Button* found = nullptr;
        view.walk([&](Node& node) {
            auto* const one = dynamic_cast<Button*>(&node);
            if (one && one->shown() && !one->going() && one->marks["census"].as_text() == census) found = one;
            return true;
        });
        return found;
    }
    // The tap goes to a point on the screen, so a button covered by something else would not get
    // it. When the button is missing, ASSERT_TRUE leaves only this helper; the test itself goes
    // on.
    void press(const std::string& census) {
        ASSERT_TRUE(button(census)) << census;
        tap(button(census)->screen_rect().centre());
    }

    static constexpr glm::vec2 BESIDE{600, 20};
    Clock::ByHand clock;
    PlayerState state;
    DialogueView& view = layer.make<DialogueView>(&state);
    std::string told;
};

TEST_F(Talking, BringsTheRepliesOnceTheWordsAreOut) {
    say(R"({"kind": "witch", "text": "Would you like to learn the spell?", "choices": ["Yes", "No", {"text": "Why?"}]})");
    pass(0.05);
    EXPECT_FALSE(button("talk:0") || button("talk:bye"));
    tap(BESIDE);  // so soon it meant the line before
    EXPECT_TRUE(view.typing());
    // The first tap came 0.05 seconds after the line, the next comes at 0.2: somewhere between the
    // two, taps begin to count.
    pass(0.15);
    tap(BESIDE);
    EXPECT_FALSE(view.typing());
    EXPECT_TRUE(button("talk:0") && button("talk:2") && button("talk:bye"));
    tap(BESIDE);
    EXPECT_EQ(take(), "");  // only a reply answers
    press("talk:1");
    press("talk:bye");
    EXPECT_EQ(take(), "choice 1 bye ");
}

TEST_F(Talking, GoesOnByATapAndLetsThePlayerLeaveWhenNothingFollows) {
    say(R"({"kind": "witch", "text": "Soup."})");
    pass(1);
    EXPECT_FALSE(button("talk:bye"));
    tap(BESIDE);
    EXPECT_EQ(take(), "on ");
    // No next line follows the tap, and once WAY_OUT_SEC is over the button to leave shows. The
    // tenth on top keeps the check clear of the limit itself.
    pass(DialogueView::WAY_OUT_SEC + 0.1);
    press("talk:bye");
    EXPECT_EQ(take(), "bye ");
    say(R"({"text": "Late, but here."})");
    pass(1);
    EXPECT_FALSE(button("talk:bye"));
}

TEST_F(Talking, KeepsTheLastWordsUntilTheyAreRead) {
    const Value end =
        *Json::read(R"({"exitLine": "Mind the lid on your way out, dear. It bites whoever is in a hurry."})");
    say(R"({"kind": "witch", "text": "Hm."})");
    view.show_end(end);
    // The linger time starts when the words are out, not at show_end, or the view would be closed
    // by now.
    pass(DialogueView::END_LINGER_SEC + 0.2);  // they are still being said
    EXPECT_TRUE(view.is_open());
    pass(1);
    // A line that comes after the end calls it off: five seconds later the view is still open.
    say(R"({"text": "Wait!"})");
    pass(5);
    EXPECT_TRUE(view.is_open());
    view.show_end(end);
    pass(2.4);
    EXPECT_TRUE(view.is_open());
    tap(BESIDE);
    tap(BESIDE);
    // Nothing was taken before this, so it covers the whole test: the view closed once, and
    // neither tap asked to go on.
    EXPECT_EQ(take(), "closed ");
    view.show_line(end);
    EXPECT_EQ(take(), "");
}

TEST_F(Talking, DragsALongListWithoutAnswering) {
    Value choices = Value::array();
    for (int i = 0; i < 30; ++i) choices.push(Text::format("Reply %d", i));
    const Value thirty = Value::object({{"kind", "witch"}, {"text", "?"}, {"choices", choices}});
    view.show_line(thirty);
    pass(0.5);
    const glm::vec2 at = button("talk:5")->screen_rect().centre();
    down(at);
    // The pointer goes in small steps and ends 30 above where it came down; letting go there must
    // not choose a reply. The second drag, sent as pointer events, ends after 16.
    for (const float by : {6.0f, 12.0f, 30.0f}) move(at - glm::vec2(0, by));
    up(at - glm::vec2(0, 30));
    EXPECT_EQ(take(), "");
    pointer(InputEvent::Type::POINTER_DOWN, at);
    for (const float by : {6.0f, 12.0f, 16.0f}) pointer(InputEvent::Type::POINTER_MOVE, at - glm::vec2(0, by));
    pointer(InputEvent::Type::POINTER_UP, at - glm::vec2(0, 16));
    EXPECT_EQ(take(), "");
    say(R"({"text": "!", "choices": ["Yes"]})");  // it comes late, after the drag
    pass(0.5);
    press("talk:0");
    EXPECT_EQ(take(), "choice 0 ");

    view.show_line(thirty);
    pass(0.5);
    click(at);
    EXPECT_TRUE(take().starts_with("choice "));
}

TEST_F(Talking, ShowsThingsAsLargeAsTheirRows) {
    // At all three counts the picture is 6 lower than its row. Its width is 48 with six replies
    // and equal to its height with 8 and 24.
    for (const std::size_t count : {6, 8, 24}) {
        Value choices = Value::array();
        for (std::size_t i = 0; i < count; ++i) choices.push(Value::object({{"text", "A chest"}, {"kind", "chest"}}));
        view.show_line(Value::object({{"kind", "witch"}, {"text", "?"}, {"choices", choices}}));
        pass(0.5);
        const Control& row = *button("talk:1");
        const glm::vec2 picture = row.first<ModelPicture>()->size();
        EXPECT_FLOAT_EQ(picture.y, row.size().y - 6) << count;
        EXPECT_FLOAT_EQ(picture.x, count == 6 ? 48 : picture.y) << count;
    }
}

TEST_F(Talking, PaysWithOneOfSeveral) {
    // 4 and 44 are both asked for and held, 55 is asked for but not held, 2 is held but not asked
    // for. The picker shows the first three, 55 with a count of 0, and leaves out 2.
    state.set_inventory({{4, 2}, {44, 1}, {2, 12}});
    say(R"({"kind": "oba", "text": "!", "choices": [{"text": "Bed", "pick": [4, 44, 55]}, "Lamp"]})");
    pass(0.5);
    press("talk:0");
    frame();
    GivePicker* picker = view.picker();
    ASSERT_TRUE(picker);
    EXPECT_TRUE(button("bag:4:2") && button("bag:44:1") && button("bag:55:0"));
    EXPECT_FALSE(button("bag:2:12"));
    EXPECT_FALSE(picker->drop_zone().accepts(TileDrag{2, 1, "bag"}.write(), {}));
    press("give_close");
    EXPECT_FALSE(view.picker());
    frame();

    press("talk:0");
    frame();
    picker = view.picker();
    press("bag:44:1");
    pass(0.5);
    EXPECT_FALSE(picker->drop_zone().accepts(TileDrag{4, 1, "bag"}.write(), {}));  // while it asks
    ASSERT_TRUE(showing<Button>("Give it"));
    tap(showing<Button>("Give it")->screen_rect().centre());
    // The record was not emptied before, so this also shows that opening, closing and opening
    // again signalled nothing.
    EXPECT_EQ(take(), "pay 0 with 44 ");
    // The picker stays until the next line comes but takes nothing more, so the wish is not paid
    // twice.
    EXPECT_FALSE(picker->drop_zone().accepts(TileDrag{4, 1, "bag"}.write(), {}));
    say(R"({"text": "Thank you."})");
    EXPECT_FALSE(view.picker());
}

TEST_F(Talking, LeavesAWayOutBesideALongWish) {
    say(R"({"text": "!", "choices": [{"text": "Could you weave a rug for my cat, and a second one?", "pick": [1, 2, 3, 4, 5]}]})");
    pass(0.5);
    press("talk:0");
    // The third size repeats the first, so the layout has to find its way back as well. The edges
    // are compared with the screen as it is after the frame.
    for (const glm::ivec2 size : {glm::ivec2(844, 1826), {1826, 844}, {844, 1826}}) {  // the phone is turned
        scene.root().set_size(size.x, size.y);
        frame();
        ASSERT_TRUE(button("give_close"));
        EXPECT_LE(button("give_close")->screen_rect().end().x, screen.size().x) << size.x;
        EXPECT_LE(view.picker()->drop_zone().screen_rect().end().y, screen.size().y) << size.x;
    }
}

}  // namespace
