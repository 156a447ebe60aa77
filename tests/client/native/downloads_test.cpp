// Films and bodies from a site that misbehaves, and over several runs of the client, one of which is killed.
#include <gmock/gmock.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "client/models/face_catalogue.h"
#include "client/session/director_link.h"
#include "client/site/character_pack.h"
#include "client/site/file_fetch.h"
#include "client/site/film_store.h"
#include "client/site/realm_directory.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/log.h"
#include "json.h"
#include "own_folder.h"
#include "program.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Runs the client's downloads against a small local site whose first part of the path chooses how
// it behaves. The fixture starts the site, learns its port from its first line, and gives the
// player an empty folder; the tests then point the client at one behaviour and look at the answer
// and at the files left behind. The later tests start this same program again as a separate
// client, so that only the folder carries over from one run to the next.
constexpr std::int64_t FILM_BYTES = 300'000;

struct Downloads : testing::Test {
    Downloads() {
        std::filesystem::remove_all(folder);
        PlayerFiles::set_root(folder);
        std::optional<std::string> told;
        // The site prints its port when it is ready. Without it the port stays empty, and no
        // address built from it works.
        until([&] { return (told = site.line()).has_value(); });
        port = told.value_or("");
    }
    ~Downloads() override {
        std::filesystem::remove_all(folder);
        unsetenv("TEV_FILMS_URL");
        unsetenv("TEV_CHARACTER_PACK_URL");
    }

    static bool until(const std::function<bool()>& so) {
        // Checks the condition before the time, so something already true succeeds at once. Tasks
        // move on only through the frames run here, which is why every wait in these tests goes
        // through this loop.
        for (const std::int64_t end_ms = Clock::now_ms() + 20'000; !so();) {
            if (Clock::now_ms() > end_ms) return false;
            Net::wait(5000);
            Tasks::run_frame();
        }
        return true;
    }
    template <class T>
    static T wait_for(Task<T> task) {
        EXPECT_TRUE(until([&] { return task.done(); }));
        // A task that isn't done in time has failed the test already, and an empty result lets the
        // rest run on.
        return task.done() ? task.result() : T();
    }
    std::string address(const std::string& way) const { return "http://127.0.0.1:" + port + "/" + way; }
    void films_come(const std::string& way) const {
        setenv("TEV_FILMS_URL", (address(way) + "/films.json").c_str(), 1);
    }
    void bodies_come(const std::string& way) const {
        setenv("TEV_CHARACTER_PACK_URL", (address(way) + "/characters.json").c_str(), 1);
    }
    static std::vector<std::string> files_in(const std::string& place) {
        std::vector<std::string> names;
        // With an error code, a folder that doesn't exist lists as empty instead of throwing.
        std::error_code none;
        for (const auto& entry : std::filesystem::directory_iterator(PlayerFiles::native_path(place), none))
            names.push_back(entry.path().filename());
        // The order of a folder's entries isn't fixed, and the tests compare whole lists.
        std::sort(names.begin(), names.end());
        return names;
    }

    const std::string folder = own_folder("downloads");
    // The path is relative, so the tests have to be started from the folder that holds tests.
    Program site{{"node", "tests/client/native/site.mjs"}};
    std::string port;
    DirectorLink director{open_socket};
    const Log::Catch quiet{[](Log::Level, std::string_view) {}};
};

