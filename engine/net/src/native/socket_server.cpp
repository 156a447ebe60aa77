// A WebSocket server for text messages, with plain HTTP on the same port.
#include "net/socket_server.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <boost/asio/basic_socket_acceptor.hpp>
#include <deque>
#include <unordered_map>
#include <utility>

#include "core/log.h"
#include "native/loop.h"
#include "native/visitor.h"

namespace asio = boost::asio;
using boost::system::error_code;
using Net::Channel;
using Net::Visitor;

// One in eight is kept for what the program itself opens: whoever is full of visitors must still be able to call
// others. The system gives out the lowest that is free.
static bool has_handles_for_visitors(int any) {
    rlimit handles{};
    // The duplicate is made only to learn its number, and is closed again at once.
    const int next = fcntl(any, F_DUPFD_CLOEXEC, 0);
    // A full table makes the duplication itself fail, which counts as no room.
    if (next < 0 || getrlimit(RLIMIT_NOFILE, &handles) != 0) return false;
    ::close(next);
    // With a limit of 1024 the bound is 1024 - 128 = 896: if the next handle is 895 a visitor
    // still gets in, at 896 not.
    return static_cast<rlim_t>(next) < handles.rlim_cur - handles.rlim_cur / 8;
}

// The waits and the host's callbacks hold this weakly and lock it for each call, so a pending one
// neither keeps the server alive nor touches one that is gone.
struct SocketServer::State : std::enable_shared_from_this<State> {
    struct Peer {
        std::shared_ptr<Channel> channel;
        // Set by close(): next() then skips what is still queued from this peer, but its
        // DISCONNECTED is handed out all the same.
        bool dismissed = false;
    };
    using Acceptor = asio::basic_socket_acceptor<asio::ip::tcp, Net::Executor>;

    explicit State(const Limits& given) : limits(given), acceptor(Net::loop().get_executor()), rest(Net::loop()) {}

    void accept();
    bool let_in();
    void welcome(const std::shared_ptr<Channel>& channel, std::string origin);

    Limits limits;
    Acceptor acceptor;
    asio::steady_timer rest;
    std::shared_ptr<Visitor::Host> host = std::make_shared<Visitor::Host>();
    // An entry stays until next() hands out the peer's DISCONNECTED, so every queued event still
    // finds its peer.
    std::unordered_map<PeerId, Peer> peers;
    PeerId last_peer = 0;
    std::deque<Event> events;
    std::vector<std::shared_ptr<Visitor>> questions;
    std::function<HttpAnswer(const HttpQuestion&)> answer_http;
};

SocketServer::SocketServer() : SocketServer(Limits()) {}

SocketServer::SocketServer(const Limits& limits) : _state(std::make_shared<State>(limits)) {
    // The sockets' work may outlive the server by a moment.
    _state->host->limits = {limits.outbound_bytes, limits.inbound_bytes, limits.queued_messages, true};
    // The state owns the host and the host owns these callbacks: a strong pointer here would close
    // a circle that is never freed.
    _state->host->welcome = [state = std::weak_ptr(_state)](const std::shared_ptr<Channel>& channel,
                                                            std::string origin) {
        if (const auto here = state.lock()) here->welcome(channel, std::move(origin));
    };
    _state->host->asked = [state = std::weak_ptr(_state)](const std::shared_ptr<Visitor>& visitor) {
        if (const auto here = state.lock()) here->questions.push_back(visitor);
    };
}

SocketServer::~SocketServer() {
    error_code ignored;
    _state->acceptor.close(ignored);
    _state->rest.cancel();
    // The callbacks from welcome() hold a bare pointer to the state, so each channel has to forget
    // before it is closed.
    for (auto& [id, peer] : _state->peers) {
        peer.channel->forget();
        peer.channel->close(1001, {});
    }
}

Net::Error SocketServer::listen(int port, const std::string& address) {
    error_code failure;
    const auto place = asio::ip::make_address(address, failure);
    // The range is checked before the cast to 16 bits, where 65536 would become 0, which asks for
    // any free port. Only numeric addresses can be read here, no host names.
    if (failure || port < 0 || port > 65535) return Net::Error::BAD_ADDRESS;
    const asio::ip::tcp::endpoint endpoint(place, static_cast<std::uint16_t>(port));
    auto& acceptor = _state->acceptor;
    acceptor.open(endpoint.protocol(), failure);
    // A program started from this one must not inherit the socket, or it would keep the port
    // occupied.
    if (!failure) fcntl(acceptor.native_handle(), F_SETFD, FD_CLOEXEC);
    // This counts only if set before the bind. It lets a restarted server have its port while old
    // connections are still fading out.
    if (!failure) acceptor.set_option(asio::socket_base::reuse_address(true), failure);
    if (!failure) acceptor.bind(endpoint, failure);
    if (!failure) acceptor.listen(asio::socket_base::max_listen_connections, failure);
    // A visitor may vanish between the wait and the accept, and a blocking accept would then hold
    // up the whole loop.
    if (!failure) acceptor.non_blocking(true, failure);
    if (failure) {
        error_code ignored;
        acceptor.close(ignored);
        return Net::Error::PORT_TAKEN;
    }
    _state->accept();
    return Net::Error::NONE;
}

