// Invites as players type them: eight letters and numbers that open a realm, like TREE-7FKB.
#pragma once

#include <string>
#include <string_view>

struct InvitedTo;

namespace InviteCode {

// Without the letters and numbers that are easily mistaken for others.
inline constexpr std::string_view INVITE_ALPHABET = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
inline constexpr std::string_view NO_REALM_FOR_CODE =
    "That code didn't open anything — check it with whoever gave it to you.";
inline constexpr std::string_view TOO_MANY_CODES = "That's a lot of codes in a row — wait a minute, then try again.";

std::string format_code_typing(std::string_view text);  // tidied up while it is typed

struct Read {
    std::string code{};
    std::string director{};
    std::string error{};  // why it can't be right, for the player
};
Read parse_code(std::string_view code);
// With the realm's name or address beside it, as developers have it.
Read parse_invite(std::string_view realm, std::string_view code);

std::string failure_words(const InvitedTo& nowhere);

}  // namespace InviteCode
