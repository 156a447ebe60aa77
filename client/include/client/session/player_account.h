// Who is signed in.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/value.h"
#include "rules/wire/ids.h"

struct PlayerAccount {
    AccountId id;
    std::string session_token;  // empty when nobody is signed in
    std::string display_name;
    std::string character_seed;
    bool plays_tag = false;
    Value appearance = Value::object();
    std::vector<std::string> given_characters;  // of the face catalogue, beyond those that everybody is offered
    std::string platform_display_name;
    std::optional<bool> under_13;  // nothing: never asked
    bool welcome_pending = false;  // a new account that still has to choose its name and character
    std::string login_provider;    // "email", "google_play", "game_center", "steam"
    std::string login_identity_email;

    bool is_signed_in() const { return !session_token.empty(); }

    // As the director tells it: of a new session, and whatever else it knows later.
    static PlayerAccount from_session(const Value& session_created);
    void take_info(const Value& account_info);

    // As the device keeps it, with the director that it belongs to.
    static PlayerAccount from_record(const Value& record);
    Value to_record(const std::string& director_url) const;

    static std::optional<bool> under_13_of(const Value& told);
    static Value appearance_of(const Value& told);  // an empty look when it is none
};
