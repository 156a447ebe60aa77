// An area in a process of its own with 500 creatures, its director, and players who come to it over bare sockets.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "core/main_loop.h"
#include "core/memory.h"
#include "core/random.h"
#include "core/text.h"
#include "net/socket_server.h"
#include "processor_time.h"
#include "rules/wire/content.h"
#include "rules/wire/protocol.h"
#include "rules/world/movement.h"
#include "server/area_server.h"

// That leave the creatures alive.
inline constexpr std::array SPELLS = {"slow", "freeze-area", "healing-area"};

// Runs an area server as a child process and plays its director and its players from the bench's
// own thread. PlayedArea starts a Director, then an AreaProcess that executes the same program
// again; bench_or_area() sees the options and turns it into run_area(). The area registers with
// the Director and gets one grant for each player, and after that Players connects. From then on
// run_for() has to keep turning, since it answers the area and reads the sockets. Costs come from
// /proc and from the area's log. frame() wraps messages that need no id of their own.
inline std::string frame(std::string_view type, const Value& payload) { return Protocol::encode(type, "b", payload); }

// As the server's program does it. Its log tells each second what the costliest tick took of the processor.
inline int run_area(int count, char** arguments) {
    keep_freed_memory();
    Content::load();
    MainLoop loop;
    loop.set_rate(AreaServer::AWAKE_HZ);
    loop.set_idle(Net::wait);
    AreaServer area;
    area.finished.connect([&](int code) { loop.quit(code); });
    int ticks = 0;
    std::int64_t most_us = 0;
    // The largest tick is kept over AWAKE_HZ ticks, then written and set back to 0, so a line
    // tells of its own second alone. slowest_ticks() looks for this very wording.
    loop.ticked.connect([&](double) {
        const std::int64_t before_us = processor_us();
        area.tick(1'000'000 / AreaServer::AWAKE_HZ);
        most_us = std::max(most_us, processor_us() - before_us);
        if (++ticks % AreaServer::AWAKE_HZ == 0) Log::line("[processor] max_us=%d", std::exchange(most_us, 0));
    });
    area.configure(settings_of_process(count, arguments).value());
    return loop.run();
}

// The main function of a bench, which is started again as its area. It asks for the numbers on its command line by
// their places.
template <class Measure>
int bench_or_area(int count, char** arguments, Measure&& measure) {
    // AreaProcess passes --area-id first, so its child ends up here, while a bench's own arguments
    // begin with a number.
    if (count > 1 && std::string_view(arguments[1]).starts_with("--")) return run_area(count, arguments);
    // fork() copies what stdout still holds, and the child's freopen() would write it out a second
    // time.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // nothing is left for a process that starts
    // With the arguments 32 5, count is 3: place 1 gives 32, place 2 gives 5 and place 3 its
    // default. Text that is no number gives 0.
    measure([&](int place, int otherwise) { return count > place ? std::atoi(arguments[place]) : otherwise; });
    return 0;
}

class AreaProcess {
public:
    AreaProcess(int director_port, int items, int most_peers) {
        _write_world(items);
        _process = fork();
        // The bench returns here; what follows runs in the child, which leaves by _exit() so that
        // it doesn't run the exit handlers or flush the buffers copied from its parent.
        if (_process != 0) return;
        if (!std::freopen(_log.c_str(), "w", stdout)) _exit(1);  // a full pipe would hold it up
        // /proc/self/exe is the running program wherever it lies. The strings made here last until
        // the call is over, and execl() returns only when it fails, which ends the child with 127.
        execl("/proc/self/exe", "area", "--area-id=bench", "--map=arena64", "--creatures=500",
              "--spawn-points=2,2;60,2;2,60;60,60;32,32", "--tick-stats-sec=1", ("--hydrate-path=" + _world).c_str(),
              Text::format("--max-peers=%d", most_peers).c_str(), Text::format("--game-port=%d", port).c_str(),
              Text::format("--control-url=ws://127.0.0.1:%d", director_port).c_str(), nullptr);
        _exit(127);
    }
    ~AreaProcess() {
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
        std::filesystem::remove(_log);
        std::filesystem::remove(_world);
    }
    AreaProcess(const AreaProcess&) = delete;
    AreaProcess& operator=(const AreaProcess&) = delete;

    double used_ms() const {
        std::ifstream stat(Text::format("/proc/%d/stat", _process));
        std::string word;
        // Skips 13 fields, so that 14 and 15 follow, the time in user mode and in the kernel, in
        // clock ticks. At 100 ticks a second, 150 and 50 make 2000 ms. Splitting at blanks works
        // as long as the program's name, field 2, has none.
        for (int field = 1; field < 14; ++field) stat >> word;
        double user = 0, system = 0;
        stat >> user >> system;
        return (user + system) * 1000 / static_cast<double>(sysconf(_SC_CLK_TCK));
    }

