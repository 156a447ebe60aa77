/*
 * Turns what a player types for an invite into a director address and a code of two halves joined
 * by a dash. Formatting during typing only tidies, while parsing is strict and gives back either a
 * result or an error to show. The realm is judged before the code, so when both are wrong the
 * player hears about the realm.
 */
#include "screens/front/invite_code.h"

#include "client/session/realm_address.h"
#include "client/site/realm_list.h"
#include "core/text.h"

namespace {

constexpr std::size_t HALF = 4;

bool is_small_letter_or_digit(char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); }

// "Fox's Den" is foxs-den.
std::string slug_of(std::string name) {
    // Apostrophes go first, or the loop would turn them into dashes: "fox's den" gives foxs-den,
    // not fox-s-den. Capitals become dashes too, so the caller lowers the name beforehand.
    for (const std::string_view apostrophe : {"'", "’"}) name = Text::replace(name, apostrophe, "");
    std::string slug;
    for (const char c : name) {
        if (is_small_letter_or_digit(c))
            slug += c;
        else if (!slug.empty() && slug.back() != '-')
            slug += '-';
    }
    if (slug.ends_with('-')) slug.pop_back();
    return slug;
}

}  // namespace

std::string InviteCode::format_code_typing(std::string_view text) {
    std::string tidy;
    for (const char c : Text::upper(text)) {
        if (!((c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'))) continue;
        if (tidy.size() == HALF) tidy += '-';
        tidy += c;
        // Nine characters with the dash are the end: "tree7fkbxx" stops at TREE-7FKB.
        if (tidy.size() > HALF * 2) break;
    }
    return tidy;
}

InviteCode::Read InviteCode::parse_code(std::string_view code) {
    std::string letters;
    // Taken by code point, so that a letter of several bytes counts once towards the eight.
    for (const char32_t letter : Text::to_code_points(Text::upper(code)))
        if (letter != U'-' && !Text::is_space(letter)) letters += Text::from_code_points({&letter, 1});
    if (Text::length(letters) != HALF * 2)
        return {.error = "An invite code has eight letters and numbers, like TREE-7FKB."};
    if (letters.find_first_not_of(INVITE_ALPHABET) != std::string::npos)
        return {.error = "That code has a letter an invite never uses — check it against the one you were given."};
    return {.code = letters.substr(0, HALF) + "-" + letters.substr(HALF)};
}

InviteCode::Read InviteCode::parse_invite(std::string_view realm, std::string_view code) {
    std::string host = Text::lower(Text::trim(realm));
    // Both are noted before the host is completed: an empty name gains a domain below and would no
    // longer look empty.
    const bool is_address = host.starts_with("wss://"), is_told = !host.empty();
    if (!is_address && host.ends_with('/')) host.pop_back();
    if (host.find('.') == std::string::npos) host = Text::format("%s.%s", slug_of(host), BuildSettings::GAME_DOMAIN);
    const std::string director = is_address ? host : Text::format("wss://%s/director/", host);
    if (!is_told || !RealmAddress::director_url_allowed(director, false))
        return {.error = "That isn't a realm's name — it is the first word of the address you were given."};
    Read read = parse_code(code);
    if (read.error.empty()) read.director = director;
    return read;
}

std::string InviteCode::failure_words(const InvitedTo& nowhere) {
    if (std::string told = Text::trim(nowhere.message); !told.empty()) return told;
    return std::string(nowhere.limited ? TOO_MANY_CODES : NO_REALM_FOR_CODE);
}
