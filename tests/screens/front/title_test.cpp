// The title as players meet it: what its buttons say and do, and how a realm that has no room lets them in by itself.
#include "client/session/device_choices.h"
#include "core/clock.h"
#include "core/files.h"
#include "engine/ui/screen_fixture.h"
#include "own_folder.h"
#include "screens/front/title_screen.h"
#include "screens/manual/page.h"

// Tries the title by itself, with no flow behind it: the signals it sends are merely counted, so
// pressing Start leads nowhere and the title stays. Time moves by hand, and `pass` takes the clock
// and the frames forward together. The tests set a notice, a preparation or a realm's name, and
// look at the words, the buttons and the counts that follow.
struct TitleTest : ScreenTest {
    TitleTest() {
        PlayerFiles::set_root(folder);
        title.realm_retry.connect([this] { ++retries; });
        title.start_pressed.connect([this] { ++starts; });
    }
    ~TitleTest() override {
        // Developer mode is not held by the fixture and would reach into the next test.
        DevMode::set_on(false);
        std::filesystem::remove_all(folder);
    }

    void pass(int seconds) {
        // Ten steps to the second, 100 ms on the clock and 0.1 s for the frame. The two must
        // agree, since notices are due by the clock.
        for (int i = 0; i < seconds * 10; ++i) {
            clock.advance_ms(100);
            frame(0.1);
        }
    }
    Button* button(const std::string& text) const { return showing<Button>(text); }
    bool reads(const std::string& text) const { return showing<Label>(text) != nullptr; }

    const std::string folder = own_folder("title");
    // Declared before the title, so that the title is made while this clock already runs.
    Clock::ByHand clock;
    TitleScreen& title = layer.make<TitleScreen>();
    int retries = 0, starts = 0;
};

const JoinRefusal FULL{"REALM_FULL", "players", "Every path is crowded.", 60, {}};

