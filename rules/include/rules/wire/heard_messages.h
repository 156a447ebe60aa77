// Who hears which message of an area or of the director: each feature registers its own. Several may hear the same one,
// in the order in which they registered.
#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <utility>

#include "core/signal.h"
#include "core/value.h"

class HeardMessages {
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
