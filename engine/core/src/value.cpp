#include "core/value.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>

namespace {

const std::string NO_TEXT;
const Value::Array NO_ITEMS;
const ValueObject NO_ENTRIES;
const Value NOTHING;

constexpr std::size_t LOOKED_THROUGH = 16;
constexpr std::size_t NOWHERE = static_cast<std::size_t>(-1);
constexpr std::uint32_t FREE = 0xffffffff;

// The factor is drawn anew by every process, so that nobody can send keys which all fall into one place.
std::size_t hash_of(std::string_view key) {
    constexpr std::uint64_t PRIME = 0x7fffffff;
    static const std::uint64_t factor = 256 + std::random_device()() % (PRIME - 256);
    std::uint64_t hash = 0;
    for (const char c : key) hash = (hash * factor + static_cast<unsigned char>(c) + 1) % PRIME;
    return static_cast<std::size_t>(hash);
}

// A whole number and a real are the same only when no digit is lost between them.
bool same_number(std::int64_t whole, double real) {
    const auto cut = Numbers::to_whole<std::int64_t>(real);
    return cut && *cut == whole && static_cast<double>(*cut) == real;
}

}  // namespace

Value::Value(Array items) : _type(Type::ARRAY), _items(new Array(std::move(items))) {}
Value::Value(ValueObject entries) : _type(Type::OBJECT), _entries(new ValueObject(std::move(entries))) {}

Value::Value(const Value& other) : _type(other._type) {
    if (_type == Type::TEXT)
        new (&_text) std::string(other._text);
    else if (_type == Type::ARRAY)
        _items = new Array(*other._items);
    else if (_type == Type::OBJECT)
        _entries = new ValueObject(*other._entries);
    else
        std::memcpy(&_whole, &other._whole, sizeof _whole);
}

// The other may be a part of this one.
Value& Value::operator=(const Value& other) { return *this = Value(other); }

Value& Value::operator=(Value&& other) noexcept {
    Value old;
    old._take(*this);
    _take(&other == this ? old : other);
    return *this;
}

void Value::_clear() {
    if (_type == Type::TEXT)
        _text.~basic_string();
    else if (_type == Type::ARRAY)
        delete _items;
    else if (_type == Type::OBJECT)
        delete _entries;
    _type = Type::NONE;
}

Value Value::object(std::initializer_list<std::pair<std::string_view, Value>> entries) {
    ValueObject made;
    for (const auto& [key, value] : entries) made.set(key, value);
    return Value(std::move(made));
}

Value Value::array(std::initializer_list<Value> items) { return Value(Array(items)); }

bool Value::as_bool(bool otherwise) const { return is_bool() ? _whole != 0 : otherwise; }

std::optional<double> Value::real() const {
    const double number = as_real(std::numeric_limits<double>::quiet_NaN());
    return std::isfinite(number) ? std::optional(number) : std::nullopt;
}

double Value::as_real(double otherwise) const {
    if (_type == Type::REAL) return _real;
    return _type == Type::WHOLE ? static_cast<double>(_whole) : otherwise;
}

const std::string& Value::as_text() const& { return is_text() ? _text : NO_TEXT; }
std::string Value::as_text(std::string_view otherwise) const { return is_text() ? _text : std::string(otherwise); }

const Value& Value::operator[](std::size_t place) const { return place < items().size() ? items()[place] : NOTHING; }

const Value::Array& Value::items() const& { return is_array() ? *_items : NO_ITEMS; }
Value::Array& Value::items() & {
    if (!is_array()) *this = Value(Array());
    return *_items;
}

const ValueObject& Value::entries() const& { return is_object() ? *_entries : NO_ENTRIES; }
ValueObject& Value::entries() & {
    if (!is_object()) *this = Value(ValueObject());
    return *_entries;
}
ValueObject Value::entries() && { return std::move(entries()); }

void Value::push(Value item) { items().push_back(std::move(item)); }

const Value& Value::operator[](std::string_view key) const {
    const Value* value = find(key);
    return value ? *value : NOTHING;
}

const Value* Value::find(std::string_view key) const { return entries().find(key); }
Value& Value::set(std::string_view key, Value value) { return entries().set(key, std::move(value)); }
bool Value::erase(std::string_view key) { return is_object() && entries().erase(key); }
std::size_t Value::size() const { return is_array() ? _items->size() : entries().size(); }

bool operator==(const Value& a, const Value& b) {
    using Type = Value::Type;
    if (a._type == Type::WHOLE && b._type == Type::REAL) return same_number(a._whole, b._real);
    if (a._type == Type::REAL && b._type == Type::WHOLE) return same_number(b._whole, a._real);
    if (a._type != b._type) return false;
    switch (a._type) {
        case Type::NONE:
            return true;
        case Type::FLAG:
        case Type::WHOLE:
            return a._whole == b._whole;
        case Type::REAL:
            return a._real == b._real;
        case Type::TEXT:
            return a._text == b._text;
        case Type::ARRAY:
            return *a._items == *b._items;
        case Type::OBJECT:
            break;
    }
    return a.size() == b.size() && std::all_of(a.entries().begin(), a.entries().end(), [&](const auto& entry) {
               const Value* other = b.find(entry.first);
               return other && entry.second == *other;
           });
}

const Value* ValueObject::find(std::string_view key) const {
    const std::size_t place = _place_of(key);
    return place == NOWHERE ? nullptr : &_entries[place].second;
}

Value* ValueObject::find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).find(key)); }

Value& ValueObject::set(std::string_view key, Value value) {
    if (Value* old = find(key)) return *old = std::move(value);
    if (_entries.empty()) _entries.reserve(4);
    _entries.emplace_back(std::string(key), std::move(value));
    if (_entries.size() * 2 > _index.size() && _entries.size() > LOOKED_THROUGH)
        _index_all();
    else if (!_index.empty())
        _index_one(_entries.size() - 1);
    return _entries.back().second;
}

bool ValueObject::erase(std::string_view key) {
    const std::size_t place = _place_of(key);
    if (place == NOWHERE) return false;
    _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(place));
    if (!_index.empty()) _index_all();
    return true;
}

std::size_t ValueObject::_place_of(std::string_view key) const {
    if (_index.empty()) {
        for (std::size_t i = 0; i < _entries.size(); ++i)
            if (_entries[i].first == key) return i;
        return NOWHERE;
    }
    const std::size_t mask = _index.size() - 1;
    for (std::size_t at = hash_of(key) & mask; _index[at] != FREE; at = (at + 1) & mask)
        if (_entries[_index[at]].first == key) return _index[at];
    return NOWHERE;
}

void ValueObject::_index_all() {
    std::size_t size = LOOKED_THROUGH * 4;
    while (size < _entries.size() * 3) size *= 2;
    _index.assign(size, FREE);
    for (std::size_t i = 0; i < _entries.size(); ++i) _index_one(i);
}

void ValueObject::_index_one(std::size_t place) {
    const std::size_t mask = _index.size() - 1;
    std::size_t at = hash_of(_entries[place].first) & mask;
    while (_index[at] != FREE) at = (at + 1) & mask;
    _index[at] = static_cast<std::uint32_t>(place);
}
