// Signing in with the accounts of phones, as those answer, refuse or say nothing.
#include "client/session/phone_signin.h"

#include <gtest/gtest.h>

#include "core/clock.h"
#include "scene/platform.h"

namespace {

// Is the current platform for as long as it lives, so a test picks its system by declaring one,
// and a narrower scope can hold another.
struct Handset final : Platform {
    explicit Handset(std::string name) : _system(std::move(name)) { _become_current(); }
    ~Handset() override { _stop_being_current(); }
    std::string system() const override { return _system; }

private:
    std::string _system;
};

// What the stand-ins say; nothing where they never answer.
struct Says {
    // An empty optional here means silence, while false is an answer. The two lead to different
    // words and waiting times in the cases below.
    std::optional<bool> authenticated = true;
    std::optional<bool> signs_in = true;
    std::optional<std::string> code = "code";
    bool has_player = true;
    // The three bytes of the signature are expected as base64 in the credential: 1, 2, 3 become
    // "AQID".
    std::optional<GameCenter::Signed> proof =
        GameCenter::Signed{"", GameCenter::Identity{7, "\1\2\3", "salt", "https://key"}};
    // Collects the calls in their order, so that a case can also show which steps were never
    // reached.
    std::string asked{};
};

// Takes the answer by value, so the coroutine keeps its own copy while it waits, even if the
// fixture's answers are replaced.
template <class T>
Task<T> say(std::optional<T> answer) {
    // A thousand seconds by the test's clock, far beyond the 20 and 90 seconds after which the
    // sign-in gives up.
    if (!answer) co_await Wait::ms(1'000'000);
    co_return answer.value_or(T());
}

struct Games final : PlayGames {
    explicit Games(Says& what) : says(what) {}
    Task<bool> is_authenticated() override { return say(says.authenticated); }
    // The comma notes the call before the task is made, so a sheet that never answers is noted
    // too.
    Task<bool> sign_in() override { return says.asked += "sheet ", say(says.signs_in); }
    Task<std::string> request_server_side_access(std::string id) override { return says.asked += id, say(says.code); }
    // A reference to the fixture's own answers: what a case sets there reaches the service even if
    // it was opened before.
    Says& says;
};

struct Centre final : GameCenter {
    explicit Centre(Says& what) : says(what) {}
    std::optional<Player> local_player() override {
        if (!says.has_player) return std::nullopt;
        // Silence about being authenticated counts as no here.
        return Player{"T:1", "Ada", says.authenticated.value_or(false)};
    }
    Task<bool> authenticate() override { return says.asked += "sheet ", say(says.signs_in); }
    Task<Signed> fetch_identity_signature() override { return say(says.proof); }
    Says& says;
};

// Puts both services in place of the phone's own for one test. The factories hold a pointer to the
// fixture, so they must not outlive it.
struct PhoneAccounts : testing::Test {
    PhoneAccounts() {
        PhoneServices& services = PhoneServices::current();
        services.open_play_games = [this] { return std::make_unique<Games>(says); };
        services.open_game_center = [this] { return std::make_unique<Centre>(says); };
        services.play_games_client_id = "web";
    }
    // The services are shared by the whole program. Resetting them drops the factories that point
    // to this fixture.
    ~PhoneAccounts() override { PhoneServices::current() = PhoneServices(); }

    // The credential, or why there is none and how many seconds it took.
    std::string tell(const Says& what, bool silent) {
        // Also empties the list of calls, since the case brings an empty one.
        says = what;
        // Declared before its task, so the task is destroyed first.
        PhoneSignIn phone;
        const Task<Value> task = phone.sign_in(silent);
        int seconds = 0;
        // Moves time a second at a time and runs one frame for each. The limit ends the loop if
        // the sign-in never gives up.
        for (; !task.done() && seconds < 1000; ++seconds) {
            clock.advance_ms(1000);
            Tasks::run_frame();
        }
        if (task.result().size() > 0) return text_of(task.result(), "provider");
        // A single step may just be the frame a task needs to go on, so waiting is mentioned from
        // two seconds upwards.
        return phone.last_error() + (seconds > 1 ? ", after " + std::to_string(seconds) : "");
    }

