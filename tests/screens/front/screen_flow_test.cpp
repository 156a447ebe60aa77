// The steps from screen to screen: from the first start into the world, and back whatever happens there.
#include "screens/front/screen_flow.h"

#include "client/area_events.h"
#include "client/link/test_realm.h"
#include "client/session/realm_address.h"
#include "client/site/character_pack.h"
#include "core/page.h"
#include "engine/ui/screen_fixture.h"
#include "screens/account/account_flow.h"
#include "screens/account/age_screen.h"
#include "screens/front/realm_screen.h"
#include "screens/front/title_screen.h"
#include "screens/player_state.h"
#include "screens/runner/offline_runner.h"
#include "screens/shell/world_fetch.h"

namespace {

// Plays the whole way between title, account pages, world and offline run against a realm that
// answers inside the test. `World` stands in for the played area: it counts how often it is opened
// and left, and its `area` is where tests report a refusal or a loss. `pass` moves the realm and
// the screens on together, and nearly everything that is expected needs some of that time first.
// `sign_in` brings an account, `flow.start` asks for the world, and `lose` ends it, which needs an
// area that is open.
struct World final : PlayedArea {
    AreaEvents* events() override { return area ? &*area : nullptr; }
    void open() override {
        // Builds the events anew for each visit, so nothing connected to the last area hears this
        // one.
        area.emplace();
        ++opened;
    }
    void close() override { area.reset(); }
    void leave() override {
        area.reset();
        ++left;
    }
    void say(const std::string& words, double) override { said = words; }

    std::optional<AreaEvents> area;
    int opened = 0, left = 0;
    std::string said;
};

struct PhonesOwnSignIn final : PlatformSignIn {
    std::string provider() const override { return "google_play"; }
    bool available() const override { return true; }
    // Never waits for anything, so the answer is there as soon as the task runs.
    Task<Value> sign_in(bool) override {
        co_return Value::object({{"provider", "google_play"}, {"serverAuthCode", "code"}});
    }
    std::string last_error() const override { return {}; }
};

}  // namespace

struct ScreenFlowTest : ScreenTest {
    void pass(int ms = 100) {
        // Steps of 20 ms, the 0.02 s that the frame is told: 100 ms are five steps, and a rest is
        // rounded up to a whole one. The realm goes first, so that its answers can show in the
        // same step.
        for (; ms > 0; ms -= 20) {
            realm.frame();
            frame(0.02);
        }
    }
    bool reads(const std::string& text) const { return showing<Label>(text) || showing<Button>(text); }
    void press(const std::string& text) {
        Button* const button = showing<Button>(text);
        // A failed assertion leaves this helper but not the test that called it, so the lines
        // after a `press` still run.
        ASSERT_TRUE(button) << text;
        button->press();
        pass();
    }
    template <class T>
    T* screen_of() const {
        // A screen that is fading out is still in the layer, but counts as gone here.
        T* const found = layer.first<T>();
        return found && !found->going() ? found : nullptr;
    }

    // No value for `under_13` means that the age was never asked, which is not the same as false.
    void sign_in(std::optional<bool> under_13 = false, bool owes_welcome = false) {
        realm.session.start_session();
        pass(200);
        PlayerAccount account;
        account.id = "ada";
        account.session_token = "token";
        account.display_name = "Ada";
        account.under_13 = under_13;
        account.welcome_pending = owes_welcome;
        // Set for later as well: when a lost line is back, whoami has to tell of the same account.
        realm.replies["whoami"] = {"account_info", account.to_record("")};
        realm.session.adopt(account);
        pass();
    }
    void lose(const std::string& why) {
        // Reads the area without asking whether there is one, so the world must have been opened
        // before.
        world.area->area_lost(why);
        pass();
    }

    TestRealm realm;
    PlayerState state;
    CharacterPack people{realm.session.director};
    World world;
    // Built from all the members above, so it has to be declared after them; it is also destroyed
    // before them.
    ScreenFlow flow{realm.session, state, people, layer, world};
};

