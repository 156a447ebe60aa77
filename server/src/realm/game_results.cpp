#include "server/realm/game_results.h"

#include "server/area_server.h"
#include "server/realm/control_link.h"
#include "server/realm/presence.h"

void GameResults::tell_round(AreaServer& area, std::string_view result) {
    area.director->tell("mini_game_result",
                        Value::object({{"result", result}, {"accountIds", area.presence->now()["boundAccounts"]}}));
}

void GameResults::tell_duel(AreaServer& area, const std::string& region, const std::vector<AccountId>& fighters,
                            const AccountId& winner) {
    area.director->tell("duel_result", Value::object({{"regionId", region},
                                                      {"fighters", Value::array(fighters)},
                                                      {"winner", winner.empty() ? Value() : Value(winner)}}));
}
