// A line to another machine, private (TLS) or plain: Beast's streams lie on it.
#pragma once

#include <boost/asio/basic_stream_socket.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/bind_handler.hpp>
#include <boost/beast/core/role.hpp>
#include <boost/beast/ssl/ssl_stream.hpp>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "native/address.h"
#include "net/net.h"

namespace Net {

namespace asio = boost::asio;
namespace beast = boost::beast;

using Executor = asio::io_context::executor_type;
using Socket = asio::basic_stream_socket<asio::ip::tcp, Executor>;
using PrivateSocket = beast::ssl_stream<Socket>;

// What is sent leaves at once, and programs that are started meanwhile do not keep the socket open.
void make_ready(Socket& socket);

class Line {
public:
    using executor_type = Executor;
    using next_layer_type = Socket;

    explicit Line(Socket socket) : _plain(std::move(socket)), _turn(std::make_shared<Turn>(_plain.get_executor())) {}
    explicit Line(std::unique_ptr<PrivateSocket> socket)
        : _plain(socket->get_executor()), _private(std::move(socket)) {}

    Executor get_executor() noexcept { return _plain.get_executor(); }
    Socket& next_layer() noexcept { return _private ? _private->next_layer() : _plain; }
    const Socket& next_layer() const noexcept { return _private ? _private->next_layer() : _plain; }

    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler) {
        if (_private)
            _private->async_read_some(buffers, std::forward<Handler>(handler));
        else
            _plain.async_read_some(buffers, std::forward<Handler>(handler));
    }
    // Writes all of it, one caller after the other: a stream answers a ping while a frame of ours is on its way.
    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler) {
        if (_private) return _private->async_write_some(buffers, std::forward<Handler>(handler));
        const std::weak_ptr<Turn> turn = _turn;
        if (_turn->is_taken)
            return _turn->free.async_wait(
                [this, turn, buffers, handler = std::forward<Handler>(handler)](boost::system::error_code) mutable {
                    if (!turn.expired()) async_write_some(buffers, std::move(handler));
                });
        _turn->is_taken = true;
        asio::async_write(_plain, buffers,
                          [turn, handler = std::forward<Handler>(handler)](boost::system::error_code failure,
                                                                           std::size_t size) mutable {
                              if (const auto ended = turn.lock()) ended->is_taken = false, ended->free.cancel();
                              handler(failure, size);
                          });
    }
    // Whoever won't hang up doesn't keep us waiting.
    template <class Handler>
    friend void async_teardown(beast::role_type, Line& line, Handler&& handler) {
        boost::system::error_code failure;
        line.next_layer().shutdown(asio::socket_base::shutdown_send, failure);
        asio::post(line.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), failure));
    }

private:
    struct Turn {
        explicit Turn(const Executor& executor) : free(executor, asio::steady_timer::time_point::max()) {}
        bool is_taken = false;
        asio::steady_timer free;  // cancelled when it is
    };

    Socket _plain;
    std::unique_ptr<PrivateSocket> _private;
    std::shared_ptr<Turn> _turn;  // of the plain one
};

// Looks the name up, tries its addresses in turn, and checks the certificate where the line is to be private.
class Call : public std::enable_shared_from_this<Call> {
public:
    using Answered = std::function<void(Error, std::unique_ptr<Line>)>;

    static std::shared_ptr<Call> start(const Address& address, Answered answered);
    void hang_up();                                          // nobody is told
    const std::string& details() const { return _details; }  // of a failure, in the system's words

private:
    using Places = asio::ip::tcp::resolver::results_type;

    Call(const Address& address, Answered answered);
    void _look_up();
    void _try(std::size_t place);
    void _make_private();
    void _end(Error error, std::unique_ptr<Line> line = nullptr);

    Address _address;
    Answered _answered;
    std::string _details;
    std::vector<asio::ip::tcp::endpoint> _places;
    Socket _socket;
    std::unique_ptr<PrivateSocket> _private;
    asio::steady_timer _patience;
};

}  // namespace Net
