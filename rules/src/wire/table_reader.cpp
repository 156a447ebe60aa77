#include "rules/wire/table_reader.h"

#include <algorithm>
#include <cmath>

#include "core/colour.h"
#include "core/text.h"

namespace {

// What a lookup returns for a missing key, so calls can be chained on it without a check.
const Value NONE;

}  // namespace

TableReader::TableReader(std::string& fault, std::string owner, const Value& row)
    : _fault(fault), _owner(std::move(owner)), _row(&row) {}

TableReader::TableReader(std::string& fault, std::string owner) : TableReader(fault, std::move(owner), NONE) {}

TableReader::~TableReader() {
    // A fault from an earlier reader is never overwritten.
    if (!_fault.empty()) return;
    // Values are compared by address, so a key counts as read only if it was looked up in this
    // same row. An unread key takes precedence over the reason in _why.
    for (const auto& [key, value] : _row->entries())
        if (!holds(_read, &value)) {
            _fault = Text::format("%s has the key \"%s\", which nobody reads", _owner, key);
            return;
        }
    _fault = std::move(_why);
}

const Value& TableReader::operator[](std::string_view key) {
    const Value* value = _row->find(key);
    if (!value) return NONE;
    _read.push_back(value);
    return *value;
}

const Value& TableReader::leave(std::initializer_list<std::string_view> keys) {
    // Marks the keys as read without looking at them, for a caller that takes them from the
    // returned row itself.
    for (const std::string_view key : keys) (*this)[key];
    return *_row;
}

void TableReader::refuse(std::string_view why) {
    if (_why.empty()) _why = Text::format("%s %s", _owner, why);
}

std::vector<std::string> TableReader::texts(std::string_view key) {
    std::vector<std::string> all;
    for (const Value& text : (*this)[key].items()) all.push_back(text.as_text());
    return all;
}

bool TableReader::flag(std::string_view key, bool otherwise) {
    const Value& value = (*this)[key];
    // A missing flag is fine and gives the default; only a value of another type is refused.
    if (!value.is_null() && !value.is_bool()) refuse(Text::format("has a %s that is neither true nor false", key));
    return value.as_bool(otherwise);
}

const Value::Array& TableReader::rows(std::string_view list, std::string_view id) {
    const Value::Array& rows = (*this)[list].items();
    std::vector<std::string> ids;
    // A repeated id is refused, but the list is still returned whole.
    for (const Value& row : rows)
        if (const std::string& word = text_of(row, id); !add_once(ids, word))
            refuse(Text::format("has \"%s\" twice in its %s", word, list));
    return rows;
}

// Gives nothing for a missing key without complaint; a value that is no number, or beyond the
// limit, gives nothing and is refused. The limit holds on both sides: with 100, -101 is refused
// too.
std::optional<double> TableReader::real(std::string_view key, double most) {
    const Value& value = (*this)[key];
    if (!value.is_null() && !value.is_number()) refuse(Text::format("has a %s that is no number", key));
    if (!value.is_number()) return std::nullopt;
    const double number = value.as_real();
    if (std::abs(number) <= most) return number;
    refuse(Text::format("has a %s beyond %d", key, static_cast<std::int64_t>(most)));
    return std::nullopt;
}

std::optional<int> TableReader::whole(std::string_view key, double most) {
    const std::optional<double> number = real(key, most);
    // The cast drops the fraction without a refusal: 2.9 becomes 2.
    return number ? std::optional(static_cast<int>(*number)) : std::nullopt;
}

double TableReader::amount(std::string_view key, double otherwise) {
    const double number = real(key).value_or(otherwise);
    if (number < 0) refuse(Text::format("has a %s below 0", key));
    // A negative number is refused, yet the caller gets 0 and can read on.
    return std::max(0.0, number);
}

int TableReader::count(std::string_view key, int otherwise) { return static_cast<int>(amount(key, otherwise)); }

void TableReader::check_word(std::string_view what, std::string_view word, bool is_known) {
    if (!is_known) refuse(Text::format("has the %s \"%s\", which nobody knows", what, word));
}

Trigram TableReader::trigram(std::string_view what, std::string_view word) {
    const Trigram trigram = trigram_named(word);
    check_word(what, word, trigram != Trigram::NONE);
    return trigram;
}

const std::string& TableReader::nature() {
    const std::string& word = text("nature");
    // The word may be empty; any other has to name a trigram.
    if (!word.empty()) trigram("nature", word);
    return word;
}

const std::string& TableReader::colour(std::string_view key) {
    const std::string& word = text(key);
    check_word(key, word, word.empty() || Colour::from_hex(word));
    return word;
}

// Checks the block and its "instead" part, then lets otherwise.with take the values from the row.
// An empty row gives nothing, not the defaults.
std::optional<Generates> TableReader::generates(const Generates& otherwise) {
    const auto check_made = [this](TableReader& made) {
        made.leave({"oneIn"});
        // refuse is called on the outer reader, so the sentence names the outer owner even when
        // the fault is in "instead".
        if (const std::int64_t kw = made["kw"].as_int(); kw < 0 || kw > 64) refuse("generates what is no element");
    };
    check_made(*this);
    TableReader instead = block("instead");
    check_made(instead);
    for (const char* key : {"scatter", "max", "maxOnGround", "minIntervalSec", "maxIntervalSec", "firstIntervalSec"})
        amount(key);
    if (_row->size() == 0) return std::nullopt;
    return otherwise.with(*_row);
}

int TableReader::element(std::string_view key) {
    // Wraps the single value in a list to share the range check; with 1 as the lowest, an element
    // of 0 is refused.
    const std::vector<int> one = kws(Value::array({(*this)[key]}), 1);
    return one.empty() ? 0 : one.front();
}

std::vector<int> TableReader::kws(const Value& list, int lowest) {
    std::vector<int> kws;
    for (const Value& item : list.items()) {
        const std::int64_t kw = item.as_int(-1);
        if (kw < lowest || kw > 64) {
            refuse(Text::format("names an element that is not within %d to 64", lowest));
            // One bad item discards the whole list, including the elements already taken.
            return {};
        }
        kws.push_back(static_cast<int>(kw));
    }
    return kws;
}
