/*
 * Turns JSON text into a Value and a Value back into text. Reading goes through Reader, whose
 * methods share one cursor, _at: each begins where the last one stopped, and a false goes straight
 * up to whole. Json::read takes whatever value it finds, while WrittenJson::read also wants an
 * object without repeated keys and tells the line at fault. Writing goes through JsonWriter, which
 * appends to its caller's string and needs only _first to place commas; the indented form lays out
 * its own lines. plain_run serves both directions, so they agree on which bytes need no escape.
 */
#include "core/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "core/text.h"
#include "core/written_json.h"
#include "reals.h"
#include "utf8.h"

namespace {

// How many bytes from `at` on may stand in a text as they are.
std::size_t plain_run(std::string_view text, std::size_t at) {
    const std::size_t begin = at;
    constexpr std::uint64_t ONES = 0x0101010101010101, HIGHS = 0x8080808080808080;
    for (std::uint64_t eight; at + 8 <= text.size(); at += 8) {
        std::memcpy(&eight, text.data() + at, 8);
        // A set high bit marks a byte to stop at: it is 0x80 or more, or its subtraction borrowed.
        // A quote becomes 0 after the xor and 0 - 1 gives 0xff, as does 0x1f - 0x20, while a space
        // gives 0 and passes. A borrow may spoil the bytes above it, but then a true stop lies
        // below.
        const std::uint64_t quote = eight ^ ONES * '"', slash = eight ^ ONES * '\\';
        if ((eight | (eight - ONES * 0x20) | (quote - ONES) | (slash - ONES)) & HIGHS) break;
    }
    // Finds the exact place within the eight bytes that broke off, and walks the tail that is
    // shorter than eight.
    while (at < text.size()) {
        const auto c = static_cast<unsigned char>(text[at]);
        if (c < 0x20 || c >= 0x80 || c == '"' || c == '\\') break;
        ++at;
    }
    return at - begin;
}

// Good for one call of whole, over a text that must outlive it. After a failure the value may be
// half filled, so callers have to drop it.
class Reader {
public:
    explicit Reader(std::string_view text) : _text(text) {}

    // Only white space may follow the value: "1 2" is refused at the 2.
    bool whole(Value& out) { return _value(out, 0) && (_skip_space(), _at == _text.size()); }
    std::size_t at() const { return _at; }
    std::string_view again() const { return _again; }

private:
    static constexpr std::size_t LONG = 16;  // items of a list
    // '\0' also stands for the end. It begins no value, so _value hands it to _number, which fails
    // for want of a digit.
    char _peek() const { return _at < _text.size() ? _text[_at] : '\0'; }
    bool _take(char c) {
        if (_peek() != c) return false;
        ++_at;
        return true;
    }
    void _skip_space() {
        while (_at < _text.size() &&
               (_text[_at] == ' ' || _text[_at] == '\n' || _text[_at] == '\r' || _text[_at] == '\t'))
            ++_at;
    }
    bool _word(std::string_view word) {
        if (_text.substr(_at, word.size()) != word) return false;
        _at += word.size();
        return true;
    }

    bool _value(Value& out, int depth) {
        _skip_space();
        switch (_peek()) {
            case '{':
                // depth counts the containers already open, which bounds the recursion.
                return depth < Json::MAX_DEPTH && _object(out, depth + 1);
            case '[':
                return depth < Json::MAX_DEPTH && _array(out, depth + 1);
            case '"': {
                std::string text;
                if (!_string(text)) return false;
                out = std::move(text);
                return true;
            }
            case 't':
                // May be set before the word is checked, since a failed read drops the value.
                out = true;
                return _word("true");
            case 'f':
                out = false;
                return _word("false");
            case 'n':
                out = nullptr;
                return _word("null");
            default:
                return _number(out);
        }
    }

    bool _object(Value& out, int depth) {
        ValueObject& entries = out.entries();
        ++_at;
        _skip_space();
        if (_take('}')) return true;
        std::string key;
        do {
            _skip_space();
            key.clear();
            const std::size_t begin = _at, before = entries.size();
            if (!_string(key)) return false;
            // With its quotes and escapes, as a view into the text, so that WrittenJson::read can
            // work out the line from its address.
            const std::string_view written = _text.substr(begin, _at - begin);
            _skip_space();
            if (!_take(':')) return false;
            // The entry is filled before the next key is set, so the reference needs to last for
            // one round only. If the size has not grown, the key was there: {"a":1,"a":2} has one
            // entry before and after the second set.
            Value& entry = entries.set(key, nullptr);
            if (entries.size() == before && _again.empty()) _again = written;
            if (!_value(entry, depth)) return false;
            _skip_space();
        } while (_take(','));
        // A comma before the brace fails earlier, as the loop then wants another key.
        return _take('}');
    }

