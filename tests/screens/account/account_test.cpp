// The account's screen, as people use it: from signing up to signing out, on a realm in the test's hands.
#include <gmock/gmock.h>

#include "client/link/test_realm.h"
#include "client/models/face_catalogue.h"
#include "client/session/device_choices.h"
#include "client/session/sign_in.h"
#include "client/site/character_pack.h"
#include "engine/ui/screen_fixture.h"
#include "rules/things/character_seed.h"
#include "screens/account/account_flow.h"
#include "screens/account/age_screen.h"
#include "screens/account/appearance_box.h"
#include "screens/forms/form_field.h"

namespace {

using OpensAt = AccountFlow::Opening;
using testing::ElementsAre;

struct PlayGamesHere final : PlatformSignIn {
    std::string provider() const override { return "google_play"; }
    bool available() const override { return true; }
    Task<Value> sign_in(bool) override { co_return Value::object(); }
    std::string last_error() const override { return {}; }
};

}  // namespace

struct AccountTest : ScreenTest {
    void pass(int ms = 100) {
        for (; ms > 0; ms -= 20) {
            realm.frame();
            frame(0.02);
        }
    }
    void open(OpensAt opening) {
        screen_shown = &layer.make<AccountFlow>(realm.session, people, opening);
        screen_shown->closed.connect([this] {
            ++closed;
            screen_shown->free_now();  // whatever it is at
        });
        pass();
        realm.asked.clear();
    }
    PlayerAccount& player() {
        account.id = "ada";
        account.session_token = "token";
        account.display_name = "Ada";
        account.character_seed = "5eed5eed5eed5eed";
        account.under_13 = account.under_13.value_or(false);
        return account;
    }
    void open_signed_in(OpensAt opening = OpensAt::SIGN_UP) {
        realm.session.start_session();
        pass(200);
        realm.replies["whoami"] = {"account_info", player().to_record("")};
        realm.session.adopt(account);
        open(opening);
    }

    template <class T>
    T* find(const std::function<bool(const T&)>& is_it) const {
        T* found = nullptr;
        layer.walk([&](Node& node) {
            auto* const one = dynamic_cast<T*>(&node);
            if (one && one->shown() && is_it(*one)) found = one;
            return true;
        });
        return found;
    }
    bool reads(const std::string& text) const {
        return find<Label>([&](const Label& label) { return label.text() == text; });
    }
    Button* button(const std::string& text) const {
        return find<Button>([&](const Button& one) { return one.text() == text; });
    }
    void press(const std::string& text) {
        ASSERT_TRUE(button(text)) << text;
        tap(button(text)->screen_rect().centre());
        pass();
    }
    FormField& field(const std::string& placeholder = "") const {
        return *find<FormField>([&](const FormField& one) { return one.placeholder() == placeholder; });
    }
    void write(const std::string& placeholder, const std::string& text) {
        click(field(placeholder).screen_rect().centre());
        field(placeholder).select(0, 100);
        key(Key::DELETE);
        type(text);
    }
    AppearanceBox& box() const { return *layer.first<AppearanceBox>(); }
    void step(std::string_view key) {
        tap(box().button(key)->screen_rect().centre());
        pass();
    }
    void tell_age(const std::string& digits) {
        for (const char digit : digits) press(std::string(1, digit));
        press("Next");
        press("Yes");
    }

    TestRealm realm;
    CharacterPack people{realm.session.director};
    PlayerAccount account;
    AccountFlow* screen_shown = nullptr;
    int closed = 0;
};

// --- Signing up ---

TEST(DisplayNames, AreShortAndOfLettersInAnyScript) {
    for (const char* good : {"Quill", "Ada 2", "D'Artagnan-Wren Jr.", "Óba", "ほしぞら", " Al "})
        EXPECT_TRUE(AccountFlow::display_name_ok(good)) << good;
    for (const char* bad : {"", "A", "  A  ", "Quill!", "ada@tev.org", "ABCDEFGHIJKLMNOPQRSTU"})
        EXPECT_FALSE(AccountFlow::display_name_ok(bad)) << bad;
}

