// A line to another machine, private (TLS) or plain.
#include "native/line.h"

#include <fcntl.h>

#include <boost/asio/post.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>

#include "native/loop.h"

namespace Net {

using boost::system::error_code;

namespace {

// Opens a line to an address without holding up the loop. A helper thread looks the name up, the
// loop then tries the endpoints one after the other, and a private address goes on to a TLS
// handshake. The callbacks of these steps own the call, so it lives until they are through.
// `_answered` is both whom to tell and the sign that somebody still waits: `_end` and `hang_up`
// empty it, and later steps stop when they find it empty.
constexpr std::chrono::seconds PATIENCE{4};  // with one address, while there are others

asio::ssl::context& trust() {
    // Made by the first thread that asks, while others wait for it. It is never freed, so a helper
    // still at work during the program's exit finds it intact.
    static auto* const trust = [] {
        auto* context = new asio::ssl::context(asio::ssl::context::tls_client);
        SSL_CTX_set_min_proto_version(context->native_handle(), TLS1_2_VERSION);
        error_code ignored;
        context->set_default_verify_paths(ignored);
        context->set_verify_mode(asio::ssl::verify_peer, ignored);
        return context;
    }();
    return *trust;
}

}  // namespace

void make_ready(Socket& socket) {
    error_code ignored;
    socket.set_option(asio::ip::tcp::no_delay(true), ignored);
    fcntl(socket.native_handle(), F_SETFD, FD_CLOEXEC);
}

Call::Call(const Address& address, Answered answered)
    : _address(address), _answered(std::move(answered)), _socket(loop().get_executor()), _patience(loop()) {}

std::shared_ptr<Call> Call::start(const Address& address, Answered answered) {
    // The constructor is private, which rules out `make_shared`. The look-up can't start in the
    // constructor, as `shared_from_this` needs an owner first.
    std::shared_ptr<Call> call(new Call(address, std::move(answered)));
    call->_look_up();
    return call;
}

void Call::hang_up() {
    // Emptied first, so that handlers woken by the closing sockets tell nobody.
    _answered = nullptr;
    _patience.cancel();
    error_code ignored;
    _socket.close(ignored);
    // Once the line has been handed over, both sockets here are moved from, so a late hang-up
    // leaves that line open.
    if (_private) _private->next_layer().close(ignored);
}

void Call::_end(Error error, std::unique_ptr<Line> line) {
    // Taken out before it is called: it is told once at most, and it may hang up this call without
    // destroying itself while it runs.
    if (const Answered answered = std::exchange(_answered, nullptr)) answered(error, std::move(line));
}

void Call::_look_up() {
    asio::post(helpers(), [self = shared_from_this()]() mutable {
        if (self->_address.secure) trust();  // reads the machine's certificates the first time
        asio::io_context here;
        // The look-up blocks, so it has a context of its own on the helper's stack.
        asio::ip::tcp::resolver resolver(here);
        error_code failure;
        const Places places = resolver.resolve(self->_address.host, self->_address.port, failure);
        // Handed over whole: the last to hold the call must not be this thread.
        asio::post(loop(), [self = std::move(self), places, failure] {
            self->_details = failure ? failure.message() : "";
            for (const auto& place : places) self->_places.push_back(place.endpoint());
            if (self->_places.empty()) return self->_end(Error::HOST_UNKNOWN);
            self->_try(0);
        });
    });
}

// With three endpoints, the first two get four seconds each and the last as long as the system
// allows. After it comes place 3, which ends the call with the details of a failure before.
void Call::_try(std::size_t place) {
    if (!_answered) return;
    if (place == _places.size()) return _end(Error::NO_CONNECTION);
    error_code ignored;
    // The next endpoint may be of another protocol, IPv6 after IPv4, so the socket is opened
    // afresh.
    _socket.close(ignored);
    _socket.open(_places[place].protocol(), ignored);
    make_ready(_socket);
    if (place + 1 < _places.size()) {
        _patience.expires_after(PATIENCE);
        _patience.async_wait([self = shared_from_this()](error_code cancelled) {
            error_code unimportant;
            if (!cancelled) self->_socket.close(unimportant);
        });
    }
    _socket.async_connect(_places[place], [self = shared_from_this(), place](error_code failure) {
        self->_patience.cancel();
        if (!self->_answered) return;
        // An abort comes from our own closing and would say less than an earlier failure.
        if (failure && failure != asio::error::operation_aborted) self->_details = failure.message();
        // The patience may have run out just as the other side answered.
        if (failure || !self->_socket.is_open()) return self->_try(place + 1);
        self->_details.clear();
        if (self->_address.secure) return self->_make_private();
        self->_end(Error::NONE, std::make_unique<Line>(std::move(self->_socket)));
    });
}

void Call::_make_private() {
    _private = std::make_unique<PrivateSocket>(std::move(_socket), trust());
    error_code ignored;
    // An error here means the host is a name and not a numeric address; only names are sent along
    // in the handshake.
    if (asio::ip::make_address(_address.host, ignored); ignored)
        SSL_set_tlsext_host_name(_private->native_handle(), _address.host.c_str());
    // Must be set before the handshake, which calls it to hold the certificate against the host.
    _private->set_verify_callback(asio::ssl::host_name_verification(_address.host), ignored);
    _private->async_handshake(asio::ssl::stream_base::client, [self = shared_from_this()](error_code failure) {
        if (!self->_answered) return;
        if (!failure) return self->_end(Error::NONE, std::make_unique<Line>(std::move(self->_private)));
        // Tells a refused certificate from a handshake that broke for other reasons, which counts
        // as NO_CONNECTION.
        const long doubt = SSL_get_verify_result(self->_private->native_handle());
        self->_details = doubt == X509_V_OK                ? failure.message()
                         : doubt == X509_V_ERR_UNSPECIFIED ? "it is for another name"
                                                           : X509_verify_cert_error_string(doubt);
        self->_end(doubt != X509_V_OK ? Error::NOT_TRUSTED : Error::NO_CONNECTION);
    });
}

}  // namespace Net
