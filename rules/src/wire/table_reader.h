// Reads the numbers of a content table. The first that can't be meant becomes the table's fault.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

class TableReader {
public:
    explicit TableReader(std::string& fault) : _fault(fault) {}

    // Whose numbers come next, for the sentence: "the spell fireball".
    void at(std::string owner) { _owner = std::move(owner); }

    std::optional<double> real(const Value& row, std::string_view key, double most);
    std::optional<int> whole(const Value& row, std::string_view key, double most);
    std::vector<int> grounds(const Value& list);  // holes among them
    std::vector<int> elements(const Value& list);
    void refuse(std::string_view why);

private:
    std::vector<int> _kws(const Value& list, int lowest);

    std::string& _fault;
    std::string _owner;
};
