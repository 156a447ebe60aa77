// How the answer to a join is read: who lets the player in, who doesn't, and what the player hears of it.
#pragma once

#include <string>
#include <string_view>

#include "client/session/director_answer.h"

struct JoinRefusal {
    std::string code;
    std::string reason;
    std::string message;  // for the player; empty: nothing is said
    int retry_after_sec = 0;
    Value::Array alternatives;  // other realms
};

namespace JoinRules {

inline constexpr std::string_view REALM_FULL_MESSAGE = "The realm is full right now — try again shortly.";
std::string outdated_message();

std::string join_code_of(const DirectorAnswer& answer);  // empty when the player is let in
std::string refusal_message(const DirectorAnswer& answer);
JoinRefusal refusal_info(const DirectorAnswer& answer);

bool join_falls_back(const DirectorAnswer& answer);       // another place may still open
bool refusal_ends_rejoin(const DirectorAnswer& answer);   // the realm has no room, or is closed
bool refusal_moves_rejoin(const DirectorAnswer& answer);  // that area won't have the player back
bool tells_nothing(const DirectorAnswer& answer);         // nobody has heard the question, or had time for it

// An area's socket is reached through the director's host. Only development speaks with the port itself.
std::string game_url(std::string_view director_url, int port, bool debug);

}  // namespace JoinRules
