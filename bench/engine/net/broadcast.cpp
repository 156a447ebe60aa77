// What the sockets cost: one message of some 32 KB to 64 peers, ten times a second, as it is and packed, beside a bare
// loop of the same writes.
#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <vector>

#include "core/random.h"
#include "core/text.h"
#include "net/socket_server.h"
#include "processor_time.h"

static constexpr int PEERS = 64;
// Three ways with 33 ms each make a tick of about 100 ms, which gives each way its ten messages a
// second.
static constexpr std::int64_t PAUSE_US = 33'000;  // they take turns, so that all meet the same machine

// Where everybody is, as an area tells it.
static std::string update() {
    // Static, so that the series goes on from tick to tick and the messages differ, while the
    // fixed seed gives the next run the same ones.
    static Random random(7);
    std::string rows;
    for (int i = 0; i < 270; ++i)
        rows += Text::format(
            R"({"entityId":"grassling-%d","x":%d,"y":%d,"layer":0,"kind":"grassling","seed":"","displayName":"",)"
            R"("facing":"%s","hp":%d,"hpMax":10},)",
            i, random.whole(0, 63), random.whole(0, 63), i % 3 ? "south" : "east", random.whole(1, 10));
    return rows;
}

static sockaddr_in at(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    return address;
}

// A process of its own that asks for WebSockets, waits for no answer, and reads until it is ended.
class Readers {
public:
    // Forks while the members are being made. The child never leaves this constructor, since _run
    // does not return; the parent goes on with the child's number. The port must be listening by
    // now, as the child connects at once.
    explicit Readers(int port, const std::string& more_headers = "") : _process(fork()) {
        if (_process < 0) std::abort();
        if (_process == 0) _run(port, more_headers);
    }
    // Killed first, then waited for, so that no dead child is left behind; the shared count is
    // given back last.
    ~Readers() {
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
        munmap(_bytes, sizeof *_bytes);
    }
    std::int64_t bytes() const { return *_bytes; }

private:
    // Leaves through _exit and not exit, so that the child does not run the exit handlers or flush
    // the output buffers it has copied from its parent.
    [[noreturn]] void _run(int port, const std::string& more_headers) {
        std::vector<int> peers;
        const sockaddr_in address = at(port);
        const std::string request =
            "GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
            "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n" +
            more_headers + "\r\n";
        for (int i = 0; i < PEERS; ++i) {
            peers.push_back(socket(AF_INET, SOCK_STREAM, 0));
            if (connect(peers.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) _exit(1);
            if (write(peers.back(), request.data(), request.size()) < 0) _exit(1);
        }
        // By the clock: to wake a reader with each write would cost the slower writer more.
        static char room[256 * 1024];
        // When the parent dies without its destructor having run, the child gets another parent,
        // getppid() changes and the loop ends, so no reader stays behind.
        for (const pid_t parent = getppid(); getppid() == parent;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            // With nothing to read recv gives -1, which max turns into 0, so that an idle peer
            // does not lower the count.
            for (const int peer : peers) *_bytes += std::max<ssize_t>(recv(peer, room, sizeof room, MSG_DONTWAIT), 0);
        }
        _exit(0);
    }
    // Seen by both processes.
    std::int64_t* const _bytes = static_cast<std::int64_t*>(
        mmap(nullptr, sizeof(std::int64_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    // Has to stay below _bytes: members are initialized in the order of their declaration, and the
    // mapping must exist before fork() for both processes to share it.
    pid_t _process;
};

class Ours {
public:
    // The comma makes the server listen before its port is asked for, and _server is declared
    // before _readers, so it exists by then. The body polls until 64 events have come and keeps
    // the peer of each; tick() sends to these.
    explicit Ours(const std::string& more_headers = "") : _readers((_server.listen(0), _server.port()), more_headers) {
        while (_peers.size() < PEERS) {
            Net::wait(1000);
            _server.poll();
            while (const auto event = _server.next()) _peers.push_back(event->peer);
        }
    }
    void tick(const std::string& update) {
        // Made once a tick and handed to the 64 peers as a shared pointer.
        const auto message = std::make_shared<const std::string>(update);
        for (const PeerId peer : _peers)
            if (_server.send(peer, message) != Net::Error::NONE) std::abort();
        // The wait and the poll belong to the tick, so what the server does in them is measured
        // with it. Time spent asleep is not, as the clock is that of the thread's processor time.
        Net::wait(PAUSE_US);
        _server.poll();
    }
    std::int64_t bytes() const { return _readers.bytes(); }

private:
    SocketServer _server;
    Readers _readers;
    std::vector<PeerId> _peers;
};

class Bare {
public:
    // _open() runs while _readers is being made, so the door listens before the child is forked.
    // The connections can wait in the queue of the door until accept takes them.
    Bare() : _readers(_open()) {
        while (_peers.size() < PEERS) {
            _peers.push_back(accept(_door, nullptr, nullptr));
            const int on = 1;
            // Turns off Nagle's algorithm, so that a small rest of a message does not wait for the
            // peer to acknowledge what went before.
            setsockopt(_peers.back(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        }
    }
    void tick(const std::string& update) {
        for (const int peer : _peers)
            if (write(peer, update.data(), update.size()) < 0) std::abort();
        std::this_thread::sleep_for(std::chrono::microseconds(PAUSE_US));
    }

    std::int64_t bytes() const { return _readers.bytes(); }

private:
    // Binds to port 0, which lets the system choose a free one, and getsockname then tells which.
    // The queue has room for PEERS, since the child may connect them all before the first accept.
    int _open() {
        sockaddr_in address = at(0);
        socklen_t length = sizeof address;
        if (bind(_door, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(_door, PEERS) != 0) std::abort();
        getsockname(_door, reinterpret_cast<sockaddr*>(&address), &length);
        return ntohs(address.sin_port);
    }
    // Declared above _readers, whose initializer already binds and listens on it.
    int _door = socket(AF_INET, SOCK_STREAM, 0);
    Readers _readers;
    std::vector<int> _peers;
};

int main(int count, char** arguments) {
    const int ticks = 10 * (count > 1 ? std::atoi(arguments[1]) : 20);  // seconds
    Ours plain, packed("Sec-WebSocket-Extensions: permessage-deflate\r\n");
    Bare bare;
    std::vector<double> plain_ms, packed_ms, bare_ms;
    // Takes this thread's processor time before and after a tick. The readers are processes of
    // their own, so what receiving costs them does not enter.
    const auto run = [](auto& way, const std::string& message, std::vector<double>& used_ms) {
        const double begin = processor_ms();
        way.tick(message);
        used_ms.push_back(processor_ms() - begin);
    };
    for (int i = 0; i < ticks; ++i) {
        // Made outside of the measured part, and the same text for the three ways.
        const std::string message = update();
        run(plain, message, plain_ms);
        run(packed, message, packed_ms);
        run(bare, message, bare_ms);
    }
    // Sorts the times in place to take the middle one, number 100 of 200, so that a few disturbed
    // ticks do not count. Bytes are shared out over peers and ticks: 419,430,400 in 200 ticks are
    // 32 KB to each.
    const auto tell = [&](const char* name, std::vector<double>& all, std::int64_t bytes) {
        std::sort(all.begin(), all.end());
        std::printf("%s: %.3f ms of processor, %.1f KB to each\n", name, all[all.size() / 2],
                    static_cast<double>(bytes) / 1024 / PEERS / ticks);
    };
    std::printf("a broadcast to %d peers\n", PEERS);
    tell("as it is", plain_ms, plain.bytes());
    tell("packed", packed_ms, packed.bytes());
    tell("bare writes", bare_ms, bare.bytes());
}