    bool _array(Value& out, int depth) {
        Value::Array& items = out.items();
        ++_at;
        _skip_space();
        if (_take(']')) return true;
        do {
            if (!_value(items.emplace_back(), depth)) return false;
            // Happens once per list, and after the item is read, since reserving may move the
            // items. Of 20 plain numbers on one line, 4 commas are ahead of the loop after the
            // sixteenth, so it asks for room for 20.
            if (items.size() == LONG) items.reserve(LONG + _numbers_ahead());
            _skip_space();
        } while (_take(','));
        return _take(']');
    }

    // So that a long list, like the ground of an area, is never moved while it grows.
    std::size_t _numbers_ahead() const {
        std::size_t count = 0;
        // Ends at a letter, quote, bracket or line's end. The count is a hint about room: items it
        // misses are appended all the same.
        for (std::size_t at = _at; at < _text.size() && _text[at] >= ' ' && _text[at] <= '9' && _text[at] != '"'; ++at)
            count += _text[at] == ',';
        return count;
    }

    bool _string(std::string& out) {
        if (!_take('"')) return false;
        while (_at < _text.size()) {
            // What ends a run is the closing quote, an escape, a character of several bytes, or a
            // fault.
            const std::size_t run = plain_run(_text, _at);
            out.append(_text, _at, run);
            _at += run;
            if (_take('"')) return true;
            if (_take('\\')) {
                if (!_escape(out)) return false;
            } else {
                const std::size_t begin = _at;
                // Either the text ended inside the string, or a bare control character stands in
                // it; quote and backslash were taken above.
                if (_at == _text.size() || static_cast<unsigned char>(_text[_at]) < 0x80) return false;
                if (Utf8::next(_text, _at) == Utf8::BAD) return false;
                out.append(_text, begin, _at - begin);
            }
        }
        return false;
    }

    bool _escape(std::string& out) {
        const char c = _peek();
        // At the end of the text this leaves _at one beyond it. The '\0' then fails in the switch,
        // and nothing reads on from there.
        ++_at;
        switch (c) {
            case '"':
            case '\\':
            case '/':
                out.push_back(c);
                return true;
            case 'b':
                out.push_back('\b');
                return true;
            case 'f':
                out.push_back('\f');
                return true;
            case 'n':
                out.push_back('\n');
                return true;
            case 'r':
                out.push_back('\r');
                return true;
            case 't':
                out.push_back('\t');
                return true;
            case 'u':
                break;
            default:
                return false;
        }
        char32_t point = 0, low = 0;
        if (!_four_digits(point)) return false;
        if (point >= 0xd800 && point < 0xdc00) {
            const std::size_t behind = _at;
            if (_word("\\u") && _four_digits(low) && low >= 0xdc00 && low < 0xe000)
                point = 0x10000 + ((point - 0xd800) << 10) + (low - 0xdc00);
            else
                _at = behind;  // half a pair, as it is left where a text was cut: what follows stands for itself
        }
        Utf8::append(out, point);  // which replaces a half
        return true;
    }

    bool _four_digits(char32_t& out) {
        if (_text.size() - _at < 4) return false;
        std::uint32_t number = 0;
        const char* begin = _text.data() + _at;
        // For an unsigned number from_chars takes no sign, space or 0x, so reaching the fourth
        // character proves four hex digits.
        if (std::from_chars(begin, begin + 4, number, 16).ptr != begin + 4) return false;
        out = number;
        _at += 4;
        return true;
    }

    // Counts the digits from here on; the first 19 of a number go into `mantissa`.
    int _digits(std::uint64_t& mantissa) {
        const std::size_t begin = _at;
        // Past 19 digits the mantissa may wrap around. _number uses it for 18 digits at most and
        // reads longer numbers from the text again.
        for (; _at < _text.size() && _text[_at] >= '0' && _text[_at] <= '9'; ++_at)
            mantissa = mantissa * 10 + static_cast<std::uint64_t>(_text[_at] - '0');
        return static_cast<int>(_at - begin);
    }

