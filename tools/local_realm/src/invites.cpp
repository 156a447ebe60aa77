#include "local_realm/invites.h"

#include <algorithm>

#include "core/digest.h"
#include "core/text.h"

namespace {

constexpr std::string_view LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

std::string four_letters(unsigned long number) {
    std::string letters;
    for (int i = 0; i < 4; ++i, number /= LETTERS.size()) letters += LETTERS[number % LETTERS.size()];
    return letters;
}

}  // namespace

// The second half tells a code from a slip of the finger.
std::string Invites::code_for(int port) {
    const std::string check = Digest::sha256(Text::format("invite %d", port)).substr(0, 5);
    return four_letters(static_cast<unsigned long>(port)) + "-" + four_letters(std::stoul(check, nullptr, 16));
}

std::optional<int> Invites::port_of(std::string_view code) {
    int port = 0, place = 1;
    for (const char letter : code.substr(0, 4)) {
        const std::size_t digit = std::min(LETTERS.find(letter), LETTERS.size());
        port += static_cast<int>(digit) * place;
        place *= static_cast<int>(LETTERS.size());
    }
    return code == code_for(port) ? std::optional(port) : std::nullopt;
}
