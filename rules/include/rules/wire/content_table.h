// Content tables: each is read from its file once, at the start of the program, and never changed afterwards.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"

namespace ContentFiles {

// Ends the program with a sentence when the file is missing or no JSON object.
Value read(std::string_view path);
// For a table that the game can do without: nothing then, and a warning.
std::optional<Value> find(std::string_view path);
[[noreturn]] void refuse(std::string_view path, std::string_view fault);

}  // namespace ContentFiles

// A Table names its `FILE` and has `static Table read(const Value& file, std::string& fault)`, which leaves a
// sentence in `fault` when the game can't be played with it. One that can be done without says `MAY_LACK`.
template <class Table>
class ContentTable {
public:
    static const Table& get() {
        if (_instead) return *_instead;
        static const Table own = _load();
        return own;
    }

    // While it lives, the game reads this table: for tests.
    class Instead {
    public:
        explicit Instead(const Value& file) : _table(_checked(file)), _outer(_instead) { _instead = &_table; }
        ~Instead() { _instead = _outer; }
        Instead(const Instead&) = delete;
        Instead& operator=(const Instead&) = delete;

    private:
        Table _table;
        const Table* _outer;
    };

private:
    static Table _load() {
        if constexpr (requires { requires Table::MAY_LACK; })
            return _checked(ContentFiles::find(Table::FILE).value_or(Value()));
        else
            return _checked(ContentFiles::read(Table::FILE));
    }
    static Table _checked(const Value& file) {
        std::string fault;
        Table table = Table::read(file, fault);
        if (!fault.empty()) ContentFiles::refuse(Table::FILE, fault);
        return table;
    }

    static inline const Table* _instead = nullptr;
};