TEST_F(ScreenFlowTest, LeadsFromTheTitleIntoTheWorldAndBack) {
    EXPECT_TRUE(reads("Connecting…"));
    realm.session.start_session();
    pass(300);
    press("I already have an account");
    EXPECT_TRUE(screen_of<AccountFlow>());
    sign_in();
    EXPECT_FALSE(screen_of<AccountFlow>());
    press("Start Game");
    EXPECT_EQ(world.opened, 1);
    EXPECT_EQ(flow.title(), nullptr);
    // Asking again while the world is open must not open it a second time.
    flow.start();
    EXPECT_EQ(world.opened, 1);

    flow.back_to_title();
    EXPECT_EQ(world.left, 1);
    pass(2000);
    EXPECT_TRUE(reads("Continue"));
}

TEST_F(ScreenFlowTest, LetsWhatLiesOverTheTitleGoWithEscape) {
    realm.session.start_session();
    pass(300);
    press("I already have an account");
    // With the focus in a field, the first Escape ends the typing and leaves the screen; the
    // second takes the screen away.
    layer.first<Field>()->focus();
    key(Key::ESCAPE);
    pass();
    EXPECT_TRUE(screen_of<AccountFlow>());  // with what was typed
    key(Key::ESCAPE);
    pass();
    EXPECT_FALSE(screen_of<AccountFlow>());

    sign_in(false, true);
    flow.start();
    ASSERT_TRUE(reads("Welcome to Quillhaven"));
    key(Key::ESCAPE);
    pass();
    EXPECT_TRUE(reads("Welcome to Quillhaven"));  // whose only way leads on
}

TEST_F(ScreenFlowTest, AsksForWhatIsOwedBeforeTheWorld) {
    // Age and welcome are both owed, and are asked for in that order. Asking for the world in
    // between opens nothing.
    sign_in({}, true);
    AgeScreen* const age = screen_of<AgeScreen>();
    ASSERT_TRUE(age);
    flow.start();
    EXPECT_EQ(world.opened, 0);
    // The test answers in the screen's place, so it must also write the age into the account, and
    // do so first: otherwise the age would still be owed when the flow hears the answer.
    realm.session.amend("ada", [](PlayerAccount& account) { account.under_13 = false; });
    age->answered(false);
    pass();
    EXPECT_FALSE(screen_of<AgeScreen>());
    AccountFlow* const welcome = screen_of<AccountFlow>();
    ASSERT_TRUE(welcome);
    flow.start();
    EXPECT_EQ(world.opened, 0);
    realm.session.sign_in->finish_welcome();
    // No time passes before the next check, so the world has to open within this call.
    welcome->closed();
    EXPECT_EQ(world.opened, 1);
}

TEST_F(ScreenFlowTest, AsksTheAgeOfWhoeverIsNewThroughAPhoneAndWelcomesThem) {
    realm.session.sign_in->set_platform(std::make_unique<PhonesOwnSignIn>());
    // Refuses as long as the age is missing. The first try therefore brings up the age screen, and
    // its answer leads to a second try that carries `under13` and makes the account.
    realm.answers["login_google_play"] = [](const Value& told) {
        if (!told["under13"].is_bool()) return Reply::error("AGE_REQUIRED");
        return Reply{"session_created",
                     Value::object({{"accountId", "ada"}, {"sessionToken", "t"}, {"under13", true}, {"isNew", true}})};
    };
    realm.replies["whoami"] = {"account_info", Value::object({{"accountId", "ada"}, {"under13", true}})};
    realm.session.start_session();
    pass(300);
    press("I already have an account");
    press("Sign in with Google Play Games");
    ASSERT_TRUE(screen_of<AgeScreen>());
    screen_of<AgeScreen>()->answered(true);
    pass();
    EXPECT_FALSE(screen_of<AgeScreen>());
    EXPECT_TRUE(reads("Welcome to Quillhaven"));

    // The line breaks in the middle of the welcome, and whoami says nothing about one being owed.
    // Being signed in again must neither skip the welcome nor open the world behind it.
    realm.go_away();
    pass();
    EXPECT_EQ(realm.session.state(), AccountSession::OFFLINE);
    realm.come_back();
    pass(6000);
    EXPECT_EQ(realm.session.state(), AccountSession::SIGNED_IN);
    EXPECT_EQ(world.opened, 0);
    press("Begin");
    EXPECT_EQ(world.opened, 1);
}

