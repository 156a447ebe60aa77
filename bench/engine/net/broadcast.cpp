// What the sockets cost: one 32 KB message to 64 peers, ten times a second, beside a bare loop of the same writes.
#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <thread>
#include <vector>

#include "net/socket_server.h"

static constexpr int PEERS = 64;
static constexpr std::size_t SIZE = 32 * 1024;
static constexpr int ROUNDS = 3;

static double processor_ms() {
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    const auto ms = [](timeval time) { return static_cast<double>(time.tv_sec) * 1e3 + time.tv_usec / 1e3; };
    return ms(used.ru_utime) + ms(used.ru_stime);
}

static sockaddr_in at(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    return address;
}

// A process of its own that asks for a WebSocket, waits for no answer, and reads until the other side is gone.
static pid_t start_readers(int port) {
    const pid_t child = fork();
    if (child < 0) std::abort();
    if (child > 0) return child;
    std::vector<pollfd> peers;
    const sockaddr_in address = at(port);
    for (int i = 0; i < PEERS; ++i) {
        const int peer = socket(AF_INET, SOCK_STREAM, 0);
        if (connect(peer, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) _exit(1);
        const std::string request =
            "GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
            "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";
        if (write(peer, request.data(), request.size()) < 0) _exit(1);
        peers.push_back({peer, POLLIN, 0});
    }
    static char room[256 * 1024];
    while (poll(peers.data(), peers.size(), -1) > 0)
        for (const auto& peer : peers)
            if (peer.revents && read(peer.fd, room, sizeof room) <= 0) _exit(0);
    _exit(0);
}

static double ours(int seconds) {
    SocketServer server;
    server.listen(0);
    const pid_t readers = start_readers(server.port());
    std::vector<PeerId> peers;
    while (peers.size() < PEERS) {
        Net::wait(1000);
        server.poll();
        while (const auto event = server.next()) peers.push_back(event->peer);
    }
    const double before = processor_ms();
    for (int tick = 0; tick < seconds * 10; ++tick) {
        const auto update = std::make_shared<const std::string>(SIZE, 'u');
        for (const PeerId peer : peers)
            if (server.send(peer, update) != Net::Error::NONE) std::abort();
        Net::wait(100'000);
        server.poll();
    }
    const double used = processor_ms() - before;
    kill(readers, SIGKILL);
    waitpid(readers, nullptr, 0);
    return used;
}

static double bare(int seconds) {
    const int door = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = at(0);
    socklen_t length = sizeof address;
    if (bind(door, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(door, PEERS) != 0) std::abort();
    getsockname(door, reinterpret_cast<sockaddr*>(&address), &length);
    const pid_t readers = start_readers(ntohs(address.sin_port));
    std::vector<int> peers;
    while (peers.size() < PEERS) {
        peers.push_back(accept(door, nullptr, nullptr));
        const int on = 1;
        setsockopt(peers.back(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    }
    const double before = processor_ms();
    for (int tick = 0; tick < seconds * 10; ++tick) {
        const std::string update(SIZE + 4, 'u');
        for (const int peer : peers)
            if (write(peer, update.data(), update.size()) < 0) std::abort();
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    const double used = processor_ms() - before;
    kill(readers, SIGKILL);
    waitpid(readers, nullptr, 0);
    for (const int peer : peers) close(peer);
    close(door);
    return used;
}

int main(int count, char** arguments) {
    const int seconds = count > 1 ? std::atoi(arguments[1]) : 5;  // of each round
    double ours_ms = 0, bare_ms = 0;
    for (int round = 0; round < ROUNDS; ++round) {
        ours_ms += ours(seconds);
        bare_ms += bare(seconds);
    }
    const double broadcasts = ROUNDS * seconds * 10;
    std::printf("a broadcast of %zu KB to %d peers: %.3f ms of processor, bare writes %.3f ms, ratio %.2f\n",
                SIZE / 1024, PEERS, ours_ms / broadcasts, bare_ms / broadcasts, ours_ms / bare_ms);
}
