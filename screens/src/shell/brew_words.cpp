#include "screens/shell/brew_words.h"

#include "client/spells/cast_refusals.h"

std::string BrewWords::cauldron_words(std::string_view reason, const std::string& message) {
    constexpr struct {
        std::string_view reason;
        const char* words;
    } WORDS[] = {
        {"NO_ROOM", "No room for the cauldron here"},
        {"NOT_ENOUGH", "You don't have any more of that"},
        {"BUSY", "Wait for it to settle"},
        {"NOT_OPEN", "The cauldron isn't out"},
        {"NO_CAULDRON", "You don't have a cauldron"},
        {"FROZEN", "You're frozen"},
    };
    if (!message.empty()) return message;
    for (const auto& row : WORDS)
        if (row.reason == reason) return row.words;
    return std::string(CastRefusals::UNKNOWN_MESSAGE);
}

BrewWords::Fizzle BrewWords::fizzle_words(std::string_view reason, const std::string& message, std::string_view spell) {
    using namespace CastRefusals;
    Fizzle words{message.empty() ? refusal_sentence(reason, "", spell) : message, ""};
    if (words.line.empty() || words.line == UNKNOWN_MESSAGE) words.line = "The spell came to nothing";
    if (reason != "FULL_HEALTH") words.detail = refusal_detail(reason, spell);
    return words;
}
