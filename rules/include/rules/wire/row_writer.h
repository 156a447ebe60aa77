// An entity's row on the wire while it is written: each feature adds its own keys.
#pragma once

#include <string_view>

#include "core/json.h"

class RowWriter {
public:
    // Inside an object that is begun already.
    explicit RowWriter(JsonWriter& json) : _json(json) {}

    template <class T>
    RowWriter& add(std::string_view key, const T& value) {
        _json.key(key).value(value);
        return *this;
    }
    // For a list or an object that is written piece by piece.
    JsonWriter& at(std::string_view key) { return _json.key(key); }

private:
    JsonWriter& _json;
};
