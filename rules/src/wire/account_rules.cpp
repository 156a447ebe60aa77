/*
 * Checks the form of account names and email addresses by their text alone.
 */
#include "rules/wire/account_rules.h"

#include <algorithm>

#include "core/text.h"

bool AccountRules::is_name(std::string_view name) {
    // Lengths count code points, not bytes: "éa" takes three bytes in UTF-8 but counts as two
    // letters.
    const std::u32string letters = Text::to_code_points(name);
    return letters.size() >= 2 && letters.size() <= LONGEST_NAME &&
           std::all_of(letters.begin(), letters.end(), [](char32_t letter) {
               return Text::is_letter(letter) || Text::is_digit(letter) ||
                      std::u32string_view(U" '-.").find(letter) != std::u32string_view::npos;
           });
}

bool AccountRules::looks_like_email(std::string_view text) {
    const std::size_t at = text.find('@');
    if (at == std::string_view::npos || at == 0 || text.find(' ') != std::string_view::npos) return false;
    const std::string_view domain = text.substr(at + 1);
    const std::size_t stop = domain.rfind('.');
    return domain.find('@') == std::string_view::npos && stop != std::string_view::npos && stop > 0 &&
           stop + 1 < domain.size();
}
