// One HTTP GET, into memory or a file. Dropping it ends the transfer.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "net/net.h"

class HttpGet {
public:
    struct Request {
        std::string url;
        std::vector<std::pair<std::string, std::string>> headers;
        std::string to_file;                  // a native path, written while the body comes; a page keeps it in memory
        std::int64_t timeout_ms = 0;          // for all of it; 0 sets none
        std::int64_t standstill_ms = 30'000;  // without a byte; 0 sets none
        std::size_t largest = 64 << 20;       // of the body
        // Asked with the full address to which a redirect leads. Without it, or where it says no, the redirect is the
        // answer.
        std::function<bool(const std::string& url)> may_go_to;
    };

    explicit HttpGet(Request request);
    ~HttpGet();
    HttpGet(const HttpGet&) = delete;
    HttpGet& operator=(const HttpGet&) = delete;

    // Whether it is over, well or not: `while (!get.poll()) co_await …`.
    bool poll();

    Net::Error error() const;  // of the transfer; an answer with status 404 is none
    int status() const;        // 0 while no answer came
    const std::string& body() const;
    std::string take_body();
    std::int64_t received() const;
    std::int64_t announced() const;  // the body's size, -1 when the answer doesn't tell

private:
    struct Transfer;
    std::shared_ptr<Transfer> _transfer;
};
