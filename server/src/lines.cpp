/*
 * Puts real sockets behind the PlayerLine and DirectorLine interfaces. Lines::of_sockets returns
 * two factories, one that listens for players on a port and one that calls the director at a URL.
 * They fail differently: listening reports its error at once and gives no line, while the
 * director's line is handed out regardless and has to be asked through error and trouble.
 */
#include "server/lines.h"

#include "core/text.h"

namespace {

class PlayerSockets final : public PlayerLine {
public:
    // Not part of PlayerLine: the factory calls it while it still has the concrete type.
    Net::Error listen(int port) { return _server.listen(port); }
    void poll() override { _server.poll(); }
    std::optional<SocketServer::Event> next() override { return _server.next(); }
    Net::Error send(PeerId peer, const SharedText& frame) override { return _server.send(peer, frame); }
    void mark(PeerId peer) override { _server.mark(peer); }
    bool keeps_up(PeerId peer, std::int64_t most_ms) override { return _server.keeps_up(peer, most_ms); }
    void hang_up(PeerId peer) override { _server.close(peer); }

private:
    SocketServer _server;
};

class DirectorSocket final : public DirectorLine {
public:
    explicit DirectorSocket(const std::string& url) : _client(LIMITS) { _bad_address = _client.connect(url); }
    void poll() override { _client.poll(); }
    SocketClient::State state() const override { return _client.state(); }
    std::optional<std::string> next() override { return _client.next(); }
    Net::Error send(std::string frame) override { return _client.send(std::move(frame)); }
    // 1000 is the WebSocket close code for a normal end.
    void close(std::string_view reason) override { _client.close(1000, reason); }
    // An error from connect itself outranks whatever the client reports later, and it stays for
    // the life of the object.
    Net::Error error() const override { return _bad_address != Net::Error::NONE ? _bad_address : _client.error(); }
    std::string trouble() const override;

private:
    // Inbound data is capped at 1 << 20, or 1,048,576 bytes, and connecting at 20 seconds.
    static constexpr SocketClient::Limits LIMITS{
        .outbound_bytes = MOST_BYTES, .inbound_bytes = 1 << 20, .queued_messages = 4096, .connect_ms = 20'000};
    SocketClient _client;
    Net::Error _bad_address;
};

// Turns the error into a hint for whoever runs the server. Errors without a case, NONE among them,
// give an empty string.
std::string DirectorSocket::trouble() const {
    const std::string details = _client.details();
    switch (error()) {
        case Net::Error::BAD_ADDRESS:
            return "That is no address: it reads like wss://director.example:443/areas";
        case Net::Error::HOST_UNKNOWN:
            return Text::format("Its name leads nowhere (%s). Is it right, and does this machine's DNS work?", details);
        case Net::Error::NOT_TRUSTED:
            return Text::format(
                "Its certificate doesn't hold (%s). Is it valid, its issuer known here, and the clock right?", details);
        case Net::Error::TIMED_OUT:
            return "No answer came. Is that machine up, and does a firewall let this one through?";
        case Net::Error::NO_CONNECTION:
            // Empty details are taken to mean that something answered but wasn't a director. With
            // details, the call itself failed.
            if (details.empty()) return "What answers there is no director. Are the port and ws:// or wss:// right?";
            return Text::format(
                "It doesn't take the call (%s). Does it run, and are the port and ws:// or wss:// right?", details);
        default:
            return {};
    }
}

}  // namespace

Lines Lines::of_sockets() {
    return {[](int port) {
                auto sockets = std::make_unique<PlayerSockets>();
                const Net::Error error = sockets->listen(port);
                // The sockets object is destroyed on this return, so a failed listen leaves
                // nothing open.
                if (error != Net::Error::NONE) return Listening{nullptr, error};
                return Listening{std::move(sockets), error};
            },
            [](const std::string& url) { return std::make_unique<DirectorSocket>(url); }};
}
