// A WebSocket client for text messages: "ws://" and, with the server's certificate checked, "wss://".
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "net/net.h"

class SocketClient {
public:
    enum State { CONNECTING, OPEN, CLOSING, CLOSED };  // numbered as in a browser

    struct Limits {
        std::size_t outbound_bytes = 256 * 1024;
        std::size_t inbound_bytes = 1 << 20;  // of one message, and may wait unread
        std::size_t queued_messages = 8192;   // either way
        std::int64_t connect_ms = 20'000;     // until it is open, looking up the name included
    };

    SocketClient();
    explicit SocketClient(const Limits& limits);
    ~SocketClient();  // closes
    SocketClient(const SocketClient&) = delete;
    SocketClient& operator=(const SocketClient&) = delete;

    // Packed, messages take less of a thin line, and some work at both ends. Browsers agree on that by themselves.
    enum class Travel : std::uint8_t { PLAIN, PACKED };

    // Once for each client. Only an address that can't be asked fails at once.
    Net::Error connect(const std::string& url, Travel travel = Travel::PLAIN);

    // Once in a tick or frame; then read the state, and `next` until it has nothing more.
    void poll();
    State state() const;                // CLOSED before the first connect
    std::optional<std::string> next();  // also after the close: what came before it

    Net::Error send(std::string text);
    void close(int code = 1000, std::string_view reason = {});  // what was sent before still goes

    // How it ended: the other side's words, or why it never opened.
    int close_code() const;
    const std::string& close_reason() const;
    Net::Error error() const;
    std::string details() const;  // of that, in the system's words, for a log; a page is told none

private:
    struct Talk;
    std::shared_ptr<Talk> _talk;
};
