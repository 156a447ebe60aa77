// The realm of one machine.
//
//   local_realm [--play=CLIENT] [--web=PAGE] [--players=1] [--port=8081] [--folder=…] [--content=…] [--site=…]
//
// To see how a client takes it, there can be room for --most-players=1, and the realm can be --closed=1 or --newer=1.
//
// With --play it starts a client for each player, signed in, and ends with them. With --web it serves the browser
// build around that page, and says where.
#include <csignal>
#include <filesystem>

#include "core/arguments.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/log.h"
#include "core/main_loop.h"
#include "core/numbers.h"
#include "local_realm/accounts.h"
#include "local_realm/area_states.h"
#include "local_realm/child.h"
#include "local_realm/invites.h"
#include "local_realm/local_realm.h"
#include "local_realm/pages.h"
#include "rules/wire/content.h"

namespace {

constexpr std::int64_t TO_SAVE_MS = 5000;

volatile std::sig_atomic_t told_to_end = 0;

std::string beside_program(const std::string& path) {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / path;
}

std::vector<std::string> client_command(const std::string& program, LocalRealm& realm, std::size_t player) {
    return {program, Text::format("--director=ws://127.0.0.1:%d", realm.gate.port()),
            "--session-token=" + realm.accounts->resident_session(player), Text::format("--player=%d", player + 1)};
}

}  // namespace

int main(int argc, char** argv) {
    Content::load();
    const Arguments arguments(argc, argv);
    if (const std::string* folder = arguments.find("folder")) PlayerFiles::set_root(*folder);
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
    if (!realm.open(number("port", 8081))) return 1;
    Log::line("[realm] Open on port %d, for this machine alone: it is not made for the internet", realm.gate.port());
    Log::line("[realm] Who plays in another realm here comes over with the invite %s",
              Invites::code_for(realm.gate.port()));
    const auto players = static_cast<std::size_t>(Numbers::hold_between<std::int64_t>(
        Text::to_int(arguments.get("players")).value_or(1), 1, LocalRealm::MOST_RESIDENTS));
    for (std::size_t i = 0; i < players && !settings.web_page.empty(); ++i)
        Log::line("[realm] Play at %s", realm.pages->address_to_play(i));

    for (const int end : {SIGINT, SIGTERM, SIGHUP}) std::signal(end, [](int) { told_to_end = 1; });
    std::vector<std::unique_ptr<Child>> clients;
    if (const std::string* program = arguments.find("play"))
        for (std::size_t i = 0; i < players; ++i)
            clients.push_back(std::make_unique<Child>(client_command(*program, realm, i)));
    // Of the last one that ended, once all have.
    const auto played = [&]() -> std::optional<int> {
        std::optional<int> code;
        for (const auto& client : clients)
            if (!(code = client->ended())) return std::nullopt;
        return code;
    };

    MainLoop loop;
    std::int64_t latest_end_ms = 0;
    loop.set_idle(Net::wait);
    loop.set_frame([&](double) {
        realm.turn();
        if (realm.area_states->is_closed() || (latest_end_ms > 0 && Clock::now_ms() > latest_end_ms))
            return loop.quit(played().value_or(0));
        if (latest_end_ms > 0 || !(told_to_end || played())) return;
        realm.area_states->close();
        latest_end_ms = Clock::now_ms() + TO_SAVE_MS;
    });
    return loop.run();
}
