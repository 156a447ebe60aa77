// How the games that are played here ended, told to the director.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "server/names.h"

class AreaServer;

namespace GameResults {

void tell_round(AreaServer& area, std::string_view result);  // "won" or "lost", for all who are here
// A side is "acct:" and a player's account, or what else fought. The winner may have left, or there is none.
void tell_duel(AreaServer& area, const std::string& region, const std::vector<std::string>& sides,
               const EntityId& winner);

}  // namespace GameResults