TEST_F(AccountTest, SignsUpWithTheLookThatThePlayerChose) {
    realm.session.start_session();
    open(OpensAt::SIGN_UP);
    tell_age("30");
    const struct {
        const char *name, *email, *password, *at, *refusal;
    } faults[] = {
        {"", "", "", "your name in Tev", "a name is required — it floats over your head in the world"},
        {"Quill!", "", "", "your name in Tev", "the name must be 2 to 20 letters, numbers or spaces"},
        {"Quill", "quill@tev.org", "", "password", "email and password are both required"},
        {"Quill", "quill@tev", "12345678", "email address", "that doesn't look like an email address"},
        {"Quill", "quill@tev.org", "1234567", "password", "password must be at least 8 characters"},
    };
    for (const auto& c : faults) {
        write("your name in Tev", c.name);
        write("email address", c.email);
        write("password", c.password);
        key(Key::ENTER);
        pass();
        EXPECT_TRUE(reads(c.refusal)) << c.refusal;
        EXPECT_TRUE(field(c.at).is_editing()) << c.refusal;
    }
    write("password", " 8 legs ");
    key(Key::ENTER);
    pass();

    const Appearance dealt = box().shown();
    EXPECT_TRUE(CharacterSeed::is_valid(box().seed_value()));
    EXPECT_EQ(dealt, FaceCatalogue::resolve({}, box().seed_value()));
    step("hair");
    const Appearance chosen = box().shown();
    EXPECT_NE(chosen.of("hair"), dealt.of("hair"));
    key(Key::ESCAPE);  // back to what was typed, as by the button
    pass();
    press("Sign Up");
    EXPECT_EQ(box().shown(), chosen);
    EXPECT_THAT(realm.asked, ElementsAre());

    realm.replies["signup_email"] = Reply::error("NAME_TAKEN");
    press("Begin");
    EXPECT_TRUE(reads("that name is already taken — try another"));
    EXPECT_FALSE(button("Begin")->is_disabled());
    press("Back");
    write("your name in Tev", "Quill II");
    press("Sign Up");
    EXPECT_FALSE(reads("that name is already taken — try another"));  // that was the other one

    realm.replies["signup_email"] = {"session_created",
                                     Value::object({{"accountId", "q"}, {"sessionToken", "new"}, {"isNew", true}})};
    realm.replies["set_appearance"] = {"appearance_set"};
    for (const Key by_keys_alone : {Key::TAB, Key::ENTER}) key(by_keys_alone);
    pass();
    EXPECT_THAT(realm.asked, ElementsAre("signup_email", "signup_email", "set_appearance"));
    EXPECT_EQ(realm.last["signup_email"]["password"], Value(" 8 legs "));
    EXPECT_EQ(realm.last["signup_email"]["under13"], Value(false));
    EXPECT_EQ(realm.last["set_appearance"]["hair"], Value(chosen.of("hair")));
    EXPECT_EQ(closed, 1);
}

// The realm has made the account, and the line broke before it could say so.
TEST_F(AccountTest, LogsInWhoeverNeverHeardThatTheySignedUp) {
    realm.session.start_session();
    open(OpensAt::SIGN_UP);
    tell_age("30");
    write("your name in Tev", "Quill");
    write("email address", "quill@tev.org");
    write("password", "eight legs");
    press("Sign Up");
    const Appearance chosen = box().shown();
    realm.replies["signup_email"] = Reply::hang_up();
    press("Begin");
    EXPECT_TRUE(reads("can't reach the realm — check your connection"));

    pass(5000);
    realm.asked.clear();
    realm.replies["login_email"] = {"session_created", Value::object({{"accountId", "q"}, {"sessionToken", "new"}})};
    realm.replies["set_appearance"] = {"appearance_set"};
    press("Begin");
    EXPECT_THAT(realm.asked, ElementsAre("login_email", "set_appearance"));
    EXPECT_EQ(realm.last["set_appearance"]["hair"], Value(chosen.of("hair")));
    EXPECT_EQ(closed, 1);
}

TEST_F(AccountTest, ShowsChildrenWhereTheAppsAreAndAsksThemAnew) {
    open(OpensAt::SIGN_UP);
    tell_age("12");
    EXPECT_TRUE(button("App Store"));
    press("Back");
    EXPECT_TRUE(reads("How old are you?"));
    tell_age("9");
    press("Log in with existing account");
    press("Create a new account");
    EXPECT_TRUE(reads("How old are you?"));
    EXPECT_THAT(realm.asked, ElementsAre());
}

// --- Signing in ---

