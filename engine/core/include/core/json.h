// JSON text to values and back.
#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"

namespace Json {

inline constexpr int MAX_DEPTH = 64;

// Nothing when the text is not JSON, is not UTF-8 or nests too deep. Never throws, never logs.
std::optional<Value> read(std::string_view text);

// Compact: whole reals as integers, other reals in their shortest form that reads back, not-a-number as null.
std::string write(const Value& value);
std::string write_sorted(const Value& value);  // keys in order, for digests
std::string write_pretty(const Value& value);  // for files that people read

}  // namespace Json

// Writes JSON straight into a buffer, without a tree of values. Commas come by themselves.
class JsonWriter {
public:
    explicit JsonWriter(std::string& out) : _out(out) {}

    JsonWriter& begin_object();
    JsonWriter& end_object();
    JsonWriter& begin_array();
    JsonWriter& end_array();
    JsonWriter& key(std::string_view key);
    JsonWriter& value(std::string_view text);
    JsonWriter& value(const std::string& text) { return value(std::string_view(text)); }
    JsonWriter& value(const char* text) { return value(std::string_view(text)); }
    JsonWriter& value(bool flag);
    JsonWriter& value(double number);
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    JsonWriter& value(T number) {
        return _whole(static_cast<std::int64_t>(number));
    }
    JsonWriter& value(const Value& value);
    JsonWriter& null();
    JsonWriter& raw(std::string_view json);  // one value that is JSON already

private:
    JsonWriter& _whole(std::int64_t number);
    void _separate();

    std::string& _out;
    bool _first = true;
};