    // What the slowest tick of each second took, as lines of that sort in its log tell it.
    static constexpr std::string_view CLOCK = "[tickstats]", PROCESSOR = "[processor]";
    // Reads the log from its start at each call and returns its values in order, so a caller tells
    // new ones by how many there were before. "[processor] max_us=1830" gives 1830.
    std::vector<std::int64_t> slowest_ticks(std::string_view sort) const {
        constexpr std::string_view KEY = " max_us=";
        std::vector<std::int64_t> slowest;
        std::ifstream file(_log);
        for (std::string line; std::getline(file, line);)
            if (const std::size_t at = line.find(KEY); line.starts_with(sort) && at != line.npos)
                slowest.push_back(std::atoll(line.c_str() + at + KEY.size()));
        return slowest;
    }

    const int port = SocketServer::free_port();

private:
    void _write_world(int count) const {
        Value items = Value::array();
        // Fills rows of 60: i = 0 lies at 2,2, 59 at 61,2 and 60 at 2,3. From 3600 on they start
        // again at 2,2.
        for (int i = 0; i < count; ++i)
            items.push(Value::object(
                {{"id", Text::format("g%d", i + 1)}, {"kw", 2}, {"x", i % 60 + 2}, {"y", i / 60 % 60 + 2}}));
        // The stream is a temporary and closes with this statement, so the file is complete before
        // the fork.
        std::ofstream(_world) << Json::write(Value::object({{"groundItems", items}}));
    }

    // Named after the bench's process, so two benches don't meet, but two of these objects at once
    // in one bench would share their files. _log and _world are built from it and have to follow.
    const std::string _name = std::filesystem::temp_directory_path() / Text::format("bench-area-%d", getpid());
    const std::string _log = _name + ".log", _world = _name + ".json";
    pid_t _process = 0;
};