TEST_F(ScreenFlowTest, TellsOnTheTitleWhyTheWorldIsGone) {
    sign_in();
    flow.start();
    // The loss of the connection is told before the end of the area. It is what makes the session
    // call again; the next loss comes without it and causes no further whoami.
    world.area->connection_changed("LOST", "");
    lose("Connection lost");
    EXPECT_TRUE(reads("Connection lost"));
    const int calls = realm.count("whoami");
    EXPECT_EQ(calls, 1);  // over a new link

    flow.start();
    lose("Playing on another device");
    EXPECT_EQ(realm.count("whoami"), calls);

    flow.start();
    // This time the account goes while the world is open, which has to close the area as well.
    realm.session.forget(AccountSession::Farewell::DELETED);
    pass();
    EXPECT_FALSE(world.area);
    EXPECT_TRUE(reads("Your account has been deleted"));
}

TEST_F(ScreenFlowTest, TakesBackWhatHoldsNoLonger) {
    sign_in();
    realm.session.forget(AccountSession::Farewell::REFUSED);
    pass();
    EXPECT_TRUE(reads("Signed out"));
    press("I already have an account");
    sign_in();
    EXPECT_FALSE(reads("Signed out"));

    // The reason for the last loss belonged to the account that is now gone. A deletion puts its
    // own words there, while signing out by choice leaves none.
    for (const auto why : {AccountSession::Farewell::SIGNED_OUT, AccountSession::Farewell::DELETED}) {
        flow.start();
        lose("Playing on another device");
        press("Account");
        realm.session.forget(why);
        pass();
        EXPECT_FALSE(reads("Playing on another device"));
        EXPECT_EQ(reads("Your account has been deleted"), why == AccountSession::Farewell::DELETED);
        // Signs in again so that the next round, and the part after the loop, can enter the world.
        sign_in();
    }

    const auto lose_line = [this] {
        realm.go_away();
        // One second is too short for the offline run to take the title's place, so the notices
        // can still be read there.
        pass(1000);
        realm.come_back();
        pass(3000);
        EXPECT_EQ(realm.session.state(), AccountSession::SIGNED_IN);
    };
    realm.tell_session("realm_notice", Value::object({{"message", "This realm is closing"}}));
    pass();
    EXPECT_TRUE(reads("This realm is closing"));
    // What the realm itself announced goes with the line over which it came. The reason for
    // leaving the world, further down, outlasts the same break.
    lose_line();
    EXPECT_FALSE(reads("This realm is closing"));

    flow.start();
    lose("Connection lost");
    lose_line();
    EXPECT_TRUE(reads("Connection lost"));  // which is still to be read
}

