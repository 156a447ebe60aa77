/*
 * Turns the director's answers and the stored session record into a PlayerAccount, and an account
 * back into a record. from_session builds on take_info, which can also refresh an account that
 * exists already. from_record and to_record must agree on their keys, or a field is lost between
 * two runs.
 */
#include "client/session/player_account.h"

// Login provider, e-mail and pending welcome aren't read here; whoever takes up the session fills
// them in.
PlayerAccount PlayerAccount::from_session(const Value& session_created) {
    PlayerAccount account;
    account.take_info(session_created);
    account.session_token = text_of(session_created, "sessionToken");
    return account;
}

// Plain fields are overwritten even when the answer lacks them, but appearance and given
// characters stay as they were if it doesn't bring them. The session token and the login fields
// aren't touched.
void PlayerAccount::take_info(const Value& account_info) {
    id = text_of(account_info, "accountId");
    display_name = text_of(account_info, "displayName");
    character_seed = text_of(account_info, "characterSeed");
    plays_tag = flag_of(account_info, "playsTag");
    platform_display_name = text_of(account_info, "platformDisplayName");
    if (account_info.has("appearance")) appearance = appearance_of(account_info["appearance"]);
    if (account_info["givenCharacters"].is_array()) {
        // Cleared first, so a repeated answer replaces the list instead of doubling it, and an
        // empty array empties it.
        given_characters.clear();
        for (const Value& character : account_info["givenCharacters"].items())
            given_characters.push_back(character.as_text());
    }
    under_13 = under_13_of(account_info["under13"]);
}

PlayerAccount PlayerAccount::from_record(const Value& record) {
    PlayerAccount account;
    account.id = text_of(record, "accountId");
    account.session_token = text_of(record, "sessionToken");
    account.display_name = text_of(record, "displayName");
    account.character_seed = text_of(record, "characterSeed");
    account.login_provider = text_of(record, "loginProvider");
    account.login_identity_email = text_of(record, "loginEmail");
    account.plays_tag = flag_of(record, "playsTag");
    account.appearance = appearance_of(record["appearance"]);
    for (const Value& character : record["givenCharacters"].items())
        account.given_characters.push_back(character.as_text());
    account.platform_display_name = text_of(record, "platformDisplayName");
    account.under_13 = under_13_of(record["under13"]);
    account.welcome_pending = flag_of(record, "welcomePending");
    return account;
}

Value PlayerAccount::to_record(const std::string& director_url) const {
    Value record = Value::object({
        {"director", director_url},
        {"accountId", id},
        {"sessionToken", session_token},
        {"displayName", display_name},
        {"characterSeed", character_seed},
        {"loginProvider", login_provider},
        {"loginEmail", login_identity_email},
        {"playsTag", plays_tag},
        {"appearance", appearance},
        {"givenCharacters", Value::array(given_characters)},
        {"platformDisplayName", platform_display_name},
        {"under13", under_13 ? Value(*under_13) : Value()},
    });
    if (welcome_pending) record.set("welcomePending", true);
    return record;
}

// Three states: true, false and not known. A text "true" or a number 1 counts as not known, and
// to_record writes that state as a null, which comes back here as not known.
std::optional<bool> PlayerAccount::under_13_of(const Value& told) {
    return told.is_bool() ? std::optional(told.as_bool()) : std::nullopt;
}

// Anything but an object becomes an empty one, so callers can ask for its size or entries without
// checking its kind.
Value PlayerAccount::appearance_of(const Value& told) { return told.is_object() ? told : Value::object(); }
