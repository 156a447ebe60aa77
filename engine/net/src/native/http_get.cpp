// One HTTP GET, into memory or a file.
#include "net/http_get.h"

#include <algorithm>
#include <array>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/buffer_body.hpp>
#include <boost/beast/http/empty_body.hpp>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/write.hpp>
#include <cstdio>
#include <fstream>
#include <limits>

#include "native/line.h"
#include "native/loop.h"

namespace http = boost::beast::http;
using boost::system::error_code;

// Carries out one GET as a chain of callbacks on the shared loop: connect, write the request, read
// the head, then read the body piece by piece into memory or a file. A redirect starts the chain
// again on the same transfer. Success, failure, timeouts and destruction all meet in `end`, which
// does its work once and sets `over`; the read and write callbacks look at that flag before they
// go on. The loop has to run for anything to advance, and `poll` lets it.
static constexpr int MOST_REDIRECTS = 10;
static constexpr std::size_t MOST_OF_A_REFUSAL = 1 << 20;  // whatever the answer may be that was asked for

// Shared, because reads and writes under way use its buffers and must keep it alive. The timers
// and the call hold it weakly, so they don't prolong its life.
struct HttpGet::Transfer : std::enable_shared_from_this<Transfer> {
    explicit Transfer(Request given) : wanted(std::move(given)), all(Net::loop()), standstill(Net::loop()) {}

    void start(const std::string& url);
    void ask();
    void read_head();
    void read_body();
    bool keep(std::string_view part);
    bool go_on_elsewhere();
    void moved();  // something came or went
    void end(Net::Error why);

    Request wanted;
    bool over = false;
    Net::Error error = Net::Error::NONE;
    int status = 0;
    std::string body;
    std::int64_t received = 0;
    // Stays -1 when the answer doesn't tell its length.
    std::int64_t announced = -1;

    Net::Address address;
    int redirects = 0;
    std::shared_ptr<Net::Call> call;
    std::unique_ptr<Net::Line> line;
    http::request<http::empty_body> request;
    std::optional<http::response_parser<http::buffer_body>> answer;
    boost::beast::flat_buffer incoming;
    std::array<char, 64 * 1024> part;
    std::ofstream file;
    // Set once for the whole transfer, redirects included, while `standstill` is set anew with
    // each sign of progress.
    boost::asio::steady_timer all;
    boost::asio::steady_timer standstill;
};

HttpGet::HttpGet(Request request) : _transfer(std::make_shared<Transfer>(std::move(request))) {
    if (_transfer->wanted.timeout_ms > 0) {
        _transfer->all.expires_after(std::chrono::milliseconds(_transfer->wanted.timeout_ms));
        _transfer->all.async_wait([transfer = std::weak_ptr(_transfer)](error_code cancelled) {
            if (const auto here = transfer.lock(); here && !cancelled) here->end(Net::Error::TIMED_OUT);
        });
    }
    _transfer->start(_transfer->wanted.url);
}

// Callbacks under way may own the transfer a little longer, so it is ended and not merely let go:
// its socket closes, and they find `over` set.
HttpGet::~HttpGet() { _transfer->end(Net::Error::BROKEN_OFF); }

void HttpGet::Transfer::start(const std::string& url) {
    const auto read = Net::Address::read(url, "http");
    if (!read) return end(Net::Error::BAD_ADDRESS);
    // What the caller tells one site is not for another.
    if (redirects > 0 && !read->same_origin(address)) wanted.headers.clear();
    // Only now, since the check above still needs the address of the site before.
    address = *read;
    moved();
    call = Net::Call::start(address, [self = weak_from_this()](Net::Error failure, std::unique_ptr<Net::Line> opened) {
        const auto here = self.lock();
        if (!here) return;
        if (failure != Net::Error::NONE) return here->end(failure);
        here->line = std::move(opened);
        here->ask();
    });
}

void HttpGet::Transfer::ask() {
    // 11 is how Beast writes HTTP/1.1.
    request = {http::verb::get, address.target, 11};
    request.set(http::field::host, address.authority());
    request.set(http::field::user_agent, "Quillhaven");
    // `set` replaces, so the caller's headers win over the two above. Keep-alive is turned off
    // after them and can't be undone by them.
    for (const auto& [name, value] : wanted.headers) request.set(name, value);
    request.keep_alive(false);
    http::async_write(*line, request, [self = shared_from_this()](error_code failure, std::size_t) {
        if (self->over) return;
        if (failure) return self->end(Net::Error::BROKEN_OFF);
        self->read_head();
    });
}

