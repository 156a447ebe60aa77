// What thumbs do on the screen, as the game hears it.
#include <gmock/gmock.h>

#include "core/clock.h"
#include "scene/scene.h"
#include "screens/hud/hud.h"
#include "ui/screen.h"

namespace {

class Thumbs : public testing::Test {
protected:
    Thumbs() {
        hud.stick.set_mode(ControlMode::named("camera"));
        hud.stick.direction_changed.connect([this](Way way) { told.push_back("way " + std::string(word_of(way))); });
        hud.stick.run_held.connect([this](bool on) { told.emplace_back(on ? "run" : "walk"); });
        hud.stick.stick_moved.connect([this](const glm::vec2& by) { offset = by; });
        hud.stick.tapped.connect([this](const glm::vec2&) { told.emplace_back("tap"); });
        hud.jump.pressed.connect([this] { told.emplace_back("jump"); });
        screen.listen(world, [this](ScreenEvent& event) { world_heard += event.presses(); });
        scene.frame(0.02);
    }

    void touch(InputEvent::Type type, const glm::vec2& at, int finger = 0) {
        InputEvent event{.type = type};
        event.finger = finger;
        event.button = PointerButton::LEFT;
        event.at = at * screen.scale();
        scene.put_in(event);
        scene.frame(0.02);
        clock.advance_ms(20);
    }
    void down(const glm::vec2& at, int finger = 0) { touch(InputEvent::Type::TOUCH_DOWN, at, finger); }
    void move(const glm::vec2& at, int finger = 0) { touch(InputEvent::Type::TOUCH_MOVE, at, finger); }
    void up(const glm::vec2& at, int finger = 0) { touch(InputEvent::Type::TOUCH_UP, at, finger); }
    std::vector<std::string> take_told() { return std::exchange(told, {}); }

    Clock::ByHand clock;
    Scene scene;
    Screen screen{scene};
    Node& world = scene.root().make<Node>("world");
    Hud& hud = scene.root().make<Layer>(10).make<Hud>();
    std::vector<std::string> told;
    glm::vec2 offset{0};
    int world_heard = 0;
};

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Thumbs, WalkRunAndStop) {
    const glm::vec2 thumb(150, 250);
    down(thumb);
    EXPECT_THAT(take_told(), IsEmpty());
    move(thumb + glm::vec2(40, 0));
    EXPECT_THAT(take_told(), ElementsAre("way east"));
    EXPECT_EQ(offset, glm::vec2(40, 0));
    move(thumb + glm::vec2(0, -84));
    EXPECT_THAT(take_told(), ElementsAre("way north", "run"));
    move(thumb + glm::vec2(0, -68));
    EXPECT_THAT(take_told(), IsEmpty());
    move({600, 100}, 1);  // another finger
    up(thumb);
    EXPECT_THAT(take_told(), ElementsAre("way ", "walk"));
    EXPECT_EQ(world_heard, 0);
}

TEST_F(Thumbs, TapTheWorldWhenTheyWereNeverPushed) {
    using enum InputEvent::Type;
    const struct {
        const char* who;
        bool is_mouse;
        int frames, frame_ms;
        bool aims, aims_at_last, is_tap;
    } cases[] = {
        {"a finger", false, 3, 20, false, false, true},
        {"a finger that rests", false, 15, 20, false, false, false},
        {"a finger that rests while the other hand takes a spell", false, 15, 20, false, true, false},
        {"a finger whose end comes a frame late", false, 1, 300, false, false, true},
        {"a finger that aims", false, 50, 20, true, true, true},
        {"a slow mouse", true, 50, 20, false, false, true},
    };
    for (const auto& c : cases) {
        bool aims = c.aims;
        hud.stick.aims = [&aims] { return aims; };
        touch(c.is_mouse ? POINTER_DOWN : TOUCH_DOWN, {150, 250});
        for (int i = 0; i < c.frames; ++i) {
            clock.advance_ms(c.frame_ms);
            scene.frame(c.frame_ms / 1000.0);
        }
        aims = c.aims_at_last;
        touch(c.is_mouse ? POINTER_UP : TOUCH_UP, {154, 250});
        EXPECT_EQ(take_told(), c.is_tap ? std::vector<std::string>{"tap"} : std::vector<std::string>{}) << c.who;
    }
}

TEST_F(Thumbs, LeaveTheWorldWhatIsNotTheirs) {
    down({600, 200});    // beside the stick's third
    down({150, 40}, 1);  // above it
    EXPECT_EQ(world_heard, 2);
    down(hud.buttons.button("spells")->screen_rect().centre(), 2);
    EXPECT_EQ(world_heard, 2);
    EXPECT_FALSE(hud.stick.is_held());
    hud.stick.set_mode(ControlMode::named("tap"));
    EXPECT_FALSE(hud.stick.shown());
    down({150, 250}, 3);
    EXPECT_EQ(world_heard, 3);
    for (const char* const link : {"LIVE", "STALLED"}) {
        ConnectionStatus status;
        status.state = link;
        hud.pill.show(status);
        scene.frame(0.02);
        down(hud.pill.screen_rect().centre(), 4);
        up(hud.pill.screen_rect().centre(), 4);
        EXPECT_EQ(world_heard, 4) << link;
    }
}

TEST_F(Thumbs, HoldOnWhileTheHudIsAwayAtADoor) {
    down({150, 250});
    move({110, 250});
    hud.hide_stages(0.2, true);
    for (int i = 0; i < 15; ++i) scene.frame(0.02);
    EXPECT_FALSE(hud.vitals.shown());
    take_told();
    move({150, 200});
    EXPECT_THAT(take_told(), ElementsAre("way north"));
    hud.hide_stages();
    EXPECT_THAT(take_told(), ElementsAre("way "));
}

TEST_F(Thumbs, JumpAtOnceAndOnlyOnce) {
    hud.set_jump(JumpPad::Does::JUMP);
    scene.frame(0.02);
    const glm::vec2 pad = hud.jump.screen_rect().centre();
    down(pad);
    down(pad, 1);
    EXPECT_THAT(take_told(), ElementsAre("jump"));
    hud.set_swimming(true);
    EXPECT_FALSE(hud.jump.owns_touch(0));
    EXPECT_FALSE(hud.jump.shown());
}

TEST(Toasts, KeepOutOfTheThumbsWay) {
    const std::vector<Rect> thumbs = {{{125, 189}, {142, 142}}, {{729, 255}, {78, 78}}, {{400, 100}, {50, 150}}};
    const Toast::Span span = Toast::free_span({844, 390}, thumbs, 254, 344);
    EXPECT_EQ(span.from, 275);
    EXPECT_EQ(span.to, 721);
    EXPECT_EQ(Toast::centre_in(844, span, 200), 422);
    EXPECT_EQ(Toast::centre_in(844, span, 400), 475);
}

}  // namespace