TEST_F(AccountTest, SignsInAndSaysWhyNot) {
    realm.session.start_session();
    open(OpensAt::SIGN_IN);
    press("Login");
    EXPECT_TRUE(reads("email and password are both required"));
    press("Forgot your password?");
    EXPECT_TRUE(reads("type the email address on the account first, then press Forgot your password?"));
    EXPECT_THAT(realm.asked, ElementsAre());

    write("email address", " ada@tev.org ");
    realm.replies["request_password_reset"] = {"ack"};
    press("Forgot your password?");
    EXPECT_TRUE(
        reads("If ada@tev.org has a Quillhaven account, a reset link is on its way — check your inbox (and "
              "spam). It works for an hour."));

    write("password", "nine legs");
    realm.replies["login_email"] = Reply::error("BAD_CREDENTIALS");
    press("Login");
    EXPECT_TRUE(reads("incorrect email or password"));
    EXPECT_EQ(closed, 0);
    type("ten legs");
    realm.replies["login_email"] = {"session_created", Value::object({{"accountId", "a"}, {"sessionToken", "t"}})};
    press("Login");
    EXPECT_EQ(realm.last["login_email"]["password"], Value("ten legs"));
    EXPECT_EQ(closed, 1);
}

TEST_F(AccountTest, RemembersWhoSignedOutHere) {
    player().login_provider = "email";
    account.login_identity_email = "ada@tev.org";
    realm.session.records().remember_login(account);
    account.id = "ben";
    account.display_name = "Ben";
    account.login_provider = "google_play";
    realm.session.records().remember_login(account);
    open(OpensAt::SIGN_IN);

    const auto row_of = [this](const std::string& name) {
        return find<Label>([&](const Label& one) { return one.text() == name; })->screen_rect().centre();
    };
    tap(row_of("Ben"));
    EXPECT_TRUE(reads("Google Play Games sign-in isn't available in this build"));
    write("password", "old");
    tap(row_of("Ada"));
    EXPECT_EQ(field("email address").text(), "ada@tev.org");
    EXPECT_EQ(field("password").text(), "");
    EXPECT_TRUE(field("password").is_editing());

    const auto forget = [this] {
        Control* const icon =
            find<Control>([](const Control& one) { return one.above() && one.above()->least_size() == glm::vec2(28); });
        tap(icon->screen_rect().centre());
        pass();
    };
    forget();
    press("Cancel");
    EXPECT_TRUE(reads("Ada"));
    forget();
    press("Remove");
    EXPECT_FALSE(reads("Ada"));
    EXPECT_TRUE(reads("Ben"));
}

TEST_F(AccountTest, LeavesThePlatformToWhoeverOpenedIt) {
    realm.session.sign_in->set_platform(std::make_unique<PlayGamesHere>());
    open(OpensAt::SIGN_IN);
    int asked = 0;
    screen_shown->platform_sign_in_requested.connect([&] { ++asked; });
    press("Sign in with Google Play Games");
    EXPECT_EQ(asked, 1);
    screen_shown->show_platform_error("Play Games did not answer");
    EXPECT_TRUE(reads("Play Games did not answer"));
}

// --- The welcome ---

TEST_F(AccountTest, WelcomesWithANameThatTheRealmTakes) {
    player().login_provider = "google_play";
    account.welcome_pending = true;
    open_signed_in(OpensAt::WELCOME);
    EXPECT_FALSE(screen_shown->close_button.visible());
    realm.replies["set_display_name"] = Reply::error("NAME_TAKEN");
    write("", "Quill");
    press("Begin");  // which ends the typing, too
    EXPECT_TRUE(reads("that name is already taken — try another"));
    EXPECT_TRUE(realm.session.account().welcome_pending);
    EXPECT_EQ(realm.count("set_display_name"), 1);
    EXPECT_EQ(field().text(), "Ada");

    write("", "Quill");
    const glm::vec2 begin = button("Begin")->screen_rect().centre();
    down(begin);
    pass();  // the realm is quicker than the finger
    up(begin);
    pass();
    EXPECT_TRUE(reads("that name is already taken — try another"));
    EXPECT_EQ(closed, 0);

    realm.replies["set_display_name"] = {"ack"};
    write("", " Quill II ");
    press("Begin");
    pass();
    EXPECT_EQ(realm.last["set_display_name"]["displayName"], Value("Quill II"));
    EXPECT_EQ(realm.session.account().display_name, "Quill II");
    EXPECT_FALSE(realm.session.account().welcome_pending);
    EXPECT_EQ(closed, 1);
}

