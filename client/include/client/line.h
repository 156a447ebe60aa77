// A line to the realm: to its director, or to an area. It is a socket; a test lays its own.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "net/socket_client.h"

class RealmLine {
public:
    virtual ~RealmLine() = default;
    virtual void poll() = 0;
    virtual SocketClient::State state() const = 0;
    virtual std::optional<std::string> next() = 0;  // also after the close: what came before it
    virtual Net::Error send(std::string frame) = 0;
    virtual void close() = 0;
    virtual Net::Error error() const = 0;
};

// What can't even be asked is closed from the beginning, and its error tells why.
using OpenLine = std::function<std::unique_ptr<RealmLine>(const std::string& url)>;

std::unique_ptr<RealmLine> open_socket(const std::string& url);
