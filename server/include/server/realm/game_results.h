// How the games that are played here ended, told to the director, after a lost link too.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "server/names.h"

class AreaServer;

namespace GameResults {

void tell_round(AreaServer& area, std::string_view result);  // "won" or "lost", for all who are here
void tell_duel(AreaServer& area, const std::string& region, const std::vector<AccountId>& fighters,
               const AccountId& winner);  // empty: there is none

}  // namespace GameResults
