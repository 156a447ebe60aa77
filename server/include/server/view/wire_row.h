// An entity's row as players hear of it, while the features add their keys.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "rules/wire/row_writer.h"

class WireRow final : public RowWriter {
public:
    struct Part {
        std::size_t begin, end;  // in the text
    };

    // The JSON goes to the text. The time is one and the same for every row of a broadcast.
    WireRow(JsonWriter& json, const std::string& text, std::int64_t unix_ms)
        : RowWriter(json), now_unix_ms(unix_ms), _json(json), _text(text) {}

    // For a list or an object that is written piece by piece.
    JsonWriter& at(std::string_view key) { return _json.key(key); }
    // A number that runs down by itself, in the row or in a part of it: a placed thing's row is not sent again because
    // of it.
    void add_countdown(std::string_view key, std::int64_t ms) {
        const std::size_t begin = _text.size();
        add(key, ms);
        countdowns.push_back({begin, _text.size()});
    }

    const std::int64_t now_unix_ms;
    std::vector<Part> countdowns;

private:
    JsonWriter& _json;
    const std::string& _text;
};
