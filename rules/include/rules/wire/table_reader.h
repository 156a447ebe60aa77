// Reads one row of a content table: a key that nobody has asked for by the end is a slip. So is a word that nobody
// knows, a number beyond all bounds, or one that is written as a text.
#pragma once

#include <initializer_list>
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

    // The owner begins the sentence: "the spell fireball". Only the first slip of a table is told.
    TableReader(std::string& fault, std::string owner, const Value& row);
    TableReader(std::string& fault, std::string owner);  // for what a row alone doesn't tell
    ~TableReader();
    TableReader(const TableReader&) = delete;
    TableReader& operator=(const TableReader&) = delete;

    const Value& row() const { return *_row; }
    const Value& operator[](std::string_view key);  // as it is
    bool has(std::string_view key) const { return _row->has(key); }
    bool is_there() const { return _row->is_object(); }
    TableReader block(std::string_view key) { return of((*this)[key]); }
    TableReader of(const Value& part) const { return of(part, _owner); }
    TableReader of(const Value& part, std::string owner) const { return {_fault, std::move(owner), part}; }
    // For others to read, who get the row.
    const Value& leave(std::initializer_list<std::string_view> keys);

    const std::string& text(std::string_view key) { return (*this)[key].as_text(); }
    std::string text(std::string_view key, std::string_view otherwise) { return (*this)[key].as_text(otherwise); }
    std::vector<std::string> texts(std::string_view key);
    bool flag(std::string_view key, bool otherwise = false);
    // Of a list whose rows go by this key: each word is there once.
    const Value::Array& rows(std::string_view list, std::string_view id = "id");

    std::optional<double> real(std::string_view key, double most = MOST);
    std::optional<int> whole(std::string_view key, double most = MOST);
    // What can't be less than nothing.
    double amount(std::string_view key, double otherwise = 0);
    int count(std::string_view key, int otherwise = 0);

    int element(std::string_view key);
    std::vector<int> grounds(std::string_view key) { return kws((*this)[key], 0); }  // holes among them
    std::vector<int> elements(std::string_view key) { return kws((*this)[key], 1); }
    std::vector<int> kws(const Value& list, int lowest);
    // Of a row that is such a block; nothing for an empty one.
    std::optional<Generates> generates(const Generates& otherwise = {});

    // One of the words, or none at all.
    template <class Words>
    const std::string& word(std::string_view key, const Words& words) {
        const std::string& word = text(key);
        check_word(key, word, word.empty() || holds(words, word));
        return word;
    }
    Trigram trigram(std::string_view key) { return trigram(key, text(key)); }
    Trigram trigram(std::string_view what, std::string_view word);
    const std::string& nature();                      // a trigram's word, or none at all
    const std::string& colour(std::string_view key);  // "#5f9a4a", or none at all
    void check_word(std::string_view what, std::string_view word, bool is_known);
    void refuse(std::string_view why);

private:
    std::string& _fault;
    std::string _owner;
    const Value* _row;
    std::vector<const Value*> _read;
    std::string _why;  // what is missing may only be misspelt, and that is told first
};
