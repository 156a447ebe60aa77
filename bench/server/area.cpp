// What an area costs: 64 players and 500 creatures in a server process of its own, over real sockets, beside bare
// writes of the same bytes.
#include <arpa/inet.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <thread>
#include <vector>

#include "core/clock.h"
#include "core/random.h"
#include "core/text.h"
#include "net/socket_client.h"
#include "net/socket_server.h"
#include "rules/wire/protocol.h"
#include "rules/world/movement.h"

namespace {

constexpr int PLAYERS = 64;
constexpr int BROADCASTS_PER_SEC = 10;

std::string frame(std::string_view type, const Value& payload) { return Protocol::encode(type, "b", payload); }

// The server's log goes to a file, so that a full pipe never holds it up.
pid_t start_area(int game_port, int director_port, const std::string& log) {
    const pid_t child = fork();
    if (child != 0) return child;
    if (!std::freopen(log.c_str(), "w", stdout)) _exit(1);
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("area_server");
    execl(program.c_str(), "area_server", "--area-id=bench", "--map=arena64", "--creatures=500",
          "--spawn-points=2,2;60,2;2,60;60,60;32,32", "--tick-stats-sec=1",
          Text::format("--game-port=%d", game_port).c_str(),
          Text::format("--control-url=ws://127.0.0.1:%d", director_port).c_str(), nullptr);
    _exit(127);
}

double processor_ms(pid_t process) {
    std::ifstream stat(Text::format("/proc/%d/stat", process));
    std::string word;
    for (int field = 1; field < 14; ++field) stat >> word;
    double user = 0, system = 0;
    stat >> user >> system;
    return (user + system) * 1000 / static_cast<double>(sysconf(_SC_CLK_TCK));
}

// Lets everybody in who asks, and knows nothing else.
class Director {
public:
    Director() { _server.listen(0); }
    int port() const { return _server.port(); }
    void poll() {
        _server.poll();
        while (const auto event = _server.next()) {
            if (event->what != SocketServer::Event::MESSAGE) continue;
            const Protocol::Message message = Protocol::decode(event->text);
            if (message.type == "area_snapshot") _server.send(event->peer, frame("area_snapshot_ack", message.payload));
            if (message.type == "join_grant_ack") ++granted;
            if (message.type != "area_register") continue;
            _server.send(event->peer, frame("area_registered", Value::object()));
            for (int i = 0; i < PLAYERS; ++i) {
                const std::string name = Text::format("player-%d", i);
                _server.send(event->peer,
                             frame("register_join_grant", Value::object({{"grant", name},
                                                                         {"accountId", name},
                                                                         {"entityId", name},
                                                                         {"displayName", name},
                                                                         {"expiresAtMs", Clock::wall_ms() + 60'000}})));
            }
        }
    }
    int granted = 0;

private:
    SocketServer _server;
};

class Players {
public:
    explicit Players(int port) {
        for (int i = 0; i < PLAYERS; ++i) {
            auto player = std::make_unique<SocketClient>();
            player->connect(Text::format("ws://127.0.0.1:%d", port));
            _all.push_back(std::move(player));
        }
    }
    void say_hello() {
        for (std::size_t i = 0; i < _all.size(); ++i)
            _all[i]->send(frame("hello", Value::object({{"joinGrant", Text::format("player-%d", i)}})));
    }
    void poll() {
        for (std::size_t i = 0; i < _all.size(); ++i) {
            _all[i]->poll();
            while (const auto message = _all[i]->next()) {
                const std::string_view head = std::string_view(*message).substr(0, 100);
                if (head.find("intent_ack") != head.npos) ++steps;
                if (head.find("intent_rejected") != head.npos) _ways[i] = _random.pick(WAYS);
            }
        }
    }
    // Everybody takes a step, and those who met a wall another way.
    void act() {
        for (std::size_t i = 0; i < _all.size(); ++i)
            _all[i]->send(frame("move_intent", Value::object({{"entityId", Text::format("player-%d", i)},
                                                              {"direction", word_of(_ways[i])},
                                                              {"seq", ++_seq}})));
    }
    bool are_open() const {
        return std::ranges::all_of(_all, [](const auto& each) { return each->state() == SocketClient::OPEN; });
    }
    std::int64_t steps = 0;

private:
    std::vector<std::unique_ptr<SocketClient>> _all;
    std::vector<Way> _ways = std::vector<Way>(PLAYERS, Way::SOUTH);
    std::int64_t _seq = 0;
    Random _random = Random(7);
};

// Every frame in one write to a reader in another process.
double bare_writes_ms(std::size_t frame_bytes, int seconds) {
    std::vector<int> ends;
    std::vector<pollfd> readers;
    const int door = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (bind(door, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(door, PLAYERS) != 0) std::abort();
    getsockname(door, reinterpret_cast<sockaddr*>(&address), &length);
    for (int i = 0; i < PLAYERS; ++i) {
        const int reader = socket(AF_INET, SOCK_STREAM, 0);
        if (connect(reader, reinterpret_cast<sockaddr*>(&address), length) != 0) std::abort();
        readers.push_back({reader, POLLIN, 0});
        ends.push_back(accept(door, nullptr, nullptr));
    }
    const pid_t child = fork();
    if (child == 0) {
        for (const int end : ends) close(end);
        static char room[256 * 1024];
        while (poll(readers.data(), readers.size(), -1) > 0)
            for (const auto& reader : readers)
                if (reader.revents && read(reader.fd, room, sizeof room) <= 0) _exit(0);
    }
    const double before = processor_ms(getpid());
    const std::string bytes(frame_bytes, 'u');
    for (int i = 0; i < seconds * BROADCASTS_PER_SEC; ++i) {
        for (const int end : ends)
            if (write(end, bytes.data(), bytes.size()) < 0) std::abort();
        std::this_thread::sleep_for(std::chrono::milliseconds(1000 / BROADCASTS_PER_SEC));
    }
    const double used = processor_ms(getpid()) - before;
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    return used;
}

// The numbers of each second's line in the server's log.
std::vector<std::map<std::string, std::int64_t>> seconds_of(const std::string& log) {
    std::vector<std::map<std::string, std::int64_t>> seconds;
    std::ifstream file(log);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with("[tickstats]")) continue;
        auto& second = seconds.emplace_back();
        for (const std::string& word : Text::split(line, " "))
            if (const std::size_t equals = word.find('='); equals != word.npos)
                second[word.substr(0, equals)] = Text::to_int(word.substr(equals + 1)).value_or(0);
    }
    return seconds;
}

}  // namespace

int main(int count, char** arguments) {
    const int seconds = count > 1 ? std::atoi(arguments[1]) : 15;
    const std::string log = std::filesystem::temp_directory_path() / Text::format("bench-area-%d.log", getpid());
    Director director;
    const int game_port = SocketServer::free_port();
    const pid_t area = start_area(game_port, director.port(), log);
    while (director.granted < PLAYERS) Net::wait(1000), director.poll();

    Players players(game_port);
    while (!players.are_open()) Net::wait(1000), players.poll();
    players.say_hello();
    const auto run_for = [&](std::int64_t ms) {
        const std::int64_t start = Clock::now_ms();
        for (std::int64_t acted = 0; Clock::now_ms() - start < ms;) {
            Net::wait(2000);
            director.poll();
            players.poll();
            if (Clock::now_ms() - acted < 200) continue;
            acted = Clock::now_ms();
            players.act();
        }
    };
    run_for(2000);
    const std::size_t before = seconds_of(log).size();
    const double before_ms = processor_ms(area);
    players.steps = 0;
    run_for(seconds * 1000);
    const double used_ms = processor_ms(area) - before_ms;
    const auto told = seconds_of(log);
    kill(area, SIGKILL);
    waitpid(area, nullptr, 0);
    std::filesystem::remove(log);
    if (told.size() <= before) return std::puts("The area server told nothing of its ticks."), 1;

    std::vector<std::int64_t> slowest;
    std::int64_t frame_bytes = 0, average = 0;
    for (std::size_t i = before; i < told.size(); ++i) {
        slowest.push_back(told[i].at("max_us"));
        average += told[i].at("avg_us");
        frame_bytes = told[i].at("bcast_frame_bytes");
    }
    std::ranges::sort(slowest);
    const double bare_ms = bare_writes_ms(static_cast<std::size_t>(frame_bytes), seconds);
    std::printf(
        "%d players with %ld steps a second, %ld entities, %ld KB to each %d times a second\n"
        "a tick: %ld us on average; the slowest of a second: %ld us in the middle, over 5 ms in %ld of %zu seconds\n"
        "the process: %.1f%% of a core; bare writes of the same bytes: %.1f%%\n",
        PLAYERS, static_cast<long>(players.steps / seconds), static_cast<long>(told.back().at("entities")),
        static_cast<long>(frame_bytes / 1024), BROADCASTS_PER_SEC,
        static_cast<long>(average / static_cast<std::int64_t>(slowest.size())),
        static_cast<long>(slowest[slowest.size() / 2]),
        static_cast<long>(std::ranges::count_if(slowest, [](std::int64_t us) { return us > 5000; })), slowest.size(),
        used_ms / seconds / 10, bare_ms / seconds / 10);
}
