// A WebSocket client for text messages, over the page's.
#include "net/socket_client.h"

#include <emscripten.h>

// Passes the client's calls on to a WebSocket that the page keeps under a number. connect() gets
// that number, the other methods use it, and the destructor closes the socket and then drops it.
// While the number is 0 there is no socket, and the methods answer by themselves without asking
// the page. Messages wait on the page until next() fetches them, which is why poll() has nothing
// to do.
EM_JS(int, net_open, (const char* url, double room, double connect_ms),
      { return Module.net.open(UTF8ToString(url), room, connect_ms); });
EM_JS(void, net_close, (int talk, int code, const char* reason),
      { Module.net.close(talk, code, UTF8ToString(reason)); });
EM_JS(void, net_drop_talk, (int talk), { Module.net.drop(talk); });
EM_JS(int, net_state, (int talk), { return Module.net.look(talk).socket.readyState; });
EM_JS(int, net_code, (int talk), { return Module.net.look(talk).code; });
EM_JS(int, net_talk_error, (int talk), { return Module.net.look(talk).error; });
EM_JS(void, net_reason, (int talk, char* place, int size),
      { stringToUTF8(Module.net.look(talk).reason, place, size); });
EM_JS(int, net_send, (int talk, const char* text, int size, double room),
      { return Module.net.send(talk, UTF8ToString(text, size), room); });
EM_JS(int, net_next_size, (int talk), { return Module.net.next_size(talk); });
EM_JS(void, net_take_text, (int talk, char* place), { Module.net.take_text(talk, place); });

// A native socket holds the sender back when this much waits unread; the page has to hang up, so it bears more.
static constexpr double PATIENCE = 16;

struct SocketClient::Talk {
    explicit Talk(const Limits& given) : limits(given) {}

    Limits limits;
    int id = 0;
    // Keeps the text to which close_reason() returns a reference; the next call overwrites it.
    std::string reason;
};

SocketClient::SocketClient() : SocketClient(Limits()) {}
SocketClient::SocketClient(const Limits& limits) : _talk(std::make_shared<Talk>(limits)) {}

SocketClient::~SocketClient() {
    // Has to come before the drop, since closing still needs the number.
    close();
    if (_talk->id) net_drop_talk(_talk->id);
}

Net::Error SocketClient::connect(const std::string& url, Travel /*as the browser likes*/) {
    if (_talk->id || !url.starts_with("ws")) return Net::Error::BAD_ADDRESS;
    // With inbound_bytes at 65536, the page is given room for 1048576 bytes.
    _talk->id = net_open(url.c_str(), static_cast<double>(_talk->limits.inbound_bytes) * PATIENCE,
                         static_cast<double>(_talk->limits.connect_ms));
    return _talk->id ? Net::Error::NONE : Net::Error::BAD_ADDRESS;
}

void SocketClient::poll() {}

SocketClient::State SocketClient::state() const {
    // The cast needs State to be numbered like the browser's readyState: 0 connecting, 1 open, 2
    // closing, 3 closed.
    return _talk->id ? static_cast<State>(net_state(_talk->id)) : CLOSED;
}

std::optional<std::string> SocketClient::next() {
    const int size = _talk->id ? net_next_size(_talk->id) : -1;
    // Only a negative size means that nothing waits: 0 is an empty message, and is handed out.
    if (size < 0) return std::nullopt;
    std::string text(static_cast<std::size_t>(size), '\0');
    net_take_text(_talk->id, text.data());
    return text;
}

Net::Error SocketClient::send(std::string text) {
    if (state() != OPEN) return Net::Error::NOT_OPEN;
    const bool taken = net_send(_talk->id, text.data(), static_cast<int>(text.size()),
                                static_cast<double>(_talk->limits.outbound_bytes));
    // FULL means that the page did not take the text; it is not kept here for another try.
    return taken ? Net::Error::NONE : Net::Error::FULL;
}

void SocketClient::close(int code, std::string_view reason) {
    // Closing twice, or before connect(), does nothing. The reason is copied because a string_view
    // need not end with the zero that the page looks for.
    if (state() == CONNECTING || state() == OPEN) net_close(_talk->id, code, std::string(reason).c_str());
}

int SocketClient::close_code() const { return _talk->id ? net_code(_talk->id) : 0; }

const std::string& SocketClient::close_reason() const {
    // A close frame carries at most 125 bytes, 2 of them the code: that leaves 123 for the reason,
    // and one more here for the zero.
    char reason[124] = "";
    if (_talk->id) net_reason(_talk->id, reason, sizeof reason);
    return _talk->reason = reason;
}

std::string SocketClient::details() const { return {}; }

Net::Error SocketClient::error() const {
    return _talk->id ? static_cast<Net::Error>(net_talk_error(_talk->id)) : Net::Error::NONE;
}
