// The story films: who is owed which, when it shows, and what waits for it. The one that plays here takes 0.8 seconds.
#include <cstdlib>

#include "client/link/test_realm.h"
#include "client/session/account_data.h"
#include "core/files.h"
#include "engine/ui/screen_fixture.h"
#include "json.h"
#include "net/net.h"
#include "program.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "screens/shell/film_player.h"
#include "screens/shell/hud_gate.h"
#include "screens/shell/quest_feed.h"
#include "screens/shell/story_films.h"

namespace {

// Follows story films from the device's folder to the screen and on to the record of what was
// seen. FilmsTest writes films where the store looks for them and moves time on with pass().
// FilmPlayers opens a single FilmPlayer and notes its signals. StoryFilmsTest signs a player in
// and leaves it to StoryFilms to decide, from arrivals, quests and the gate's holds, when a film
// shows, while quest cards wait for it. FarFilms adds a site to download from.
const std::string ANY_FILM = NativeFiles::read("tests/engine/ui/native/four_colours.ogv").content;

struct FilmsTest : ScreenTest {
    // Writes both the film and its entry in the list of what is held. The list is read first so
    // that films put there earlier stay; one that is missing or unreadable counts as empty.
    // Calling it again with the same slug replaces the film.
    static void put_on_device(const std::string& slug, const std::string& film = ANY_FILM) {
        Value held = Json::read(PlayerFiles::read("films/held.json").content).value_or(Value::object());
        held.set(slug, Value::object({{"file", slug + ".ogv"}, {"bytes", 0}}));
        PlayerFiles::write("films/held.json", Json::write(held));
        PlayerFiles::write("films/" + slug + ".ogv", film);
    }
    // A player that is on its way out counts as none, though it may still hang in the tree.
    FilmPlayer* player() {
        FilmPlayer* const found = scene.root().first<FilmPlayer>();
        return found && !found->going() ? found : nullptr;
    }
    // Finds a shown part of the film player by its exact text. There must be a player, as it is
    // used unchecked.
    template <class T>
    T* part(const std::string& text) {
        T* found = nullptr;
        player()->walk([&](Node& node) {
            auto* const one = dynamic_cast<T*>(&node);
            if (one && one->shown() && one->text() == text) found = one;
            return true;
        });
        return found;
    }
    // Moves the realm and the screen on by the same 50 ms in turn, so neither runs ahead of the
    // other. What isn't a multiple of 50 is rounded up.
    void pass(int ms) {
        for (; ms > 0; ms -= 50) {
            realm.frame(50);
            frame(0.05);
        }
    }

    TestRealm realm;
};

struct FilmPlayers : FilmsTest {
    // Forgets what earlier players told. Each signal then adds a word and a space, so a string
    // such as "finished " also proves that it came once and that nothing else did.
    FilmPlayer& open(const char* slug, bool closable) {
        told.clear();
        FilmPlayer& made = scene.root().make<FilmPlayer>(store, slug, closable);
        made.finished.connect([this] { told += "finished "; });
        made.failed.connect([this](const std::string& why) { told += why + " "; });
        made.closed.connect([this] { told += "closed "; });
        frame();
        return made;
    }

