// A dynamic value, as it comes from the wire, from files and from content tables.
#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <new>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/numbers.h"

class ValueObject;

// Null, boolean, whole number, real, UTF-8 text, array or object. Copies are deep. Reading never fails:
// what is absent or of another type reads as the given default.
class Value {
public:
    using Array = std::vector<Value>;

    Value() : _whole(0) {}
    Value(std::nullptr_t) : Value() {}
    template <std::same_as<bool> T>  // a pointer is no flag
    Value(T flag) : _type(Type::FLAG), _whole(flag) {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    Value(T number) : _type(Type::WHOLE), _whole(static_cast<std::int64_t>(number)) {}
    Value(double number) : _type(Type::REAL), _real(number) {}
    Value(const char* text) : _type(Type::TEXT), _text(text) {}
    Value(std::string_view text) : _type(Type::TEXT), _text(text) {}
    Value(std::string text) : _type(Type::TEXT), _text(std::move(text)) {}
    Value(Array items);
    Value(ValueObject entries);
    Value(const Value& other);
    Value(Value&& other) noexcept { _take(other); }  // which is null then
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value() {
        if (_type >= Type::TEXT) _clear();
    }

    static Value object(std::initializer_list<std::pair<std::string_view, Value>> entries = {});
    static Value array(std::initializer_list<Value> items = {});
    template <class List>
    static Value array(const List& items) {
        return Array(items.begin(), items.end());
    }

    bool is_null() const { return _type == Type::NONE; }
    bool is_bool() const { return _type == Type::FLAG; }
    bool is_int() const { return _type == Type::WHOLE; }  // held as a whole number
    bool is_number() const { return _type == Type::WHOLE || _type == Type::REAL; }
    bool is_text() const { return _type == Type::TEXT; }
    bool is_array() const { return _type == Type::ARRAY; }
    bool is_object() const { return _type == Type::OBJECT; }

    bool as_bool(bool otherwise = false) const;
    // Reals are cut toward 0; not-a-number, infinity and what T can't hold count as no number.
    template <std::integral T = std::int64_t>
    std::optional<T> whole() const {
        if (_type == Type::REAL) return Numbers::to_whole<T>(_real);
        return _type == Type::WHOLE && std::in_range<T>(_whole) ? std::optional(static_cast<T>(_whole)) : std::nullopt;
    }
    template <std::integral T = std::int64_t>
    T as_int(std::type_identity_t<T> otherwise = 0) const {
        return whole<T>().value_or(otherwise);
    }
    std::optional<double> real() const;  // neither not-a-number nor infinity
    double as_real(double otherwise = 0.0) const;
    const std::string& as_text() const&;  // "" when it is no text
    std::string as_text() && { return std::as_const(*this).as_text(); }
    std::string as_text(std::string_view otherwise) const;

    // Arrays: no items when it is none, and null for a place that is absent.
    const Value& operator[](std::size_t place) const;
    const Array& items() const&;
    Array& items() &;  // becomes an array first
    Array items() && { return std::move(items()); }
    void push(Value item);

    // Objects: no entries when it is none, and null for a key that is absent.
    const ValueObject& entries() const&;
    ValueObject& entries() &;  // becomes an object first
    ValueObject entries() &&;
    const Value& operator[](std::string_view key) const;
    const Value* find(std::string_view key) const;
    bool has(std::string_view key) const { return find(key) != nullptr; }
    Value& set(std::string_view key, Value value);
    bool erase(std::string_view key);

    std::size_t size() const;  // of an array or object, else 0

    // 3 equals 3.0, and objects are equal whatever the order of their keys.
    friend bool operator==(const Value& a, const Value& b);

private:
    enum class Type : std::uint8_t { NONE, FLAG, WHOLE, REAL, TEXT, ARRAY, OBJECT };

    void _clear();
    void _take(Value& other) noexcept {
        _type = std::exchange(other._type, Type::NONE);
        if (_type == Type::TEXT) {
            new (&_text) std::string(std::move(other._text));
            other._text.~basic_string();
        } else {
            std::memcpy(&_whole, &other._whole, sizeof _whole);  // whichever of them it is
        }
    }

    Type _type = Type::NONE;
    union {
        std::int64_t _whole;
        double _real;
        std::string _text;
        Array* _items;
        ValueObject* _entries;
    };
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

// Shorthands for the payload of a message.
inline const std::string& text_of(const Value& payload, std::string_view key) { return payload[key].as_text(); }
template <std::integral T = std::int64_t>
T int_of(const Value& payload, std::string_view key, std::type_identity_t<T> otherwise = 0) {
    return payload[key].as_int<T>(otherwise);
}
inline double real_of(const Value& payload, std::string_view key, double otherwise = 0.0) {
    return payload[key].as_real(otherwise);
}
inline bool flag_of(const Value& payload, std::string_view key, bool otherwise = false) {
    return payload[key].as_bool(otherwise);
}
