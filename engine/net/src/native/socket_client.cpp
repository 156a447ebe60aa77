// A WebSocket client for text messages.
#include "net/socket_client.h"

#include <boost/asio/steady_timer.hpp>
#include <deque>

#include "native/channel.h"
#include "native/loop.h"

using boost::system::error_code;
using Net::Channel;

// Holds a client's side of a WebSocket in an object that callbacks fill and the caller empties.
// `connect` starts a call, `open` puts the line into a channel and greets the server, and `listen`
// gathers messages until the channel ends. The state goes from CLOSED through CONNECTING and OPEN
// back to CLOSED, with CLOSING in between when either side says goodbye. The loop has to run for
// anything to arrive, so the caller polls regularly.
struct SocketClient::Talk : std::enable_shared_from_this<Talk> {
    explicit Talk(const Limits& given) : limits(given), patience(Net::loop()) {}

    void open(Net::Line line, const Net::Address& address, Travel travel);
    void listen();
    void end(Net::Error why);

    Limits limits;
    State state = CLOSED;
    Net::Error error = Net::Error::NONE;
    int close_code = 0;
    std::string close_reason;
    std::deque<std::string> messages;
    std::shared_ptr<Net::Call> call;
    std::shared_ptr<Channel> channel;
    boost::asio::steady_timer patience;
};

SocketClient::SocketClient() : SocketClient(Limits()) {}
SocketClient::SocketClient(const Limits& limits) : _talk(std::make_shared<Talk>(limits)) {}

SocketClient::~SocketClient() {
    close();
    // The channel may outlive the client, and its listener holds a bare pointer to the talk, so it
    // must be forgotten before the talk goes.
    if (_talk->channel) _talk->channel->forget();
}

Net::Error SocketClient::connect(const std::string& url, Travel travel) {
    const auto address = Net::Address::read(url, "ws");
    // A second `connect` gets this answer too until the talk is CLOSED again.
    if (!address || _talk->state != CLOSED) return Net::Error::BAD_ADDRESS;
    _talk->state = CONNECTING;
    const std::weak_ptr<Talk> talk = _talk;
    // One span for look-up, connection and greeting together; it is cancelled only when the
    // channel has opened.
    _talk->patience.expires_after(std::chrono::milliseconds(_talk->limits.connect_ms));
    _talk->patience.async_wait([talk](error_code cancelled) {
        if (const auto here = talk.lock(); here && !cancelled) here->end(Net::Error::TIMED_OUT);
    });
    _talk->call =
        Net::Call::start(*address, [talk, address, travel](Net::Error failure, std::unique_ptr<Net::Line> line) {
            const auto here = talk.lock();
            if (!here) return;
            if (failure != Net::Error::NONE) return here->end(failure);
            here->open(std::move(*line), *address, travel);
        });
    return Net::Error::NONE;
}

void SocketClient::Talk::open(Net::Line line, const Net::Address& address, Travel travel) {
    channel = std::make_shared<Channel>(
        std::move(line), Channel::Limits{limits.outbound_bytes, limits.inbound_bytes, limits.queued_messages, false});
    channel->greet(address, travel == Travel::PACKED, [talk = weak_from_this()](bool opened) {
        const auto here = talk.lock();
        // A timeout or `close` may have ended the talk meanwhile; a late greeting must not open it
        // again.
        if (!here || here->state != CONNECTING) return;
        if (!opened) return here->end(Net::Error::NO_CONNECTION);
        here->patience.cancel();
        here->state = OPEN;
        here->listen();
    });
}

void SocketClient::Talk::listen() {
    // The client forgets its channel before it goes.
    channel->listen({
        [this](std::string text) { messages.push_back(std::move(text)); },
        [this] { state = CLOSING; },
        [this] {
            close_code = channel->close_code();
            close_reason = channel->close_reason();
            // CLOSING was set by our `close` or by the other side's goodbye, so the end was
            // expected. From OPEN it comes as a surprise.
            end(state == CLOSING ? Net::Error::NONE : Net::Error::BROKEN_OFF);
        },
    });
}

void SocketClient::Talk::end(Net::Error why) {
    patience.cancel();
    if (call) call->hang_up();
    // Looks at the state before it is overwritten: only a greeting under way is cut here, while an
    // open channel is closed through `close`.
    if (state == CONNECTING && channel) channel->cut();
    state = CLOSED;
    error = why;
}

void SocketClient::poll() { Net::turn(); }

SocketClient::State SocketClient::state() const { return _talk->state; }

// Messages that came before the end can still be fetched after it.
std::optional<std::string> SocketClient::next() {
    if (_talk->messages.empty()) return std::nullopt;
    std::string text = std::move(_talk->messages.front());
    _talk->messages.pop_front();
    // Lets the channel know that these bytes no longer wait to be read.
    _talk->channel->was_read(text.size());
    return text;
}

Net::Error SocketClient::send(std::string text) {
    if (_talk->state != OPEN) return Net::Error::NOT_OPEN;
    return _talk->channel->send(std::make_shared<const std::string>(std::move(text)));
}

void SocketClient::close(int code, std::string_view reason) {
    // No goodbye is sent here, so code and reason go unused.
    if (_talk->state == CONNECTING) return _talk->end(Net::Error::NONE);
    // Makes closing twice harmless, which the destructor relies on.
    if (_talk->state != OPEN) return;
    _talk->state = CLOSING;
    _talk->channel->close(code, reason);
}

int SocketClient::close_code() const { return _talk->close_code; }
const std::string& SocketClient::close_reason() const { return _talk->close_reason; }
Net::Error SocketClient::error() const { return _talk->error; }
// The call is kept after its end, so the words for its failure can still be asked for.
std::string SocketClient::details() const { return _talk->call ? _talk->call->details() : ""; }
