// A small text that stays on this device: a file of its own, or a record of the page.
#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

struct DeviceText {
    std::string file;
    std::string web_key;  // empty: the page keeps no such record

    // Several who play on one device at once have a place each. Before anything is read.
    static void set_player(int number);  // from 1, whose place is that of whoever plays alone

    std::string read() const;                 // "" when there is none
    bool write(std::string_view text) const;  // an empty text removes it
    Value read_json() const;                  // null when it is none
    bool write_json(const Value& value) const;
};
