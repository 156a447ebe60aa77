#include "server/realm/game_results.h"

#include "server/area_server.h"
#include "server/realm/control_link.h"
#include "server/realm/presence.h"

void GameResults::tell_round(AreaServer& area, std::string_view result) {
    if (!area.director->is_registered()) return;
    area.outbox.to_director("mini_game_result",
                            Value::object({{"result", result}, {"accountIds", area.presence->now()["boundAccounts"]}}));
}

void GameResults::tell_duel(AreaServer& area, const std::string& region, const std::vector<std::string>& sides,
                            const EntityId& winner) {
    constexpr std::string_view PLAYER = "acct:";
    if (!area.director->is_registered()) return;
    Value fighters = Value::array();
    for (const std::string& side : sides)
        if (side.starts_with(PLAYER)) fighters.push(side.substr(PLAYER.size()));
    const ComplexItem* body = area.find(winner);
    area.outbox.to_director(
        "duel_result",
        Value::object({{"regionId", region},
                       {"fighters", fighters},
                       {"winner", body && !body->account_id.empty() ? Value(body->account_id) : Value()}}));
}
