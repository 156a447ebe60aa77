// The realm of one machine.
#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <limits>

#include "core/arguments.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/log.h"
#include "core/main_loop.h"
#include "core/memory.h"
#include "local_realm/accounts.h"
#include "local_realm/area_states.h"
#include "local_realm/child.h"
#include "local_realm/invites.h"
#include "local_realm/local_realm.h"
#include "local_realm/pages.h"
#include "rules/wire/content.h"

namespace {

// is_understood searches this text for the options that take no number, so each has to stand on a
// line of its own, after two blanks and right before its "=". One that is written otherwise here
// is refused at the start.
constexpr const char* USE = R"(The realm of one machine.

  --play=CLIENT      starts a client for each player, signed in, and ends with them
  --web=PAGE         serves the browser build around that page, and says where
  --players=1        up to 4, for both
  --port=8081        0 takes any that is free; otherwise 8081, or the next one that is
  --folder=…         where all is kept; otherwise the player's own
  --content=…        the world
  --site=…           the game's web site

To see how a client takes it:
  --most-players=1   room for no more
  --closed=1         nobody may come in
  --newer=1          speaks a protocol that no client knows yet
)";

struct Number {
    std::string_view key;
    std::int64_t least, most;
};
// Both ends are allowed. What is listed here has to be a whole number within its range; other
// options pass with whatever text they have.
constexpr Number NUMBERS[] = {{"players", 1, LocalRealm::MOST_RESIDENTS},
                              {"port", 0, 65535},
                              {"most-players", 0, std::numeric_limits<int>::max()},
                              {"closed", 0, 1},
                              {"newer", 0, 1}};

constexpr std::int64_t TO_SAVE_MS = 5000;

volatile std::sig_atomic_t told_to_end = 0;

// "--port=8081" is cut at its first "=": equals is 6, so the key is the 4 characters from 2 on,
// "port", and the value is "8081". As the word begins with "--", equals is at least 2 and the
// subtraction can't wrap around.
bool is_understood(std::string_view word) {
    const std::size_t equals = word.find('=');
    if (!word.starts_with("--") || equals == word.npos || equals + 1 == word.size()) return false;
    const std::string_view key = word.substr(2, equals - 2), value = word.substr(equals + 1);
    const Number* const number = std::ranges::find(NUMBERS, key, &Number::key);
    // The line break in front and the "=" behind make it match whole names: "play" is found, "pla"
    // is not.
    if (number == std::end(NUMBERS)) return std::string_view(USE).find(Text::format("\n  --%s=", key)) != word.npos;
    const std::optional<std::int64_t> told = Text::to_int(value);
    return told && *told >= number->least && *told <= number->most;
}

std::string beside_program(const std::string& path) {
    // Linux keeps the path of the running program behind this link, so what lies beside it is
    // found from whatever folder it was started in.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / path;
}

// Other users of the machine can read what a program is started with, but not its environment.
std::unique_ptr<Child> start_client(const std::string& program, LocalRealm& realm, std::size_t player) {
    // The realm has to be open by now, as the port can have been chosen only then. Players count
    // from 0 in here and from 1 for the client.
    const std::vector<std::string> command = {program, Text::format("--director=ws://127.0.0.1:%d", realm.gate.port()),
                                              Text::format("--player=%d", player + 1)};
    return std::make_unique<Child>(command,
                                   Child::Environment{{"TEV_SESSION_TOKEN", realm.accounts->resident_session(player)}});
}

}  // namespace

int main(int argc, char** argv) {
    if (const char* const* odd = std::find_if_not(argv + 1, argv + argc, is_understood); odd != argv + argc) {
        std::fprintf(stderr, "\"%s\" can't be meant here.\n\n%s", *odd, USE);
        return 1;
    }
    keep_freed_memory();
    Content::load();
    const Arguments arguments(argc, argv);
    if (const std::string* folder = arguments.find("folder")) PlayerFiles::set_root(*folder);
    // The other value is for options that weren't given: is_understood has refused numbers that
    // can't be read, and the ranges all fit into an int.
    const auto number = [&arguments](std::string_view key, int otherwise) {
        return static_cast<int>(Text::to_int(arguments.get(key)).value_or(otherwise));
    };
    const LocalRealm::Settings settings{.content = arguments.get("content", beside_program("../../../content")),
                                        .pool_host = beside_program("pool_host"),
                                        .web_page = arguments.get("web"),
                                        .site = arguments.get("site", beside_program("../site")),
                                        .most_players = number("most-players", 0),
                                        .is_closed = number("closed", 0) != 0,
                                        .is_newer = number("newer", 0) != 0};
    std::optional<World> world = World::read(settings.content);
    if (!world) return 1;
    LocalRealm realm(settings, std::move(*world));
    // Browsers and clients find what they have kept by this address: it is the same again as long as it can be.
    if (!realm.open(number("port", 8081), arguments.find("port") ? 1 : 100)) return 1;
    Log::line("[realm] Open on port %d, for this machine alone: it is not made for the internet", realm.gate.port());
    Log::line("[realm] Who plays in another realm here comes over with the invite %s",
              Invites::code_for(realm.gate.port()));
    const auto players = static_cast<std::size_t>(number("players", 1));
    for (std::size_t i = 0; i < players && !settings.web_page.empty(); ++i)
        Log::line("[realm] Play at %s", realm.pages->address_to_play(i));

    // The handler only sets the flag, since little may be called while a signal is handled. The
    // loop sees it at its next frame and does the saving.
    for (const int end : {SIGINT, SIGTERM, SIGHUP}) std::signal(end, [](int) { told_to_end = 1; });
    std::vector<std::unique_ptr<Child>> clients;
    if (const std::string* program = arguments.find("play"))
        for (std::size_t i = 0; i < players; ++i) clients.push_back(start_client(*program, realm, i));
    // Of the last one that ended, once all have.
    const auto played = [&]() -> std::optional<int> {
        // Nothing while a client still runs, and nothing when there are none, so a realm without
        // clients goes on until a signal ends it. An exit code of 0 is a value too, and counts as
        // ended.
        std::optional<int> code;
        for (const auto& client : clients)
            if (!(code = client->ended())) return std::nullopt;
        return code;
    };

    // Until a player has come, the areas stay quiet: a client that can't show the game has the last word, or the
    // address where to play.
    bool is_awake = clients.empty() && settings.web_page.empty();

    MainLoop loop;
    // 0 until the end has begun, then the time when waiting for the areas is over.
    std::int64_t latest_end_ms = 0;
    loop.set_idle(Net::wait);
    loop.set_frame([&](double) {
        if (is_awake)
            realm.turn();
        else
            is_awake = realm.gate.poll();
        // Quits once the areas are closed or the time to save is up, whichever comes first. The
        // program ends with the code of the last client in the list, or with 0 when there is none
        // or one still runs.
        if (realm.area_states->is_closed() || (latest_end_ms > 0 && Clock::now_ms() > latest_end_ms))
            return loop.quit(played().value_or(0));
        // Once the end has begun it stops here, so close() is called a single time and later
        // frames don't put the deadline off.
        if (latest_end_ms > 0 || !(told_to_end || played())) return;
        realm.area_states->close();
        latest_end_ms = Clock::now_ms() + TO_SAVE_MS;
    });
    return loop.run();
}
