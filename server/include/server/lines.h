// The lines of an area: one to its players, one to the director. They are sockets; a test lays its own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "net/socket_client.h"
#include "net/socket_server.h"

class PlayerLine {
public:
    virtual ~PlayerLine() = default;
    virtual void poll() = 0;
    virtual std::optional<SocketServer::Event> next() = 0;
    virtual Net::Error send(PeerId peer, const SharedText& frame) = 0;
    virtual void mark(PeerId peer) = 0;
    virtual bool keeps_up(PeerId peer, std::int64_t most_ms) = 0;
    virtual void hang_up(PeerId peer) = 0;
};

class DirectorLine {
public:
    static constexpr std::size_t MOST_BYTES = 4 << 20;  // that wait to leave

    virtual ~DirectorLine() = default;
    virtual void poll() = 0;
    virtual SocketClient::State state() const = 0;
    virtual std::optional<std::string> next() = 0;
    virtual Net::Error send(std::string frame) = 0;
    virtual void close(std::string_view reason) = 0;
    virtual Net::Error error() const = 0;
    virtual std::string trouble() const = 0;  // why it never opened, for whoever can mend it; "" when it did
};

struct Lines {
    struct Listening {
        std::unique_ptr<PlayerLine> line;  // none when the port can't be had
        Net::Error error = Net::Error::NONE;
    };
    std::function<Listening(int port)> to_players;
    std::function<std::unique_ptr<DirectorLine>(const std::string& url)> to_director;

    static Lines of_sockets();
};
