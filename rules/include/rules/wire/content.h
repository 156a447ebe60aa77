// The tables that the game is delivered with.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Content {

// Reads and checks them all, and ends the program with a sentence when the game can't be played with them. Each
// program calls it before it listens or shows anything.
void load();

// What a row names or needs, and isn't there.
struct LooseEnd {
    std::string_view file;
    std::string fault;
};
std::optional<LooseEnd> loose_end();

}  // namespace Content
