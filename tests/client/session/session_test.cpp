// The account's session: signed in again by itself for as long as it takes, and each realm's secrets its own.
#include <gmock/gmock.h>

#include "client/link/test_realm.h"
#include "client/session/area_requests.h"
#include "client/session/device_records.h"
#include "client/session/sign_in.h"
#include "client/session/stand_alone.h"
#include "core/files.h"
#include "core/lists.h"
#include "core/page.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;
using State = AccountSession::SessionState;
using States = std::vector<State>;

// A realm other than the one the tests run, used to see whether its records are left alone.
const std::string STAGING(BuildSettings::STAGING_DIRECTOR_URL);

// The answer to a successful login or sign-up. Fields in more are set last, so they replace the
// usual ones of the same name.
Reply created(std::string_view token = "t1", Value more = Value::object()) {
    Value payload = Value::object({{"accountId", "ada"}, {"sessionToken", token}, {"displayName", "Ada"}});
    for (const auto& [key, value] : more.entries()) payload.set(key, value);
    return {"session_created", payload};
}

// A platform that answers at once, whether asked silently or not. An empty credential stands for a
// failure, whose reason is then last_error.
struct Phone : PlatformSignIn {
    explicit Phone(Value gives) : credential(std::move(gives)) {}
    std::string provider() const override { return "google_play"; }
    bool available() const override { return true; }
    Task<Value> sign_in(bool) override { co_return credential; }
    std::string last_error() const override { return "cancelled"; }
    Value credential;
};

// Holds one realm with its session and notes each state the session enters. The listener is
// connected before anything starts, so the first RESTORING is noted too.
struct Session : testing::Test {
    Session() {
        session.state_changed.connect([this](State state) { states.push_back(state); });
    }
    // The 200 ms give the calls and answers of signing in time to pass, as the realm moves on only
    // while it is run.
    void start() {
        session.start_session();
        realm.run_ms(200);
    }
    // Runs the realm until the task is done, then takes its result. Taking the result straight
    // away would find most tasks still waiting for the director.
    template <class T>
    T wait_for(Task<T> task) {
        realm.run_until([&] { return task.done(); });
        return task.result();
    }

    TestRealm realm;
    // Refers into the realm above, which therefore has to be declared first.
    AccountSession& session = realm.session;
    States states;
    const DeviceText stored{"realms/127_0_0_1_8081/session.json", "tev_session:127_0_0_1_8081"};
    const DeviceText logins{"realms/127_0_0_1_8081/session_history.json", "tev_session_history:127_0_0_1_8081"};
};

