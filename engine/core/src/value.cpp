#include "core/value.h"

#include <algorithm>
#include <functional>

#include "core/numbers.h"

namespace {

const std::string NO_TEXT;
const Value::Array NO_ITEMS;
const ValueObject NO_ENTRIES;
const Value NOTHING;

constexpr std::size_t LOOKED_THROUGH = 16;
constexpr std::size_t NOWHERE = static_cast<std::size_t>(-1);
constexpr std::uint32_t FREE = 0xffffffff;

// A whole number and a real are the same only when no digit is lost between them.
bool same_number(std::int64_t whole, double real) {
    const auto cut = Numbers::to_whole<std::int64_t>(real);
    return cut && *cut == whole && static_cast<double>(*cut) == real;
}

}  // namespace

Value::Value(Array items) : _data(std::make_unique<Array>(std::move(items))) {}
Value::Value(ValueObject entries) : _data(std::make_unique<ValueObject>(std::move(entries))) {}

Value::Value(const Value& other) {
    if (other.is_array())
        _data = std::make_unique<Array>(other.items());
    else if (other.is_object())
        _data = std::make_unique<ValueObject>(other.entries());
    else if (const auto* text = std::get_if<std::string>(&other._data))
        _data = *text;
    else if (const auto* real = std::get_if<double>(&other._data))
        _data = *real;
    else if (const auto* whole = std::get_if<std::int64_t>(&other._data))
        _data = *whole;
    else if (const auto* flag = std::get_if<bool>(&other._data))
        _data = *flag;
}

Value& Value::operator=(const Value& other) {
    return *this = Value(other);  // the other may be a part of this one
}

Value Value::object(std::initializer_list<std::pair<std::string_view, Value>> entries) {
    ValueObject made;
    for (const auto& [key, value] : entries) made.set(key, value);
    return Value(std::move(made));
}

Value Value::array(std::initializer_list<Value> items) { return Value(Array(items)); }

bool Value::is_null() const { return std::holds_alternative<std::monostate>(_data); }
bool Value::is_bool() const { return std::holds_alternative<bool>(_data); }
bool Value::is_int() const { return std::holds_alternative<std::int64_t>(_data); }
bool Value::is_number() const { return is_int() || std::holds_alternative<double>(_data); }
bool Value::is_text() const { return std::holds_alternative<std::string>(_data); }
bool Value::is_array() const { return std::holds_alternative<std::unique_ptr<Array>>(_data); }
bool Value::is_object() const { return std::holds_alternative<std::unique_ptr<ValueObject>>(_data); }

bool Value::as_bool(bool otherwise) const {
    const auto* flag = std::get_if<bool>(&_data);
    return flag ? *flag : otherwise;
}

std::int64_t Value::as_int(std::int64_t otherwise) const {
    if (const auto* whole = std::get_if<std::int64_t>(&_data)) return *whole;
    if (const auto* real = std::get_if<double>(&_data))
        return Numbers::to_whole<std::int64_t>(*real).value_or(otherwise);
    return otherwise;
}

double Value::as_real(double otherwise) const {
    if (const auto* real = std::get_if<double>(&_data)) return *real;
    if (const auto* whole = std::get_if<std::int64_t>(&_data)) return static_cast<double>(*whole);
    return otherwise;
}

const std::string& Value::as_text() const {
    const auto* text = std::get_if<std::string>(&_data);
    return text ? *text : NO_TEXT;
}

std::string Value::as_text(std::string_view otherwise) const {
    const auto* text = std::get_if<std::string>(&_data);
    return text ? *text : std::string(otherwise);
}

const Value::Array& Value::items() const {
    const auto* items = std::get_if<std::unique_ptr<Array>>(&_data);
    return items ? **items : NO_ITEMS;
}

Value::Array& Value::items() {
    if (!is_array()) _data = std::make_unique<Array>();
    return *std::get<std::unique_ptr<Array>>(_data);
}

void Value::push(Value item) { items().push_back(std::move(item)); }

const ValueObject& Value::entries() const {
    const auto* entries = std::get_if<std::unique_ptr<ValueObject>>(&_data);
    return entries ? **entries : NO_ENTRIES;
}

ValueObject& Value::entries() {
    if (!is_object()) _data = std::make_unique<ValueObject>();
    return *std::get<std::unique_ptr<ValueObject>>(_data);
}

const Value& Value::operator[](std::string_view key) const {
    const Value* value = find(key);
    return value ? *value : NOTHING;
}

const Value* Value::find(std::string_view key) const { return entries().find(key); }
Value& Value::set(std::string_view key, Value value) { return entries().set(key, std::move(value)); }
bool Value::erase(std::string_view key) { return is_object() && entries().erase(key); }
std::size_t Value::size() const { return is_array() ? items().size() : std::as_const(*this).entries().size(); }

bool operator==(const Value& a, const Value& b) {
    if (a.is_array()) return b.is_array() && a.items() == b.items();
    if (a.is_object()) {
        return b.is_object() && a.size() == b.size() &&
               std::all_of(a.entries().begin(), a.entries().end(), [&](const auto& entry) {
                   const Value* other = b.find(entry.first);
                   return other && entry.second == *other;
               });
    }
    const auto* whole = std::get_if<std::int64_t>(&a._data);
    const auto* real = std::get_if<double>(&b._data);
    if (whole && real) return same_number(*whole, *real);
    whole = std::get_if<std::int64_t>(&b._data);
    real = std::get_if<double>(&a._data);
    if (whole && real) return same_number(*whole, *real);
    return a._data == b._data;
}

const Value* ValueObject::find(std::string_view key) const {
    const std::size_t place = _place_of(key);
    return place == NOWHERE ? nullptr : &_entries[place].second;
}

Value* ValueObject::find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).find(key)); }

Value& ValueObject::set(std::string_view key, Value value) {
    if (Value* old = find(key)) return *old = std::move(value);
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
    for (std::size_t at = std::hash<std::string_view>()(key) & mask; _index[at] != FREE; at = (at + 1) & mask)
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
    std::size_t at = std::hash<std::string_view>()(_entries[place].first) & mask;
    while (_index[at] != FREE) at = (at + 1) & mask;
    _index[at] = static_cast<std::uint32_t>(place);
}