    bool _number(Value& out) {
        const std::size_t begin = _at;
        const bool negative = _take('-');
        const bool zero = _peek() == '0';
        std::uint64_t mantissa = 0;
        const int wholes = _digits(mantissa);
        // A leading zero must stand alone: 0 and 0.5 pass, 01 does not.
        if (wholes == 0 || (zero && wholes > 1)) return false;
        int parts = 0;
        // The fraction continues the same mantissa: 12.5 gives 125 with one part, and 125 / 10 is
        // the number again.
        if (_take('.') && (parts = _digits(mantissa)) == 0) return false;
        const bool simple = _peek() != 'e' && _peek() != 'E';
        if (!simple) {
            ++_at;
            if (!_take('-')) _take('+');
            // Only steps over the digits and shows that there are some; the value comes from
            // Reals::read.
            std::uint64_t exponent = 0;
            if (_digits(exponent) == 0) return false;
        }

        // 18 digits fit into 64 bits with either sign. -0 becomes the whole number 0, while -0.0
        // goes on below and keeps its sign.
        if (simple && parts == 0 && wholes <= 18) {
            const auto whole = static_cast<std::int64_t>(mantissa);
            out = negative ? -whole : whole;
            return true;
        }
        // Both are exact, so their quotient is the nearest real.
        static constexpr double TENS[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                          1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
        // 15 digits stay below 2^53, so a double holds them exactly. A whole digit comes first, so
        // parts is 14 at most and within TENS.
        if (simple && wholes + parts <= 15) {
            const double real = static_cast<double>(mantissa) / TENS[parts];
            out = negative ? -real : real;
            return true;
        }
        const std::string_view text = _text.substr(begin, _at - begin);
        // With 19 digits it depends on the value: 9223372036854775807 is still whole, and one more
        // overflows and is read as a real.
        if (simple && parts == 0) {
            std::int64_t whole = 0;
            if (std::from_chars(text.data(), text.data() + text.size(), whole).ec == std::errc()) {
                out = whole;
                return true;
            }
        }
        const auto real = Reals::read(text);
        if (real) out = *real;
        return real.has_value();
    }

    std::string_view _text;
    std::size_t _at = 0;
    std::string_view _again;  // the first key that its object had already, as it is written
};

void write_text(std::string& out, std::string_view text) {
    out.push_back('"');
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t run = plain_run(text, at);
        out.append(text, at, run);
        at += run;
        if (at == text.size()) break;
        const char c = text[at];
        if (static_cast<unsigned char>(c) >= 0x80) {
            // Decoded and encoded anew instead of copied, so the bytes written are those of
            // Utf8::append. next moves `at` on, as ++at does for the others.
            const char32_t point = Utf8::next(text, at);
            Utf8::append(out, point);
            continue;
        }
        ++at;
        switch (c) {
            case '"':
                out.append("\\\"");
                break;
            case '\\':
                out.append("\\\\");
                break;
            case '\n':
                out.append("\\n");
                break;
            case '\r':
                out.append("\\r");
                break;
            case '\t':
                out.append("\\t");
                break;
            default: {
                constexpr char HEX[] = "0123456789abcdef";
                out.append("\\u00").push_back(HEX[c >> 4 & 15]);
                out.push_back(HEX[c & 15]);
            }
        }
    }
    out.push_back('"');
}

void write_sorted_value(JsonWriter& writer, const Value& value) {
    if (value.is_array()) {
        writer.begin_array();
        for (const Value& item : value.items()) write_sorted_value(writer, item);
        writer.end_array();
    } else if (value.is_object()) {
        // Sorts pointers, so the value keeps its own order and no entry is copied.
        std::vector<const ValueObject::Entry*> entries;
        for (const auto& entry : value.entries()) entries.push_back(&entry);
        std::sort(entries.begin(), entries.end(), [](auto* a, auto* b) { return a->first < b->first; });
        writer.begin_object();
        for (const auto* entry : entries) write_sorted_value(writer.key(entry->first), entry->second);
        writer.end_object();
    } else {
        writer.value(value);
    }
}

void write_pretty_value(std::string& out, const Value& value, std::size_t depth) {
    const auto line = [&](std::size_t indent) { out.append("\n").append(indent * 2, ' '); };
    // Stays on one line, so an empty array is [] without a break inside.
    if (value.size() == 0) {
        JsonWriter(out).value(value);
        return;
    }
    out.push_back(value.is_array() ? '[' : '{');
    const char* separator = "";
    // Both loops run for either kind and share the separator, which counts on items() being empty
    // for an object and entries() for an array.
    for (const Value& item : value.items()) {
        out.append(std::exchange(separator, ","));
        line(depth + 1);
        write_pretty_value(out, item, depth + 1);
    }
    for (const auto& [key, entry] : value.entries()) {
        out.append(std::exchange(separator, ","));
        line(depth + 1);
        write_text(out, key);
        out.append(": ");
        write_pretty_value(out, entry, depth + 1);
    }
    line(depth);
    out.push_back(value.is_array() ? ']' : '}');
}

}  // namespace

