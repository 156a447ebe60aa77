// An entity's row as players hear of it, while the features add their keys.
#pragma once

#include <cstdint>
#include <string_view>

#include "rules/wire/row_writer.h"

class WireRow final : public RowWriter {
public:
    // The time is one and the same for every row of a broadcast.
    WireRow(JsonWriter& json, std::int64_t unix_ms) : RowWriter(json), now_unix_ms(unix_ms) {}

    // A number that runs down by itself: a placed thing's row is not sent again because of it.
    void add_countdown(std::string_view key, std::int64_t ms) {
        counts_down = true;
        add(key, ms);
    }

    const std::int64_t now_unix_ms;
    bool counts_down = false;
};
