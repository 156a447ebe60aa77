// The words for refusals of the director.
#include <algorithm>

#include "client/link/join_rules.h"
#include "core/text.h"
#include "screens/forms/tev_forms.h"

namespace {

constexpr std::string_view UNKNOWN = "something went wrong (%s)";

struct Refusal {
    std::string_view code;
    std::string_view words;
    bool hears_director = false;  // whose own words come first
};

constexpr Refusal REFUSALS[] = {
    {"BAD_CREDENTIALS", "incorrect email or password"},
    {"EMAIL_TAKEN", "that email already has an account — log in with it instead"},
    {"NAME_TAKEN", "that name is already taken — try another"},
    {"RATE_LIMITED", "too many attempts — try again shortly"},
    {"RESET_UNAVAILABLE", "this realm can't reset passwords by email yet", true},
    {"BAD_CODE", "that sign-in service didn't accept the login — try again"},
    {"INVALID_APPEARANCE", "that choice isn't available on this realm yet"},
    {"PROVIDER_UNAVAILABLE", "that sign-in service isn't available right now"},
    {"PLATFORM_UNAVAILABLE", "the platform sign-in didn't go through — try again", true},
    {"BUSY", ""},  // the first one goes on
    {"IDENTITY_TAKEN", "that profile is already linked to a different account"},
    {"UNAUTHENTICATED", "your session isn't valid — try signing in again"},
    {"NOT_CONNECTED", "can't reach the realm — check your connection"},
    {"NAME_LOCKED", UNKNOWN, true},
    {"UNDER_13_EMAIL", UNKNOWN, true},
    {"AGE_ALREADY_SET", UNKNOWN, true},
    {"NOT_INVITED", "this realm is by invitation — ask for an invite code", true},
    {"INVITE_INVALID", "that invite code didn't work — check it, or ask for a new one", true},
    {"REALM_FULL_SEATS", "every place in this realm is taken", true},
    {"REALM_FULL", "the realm is full right now — try again shortly", true},
    {"REALM_OFFLINE", "the realm is closed for now", true},
    {"REALM_CLOSED_TO_NEW", "the realm isn't taking new adventurers just now", true},
    {"", UNKNOWN},  // any other code
};

// The director names the fields that it refuses after a colon.
std::string words_for_fields(std::string_view message) {
    const bool names_fields = message.find("validation:") != std::string_view::npos;
    const std::string fields = names_fields ? Text::trim(message.substr(message.find(':') + 1)) : std::string();
    const auto names = [&fields](std::string_view field) { return fields.find(field) != std::string::npos; };
    if (names("password")) return "the password needs at least 8 characters — check it and try again";
    if (names("email")) return "that email address isn't accepted — check it for typos or stray spaces";
    if (names("displayName")) return "the name must be 2 to 20 letters, numbers or spaces";
    const std::string words = "check the details you entered and try again";
    return fields.empty() ? words : Text::format("%s (%s)", words, fields);
}

}  // namespace

std::string TevForms::error_message(const DirectorAnswer& answer) {
    if (answer.is("timeout")) return "the realm didn't answer — check your connection and try again";
    const std::string& code = text_of(answer.payload, "code");
    const std::string& message = text_of(answer.payload, "message");
    if (code.empty()) return "something went wrong";
    if (code == "INVALID_PAYLOAD") return words_for_fields(message);
    if (code == "OUTDATED_CLIENT" || code == "UNSUPPORTED_VERSION") return JoinRules::outdated_message();
    const Refusal& row = *std::find_if(std::begin(REFUSALS), std::end(REFUSALS) - 1,
                                       [&](const Refusal& one) { return one.code == code; });
    if (row.hears_director && !message.empty()) return message;
    return row.words == UNKNOWN ? Text::format(UNKNOWN, code) : std::string(row.words);
}
