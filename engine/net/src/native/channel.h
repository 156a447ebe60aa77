// An open WebSocket with what waits to go out. Server and client talk through it.
#pragma once

#include <array>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/empty_body.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "native/line.h"

namespace Net {

class Channel : public std::enable_shared_from_this<Channel> {
public:
    struct Limits {
        std::size_t outbound_bytes;
        std::size_t inbound_bytes;
        std::size_t queued_messages;
        bool only_text;
    };
    // Told while the sockets work, so they only note it.
    struct Listener {
        std::function<void(std::string)> message;
        std::function<void()> closing;  // the other side said so
        std::function<void()> ended;    // last of all
    };
    using Opened = std::function<void(bool)>;
    using Upgrade = beast::http::request<beast::http::empty_body>;

    Channel(Line line, const Limits& limits);

    void accept(const Upgrade& request, Opened opened);
    void greet(const Address& address, Opened opened);

    void listen(Listener listener);  // from here on it reads
    void forget();                   // nobody listens any more
    void was_read(std::size_t bytes);

    bool unpacks() const { return _unpacks; }  // the other side takes packed messages
    Error send(SharedText text, bool is_packed = false);
    void close(int code, std::string_view reason);  // once what waits has gone
    void cut();

    bool is_open() const { return _open && !_leaving; }
    int close_code() const { return _stream.reason().code; }
    std::string close_reason() const {
        const auto& reason = _stream.reason().reason;
        return std::string(reason.data(), reason.size());
    }

private:
    struct Outgoing {
        SharedText text;
        bool is_packed = false;
    };
    void _read();
    void _write();
    void _written(boost::system::error_code failure);
    void _head_frame();
    void _say_goodbye();
    void _give_up_soon();
    void _end();

    // First what a broadcast touches in every channel.
    bool _open = false;
    bool _leaving = false;
    bool _reading = false;
    bool _hosts = false;
    bool _unpacks = false;
    Limits _limits;
    std::size_t _outbound_bytes = 0;  // on their way or waiting
    Outgoing _sending;
    std::array<unsigned char, 10> _head;  // of the frame on its way
    std::size_t _head_size = 0;
    beast::websocket::stream<Line> _stream;
    std::deque<Outgoing> _waiting;
    std::size_t _unread_bytes = 0;
    std::size_t _unread = 0;
    beast::flat_buffer _incoming;
    Listener _listener;
    beast::websocket::close_reason _goodbye;
    asio::steady_timer _deadline;
};

}  // namespace Net
