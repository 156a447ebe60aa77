#include "rules/rounds/tag_rules.h"

#include "rules/rounds/mini_game.h"

std::vector<AccountId> TagRules::touches(const Cell& it, const std::vector<Runner>& runners,
                                         const std::set<AccountId>& players, const AccountId& safe) {
    std::vector<AccountId> touched;
    for (const Runner& runner : runners)
        if (players.contains(runner.account) && runner.account != safe && runner.cell.layer == it.layer &&
            MiniGame::in_melee_reach(it, runner.cell))
            touched.push_back(runner.account);
    return touched;
}