TEST_F(AccountTest, DealsChildrenTheirNames) {
    account.under_13 = true;
    open_signed_in(OpensAt::WELCOME);
    EXPECT_FALSE(find<FormField>([](const FormField&) { return true; }));
    realm.replies["reroll_display_name"] = {"display_name_rerolled", Value::object({{"displayName", "Misty Moss"}})};
    press("New name");
    EXPECT_TRUE(reads("Misty Moss"));
    press("Begin");
    EXPECT_THAT(realm.asked, ElementsAre("reroll_display_name"));
    EXPECT_EQ(closed, 1);
}

// --- The page ---

TEST_F(AccountTest, NeverOverwritesANameThatIsBeingTyped) {
    realm.answers["whoami"] = [this](const Value&) {
        Value info = player().to_record("");
        info.set("displayName", "Ada of the Realm");
        return Reply{.type = "account_info", .payload = info, .after_ms = 500};
    };
    open_signed_in();
    write("", "Quil");
    pass(1000);
    EXPECT_EQ(field().text(), "Quil");
    type("l");
    realm.replies["set_display_name"] = {"ack"};
    key(Key::ENTER);
    pass();
    EXPECT_EQ(realm.last["set_display_name"]["displayName"], Value("Quill"));

    write("", "Qu");
    key(Key::ESCAPE);
    pass();
    EXPECT_EQ(realm.count("set_display_name"), 1);
    EXPECT_FALSE(field().is_typed_into());
    EXPECT_EQ(field().text(), realm.session.account().display_name);
}

TEST_F(AccountTest, KeepsWhatTheRealmKeepsOfALook) {
    open_signed_in();
    const Appearance before = box().shown();
    realm.replies["set_appearance"] = {
        .type = "error", .payload = Value::object({{"code", "INVALID_APPEARANCE"}}), .after_ms = 300};
    step("shirt");
    EXPECT_NE(box().shown(), before);  // while it is being saved
    step("shirt");
    EXPECT_EQ(realm.count("set_appearance"), 1);
    EXPECT_EQ(realm.last["set_appearance"].size(), 8u);
    pass(400);
    EXPECT_EQ(box().shown(), before);
    EXPECT_TRUE(reads("that choice isn't available on this realm yet"));
}

TEST_F(AccountTest, IsScrolledByWhateverAFingerTouches) {
    open_signed_in();
    Scroller& page = *layer.first<Scroller>();
    const glm::vec2 yes = button("Yes")->screen_rect().centre();
    down(yes);
    for (int i = 1; i <= 16; ++i) move(yes - glm::vec2(0, 10 * i));
    up(yes - glm::vec2(0, 160));
    pass();
    EXPECT_GT(page.offset(), 0);
    EXPECT_FALSE(realm.session.account().plays_tag);
    EXPECT_EQ(realm.count("set_plays_tag"), 0);

    pass(1000);  // it runs on a little
    page.set_offset(0);
    pass();
    realm.replies["set_plays_tag"] = {"ack"};
    press("Yes");
    EXPECT_EQ(realm.last["set_plays_tag"]["playsTag"], Value(true));
}

TEST_F(AccountTest, CutsOffNoButtonInAnyWindow) {
    open_signed_in();
    for (const int width : {390, 600, 700, 768, 844, 1000}) {
        scene.root().set_size(width, 844);
        pass();
        const Rect page = layer.first<Scroller>()->screen_rect();
        for (const char* const key : {"character", "shirt"}) {
            const Rect step = box().button(key)->screen_rect();
            EXPECT_TRUE(step.at.x >= page.at.x && step.end().x <= page.end().x) << key << " at " << width;
        }
    }
}