int SocketServer::port() const {
    // Without an open acceptor the endpoint is an empty one, so the answer is 0.
    error_code failure;
    return _state->acceptor.local_endpoint(failure).port();
}

int SocketServer::free_port() {
    SocketServer probe;
    probe.listen(0);
    // The number is read before the probe's destructor gives the port up: it is free then, not
    // reserved.
    return probe.port();
}

bool SocketServer::is_from_here(std::string_view origin) {
    if (origin.empty()) return true;
    const auto page = Net::Address::read(origin, "http");
    error_code failure;
    return page && (page->host == "localhost" || asio::ip::make_address(page->host, failure).is_loopback());
}

void SocketServer::answer_http(std::function<HttpAnswer(const HttpQuestion&)> answer) {
    _state->answer_http = std::move(answer);
}

void SocketServer::State::accept() {
    // Waits for a visitor without taking one, so that let_in() can count the handles first. Those
    // not let in stay in the system's queue.
    acceptor.async_wait(Acceptor::wait_read, [state = weak_from_this()](error_code failure) {
        const auto here = state.lock();
        if (!here || !here->acceptor.is_open()) return;
        if (!failure && here->let_in()) return here->accept();
        // Others must go first.
        here->rest.expires_after(std::chrono::milliseconds(100));
        // The waiting visitor keeps the acceptor readable: without this rest the wait would end at
        // once, over and over.
        here->rest.async_wait([state](error_code cancelled) {
            if (const auto still_here = state.lock(); still_here && !cancelled) still_here->accept();
        });
    });
}

// True means wait for the next one right away, false means rest first.
bool SocketServer::State::let_in() {
    if (!has_handles_for_visitors(acceptor.native_handle())) {
        // Shared by all servers of the process, so the warning comes once and not ten times a
        // second.
        static bool told = false;
        if (!std::exchange(told, true))
            Log::warning("[net] There are no file handles for more visitors: they wait. Raise the limit (ulimit -Hn)");
        return false;
    }
    error_code failure;
    Net::Socket socket = acceptor.accept(failure);
    if (failure) return failure == asio::error::would_block;  // the visitor has gone again
    Net::make_ready(socket);
    Visitor::receive(std::move(socket), host);
    return true;
}

void SocketServer::State::welcome(const std::shared_ptr<Channel>& channel, std::string origin) {
    const PeerId id = ++last_peer;
    peers[id].channel = channel;
    // Queued before the channel gets its callbacks, so CONNECTED comes ahead of the peer's first
    // message.
    events.push_back({Event::CONNECTED, id, std::move(origin)});
    channel->listen({
        [this, id](std::string text) { events.push_back({Event::MESSAGE, id, std::move(text)}); },
        nullptr,
        [this, id] { events.push_back({Event::DISCONNECTED, id, {}}); },
    });
}

void SocketServer::poll() {
    Net::turn();
    // The list is taken out first: a question that arrives during an answer waits for the next
    // poll() and does not disturb the loop.
    for (const auto& visitor : std::exchange(_state->questions, {}))
        visitor->answer(_state->answer_http ? _state->answer_http(visitor->question()) : HttpAnswer::not_found());
}

std::optional<SocketServer::Event> SocketServer::next() {
    while (!_state->events.empty()) {
        Event event = std::move(_state->events.front());
        _state->events.pop_front();
        const auto peer = _state->peers.find(event.peer);
        if (event.what == Event::MESSAGE) {
            // Dropped messages are reported as read too, or they would go on counting as unread in
            // the channel.
            peer->second.channel->was_read(event.text.size());
            if (peer->second.dismissed) continue;
        }
        // From here on the id is unknown, and send() answers NOT_OPEN.
        if (event.what == Event::DISCONNECTED) _state->peers.erase(peer);
        return event;
    }
    return std::nullopt;
}

Net::Error SocketServer::send(PeerId id, const SharedText& text) {
    const auto peer = _state->peers.find(id);
    if (peer == _state->peers.end()) return Net::Error::NOT_OPEN;
    return peer->second.channel->send(text);
}

// Whoever sends one text to many peers should make the shared text once and use the other
// overload.
Net::Error SocketServer::send(PeerId id, std::string text) {
    return send(id, std::make_shared<const std::string>(std::move(text)));
}

void SocketServer::mark(PeerId id) {
    const auto peer = _state->peers.find(id);
    if (peer != _state->peers.end()) peer->second.channel->mark();
}

bool SocketServer::keeps_up(PeerId id, std::int64_t most_ms) {
    const auto peer = _state->peers.find(id);
    return peer != _state->peers.end() && peer->second.channel->keeps_up(most_ms);
}

void SocketServer::close(PeerId id, int code, std::string_view reason) {
    const auto peer = _state->peers.find(id);
    // An id may have gone already when the caller closes it, so an unknown one is ignored.
    if (peer == _state->peers.end()) return;
    peer->second.dismissed = true;
    peer->second.channel->close(code, reason);
}
