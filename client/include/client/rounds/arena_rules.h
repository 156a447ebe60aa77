// What the client says and judges of arenas, from what the area has told of each.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "rules/rounds/duel_rules.h"
#include "rules/wire/ids.h"
#include "rules/world/region_rules.h"

namespace ArenaRules {

using DuelRules::State;

// --- Words ---

struct Words {
    std::string_view mode, short_line;
    std::string_view line, attack, outcome;  // what it is, what is cast in it, and how one leaves
    std::string_view under_way;
};
const Words& words_of(const Region& region);
std::string name_of(const Region& region);
bool draws_boundary(const Region& region);

struct Prompt {
    std::string title, body;
};
Prompt prompt_parts(const Region& region);  // before one goes in
std::string no_attack_text(const Region& region);
std::string board_line(std::string_view text);  // as much of it as a sign's board has room for

// --- How a fight stands ---

struct Held {
    State state = State::EMPTY;
    std::vector<EntityId> fighters;  // once it is over, the winner alone
    std::int64_t ends_at = 0;        // by the area's clock: it tells one phase from the next
    EntityId winner;
    bool is_tie = false;
    std::vector<EntityId> fought;  // in a tie
    std::int64_t got_ms = 0, left_ms = 0;
    std::int64_t over_ms = 0;  // how long it stays closed in all

    bool has(const EntityId& id) const;
};
using HeldStates = OrderedMap<std::string, Held>;  // by region

Held held_state(const Value& told, std::int64_t now_ms, const Held* before);
std::int64_t ms_left(const Held& held, std::int64_t now_ms);
int seconds_left(const Held& held, std::int64_t now_ms);  // rounded up
std::string clock_text(int seconds);
bool fight_clock(const Held& held);                       // the fight has a time limit
bool line_urgent(const Held& held, std::int64_t now_ms);  // which is all but over

// --- A step over an edge ---

struct Gate {
    enum Why : std::uint8_t { OPEN, ASK, UNDER_WAY, CLOSED, HELD, BOUNDARY } why = OPEN;
    const Region* region = nullptr;
};
Gate gate(const std::vector<Region>& regions, const HeldStates& states, const EntityId& me, const Cell& from,
          const Cell& to);
std::string reopens_text(const Region& region, const Held& held, std::int64_t now_ms);
std::string refusal_text(const Region& region, const Held& held, std::int64_t now_ms);
std::string refused_text(const Region& region, std::string_view reason, const Held& held, std::int64_t now_ms);

// --- What is seen of it ---

enum class Boundary : std::uint8_t { EMBER, UP, SINKING };
float boundary_strength(const Held& held, std::int64_t now_ms);
Boundary boundary_look(const Held& held, std::int64_t now_ms);

std::string hud_line(const Region& region, const Held& held, const EntityId& me, std::int64_t now_ms);

}  // namespace ArenaRules