std::optional<Value> Json::read(std::string_view text) {
    std::optional<Value> value(std::in_place);
    // Nothing half read gets out.
    if (!Reader(text).whole(*value)) value.reset();
    return value;
}

std::optional<Value> WrittenJson::read(std::string_view text, std::string& fault) {
    Value value;
    Reader reader(text);
    const auto line_of = [text](std::size_t at) {
        const std::string_view before = text.substr(0, at);
        return 1 + std::count(before.begin(), before.end(), '\n');
    };
    if (!reader.whole(value))
        fault = Text::format("it is no JSON from line %d on", line_of(reader.at()));
    else if (!value.is_object())
        fault = "it is no JSON object";
    else if (const std::string_view again = reader.again(); !again.empty())
        fault = Text::format("line %d has the key %s again",
                             line_of(static_cast<std::size_t>(again.data() - text.data())), again);
    else
        return value;
    return std::nullopt;
}

std::string Json::write(const Value& value) {
    std::string out;
    JsonWriter(out).value(value);
    return out;
}

std::string Json::write_sorted(const Value& value) {
    std::string out;
    JsonWriter writer(out);
    write_sorted_value(writer, value);
    return out;
}

std::string Json::write_pretty(const Value& value) {
    std::string out;
    write_pretty_value(out, value, 0);
    out.push_back('\n');
    return out;
}

// _first means that no comma is due: a container has just begun, or a key was just written. In
// {"a":1,"b":2} the key a sets it again, the 1 clears it, and so b gets its comma. Nothing here
// checks the nesting; callers must pair each begin with its end.
void JsonWriter::_separate() {
    if (!_first) _out.push_back(',');
    _first = false;
}

JsonWriter& JsonWriter::begin_object() {
    _separate();
    _out.push_back('{');
    _first = true;
    return *this;
}

JsonWriter& JsonWriter::end_object() {
    // No _separate, as no comma may stand before the bracket. The container now counts as an item,
    // so what follows gets a comma.
    _out.push_back('}');
    _first = false;
    return *this;
}

JsonWriter& JsonWriter::begin_array() {
    _separate();
    _out.push_back('[');
    _first = true;
    return *this;
}

JsonWriter& JsonWriter::end_array() {
    _out.push_back(']');
    _first = false;
    return *this;
}

JsonWriter& JsonWriter::key(std::string_view key) {
    _separate();
    write_text(_out, key);
    _out.push_back(':');
    _first = true;
    return *this;
}

JsonWriter& JsonWriter::value(std::string_view text) {
    _separate();
    write_text(_out, text);
    return *this;
}

JsonWriter& JsonWriter::value(bool flag) { return raw(flag ? "true" : "false"); }
JsonWriter& JsonWriter::null() { return raw("null"); }

JsonWriter& JsonWriter::value(double number) {
    // JSON has no sign for infinity or NaN.
    if (!std::isfinite(number)) return null();
    _separate();
    Reals::append(_out, number);
    return *this;
}

JsonWriter& JsonWriter::_whole(std::int64_t number) {
    _separate();
    // The longest, -9223372036854775808, takes 20 characters.
    char buffer[24];
    _out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr);
    return *this;
}

JsonWriter& JsonWriter::value(const Value& value) {
    if (value.is_text()) return this->value(value.as_text());
    // Asked before is_number, so that whole numbers keep all digits; a double is exact only up to
    // 2^53.
    if (value.is_int()) return _whole(value.as_int());
    if (value.is_number()) return this->value(value.as_real());
    if (value.is_bool()) return this->value(value.as_bool());
    if (value.is_array()) {
        begin_array();
        for (const Value& item : value.items()) this->value(item);
        return end_array();
    }
    if (value.is_object()) {
        begin_object();
        for (const auto& [name, entry] : value.entries()) key(name).value(entry);
        return end_object();
    }
    return null();
}

// Appended unchecked: the caller must pass one complete JSON value.
JsonWriter& JsonWriter::raw(std::string_view json) {
    _separate();
    _out.append(json);
    return *this;
}
