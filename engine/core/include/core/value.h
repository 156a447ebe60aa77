// A dynamic value, as it comes from the wire, from files and from content tables.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

class ValueObject;

// Null, boolean, whole number, real, UTF-8 text, array or object. Copies are deep. Reading never fails:
// what is absent or of another type reads as the given default.
class Value {
public:
    using Array = std::vector<Value>;

    Value() = default;
    Value(std::nullptr_t) {}
    template <std::same_as<bool> T>  // a pointer is no flag
    Value(T flag) : _data(flag) {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    Value(T number) : _data(static_cast<std::int64_t>(number)) {}
    Value(double number) : _data(number) {}
    Value(const char* text) : _data(std::string(text)) {}
    Value(std::string_view text) : _data(std::string(text)) {}
    Value(std::string text) : _data(std::move(text)) {}
    Value(Array items);
    Value(ValueObject entries);
    Value(const Value& other);
    Value(Value&& other) noexcept;
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value();

    static Value object(std::initializer_list<std::pair<std::string_view, Value>> entries = {});
    static Value array(std::initializer_list<Value> items = {});

    bool is_null() const;
    bool is_bool() const;
    bool is_int() const;     // held as a whole number
    bool is_number() const;  // whole or real
    bool is_text() const;
    bool is_array() const;
    bool is_object() const;

    bool as_bool(bool otherwise = false) const;
    // Reals are cut to whole numbers; not-a-number, infinity and what is out of range count as no number.
    std::int64_t as_int(std::int64_t otherwise = 0) const;
    double as_real(double otherwise = 0.0) const;
    const std::string& as_text() const;  // "" when it is no text
    std::string as_text(std::string_view otherwise) const;

    // Arrays: no items when it is none.
    const Array& items() const;
    Array& items();  // becomes an array first
    void push(Value item);

    // Objects: no entries when it is none, and null for a key that is absent.
    const ValueObject& entries() const;
    ValueObject& entries();  // becomes an object first
    const Value& operator[](std::string_view key) const;
    const Value* find(std::string_view key) const;
    bool has(std::string_view key) const { return find(key) != nullptr; }
    Value& set(std::string_view key, Value value);
    bool erase(std::string_view key);

    std::size_t size() const;  // of an array or object, else 0

    // 3 equals 3.0, and objects are equal whatever the order of their keys.
    friend bool operator==(const Value& a, const Value& b);

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, std::unique_ptr<Array>,
                 std::unique_ptr<ValueObject>>
        _data;
};

// The entries of an object in the order in which they came: a walk gives pairs of key and value.
class ValueObject {
public:
    using Entry = std::pair<std::string, Value>;

    const Value* find(std::string_view key) const;
    Value* find(std::string_view key);
    Value& set(std::string_view key, Value value);  // replacing keeps the place
    bool erase(std::string_view key);

    std::size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }

private:
    std::size_t _place_of(std::string_view key) const;
    void _index_all();
    void _index_one(std::size_t place);

    std::vector<Entry> _entries;
    std::vector<std::uint32_t> _index;  // by hash, for large objects alone: small ones are looked through
};

// What was moved from is null.
inline Value::Value(Value&& other) noexcept : _data(std::exchange(other._data, std::monostate())) {}
inline Value& Value::operator=(Value&& other) noexcept {
    _data = std::exchange(other._data, std::monostate());
    return *this;
}
inline Value::~Value() = default;

// Shorthands for the payload of a message.
inline const std::string& text_of(const Value& payload, std::string_view key) { return payload[key].as_text(); }
inline std::int64_t int_of(const Value& payload, std::string_view key, std::int64_t otherwise = 0) {
    return payload[key].as_int(otherwise);
}
inline double real_of(const Value& payload, std::string_view key, double otherwise = 0.0) {
    return payload[key].as_real(otherwise);
}
inline bool flag_of(const Value& payload, std::string_view key, bool otherwise = false) {
    return payload[key].as_bool(otherwise);
}