// Lets everybody in who asks, and takes no money.
class Director {
public:
    explicit Director(int players) : _players(players) { _server.listen(0); }
    int port() const { return _server.port(); }
    void poll() {
        _server.poll();
        while (const auto event = _server.next()) {
            if (event->what != SocketServer::Event::MESSAGE) continue;
            const Protocol::Message message = Protocol::decode(event->text);
            if (message.type == "area_snapshot") _server.send(event->peer, frame("area_snapshot_ack", message.payload));
            if (message.type == "join_grant_ack") ++granted;
            if (message.type == "inventory_spend")
                _server.send(
                    event->peer,
                    Protocol::encode("inventory_spend_result", message.id,
                                     Value::object({{"entityId", message.payload["entityId"]}, {"ok", true}})));
            if (message.type != "area_register") continue;
            _server.send(event->peer, frame("area_registered", Value::object()));
            for (int i = 0; i < _players; ++i) {
                // One name serves as grant, account and entity. Players builds the same player-0,
                // player-1 and so on, so both must change together. The grant runs out after 60 s,
                // so the hellos have to come before.
                const std::string name = Text::format("player-%d", i);
                _server.send(event->peer,
                             frame("register_join_grant", Value::object({{"grant", name},
                                                                         {"accountId", name},
                                                                         {"entityId", name},
                                                                         {"displayName", name},
                                                                         {"spells", Value::array(SPELLS)},
                                                                         {"expiresAtMs", Clock::wall_ms() + 60'000}})));
            }
        }
    }
    int granted = 0;

private:
    const int _players;
    SocketServer _server;
};

// A player's program on a bare socket, which counts what it gets. It takes packed messages, as browsers do, or none.
class Player {
public:
    Player(int port, bool unpacks) : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        if (connect(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) std::abort();
        _send(std::string("GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
                          "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n") +
              (unpacks ? "Sec-WebSocket-Extensions: permessage-deflate\r\n\r\n" : "\r\n"));
        while (!_got.ends_with("\r\n\r\n")) _take(1, 0);
        // The answer was read byte by byte up to its blank line, so a message that follows at once
        // is still in the socket and isn't cleared with it.
        _got.clear();
    }
    ~Player() { close(_socket); }
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    void say(std::string_view type, const Value& payload) {
        if (!say(frame(type, payload))) std::abort();
    }
    bool say(const std::string& text) {  // false once hung up on
        const auto byte = [&](int place) { return static_cast<char>(text.size() >> (8 * place)); };
        // The head of a masked text frame: up to 125 bytes the size is in the second byte itself,
        // up to 65535 in two more, beyond that in eight. 5 bytes give 0x85; 300 give 0xfe, 0x01,
        // 0x2c. The longest is assumed first and replaced by shorter ones.
        std::string head = {'\x81', '\xff', 0, 0, 0, 0, byte(3), byte(2), byte(1), byte(0)};
        if (text.size() < 65536) head = {'\x81', '\xfe', byte(1), byte(0)};
        if (text.size() < 126) head = {'\x81', static_cast<char>(0x80 | text.size())};
        return _send(head + std::string(4, '\0') + text);
    }
    // Tells the beginning of each message that isn't packed.
    template <class Hear>
    void listen(Hear&& hear) {
        while (_take(SIZE_MAX, MSG_DONTWAIT)) {
        }
        std::size_t read = 0;
        // Ten bytes are the longest head that a server sends, 2 and a size of 8, so byte() stays
        // within what has come.
        while (_got.size() >= read + 10) {
            const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(_got[read + i]); };
            std::size_t size = byte(1), head = 2;
            if (size >= 126) {
                head += size == 126 ? 2 : 8;
                size = 0;
                for (std::size_t i = 2; i < head; ++i) size = size << 8 | byte(i);
            }
            // The rest of this message is still on its way; it stays in _got for the next call.
            if (_got.size() < read + head + size) break;
            // 0x81 is a whole text message without compression; others are passed over. The view
            // is cut to 160 bytes and points into _got, so it holds only during the call.
            if (byte(0) == 0x81) hear(std::string_view(_got).substr(read + head, std::min<std::size_t>(size, 160)));
            read += head + size;
        }
        _got.erase(0, read);
    }
    std::int64_t bytes = 0;

private:
    // MSG_NOSIGNAL turns a hang-up into an error, where SIGPIPE would end the bench.
    bool _send(const std::string& data) const {
        return send(_socket, data.data(), data.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(data.size());
    }
    bool _take(std::size_t most, int how) {
        thread_local char room[256 * 1024];
        const ssize_t size = recv(_socket, room, std::min(most, sizeof room), how);
        if (size <= 0) return false;
        _got.append(room, static_cast<std::size_t>(size));
        bytes += size;
        return true;
    }
    int _socket;
    std::string _got;
};

// Index i ties together a connection, its way, its last cast and the name player-i.
class Players {
public:
    Players(int port, int count, bool unpack) : _ways(static_cast<std::size_t>(count), Way::SOUTH) {
        for (int i = 0; i < count; ++i) _all.push_back(std::make_unique<Player>(port, unpack));
    }
    void say_hello() {
        _hello_ms = Clock::now_ms();
        for (std::size_t i = 0; i < _all.size(); ++i)
            _all[i]->say("hello", Value::object({{"joinGrant", Text::format("player-%d", i)}, {"placed", true}}));
    }
    void say_hello_again() { _all[0]->say("hello", Value::object({{"placed", true}})); }
    void listen() {
        for (std::size_t i = 0; i < _all.size(); ++i)
            _all[i]->listen([&](std::string_view head) {
                if (head.find("hello_ack") != head.npos) in_after_ms = Clock::now_ms() - _hello_ms;
                if (head.find("intent_ack") != head.npos) steps_ms.push_back(Clock::now_ms() - _asked_ms(head));
                if (head.find("intent_rejected") != head.npos) _ways[i] = _random.pick(WAYS);
                if (head.find("cast_result") != head.npos && head.find("\"ok\":true") != head.npos)
                    waits_ms.push_back(Clock::now_ms() - _cast_ms[i]);
            });
    }
    // Everybody takes a step, and those who met a wall another way.
    void act() {
        // Numbers start at 1, so slot 0 stays unused: three players need 4 slots at first, 7 after
        // the next round. New slots get the present time and old ones keep theirs.
        _step_ms.resize(static_cast<std::size_t>(_seq) + _all.size() + 1, Clock::now_ms());
        for (std::size_t i = 0; i < _all.size(); ++i)
            _all[i]->say("move_intent", Value::object({{"entityId", Text::format("player-%d", i)},
                                                       {"direction", word_of(_ways[i])},
                                                       {"seq", ++_seq}}));
    }
    // One in so many, each time others.
    void cast(int one_in) {
        _cast_ms.resize(_all.size());
        for (std::size_t i = 0; i < _all.size(); ++i) {
            if (_random.whole(1, one_in) > 1) continue;
            _cast_ms[i] = Clock::now_ms();
            _all[i]->say("cast_spell", Value::object({{"spellId", _random.pick(SPELLS)}}));
        }
    }
    std::int64_t bytes() const {
        std::int64_t sum = 0;
        for (const auto& each : _all) sum += each->bytes;
        return sum;
    }
    int count() const { return static_cast<int>(_all.size()); }

    std::vector<std::int64_t> steps_ms;  // from each step to its answer
    std::int64_t in_after_ms = 0;        // the last of them, since all have said hello
    std::vector<std::int64_t> waits_ms;  // from the message to the spell in the air

private:
    std::int64_t _asked_ms(std::string_view answer) const {
        constexpr std::string_view KEY = "\"seq\":";
        // Expects the number within the 160 bytes that are heard; "seq":5 reads _step_ms[5].
        return _step_ms[static_cast<std::size_t>(std::atoi(answer.data() + answer.find(KEY) + KEY.size()))];
    }

    std::vector<std::unique_ptr<Player>> _all;
    std::vector<std::int64_t> _step_ms;  // by its number
    std::vector<std::int64_t> _cast_ms;
    std::vector<Way> _ways;
    std::int64_t _hello_ms = 0;
    std::int64_t _seq = 0;
    Random _random = Random(7);
};

class PlayedArea {
public:
    PlayedArea(int count, bool packed, int items, int most_peers = 1000)
        : _director(count), _area(_director.port(), items, most_peers) {
        while (_director.granted < count) Net::wait(1000), _director.poll();
        // Connected once the area has confirmed every grant, so no hello comes with a grant it
        // doesn't know.
        players = std::make_unique<Players>(_area.port, count, packed);
    }

    template <class Act>
    void run_for(std::int64_t ms, std::int64_t every_ms, Act&& act) {
        const std::int64_t start = Clock::now_ms();
        // The first act comes after every_ms and not at once, so an interval longer than ms means
        // just listening and answering, as with 1100 and 2000 below.
        for (std::int64_t acted = start; Clock::now_ms() - start < ms;) {
            Net::wait(1000);
            _director.poll();
            players->listen();
            if (Clock::now_ms() - acted < every_ms) continue;
            acted = Clock::now_ms();
            act();
        }
    }

    template <class Act>
    void measure(const char* what, std::int64_t ms, std::int64_t every_ms, Act&& act) {
        run_for(1100, 2000, [] {});  // the second that is under way
        const std::size_t by_clock = _area.slowest_ticks(AreaProcess::CLOCK).size(),
                          by_use = _area.slowest_ticks(AreaProcess::PROCESSOR).size();
        const std::int64_t bytes = players->bytes();
        const double used_ms = _area.used_ms();
        players->steps_ms.clear();
        // Done once ahead, since run_for() waits first; with an interval longer than ms this is
        // the one time.
        act();
        run_for(ms, every_ms, act);
        // Dividing by 1.024 turns bytes a millisecond into KB of 1024 a second: 10'240'000 bytes
        // in 10'000 ms to 100 players are 10.0. The processor's share is taken before the lines
        // below wait for the log.
        std::printf("  %-22s %4.1f%% of a core, %6.1f KB a second to each, %4ld steps a second; the slowest tick", what,
                    (_area.used_ms() - used_ms) / static_cast<double>(ms) * 100,
                    static_cast<double>(players->bytes() - bytes) / 1.024 / static_cast<double>(ms * players->count()),
                    static_cast<long>(static_cast<std::int64_t>(players->steps_ms.size()) * 1000 / ms));
        _print_slowest(AreaProcess::PROCESSOR, by_use, " of a second takes");
        _print_slowest(AreaProcess::CLOCK, by_clock, " of the processor, and by the clock");
        std::puts("");
    }

    int port() const { return _area.port; }

    std::unique_ptr<Players> players;

private:
    void _print_slowest(std::string_view sort, std::size_t before, const char* of_what) {
        auto slowest = _area.slowest_ticks(sort);
        // Goes on until at least one new line is in the log, and keeps the area answered
        // meanwhile.
        for (; slowest.size() <= before; slowest = _area.slowest_ticks(sort)) run_for(100, 1000, [] {});
        slowest.erase(slowest.begin(), slowest.begin() + static_cast<std::ptrdiff_t>(before));
        std::ranges::sort(slowest);
        std::printf("%s %.1f ms (%.1f at most)", of_what, static_cast<double>(slowest[slowest.size() / 2]) / 1e3,
                    static_cast<double>(slowest.back()) / 1e3);
    }

    // Declared before _area, whose constructor needs its port.
    Director _director;
    AreaProcess _area;
};