    FilmStore store{realm.session.director};
    std::string told;
};

TEST_F(FilmPlayers, CoverAllElseUntilTheEnd) {
    put_on_device("find-oba-door");
    bool pressed = false;
    Button& below = layer.make<Button>("Start");
    below.fill();
    below.pressed.connect([&pressed] { pressed = true; });
    // With the focus on the button below, ENTER would press it if the film let keys through.
    below.focus();

    open("find-oba-door", false).play();
    EXPECT_FALSE(scene.root().draws_world);
    tap({400, 200});
    tap({840, 386});
    key(Key::ENTER);
    // 700 of the film's 800 ms: the taps and the key have neither ended it nor reached the button.
    // The 300 after that carry it past its end.
    pass(700);
    EXPECT_FALSE(pressed || part<Button>("Close") || part<Button>("Skip intro video"));
    EXPECT_EQ(told, "");
    pass(300);
    EXPECT_EQ(told, "finished ");
    EXPECT_TRUE(scene.root().draws_world && !player());
}

TEST_F(FilmPlayers, AreSkippedOrClosedWhereThatIsOffered) {
    put_on_device("opening-film");
    FilmPlayer& first = open("opening-film", false);
    const Rect skip = part<Button>("Skip intro video")->screen_rect();
    EXPECT_EQ(skip.end(), screen.size());
    EXPECT_TRUE(skip.size.x >= 100 && skip.size.y >= 48 && skip.at.x > 844 * 0.75f) << skip;
    // This is tapped before play(). The film is finished by then, and playing it afterwards must
    // not tell so a second time.
    tap(skip.at + 2.0f);  // beside the words
    first.play();
    EXPECT_EQ(told, "finished ");
    frame();
    EXPECT_FALSE(player());

    open("opening-film", true).play();
    // A film opened as closable shows no button until the screen is tapped, and then Close rather
    // than Skip.
    EXPECT_FALSE(part<Button>("Skip intro video") || part<Button>("Close"));
    tap({400, 200});
    ASSERT_TRUE(part<Button>("Close"));
    tap(part<Button>("Close")->screen_rect().centre());
    EXPECT_EQ(told, "closed ");

    // ESCAPE does what the film's button would: it skips the opening, closes a film opened as
    // closable, and does nothing where neither is offered.
    const struct {
        const char* film;
        bool again;
        const char* told;
    } cases[] = {{"opening-film", false, "finished "}, {"opening-film", true, "closed "}, {"find-oba-door", false, ""}};
    for (const auto& c : cases) {
        open(c.film, c.again);
        key(Key::ESCAPE);
        EXPECT_EQ(told, c.told) << c.film;
    }
}

TEST_F(FilmPlayers, TellWhyTheyFail) {
    open("opening-film", false).play();
    EXPECT_EQ(told, "not on this device ");
    put_on_device("opening-film", "no film");
    open("opening-film", false).play();
    EXPECT_EQ(told, "it did not start ");
    const std::string longer = NativeFiles::read("tests/screens/e2e/films/minute.ogv").content;
    // Only the end is cut off, so this film does start, and the failure shows only as time passes.
    put_on_device("opening-film", longer.substr(0, longer.size() - 1400));
    open("opening-film", false).play();
    pass(30'000);
    EXPECT_EQ(told, "it breaks off ");
}

struct StoryFilmsTest : FilmsTest {
    StoryFilmsTest() {
        hud.reveal_stages(true);
        quests.show_in(hud);
        films.showing_changed.connect([this](bool on) { shown += on ? "<" : ">"; });
    }
    // The HUD holds a pointer to state, a member of this fixture, while the layer belongs to the
    // base and would outlive it. So the layer goes first.
    ~StoryFilmsTest() override {
        layer.free_now();
        unsetenv("TEV_FILMS_URL");
    }
    // The argument is pasted in as JSON: a list of slugs, or null where no record is kept. The
    // reply must be set before the sign-in that asks for it.
    void sign_in(const char* seen) {
        realm.replies["whoami"] = {"account_info", json(Text::format(R"({"accountId": "me", "seen": %s})", seen))};
        realm.sign_in();
        pass(100);
    }
    bool has_seen(const char* slug) const { return realm.session.data->has_seen(slug); }
    // A card still waiting in the HUD counts as shown, so false means that the quest feed itself
    // has held it back.
    bool shows_card() const { return hud.quest_cards.is_flying() || hud.quest_cards.waiting() > 0; }

    PlayerState state;
    HudGate gate;
    NewsGate news;
    QuestFeed quests{realm.session, state, news};
    Hud& hud = layer.make<Hud>(&state);
    // Stands after all that it is built from, since members are made in the order of their
    // declaration.
    StoryFilms films{realm.session, state, quests, gate, scene.root()};
    std::string shown;
};

TEST_F(StoryFilmsTest, OpenTheGameOnce) {
    put_on_device("opening-film");
    sign_in("[]");
    films.show_opening();
    EXPECT_TRUE(films.player());
    quests.quest_changed("first-steps", "active", true);
    pass(500);
    // 500 of 800 ms: the quest's card is held back, and a film counts as seen only when it is
    // over.
    EXPECT_FALSE(shows_card() || has_seen("opening-film"));
    pass(500);
    EXPECT_TRUE(shows_card() && has_seen("opening-film"));
    // It has been seen by now, so this adds nothing to the one "<>" of a film that came and went.
    films.show_opening();
    EXPECT_EQ(shown, "<>");
}

TEST_F(StoryFilmsTest, AreNotOwedWhereNobodyKeepsWhatWasSeen) {
    put_on_device("opening-film");
    // With null instead of a list there is no telling what was seen, so even the opening isn't
    // owed, as it would be with [].
    sign_in("null");
    films.show_opening();
    EXPECT_FALSE(films.player());
}

TEST_F(StoryFilmsTest, ShowTheDoorBeforeItsQuest) {
    put_on_device("find-oba-door");
    sign_in(R"(["opening-film"])");
    films.arrived("village-of-tev");
    // As long as this hold lasts, neither the film nor the card of its quest may come. Once it is
    // let go, look() has the films check again.
    Hold flight = gate.hide(HudGate::DOOR);
    quests.quest_changed("find-oba", "active", true);
    pass(100);
    EXPECT_FALSE(films.player() || shows_card());
    flight.let_go();
    films.look();
    pass(100);
    EXPECT_TRUE(films.player() && !shows_card());
    pass(1000);
    EXPECT_TRUE(!films.player() && shows_card());
    films.arrived("village-of-tev");
    pass(100);
    EXPECT_EQ(shown, "<>");
}

TEST_F(StoryFilmsTest, LetThePlayerArriveFirst) {
    put_on_device("find-oba-door");
    sign_in(R"(["opening-film"])");
    bool travels = true;
    films.is_quiet = [&travels] { return !travels; };
    films.arrived("village-of-tev");
    quests.quest_changed("find-oba", "active", true);
    pass(1500);
    EXPECT_FALSE(films.player() || shows_card());
    travels = false;
    // The film lasts 0.8 seconds and still plays after a whole one, so it can't have begun within
    // the first 200 ms of quiet. Nobody calls look() here: it is enough that time passes.
    pass(1000);
    EXPECT_TRUE(films.player() && !shows_card());
}

TEST_F(StoryFilmsTest, ShowTheStudioOnceTheOpeningIsOver) {
    put_on_device("find-oba-studio");
    sign_in(R"(["opening-film"])");
    films.arrived("village-of-tev");
    Hold opening = gate.hide(HudGate::OPENING);
    films.arrived("obas-studio");
    // Arriving at the studio makes its film due, but the hold for the opening keeps it back.
    EXPECT_EQ(shown, "");
    opening.let_go();
    const Hold flight = gate.hide(HudGate::DOOR);  // which it doesn't wait for
    films.look();
    EXPECT_EQ(shown, "<");
    pass(1000);
    EXPECT_TRUE(has_seen("find-oba-studio"));
}

struct FarFilms : StoryFilmsTest {
    FarFilms() {
        // The site's first line is its port, without which comes() could build no address.
        while (port.empty()) {
            Net::wait(5000);
            port = site.line().value_or("");
        }
    }
    void comes(const char* way) const {
        setenv("TEV_FILMS_URL", ("http://127.0.0.1:" + port + "/" + way + "/films.json").c_str(), 1);
    }

    Program site{{"node", "tests/client/native/site.mjs"}};
    std::string port;
};

TEST_F(FarFilms, AreWaitedForButNotForLong) {
    comes("standstill");
    sign_in("[]");
    films.show_opening();
    EXPECT_TRUE(part<Label>("The story is on its way…"));
    // With the 1500 ms below this makes 20.5 seconds: the wait is still on after 19 and given up
    // before the end. The film doesn't count as seen then.
    pass(19'000);
    EXPECT_TRUE(films.player());
    pass(1500);
    EXPECT_FALSE(films.player() || has_seen("opening-film"));
}

}  // namespace
