// Whoever comes to the server's port: asks for a WebSocket, or for a page.
#pragma once

#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/parser.hpp>
#include <functional>
#include <memory>

#include "native/channel.h"
#include "net/socket_server.h"

namespace Net {

class Visitor : public std::enable_shared_from_this<Visitor> {
public:
    struct Host {
        Channel::Limits limits;
        std::shared_ptr<Packing> packing = std::make_shared<Packing>();
        std::function<void(std::shared_ptr<Channel>, std::string origin)> welcome;  // an open one
        std::function<void(std::shared_ptr<Visitor>)> asked;  // for a page: `question` and `answer`
    };

    static void receive(Socket socket, const std::shared_ptr<const Host>& host);

    HttpQuestion question() const;
    void answer(const HttpAnswer& answer);

private:
    Visitor(Socket socket, const std::shared_ptr<const Host>& host);
    void _read();
    void _be_gone_in(std::chrono::seconds time);
    template <class Response>
    void _send(const std::shared_ptr<Response>& response, const HttpAnswer& answer);

    std::shared_ptr<const Host> _host;
    Socket _socket;
    beast::flat_buffer _incoming;
    beast::http::request_parser<beast::http::empty_body> _request;
    asio::steady_timer _deadline;
};

}  // namespace Net