    Clock::ByHand clock;
    Says says;
};

// A silent sign-in must not show the sheet: it ends with "not signed in" and no calls noted. When
// asked for by the player, the sheet comes before the code. The first question is given 20
// seconds, the sheet 90, and a sheet without an answer is reported as cancelled.
TEST_F(PhoneAccounts, PlayGamesIsAskedStepByStep) {
    const Handset phone("Android");
    const struct {
        Says says;
        bool silent;
        std::string told;
        std::string asked;
    } cases[] = {
        {{}, true, "google_play", "web"},
        {{.authenticated = false}, true, "not signed in to Play Games", ""},
        {{.authenticated = false}, false, "google_play", "sheet web"},
        {{.authenticated = false, .signs_in = false}, false, "Play Games sign-in was cancelled", "sheet "},
        {{.authenticated = {}}, true, "Play Games did not answer, after 20", ""},
        {{.authenticated = false, .signs_in = {}}, false, "Play Games sign-in was cancelled, after 90", "sheet "},
        {{.code = ""}, false, "Play Games gave no sign-in code", "web"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(tell(c.says, c.silent), c.told);
        EXPECT_EQ(says.asked, c.asked) << c.told;
    }
}

// An empty proof is silence and ends after 20 seconds, while a Signed without values is an answer
// that came at once but proves nothing. Each has its own reason in brackets.
TEST_F(PhoneAccounts, GameCenterProvesWhoPlays) {
    const Handset phone("iOS");
    const struct {
        Says says;
        std::string told;
    } cases[] = {
        {{}, "game_center"},
        {{.authenticated = false, .signs_in = false}, "Game Center sign-in was cancelled"},
        {{.has_player = false}, "Game Center gave no player"},
        {{.proof = {}}, "Game Center gave no identity signature (timed out), after 20"},
        {{.proof = GameCenter::Signed{"offline", {}}}, "Game Center gave no identity signature (offline)"},
        {{.proof = GameCenter::Signed{}}, "Game Center gave no identity signature (no values)"},
    };
    for (const auto& c : cases) EXPECT_EQ(tell(c.says, true), c.told);

    says = {};
    PhoneSignIn center;
    // Every answer is ready at once here, so the result can be taken without running a frame.
    const Value credential = center.sign_in(true).result();
    EXPECT_EQ(credential["displayName"], Value("Ada"));
    EXPECT_EQ(credential["bundle"]["signature"], Value("AQID"));
    EXPECT_EQ(credential["bundle"]["playerId"], Value("T:1"));
}

// The provider's name and its availability are separate: Linux names steam and yet offers nothing
// through this class, and Android without a client id keeps its name.
TEST_F(PhoneAccounts, AreOfferedWhereTheyAre) {
    PhoneServices& services = PhoneServices::current();
    services.has_steam = true;
    const auto offered = [](const char* system) {
        const Handset phone(system);
        const PhoneSignIn sign_in;
        return sign_in.provider() + (sign_in.available() ? "" : ", not available");
    };
    EXPECT_EQ(offered("Android"), "google_play");
    EXPECT_EQ(offered("iOS"), "game_center");
    EXPECT_EQ(offered("Linux"), "steam, not available");
    EXPECT_EQ(offered("Web"), ", not available");
    services.play_games_client_id = "";
    EXPECT_EQ(offered("Android"), "google_play, not available");

    const Handset phone("iOS");
    // With no proof ever coming, the first sign-in is still under way when the second is tried.
    says = {.proof = {}};
    PhoneSignIn center;
    const Task<Value> first = center.sign_in(true);
    // The second call ends at once with an empty credential and leaves the first one running.
    EXPECT_EQ(center.sign_in(true).result().size(), 0U);
    EXPECT_EQ(center.last_error(), "busy");
    EXPECT_TRUE(first.busy());
}

}  // namespace