TEST_F(TitleTest, CountsDownOnceToTheNextTry) {
    title.show_realm_notice(FULL, Clock::now_ms() + 14'000);
    EXPECT_TRUE(reads("Every path is crowded."));
    EXPECT_TRUE(reads("Trying again in 14 s"));
    ASSERT_TRUE(button("Realm full"));
    EXPECT_TRUE(button("Realm full")->is_disabled());
    pass(13);
    EXPECT_EQ(retries, 0);
    // Sixteen seconds in all, two past the due time, and still a single try: the countdown must
    // not ask again while it waits for an answer.
    pass(3);
    EXPECT_EQ(retries, 1);
    EXPECT_TRUE(reads("Trying again now"));

    title.clear_realm_notice();
    EXPECT_FALSE(title.has_realm_notice());
    ASSERT_TRUE(button("Start Game"));
    EXPECT_FALSE(button("Start Game")->is_disabled());
}

TEST_F(TitleTest, AsksForATryThatIsDueOnlyWhenItStands) {
    // Already due when it is set, yet the signal may not come from within this call, where the
    // caller isn't done; it comes with the frames after it.
    title.show_realm_notice(FULL, Clock::now_ms() - 5);
    EXPECT_EQ(retries, 0);
    frame();
    pass(3);
    EXPECT_EQ(retries, 1);

    // With no time given there is no countdown, so the count stays at one. The empty message is
    // replaced by the title's own sentence.
    title.show_realm_notice({"REALM_OFFLINE", "", "", 60, {}});
    pass(90);
    EXPECT_EQ(retries, 1);
    EXPECT_TRUE(button("Realm closed"));
    EXPECT_TRUE(reads("The realm is closed for now."));
}

TEST_F(TitleTest, TakesNobodyAwayFromAScreenOverIt) {
    Panel& over = layer.make<Panel>();
    over.fill();
    over.set_pointer(Control::Pointer::STOPS);
    title.show_realm_notice(FULL, Clock::now_ms() + 2000);
    pass(10);
    EXPECT_EQ(retries, 0);
    // The try fell due eight seconds ago and was held back, not dropped: it comes once the title
    // is uncovered.
    over.free_now();
    pass(2);
    EXPECT_EQ(retries, 1);
}

TEST_F(TitleTest, KeepsANoticeUntilThePlayerWasAway) {
    title.set_preparing("Fetching the people…");
    EXPECT_TRUE(button("Start Game")->is_disabled());
    EXPECT_TRUE(reads("Fetching the people…"));
    title.show_notice("Your account has been deleted");
    // The end of the preparation may clear its own words, but not the notice that came meanwhile.
    title.set_preparing("");
    EXPECT_TRUE(reads("Your account has been deleted"));
    EXPECT_FALSE(button("Start Game")->is_disabled());

    Platform& device = Platform::current();
    // The notice arrives while the player is away, and the return is told twice, as resumed and as
    // focused. Neither may clear what nobody has read yet.
    device.paused();
    title.show_notice("Playing on another device");  // meanwhile
    device.resumed();
    device.focused(true);  // of the same return
    EXPECT_TRUE(reads("Playing on another device"));
    // Now the player leaves with the notice standing, so the return clears it, even though the
    // preparation hides it at that moment. The last check looks underneath.
    device.focused(false);
    title.set_preparing("Fetching the people…");
    device.focused(true);
    EXPECT_TRUE(reads("Fetching the people…"));
    title.set_preparing("");
    EXPECT_FALSE(reads("Playing on another device"));
}

TEST_F(TitleTest, NamesTheRealmAndLetsDevelopersChange) {
    int chosen = 0;
    title.realm_pressed.connect([&chosen] { ++chosen; });
    title.set_realm_name("Staging");
    frame();
    const glm::vec2 chip = button("Realm · Staging")->screen_rect().centre();
    tap(chip);
    frame();
    EXPECT_EQ(chosen, 0);
    DevMode::set_on(true);
    // Hiding and showing the title makes it take note of the changed developer mode.
    title.set_visible(false);
    title.set_visible(true);
    frame();
    tap(chip);
    frame();
    EXPECT_EQ(chosen, 1);
    title.set_realm_name("");
    EXPECT_TRUE(button("Realm · Quillhaven"));
}

TEST_F(TitleTest, SaysWhyTheRealmWasLostBesideNoButton) {
    const std::string why = "Connection lost — couldn't get back into the realm. Try again in a moment.";
    title.show_notice(why);
    for (const int width : {390, 640, 667, 740, 844}) {
        const Manual::NotchedPhone phone(width, width < 400 ? 844 : 360, 0);
        // The narrowest phone stands upright, 390 by 844; the others lie on their side and are 360
        // high.
        scene.root().set_size(phone.window().width, phone.window().height);
        frame();
        const Label& words = *showing<Label>(why);
        const Rect foot = words.screen_rect(), realm = button("Realm · Quillhaven")->screen_rect();
        // The label can be wider than its words, which are centred in it. In a label of 300, words
        // 200 wide end at 250, and that is the edge that must stay clear of the button.
        const float end = words.to_screen({(words.size().x + words.style().width(why)) / 2, 0}).x;
        EXPECT_TRUE(end < realm.at.x || foot.at.y >= realm.end().y) << width << ": " << foot << ", " << realm;
    }
}

TEST_F(TitleTest, LetsKeysIn) {
    key(Key::TAB);
    const Button& start = *button("Start Game");
    EXPECT_FALSE(start.box() == start.box_in(Button::State::NORMAL)) << "nobody sees where Enter would lead";
    key(Key::ENTER);
    EXPECT_EQ(starts, 1);
    key(Key::TAB);
    EXPECT_TRUE(button("Account")->has_focus());
}

TEST_F(TitleTest, FadesAwayAndHearsNothingMore) {
    frame();
    const glm::vec2 start = button("Start Game")->screen_rect().centre();
    // Goes empty when the title is freed, after which the `title` reference may no longer be used.
    const Handle<TitleScreen> fading(title);
    title.dissolve(1);
    // The title is still almost opaque here, but has stopped listening from the moment it began to
    // fade.
    tap(start);
    frame();
    EXPECT_EQ(starts, 0);
    EXPECT_GT(title.opacity(), 0.9f);
    pass(2);
    EXPECT_FALSE(fading);
}
