// Whoever comes to the server's port.
#include "native/visitor.h"

#include <boost/beast/http/file_body.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/string_body.hpp>
#include <boost/beast/http/write.hpp>
#include <boost/beast/websocket/rfc6455.hpp>
#include <filesystem>

#include "core/text.h"

namespace Net {

namespace http = beast::http;
using boost::system::error_code;

namespace {

constexpr std::chrono::seconds TO_ASK{10};
// For the whole answer, not for each piece: a file of 300 MB needs 1 MB a second on average.
constexpr std::chrono::seconds TO_TAKE_THE_ANSWER{300};

// Another one whenever the file has changed.
std::string tag_of(const std::string& file) {
    namespace fs = std::filesystem;
    // With an error code neither call throws: a missing file gets a tag as well, and is found
    // missing when it is opened.
    std::error_code unknown;
    const auto written = fs::last_write_time(file, unknown).time_since_epoch().count();
    return Text::format("\"%d-%d\"", written, fs::file_size(file, unknown));
}

}  // namespace

Visitor::Visitor(Socket socket, const std::shared_ptr<const Host>& host)
    : _host(host), _socket(std::move(socket)), _deadline(_socket.get_executor()) {
    // A longer header makes the read fail, and the visitor is dropped without an answer.
    _request.header_limit(8 * 1024);
}

void Visitor::receive(Socket socket, const std::shared_ptr<const Host>& host) {
    // It has to be in a shared_ptr before the next calls, which use shared_from_this(). From then
    // on the pending handlers keep it alive.
    std::shared_ptr<Visitor> visitor(new Visitor(std::move(socket), host));
    visitor->_be_gone_in(TO_ASK);
    visitor->_read();
}

void Visitor::_be_gone_in(std::chrono::seconds time) {
    // A new time cancels the wait before it, whose handler then sees `cancelled` and leaves the
    // socket open.
    _deadline.expires_after(time);
    _deadline.async_wait([self = shared_from_this()](error_code cancelled) {
        error_code ignored;
        if (!cancelled) self->_socket.close(ignored);
    });
}

void Visitor::_read() {
    http::async_read_header(_socket, _incoming, _request, [self = shared_from_this()](error_code failure, std::size_t) {
        self->_deadline.cancel();
        // Nobody holds the visitor after this return, so the socket closes with it.
        if (failure) return;
        // No deadline runs while the question waits for its answer; _send() sets the next one.
        if (!beast::websocket::is_upgrade(self->_request.get())) return self->_host->asked(self);
        const auto channel =
            std::make_shared<Channel>(Line(std::move(self->_socket)), self->_host->limits, self->_host->packing);
        // The handler holds both: the channel until it is open, and the visitor because the
        // request is its member.
        channel->accept(self->_request.get(), [self, channel](bool open) {
            if (open) self->_host->welcome(channel, std::string(self->_request.get()[http::field::origin]));
        });
    });
}

HttpQuestion Visitor::question() const {
    const auto& request = _request.get();
    HttpQuestion question;
    const std::string target(request.target());
    // Cut before decoding, so an encoded question mark stays in the path. "/a%20b?x=1" is cut at 6
    // into "/a b" and "x=1"; without a question mark all of it is path.
    const std::size_t query = std::min(target.find('?'), target.size());
    question.path = Text::percent_decode(target.substr(0, query));
    if (query < target.size()) question.query = target.substr(query + 1);
    // Names become lower case, since HTTP ignores their case. Of a repeated field the last value
    // stands.
    for (const auto& field : request)
        question.headers[Text::lower(std::string(field.name_string()))] = std::string(field.value());
    return question;
}

void Visitor::answer(const HttpAnswer& answer) {
    if (_request.get().method() != http::verb::get) {
        HttpAnswer refusal;
        refusal.status = 405;
        refusal.headers = {{"Allow", "GET"}};
        const auto response = std::make_shared<http::response<http::string_body>>();
        return _send(response, refusal);
    }
    if (answer.file.empty()) {
        const auto response = std::make_shared<http::response<http::string_body>>();
        response->body() = answer.body;
        return _send(response, answer);
    }
    const std::string tag = tag_of(answer.file);
    // The browser sends back the tag it got. If it still fits, a 304 without a body is enough.
    if (_request.get()[http::field::if_none_match] == tag) {
        const auto response = std::make_shared<http::response<http::empty_body>>();
        response->set(http::field::etag, tag);
        HttpAnswer unchanged = answer;
        unchanged.status = 304;
        return _send(response, unchanged);
    }
    const auto response = std::make_shared<http::response<http::file_body>>();
    response->set(http::field::etag, tag);
    error_code failure;
    // Opened before the status is settled, so a missing file can still become a proper refusal.
    response->body().open(answer.file.c_str(), beast::file_mode::scan, failure);
    if (failure) return this->answer(HttpAnswer::not_found());
    _send(response, answer);
}

template <class Response>
void Visitor::_send(const std::shared_ptr<Response>& response, const HttpAnswer& answer) {
    response->result(static_cast<unsigned>(answer.status));
    response->set(http::field::content_type, answer.type);
    for (const auto& [name, value] : answer.headers) response->set(name, value);
    response->keep_alive(false);
    // Comes after the body is in place, because it takes the Content-Length from it.
    response->prepare_payload();
    _be_gone_in(TO_TAKE_THE_ANSWER);
    // The write only refers to the response, so the handler has to hold it until the end.
    http::async_write(_socket, *response, [self = shared_from_this(), response](error_code, std::size_t) {
        error_code ignored;
        self->_socket.shutdown(asio::socket_base::shutdown_send, ignored);
        // Otherwise the timer would hold the visitor, and its socket, for the rest of the 300
        // seconds.
        self->_deadline.cancel();
    });
}

}  // namespace Net
