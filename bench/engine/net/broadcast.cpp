// What the sockets cost: one 32 KB message to 64 peers, ten times a second, beside a bare loop of the same writes.
#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <signal.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <vector>

#include "net/socket_server.h"

static constexpr int PEERS = 64;
static constexpr std::size_t SIZE = 32 * 1024;
static constexpr std::int64_t HALF_A_TICK_US = 50'000;  // the two take turns, so that both meet the same machine

static double processor_ms() {
    timespec used;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return static_cast<double>(used.tv_sec) * 1e3 + static_cast<double>(used.tv_nsec) / 1e6;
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
    explicit Readers(int port) : _process(fork()) {
        if (_process < 0) std::abort();
        if (_process == 0) _run(port);
    }
    ~Readers() {
        kill(_process, SIGKILL);
        waitpid(_process, nullptr, 0);
    }

private:
    [[noreturn]] static void _run(int port) {
        std::vector<int> peers;
        const sockaddr_in address = at(port);
        const std::string request =
            "GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
            "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";
        for (int i = 0; i < PEERS; ++i) {
            peers.push_back(socket(AF_INET, SOCK_STREAM, 0));
            if (connect(peers.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) _exit(1);
            if (write(peers.back(), request.data(), request.size()) < 0) _exit(1);
        }
        // By the clock: to wake a reader with each write would cost the slower writer more.
        static char room[256 * 1024];
        for (const pid_t parent = getppid(); getppid() == parent;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            for (const int peer : peers) recv(peer, room, sizeof room, MSG_DONTWAIT);
        }
        _exit(0);
    }
    pid_t _process;
};

class Ours {
public:
    Ours() : _readers((_server.listen(0), _server.port())) {
        while (_peers.size() < PEERS) {
            Net::wait(1000);
            _server.poll();
            while (const auto event = _server.next()) _peers.push_back(event->peer);
        }
    }
    void tick() {
        const auto update = std::make_shared<const std::string>(SIZE, 'u');
        for (const PeerId peer : _peers)
            if (_server.send(peer, update) != Net::Error::NONE) std::abort();
        Net::wait(HALF_A_TICK_US);
        _server.poll();
    }

private:
    SocketServer _server;
    Readers _readers;
    std::vector<PeerId> _peers;
};

class Bare {
public:
    Bare() : _readers(_open()) {
        while (_peers.size() < PEERS) {
            _peers.push_back(accept(_door, nullptr, nullptr));
            const int on = 1;
            setsockopt(_peers.back(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        }
    }
    void tick() {
        const std::string update(SIZE + 4, 'u');
        for (const int peer : _peers)
            if (write(peer, update.data(), update.size()) < 0) std::abort();
        std::this_thread::sleep_for(std::chrono::microseconds(HALF_A_TICK_US));
    }

private:
    int _open() {
        sockaddr_in address = at(0);
        socklen_t length = sizeof address;
        if (bind(_door, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(_door, PEERS) != 0) std::abort();
        getsockname(_door, reinterpret_cast<sockaddr*>(&address), &length);
        return ntohs(address.sin_port);
    }
    int _door = socket(AF_INET, SOCK_STREAM, 0);
    Readers _readers;
    std::vector<int> _peers;
};

int main(int count, char** arguments) {
    const int ticks = 10 * (count > 1 ? std::atoi(arguments[1]) : 20);  // seconds
    Ours ours;
    Bare bare;
    std::vector<double> ours_ms, bare_ms;
    for (int i = 0; i < ticks; ++i) {
        const double begin = processor_ms();
        ours.tick();
        const double middle = processor_ms();
        bare.tick();
        ours_ms.push_back(middle - begin);
        bare_ms.push_back(processor_ms() - middle);
    }
    const auto typical = [](std::vector<double>& all) {
        std::sort(all.begin(), all.end());
        return all[all.size() / 2];
    };
    const double ours_typical = typical(ours_ms), bare_typical = typical(bare_ms);
    std::printf("a broadcast of %zu KB to %d peers: %.3f ms of processor, bare writes %.3f ms, ratio %.2f\n",
                SIZE / 1024, PEERS, ours_typical, bare_typical, ours_typical / bare_typical);
}