TEST_F(Downloads, EndWholeOrWithASentence) {
    const std::string short_of = "The download came through short.";
    const struct {
        const char* way;
        std::string error;
    } cases[] = {
        {"well", ""},
        {"late", ""},
        {"moved", ""},
        {"half", "The download failed (8, HTTP 200)."},
        {"standstill", "The download failed (9, HTTP 200)."},
        {"endless", short_of},
        {"smaller", short_of},
        {"missing", "The download failed (0, HTTP 404)."},
        {"elsewhere", "The download failed (0, HTTP 302)."},
    };
    for (const auto& c : cases) {
        const bool stands_still = c.way == std::string("standstill");  // else a busy machine may take its time
        // The bytes gather in film.unfinished, and film appears only when the download has
        // succeeded. Whoever finds film may therefore take it as whole.
        const FileFetch::Result result = wait_for(FileFetch::to_file({.url = address(c.way) + "/film.ogv",
                                                                      .path = "film",
                                                                      .grows_at = "film.unfinished",
                                                                      .bytes = FILM_BYTES,
                                                                      .standstill_ms = stands_still ? 1000 : 30'000}));
        EXPECT_EQ(result.error, c.error) << c.way;
        EXPECT_EQ(result.ok, c.error.empty()) << c.way;
        // The size is -1 when there is no such file, so a failed download must not leave even a
        // part under the final name.
        EXPECT_EQ(PlayerFiles::size_of("film"), result.ok ? FILM_BYTES : -1) << c.way;
        EXPECT_FALSE(PlayerFiles::exists("film.unfinished")) << c.way;
        // Each case has to begin without the film of the one before.
        PlayerFiles::remove("film");
    }
    // A bad address fails before any request is made, and still comes back as a sentence in the
    // result.
    const std::string nowhere = wait_for(FileFetch::to_file({.url = "nowhere", .path = "a", .grows_at = "b"})).error;
    EXPECT_EQ(nowhere, "The download could not start (1).");
}

TEST_F(Downloads, InvitesOpenARealmOrNothing) {
    // The invites are asked of the same site, and the invite's code takes the place of the
    // behaviour in the path.
    director.url = "ws://127.0.0.1:" + port;
    RealmDirectory directory(director);
    const std::pair<const char*, const char*> cases[] = {
        {"well", "ws://127.0.0.1:9"},
        {"late", "ws://127.0.0.1:9"},
        {"half", ""},
        {"standstill", ""},
        {"endless", ""},
        {"smaller", ""},
        {"missing", ""},
        {"elsewhere", ""},
    };
    std::vector<Task<InvitedTo>> answers;
    // Asked for all at once, so a slow or silent answer must not hold up or mix with the others.
    for (const auto& [way, leads_to] : cases) answers.push_back(directory.resolve_invite(way));
    for (std::size_t i = 0; i < answers.size(); ++i) {
        ASSERT_TRUE(until([&] { return answers[i].done(); })) << cases[i].first;
        // Every failure comes back as an empty director, so a caller needs to check only that.
        EXPECT_EQ(answers[i].result().director, cases[i].second) << cases[i].first;
    }
}

TEST_F(Downloads, AFilmIsFetchedOnceHoweverManyAsk) {
    films_come("late");
    FilmStore films(director);
    EXPECT_FALSE(films.on_device("opening-film"));
    {
        // The task is dropped while the download is under way. The requests that follow must still
        // get their film.
        const auto dropped = films.fetch("opening-film");
    }  // by somebody who doesn't wait
    const Task<FilmStore::Fetched> first = films.fetch("opening-film"), second = films.fetch("opening-film");
    std::int64_t total = 0;
    films.progressed.connect([&](const std::string&, const FilmStore::Progress& progress) { total = progress.second; });
    ASSERT_TRUE(until([&] { return first.done() && second.done(); }));
    EXPECT_EQ(first.result().path, second.result().path);
    EXPECT_EQ(first.result().path, FilmStore::held_path("opening-film"));
    EXPECT_EQ(total, FILM_BYTES);
    // Progress exists only during a download; afterwards it is null.
    EXPECT_EQ(films.progress_of("opening-film"), nullptr);

    // Held films need no site, and one that was damaged is none.
    films_come("missing");
    // With the site dead, only what is already on the device can succeed.
    site.send(SIGKILL);
    // A new store knows only what was written to the folder, so this shows that the film is
    // remembered there.
    FilmStore later(director);
    EXPECT_TRUE(wait_for(later.fetch("opening-film")).ok);
    EXPECT_EQ(wait_for(later.fetch("find-oba-door")).error, "The film's details could not be fetched.");
    // Ten bytes lie where 300,000 are recorded, so the film no longer counts as held.
    PlayerFiles::write("films/film.ogv", "half of it");
    EXPECT_FALSE(later.on_device("opening-film"));
}

TEST_F(Downloads, AFilmThatTwoHoldStaysForTheOther) {
    const std::string held = R"({"file": "old.ogv", "bytes": 0})";
    PlayerFiles::write("films/old.ogv", "old");
    // Two films share one file, and the recorded size of 0 doesn't match its three bytes.
    PlayerFiles::write("films/held.json", R"({"opening-film": )" + held + R"(, "find-oba-door": )" + held + "}");
    films_come("well");
    EXPECT_TRUE(wait_for(FilmStore(director).fetch("opening-film")).ok);
    // The new file replaces the old one for the opening film only; old.ogv stays, because the
    // other film still names it.
    EXPECT_THAT(files_in("films"), ElementsAre("film.ogv", "held.json", "old.ogv"));
    // Now nobody else names old.ogv, so the next fetch clears it away.
    PlayerFiles::write("films/held.json", R"({"opening-film": )" + held + "}");
    EXPECT_TRUE(wait_for(FilmStore(director).fetch("opening-film")).ok);
    EXPECT_THAT(files_in("films"), ElementsAre("film.ogv", "held.json"));
}

// Else it would be fetched again and again.
TEST_F(Downloads, AFilmThatCantBeKeptHasNotCome) {
    // Makes a folder where the record of held films should be, so the record can't be written even
    // though the film itself arrives.
    PlayerFiles::write("films/held.json/in_the_way", "");
    films_come("well");
    EXPECT_FALSE(wait_for(FilmStore(director).fetch("opening-film")).ok);
}

// --- Over several runs, each a program of its own ---

const char* const MODEL = "client/bodies/moth/moth.glb";

FaceCatalogue::Instead wearing_moths() { return FaceCatalogue::Instead(json(R"({"characters": [{"set": "moth"}]})")); }

// Starts the two disabled tests below as programs of their own. They are skipped in a normal run,
// and get their folder and the site's address through the environment, which a new program
// inherits, so it has to be set before the start.
struct Runs : Downloads {
    Program begin(const std::string& fetches) const {
        setenv("RUN_IN", folder.c_str(), 1);
        for (const char* part : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(part);  // the run has one test
        // The word given ends the filter: Film makes ARun.*Film, which picks the one test whose
        // name ends so.
        return Program({"/proc/self/exe", "--gtest_also_run_disabled_tests", "--gtest_filter=ARun.*" + fetches});
    }
    // What the moths of that run look like, or why nobody came in.
    std::string moths_from(const std::string& way) const {
        bodies_come(way);
        Program run = begin("Bodies");
        std::optional<std::string> line;
        // Passes over the lines that the test framework prints, up to the one with the answer.
        until([&] { return (line = run.line()) && line->starts_with("Moths: "); });
        return line ? line->substr(7) : "";
    }
};

TEST(ARun, DISABLED_FetchesTheFilm) {
    PlayerFiles::set_root(std::getenv("RUN_IN"));
    const DirectorLink director(open_socket);
    Downloads::wait_for(FilmStore(director).fetch("opening-film"));
}

TEST(ARun, DISABLED_FetchesTheBodies) {
    PlayerFiles::set_root(std::getenv("RUN_IN"));
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    const auto faces = wearing_moths();
    const DirectorLink director(open_socket);
    CharacterPack pack(director);
    const CharacterPack::Fetched fetched =
        pack.mount_if_cached() ? CharacterPack::Fetched{true, "", "", 0} : Downloads::wait_for(pack.download());
    // Reads the model back through the game's files, so the text shows which pack is really in
    // use. A pack that opens but has no moth gives the word simple, and a failure gives its
    // sentence.
    std::puts(("Moths: " + (fetched.ok ? GameFiles::read(MODEL).value_or("simple") : fetched.error)).c_str());
}

TEST_F(Runs, OneThatIsKilledLeavesNoHalfFilm) {
    films_come("standstill");
    {
        const Program run = begin("Film");
        // Waits until some bytes have been written. The site then stands still, so the run can't
        // finish before it is killed.
        EXPECT_TRUE(until([&] { return PlayerFiles::size_of("films/opening-film.unfinished") > 0; }));
        run.send(SIGKILL);
    }

    FilmStore films(director);
    EXPECT_FALSE(films.on_device("opening-film"));
    films_come("well");
    EXPECT_TRUE(wait_for(films.fetch("opening-film")).ok);
    // The unfinished file of the killed run is gone as well, not just unused.
    EXPECT_THAT(files_in("films"), ElementsAre("film.ogv", "held.json"));
}

TEST_F(Runs, BodiesAreFetchedKeptAndReplacedWhole) {
    const std::string not_opened = "The character pack could not be opened.";
    EXPECT_EQ(moths_from("half"), "The download failed (8, HTTP 200).");
    EXPECT_EQ(moths_from("garbled"), not_opened);
    EXPECT_EQ(moths_from("meddling"), not_opened);
    EXPECT_EQ(moths_from("nothing/at/all"), "The character pack's details could not be fetched.");
    EXPECT_EQ(moths_from("vague"), "The character pack's details are incomplete.");
    // None of the five failures may leave anything behind, not even a version.
    EXPECT_THAT(files_in(""), IsEmpty());

    EXPECT_EQ(moths_from("lacking"), "simple");
    EXPECT_EQ(moths_from("well"), "a moth");
    EXPECT_EQ(moths_from("garbled"), "a moth");  // the old ones stay
    // The failed download left both the pack and its version as they were.
    EXPECT_THAT(files_in(""), ElementsAre("characters-pack-well.pack", "characters-pack.version"));
    EXPECT_EQ(moths_from("newer"), "a newer moth");
    // Once the newer pack is in place, the one before it is removed.
    EXPECT_THAT(files_in(""), ElementsAre("characters-pack-newer.pack", "characters-pack.version"));

    const std::string kept = PlayerFiles::read("characters-pack-newer.pack").content;
    // Filled to the same length, so the size alone doesn't give the damage away.
    PlayerFiles::write("characters-pack-newer.pack", std::string(kept.size(), '?'));
    EXPECT_EQ(moths_from("newer"), "a newer moth");  // what doesn't open comes anew
    EXPECT_EQ(PlayerFiles::read("characters-pack-newer.pack").content, kept);

    // From here on the bodies can only come from the folder.
    site.send(SIGKILL);
    EXPECT_EQ(moths_from("newer"), "a newer moth");
}

}  // namespace
