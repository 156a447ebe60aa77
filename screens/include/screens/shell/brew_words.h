// What the player reads when the cauldron takes something badly. The area's own words come first.
#pragma once

#include <string>
#include <string_view>

namespace BrewWords {

std::string cauldron_words(std::string_view reason, const std::string& message);

struct Fizzle {
    std::string line, detail;
};
Fizzle fizzle_words(std::string_view reason, const std::string& message, std::string_view spell);

}  // namespace BrewWords
