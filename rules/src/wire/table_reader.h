// Reads the numbers and words of a content table. The first that can't be meant becomes the table's fault.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/lists.h"
#include "core/value.h"
#include "rules/world/generates.h"
#include "rules/world/trigram.h"

class TableReader {
public:
    // More than this is a slip.
    static constexpr double MOST = 1e6;

    explicit TableReader(std::string& fault) : _fault(fault) {}

    // Whose numbers come next, for the sentence: "the spell fireball".
    void at(std::string owner) { _owner = std::move(owner); }

    std::optional<double> real(const Value& row, std::string_view key, double most = MOST);
    std::optional<int> whole(const Value& row, std::string_view key, double most = MOST);
    // What can't be less than nothing.
    double amount(const Value& row, std::string_view key, double otherwise = 0);
    int count(const Value& row, std::string_view key, int otherwise = 0);

    std::vector<int> grounds(const Value& list);  // holes among them
    std::vector<int> elements(const Value& list);
    std::optional<Generates> generates(const Value& block,
                                       const Generates& otherwise = {});  // nothing for an empty one

    // One of the words, or none at all.
    template <class Words>
    const std::string& word(const Value& row, std::string_view key, const Words& words) {
        const std::string& word = text_of(row, key);
        check_word(key, word, word.empty() || holds(words, word));
        return word;
    }
    void check_word(std::string_view what, std::string_view word, bool is_known);
    Trigram trigram(std::string_view word);
    void refuse(std::string_view why);

private:
    std::vector<int> _kws(const Value& list, int lowest);

    std::string& _fault;
    std::string _owner;
};
