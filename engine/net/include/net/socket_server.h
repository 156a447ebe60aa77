// A WebSocket server for text messages, with plain HTTP on the same port.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "net/net.h"

using PeerId = int;  // above 0, and never used again

// What a plain HTTP request asks for.
struct HttpQuestion {
    std::string path;                            // "/a b.txt", decoded, without the query
    std::string query;                           // "code=x%20y", as it came
    std::map<std::string, std::string> headers;  // their names in lower case
};

struct HttpAnswer {
    int status = 200;
    std::string type = "text/plain; charset=utf-8";
    std::string body;
    std::string file;  // a native path, sent in the body's place
    std::vector<std::pair<std::string, std::string>> headers;

    static HttpAnswer not_found();
    // The file of that name below the folder, "index.html" for a folder; never one that lies outside. Whoever takes it
    // packed gets the "….gz" beside it, unless that is older.
    static HttpAnswer from_folder(const std::string& folder, const HttpQuestion& question);
};

class SocketServer {
public:
    struct Limits {
        std::size_t outbound_bytes = 1 << 20;    // may wait for one peer
        std::size_t inbound_bytes = 256 * 1024;  // of one message, and may wait unread from one peer
        std::size_t queued_messages = 8192;      // either way
    };
    struct Event {
        enum What { CONNECTED, MESSAGE, DISCONNECTED };
        What what;
        PeerId peer;
        std::string text;  // of a message; of a peer that connects the Origin of its page, "" for a program
    };

    SocketServer();
    explicit SocketServer(const Limits& limits);
    ~SocketServer();  // closes every peer and the port, which can be taken again at once
    SocketServer(const SocketServer&) = delete;
    SocketServer& operator=(const SocketServer&) = delete;

    // Port 0 takes any that is free.
    Net::Error listen(int port, const std::string& address = "127.0.0.1");
    int port() const;
    static int free_port();  // for another program to listen on
    // Whether that Origin is a page of this machine, or none at all.
    static bool is_from_here(std::string_view origin);
    // Asked in `poll`. Without it, nothing is found.
    void answer_http(std::function<HttpAnswer(const HttpQuestion&)> answer);

    // Once in a tick, then `next` until it has nothing more: what happened, in order.
    void poll();
    std::optional<Event> next();

    // Leaves whole with the next `Net::wait`; a peer that reads too slowly refuses it (FULL) and hurts nobody else.
    Net::Error send(PeerId peer, const SharedText& text);
    Net::Error send(PeerId peer, std::string text);
    // Whether the peer gets what is sent within so much more than its line takes at its best. Whoever falls behind
    // keeps up again once everything has arrived. Told by the marks that were sent behind the rest, the first one on an
    // empty line: every WebSocket answers them by itself.
    bool keeps_up(PeerId peer, std::int64_t most_ms);
    void mark(PeerId peer);
    // What was sent before still goes. Of the peer, nothing more is heard than its DISCONNECTED.
    void close(PeerId peer, int code = 1000, std::string_view reason = {});

private:
    struct State;
    std::shared_ptr<State> _state;
};
