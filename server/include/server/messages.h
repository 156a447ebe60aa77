// Who handles which message: each feature registers its own. What a player says has one who answers; what the director
// tells goes to all who listen, in the order in which they registered.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "core/signal.h"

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
    void on(std::string_view type, Traits traits, Handler handler);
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

    void on(const std::string& type, Handler handler) { _types[type].connect(std::move(handler)); }
    // What nobody has asked for is passed over.
    void tell(const std::string& type, const Value& payload) const {
        const auto heard = _types.find(type);
        if (heard != _types.end()) heard->second(payload);
    }

private:
    std::unordered_map<std::string, Signal<const Value&>> _types;
};