TEST_F(ScreenFlowTest, LetsThePlayerInAsSoonAsAFullRealmHasRoom) {
    sign_in();
    flow.start();
    const JoinRefusal full{"REALM_FULL", "players", "Every path is crowded.", 20, {}};
    // The refusal comes first and the loss second, so that the flow already knows why when the
    // area ends.
    world.area->join_refused(full);
    lose(full.message);
    EXPECT_TRUE(reads("Every path is crowded."));
    EXPECT_TRUE(reads("Realm full"));
    press("Account");
    // The account page lies over the title all this time, so no try is made. The world is opened
    // within two seconds of its closing.
    pass(30'000);
    EXPECT_EQ(world.opened, 1);  // nobody is taken away from there
    screen_of<AccountFlow>()->closed();
    pass(2000);
    EXPECT_EQ(world.opened, 2);
    // Word of an area means that the player has got in, and with that the refusal is forgotten.
    world.area->area_changed("The Village of Tev");
    EXPECT_EQ(flow.realms.refusal().code, "");
}

TEST_F(ScreenFlowTest, LetsThePlayerRunUntilTheRealmIsBack) {
    sign_in();
    realm.go_away();
    flow.set_preparing("The people could not be fetched");  // for the same reason
    // After five seconds the title is still there; after eight in all the run has replaced it.
    // Other tests wait those eight seconds for the same reason.
    pass(5000);
    EXPECT_FALSE(screen_of<OfflineRunner>());
    pass(3000);
    OfflineRunner* const runner = screen_of<OfflineRunner>();
    ASSERT_TRUE(runner);
    EXPECT_FALSE(flow.title());
    key(Key::SPACE);
    pass();
    EXPECT_EQ(runner->sim.state, RunnerSim::RUNNING);

    realm.come_back();
    pass(3000);
    // The same runner as before: a realm that is back offers a button, but doesn't break off the
    // run.
    EXPECT_EQ(screen_of<OfflineRunner>(), runner);
    realm.session.forget(AccountSession::Farewell::REFUSED);  // which ends no run
    pass();
    press("The realm is back");
    EXPECT_FALSE(screen_of<OfflineRunner>());
    EXPECT_TRUE(flow.title());
    // The account was forgotten during the run, so the way back ends at the title and not in the
    // world.
    EXPECT_EQ(world.opened, 0);
}

TEST_F(ScreenFlowTest, LetsNobodyRunWhoHasToUpdate) {
    sign_in();
    realm.go_away();
    pass(8000);
    ASSERT_TRUE(screen_of<OfflineRunner>());
    // Changed while the realm is away, so the first whoami over the new line is already refused.
    // Unlike a mere return of the realm, this does end the run.
    realm.replies["whoami"] = Reply::error("UNSUPPORTED_VERSION");
    realm.come_back();
    pass(30'000);
    EXPECT_FALSE(screen_of<OfflineRunner>());
    EXPECT_TRUE(reads("Update now"));
}

// The way back into the area has called the realm again and again.
TEST_F(ScreenFlowTest, CallsTheRealmAtOnceForWhoeverWasGivenUp) {
    sign_in();
    flow.start();
    realm.go_away();
    for (int i = 0; i < 10; ++i) {
        // Ten calls in fifteen seconds, all in vain. However long the session would by now wait
        // between tries, the loss below has to start it afresh, since it must be signed in 1.5 s
        // after the realm is back.
        realm.session.hurry();
        pass(1500);
    }
    world.area->connection_changed("LOST", "");
    lose("Connection lost");
    pass(1000);
    realm.come_back();
    pass(1500);
    EXPECT_EQ(realm.session.state(), AccountSession::SIGNED_IN);

    flow.start();
    realm.go_away();
    // These ten seconds are spent in the world. The run comes once the player has been back at the
    // title for a while, and calling the realm at once must not prevent it.
    pass(10'000);
    world.area->connection_changed("LOST", "");
    lose("Connection lost");
    pass(8000);
    EXPECT_TRUE(screen_of<OfflineRunner>());
}

TEST_F(ScreenFlowTest, HearsNoLeapsWhileSomethingCoversTheRunner) {
    realm.session.start_session();
    pass(300);
    // Opens an account page with nobody signed in; the run then starts underneath it.
    press("New Adventurer");
    realm.go_away();
    pass(8000);
    OfflineRunner* const runner = screen_of<OfflineRunner>();
    ASSERT_TRUE(runner && screen_of<AccountFlow>());
    // Space belongs to the page on top, so the runner stays idle until that page is closed.
    key(Key::SPACE);
    EXPECT_EQ(runner->sim.state, RunnerSim::IDLE);
    screen_of<AccountFlow>()->closed();
    pass();
    key(Key::SPACE);
    EXPECT_EQ(runner->sim.state, RunnerSim::RUNNING);
}

TEST_F(ScreenFlowTest, LetsThePlayerRunUntilAFullRealmHasRoom) {
    sign_in();
    flow.start();
    const JoinRefusal full{"REALM_FULL", "players", "", 20, {}};
    for (const char* const way_out : {"Back", "Go in"}) {
        // Read anew each round, since the `flow.start` at the end of a round may have opened the
        // world once more.
        const int opened = world.opened;
        world.area->join_refused(full);
        lose("");
        press("Play offline");
        EXPECT_FALSE(reads("Go in"));
        RealmInfo info;
        // 100 of 100 players leave no room, so the way in stays hidden; with 99 it appears.
        info.max_players = info.players = 100;
        flow.realms.directory.info_changed(realm.session.director.url, info);
        EXPECT_FALSE(reads("Go in"));
        info.players = 99;
        flow.realms.directory.info_changed(realm.session.director.url, info);
        press(way_out);
        EXPECT_FALSE(screen_of<OfflineRunner>());
        // One of the two has to be a std::string, or the addresses of the texts would be compared.
        // The result counts as one more opening for "Go in" and none for "Back".
        EXPECT_EQ(world.opened, opened + (way_out == std::string("Go in"))) << way_out;
        // The next round needs an open area. After "Back" this opens one; after "Go in" it is open
        // already and nothing happens.
        flow.start();
    }
}

TEST_F(ScreenFlowTest, GoesOverToTheRealmThatIsChosen) {
    const std::string oak = "wss://oak.quillhaven.example/director/";
    sign_in();
    flow.start();
    // The refusal names Oak as another realm, which is what puts "Try this one" on its row.
    world.area->join_refused({"REALM_OFFLINE", "", "", 0, {Value::object({{"name", "Oak"}, {"url", oak}})}});
    lose("");
    press("Choose another realm");
    ASSERT_TRUE(screen_of<RealmScreen>());
    EXPECT_TRUE(reads("Try this one"));
    if (Page::exists()) return;  // it is loaded anew for the other realm
    screen_of<RealmScreen>()->invite_entered(oak, "TREE-7FKB");
    pass(300);
    EXPECT_FALSE(screen_of<RealmScreen>());
    EXPECT_EQ(realm.session.director.url, oak);
    // The code is kept among the records of the realm that it is for, not those of the realm just
    // left.
    EXPECT_EQ(RealmRecords(oak).pending_invite(), "TREE-7FKB");

    // Where nobody answers, there must be a way back: from the title, and from the run that takes its place.
    realm.go_away();
    pass(8000);
    ASSERT_TRUE(screen_of<OfflineRunner>());
    press("Choose another realm");
    ASSERT_TRUE(screen_of<RealmScreen>());
    // Oak is the current realm already. Choosing it again must still close the list and end the
    // run, without any time passing.
    screen_of<RealmScreen>()->chosen(oak);
    EXPECT_FALSE(screen_of<OfflineRunner>());
    pass();
    ASSERT_TRUE(reads("Realm · Oak"));
    // A tap goes through the pointer and so fails if something covers the button, whereas `press`
    // would call it regardless.
    tap(showing<Button>("Realm · Oak")->screen_rect().centre());
    pass();
    ASSERT_TRUE(screen_of<RealmScreen>());
    realm.come_back();
    screen_of<RealmScreen>()->chosen(RealmAddress::default_director_url());
    pass(6000);
    EXPECT_EQ(realm.session.director.url, RealmAddress::default_director_url());
    // Now that the realm answers, the same tap that opened the list a moment ago opens nothing.
    tap(showing<Button>("Realm · Local")->screen_rect().centre());
    pass();
    EXPECT_FALSE(screen_of<RealmScreen>());
}

TEST_F(ScreenFlowTest, LeadsBackToTheRealmThatTheGameWasStartedWith) {
    if (Page::exists()) return;  // it belongs to the realm from which it came
    const std::string own = "ws://127.0.0.1:8082";
    // Has to come before signing in, so that the session begins at this address.
    realm.session.configure(Arguments({"--director=" + own}));
    sign_in();
    realm.go_away();
    flow.realms.switch_to(RealmAddress::default_director_url());
    // The second round starts from Quillhaven, when the address given at the start is no longer
    // the current one. Its row must still be there, or nobody could return to it.
    for (const char* const name : {"Quillhaven", "Local director"}) {
        pass(8000);
        press("Choose another realm");
        ASSERT_TRUE(showing<Label>(name)) << name;
        tap(showing<Label>(name)->screen_rect().centre());
    }
    pass();
    EXPECT_EQ(realm.session.director.url, own);
}

// Whoever chooses the detailed people on their account's page plays on meanwhile.
TEST_F(ScreenFlowTest, KeepsNobodyOutWhileOthersFetchThePeople) {
    WorldFetch fetch(people);
    fetch.told.connect([this](const std::string& words, float share) { flow.set_preparing(words, share); });
    sign_in();
    // The pack reports progress, half of two million, though nobody asked `fetch` for it. It must
    // not pass that on as a reason to wait, or the player would be kept at the title.
    people.progressed(1'000'000, 2'000'000);
    press("Start Game");
    EXPECT_EQ(world.opened, 1);
}
