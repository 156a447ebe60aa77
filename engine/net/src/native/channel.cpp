// An open WebSocket with what waits to go out.
#include "native/channel.h"

#include <boost/beast/websocket/rfc6455.hpp>

namespace Net {

namespace websocket = beast::websocket;
using boost::system::error_code;

namespace {

constexpr std::chrono::seconds HANDSHAKE{10};
constexpr std::chrono::seconds GOODBYE{3};    // the other side's time to take the rest and to answer a close
constexpr std::chrono::seconds SILENCE{120};  // half of it, and a ping asks whether anybody is there

// A close has room for 123 bytes of reason, cut between letters.
std::string_view fitting(std::string_view reason) {
    if (reason.size() <= 123) return reason;
    std::size_t size = 123;
    while (size > 0 && (static_cast<unsigned char>(reason[size]) & 0xc0) == 0x80) --size;
    return reason.substr(0, size);
}

}  // namespace

Channel::Channel(Line line, const Limits& limits)
    : _limits(limits), _stream(std::move(line)), _deadline(_stream.get_executor()) {
    _stream.set_option(websocket::stream_base::timeout{HANDSHAKE, SILENCE, true});
    _stream.read_message_max(limits.inbound_bytes);
    _stream.auto_fragment(false);
    _stream.write_buffer_bytes(16 * 1024);
    _stream.text(true);
}

void Channel::accept(const Upgrade& request, Opened opened) {
    _stream.async_accept(request, [self = shared_from_this(), opened = std::move(opened)](error_code failure) {
        self->_open = !failure;
        opened(self->_open);
    });
}

void Channel::greet(const Address& address, Opened opened) {
    _stream.async_handshake(address.authority(), address.target,
                            [self = shared_from_this(), opened = std::move(opened)](error_code failure) {
                                self->_open = !failure;
                                opened(self->_open);
                            });
}

void Channel::listen(Listener listener) {
    _listener = std::move(listener);
    _stream.control_callback([this](websocket::frame_type kind, beast::string_view) {
        if (kind != websocket::frame_type::close) return;
        _give_up_soon();
        if (_listener.closing) _listener.closing();
    });
    _read();
}

void Channel::forget() { _listener = {}; }

void Channel::was_read(std::size_t bytes) {
    _unread_bytes -= bytes;
    --_unread;
    _read();
}

void Channel::_read() {
    // Who sends faster than we read has to wait.
    const bool full = _unread_bytes >= _limits.inbound_bytes || _unread >= _limits.queued_messages;
    if (!_open || _reading || full) return;
    _reading = true;
    _stream.async_read(_incoming, [self = shared_from_this()](error_code failure, std::size_t size) {
        self->_reading = false;
        if (failure) return self->_end();
        if (self->_limits.only_text && !self->_stream.got_text()) {
            self->close(websocket::close_code::unknown_data, "text only");
        } else if (!self->_leaving && self->_listener.message) {
            self->_unread_bytes += size;
            ++self->_unread;
            self->_listener.message(std::string(static_cast<const char*>(self->_incoming.data().data()), size));
        }
        self->_incoming.consume(size);
        self->_read();
    });
}

Error Channel::send(SharedText text) {
    if (!is_open()) return Error::NOT_OPEN;
    if (_waiting.size() >= _limits.queued_messages || _outbound_bytes + text->size() > _limits.outbound_bytes)
        return Error::FULL;
    _outbound_bytes += text->size();
    if (_sending) {
        _waiting.push_back(std::move(text));
    } else {
        _sending = std::move(text);
        _write();
    }
    return Error::NONE;
}

void Channel::_write() {
    _stream.async_write(asio::buffer(*_sending), [self = shared_from_this()](error_code failure, std::size_t) {
        if (failure) return self->_end();
        self->_outbound_bytes -= self->_sending->size();
        self->_sending.reset();
        if (!self->_waiting.empty()) {
            self->_sending = std::move(self->_waiting.front());
            self->_waiting.pop_front();
            self->_write();
        } else if (self->_leaving) {
            self->_say_goodbye();
        }
    });
}

void Channel::close(int code, std::string_view reason) {
    if (!is_open()) return;
    _leaving = true;
    _goodbye.code = static_cast<std::uint16_t>(code);
    reason = fitting(reason);
    _goodbye.reason.assign(reason.data(), reason.size());
    _give_up_soon();
    if (!_sending) _say_goodbye();
}

void Channel::_say_goodbye() {
    _stream.async_close(_goodbye, [self = shared_from_this()](error_code) { self->_end(); });
}

void Channel::_give_up_soon() {
    _deadline.expires_after(GOODBYE);
    _deadline.async_wait([self = shared_from_this()](error_code cancelled) {
        if (!cancelled) self->cut();
    });
}

void Channel::cut() {
    error_code ignored;
    _stream.next_layer().next_layer().close(ignored);
}

void Channel::_end() {
    if (!_open) return;
    _open = false;
    _deadline.cancel();
    cut();
    if (const auto ended = std::exchange(_listener, {}).ended) ended();
}

}  // namespace Net