void HttpGet::Transfer::read_head() {
    // A parser serves one message only, so each redirect needs a new one.
    answer.emplace();
    // Lifts Beast's own limit; `keep` counts instead and can report TOO_LARGE.
    answer->body_limit(std::numeric_limits<std::uint64_t>::max());
    // Bytes left from the site before a redirect must not be taken for the start of this answer.
    incoming.clear();
    incoming.reserve(part.size());
    http::async_read_header(*line, incoming, *answer, [self = shared_from_this()](error_code failure, std::size_t) {
        if (self->over) return;
        if (failure) return self->end(Net::Error::BROKEN_OFF);
        self->status = self->answer->get().result_int();
        // Comes before the length is noted and the file opened, so a redirect that is followed
        // leaves no trace in either.
        if (self->go_on_elsewhere()) return;
        if (const auto size = self->answer->content_length()) self->announced = static_cast<std::int64_t>(*size);
        // Other answers go to memory, so a 404 doesn't empty a file that is already there.
        if (!self->wanted.to_file.empty() && self->status / 100 == 2) {
            self->file.open(self->wanted.to_file, std::ios::binary | std::ios::trunc);
            if (!self->file) return self->end(Net::Error::NOT_WRITTEN);
        }
        self->moved();
        self->read_body();
    });
}

// Where this returns false, the answer at hand is the final one, even a 3xx with its own body. Ten
// redirects are followed; the eleventh is kept as the answer. The count rises before `start`,
// which tells by it that headers may have to be dropped.
bool HttpGet::Transfer::go_on_elsewhere() {
    const auto place = answer->get().find(http::field::location);
    if (status / 100 != 3 || place == answer->get().end() || !wanted.may_go_to) return false;
    const std::string url = address.lead_to(std::string(place->value()));
    if (++redirects > MOST_REDIRECTS || !wanted.may_go_to(url)) return false;
    start(url);
    return true;
}

void HttpGet::Transfer::read_body() {
    // Also true for an answer without a length once the other side has closed. If it closes too
    // early, the read below fails.
    if (answer->is_done()) return end(Net::Error::NONE);
    auto& room = answer->get().body();
    room.data = part.data();
    room.size = part.size();
    http::async_read_some(*line, incoming, *answer, [self = shared_from_this()](error_code failure, std::size_t) {
        if (self->over) return;
        // `need_buffer` only means that `part` is full, so the data is kept and reading goes on.
        if (failure && failure != http::error::need_buffer) return self->end(Net::Error::BROKEN_OFF);
        // Beast lowers `size` to the room that is left: 65536 - 61440 means that 4096 bytes came.
        const std::size_t size = self->part.size() - self->answer->get().body().size;
        if (!self->keep({self->part.data(), size})) return;
        self->moved();
        self->read_body();
    });
}

// Counts before it stores, so a piece that passes the limit is not kept. With a limit of 50 MiB, a
// file may have all of that, but the page of a 404 only 1 MiB. False tells the caller to stop,
// since `end` has been called.
bool HttpGet::Transfer::keep(std::string_view some) {
    received += static_cast<std::int64_t>(some.size());
    const std::uint64_t most = status / 100 == 2 ? wanted.largest : std::min(wanted.largest, MOST_OF_A_REFUSAL);
    if (static_cast<std::uint64_t>(received) > most) {
        end(Net::Error::TOO_LARGE);
    } else if (file.is_open()) {
        file.write(some.data(), static_cast<std::streamsize>(some.size()));
        if (!file) end(Net::Error::NOT_WRITTEN);
    } else {
        body += some;
    }
    return !over;
}

void HttpGet::Transfer::moved() {
    if (wanted.standstill_ms <= 0) return;
    // Setting the time cancels the wait before, whose handler then gets an error and does nothing.
    standstill.expires_after(std::chrono::milliseconds(wanted.standstill_ms));
    standstill.async_wait([self = weak_from_this()](error_code cancelled) {
        if (const auto here = self.lock(); here && !cancelled) here->end(Net::Error::TIMED_OUT);
    });
}

// The first reason stays: destroying a finished transfer changes neither its error nor its body. A
// 404 that was read to its end is no error here; only `status` tells.
void HttpGet::Transfer::end(Net::Error why) {
    if (over) return;
    over = true;
    error = why;
    all.cancel();
    standstill.cancel();
    if (call) call->hang_up();
    if (line) {
        error_code ignored;
        // Makes a read or write under way come back with a failure, which `over` then silences.
        line->next_layer().close(ignored);
    }
    if (error != Net::Error::NONE) body.clear();
    if (file.is_open()) {
        file.close();
        // Closing writes out what is still buffered, so a full disk may show only here and turn
        // success into NOT_WRITTEN. After any error the unfinished file is removed.
        if (file.fail() && error == Net::Error::NONE) error = Net::Error::NOT_WRITTEN;
        if (error != Net::Error::NONE) std::remove(wanted.to_file.c_str());
    }
}

bool HttpGet::poll() {
    // Zero means not to wait: what is ready gets done, for about two milliseconds at most unless a
    // single handler takes longer.
    if (!_transfer->over) Net::wait(0);
    return _transfer->over;
}

Net::Error HttpGet::error() const { return _transfer->error; }
int HttpGet::status() const { return _transfer->status; }
const std::string& HttpGet::body() const { return _transfer->body; }
// Moves the body out, so it is to be taken once, after the end.
std::string HttpGet::take_body() { return std::move(_transfer->body); }
std::int64_t HttpGet::received() const { return _transfer->received; }
std::int64_t HttpGet::announced() const { return _transfer->announced; }