TEST_F(Session, IsRestoredAndSignedInAgainAfterALoss) {
    realm.sign_in();
    // Taking the states out empties the list, so that what follows is not mixed with the first
    // sign-in.
    EXPECT_EQ(std::exchange(states, {}), (States{AccountSession::RESTORING, AccountSession::SIGNED_IN}));
    EXPECT_EQ(session.account().display_name, "Ada");

    realm.go_away();
    std::vector<std::int64_t> calls;
    // Each new try enters RESTORING, so the times of that state are the times of the calls.
    session.state_changed.connect([&](State state) {
        if (state == AccountSession::RESTORING) calls.push_back(Clock::now_ms());
    });
    const std::int64_t lost = Clock::now_ms();
    realm.run_ms(100'000);
    // Seconds since the loss. The pauses between them are 2, 4, 8, 16, 30 and 30: they double up
    // to half a minute. The next call would come at 120, after the 100 seconds that are run.
    const std::int64_t waits[] = {2, 6, 14, 30, 60, 90};
    ASSERT_EQ(calls.size(), std::size(waits));
    for (std::size_t i = 0; i < calls.size(); ++i)
        EXPECT_NEAR(static_cast<double>(calls[i] - lost), static_cast<double>(waits[i]) * 1000, 200);

    // By the usual pauses the next call is some 20 seconds away. Being eager brings it within the
    // 2.1 seconds allowed here.
    session.set_eager_reconnect(true);
    realm.come_back();
    realm.run_ms(2100);
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
}

// Only the director's UNAUTHENTICATED ends a kept session. A fault, silence, a broken line or no
// line at all says nothing about the token, so the session is kept and the state is OFFLINE, from
// where it can be tried again.
TEST(SigningIn, EndsWhereTheAnswerLeadsIt) {
    const struct {
        const char* name;
        Reply whoami;
        TestRealm::Lines line;
        State state;
        bool keeps_session;
    } cases[] = {
        {"refused", Reply::error("UNAUTHENTICATED"), TestRealm::Lines::OPEN, AccountSession::NO_ACCOUNT, false},
        {"a fault there", Reply::error("INTERNAL"), TestRealm::Lines::OPEN, AccountSession::OFFLINE, true},
        {"silence", Reply::silence(), TestRealm::Lines::OPEN, AccountSession::OFFLINE, true},
        {"a hang-up", Reply::hang_up(), TestRealm::Lines::OPEN, AccountSession::OFFLINE, true},
        {"nobody there", {}, TestRealm::Lines::REFUSED, AccountSession::OFFLINE, true},
        {"no answer to the call", {}, TestRealm::Lines::SWALLOWED, AccountSession::OFFLINE, true},
    };
    for (const auto& c : cases) {
        TestRealm other;
        other.replies["whoami"] = c.whoami;
        other.to_director = c.line;
        PlayerAccount account;
        account.id = "ada";
        account.session_token = "token";
        // Saved before the start, since starting reads the records to find whom to restore.
        other.session.records().save_session(account);
        bool invalid = false;
        other.session.session_invalid.connect([&] { invalid = true; });
        other.session.start_session();
        EXPECT_EQ(other.session.account().id, "ada");  // to be shown meanwhile
        // How long this takes differs by case: a refusal comes at once, while silence has to run
        // into a time limit.
        other.run_until([&] { return other.session.state() != AccountSession::RESTORING; });
        EXPECT_EQ(other.session.state(), c.state) << c.name;
        EXPECT_EQ(other.session.records().session().is_object(), c.keeps_session) << c.name;
        // Even the refused session is not announced as invalid when it fails at the start; the
        // state tells it.
        EXPECT_FALSE(invalid) << c.name;
    }
}

// A request always comes to an end, by an answer or by a code that says why there is none. The
// limit is 20 seconds: an answer after 19 is taken, one after 21 is too late. The 100 ms on top of
// each time leave room for the frames.
TEST_F(Session, AnswersEveryQuestion) {
    realm.sign_in();
    const auto ask = [&] { return session.areas->get_neighbours("village"); };
    const struct {
        const char* name;
        std::function<void()> happens;
        std::string answer;
        std::int64_t within_ms;
    } cases[] = {
        {"in time", [&] { realm.replies["get_neighbours"] = {"area_neighbours", Value::object(), 19'000}; },
         "area_neighbours", 19'100},
        {"too late", [&] { realm.replies["get_neighbours"] = {"area_neighbours", Value::object(), 21'000}; }, "timeout",
         20'100},
        {"hung up on", [&] { realm.replies["get_neighbours"] = Reply::hang_up(); }, "NOT_CONNECTED", 100},
        {"another protocol",
         [&] {
             // Answers by itself in another version and then returns silence, so that no second
             // answer follows. The entry in answers stays once it is set, which is why this case
             // is the last.
             realm.answers["get_neighbours"] = [&](const Value&) {
                 realm.answer_at_version(7);
                 return Reply::silence();
             };
         },
         "OUTDATED_CLIENT", 100},
    };
    int outdated = 0;
    session.client_outdated.connect([&] { ++outdated; });
    for (const auto& c : cases) {
        // The case before may have cost the link, so each one waits for it to be open and signed
        // in again.
        realm.run_until([&] { return session.director.is_open() && session.state() == AccountSession::SIGNED_IN; });
        c.happens();
        const std::int64_t asked = Clock::now_ms();
        EXPECT_EQ(wait_for(ask()).code(), c.answer) << c.name;
        EXPECT_LE(Clock::now_ms() - asked, c.within_ms) << c.name;
        // An unanswered question costs the link, which is called again.
        EXPECT_EQ(session.director.is_open(), c.answer != "timeout" && c.answer != "NOT_CONNECTED") << c.name;
    }
    // Counted over all cases: just the answer in another version tells that the client is
    // outdated, not the lost links.
    EXPECT_EQ(outdated, 1);
    realm.go_away();
    // One frame lets the session notice that the realm has gone, before the next question is
    // asked.
    realm.frame();
    EXPECT_EQ(wait_for(ask()).code(), "NOT_CONNECTED");
}

TEST_F(Session, NamesItsRequestsToTestsFromOutside) {
    // Written before configure is called, and that before signing in, so that whoami is already
    // among the requests named in the log.
    PlayerFiles::write("director_override.txt", "");
    session.configure({});
    realm.sign_in();
    session.send_client_report(Value::object());
    // A superset, because other lines may be logged in between.
    EXPECT_THAT(realm.log, IsSupersetOf({"[tev-e2e] request type=whoami", "[tev-e2e] request type=client_report"}));
}

// News may lack fields. A notice without words or grace is told as "" and 0, and an update without
// either as "The realm is updating" and 90 seconds. All three arrive in one frame, in the order
// they were sent.
TEST_F(Session, HearsTheDirectorsNews) {
    realm.sign_in();
    std::string told;
    session.realm_notice.connect([&](const std::string& kind, const std::string& words, int grace) {
        told += kind + "/" + words + "/" + std::to_string(grace) + " ";
    });
    session.server_updating.connect(
        [&](const std::string& words, int sec) { told += words + "/" + std::to_string(sec) + " "; });
    session.area_content_digest_changed.connect(
        [&](const std::string& area, const std::string& digest) { told += area + "/" + digest; });
    realm.tell_session("realm_notice", Value::object({{"kind", "closing"}}));
    realm.tell_session("server_updating");
    realm.tell_session("area_content_digest", Value::object({{"areaId", "a"}, {"digest", "d"}}));
    realm.frame();
    EXPECT_EQ(told, "closing//0 The realm is updating/90 a/d");
}

// An invite belongs to one realm. It goes along with a login, survives one that fails and is used
// up by one that succeeds, while the invite kept for the other realm stays.
TEST_F(Session, SignsInByEmailWithTheRealmsInvite) {
    session.records().set_pending_invite("moth");
    RealmRecords(STAGING).set_pending_invite("wasp");
    start();
    EXPECT_EQ(session.state(), AccountSession::NO_ACCOUNT);

    realm.replies["login_email"] = Reply::error("BAD_CREDENTIALS");
    EXPECT_EQ(wait_for(session.sign_in->login_email("ada@x", "pw")).code(), "BAD_CREDENTIALS");
    // A wrong password must not cost the invite, as the player will try again.
    EXPECT_EQ(session.records().pending_invite(), "moth");

    realm.replies["login_email"] = created("t1", Value::object({{"under13", false}, {"isNew", true}}));
    wait_for(session.sign_in->login_email("ada@x", "pw"));
    EXPECT_EQ(realm.last["login_email"]["inviteCode"], Value("moth"));
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
    EXPECT_TRUE(session.sign_in->made_this_run());
    // No welcome is due after a login by email, although the answer says isNew. Signing in through
    // a platform differs in this.
    EXPECT_FALSE(session.account().welcome_pending);
    EXPECT_EQ(session.records().pending_invite(), "");
    EXPECT_EQ(RealmRecords(STAGING).pending_invite(), "wasp");

    EXPECT_EQ(stored.read_json()["sessionToken"], Value("t1"));
    // A known false is written down as false, which is not the same as an age that was never
    // asked.
    EXPECT_EQ(stored.read_json()["under13"], Value(false));
    EXPECT_EQ(DeviceRecords::load_realm_index().at(0)["director"], Value(session.director.url));
}

// The session on the device is tried first. The one handed over to start_session is used when
// there is none or when the realm refuses it, and is then saved in its place. If the realm knows
// neither, nothing remains in the records.
TEST(SigningIn, TakesWhoeverTheDeviceRemembersBeforeASessionThatIsHandedOver) {
    const struct {
        std::string remembered;
        std::vector<std::string> known;  // to the realm
        std::string comes;
    } cases[] = {
        {"ada", {"ada", "quill"}, "ada"},
        {"", {"ada", "quill"}, "quill"},
        {"ada", {"quill"}, "quill"},  // it has begun anew
        {"ada", {}, ""},
    };
    for (const auto& c : cases) {
        TestRealm realm;
        // A copy that can change: the answer below reads it by reference, so erasing a name later
        // makes the realm forget that player.
        std::vector<std::string> known = c.known;
        realm.answers["whoami"] = [&known](const Value& payload) {
            const std::string& who = text_of(payload, "sessionToken");
            if (!holds(known, who)) return Reply::error("UNAUTHENTICATED");
            return Reply{"account_info", Value::object({{"accountId", who}, {"displayName", who}})};
        };
        PlayerAccount remembered;
        // Name and token are the same here, so the realm can tell from the token alone whom to
        // answer with.
        remembered.id = remembered.session_token = c.remembered;
        realm.session.records().save_session(remembered);
        realm.session.start_session("quill");
        realm.run_ms(200);
        EXPECT_EQ(realm.session.account().id, c.comes);
        EXPECT_EQ(text_of(realm.session.records().session(), "sessionToken"), c.comes);

        // In the first case the realm still knows quill after ada is erased. A loss in the middle
        // of play must end in NO_ACCOUNT all the same and not fall back to the session handed
        // over.
        std::erase(known, c.comes);
        realm.go_away();
        realm.run_ms(3000);
        realm.come_back();
        // Calls come about 2 and 6 seconds after a loss. The first finds the realm away, the
        // second falls within these 5 seconds.
        realm.run_ms(5000);
        EXPECT_EQ(realm.session.state(), AccountSession::NO_ACCOUNT) << "nobody becomes somebody else while he plays";
    }
}

// The realm is slow to say whether it knows the old session, and the player has signed in anew meanwhile.
TEST(SigningIn, HasTheLastWord) {
    // A welcome, a refusal and a fault, each three seconds late. None of them may touch the newer
    // login: neither its state, nor its account, nor its record.
    const Reply answers[] = {
        {"account_info", Value::object({{"accountId", "old"}, {"displayName", "Old"}}), 3000},
        {"error", Value::object({{"code", "UNAUTHENTICATED"}}), 3000},
        {"error", Value::object({{"code", "INTERNAL"}}), 3000},
    };
    for (const Reply& late : answers) {
        TestRealm realm;
        PlayerAccount old;
        old.id = "old";
        old.session_token = "old token";
        realm.session.records().save_session(old);
        realm.replies["whoami"] = late;
        realm.replies["login_email"] = created("new token");
        realm.session.start_session();
        // Long enough for whoami to be on its way, yet well before its answer, so that the login
        // overtakes it.
        realm.run_ms(200);
        const auto login = realm.session.sign_in->login_email("ada@x", "pw");
        // Runs past the late answer, which comes about three seconds after the start.
        realm.run_ms(5000);
        EXPECT_EQ(realm.session.state(), AccountSession::SIGNED_IN);
        EXPECT_EQ(realm.session.account().id, "ada");
        // The record matters as much as the state, for the next start of the program signs in with
        // it.
        EXPECT_EQ(realm.session.records().session()["sessionToken"], Value("new token"));
        EXPECT_EQ(realm.session.records().session()["accountId"], Value("ada"));
    }
}

// Signing up takes two requests: the account first, then its look, sent with the token just
// received. The realm has the final say on the look, so the "mop" sent here ends up as the "braid"
// in its answer.
TEST_F(Session, SignsUpInTheChosenLook) {
    start();
    realm.replies["signup_email"] = created();
    realm.replies["set_appearance"] = {"appearance_set",
                                       Value::object({{"appearance", Value::object({{"hair", "braid"}})}})};
    wait_for(session.sign_in->signup_email({.display_name = "Ada",
                                            .email = "ada@x",
                                            .password = "pw",
                                            .character_seed = "5eed",
                                            .appearance = Value::object({{"hair", "mop"}}),
                                            .under_13 = true}));
    EXPECT_EQ(realm.last["signup_email"]["under13"], Value(true));
    EXPECT_EQ(realm.last["set_appearance"]["sessionToken"], Value("t1"));
    // The token and the look together make eight fields although hair alone was chosen, so the
    // parts not chosen are sent as well.
    EXPECT_EQ(realm.last["set_appearance"].size(), 8U);
    EXPECT_EQ(session.account().appearance["hair"], Value("braid"));
    EXPECT_FALSE(session.account().welcome_pending);
}

// The look is sent at most twice. With one fault the second try succeeds and no welcome is due;
// with two both fail, and welcome_pending lets the player choose again. The account exists either
// way, so the player is signed in.
TEST_F(Session, LetsAPlayerChooseAgainWhoseLookWasLost) {
    start();
    realm.replies["signup_email"] = created();
    for (const int faults : {1, 2}) {
        int left = faults;
        realm.answers["set_appearance"] = [&left](const Value&) {
            // Counts down with each request: for 2 the answers are an error, an error, and then
            // success, which a third try would have met.
            return left-- > 0 ? Reply::error("INTERNAL") : Reply{"appearance_set"};
        };
        wait_for(session.sign_in->signup_email({.display_name = "Ada",
                                                .email = "ada@x",
                                                .password = "pw",
                                                .character_seed = "5eed",
                                                .appearance = Value::object({{"hair", "mop"}})}));
        EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
        EXPECT_EQ(session.account().welcome_pending, faults == 2);
    }
}

// Leaving must work even when the director reports a fault. The token goes from the device, while
// the name of the login stays in the history until the player has it forgotten.
TEST_F(Session, SignsOutWhateverTheDirectorSays) {
    realm.sign_in();
    // Gives the account an email and a provider, which the history needs to have something to show
    // after signing out.
    session.amend("ada", [](PlayerAccount& account) {
        account.login_provider = "email";
        account.login_identity_email = "ada@x";
    });
    realm.replies["logout"] = Reply::error("INTERNAL");
    wait_for(session.sign_in->logout());
    EXPECT_EQ(session.state(), AccountSession::NO_ACCOUNT);
    EXPECT_EQ(session.records().is_signed_out(), !Page::exists());  // a page has no such mark
    EXPECT_EQ(stored.read(), "");
    // The history outlives the session, so it must hold nothing that could sign anyone in.
    EXPECT_THAT(logins.read(), AllOf(HasSubstr("ada@x"), Not(HasSubstr("token"))));

    const Value::Array shown = session.records().get_remembered_logins();
    ASSERT_EQ(shown.size(), 1U);
    EXPECT_EQ(shown[0]["email"], Value("ada@x"));
    session.records().forget_remembered_login("ada");
    EXPECT_THAT(session.records().logins(), IsEmpty());

    // Without the mark of having signed out, the last part can't hold on a page.
    if (Page::exists()) return;
    // This platform would succeed if it were asked. That the state stays NO_ACCOUNT shows that the
    // mark keeps the start from signing in silently.
    session.sign_in->set_platform(std::make_unique<Phone>(Value::object({{"provider", "google_play"}})));
    realm.replies["login_google_play"] = created();
    start();  // whoever signed out here is signed in only when they ask for it
    EXPECT_EQ(session.state(), AccountSession::NO_ACCOUNT);
}

// The logout is still waiting for its answer when the realm is switched. It has to clear the
// records of the realm it began in, and leave alone the session that is current by then.
TEST_F(Session, SignsOutOfNoOtherRealm) {
    const std::string other = "ws://localhost:8081/other";
    PlayerAccount there;
    there.session_token = "there";
    // A session waits in the other realm, so the switch leads to being signed in there.
    RealmRecords(other).save_session(there);
    realm.sign_in();
    realm.replies["logout"] = Reply::silence();
    const auto leaving = session.sign_in->logout();
    wait_for(session.switch_realm(other));
    realm.run_ms(200);
    // Leaving the realm also ends the wait for its answer, instead of holding the logout up.
    EXPECT_TRUE(leaving.done());
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
    // The first realm's session is gone although its director never confirmed it.
    EXPECT_EQ(stored.read(), "");
}

// Unlike a logout, this needs the director's consent: after a fault the account still exists, so
// the player stays signed in. Once it is confirmed, the profile goes too, which would otherwise
// bring the character to the next account.
TEST_F(Session, DeletesAnAccountOnlyWhenTheDirectorDoes) {
    realm.sign_in();
    realm.replies["delete_account"] = Reply::error("INTERNAL");
    wait_for(session.sign_in->delete_account());
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
    realm.replies["delete_account"] = {"ack"};
    wait_for(session.sign_in->delete_account());
    EXPECT_EQ(session.state(), AccountSession::NO_ACCOUNT);
    EXPECT_EQ(DeviceRecords::load_profile().size(), 0U);
    EXPECT_EQ(session.records().is_signed_out(), !Page::exists());  // a page has no such mark
}

// An address that isn't allowed is turned down before anything is given up. A switch to an allowed
// one forgets the account in memory but leaves its record, so coming back signs in again without
// asking.
TEST_F(Session, KeepsEachRealmToItself) {
    realm.sign_in();
    EXPECT_FALSE(wait_for(session.switch_realm("wss://evil.example/director/")));
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);

    const std::string other = "ws://localhost:8081/other";
    EXPECT_TRUE(wait_for(session.switch_realm(other)));
    realm.run_ms(200);
    EXPECT_EQ(session.state(), AccountSession::NO_ACCOUNT);
    EXPECT_EQ(session.account().id, "");
    EXPECT_EQ(DeviceRecords::load_server_choice(), other);
    EXPECT_NE(stored.read(), "");

    wait_for(session.switch_realm(std::string(BuildSettings::LOCAL_DIRECTOR_URL)));
    realm.run_ms(200);
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
    // The realm of the build itself is kept as no choice at all.
    EXPECT_EQ(DeviceRecords::load_server_choice(), "");

    // Another director's address can have the same key.
    PlayerAccount account;
    account.session_token = "secret";
    // Both addresses below make the key localhost_a_b, so they share one place on the device. The
    // record must therefore be given back just to the address it was saved for; the other one
    // reads null.
    RealmRecords("ws://localhost/a-b").save_session(account);
    EXPECT_TRUE(RealmRecords("ws://localhost/a-b").session().is_object());
    EXPECT_TRUE(RealmRecords("ws://localhost/a_b").session().is_null());
}

// Each provider has its own request and its own proof in it; the fields of a Game Center bundle
// are sent at the top level. A first try without an age is answered by AGE_REQUIRED, and the
// second one brings the age along.
TEST(SigningIn, GoesThroughThePlatform) {
    const Value bundle = Value::object({{"playerId", "p"}, {"salt", "s"}});
    const struct {
        Value credential;
        std::string request, key;
    } cases[] = {
        {Value::object({{"provider", "google_play"}, {"serverAuthCode", "code"}}), "login_google_play",
         "serverAuthCode"},
        {Value::object({{"provider", "game_center"}, {"bundle", bundle}, {"displayName", "Ada"}}), "login_game_center",
         "playerId"},
        {Value::object({{"provider", "steam"}, {"ticket", "t"}}), "login_steam", "ticket"},
        {Value::object(), "", ""},
    };
    for (const auto& c : cases) {
        TestRealm other;
        other.session.start_session();
        other.run_ms(200);
        other.session.sign_in->set_platform(std::make_unique<Phone>(c.credential));
        EXPECT_EQ(other.session.state(), AccountSession::NO_ACCOUNT);

        other.replies[c.request] = Reply::error("AGE_REQUIRED");
        Task<DirectorAnswer> first = other.session.sign_in->platform_sign_in();
        // A second sign-in is refused while the first is under way. An empty credential may end
        // the first at once, hence the condition.
        if (first.busy()) EXPECT_EQ(other.session.sign_in->platform_sign_in().result().code(), "BUSY");
        other.run_until([&] { return first.done(); });
        EXPECT_EQ(other.session.state(), AccountSession::NO_ACCOUNT);
        // Without a credential nothing is sent, and the platform's own reason becomes the message
        // of the answer.
        if (c.request.empty()) {
            EXPECT_EQ(first.result().payload["message"], Value("cancelled"));
            continue;
        }
        EXPECT_TRUE(SignIn::needs_age_question(first.result()));
        EXPECT_TRUE(other.last[c.request].has(c.key));
        EXPECT_EQ(text_of(other.last[c.request], "characterSeed").size(), 16U);
        // An age nobody has given is left out, not sent as false; askAge tells the realm that the
        // player can be asked.
        EXPECT_FALSE(other.last[c.request].has("under13"));
        EXPECT_EQ(other.last[c.request]["askAge"], Value(true));

        // A new account made through a platform has had no chance to choose a look, so its welcome
        // is due.
        other.replies[c.request] = created("t1", Value::object({{"isNew", true}}));
        Task<DirectorAnswer> second = other.session.sign_in->platform_sign_in(true);
        other.run_until([&] { return second.done(); });
        EXPECT_EQ(other.last[c.request]["under13"], Value(true));
        EXPECT_TRUE(other.session.account().welcome_pending);
        // Reads the account from the records again, which shows that a welcome not yet finished
        // outlasts the program.
        other.session.start_session();  // as after a new start of the program
        EXPECT_TRUE(other.session.account().welcome_pending);
        other.run_ms(200);
        other.session.sign_in->finish_welcome();
        EXPECT_TRUE(other.session.records().session().is_object());
        // Finishing removes the mark from the record and leaves the session itself in place.
        EXPECT_FALSE(other.session.records().session().has("welcomePending"));
    }
}

// The profile belongs to the device and not to a realm, so one saved at another realm fills in the
// seed, the age and the look here. The realm answers with the same seed, and the known look is
// then sent to it.
TEST_F(Session, BringsTheSameCharacterToANewRealm) {
    PlayerAccount known;
    known.id = "ada";
    known.character_seed = "00000000000000aa";
    known.appearance = Value::object({{"hair", "braid"}});
    // Known to be false, so it is sent and the question of age need not be asked again.
    known.under_13 = false;
    DeviceRecords::save_profile(known, STAGING);
    session.sign_in->set_platform(
        std::make_unique<Phone>(Value::object({{"provider", "google_play"}, {"serverAuthCode", "code"}})));
    realm.replies["login_google_play"] = created("t1", Value::object({{"characterSeed", known.character_seed}}));
    realm.replies["set_appearance"] = {"appearance_set"};
    start();  // silently
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
    EXPECT_EQ(realm.last["login_google_play"]["characterSeed"], Value(known.character_seed));
    EXPECT_EQ(realm.last["login_google_play"]["under13"], Value(false));
    EXPECT_EQ(realm.last["set_appearance"]["hair"], Value("braid"));
    // The answer to set_appearance names no look here, so the one that was sent is kept.
    EXPECT_EQ(session.account().appearance["hair"], Value("braid"));
}

// A hang-up says nothing about whether the platform's player has an account. The state is
// therefore OFFLINE and not NO_ACCOUNT, and the session tries again by itself, first after about
// two seconds.
TEST_F(Session, WithoutADirectorNobodyIsToldToSignUp) {
    session.sign_in->set_platform(
        std::make_unique<Phone>(Value::object({{"provider", "google_play"}, {"serverAuthCode", "code"}})));
    realm.replies["login_google_play"] = Reply::hang_up();
    start();
    EXPECT_EQ(session.state(), AccountSession::OFFLINE);
    realm.replies["login_google_play"] = created();
    realm.run_ms(5000);
    EXPECT_EQ(session.state(), AccountSession::SIGNED_IN);
}

// The token from the arguments is refused, and that refusal concerns it alone: the session
// remembered on the device has to remain.
TEST(StandAlone, WithAnOldTokenForgetsNobodyElse) {
    TestRealm realm;
    PlayerAccount remembered;
    remembered.id = "ada";
    remembered.session_token = "ada's";
    realm.session.records().save_session(remembered);
    realm.replies["whoami"] = Reply::error("UNAUTHENTICATED");
    const Task<std::string> done = StandAlone::sign_in(realm.session, Arguments({"--session-token=old"}));
    realm.run_until([&] { return done.done(); });
    EXPECT_EQ(realm.session.records().session()["sessionToken"], Value("ada's"));
}

// A given token is checked by whoami and never replaced by a new account. Without one, an account
// is signed up in the local realm, but in a real one nothing is asked at all. The task gives an
// empty string on success and otherwise the words to show, so "validation: displayName" comes out
// with a capital.
TEST(StandAlone, SignsInByItselfAndAgainAfterALoss) {
    const std::string UNREACHABLE = "Can't reach the realm — try again.";
    const struct {
        const char* name;
        std::vector<std::string> arguments;
        std::string director;
        std::map<std::string, Reply> replies;
        std::vector<std::string> asked;
        std::string refusal;
    } cases[] = {
        {"a token", {"--session-token=t1"}, "", {}, {"whoami"}, ""},
        {"an old token",
         {"--session-token=t1"},
         "",
         {{"whoami", Reply::error("UNAUTHENTICATED")}},
         {"whoami"},
         "Signed out"},
        {"a token that nobody looks at",
         {"--session-token=t1"},
         "",
         {{"whoami", Reply::hang_up()}},
         {"whoami"},
         UNREACHABLE},
        {"nobody", {"--label=probe"}, "", {{"signup_email", created()}}, {"signup_email"}, ""},
        {"a bad name",
         {"--label=x"},
         "",
         {{"signup_email", Reply::error("INVALID_PAYLOAD", "validation: displayName")}},
         {"signup_email"},
         "Validation: displayName"},
        {"nobody in the real world", {}, STAGING, {}, {}, "Signed out"},
    };
    for (const auto& c : cases) {
        TestRealm realm;
        realm.replies = c.replies;
        // Set for every case, the empty choice too, so that a realm chosen by one case doesn't
        // carry over to the next.
        DeviceRecords::save_server_choice(c.director);
        const Task<std::string> done = StandAlone::sign_in(realm.session, Arguments(c.arguments));
        realm.run_until([&] { return done.done(); });
        EXPECT_EQ(done.result(), c.refusal) << c.name;
        EXPECT_EQ(realm.session.state() == AccountSession::SIGNED_IN, c.refusal.empty()) << c.name;
        // The whole list is compared, which also shows that a refused token leads to no sign-up.
        EXPECT_EQ(realm.asked, c.asked) << c.name;
        if (!c.refusal.empty()) continue;

        realm.go_away();
        realm.run_ms(3000);
        realm.come_back();
        realm.run_ms(5000);
        EXPECT_EQ(realm.session.state(), AccountSession::SIGNED_IN) << c.name;
        // Also holds for the account that was signed up: after the loss it returns with the token
        // it received, "t1", and no second account is made.
        EXPECT_EQ(realm.last["whoami"]["sessionToken"], Value("t1")) << c.name;
    }
}

}  // namespace
