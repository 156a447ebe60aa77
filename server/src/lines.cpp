#include "server/lines.h"

namespace {

class PlayerSockets final : public PlayerLine {
public:
    Net::Error listen(int port) { return _server.listen(port); }
    void poll() override { _server.poll(); }
    std::optional<SocketServer::Event> next() override { return _server.next(); }
    Net::Error send(PeerId peer, const SharedText& frame) override { return _server.send(peer, frame); }
    void hang_up(PeerId peer) override { _server.close(peer); }

private:
    SocketServer _server;
};

class DirectorSocket final : public DirectorLine {
public:
    explicit DirectorSocket(const std::string& url) : _client(LIMITS) { _error = _client.connect(url); }
    void poll() override { _client.poll(); }
    SocketClient::State state() const override { return _client.state(); }
    std::optional<std::string> next() override { return _client.next(); }
    Net::Error send(std::string frame) override { return _client.send(std::move(frame)); }
    void close(std::string_view reason) override { _client.close(1000, reason); }
    Net::Error error() const override { return _error; }

private:
    static constexpr SocketClient::Limits LIMITS{
        .outbound_bytes = MOST_BYTES, .inbound_bytes = 1 << 20, .queued_messages = 4096, .connect_ms = 20'000};
    SocketClient _client;
    Net::Error _error;
};

}  // namespace

Lines Lines::of_sockets() {
    return {[](int port) {
                auto sockets = std::make_unique<PlayerSockets>();
                const Net::Error error = sockets->listen(port);
                if (error != Net::Error::NONE) return Listening{nullptr, error};
                return Listening{std::move(sockets), error};
            },
            [](const std::string& url) { return std::make_unique<DirectorSocket>(url); }};
}
