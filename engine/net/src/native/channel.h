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
#include <vector>

#include "native/lateness.h"
#include "native/line.h"
#include "native/packing.h"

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

    // Whoever hosts it packs what the other side can unpack.
    Channel(Line line, const Limits& limits, std::shared_ptr<Packing> packing = nullptr);

    void accept(const Upgrade& request, Opened opened);
    void greet(const Address& address, bool packed, Opened opened);

    void listen(Listener listener);  // from here on it reads
    void forget();                   // nobody listens any more
    void was_read(std::size_t bytes);

    Error send(SharedText text);
    void mark();  // a host's: the other side tells when it has got this far
    bool keeps_up(std::int64_t most_ms);
    void close(int code, std::string_view reason);  // once what waits has gone
    void cut();

    bool is_open() const { return _open && !_leaving; }
    int close_code() const { return _stream.reason().code; }
    std::string close_reason() const {
        const auto& reason = _stream.reason().reason;
        return std::string(reason.data(), reason.size());
    }

private:
    enum Frame : unsigned char { TEXT = 0x81, PACKED = 0xc1, PING = 0x89 };  // how each begins
    // With the head of its frame, which hosts write by themselves.
    struct Outgoing {
        Outgoing(SharedText of_text, Frame frame);

        SharedText text;
        std::array<unsigned char, 10> head;
        std::size_t head_size = 0;
    };
    struct Fresh {
        SharedText text;
        bool is_mark = false;
    };
    void _read();
    void _add_fresh(Fresh fresh);
    void _frame_fresh();
    void _write();
    void _write_together();
    void _written(boost::system::error_code failure);
    void _say_goodbye();
    void _give_up_soon();
    void _end();

    // First what a broadcast touches in every channel.
    bool _open = false;
    bool _leaving = false;
    bool _reading = false;
    bool _unpacks = false;  // the other side takes packed messages
    Limits _limits;
    std::size_t _outbound_bytes = 0;  // on their way or waiting
    std::vector<Fresh> _fresh;        // since the last wait
    std::deque<Outgoing> _waiting;
    std::vector<Outgoing> _sending;
    std::vector<asio::const_buffer> _buffers;  // of what is on its way
    std::shared_ptr<Packing> _packing;         // a host's
    Lateness _lateness;
    beast::websocket::stream<Line> _stream;
    std::size_t _unread_bytes = 0;
    std::size_t _unread = 0;
    beast::flat_buffer _incoming;
    Listener _listener;
    beast::websocket::close_reason _goodbye;
    asio::steady_timer _deadline;
};

}  // namespace Net