TEST_F(AccountTest, OpensToDevelopersWhoHoldItsPattern) {
    open_signed_in();
    Scroller& page = *layer.first<Scroller>();
    page.set_offset(10'000);
    pass();
    const glm::vec2 pattern = button("Delete my account…")->screen_rect().centre() - glm::vec2(0, 50);
    down(pattern);
    move(pattern + glm::vec2(0, 8));
    move(pattern + glm::vec2(0, 30));  // scrolls
    pass(1500);
    up(pattern + glm::vec2(0, 30));
    EXPECT_FALSE(DevMode::on());
    page.set_offset(10'000);
    pass(1000);
    down(pattern);
    pass(1000);
    EXPECT_FALSE(DevMode::on());
    pass(500);
    up(pattern);
    EXPECT_TRUE(DevMode::on());
    page.set_offset(0);
    pass();
    EXPECT_TRUE(reads("Moving around"));
    press("Tap to go");
    EXPECT_EQ(ControlPref::current().word, "tap");
}

TEST_F(AccountTest, AsksBeforeAPlayerGoes) {
    account.login_provider = "email";
    open_signed_in();
    Scroller& page = *layer.first<Scroller>();
    page.set_offset(10'000);
    pass();
    const auto answer = [this](const char* text) {
        pass(400);  // a question takes no click at once
        press(text);
    };
    realm.replies["delete_account"] = Reply::error("RATE_LIMITED");
    press("Delete my account…");
    answer("Delete");
    EXPECT_TRUE(reads("too many attempts — try again shortly"));
    pass();
    EXPECT_LE(showing<Label>("too many attempts — try again shortly")->screen_rect().end().y,
              page.screen_rect().end().y);
    press("Sign out");
    answer("Cancel");
    press("Sign out");
    key(Key::ESCAPE);
    pass();
    ASSERT_EQ(closed, 0);
    EXPECT_FALSE(button("Cancel"));
    EXPECT_EQ(realm.count("logout"), 0);
    realm.replies["logout"] = {.type = "ack", .after_ms = 1000};
    press("Sign out");
    EXPECT_TRUE(reads("Sign out of Ada on this device?\nYou'll need the password to sign back in."));
    answer("Sign out");  // the one over the page
    EXPECT_TRUE(button("Signing out…"));
    pass(1000);
    EXPECT_EQ(realm.session.state(), AccountSession::NO_ACCOUNT);
    EXPECT_EQ(closed, 1);
}

// As the wizard that a realm makes for whoever starts it.
TEST_F(AccountTest, LetsWhoeverHasNoLoginComeBack) {
    open_signed_in();
    layer.first<Scroller>()->set_offset(10'000);
    pass();
    realm.replies["logout"] = {"ack"};
    press("Sign out");
    EXPECT_TRUE(reads("Sign out of Ada on this device?"));
    pass(400);  // a question takes no click at once
    press("Sign out");
    ASSERT_EQ(realm.session.state(), AccountSession::NO_ACCOUNT);

    open(OpensAt::SIGN_IN);
    const auto press_card = [this] {
        tap(find<Label>([](const Label& one) { return one.text() == "Ada"; })->screen_rect().centre());
        pass();
    };
    const Reply known = std::exchange(realm.replies["whoami"], Reply::error("UNAUTHENTICATED"));
    press_card();
    EXPECT_TRUE(reads("your session isn't valid — try signing in again"));
    realm.replies["whoami"] = known;
    press_card();
    EXPECT_EQ(realm.last["whoami"]["sessionToken"], Value("token"));
    EXPECT_EQ(realm.session.state(), AccountSession::SIGNED_IN);
    EXPECT_EQ(closed, 2);
}

// --- The age ---

TEST_F(AccountTest, KeepsTheAgeThatAnAccountOwes) {
    realm.session.start_session();
    pass(200);
    realm.session.adopt(player());
    AgeScreen& age = layer.make<AgeScreen>(realm.session, AgeScreen::Mode::FOR_ACCOUNT);
    std::vector<bool> answers;
    age.answered.connect([&](bool under_13) { answers.push_back(under_13); });
    pass();
    realm.replies["set_age_band"] = Reply::error("RATE_LIMITED");
    tell_age("12");
    EXPECT_TRUE(reads("too many attempts — try again shortly"));
    EXPECT_TRUE(answers.empty());

    for (const Key pressed : {Key::DIGIT_0, Key::DIGIT_1, Key::DIGIT_2, Key::DIGIT_3, Key::KEYPAD_4, Key::ENTER})
        key(pressed);
    EXPECT_TRUE(reads("Please tap your age in years"));  // of 123
    key(Key::BACKSPACE);
    tap(find<Button>([](const Button& one) { return one.marks["census"].as_text() == "age-delete"; })
            ->screen_rect()
            .centre());
    key(Key::DIGIT_3);
    key(Key::ENTER);
    EXPECT_TRUE(reads("You are 13, is that right?"));
    realm.replies["set_age_band"] = Reply::error("AGE_ALREADY_SET");
    key(Key::ENTER);
    pass();
    EXPECT_TRUE(answers.empty());  // one that was pressed twice
    key(Key::TAB);
    key(Key::ENTER);
    pass();
    EXPECT_THAT(answers, ElementsAre(false));
}
