// Who answers which message of a player: each feature registers its own.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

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
