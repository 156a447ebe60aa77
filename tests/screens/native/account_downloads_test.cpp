// What players fetch from their account's page, from a site that doesn't always deliver.
#include <chrono>
#include <cstdlib>

#include "client/link/test_realm.h"
#include "client/models/face_catalogue.h"
#include "client/session/device_choices.h"
#include "client/site/character_pack.h"
#include "client/site/film_store.h"
#include "engine/ui/screen_fixture.h"
#include "json.h"
#include "net/net.h"
#include "program.h"
#include "screens/account/account_flow.h"

// Opens the account page against a TestRealm and lets it download from a small node program on
// this device. The constructor waits for the line in which that program tells its port; comes()
// then puts an address with this port into the environment, where the last part of the path
// chooses how well the site delivers. Waiting goes through until(), which keeps network, realm and
// screen moving together. The variables belong to the whole process, so the destructor takes them
// away before the next test.
struct AccountDownloadsTest : ScreenTest {
    AccountDownloadsTest() {
        std::optional<std::string> told;
        until([&] { return (told = site.line()).has_value(); });
        port = told.value_or("");
    }
    ~AccountDownloadsTest() override {
        unsetenv("TEV_FILMS_URL");
        unsetenv("TEV_CHARACTER_PACK_URL");
    }

    // Gives up after 20 seconds of real time and returns false, so it is for the caller to assert.
    // The condition is asked first: if it holds already, no frame is run. The realm gets 0 ms each
    // time, so what depends on its time needs run_ms().
    bool until(const std::function<bool()>& so) {
        using std::chrono::steady_clock;
        for (const auto end = steady_clock::now() + std::chrono::seconds(20); !so();) {
            if (steady_clock::now() > end) return false;
            Net::wait(5000);
            realm.frame(0);
            frame();
        }
        return true;
    }
    void comes(const char* variable, const std::string& way) const {
        // The 1 lets a new value replace an old one, which a test needs that changes the site's
        // ways midway.
        setenv(variable, ("http://127.0.0.1:" + port + "/" + way).c_str(), 1);
    }
    AccountFlow& open() {
        realm.session.start_session();
        realm.run_ms(200);
        PlayerAccount account;
        account.id = "ada";
        account.session_token = "token";
        account.under_13 = false;
        // The reply is laid out before the account is adopted, so it is there as soon as the
        // session asks.
        realm.replies["whoami"] = {"account_info", account.to_record("")};
        realm.session.adopt(account);
        return layer.make<AccountFlow>(realm.session, people, AccountFlow::Opening::SIGN_IN, &films);
    }
    // Looks for the button anew after each frame and keeps no pointer, as the page may have
    // replaced it meanwhile.
    bool offers(const std::string& text) {
        return until([&] { return showing<Button>(text) != nullptr; });
    }
    bool reads(const std::string& text) {
        return until([&] { return showing<Label>(text) != nullptr; });
    }

    Program site{{"node", "tests/client/native/site.mjs"}};
    std::string port;
    TestRealm realm;
    // This and films are built with the realm's director, so they have to stand after realm:
    // members are made in this order and destroyed in reverse.
    CharacterPack people{realm.session.director};
    FilmStore films{realm.session.director};
};

TEST_F(AccountDownloadsTest, AsksBeforeItFetchesThePeopleAndSaysWhyTheyDontCome) {
    const FaceCatalogue::Instead moths(json(R"({"characters": [{"id": "moth", "set": "moth"}]})"));
    // These settings are static and don't end with a fixture, so the test sets them itself rather
    // than rely on what ran before.
    GraphicsTier::reset();
    DevMode::set_on(true);
    comes("TEV_CHARACTER_PACK_URL", "half/characters.json");
    open();
    const std::string question =
        "The detailed people are a separate download of about 1 MB, kept on this device. Download them now?";
    ASSERT_TRUE(reads(question));
    showing<Button>("Not now")->press();
    frame();
    EXPECT_FALSE(showing<Label>(question));

    // "Not now" isn't final: choosing the detailed people brings the same question back.
    showing<Button>("Detailed")->press();
    ASSERT_TRUE(reads(question));
    showing<Button>("Download")->press();
    // The status is 200 even so, as the site did answer; the failure came after that.
    EXPECT_TRUE(reads("The download failed (8, HTTP 200). Try again later."));
}

TEST_F(AccountDownloadsTest, OffersNoPackAgainThatLacksABody) {
    const FaceCatalogue::Instead moths(json(R"({"characters": [{"id": "moth", "set": "moth"}]})"));
    GraphicsTier::reset();
    DevMode::set_on(true);
    comes("TEV_CHARACTER_PACK_URL", "lacking/characters.json");
    AccountFlow& first = open();
    ASSERT_TRUE(offers("Download"));
    showing<Button>("Download")->press();
    ASSERT_TRUE(until([&] { return people.is_mounted(); }));
    // The first page has to be gone before the second is made, or the label looked for below might
    // be its own. The pack belongs to the fixture and stays mounted.
    first.free_now();
    layer.make<AccountFlow>(realm.session, people, AccountFlow::Opening::SIGN_IN, &films);
    frame();
    EXPECT_FALSE(showing<Label>("Asking how big the download is…"));
}

TEST_F(AccountDownloadsTest, FetchesAFilmBeforeItIsShown) {
    comes("TEV_FILMS_URL", "half/films.json");
    std::string shown;
    // Slugs are appended, so a film requested twice would show as a doubled name.
    open().film_requested.connect([&shown](const std::string& slug) { shown += slug; });
    ASSERT_TRUE(offers("Watch intro video"));
    showing<Button>("Watch intro video")->press();
    ASSERT_TRUE(offers("Not available just now"));
    EXPECT_EQ(shown, "");
    // The refusal gives way to the offer after about three seconds of the realm's time, which
    // until() alone wouldn't let pass.
    realm.run_ms(3100);
    ASSERT_TRUE(offers("Watch intro video"));

    // The page stays open while the address changes, so the next press has to read the variable
    // again.
    comes("TEV_FILMS_URL", "well/films.json");
    showing<Button>("Watch intro video")->press();
    EXPECT_TRUE(until([&] { return !shown.empty(); }));
    EXPECT_EQ(shown, "opening-film");
}
