#include "wire/table_reader.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"

void TableReader::refuse(std::string_view why) {
    if (_fault.empty()) _fault = Text::format("%s %s", _owner, why);
}

std::optional<double> TableReader::real(const Value& row, std::string_view key, double most) {
    const Value& value = row[key];
    if (!value.is_number()) return std::nullopt;
    const double number = value.as_real();
    if (std::abs(number) <= most) return number;
    refuse(Text::format("has a %s beyond %d", key, static_cast<std::int64_t>(most)));
    return std::nullopt;
}

std::optional<int> TableReader::whole(const Value& row, std::string_view key, double most) {
    const std::optional<double> number = real(row, key, most);
    return number ? std::optional(static_cast<int>(*number)) : std::nullopt;
}

double TableReader::amount(const Value& row, std::string_view key, double otherwise) {
    const double number = real(row, key).value_or(otherwise);
    if (number < 0) refuse(Text::format("has a %s below 0", key));
    return std::max(0.0, number);
}

int TableReader::count(const Value& row, std::string_view key, int otherwise) {
    return static_cast<int>(amount(row, key, otherwise));
}

void TableReader::check_word(std::string_view what, std::string_view word, bool is_known) {
    if (!is_known) refuse(Text::format("has the %s \"%s\", which nobody knows", what, word));
}

Trigram TableReader::trigram(std::string_view word) {
    const Trigram trigram = trigram_named(word);
    check_word("trigram", word, trigram != Trigram::NONE);
    return trigram;
}

std::optional<Generates> TableReader::generates(const Value& block, const Generates& otherwise) {
    if (block.size() == 0) return std::nullopt;
    for (const Value* made : {&block, &block["instead"]})
        if (const std::int64_t kw = int_of(*made, "kw"); kw < 0 || kw > 64) refuse("generates what is no element");
    for (const char* key : {"scatter", "max", "maxOnGround", "minIntervalSec", "maxIntervalSec", "firstIntervalSec"})
        amount(block, key);
    return otherwise.with(block);
}

std::vector<int> TableReader::grounds(const Value& list) { return _kws(list, 0); }
std::vector<int> TableReader::elements(const Value& list) { return _kws(list, 1); }

std::vector<int> TableReader::_kws(const Value& list, int lowest) {
    std::vector<int> kws;
    for (const Value& item : list.items()) {
        const std::int64_t kw = item.as_int(-1);
        if (kw < lowest || kw > 64) {
            refuse(Text::format("names an element that is not within %d to 64", lowest));
            return {};
        }
        kws.push_back(static_cast<int>(kw));
    }
    return kws;
}
