#include "server/realm/game_results.h"

#include "server/area_server.h"
#include "server/realm/control_link.h"
#include "server/realm/presence.h"

void GameResults::tell_round(AreaServer& area, std::string_view result) {
    if (!area.director->is_registered()) return;
    area.outbox.to_director("mini_game_result",
                            Value::object({{"result", result}, {"accountIds", area.presence->now()["boundAccounts"]}}));
}

void GameResults::tell_duel(AreaServer& area, const std::string& region, const std::vector<AccountId>& fighters,
                            const AccountId& winner) {
    if (!area.director->is_registered()) return;
    area.outbox.to_director("duel_result", Value::object({{"regionId", region},
                                                          {"fighters", Value::array(fighters)},
                                                          {"winner", winner.empty() ? Value() : Value(winner)}}));
}
