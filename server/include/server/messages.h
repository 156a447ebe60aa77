// Who handles which message: each feature registers its own.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

class Value;
struct Peer;

class PlayerMessages {
public:
    using Handler = std::function<void(Peer& peer, const Value& payload)>;
    struct Traits {
        bool while_dying = false;     // others are passed over without a word while the sender's body dies
        bool has_own_budget = false;  // not counted among the messages of a second
    };
    struct Entry {
        Handler handle;
        Traits traits;
    };

    void on(std::string_view type, Handler handler) { on(type, Traits(), std::move(handler)); }
    void on(std::string_view type, Traits traits, Handler handler) {
        _entries[std::string(type)] = {std::move(handler), traits};
    }
    const Entry* find(const std::string& type) const {
        const auto entry = _entries.find(type);
        return entry == _entries.end() ? nullptr : &entry->second;
    }

private:
    std::unordered_map<std::string, Entry> _entries;
};

class DirectorMessages {
public:
    using Handler = std::function<void(const Value& payload)>;

    void on(std::string_view type, Handler handler) { _handlers[std::string(type)] = std::move(handler); }
    // What nobody has asked for is passed over.
    void tell(const std::string& type, const Value& payload) const {
        const auto handler = _handlers.find(type);
        if (handler != _handlers.end()) handler->second(payload);
    }

private:
    std::unordered_map<std::string, Handler> _handlers;
};
