/*
 * Provides a realm line over a socket: each call goes straight to the socket client, which
 * open_socket hides behind the interface.
 */
#include "client/line.h"

#include <utility>

namespace {

class SocketLine final : public RealmLine {
public:
    // A constructor can't return the result of connect, so it is kept for error().
    explicit SocketLine(const std::string& url) { _bad_address = _client.connect(url, SocketClient::Travel::PACKED); }
    void poll() override { _client.poll(); }
    SocketClient::State state() const override { return _client.state(); }
    std::optional<std::string> next() override { return _client.next(); }
    Net::Error send(std::string frame) override { return _client.send(std::move(frame)); }
    void close() override { _client.close(); }
    // A failed connect comes before whatever the client reports.
    Net::Error error() const override { return _bad_address != Net::Error::NONE ? _bad_address : _client.error(); }

private:
    SocketClient _client;
    Net::Error _bad_address;
};

}  // namespace

std::unique_ptr<RealmLine> open_socket(const std::string& url) { return std::make_unique<SocketLine>(url); }
