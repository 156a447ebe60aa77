// An open WebSocket with what waits to go out.
#include "native/channel.h"

#include <boost/beast/http/field.hpp>
#include <boost/beast/websocket/rfc6455.hpp>
#include <cstdint>
#include <span>
#include <utility>

#include "core/clock.h"
#include "native/loop.h"

namespace Net {

namespace websocket = beast::websocket;
using boost::system::error_code;

namespace {

// Carries messages over one WebSocket, for the side that accepts and the side that calls. accept
// or greet does the handshake, then listen sets the listener and starts a chain of reads, each
// begun by the one before. Outgoing text moves from _fresh, where it waits for framing, to
// _waiting and on to _sending; without a shared Packing it skips the first. One write runs at a
// time, and _written starts the next. Pending handlers hold a shared pointer, so the channel
// outlives its last operation, and close, failure and deadline all lead to _end, which reports
// once.
constexpr std::size_t MOST_BYTES = 64 * 1024, MOST_FRAMES = 32;  // written at a time

constexpr std::chrono::seconds TO_GREET{10};  // of whoever comes; whoever calls has a patience of its own
constexpr std::chrono::seconds GOODBYE{3};    // the other side's time to take the rest and to answer a close
constexpr std::chrono::seconds SILENCE{120};  // half of it, and a ping asks whether anybody is there

// A close has room for 123 bytes of reason, cut between letters.
std::string_view fitting(std::string_view reason) {
    if (reason.size() <= 123) return reason;
    // Bytes of the form 10xxxxxx continue a UTF-8 letter. If the first byte left out is one of
    // them, the cut would split a letter, so it moves back to where that letter begins.
    std::size_t size = 123;
    while (size > 0 && (static_cast<unsigned char>(reason[size]) & 0xc0) == 0x80) --size;
    return reason.substr(0, size);
}

}  // namespace

Channel::Channel(Line line, const Limits& limits, std::shared_ptr<Packing> packing)
    : _limits(limits),
      _packing(std::move(packing)),
      _stream(std::move(line)),
      _incoming(2 * limits.inbound_bytes),  // a packed frame gets room for all that its head claims
      _deadline(_stream.get_executor()) {
    // The last value turns on pings when the line is idle, so a silent but living peer is kept.
    _stream.set_option(websocket::stream_base::timeout{TO_GREET, SILENCE, true});
    _stream.read_message_max(limits.inbound_bytes);
    _stream.auto_fragment(false);
    _stream.write_buffer_bytes(16 * 1024);
    _stream.text(true);
}

void Channel::accept(const Upgrade& request, Opened opened) {
    websocket::permessage_deflate packing;
    packing.server_enable = true;
    // Without context takeover each message is packed by itself. Only so can one packed text go to
    // many peers, whatever each of them got before.
    packing.server_no_context_takeover = packing.client_no_context_takeover = true;
    _stream.set_option(packing);
    _stream.set_option(websocket::stream_base::decorator([this](websocket::response_type& answer) {
        const auto agreed = answer[beast::http::field::sec_websocket_extensions];
        // A peer that had the window limited may be unable to unpack what was packed with a full
        // one, so it gets plain text. The answer's header is the place where the outcome of the
        // negotiation can be read.
        _unpacks = !agreed.empty() && agreed.find("server_max_window_bits") == agreed.npos;
    }));
    _stream.async_accept(request, [self = shared_from_this(), opened = std::move(opened)](error_code failure) {
        self->_open = !failure;
        opened(self->_open);
    });
}

void Channel::greet(const Address& address, bool packed, Opened opened) {
    websocket::permessage_deflate packing;
    packing.client_enable = packed;
    packing.server_no_context_takeover = packing.client_no_context_takeover = true;
    _stream.set_option(packing);
    // The caller limits the time for the handshake itself, so the ten seconds from the constructor
    // are lifted here.
    _stream.set_option(websocket::stream_base::timeout{websocket::stream_base::none(), SILENCE, true});
    _stream.async_handshake(address.authority(), address.target,
                            [self = shared_from_this(), opened = std::move(opened)](error_code failure) {
                                self->_open = !failure;
                                opened(self->_open);
                            });
}

void Channel::listen(Listener listener) {
    _listener = std::move(listener);
    // Control frames are handled only while a read is running, so this callback works just as long
    // as _read keeps one going.
    _stream.control_callback([this](websocket::frame_type kind, beast::string_view text) {
        if (kind == websocket::frame_type::pong) _lateness.is_back({text.data(), text.size()}, Clock::now_ms());
        if (kind != websocket::frame_type::close) return;
        _give_up_soon();
        if (_listener.closing) _listener.closing();
    });
    _read();
}

void Channel::forget() { _listener = {}; }

// The owner reports each message it has taken. That makes room, and a read that was held back by
// the limits starts again.
void Channel::was_read(std::size_t bytes) {
    _unread_bytes -= bytes;
    --_unread;
    _read();
}

void Channel::_read() {
    // Who sends faster than we read has to wait.
    const bool full = _unread_bytes >= _limits.inbound_bytes || _unread >= _limits.queued_messages;
    // Not reading lets the system's buffers fill up, which slows the sender down. The limit is
    // checked before the next message is known, so the unread bytes may pass it by one message.
    if (!_open || _reading || full) return;
    _reading = true;
    _stream.async_read(_incoming, [self = shared_from_this()](error_code failure, std::size_t size) {
        self->_reading = false;
        if (failure) return self->_end();
        if (self->_limits.only_text && !self->_stream.got_text()) {
            // Reading goes on after this close, since the other side's answer to it still has to
            // come in.
            self->close(websocket::close_code::unknown_data, "text only");
        } else if (!self->_leaving && self->_listener.message) {
            self->_unread_bytes += size;
            ++self->_unread;
            self->_listener.message(std::string(static_cast<const char*>(self->_incoming.data().data()), size));
        }
        // The text was copied into a string above; only then may its bytes leave the buffer.
        self->_incoming.consume(size);
        self->_read();
    });
}

Error Channel::send(SharedText text) {
    if (!is_open()) return Error::NOT_OPEN;
    // _outbound_bytes also counts what is being written, while the number of messages covers only
    // those not yet handed to a write.
    if (_waiting.size() + _fresh.size() >= _limits.queued_messages ||
        _outbound_bytes + text->size() > _limits.outbound_bytes)
        return Error::FULL;
    _outbound_bytes += text->size();
    if (!_packing) {
        _waiting.emplace_back(std::move(text), TEXT);
        _write();
        return Error::NONE;
    }
    _add_fresh({std::move(text)});
    return Error::NONE;
}

void Channel::mark() {
    if (!is_open()) return;
    const auto mark = _lateness.mark(Clock::now_ms());
    if (!mark) return;
    _outbound_bytes += mark->size();
    _add_fresh({std::make_shared<const std::string>(*mark), true});
}

bool Channel::keeps_up(std::int64_t most_ms) { return _lateness.keeps_up(Clock::now_ms(), most_ms); }

void Channel::_add_fresh(Fresh fresh) {
    _fresh.push_back(std::move(fresh));
    // Only the first message asks for the callback. Those that come before it runs join the same
    // batch and are framed and written together.
    if (_fresh.size() == 1)
        before_waiting([self = shared_from_this()] {
            self->_frame_fresh();
            self->_write();
        });
}

void Channel::_frame_fresh() {
    for (const auto& [text, is_mark] : _fresh) {
        const SharedText packed = _unpacks && !is_mark ? _packing->pack(text) : nullptr;
        // The text was counted at its full size in send, so the saving is taken off here; _written
        // later subtracts the size of what was framed.
        if (packed) _outbound_bytes -= text->size() - packed->size();
        // Marks go through the same queue as pings, so each one stays behind the texts sent before
        // it.
        _waiting.emplace_back(packed ? packed : text, is_mark ? PING : packed ? PACKED : TEXT);
    }
    _fresh.clear();
}

// One frame with the whole message, as a server sends it: without a mask.
Channel::Outgoing::Outgoing(SharedText of_text, Frame frame) : text(std::move(of_text)) {
    const std::size_t size = text->size();
    // Lengths below 126 fit in the second byte; 126 and 127 there announce two or eight more
    // bytes, the highest first. A size of 300 gives 126, 1, 44.
    const int length_bytes = size < 126 ? 0 : size < 65536 ? 2 : 8;
    head[0] = frame;
    head[1] = static_cast<unsigned char>(length_bytes == 0 ? size : length_bytes == 2 ? 126 : 127);
    head_size = 2;
    for (int byte = length_bytes - 1; byte >= 0; --byte)
        head[head_size++] = static_cast<unsigned char>(std::uint64_t{size} >> (8 * byte));
}

void Channel::_write() {
    // A filled _sending means that a write is under way, and a second must not start beside it.
    if (!_open || !_sending.empty() || _waiting.empty()) return;
    if (_packing) return _write_together();
    _sending.push_back(std::move(_waiting.front()));
    _waiting.pop_front();
    _stream.async_write(asio::buffer(*_sending.front().text),
                        [self = shared_from_this()](error_code failure, std::size_t) { self->_written(failure); });
}

// As much as the system takes at a time. Beast's stream would take them one by one, and pack them for each peer anew.
void Channel::_write_together() {
    _buffers.clear();
    // The byte limit is checked before a frame is added, so a single message above it still goes
    // in whole.
    for (std::size_t bytes = 0; !_waiting.empty() && bytes < MOST_BYTES && _sending.size() < MOST_FRAMES;) {
        bytes += _waiting.front().text->size();
        _sending.push_back(std::move(_waiting.front()));
        _waiting.pop_front();
    }
    // The buffers point into the frames, so they are gathered only when _sending is complete, and
    // it must stay untouched until the write is over.
    for (const Outgoing& frame : _sending) {
        _buffers.emplace_back(frame.head.data(), frame.head_size);
        _buffers.push_back(asio::buffer(*frame.text));
    }
    _stream.next_layer().async_write_some(
        std::span<const asio::const_buffer>(_buffers),
        [self = shared_from_this()](error_code failure, std::size_t) { self->_written(failure); });
}

void Channel::_written(error_code failure) {
    if (failure) return _end();
    for (const Outgoing& sent : _sending) _outbound_bytes -= sent.text->size();
    _sending.clear();
    _write();
    // _write has just refilled _sending if anything was left, so the goodbye comes after the last
    // waiting message.
    if (_sending.empty() && _leaving) _say_goodbye();
}

void Channel::close(int code, std::string_view reason) {
    if (!is_open()) return;
    _leaving = true;
    _goodbye.code = static_cast<std::uint16_t>(code);
    reason = fitting(reason);
    _goodbye.reason.assign(reason.data(), reason.size());
    _give_up_soon();
    // Fresh messages are framed now instead of in the later callback, so that they still leave
    // before the goodbye. If a write is under way, _written says it.
    _frame_fresh();
    _write();
    if (_sending.empty()) _say_goodbye();
}

void Channel::_say_goodbye() {
    _stream.async_close(_goodbye, [self = shared_from_this()](error_code) { self->_end(); });
}

void Channel::_give_up_soon() {
    // Setting a new time cancels an earlier wait, whose handler then sees the error and does
    // nothing.
    _deadline.expires_after(GOODBYE);
    _deadline.async_wait([self = shared_from_this()](error_code cancelled) {
        if (!cancelled) self->cut();
    });
}

void Channel::cut() {
    error_code ignored;
    // Closing the lowest layer makes the pending operations fail, and their handlers bring the
    // channel to _end.
    _stream.next_layer().next_layer().close(ignored);
}

void Channel::_end() {
    if (!_open) return;
    _open = false;
    _deadline.cancel();
    cut();
    // The listener is emptied before the call, so nothing reaches it afterwards and whatever its
    // functions held is let go.
    if (const auto ended = std::exchange(_listener, {}).ended) ended();
}

}  // namespace Net
