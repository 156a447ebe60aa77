// The realm screen: how the realms do, as they tell it, and invites that are looked up before anybody goes anywhere.
#include "screens/front/realm_screen.h"

#include "client/build_settings.h"
#include "client/session/director_link.h"
#include "engine/ui/screen_fixture.h"

// Opens the realm screen by itself and feeds its directory by hand. `open` has to come first,
// since `screen_shown` is null until then; it also gathers in `went` what the screen sends out.
// The tests then change what the directory tells, or type and press, and look for the words that
// the screen shows.
struct RealmScreenTest : ScreenTest {
    void open(bool dev = false) {
        screen_shown = &layer.make<RealmScreen>(directory, RealmScreen::Options{.current = here, .dev = dev});
        screen_shown->invite_entered.connect(
            [this](const std::string& director, const std::string& code) { went += code + " to " + director; });
        frame();
    }
    void press(const std::string& text) {
        ASSERT_TRUE(showing<Button>(text)) << text;
        showing<Button>(text)->press();
        frame();
    }

    const std::string here{BuildSettings::LIVE_DIRECTOR_URL};
    const std::string oak = "wss://oak.quillhaven.example/director/";
    DirectorLink link{open_socket};
    RealmDirectory directory{link};
    RealmScreen* screen_shown = nullptr;
    std::string went;
};

TEST_F(RealmScreenTest, ShowsHowEachRealmDoes) {
    open();
    directory.info_changed(here, RealmInfo{true, 40, 40, ""});
    EXPECT_TRUE(showing<Label>("full right now"));
    EXPECT_TRUE(showing<Label>("You're here"));
    // No info takes back what was told before, so the old "full" must not stay on the row.
    directory.info_changed(here, std::nullopt);
    EXPECT_FALSE(showing<Label>("full right now"));
}

TEST_F(RealmScreenTest, LooksAnInviteUpAndGoesWhereItLeads) {
    std::string asked;
    directory.resolve_override = [&](const std::string& code) {
        asked += code + " ";
        return code == "TREE-7FKB" ? InvitedTo{"oak", "Oak", oak, ""} : InvitedTo{};
    };
    open();
    press("Enter an invite code");
    // Six characters are too few, so the screen answers by itself and `asked` stays empty.
    type("grave7");
    press("Go");
    EXPECT_TRUE(showing<Label>("An invite code has eight letters and numbers, like TREE-7FKB."));
    EXPECT_EQ(asked, "");
    // The field has kept both its text and the focus: GRAVE7 and these two make GRAV-E7AB.
    type("ab");
    key(Key::ENTER);
    frame();
    EXPECT_TRUE(showing<Label>("That code didn't open anything — check it with whoever gave it to you."));
    EXPECT_EQ(std::exchange(asked, {}), "GRAV-E7AB ");
    EXPECT_TRUE(layer.first<Field>()->is_editing());
    EXPECT_EQ(went, "");

    screen_shown->debug_open_invite("tree 7fkb");
    press("Go");
    EXPECT_EQ(went, "TREE-7FKB to " + oak);
}

TEST_F(RealmScreenTest, TriesADevelopersOwnAddressLast) {
    // No lookup finds anything here, so the address has to come from the realm typed beside the
    // code.
    directory.resolve_override = [](const std::string&) { return InvitedTo{}; };
    open(true);
    screen_shown->debug_open_invite("tree7fkb", "oak");
    press("Go");
    EXPECT_EQ(went, "TREE-7FKB to " + oak);
}
