// What the cards say that open and close a fight.
#pragma once

#include <optional>
#include <string>

#include "client/bodies/entity_node.h"
#include "client/rounds/arena_rules.h"

// A fighter: how its body looks, and whether this client has ever seen it.
struct Fighter {
    EntityLook look;
    std::string name;
    bool is_known = false;
};

struct VersusFight {
    Fighter left, right;  // the player's own body stands on the left
};

struct FightResult {
    std::optional<Fighter> winner;  // none: a tie, or nobody was left standing
    bool is_left = false;           // where the winner stood
};

namespace ArenaCards {

inline constexpr std::int64_t RESULT_MS = 3000;
inline constexpr const char* NO_WINNER_TEXT = "No winner this time!";
std::string win_text(const std::string& winner);

// `row` is nothing for a body that this client doesn't know.
Fighter fighter(const EntityId& id, const EntityLook* row);
VersusFight versus(Fighter a, Fighter b, const EntityId& me);
std::int64_t versus_ms(std::int64_t ends_at, const ArenaRules::Held* held, std::int64_t now_ms);

// One end of a fight: an area can tell it again with another winner, when that one fell, too.
struct ResultKey {
    std::int64_t ends_at = 0;
    EntityId winner;
    bool is_tie = false;
    friend bool operator==(const ResultKey&, const ResultKey&) = default;
};
ResultKey key_of(const ArenaRules::Held& held);

struct Ending {
    const ArenaRules::Held* before = nullptr;
    const ArenaRules::Held& now;
    const VersusFight* versus = nullptr;  // the card that was shown of this fight
    const ResultKey* shown = nullptr;     // the result that was shown already
};
// Nothing when the player has nothing to do with it, or knows it.
std::optional<FightResult> result(const Ending& ending, const Fighter& winner, const EntityId& me);

}  // namespace ArenaCards
