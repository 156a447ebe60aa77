// The game of tag: whom the one who is it touches, and which doors let players out of the game.
#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "rules/wire/ids.h"
#include "rules/world/cell.h"

namespace TagRules {

struct Runner {
    AccountId account;
    Cell cell;
};
// In their order. Who has just passed it on is safe from it for a while.
std::vector<AccountId> touches(const Cell& it, const std::vector<Runner>& runners, const std::set<AccountId>& players,
                               const AccountId& safe);

enum class Door : std::uint8_t { GO, BLOCK, CONFIRM };
struct AtDoor {
    bool plays = false;
    bool is_it = false;
    int others = 0;        // who play, too
    bool allowed = false;  // the player has said yes to this very door
};
constexpr Door door_verdict(const AtDoor& here) {
    if (!here.plays) return Door::GO;
    if (here.is_it && here.others > 0) return Door::BLOCK;
    return here.allowed ? Door::GO : Door::CONFIRM;
}

}  // namespace TagRules
