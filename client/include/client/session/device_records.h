// What this device remembers for every realm: the realms that were played, the one that was chosen, and who the player
// was last, so that a realm new to the device can meet the same character.
#pragma once

#include <cstddef>
#include <string>

#include "client/session/player_account.h"

namespace DeviceRecords {

inline constexpr std::size_t REALM_INDEX_MAX = 12;

std::string load_server_choice();
void save_server_choice(const std::string& director_url);  // empty: the build's default

Value::Array load_realm_index();  // `director` and `lastUsed`, the newest first
void note_realm_used(const std::string& director_url);

// `accountId`, `realm`, `seed`, `appearance`, `name` and `under13`; an empty object when there is none.
Value load_profile();
void save_profile(const PlayerAccount& account, const std::string& director_url);
// Of that account alone: all of it, or its answer about its age.
void forget_profile_of(const AccountId& account, bool whole);

void clear_age_band();  // a file that earlier builds wrote

}  // namespace DeviceRecords
