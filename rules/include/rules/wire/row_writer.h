// An entity's row while it is written, key by key: as text for the wire and for files, or into a value.
#pragma once

#include <string_view>

#include "core/json.h"
#include "core/value.h"

class RowWriter {
public:
    // Inside an object that is begun already.
    explicit RowWriter(JsonWriter& json) : _json(&json) {}
    explicit RowWriter(Value& object) : _object(&object) {}

    // What has keys of its own offers `wire`, and `write` when that is quicker.
    template <class T>
    RowWriter& add(std::string_view key, const T& value) {
        if constexpr (requires { value.wire(); }) {
            if constexpr (requires(JsonWriter& json) { value.write(json); }) {
                if (_json) return value.write(_json->key(key)), *this;
            }
            return add(key, value.wire());
        } else {
            _json ? void(_json->key(key).value(value)) : void(_object->set(key, Value(value)));
            return *this;
        }
    }

private:
    JsonWriter* _json = nullptr;
    Value* _object = nullptr;
};
